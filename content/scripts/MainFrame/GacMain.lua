-- A hand of cards. The client runs this file first, and then calls StartUp. Other functions that it calls
-- by their names, like OnResolutionChange, have to be there when this file ends. `script_interface.txt` names
-- them below "_G.".
local Card = require "Card"
local Sounds = require "Sounds"
local Windows = require "Windows"

function StartUp()
  Sounds.play "table"
  -- The client shows its own picture until the first two windows are there.
  Card.loadPictures(function()
    Windows.open "Title"
    Windows.open("Hud", require "Hud")
  end)
end
