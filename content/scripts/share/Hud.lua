-- What lies over the table: how many cards there are, the buttons, and praise for the last card.
local Table = require "Table"
local Windows = require "Windows"

local UI = Kvrn.UI.UIManager

return function(window)
  local count = UI.Motor_GetQGUIText(window, "Count")
  local praise = UI.Motor_FindQGUIGameObject(window, "Praise")
  Windows.onClick(window, "Deal", Table.deal)
  Windows.onClick(window, "Settings", function() Windows.open("Settings", require "Settings") end)

  Table.open(function(cards)
    count.text = cards .. (cards == 1 and " card" or " cards") .. " in hand"
    if cards == 0 then
      TimelineLoadManager.LoadPlayableDirector("Hud", praise, "Assets/Windows/Praise.asset")
    else
      TimelineLoadManager.ClearTimeline(praise, true)
    end
  end)
end
