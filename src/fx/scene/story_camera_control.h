// Scrolls through the long map of the story.
#pragma once

#include "engine/frame/routine.h"
#include "engine/render/camera.h"
#include "fx/scene/map_lights.h"

namespace engine {
struct Touch;
}

namespace kvrn {

using namespace engine;

enum class RunMode : int32_t {
  eRotate,  // swings around the place of this component: the state is an angle in degrees
  eMove,    // slides along the map's depth: the state is a share of the path
};

// One finger drags the camera, which may leave its range for a while and springs back, and rolls on
// after a fling. In the meantime it keeps the path in view and tells the lights how far it has
// come.
class StoryCameraControl final : public Component {
 public:
  static void describe(Class<StoryCameraControl>& c);

  static inline Ref<StoryCameraControl> Inst;
  Camera* getCamera() { return m_MainCamera; }

  // Moving, the bounds count in hundredths.
  struct StoryCamParam {
    static void describe(Class<StoryCamParam>& c);

    float m_CamLowBound = -60, m_CamHighBound = 45;              // of dragging
    float m_CamLowBounceBound = -50, m_CamHighBounceBound = 38;  // where it may rest
    float m_CamFllowFactor = 1;        // how fast it follows the finger, in a second
    float m_RollLerpInitiaFactor = 1;  // the speed that rolling loses in a frame
    bool Init = false;                 // set by CopyTo

    StoryCamParam CopyTo();
  };
  StoryCamParam m_Param;
  RunMode runMode = RunMode::eRotate;

  Ref<Camera> m_MainCamera;
  std::vector<Ref<SceneObject>> m_KeyPoints;  // the path, in order
  Vec2 m_ViewCenter{0.5f};                    // the point of the picture that lies on the path
  float bianchang = 10;                       // how far away the path is still followed

  float fMoveDeltaMagValue = 10;       // shorter moves of a finger don't count; pixels in a frame
  float m_RollSpeedFactor = 10;        // from pixels to states
  float m_RollLerpSpeedMagValue = 10;  // faster, it rolls on
  float m_RollSpeedInitiaFactor = 1;   // of rolling
  float m_RollDiffValue = 1;           // so near counts as arrived
  float m_BounceSpeedFactor = 3;       // of springing back

  // How the ground bends away from the camera, for the shaders of the terrain.
  float XDownHeightPercent = 0, ZDownHeightPercent = 0, StartDownOffset = 0;

  // Those that hear of the progress; the first takes the place of the second.
  Ref<kvrn::PointLightMgr> PointLightMgr, pointLightMgr;
  Ref<DiffuseLightMgr> diffuseLightMgr;

  float CamLowBound() { return bound(m_Param.m_CamLowBound); }
  float CamHighBound() { return bound(m_Param.m_CamHighBound); }
  float CamLowBounceBound() { return bound(m_Param.m_CamLowBounceBound); }
  float CamHighBounceBound() { return bound(m_Param.m_CamHighBounceBound); }

  float GetCurState();
  float GetCurRollProgress();  // 0..1 between the bounds of rest

  // Both stay within those bounds.
  void TweenToTarget(float target, float tweenSpeedFactor, const Callback<void()>& endCb);
  void JumpToTarget(float target, const Callback<void()>& endCb);
  // Does now what is done after every frame's updates.
  void ForceUpdate();

  // Where two lines meet; none when they don't, or are parallel.
  static std::optional<Vec3> LineLineIntersection(const Ray& line1, const Ray& line2);

  void onCreated() override;
  void onUpdate() override;
  void onLateUpdate() override { ForceUpdate(); }

 private:
  void onFingerDown(Vec2 position);
  void onFingerMove(const Touch& touch);
  void onFingerUp(Vec2 position);

  float bound(float value) const { return runMode == RunMode::eMove ? value / 100 : value; }
  float toBounceBounds(float state);
  bool hasPath() const;
  // Goes a share of the way to a state.
  void approach(float state, float share);
  void steer();
  void followPath();
  void tellLights();
  static Routine roll(Ref<StoryCameraControl> self);
  static Routine tween(Ref<StoryCameraControl> self, float state, float target, float speedFactor,
                       Callback<void()> endCb);

  uint32_t m_OriCullingMask = 0;
  bool m_Touched = false, m_TouchUI = false, m_IsDraging = false;
  float m_TouchEndState = 0;  // where the finger has dragged it
  float m_LastState = 0, m_CurrendSpeed = 0;
};

}  // namespace kvrn
