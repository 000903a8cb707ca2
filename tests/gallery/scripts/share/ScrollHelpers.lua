-- What makes pages of a scroll view, brings a place into its middle, or shows its cells in turn.
return function(view)
  local function part(path) return view.transform:find(path).object end
  local function tell(card, text) UI.Motor_GetQGUIText(view, card .. "/Told").text = text end

  -- When the layout has put everything into its place.
  local isOpen = true
  local function soon(action)
    Tween.value(0, 1, 0.1, function() end):onComplete(function() if isOpen then action() end end)
  end

  local across = UI.Motor_GetQGUIScrollRectCenter(part "Pages/Across", "")
  local down = UI.Motor_GetQGUIScrollRectCenter(part "Pages/Down", "")
  local function tellPages()
    tell("Pages", across:GetCurCenterChildIndex() + 1 .. " across, " .. down:GetCurCenterChildIndex() + 1 .. " down")
  end
  soon(function()
    for _, pager in ipairs {across, down} do
      pager:RefreshView()
      pager:GotoPage(0)
      UntilClosed(UI.Motor_RegisterScrollRectCenterOnValueChange(pager, tellPages))
    end
    tellPages()
  end)
  OnClick(view, "Pages/Next", function()
    across:GotoNextPage()
    down:GotoNextPage()
  end)

  local places = part("Strips/Places"):get(ScrollView)
  for number = 1, 12 do
    OnClick(view, "Strips/Places/Content/Place" .. number, function()
      local middle = number * 110 - 50
      ScrollRectExtention.ExtCenterPositionHorizontal(places, middle)
      tell("Strips", "In the middle: " .. math.floor(ScrollRectExtention.ExtGetMiddlePositionHorizontal(places)))
    end)
  end
  part("Strips/Places"):get(ScrollViewDragDetect).onDragEndEvent:add(function(position)
    tell("Strips", "Let go at " .. math.floor(position.x) .. ", " .. math.floor(position.y))
  end)

  -- While the tasks are shown, the strip turns its own pages.
  local tasks = part("Strips/Tasks"):get(TaskDisplayScrollView)
  local function showTasks()
    for _, machine in pairs(tasks.object:getAllBelow(StateMachine)) do machine:restart() end
    tell("Strips", "Wait for it")
    tasks:PlayAutoDisplayEffect(function() tell("Strips", "All tasks are there") end)
  end
  soon(showTasks)
  OnClick(view, "Strips/Play", showTasks)

  local tabs = part("Tabs/Grid"):get(TestGridEffect)
  soon(function() tabs:StartOpenAnim() end)
  OnClick(view, "Tabs/Open", function() tabs:StartOpenAnim() end)
  return function() isOpen = false end
end
