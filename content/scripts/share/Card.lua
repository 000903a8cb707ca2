-- One card: what it shows, where it goes, and how it bends on its way.
local Backs = require "Backs"
local Saved = require "Saved"

local Card = {}
Card.__index = Card

local Ticks = Kvrn.Engine.CTickMgr
local Motion = Kvrn.Engine.CardEffectManager
local RenderObject = Kvrn.Engine.CRenderObject
local colors = {Sun = "#e08a1e", Moon = "#7d4f86", Leaf = "#5c8a3c", Drop = "#2b7f9a"}
local inQuad, outCubic = 5, 9
local size = Vector3(0.467, 0.01, 0.654)

-- All at once, before the first card is seen.
function Card.loadPictures(ready)
  local pictures = NewCardResourceManager.Instance
  pictures:RegisterAllTextures()
  pictures:LoadRegisterTextures "Default"
  if Backs.areAllThere() then pictures:LoadRegisterTextures "Addtion" end
  local tick
  tick = Ticks.RegisterUpdateTick_lua(function()
    if not pictures:IsAllResourceLoadDone() then return end
    Ticks.UnRegisterUpdateTick_lua(tick)
    ready()
  end, 1)
end

-- Lies in the middle of the place, face down.
function Card.new(suit, number, place)
  local model = RenderObject.CreateRenderObject(Kvrn.Engine.EnumROType.eCard, nil, "", 0)
  model:UpdateMat4Card("card_front_" .. suit, "card_" .. number, colors[suit])
  local card = setmetatable(
    {suit = suit, number = number, model = model, object = model.object, events = {}}, Card)
  card:showBack()
  card.object.transform:setParent(place, false)
  card.object.transform.localEuler = Vector3(0, 0, 180)
  return card
end

-- Back to the pool, from which the next new card comes.
function Card:destroy()
  Motion.Motor_TweenKitKill(self.object.transform)
  self.model:ReSetBend()
  self:ignoreTouches()
  self:touchBelow(0)
  self.model:Destroy()
end

-- After another back was chosen.
function Card:showBack() self.model:SetCustomCardBack(Saved.back) end

-- Calls the action whenever a finger does this to the card.
function Card:on(kind, action)
  local event = self.object:get(EventTrigger):add(kind)
  event:add(action)
  table.insert(self.events, event)
end

function Card:ignoreTouches()
  local trigger = self.object:get(EventTrigger)
  while #self.events > 0 do trigger:remove(table.remove(self.events)) end
end

-- Also hears touches so far below its lower end.
function Card:touchBelow(far)
  local area = self.object:get(BoxCollider)
  area.center, area.size = Vector3(0, 0, -far / 2), size + Vector3(0, 0, far)
end

-- Higher ones are drawn over lower ones.
function Card:setOrder(order) self.model:GetCardMeshRenderer().sortingOrder = order end

-- Moves below another place without a jump.
function Card:join(place) self.object.transform:setParent(place) end

-- Glides to a place within its parent, slower and slower, or faster and faster. Ends what the card was doing.
function Card:glide(position, angles, seconds, arrived, speedsUp)
  Motion.Motor_TweenKitKill(self.object.transform)
  Motion.Motor_TweenKitLocalMove2(self.object, position, seconds, arrived, speedsUp and inQuad or outCubic, true)
  Motion.Motor_TweenKitLocalRotate2(self.object, angles, seconds, nil, true)
  Motion.Motor_TweenKitScale2(self.object, Vector3(1, 1, 1), seconds, nil, true)
end

-- Bends the sides towards whoever looks at the face, or away; 100 is far.
function Card:bend(inwards, outwards, seconds)
  Motion.Motor_TweenKitGlobalBlendSharp(self.object, inwards, outwards, seconds, nil, 0, 1, true)
end

return Card
