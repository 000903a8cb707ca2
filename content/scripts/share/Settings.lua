-- The window of settings.
local openBacks = require "CardBacks"
local Saved = require "Saved"
local Sounds = require "Sounds"
local Windows = require "Windows"

local UI = Kvrn.UI.UIManager
local outBack = 27

return function(window)
  local panel = UI.Motor_FindQGUIGameObject(window, "Panel")
  local volume = UI.Motor_GetQGUISlider(panel, "Volume")
  volume.value = Saved.volume
  volume.changed:add(Sounds.setVolume)

  -- A view comes some frames later. The panel waits for it, and comes without it when it can't be loaded.
  panel:setActive(false)
  local place = UI.Motor_FindQGUIGameObject(panel, "CardBacks")
  local removeBacks = Windows.addView(place, "CardBacks", function(view)
    panel:setActive(true)
    UI.Motor_SetLocalScale(panel, 0.8, 0.8, 1)
    UI.Motor_TweenKitScale(panel, 1, 0.25, nil, 0, nil, outBack, 1, true, true)
    return view and openBacks(view)
  end)
  Windows.onClick(panel, "Done", function() Windows.close "Settings" end)
  return function()
    Saved.write()
    removeBacks()
  end
end
