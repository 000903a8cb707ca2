// The camera of the 3D scene and the effects on its picture.
#pragma once

#include "engine/object/scene_object.h"
#include "engine/render/screen_effect.h"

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

class FastMobileBloom : public ScreenEffect {
 public:
  static void describe(Class<FastMobileBloom>& c);
};

class ColorCorrection : public ScreenEffect {
 public:
  static void describe(Class<ColorCorrection>& c);

  float saturation = 1;  // 0 is grey
};

}  // namespace kvrn
