// Plays the animations of skeletons for the scripts, whether they stand in the scene or on a
// canvas.
#pragma once

#include "engine/animation/skeleton_tracks.h"
#include "engine/scene/component.h"

namespace engine {
class CanvasSkeleton;
class WorldSkeleton;
}  // namespace engine

namespace kvrn {

using namespace engine;

// A skeleton of either kind; empty when it has no data yet.
class AnySkeleton {
 public:
  enum class Place { On, Below, BelowInactiveToo };  // where to look: below includes the object
  AnySkeleton(const SceneObject& object, Place place);

  explicit operator bool() const;
  SkeletonTracks* tracks() const;
  Skeleton* skeleton() const;
  const SkeletonData* data() const;
  void advance(float seconds) const;

  // At most one of them; the one in the scene goes first.
  Ref<WorldSkeleton> world;
  Ref<CanvasSkeleton> canvas;
};

// Objects may be given as such or by any of their components.
class SkelanManager final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<SkelanManager>& c);
  SkelanManager();

  static inline Ref<SkelanManager> Inst;

  using End = Callback<void()>;

  // --- Playing from the setup pose ---
  // What loops has no end.
  static void Play(SceneObject* goPrefab, const std::string& clipName, const End& endPlayCb,
                   bool loop, int32_t trackIndex);
  static void SetAnimationName_Child(SceneObject* obj, const std::string& name, bool isLoop,
                                     float mixDuration);
  static void AddAnimationName_Child(SceneObject* obj, const std::string& name, bool isLoop,
                                     float mixDuration);
  // Calls back at the end of each loop.
  static void PlayAnimationWithCallback(Object* obj, const std::string& aniName, int32_t trackIndex,
                                        bool loop, const End& callback, float mixDuration);
  // Names with commas between them; calls back once all have ended.
  static void AddAnimationsWithCallback(Object* obj, const std::string& animNames,
                                        int32_t traceIndex, bool loop, const End& callback,
                                        float mixDuration);
  static void PlayAnimationWithEventCallback(Object* obj, const std::string& aniName,
                                             const std::string& eventName, int32_t trackIndex,
                                             bool loop, const End& eventCallback,
                                             const End& endCallback, float mixDuration);

  // --- Facts and looks ---
  static float GetDuration(SceneObject* goPrefab, const std::string& clipName);  // seconds
  static float GetCurrentAniTime(SceneObject* skeletonAnimation, const std::string& name);

  void onCreated() override;
};

}  // namespace kvrn
