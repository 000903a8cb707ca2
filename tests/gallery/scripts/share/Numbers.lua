function GetMoneyAfterFormatStr(sum)
  return sum < 1000 and tostring(sum) or ("%.1f K"):format(sum / 1000)
end

return function(view)
  local function find(path) return view.transform:find(path).object end
  -- Runs it now, and whenever the button is touched.
  local function play(cell, run)
    OnClick(view, cell .. "/Play", run)
    run()
  end

  play("Jump", function()
    UI.Motor_DoTextNumChange(UI.Motor_GetQGUIText(view, "Jump/Text"), 0, 2500, 2, "{0:N0} points")
  end)
  play("Digits", function() UI.Motor_StartUpdateNum(find("Digits/Row"), 1, 1024, 3) end)
  play("Add", function()
    find("Add/Effect"):get(NumAddEffect):Play(find("Add/Text"), 1, 2, function()
      UI.Motor_GetQGUIText(view, "Add/Text").text = "+3"
    end)
  end)
  play("Money", function() find("Money/Text"):get(NumberScroll):StartScroll(0, 12500, 2) end)
  play("Left", function()
    find("Left/Text"):get(CountDownTimer):StartCountDown(65, function() print("time is up") end)
  end)

  find("Day/Time"):get(SimpleCountdownTime):SetTextSeconds(3 * 3600 + 25 * 60 + 45)
  find("Dots/Text"):get(SimpleTextTyper):StartTyperEffect(true, 0.5)

  local voice = find("Voice/Meter"):get(VoiceEnergyImg)
  local isLoud = false
  play("Voice", function()
    isLoud = not isLoud
    voice:SetEnergy(isLoud and 0.8 or 0.2, 0.4)
  end)

  -- A clip would move the size; here a tween does.
  local size = find("Size/Text"):get(QGUITextSizeAnimation)
  local growing
  play("Size", function()
    UI.Motor_KillTweener(growing, false)
    growing = UI.Motor_TweenKitFloat(function(value) size.TextSize = value end, 20, 64, 1, 0)
  end)
  return function() UI.Motor_KillTweener(growing, false) end
end
