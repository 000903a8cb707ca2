-- Opens and closes windows. Each has a template and may have a script of its name, whose `open` gets
-- the window.
local Windows = {}

local UI = Kvrn.UI.UIManager
-- By their numbers. The client waits for the first two.
local names = {"Title", "Hud"}
local actions = {}

for id, name in ipairs(names) do
  Kvrn.UI.UIDefine.GenerateUIData(id, "Assets/Windows/" .. name .. ".prefab", "", true, 0, 0, id, false)
end

-- `opened` gets the window when it is there.
function Windows.open(name, opened)
  for id, known in ipairs(names) do
    if known == name then
      actions[id] = opened
      UI.LoadWidget(id, id, name, 0, false, false, false)
    end
  end
end

function Windows.close(name)
  for id, known in ipairs(names) do
    if known == name then UI.UnloadWidget(id, name) end
  end
end

-- The client calls this. The window is still hidden.
function LoadWidgetOkCallback(window, id)
  window:setActive(true)
  if actions[id] then actions[id](window) end
end

return Windows
