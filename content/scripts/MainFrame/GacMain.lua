-- A hand of cards. The client runs this file first, and then calls StartUp.
local Card = require "Card"
local Sounds = require "Sounds"

local cardsInHand = 7
local suits = {"Sun", "Moon", "Leaf", "Drop"}

local UI = Kvrn.UI.UIManager
local effects = Kvrn.Engine.CEffectMgr.Inst
local windows = {"Title", "Hud"}  -- by their numbers

local view  -- the transform of the table, with everything on it
local hud   -- the window with the count and the button
local hand, pile = {}, {}

local function part(name) return view:find(name) end

-- The hand stands on a wide circle whose centre lies far below the screen.
local function placeInHand(card)
  local angle = 4.6 * (card.index - (#hand + 1) / 2)
  local x, y = 9 * math.sin(math.rad(angle)), 9 * math.cos(math.rad(angle)) - 9
  return Vector3(x, y, -0.03 * card.index), angle
end

local function raise(card)
  local position, angle = placeInHand(card)
  card:setOrder(200)
  card:glide(position + Vector3(0, 0.4, -0.5), Vector3(18, -14, -angle / 2), 0.2)
  card:bend(80, 0, 0.2)
end

local function lower(card, seconds, delay)
  local position, angle = placeInHand(card)
  card:setOrder(100 + card.index)
  card:glide(position, Vector3(0, 0, -angle), seconds, delay)
  card:bend(0, 0, seconds)
end

local function arrangeHand(seconds, delay)
  for index, card in ipairs(hand) do card.index = index end
  for index, card in ipairs(hand) do lower(card, seconds, index * delay) end
  local cards = #hand == 1 and " card" or " cards"
  UI.Motor_GetQGUIText(hud, "Count").text = #hand .. cards .. " in hand"
end

local function play(card)
  card:ignoreTouches()
  table.remove(hand, card.index)
  table.insert(pile, card)
  arrangeHand(0.3, 0)

  local height = #pile
  local place = Vector3(math.random() * 0.3 - 0.15, math.random() * 0.2 - 0.1, -0.005 * height)
  card.transform:setParent(part("Middle"))
  card:glide(place, Vector3(0, 0, math.random(-14, 14)), 0.45):onComplete(function()
    card:setOrder(height)
    card:bend(0, 0, 0.15)
    Sounds.play "land"
    local x, y, z = UI.Motor_GetGoPosition(part("Middle"))
    effects:AddWorldAbsPosistionFXByPath("fx/landed.prefab", x, y, z, 0, 0, 0, 1, 0, 1, -1, 0, 0, 0)
  end)
  card:bend(0, -80, 0.2)
end

local function deal()
  for _, cards in ipairs {hand, pile} do
    while #cards > 0 do table.remove(cards):destroy() end
  end
  local faces = {}
  for _, suit in ipairs(suits) do
    for number = 1, 7 do table.insert(faces, suit .. number) end
  end
  for _ = 1, cardsInHand do
    local card = Card.new(table.remove(faces, math.random(#faces)), part("Deck"))
    card.transform:setParent(part("Camera/Hand"))
    card:on(PointerKind.Enter, function() raise(card) end)
    card:on(PointerKind.Exit, function() lower(card, 0.25) end)
    card:on(PointerKind.Click, function() play(card) end)
    table.insert(hand, card)
  end
  arrangeHand(0.5, 0.07)
  Sounds.play "deal"
end

-- The table says where it wants to be seen from.
local function placeCamera()
  local camera = Kvrn.Engine.CMainCamera.Main
  camera.fieldOfView = 30
  camera.transform.position = part("Camera").position
  camera.transform.rotation = part("Camera").rotation
end

local function open(prefab)
  view = SceneObject.copy(prefab).transform
  placeCamera()
  for height = 1, 2 do  -- the cards that are never dealt
    local card = Card.new("Back", part("Deck"))
    card.transform.localPosition = Vector3(0, 0, -0.03 * height)
    card:setOrder(height)
  end
  deal()
end

-- Each window comes hidden.
function LoadWidgetOkCallback(window, id)
  window:setActive(true)
  if windows[id] ~= "Hud" then return end
  hud = window
  UI.Motor_RegisterQGUIButtonOnClick(UI.Motor_GetQGUIButton(hud, "Deal"), deal)
  local resources = Pellux.Engine.ResourceManager.Instance
  Card.load()
    :Then(function() return resources:GetAsset(SceneObject, "Assets/Table/Table.prefab", "Table") end)
    :Then(open)
    :Done()
end

function StartUp()
  Sounds.play "table"
  for id, name in ipairs(windows) do
    Kvrn.UI.UIDefine.GenerateUIData(id, "Assets/Windows/" .. name .. ".prefab", "", true, 0, 0, id, false)
    UI.LoadWidget(id, id, name, 0, false, false, false)
  end
end
