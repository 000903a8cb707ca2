-- Opens and closes windows, and views inside them. Each has a template in Assets/Windows.
local Windows = {}

local UI = Kvrn.UI.UIManager
-- By their numbers; later ones lie over earlier ones. The client waits for the first two.
local names = {"Title", "Hud", "Settings"}
local numbers, views = {}, 0
local openWindow, openView = {}, {}  -- what brings them to life

local function template(name) return "Assets/Windows/" .. name .. ".prefab" end

for number, name in ipairs(names) do
  numbers[name] = number
  Kvrn.UI.UIDefine.GenerateUIData(number, template(name), "", true, 0, 0, number, false)
end

-- `opened` gets the window when it is there.
function Windows.open(name, opened)
  local number = numbers[name]
  openWindow[number] = opened
  UI.LoadWidget(number, number, name, 0, false, false, false)
end

function Windows.close(name) UI.UnloadWidget(numbers[name], name) end

-- The client calls this. The window is still hidden.
function LoadWidgetOkCallback(window, number)
  window:setActive(true)
  if openWindow[number] then openWindow[number](window) end
end

-- Answers a function that removes the view. What `opened` answers is called before.
function Windows.addView(parent, name, opened)
  views = views + 1
  local number, close = views, nil
  openView[number] = function(view) close = opened(view) end
  UI.LoadComponent(number, 0, parent, template(name), "Windows")
  return function()
    if close then close() end
    UI.UnLoadComponent(number, name, "Windows")
  end
end

function LoadCompOkCallback(view, number) openView[number](view) end

-- In place of what a click on that part has done before.
function Windows.onClick(window, path, action)
  local button = UI.Motor_GetQGUIButton(window, path)
  UI.Motor_ClearClickCallback(button)
  UI.Motor_RegisterQGUIButtonOnClick(button, action)
end

return Windows
