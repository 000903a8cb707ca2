/*
 * Four independent components that work on their own once content has placed them: one enforces a
 * shown state, one passes a camera distance to a material, one scrolls two parts in a loop, one
 * scales a map. The first three work in every update, while the map is refitted only on enabling
 * and on a change of resolution.
 */
#include "fx/parts/moving_parts.h"

#include "core/logger.h"
#include "engine/base/scalars.h"
#include "engine/device/device.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"

namespace kvrn {

// --- TurntablePhysicsProperty ---

void TurntablePhysicsProperty::onUpdate() {
  // What is shown may change the list.
  for (size_t i = 0; i < RigibodyGroupGoList.size(); ++i) {
    // Setting only on a difference spares objects that are already right, and undoes outside
    // changes at the next update.
    SceneObject* group = RigibodyGroupGoList[i];
    if (group && group->activeSelf() != RigibodyGroupsActive)
      group->setActive(RigibodyGroupsActive);
  }
}

// --- TransparentBlendDistance ---

void TransparentBlendDistance::onStarted() { m_Render = object().get<Renderer>(); }

// With distances of 10 and 30, a camera 15 away gives 0.25.
void TransparentBlendDistance::onUpdate() {
  Material* material = m_Render ? m_Render->ownMaterial() : nullptr;
  if (!material || !MainCamera) return;
  const float distance = glm::distance(transform().position(), MainCamera->transform().position());
  material->setNumber("_AlphaParam", inverseLerp(MinDistance, MaxDistance, distance));
}

// --- InfinityMove ---

void InfinityMove::onStarted() { partLst = {part1, part2}; }

// With a moveFactor of 2 and a moveMaxDis of 100, the 51st update reaches 102: the front part
// returns to startPoint, the count restarts and the other part is next. The move comes after, so
// the returned part already stands 2 further in that frame. onStarted must have filled partLst; a
// null part is skipped but keeps its turn.
void InfinityMove::onUpdate() {
  moveDis += moveFactor;
  if (moveDis > moveMaxDis) {
    if (partLst.front()) partLst.front()->setAnchoredPosition3D(startPoint);
    moveDis = 0;
    std::swap(partLst.front(), partLst.back());
  }
  for (auto& part : partLst) {
    if (part) part->move({moveFactor, 0, 0});
  }
}

// --- SnakeLadderMapAdjustor ---

void SnakeLadderMapAdjustor::onCreated() {
  // Kept as a member so that removing the listener names the same callback as adding it.
  changed_ = [this](const ResolutionChangeEvent&) { fit(); };
  if (mapRectTrans)
    _mapWidth = mapRectTrans->size().x;
  else
    D::LogError("mapRectTrans is null. Pleach Check!", this);
}

// Fits first, to catch up with changes of resolution missed while disabled.
void SnakeLadderMapAdjustor::onEnabled() {
  fit();
  Events::Instance().AddListener<ResolutionChangeEvent>(changed_);
}

void SnakeLadderMapAdjustor::onDisabled() {
  Events::Instance().RemoveListener<ResolutionChangeEvent>(changed_);
}

void SnakeLadderMapAdjustor::fit() {
  const Vec2 screen(Device::screenWidth, Device::screenHeight);
  float scale = 1;
  if (screen.x > REFERENCE_WIDTH && _mapWidth > 0) {
    // The screen's width once its height is scaled to REFERENCE_HEIGHT. If the reference were 1000
    // by 500, a screen of 2400 by 1000 would give 1200, and a map 1000 wide a scale of 1.2. The
    // map never shrinks below 1, and an unknown width of 0 leaves it at 1.
    const float width = std::max(REFERENCE_WIDTH, screen.x * REFERENCE_HEIGHT / screen.y);
    scale = std::max(width / _mapWidth, 1.f);
  }
  transform().setLocalScale(Vec3(scale));
}

// --- Descriptions ---

void TurntablePhysicsProperty::describe(Class<TurntablePhysicsProperty>& c) {
  c.name("TurntablePhysicsProperty").base<Component>();
  c.fields<&TurntablePhysicsProperty::RigibodyGroupsActive,
           &TurntablePhysicsProperty::RigibodyGroupGoList>();
}

void TransparentBlendDistance::describe(Class<TransparentBlendDistance>& c) {
  c.name("TransparentBlendDistance").base<Component>();
  c.fields<&TransparentBlendDistance::MinDistance, &TransparentBlendDistance::MaxDistance,
           &TransparentBlendDistance::MainCamera>();
}

void InfinityMove::describe(Class<InfinityMove>& c) {
  c.name("InfinityMove").base<Component>();
  c.fields<&InfinityMove::part1, &InfinityMove::part2, &InfinityMove::moveFactor,
           &InfinityMove::moveMaxDis, &InfinityMove::startPoint>();
}

void SnakeLadderMapAdjustor::describe(Class<SnakeLadderMapAdjustor>& c) {
  c.name("SnakeLadderMapAdjustor").base<Component>();
  c.field<&SnakeLadderMapAdjustor::mapRectTrans>();
}

}  // namespace kvrn
