-- A hand of cards. The client runs this file first, and then calls StartUp. `script_interface.txt` names the
-- other functions that it calls, below "_G.". Those that are "taken when the main script has ended", like
-- OnResolutionChange, have to be there when this file ends. It looks for the others when it needs them.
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
