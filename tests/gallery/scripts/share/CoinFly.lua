-- Coins that fly to where they are counted, in the two ways that there are.
return function(view)
  local function part(path) return view.transform:find(path).object end

  -- Each coin counts when it arrives.
  local sum = 0
  local function fly(template, style)
    UI.Motor_PlayCoinFlyEffect(12, part("Counter/Chest/Lock").transform, part("Counter/Purse/Icon").transform,
      template, function()
        sum = sum + 1
        part("Counter/Purse/Sum"):get(Label).text = tostring(sum)
      end, function() UI.Motor_TweenKitPunchScale(part "Counter/Purse", Vector3(0.2, 0.2, 0), 0.3, 3, 1) end, 12, style, 0, -1)
  end
  OnClick(view, "Counter/Curved", function() fly(nil, 0) end)
  OnClick(view, "Counter/Straight", function() fly(nil, 1) end)
  OnClick(view, "Counter/Cards", function() fly(part("Counter/Card").transform, 1) end)
  fly(nil, 0)

  local burst = part("Burst/Coins"):get(CoinFlyEffectMgr)
  local function play()
    part("Burst/Told"):get(Label).text = ""
    burst:PlayEffect(15, "+15", function() part("Burst/Told"):get(Label).text = "All have landed" end,
                     nil, nil, nil, 0, 1)
  end
  OnClick(view, "Burst/Play", play)
  play()

  return function()
    UI.Motor_ClearCoinFlyCoinPool()
    burst:Clear()
  end
end
