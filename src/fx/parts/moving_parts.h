// Components that move, show, fade or scale what content puts them on, by themselves.
#pragma once

#include "core/defines.h"
#include "core/events.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Camera;
class Renderer;
}  // namespace engine

namespace kvrn {

using namespace engine;

// Keeps objects shown or hidden, whoever changes them: animations drive the flag.
class TurntablePhysicsProperty final : public Component {
 public:
  static void describe(Class<TurntablePhysicsProperty>& c);

  bool RigibodyGroupsActive = true;
  std::vector<Ref<SceneObject>> RigibodyGroupGoList;

  void onUpdate() override;
};

// Tells the material of its renderer how far the camera is: 0 at the one distance, 1 at the other.
class TransparentBlendDistance final : public Component {
 public:
  static void describe(Class<TransparentBlendDistance>& c);

  float MinDistance = 0, MaxDistance = 0;
  Ref<Camera> MainCamera;

  void onStarted() override;
  void onUpdate() override;

 private:
  Ref<Renderer> m_Render;
};

// Two parts that move on for ever: in turn, one goes back to the start.
class InfinityMove final : public Component {
 public:
  static void describe(Class<InfinityMove>& c);

  Ref<RectTransform> part1, part2;
  float moveFactor = 0;  // in a frame
  float moveMaxDis = 0;  // after which the next one goes back
  Vec3 startPoint{0};

  void onStarted() override;
  void onUpdate() override;

 private:
  float moveDis = 0;
  std::vector<Ref<RectTransform>> partLst;  // the first goes back next
};

// Enlarges a map until it fills a wide screen.
class SnakeLadderMapAdjustor final : public Component {
 public:
  static void describe(Class<SnakeLadderMapAdjustor>& c);

  static constexpr float REFERENCE_WIDTH = Setting::eScreenStdWidth,
                         REFERENCE_HEIGHT = Setting::eScreenStdHeight;
  Ref<RectTransform> mapRectTrans;

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;

 private:
  void fit();

  float _mapWidth = 0;
  Callback<void(const ResolutionChangeEvent&)> changed_;
};

}  // namespace kvrn
