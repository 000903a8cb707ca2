// The camera of the 3D scene.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class CMainCamera : public Component {
 public:
  static void describe(Class<CMainCamera>& c);

  static inline Ref<CMainCamera> Inst;
  // The camera's object, none without a camera.
  static SceneObject* CamGo() { return Inst ? &Inst->object() : nullptr; }

  void onCreated() override { Inst = this; }
};

}  // namespace kvrn
