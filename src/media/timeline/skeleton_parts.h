// Components that stand beside skeletons.
#pragma once

#include "engine/base/event.h"
#include "engine/scene/scene_object.h"

namespace engine {
class CanvasSkeleton;
class WorldSkeleton;
}  // namespace engine

namespace kvrn {

using namespace engine;

// Plays the skeleton's own animation once, whenever it is enabled.
class SkeletonAnimationRestart final : public Component {
 public:
  static void describe(Class<SkeletonAnimationRestart>& c);
  void onEnabled() override;
};

// The same from the setup pose.
class SkelanVisiblePlay final : public Component {
 public:
  static void describe(Class<SkelanVisiblePlay>& c);

  Ref<WorldSkeleton> skeletonAnimation;  // the one beside it, unless set

  void onEnabled() override;
};

// Lets the clips of a state machine play the skeleton's animations of their names.
class SkeletonGraphicAnimatorControl final : public Component {
 public:
  static void describe(Class<SkeletonGraphicAnimatorControl>& c);

  // Called by the clips.
  void OnAnimationStart(const std::string& param);
  void OnAnimationEnd(const std::string&) {}

  void onStarted() override;
};

// Fades a skeleton with the groups above it, by more than they do.
class SkeletonInheritedAlphaFitter final : public Component {
 public:
  static void describe(Class<SkeletonInheritedAlphaFitter>& c);

  float AlphaMultipleFactor = 0.5f;

  void MultipleInheritedAlpha();
  // In place of the follower that heads had before.
  static void TryAddSkeletonInheritedAlphaFitterComp(SceneObject* go);

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;
  void onLateUpdate() override { MultipleInheritedAlpha(); }

 private:
  Ref<CanvasSkeleton> mSkeletonGraphic;
  Ref<WorldSkeleton> mSkeletonAnimation;
  ListenerId listener_ = 0;
};

}  // namespace kvrn
