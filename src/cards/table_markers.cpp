/*
 * Gives a marker a material of its own on demand and switches a coin's shadow each frame. The
 * material is made on the first request and kept until the component goes.
 */
#include "cards/table_markers.h"

#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

Material* CCardSpecialFlag::MaterialIns() {
  CreateMaterialIns();
  return mMaterialIns;
}

void CCardSpecialFlag::CreateMaterialIns() {
  if (!mMeshRenderer) mMeshRenderer = object().get<MeshRenderer>();
  // An existing copy is kept, so repeated calls change nothing; after DestroyMaterialIns the next
  // request makes a new one.
  if (!mMeshRenderer || mMaterialIns || !MatTempl) return;
  mMaterialIns = make<Material>(MatTempl.get());
  mMeshRenderer->setMaterial(mMaterialIns);
}

void CCardSpecialFlag::DestroyMaterialIns() {
  if (const Ref<Material> own = std::exchange(mMaterialIns, nullptr)) destroy(own);
}

void CCardTableBetCoin::onUpdate() {
  if (!ShadowGameObject) return;
  const Transform *stack = transform().parent(), &coin = transform();
  bool shows = false;
  if (stack && stack->object().name() == "Bets" && stack->child(0) == &coin) {
    const float height = coin.worldScale().y;
    // Measured in coin sizes: at scale 2, an offset of 0.4 becomes 0.2, squared 0.04, which is
    // within 0.05. A scale of zero or less counts as 1.
    const Vec3 aside = (coin.position() - stack->position()) / (height > 0 ? height : 1);
    shows = glm::dot(aside, aside) <= ShowShadowThresholdSq;
  }
  // Touches the object only when its state differs.
  if (ShadowGameObject->activeSelf() != shows) ShadowGameObject->setActive(shows);
}

void CCardSpecialFlag::describe(Class<CCardSpecialFlag>& c) {
  c.name("CCardSpecialFlag").base<Component>();
  c.fields<&CCardSpecialFlag::MatTempl, &CCardSpecialFlag::OnTransformParentChangedAction>();
  c.property<&CCardSpecialFlag::MaterialIns>();
  c.methods<&CCardSpecialFlag::CreateMaterialIns, &CCardSpecialFlag::DestroyMaterialIns>();
}

void CCardTableBetCoin::describe(Class<CCardTableBetCoin>& c) {
  c.name("CCardTableBetCoin").base<Component>();
  c.fields<&CCardTableBetCoin::ShadowGameObject, &CCardTableBetCoin::ShowShadowThresholdSq>();
}

}  // namespace kvrn
