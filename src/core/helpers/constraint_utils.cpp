/*
 * Finds constraints on scene objects and sets their sources, offset and whether they are on. The
 * variants for an object or for one kind of constraint are thin: they look the constraint up or
 * pass it on, and the general setters do the work. Those setters test for null, so a failed lookup
 * travels on as null and ends there without effect.
 */
#include "core/helpers/constraint_utils.h"

namespace kvrn {

namespace {

template <class T>
T* constraintOf(SceneObject* object) {
  return object ? object->get<T>() : nullptr;
}

}  // namespace

PositionConstraint* ConstraintUtils::GetPositionConstraint(SceneObject* object) {
  return constraintOf<PositionConstraint>(object);
}

ParentConstraint* ConstraintUtils::GetParentConstraint(SceneObject* object) {
  return constraintOf<ParentConstraint>(object);
}

bool ConstraintUtils::SetConstraintSource(Constraint* constraint, Transform* source, float weight,
                                          int index) {
  if (!constraint || !source) return false;
  auto& sources = constraint->sources;
  // An index outside the list appends, and the source then lands at the end and not at that index:
  // with two sources, both -1 and 7 put the new one at place 2.
  if (index < 0 || index >= static_cast<int>(sources.size())) {
    sources.push_back({source, weight});
  } else {
    sources[index] = {source, weight};
  }
  return true;
}

void ConstraintUtils::SetPositionSource(PositionConstraint* constraint, Transform* source,
                                        float weight, int index) {
  // The answer is dropped here; a caller who must know whether the source was set uses
  // SetConstraintSource.
  SetConstraintSource(constraint, source, weight, index);
}

bool ConstraintUtils::SetGameObjectConstraintComponentSource(SceneObject* object, Transform* source,
                                                             float weight, int index) {
  // Looked up as the base type, so the caller need not name the kind of constraint. With several
  // on one object, get decides which one is changed.
  return SetConstraintSource(constraintOf<Constraint>(object), source, weight, index);
}

void ConstraintUtils::SetConstraintActive(Constraint* constraint, bool active) {
  if (constraint) constraint->isOn = active;
}

void ConstraintUtils::SetPositionConstraintActive(PositionConstraint* constraint, bool active) {
  SetConstraintActive(constraint, active);
}

void ConstraintUtils::SetGameObjectConstraintComponentActive(SceneObject* object, bool active) {
  SetConstraintActive(constraintOf<Constraint>(object), active);
}

void ConstraintUtils::SetPositionConstraintTranslationOffset(PositionConstraint* constraint,
                                                             float x, float y, float z) {
  if (constraint) constraint->translationOffset = {x, y, z};
}

void ConstraintUtils::SetPositionConstraintTranslationOffset(SceneObject* object, float x, float y,
                                                             float z) {
  SetPositionConstraintTranslationOffset(GetPositionConstraint(object), x, y, z);
}

void ConstraintUtils::describe(Class<ConstraintUtils>& c) {
  using Utils = ConstraintUtils;
  c.name("ConstraintUtils");
  c.methods<&Utils::GetPositionConstraint, &Utils::GetParentConstraint, &Utils::SetPositionSource,
            &Utils::SetConstraintSource, &Utils::SetGameObjectConstraintComponentSource,
            &Utils::SetPositionConstraintActive, &Utils::SetConstraintActive,
            &Utils::SetGameObjectConstraintComponentActive>();
  // Two methods share this name, so each is picked by its signature; the bare address would be
  // ambiguous.
  c.method<overload<void(PositionConstraint*, float, float, float)>(
      &Utils::SetPositionConstraintTranslationOffset)>();
  c.method<overload<void(SceneObject*, float, float, float)>(
      &Utils::SetPositionConstraintTranslationOffset)>();
}

}  // namespace kvrn
