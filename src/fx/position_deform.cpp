#include "fx/position_deform.h"

#include "engine/animation/state_machine.h"

namespace kvrn {

// What the clips that play now write of the object's place.
static glm::bvec3 drivenAxes(const Transform& transform) {
  glm::bvec3 driven(false);
  const auto* machine = transform.object().getAbove<StateMachine>(Search::InactiveToo);
  const int layers = machine && machine->graph() ? std::ssize(machine->graph()->layers) : 0;
  for (int layer = 0; layer < layers; ++layer) {
    for (const auto& clip : machine->clips(layer)) {
      for (const ClipCurve& curve : clip->curves()) {
        const size_t axis = std::string_view("xyz").find(curve.field.back());
        const bool isPlace = curve.component.ends_with("Transform") &&
                             curve.field.find("osition.") != std::string::npos;
        if (isPlace && axis < 3 && machine->transform().find(curve.path) == &transform) {
          driven[static_cast<int>(axis)] = true;
        }
      }
    }
  }
  return driven;
}

void PositionDeform::start(const Transform& transform, Vec3 recorded) {
  recorded_ = recorded;
  shown_ = transform.localPosition();
  start();
}

void PositionDeform::apply(Transform& transform, const Mat4& map, bool inWorld) {
  const Vec3 found = transform.localPosition();
  // A movement may begin with the very value that the object has already.
  const glm::bvec3 driven =
      std::exchange(isNew_, false) ? drivenAxes(transform) : glm::bvec3(false);
  for (int axis = 0; axis < 3; ++axis) {
    if (!shown_ || driven[axis] || found[axis] != (*shown_)[axis]) recorded_[axis] = found[axis];
  }
  if (inWorld) {
    const Transform* parent = transform.parent();
    transform.setPosition(
        transformPoint(map, parent ? parent->pointToWorld(recorded_) : recorded_));
  } else {
    transform.setLocalPosition(transformPoint(map, recorded_));
  }
  shown_ = transform.localPosition();  // as it reads, which may differ by a hair
}

}  // namespace kvrn
