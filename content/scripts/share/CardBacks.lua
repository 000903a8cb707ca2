-- A list of the backs that cards can have, and a card that turns to show the chosen one.
local Card = require "Card"
local Saved = require "Saved"
local Table = require "Table"
local Windows = require "Windows"

local UI = Kvrn.UI.UIManager
local textures = "Assets/Res/Character/NPC/ZOLOCard/Model/Textures/custom_card_back_face_"
local names = {"Suns", "Moons", "Leaves", "Drops"}

-- Answers what ends it.
return function(view)
  local list = UI.Motor_GetQGUIBetterListView(view, "List")
  local picture = UI.Motor_GetQGUIImage(view, "Card")
  local sample, turning

  UI.Motor_QGUICreateCustomModelTexture(0, "CardBack", nil, picture, function(_, holder)
    sample = Card.new("Sun", 7, holder.transform)
    sample.object.transform.localPosition = Vector3(0, 0, 1.5)
    sample.object.transform.localEuler = Vector3(-90, 0, 0)
    turning = UI.Motor_TweenKitFloat2(function(angle)
      sample.object.transform.localEuler = Vector3(-90, angle, 0)
    end, 0, 360, 5, nil, 1, -1, true, true)
  end, {}, {})

  function list.notifyCallback.UpdateListItem(row)
    local back = row:GetItemIndex()
    UI.Motor_GetQGUIText(row.Root, "Name").text = names[back + 1]
    UI.Motor_QGUIRawImageLoadUITexture(
      UI.Motor_GetQGUIRawImage(row.Root, "Back"), textures .. back .. ".png", "CardBacks")
    UI.Motor_SafeSetActive(UI.Motor_FindQGUIGameObject(row.Root, "Chosen"), back == Saved.back)
    Windows.onClick(row.Root, "", function()
      Saved.back = back
      Table.showBacks()
      sample:showBack()
      list:Fill(#names)
    end)
  end
  list:Fill(#names)

  return function()
    UI.Motor_KillTweener(turning, false)
    UI.Motor_QGUIDestroyCustomModelTexture("CardBack", picture)
  end
end
