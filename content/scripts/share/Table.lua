-- The table with its deck, the player's hand and the pile in the middle.
local Card = require "Card"
local Saved = require "Saved"
local Screen = require "Screen"
local Sounds = require "Sounds"

local Table = {}

local UI = Kvrn.UI.UIManager
local Motion = Kvrn.Engine.CardEffectManager
local effects = Kvrn.Engine.CEffectMgr.Inst
local cardsInHand = 7
local suits = {"Sun", "Moon", "Leaf", "Drop"}

local view  -- the CardTable
local hand, pile = {}, {}
local onChange = function() end  -- hears how many cards there are in the hand

-- The table knows the fan of a hand.
local function placeInHand(card)
  local position = view:getLocalPositionByIdx(card.index - 1, #hand)
  return position + Vector3(0, 0.002 * card.index, 0), view:getLocalRotationByIdx(card.index - 1, #hand)
end

local function raise(card)
  local position, angles = placeInHand(card)
  card:setOrder(200)
  card:glide(position + Vector3(0, 0.1, 0.16), angles / 2, 0.2)
  card:bend(0, 70, 0.2)
  card:touchBelow(0.3)  -- the finger that has raised it stays where it is
end

local function lower(card, seconds)
  local position, angles = placeInHand(card)
  card:setOrder(100 + card.index)
  card:glide(position, angles, seconds)
  card:bend(0, 0, seconds)
  card:touchBelow(0)
end

local function arrangeHand(seconds)
  table.sort(hand, function(a, b)
    if a.suit ~= b.suit then return a.suit < b.suit end
    return a.number < b.number
  end)
  for index, card in ipairs(hand) do card.index = index end
  for _, card in ipairs(hand) do lower(card, seconds) end
  onChange(#hand)
end

local takeBack

local function play(card)
  card:ignoreTouches()
  table.remove(hand, card.index)
  table.insert(pile, card)
  arrangeHand(0.3)

  local height = #pile
  local place = Vector3(math.random() * 0.14 - 0.07, 0.003 * height, math.random() * 0.1 - 0.05)
  card:join(view.centerCardAre)
  card:setOrder(300 + height)  -- over the hand until it has landed
  card:touchBelow(0)
  card:glide(place, Vector3(0, math.random(-14, 14), 0), 0.45, function()
    card:setOrder(height)
    card:bend(0, 0, 0.15)
    Sounds.play "land"
    local x, y, z = UI.Motor_GetGoPosition(view.centerCardAre)
    local sparks = effects:GetEffectInfoId "fx/landed.prefab"
    effects:AddWorldAbsPosistionFX(sparks, x, y, z, 0, 0, 0, 0.47, 0, 1, -1, 0, 0, 0)
    card:on(PointerKind.Click, function() takeBack(card) end)
  end)
  card:bend(60, 0, 0.2)
end

local function takeToHand(card)
  card:join(view.myCardAre)
  card:on(PointerKind.Enter, function() raise(card) end)
  card:on(PointerKind.Exit, function() lower(card, 0.25) end)
  card:on(PointerKind.Click, function() play(card) end)
  table.insert(hand, card)
  arrangeHand(0.4)
  Sounds.play "deal"
end

-- Only the topmost one can be taken back.
function takeBack(card)
  if card ~= pile[#pile] then return end
  table.remove(pile)
  card:ignoreTouches()
  takeToHand(card)
end

-- Cards arrive there one by one: on one another, their shadows would add up.
local function returnToDeck(card, seconds)
  card:ignoreTouches()
  card:join(view.createCardAre)
  card:glide(Vector3(0, 0.02, 0), Vector3(0, 0, 180), seconds, function() card:destroy() end, true)
end

-- One card after the other.
function Table.deal()
  Motion.Motor_TweenKitKillSeq()
  local seconds = 0.2
  for _, cards in ipairs {hand, pile} do
    while #cards > 0 do
      returnToDeck(table.remove(cards), seconds)
      seconds = seconds + 0.03
    end
  end
  local deck = {}
  for _, suit in ipairs(suits) do
    for number = 1, 7 do table.insert(deck, {suit, number}) end
  end
  local dealing = Motion.Motor_CreateSequence2()
  for i = 1, cardsInHand do
    Motion.Motor_InsertCallBack2Sequence(dealing, 0.12 * i, function()
      local suit, number = table.unpack(table.remove(deck, math.random(#deck)))
      takeToHand(Card.new(suit, number, view.createCardAre))
    end)
  end
  Motion.Motor_PlaySequence(dealing)
end

function Table.showBacks()
  view:SetCustomCardBack(Saved.back)
  for _, cards in ipairs {hand, pile} do
    for _, card in ipairs(cards) do card:showBack() end
  end
end

-- The table says from where it wants to be seen. An upright screen shows more above and below: the
-- hand stays at the lower edge, and the deck moves over the middle.
local function look(upright)
  local seat = view.transform:find("Seat")
  local camera = Kvrn.Engine.CMainCamera.Main
  camera.transform.position, camera.transform.rotation = seat.position, seat.rotation
  local slope = math.max(0.268, 0.26 * upright)  -- from the middle of the picture to its upper edge
  camera.fieldOfView = math.deg(2 * math.atan(slope))
  view.myCardAre.localPosition = Vector3(0, 0.338 - 2.55 * slope, 2.55)
  view.createCardAre.localPosition =
    upright > 1 and Vector3(-0.7, 0.01, 1.25) or Vector3(-math.min(1.2, 1 / upright), 0.01, 0.5)
end

function Table.open(changed)
  onChange = changed
  view = Kvrn.Engine.CardResManager.Inst():CreateCardTable()
  Table.showBacks()
  Screen.follow(look)
  -- The first picture of a card takes long. This one is drawn while the client still shows its own window.
  local first = Card.new("Sun", 1, view.createCardAre)
  first:glide(Vector3(0, 0.02, 0), Vector3(0, 0, 180), 0.4, function()
    first:destroy()
    Table.deal()
  end)
end

return Table
