return function(view)
  local function find(path) return view.transform:find(path).object end
  local bars = {
    find("Filled/Round/Bar"):get(QGUIProgressBar),
    find("Sliced/Track/Bar"):get(QGUISlicedProgressBar),
    find("Adapter/Track"):get(QGUIAdpterSlicedProgressBar),
  }
  bars[3]:UpdateProgressContent(560)
  for _, name in ipairs {"Right", "Left", "Up", "Down"} do
    local bar = find("Advanced/" .. name):get(QGUIAdvancedSlicedProgressBar)
    bar:Modify(-1)
    table.insert(bars, bar)
  end

  local box = find("Follow/Box").transform
  local function show(progress)
    for _, bar in ipairs(bars) do bar.Progress = progress end
    box.sizeDelta = Vector2(100 + 400 * progress, 100)
  end
  show(0.65)
  local filling
  OnClick(view, "All/Play", function()
    UI.Motor_KillTweener(filling, false)
    filling = UI.Motor_TweenKitFloat(show, 0, 1, 2, 0)
  end)
  return function() UI.Motor_KillTweener(filling, false) end
end
