// For scripts that let objects follow others. Missing objects and constraints are passed over.
#pragma once

#include "engine/scene/constraint.h"

namespace kvrn {

using namespace engine;

class ConstraintUtils {
 public:
  static void describe(Class<ConstraintUtils>& c);

  static PositionConstraint* GetPositionConstraint(SceneObject* object);
  static ParentConstraint* GetParentConstraint(SceneObject* object);

  // Replaces the source at that place, or adds one at the end when there is none.
  static void SetPositionSource(PositionConstraint* constraint, Transform* source, float weight,
                                int index);
  static bool SetConstraintSource(Constraint* constraint, Transform* source, float weight,
                                  int index);
  static bool SetGameObjectConstraintComponentSource(SceneObject* object, Transform* source,
                                                     float weight, int index);

  static void SetPositionConstraintActive(PositionConstraint* constraint, bool active);
  static void SetConstraintActive(Constraint* constraint, bool active);
  static void SetGameObjectConstraintComponentActive(SceneObject* object, bool active);

  static void SetPositionConstraintTranslationOffset(PositionConstraint* constraint, float x,
                                                     float y, float z);
  static void SetPositionConstraintTranslationOffset(SceneObject* object, float x, float y,
                                                     float z);
};

}  // namespace kvrn
