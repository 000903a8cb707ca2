// Plays the clips and state machines of models and widgets, for the scripts.
#pragma once

#include "core/time/tick_mgr.h"
#include "engine/animation/clip_player.h"

namespace kvrn {

using namespace engine;

// What is missing is logged, and the neutral value answered. An empty clip name means the default
// clip where that is said; an object stands for the first player on it or below, active or not.
class AnimationMgr {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<AnimationMgr>& c);

  // --- All clips, on the object and its active descendants, whose name contains the text ---
  static void SetAnimationStateWithStr(SceneObject* o, const std::string& str, float stateFill);
  static void PlayAllAnimationWithStr(SceneObject* o, const std::string& str);
  static void ResetAllAnimationWithStr(SceneObject* o, const std::string& str);
  static void PlayAllAnimationByStr(SceneObject* o, const std::string& str);  // whose name it is

  // --- One clip ---
  // From its start. Answers its length; "" plays the default clip.
  static float PlayAnimation(SceneObject* go, const std::string& clipName);
  // Ends the default clip first. The callback comes when the clip would have played from end to end
  // at that speed; never for one that goes on for good.
  static void Play(ClipPlayer* animation, const std::string& clipName,
                   const Callback<void()>& endPlayCb, float speed, float startTime);
  static void Play(SceneObject* goPrefab, const std::string& clipName,
                   const Callback<void()>& endPlayCb, float speed, float startTime);
  // Both drop the callback; "" is the default clip. Shown is the clip's start, or its first second.
  static void Stop(ClipPlayer* animation, const std::string& clipName);
  static void Stop(SceneObject* goPrefab, const std::string& clipName);
  static void Reset(ClipPlayer* animation, const std::string& clipName);
  static float GetDuration(ClipPlayer* animation, const std::string& clipName);
  static float GetDuration(SceneObject* goPrefab, const std::string& clipName);
  static bool IsLoop(Clip* clip);

  // Loads a clip, makes it the object's default one and plays it. Of several loads for one object,
  // the latest counts. The callback isn't called when the clip can't be loaded.
  static void Motor_LoadAnimationClip(SceneObject* o, const std::string& path, const Value& owner,
                                      const Callback<void(bool)>& completeCb);

 private:
  static bool IsEqualZero(float value);
  // Shows the clip as it is at that time, and stops it.
  static void pose(ClipPlayer* animation, const std::string& clipName, float time);

  // How to cancel the callbacks that wait for a clip's end, by player and clip: copies of a
  // template share their clips.
  static inline std::map<std::pair<ObjectId, ObjectId>, CTickMgr::Action> waitForExcuteList;
};

class AnimatorMgr final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<AnimatorMgr>& c);
  AnimatorMgr();

  // Shows the start of that state at once.
  static void SetToInitState(SceneObject* fxGo, const std::string& initAnimatorState);
};

// Tell the scripts of the events in the clips that play on their object.
class ZoloAnimationEvent final : public Component {
 public:
  static void describe(Class<ZoloAnimationEvent>& c);
  void EmitAnimationEvent(const std::string& funName);
};
class ZoloAnimationEventListener final : public Component {
 public:
  static void describe(Class<ZoloAnimationEventListener>& c);
  void AllInBetScore();
};

}  // namespace kvrn
