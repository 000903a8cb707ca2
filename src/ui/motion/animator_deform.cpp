/*
 * Bends a movement recorded between two reference places so that the content runs between two
 * others. A start call moves the new markers, works out _matrix and the machine's speed from all
 * four markers and sets _isPlaying. From then on the late update applies _matrix to the content. A
 * hotfix set for a method runs in place of its body.
 */
#include "ui/motion/animator_deform.h"

#include "engine/animation/state_machine.h"
#include "engine/scene/scene_object.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

QGUIAnimatorDeform::QGUIAnimatorDeform() {
  if (auto& fix = constructorHotfix<QGUIAnimatorDeform>) fix(this);
}

void QGUIAnimatorDeform::StartPlay(RectTransform* newStartRectTransform,
                                   RectTransform* newEndRectTransform) {
  if (auto& fix = hotfix<&QGUIAnimatorDeform::StartPlay>) {
    return fix(this, newStartRectTransform, newEndRectTransform);
  }
  UIManager::SetTargetToReferencePosition(_NewStartRectTransform, newStartRectTransform);
  UIManager::SetTargetToReferencePosition(_NewEndRecTransform, newEndRectTransform);
  // Reads the markers, so both must have been moved by now.
  SetupMatrixAndSpeed();
  deform_.start();
  _isPlaying = true;
}

void QGUIAnimatorDeform::StartPlayTriggerName(const std::string& triggerName,
                                              RectTransform* newStartRectTransform,
                                              RectTransform* newEndRectTransform) {
  if (auto& fix = hotfix<&QGUIAnimatorDeform::StartPlayTriggerName>) {
    return fix(this, triggerName, newStartRectTransform, newEndRectTransform);
  }
  // Comes before the trigger, so that matrix and speed already fit the new way when the machine
  // gets it.
  StartPlay(newStartRectTransform, newEndRectTransform);
  if (auto* machine = object().get<StateMachine>()) machine->setTrigger(triggerName);
}

void QGUIAnimatorDeform::SetupMatrixAndSpeed() {
  if (auto& fix = hotfix<&QGUIAnimatorDeform::SetupMatrixAndSpeed>) return fix(this);
  // The four local positions are compared directly, so the markers have to share one parent space.
  const Vec3 start = _RefStartRectTransform->localPosition();
  const Vec3 end = _RefEndRecTransform->localPosition();
  const Vec3 newStart = _NewStartRectTransform->localPosition();
  const Vec3 newEnd = _NewEndRecTransform->localPosition();
  _matrix = mapStretch(start, end, newStart, newEnd);
  // An old way of 300 and a new one of 600 give 0.5: the movement takes twice as long.
  const float speed = glm::distance(start, end) / glm::distance(newStart, newEnd);
  // A new way of zero length gives infinity, or NaN if the old one is zero too, and an old way of
  // zero gives 0. In these cases the machine runs at speed 1.
  const bool isWay = std::isfinite(speed) && speed > 0;
  if (auto* machine = object().get<StateMachine>()) machine->speed = isWay ? speed : 1;
}

// The state machine has put the content onto the old way.
void QGUIAnimatorDeform::onLateUpdate() {
  if (_isPlaying && _ContentRectTransform) deform_.apply(*_ContentRectTransform, _matrix);
}

void QGUIAnimatorDeform::describe(Class<QGUIAnimatorDeform>& c) {
  c.name("QGUIAnimatorDeform").base<Component>();
  c.fields<&QGUIAnimatorDeform::_RefStartRectTransform, &QGUIAnimatorDeform::_RefEndRecTransform,
           &QGUIAnimatorDeform::_ContentRectTransform, &QGUIAnimatorDeform::_NewStartRectTransform,
           &QGUIAnimatorDeform::_NewEndRecTransform>();
  c.methods<&QGUIAnimatorDeform::StartPlay, &QGUIAnimatorDeform::StartPlayTriggerName,
            &QGUIAnimatorDeform::SetupMatrixAndSpeed>();
  c.state<&QGUIAnimatorDeform::_isPlaying>();
}

}  // namespace kvrn
