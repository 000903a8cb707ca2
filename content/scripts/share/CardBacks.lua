-- A list of the backs that cards can have, and a card that turns to show the chosen one.
local Backs = require "Backs"
local Card = require "Card"
local Saved = require "Saved"
local Table = require "Table"
local Windows = require "Windows"

local UI = Kvrn.UI.UIManager
local textures = "Assets/Res/Character/NPC/ZOLOCard/Model/Textures/custom_card_back_face_"

-- Answers what ends it.
return function(view)
  local list = UI.Motor_GetQGUIBetterListView(view, "List")
  local picture = UI.Motor_GetQGUIImage(view, "Card")
  local sample, turning
  local isClosed = false

  UI.Motor_QGUICreateCustomModelTexture(0, "CardBack", nil, picture, function(_, holder)
    sample = Card.new("Sun", 7, holder.transform)
    sample.object.transform.localPosition = Vector3(0, 0, 1.5)
    sample.object.transform.localEuler = Vector3(-90, 0, 0)
    turning = UI.Motor_TweenKitFloat2(function(angle)
      sample.object.transform.localEuler = Vector3(-90, angle, 0)
    end, 0, 360, 5, nil, 1, -1, true, true)
  end, {}, {})

  -- Below the backs that are there, one row offers the others and shows how far they have come.
  local count, fetched, note
  local function fill()
    count = Backs.count()
    list:Fill(math.min(count + 1, #Backs.names))
  end
  local function fetch()
    if fetched then return end
    local function show(done, text)
      fetched, note = done, text
      if not isClosed then fill() end
    end
    show(0, "Fetching ...")
    Backs.fetch(function(done) show(done, ("Fetching ... %.0f %%"):format(done * 100)) end,
      function(succeeded) show(nil, not succeeded and "Try again" or nil) end)
  end

  function list.notifyCallback.UpdateListItem(row)
    local back = row:GetItemIndex()
    local isThere = back < count
    local name, picture = UI.Motor_GetQGUIText(row.Root, "Name"), UI.Motor_GetQGUIRawImage(row.Root, "Back")
    local bar = UI.Motor_FindQGUIGameObject(row.Root, "Chosen")
    name.text = isThere and Backs.names[back + 1] or note or "More backs"
    picture.object:setActive(isThere)
    if isThere then
      UI.Motor_QGUIRawImageLoadUITexture(picture, textures .. back .. ".png", "CardBacks")
    end
    bar:setActive(isThere and back == Saved.back or not isThere and fetched ~= nil)
    bar.transform.anchorMax = Vector2(isThere and 1 or fetched or 0, 1)
    Windows.onClick(row.Root, "", isThere and function()
      Saved.back = back
      Table.showBacks()
      if sample then sample:showBack() end
      fill()
    end or fetch)
  end
  fill()

  return function()
    isClosed = true
    UI.Motor_KillTweener(turning, false)
    UI.Motor_QGUIDestroyCustomModelTexture("CardBack", picture)
  end
end
