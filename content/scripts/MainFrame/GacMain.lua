-- A hand of cards. The client runs this file first, and then calls StartUp.
local Sounds = require "Sounds"
local Windows = require "Windows"

function StartUp()
  Sounds.play "table"
  Windows.open "Title"
  Windows.open("Hud", require "Hud")
end
