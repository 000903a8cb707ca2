-- The scripts' manager of drags; buttons with a dragId ask for it.
g_ClientDragMgr = {}
local function tell(words) if g_ClientDragMgr.text then g_ClientDragMgr.text.text = words end end
function g_ClientDragMgr:OnBeginDrag(dragId, id, event, button) tell("dragged") end
function g_ClientDragMgr:OnDrag(dragId, id, event) tell(("dragged to %.0f, %.0f"):format(event.position.x, event.position.y)) end
function g_ClientDragMgr:OnEndDrag(dragId, id, event, button) tell("let go") end

return function(view)
  local function find(path) return view.transform:find(path).object end
  local function text(cell) return UI.Motor_GetQGUIText(view, cell .. "/Text") end
  local function counter(cell, button)
    local clicks = 0
    OnClick(view, button, function()
      clicks = clicks + 1
      text(cell).text = clicks .. (clicks == 1 and " click" or " clicks")
    end)
  end
  counter("Plain", "Plain/On")
  counter("Wait", "Wait/Button")

  local ex = find("Ex/Button"):get(ButtonEx)
  ButtonEx.RegisterLuaFunction()
  g_ClientDragMgr.text = text("Ex")
  UntilClosed(UI.Motor_RegisterQGUIButtonExOnClickDown(ex, function() text("Ex").text = "down" end))
  UntilClosed(UI.Motor_RegisterQGUIButtonExOnClickUp(ex, function() text("Ex").text = "up" end))
  UntilClosed(UI.Motor_RegisterQGUIButtonExOnClick(ex, function() text("Ex").text = "clicked" end))

  find("Scale/Button"):get(ScaleButton):InitDefaultCurve()

  local lock = find("Lock/Button"):get(QGUIButtonWithCD)
  lock.OnStateChanged = function(state)
    lock.interactable = state == 0
    text("Lock").text = state == 0 and "free again" or "locked"
  end

  local switch = find("Switch/Button"):get(SwitchButton)
  switch.click:add(function()
    text("Switch").text = switch.IsOn and "it is on" or "it is off"
  end)

  return function()
    g_ClientDragMgr.text = nil
    ButtonEx.DisposeLuaFunc()
  end
end
