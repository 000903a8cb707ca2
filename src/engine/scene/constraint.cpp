/*
 * Blends the sources' positions and rotations by weight once a frame and hands the result to
 * follow(), which each kind of constraint may apply in its own way.
 */
#include "engine/scene/constraint.h"

namespace engine {

void Constraint::onLateUpdate() {
  if (!isOn) return;
  float total = 0;
  Vec3 position(0);
  Quat rotation;
  for (const ConstraintSource& source : sources) {
    if (!source.transform || source.weight <= 0) continue;
    total += source.weight;
    position += source.transform->position() * source.weight;
    // Blends step by step. The first source has a share of 1 and replaces the starting rotation;
    // with weights 1 and 3, the second turns it 3/4 of the way.
    rotation = slerp(rotation, source.transform->rotation(), source.weight / total);
  }
  // Without a source that counts, the object stays put, and nothing is divided by zero.
  if (total > 0) follow(position / total + translationOffset, rotation);
}

void ParentConstraint::follow(Vec3 position, Quat rotation) {
  transform().setPosition(position);
  transform().setRotation(rotation);
}

void ConstraintSource::describe(Class<ConstraintSource>& c) {
  c.name("ConstraintSource");
  c.constructor<>();
  c.fields<&ConstraintSource::transform, &ConstraintSource::weight>();
}

void Constraint::describe(Class<Constraint>& c) {
  c.name("Constraint").base<Component>();
  c.fields<&Constraint::sources, &Constraint::isOn, &Constraint::translationOffset>();
}

void PositionConstraint::describe(Class<PositionConstraint>& c) {
  c.name("PositionConstraint").base<Constraint>();
}

void ParentConstraint::describe(Class<ParentConstraint>& c) {
  c.name("ParentConstraint").base<Constraint>();
}

}  // namespace engine
