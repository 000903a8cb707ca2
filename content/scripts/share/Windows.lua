-- Opens and closes windows, and views inside them. Each has a template in Assets/Windows.
local Screen = require "Screen"

local Windows = {}

local UI = Kvrn.UI.UIManager
-- By their numbers; later ones lie over earlier ones. The client waits for the first two.
local names = {"Title", "Hud", "Settings"}
local numbers, views = {}, 0
local coming = {}  -- what brings a window to life once it is there, or false when it was closed by then
local shown, closing = {}, {}
local openView = {}

local function template(name) return "Assets/Windows/" .. name .. ".prefab" end

for number, name in ipairs(names) do
  numbers[name] = number
  Kvrn.UI.UIDefine.GenerateUIData(number, template(name), "", true, 0, 0, number, false)
end

-- `opened` gets the window when it is there. What it answers, if anything, is called before the window closes.
function Windows.open(name, opened)
  local number = numbers[name]
  if shown[number] then return end
  local isNew = coming[number] == nil
  coming[number] = opened or function() end
  if isNew then UI.LoadWidget(number, number, name, 0, false, false, false) end
end

-- The client can't stop a window that is on its way: it is closed when it arrives.
function Windows.close(name)
  local number = numbers[name]
  if coming[number] then coming[number] = false end
  if not shown[number] then return end
  if closing[number] then closing[number]() end
  shown[number], closing[number] = nil, nil
  UI.UnloadWidget(number, name)
end

-- The phone's back button closes the topmost window. On the table it leaves the game.
function LuaHostManager.notifyCallback.InputHandler_OnClickNavigationBack()
  for number = #names, numbers.Hud + 1, -1 do
    if shown[number] or coming[number] then return Windows.close(names[number]) end
  end
  Device.quit()
end

-- Windows are laid out for a screen that lies. On an upright one they are narrower, and enlarged.
local scale = 1
local function fit(window)
  local rect, half = window.transform, 0.5 / scale
  rect.anchorMin, rect.anchorMax = Vector2(0.5 - half, 0.5 - half), Vector2(0.5 + half, 0.5 + half)
  rect.localScale = Vector3(scale, scale, 1)
end

Screen.follow(function(upright)
  scale = math.max(1, math.min(upright, 1.6))
  for _, window in pairs(shown) do fit(window) end
end)

-- The client calls this. The window is still hidden.
function LoadWidgetOkCallback(window, number)
  local opened = coming[number]
  coming[number] = nil
  if not opened then return UI.UnloadWidget(number, names[number]) end
  shown[number] = window
  fit(window)
  window:setActive(true)
  closing[number] = opened(window)
end

function LoadWidgetFailCallback(number) coming[number] = nil end

-- `opened` gets the view when it is there, or nil when it can't be loaded. Answers a function that removes the
-- view. What `opened` answers, if anything, is called before.
function Windows.addView(parent, name, opened)
  views = views + 1
  local number, close = views, nil
  openView[number] = function(view) close = opened(view) end
  UI.LoadComponent(number, 0, parent, template(name), "Windows")
  return function()
    openView[number] = nil
    if close then close() end
    UI.UnLoadComponent(number, name, "Windows")
  end
end

function LoadCompOkCallback(view, number) openView[number](view) end

-- The client calls this for a view that was removed on its way, too.
function LoadCompFailCallback(number)
  if openView[number] then openView[number](nil) end
end

-- In place of what a click on that part has done before. The function goes with the button.
-- `Motor_RegisterQGUIButtonOnClick` keeps it until `Motor_UnRegisterLuaFun` gets its handle back.
function Windows.onClick(window, path, action)
  local click = UI.Motor_GetQGUIButton(window, path).click
  click:removeAll()
  click:add(action)
end

return Windows
