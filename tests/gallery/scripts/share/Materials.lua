-- Materials that animations and scripts change, and looks that are chosen by name.
return function(view)
  local function part(path) return view.transform:find(path).object end
  local function play(path, action)
    OnClick(view, path, action)
    action()
  end
  local tweens = {}
  local function tween(action, from, to, seconds)
    table.insert(tweens, UI.Motor_TweenKitFloat(action, from, to, seconds, 0))
  end

  local colours = part("Colours/Picture"):get(AnimateImageMateriaHSB)
  colours.SAmount = 0.2
  play("Colours/Play", function() tween(function(value) colours.HAmount = value end, 0, 1.4, 3) end)

  local flash = part("Flash/Picture"):get(ImageWhiteToggle)
  OnClick(view, "Flash/Play", function()
    flash.enabled = not flash.enabled
    flash:WhiteTrigger()
  end)

  local dissolve = part("Dissolve/Picture"):get(AnimateMaterial)
  play("Dissolve/Play", function() tween(function(value) dissolve._clip = value end, 0, 0.5, 2) end)

  local presets, mood, blends = part "Presets", "calm", false
  play("Presets/Name", function()
    mood = mood == "calm" and "wild" or "calm"
    UI.Motor_SetChildrenMultiColorCtrlGroup(presets, "mood", mood)
  end)
  OnClick(view, "Presets/Blend", function()
    blends = not blends
    UI.Motor_PlayChildrenMultiColorCtrlGroupAnimation(presets, "mood", blends, "calm", "wild")
    tween(function(value)
      for i = 0, 2 do part("Presets/Dot" .. i):get(MultiColorCtrl).AniProgress = value end
    end, 0, 1, 2)
  end)

  local suits, suit = {"leaf", "moon", "back"}, 0
  play("Sources/Play", function()
    suit = suit % #suits + 1
    UI.Motor_SetChildrenMultiImageSourceCtrlGroup(part "Sources", "suit", suits[suit])
  end)

  play("Particles/Play", function() UI.Motor_FxPlay(part "Particles/Place/Effect") end)

  return function()
    for _, running in ipairs(tweens) do UI.Motor_KillTweener(running, false) end
  end
end
