// Labels that go with a model of the scene.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Moves the children "NumLst" and "FootLst" to their places beside the target. The offsets lead
// forward (x) and up (y) as the target stands.
class UIAttachModel final : public Component {
 public:
  static void describe(Class<UIAttachModel>& c);

  Ref<SceneObject> m_TargetObject;
  Vec3 m_NumOffset2{0}, m_FootOffset{0}, m_FootRotation{0};

  void onStarted() override;
  void onLateUpdate() override;

 private:
  Ref<Transform> numbers_, feet_;
};

}  // namespace kvrn
