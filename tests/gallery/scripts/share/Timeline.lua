-- A timeline of the content, played on a part of this page.
local hub = LuaHostManager.notifyCallback

return function(view)
  local function find(path) return view.transform:find(path).object end
  local stage, heard = find("Stage"), find("Heard"):get(Label)
  function hub.TimelinePlayableEvent_OnTriggerEvent(name, starts)
    heard.text = "The " .. name .. (starts and " begins" or " ends")
  end
  local function play()
    TimelineLoadManager.LoadPlayableDirector("Timeline", stage, "Assets/Gallery/Show.asset",
      function() end, function() heard.text = "It is over" end)
  end
  OnClick(view, "Play", play)
  OnClick(view, "Hold", function() stage:get(Director):pause() end)
  OnClick(view, "GoOn", function() stage:get(Director):resume() end)
  play()
  return function()
    TimelineLoadManager.ClearTimeline(stage)
    TimelineLoadManager.CleanResource("Timeline")
  end
end
