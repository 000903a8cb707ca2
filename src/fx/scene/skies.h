// Skies that live.
#pragma once

#include "engine/base/curve.h"
#include "engine/frame/routine.h"
#include "engine/render/renderer.h"

namespace kvrn {

using namespace engine;

class StoryCameraControl;

// Three times of day, one after the other as the player comes on along the story's map. Sky, light
// and fog follow curves of their own. Clouds drift by in the meantime.
class RollSceneSkyBox final : public Component {
 public:
  static void describe(Class<RollSceneSkyBox>& c);

  Ref<StoryCameraControl> m_SceneCamControl;  // tells the progress
  Curve skyboxCurve = Curve::straight();
  Curve globalEnvCurve = Curve::straight();
  Curve fogColorCurve = Curve::straight();
  Curve fogDistanceCurve = Curve::straight();
  Color day1{1, 0, 0, 1}, day2{0, 1, 0, 1}, day3{0, 0, 1, 1};
  Color fog1{1, 0, 0, 1}, fog2{0, 1, 0, 1}, fog3{0, 0, 1, 1};
  Vec2 fogSettings1{0}, fogSettings2{0}, fogSettings3{0};  // where it starts and ends
  float m_MoveSpeed = 1;
  float m_OffsetFactor = 10;  // how far the sky moves with the progress

  void onStarted() override;
  void onUpdate() override;

 private:
  void blend(float progress);
  void tellRenderers(ShaderProperty property, float value);

  std::vector<Ref<MeshRenderer>> m_Renders;
  float m_ElapsedTime = 0;
};

// Stars of three colours that twinkle in turn. The times are pauses in seconds.
class StarSky final : public Component {
 public:
  static void describe(Class<StarSky>& c);

  float RTickTime = 0, GTickTime = 0, BTickTime = 0;

  void onCreated() override;
  void onEnabled() override;

 private:
  static Routine twinkle(Ref<StarSky> self);

  Ref<Material> skyMat;
  RoutineHandle twinkling_;
};

}  // namespace kvrn
