-- The shape of the screen. It changes when a phone is turned, and with the window on a desk.
local Screen = {}

local listeners = {}

-- Calls back at once and whenever the shape changes, with how much higher than wide it is.
function Screen.follow(listener)
  table.insert(listeners, listener)
  listener(Device.screenHeight / Device.screenWidth)
end

-- The client calls this.
function OnResolutionChange(width, height)
  for _, listener in ipairs(listeners) do listener(height / width) end
end

return Screen
