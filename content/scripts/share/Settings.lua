-- The window of settings.
local Saved = require "Saved"
local Sounds = require "Sounds"
local Windows = require "Windows"

local UI = Kvrn.UI.UIManager
local outBack = 27

return function(window)
  local panel = UI.Motor_FindQGUIGameObject(window, "Panel")
  UI.Motor_SetLocalScale(panel, 0.8, 0.8, 1)
  UI.Motor_TweenKitScale(panel, 1, 0.25, nil, 0, nil, outBack, 1, true, true)

  local volume = UI.Motor_GetQGUISlider(panel, "Volume")
  volume.value = Saved.volume
  volume.changed:add(Sounds.setVolume)

  local removeBacks =
    Windows.addView(UI.Motor_FindQGUIGameObject(panel, "CardBacks"), "CardBacks", require "CardBacks")
  Windows.onClick(panel, "Done", function()
    Saved.write()
    removeBacks()
    Windows.close "Settings"
  end)
end
