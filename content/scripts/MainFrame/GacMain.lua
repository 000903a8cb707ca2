-- A hand of cards. The client runs this file first, and then calls StartUp.
local Sounds = require "Sounds"
local Table = require "Table"
local Windows = require "Windows"

local UI = Kvrn.UI.UIManager

function StartUp()
  Sounds.play "table"
  Windows.open "Title"
  Windows.open("Hud", function(window)
    local count = UI.Motor_GetQGUIText(window, "Count")
    UI.Motor_RegisterQGUIButtonOnClick(UI.Motor_GetQGUIButton(window, "Deal"), Table.deal)
    Table.open(function(cards)
      count.text = cards .. (cards == 1 and " card" or " cards") .. " in hand"
    end)
  end)
end
