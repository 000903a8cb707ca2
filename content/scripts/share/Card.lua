-- One card: a sheet that glides from place to place and bends.
local Card = {}
Card.__index = Card

local resources = Pellux.Engine.ResourceManager.Instance
local prefab

-- Answers a promise. Before it is kept, there can't be any cards.
function Card.load()
  return resources:GetAsset(SceneObject, "Assets/Card/Card.prefab", "Card")
    :Then(function(loaded) prefab = loaded end)
end

-- Lies there face down.
function Card.new(face, parent)
  local object = SceneObject.copy(prefab, parent)
  local card = setmetatable({
    object = object,
    transform = object.transform,
    model = object:get(SkinnedMeshRenderer),
    shadow = object:getBelow(SpriteRenderer),
  }, Card)
  card.transform.localEuler = Vector3(0, 180, 0)
  -- Until it is there, nobody sees the face. The card holds it, and gives it back at its end.
  resources:GetAsset(Texture, "Assets/Faces/" .. face .. ".png", object, function(texture)
    card.model.ownMaterial.mainTexture = texture
  end)
  return card
end

function Card:destroy()
  resources:DestroyOrCancelAllAsset(self.object)
  SceneObject.destroy(self.object)
end

-- Calls the action whenever a finger does this to the card.
function Card:on(kind, action)
  self.object:get(EventTrigger):add(kind):add(action)
end

function Card:ignoreTouches()
  self.object:get(EventTrigger).enabled = false
  self.object:get(BoxCollider).enabled = false
end

-- Higher ones are drawn over lower ones.
function Card:setOrder(order)
  self.model.sortingOrder = 2 * order
  self.shadow.sortingOrder = 2 * order - 1
end

-- Glides to a place within its parent. Ends what the card was doing.
function Card:glide(position, angles, seconds, delay)
  Tween.killAllOf(self.transform)
  local move = Tween.localPosition(self.transform, position, seconds)
  local turn = Tween.localRotation(self.transform, angles, seconds)
  local grow = Tween.scale(self.transform, Vector3(1, 1, 1), seconds)
  for _, tween in ipairs {move, turn, grow} do
    tween:setEase(Ease.OutCubic)
    tween:setDelay(delay or 0)
  end
  return move
end

-- "Roll" bends the sides of the card back, "Arch" its ends; 100 is far, below 0 is forward.
function Card:bend(roll, arch, seconds)
  for shape, weight in pairs {[0] = roll, [1] = arch} do
    local set = function(now) self.model:setBlendShapeWeight(shape, now) end
    Tween.value(self.model:getBlendShapeWeight(shape), weight, seconds, set)
      :setTarget(self.transform)
  end
end

return Card
