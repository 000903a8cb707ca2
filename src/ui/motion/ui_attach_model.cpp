/*
 * Keeps this object at its target's position and sets two of its children around the target, anew
 * in each late update, so that they follow as the target moves and turns.
 */
#include "ui/motion/ui_attach_model.h"

namespace kvrn {

void UIAttachModel::onStarted() {
  numbers_ = transform().find("NumLst");
  feet_ = transform().find("FootLst");
  onLateUpdate();
}

void UIAttachModel::onLateUpdate() {
  if (!m_TargetObject) return;
  const Transform& target = m_TargetObject->transform();
  transform().setPosition(target.position());
  auto place = [&](Transform* part, Vec3 offset, Quat rotation) {
    if (!part) return;
    // The scale is this object's own, not the target's: an x of 2 at a local scale of 0.5 ends 1
    // unit ahead of the target.
    offset *= transform().localScale();
    part->setRotation(rotation);
    part->setPosition(target.position() + target.forward() * offset.x + target.up() * offset.y);
  };
  place(numbers_, m_NumOffset2, target.rotation());
  place(feet_, m_FootOffset, fromEuler(target.up()) * fromEuler(m_FootRotation));
}

void UIAttachModel::describe(Class<UIAttachModel>& c) {
  c.name("UIAttachModel").base<Component>();
  c.fields<&UIAttachModel::m_TargetObject, &UIAttachModel::m_NumOffset2,
           &UIAttachModel::m_FootOffset, &UIAttachModel::m_FootRotation>();
}

}  // namespace kvrn
