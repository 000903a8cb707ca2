-- Effects between widgets, with an end that is told, and on a 3-D object.
local effects = Kvrn.Engine.CEffectMgr.Inst

return function(view)
  local function part(path) return view.transform:find(path).object end
  local function caption(path, text) UI.Motor_GetQGUIText(part(path), "Text").text = text end

  -- It goes on until its handle is destroyed.
  local stars = effects:AddUIFXByPath("fx/ui/stars.prefab", part "Between/Place", true, 0, 0, 1, -1,
                                      1, 1, 1, false, true)
  local isPaused = false
  OnClick(view, "Between/Hide", function()
    UI.Motor_SetUIFxVisible(stars, not UI.Motor_GetUIFxVisible(stars))
    caption("Between/Hide", UI.Motor_GetUIFxVisible(stars) and "Hide" or "Show")
  end)
  OnClick(view, "Between/Pause", function()
    isPaused = not isPaused
    stars:PauseParticleSystem(isPaused)
    caption("Between/Pause", isPaused and "Go on" or "Pause")
  end)

  -- The template says how long it lasts, and marks a moment on the way.
  local played = 0
  local function tell(text) part("Once/Told"):get(Label).text = text end
  LuaHostManager.notifyCallback.OnGeneralEffectFxEvent = tell
  local function play(delay)
    tell(delay > 0 and "Soon" or "Now")
    effects:AddUIFXByPathWithCallBack_EndPlayCb("fx/ui/burst.prefab", part "Once/Place", true, delay,
      0, 1, -1, 1, 1, 1, false, nil, function()
        played = played + 1
        tell("Ended " .. played .. (played == 1 and " time" or " times"))
      end)
  end
  OnClick(view, "Once/Play", function() play(0) end)
  OnClick(view, "Once/Late", function() play(1000) end)
  play(0)

  -- A view of its own shows a render object, which carries the effect along as it turns.
  local model, turning, comet
  local speed = 1
  local function addComet()
    if comet then comet:Destroy() end
    comet = effects:AddObjectFXByPath("fx/comet.prefab", model, 0, 1, speed, -1, nil, nil)
  end
  UI.Motor_QGUICreateCustomModelTexture(0, "Comet", nil, part("Model/View"):get(Image),
    function(_, holder)
      model = holder.transform.parent.object:get(Kvrn.Engine.CRenderObject)
      model:SetPosition(0, 0, 7)
      turning = UI.Motor_TweenKitFloat2(function(angle) model.Rotation = Vector3(70, 0, angle) end,
                                        0, 360, 2.5, nil, 1, -1, true, true)
      addComet()
    end, {}, {})
  OnClick(view, "Model/Show", function()
    model.Visible = not model.Visible
    caption("Model/Show", model.Visible and "Hide" or "Show")
  end)
  OnClick(view, "Model/Faster", function()
    speed = speed == 1 and 3 or 1
    caption("Model/Faster", speed == 1 and "Faster" or "Slower")
    addComet()
  end)

  return function()
    LuaHostManager.notifyCallback.OnGeneralEffectFxEvent = nil
    UI.Motor_KillTweener(turning, false)
    UI.Motor_QGUIDestroyCustomModelTexture("Comet", part("Model/View"):get(Image))
    stars:Destroy()
  end
end
