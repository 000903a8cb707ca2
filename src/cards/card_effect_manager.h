// Moves, turns and bends cards for the scripts, which know tweens and sequences by number.
#pragma once

#include "engine/frame/sequence.h"
#include "engine/scene/transform.h"
#include "engine/script/script_value.h"

namespace kvrn {

using namespace engine;

// Holds only static members, so there is a single set of tweens and sequences for the whole
// program.
class CardEffectManager {
 public:
  static constexpr bool replaceable = true;
  // Registers some functions that exist only in the .cpp as well, so the registered set is wider
  // than the declarations here.
  static void describe(Class<CardEffectManager>& c);

  // A change affects goals worked out afterwards; tweens already made keep theirs. Both ways agree
  // when the parent is not turned.
  static inline bool FixCardMoveRotateY =
      true;  // whether ways to a target follow the card's parent

  // A tap beside the player's cards.
  static inline Callback<void()> OnClickExceptMyCardInLua_t;
  // Passes the tap on to the callback above. Nothing in this class fills that callback, so it has
  // to be set from outside first.
  static void OnClickExceptMyCard();

  // --- Tweens ---
  // They answer the number, or -1 without an object. Callbacks may be none; without `autoPlay` a
  // tween waits for a sequence.
  using Function = Callback<void()>;
  static int32_t Motor_TweenKitWheelRotate2(Object* obj, Vec3 endValue, float duration,
                                            const Function& onComplate,
                                            const Callback<void(Vec3)>& onUpdate, int32_t ease,
                                            int32_t loop, int32_t rotateMode, bool autoPlay);
  static int32_t Motor_TweenKitLocalBlendSharp(Object* obj, int32_t key, float beginValue,
                                               float endValue, float duration,
                                               const Function& onComplate, int32_t ease,
                                               int32_t loop, bool autoPlay);
  // v0 and v1 are the final weights of blend shapes 0 and 1. There is no start parameter, because
  // the start is read from the mesh.
  static int32_t Motor_TweenKitGlobalBlendSharp(Object* obj, float v0, float v1, float duration,
                                                const Function& onComplate, int32_t ease,
                                                int32_t loop, bool autoPlay);
  // pos is the final scale here, not a place.
  static int32_t Motor_TweenKitScale2(Object* obj, Vec3 pos, float duration,
                                      const Function& onComplate, bool autoPlay);
  static int32_t Motor_TweenKitLocalMoveY2(Object* obj, float y, float duration,
                                           const Function& onComplate, bool autoPlay);
  static int32_t Motor_TweenKitLocalMove2(Object* obj, Vec3 pos, float duration,
                                          const Function& onComplate, int32_t ease, bool autoPlay,
                                          const Function& onStart);
  static int32_t Motor_TweenKitWorldMove(Object* obj, Vec3 pos, float duration,
                                         const Function& onComplate, int32_t ease, bool autoPlay,
                                         const Function& onStart);
  // pos holds the final local angles. There is no ease parameter, so the tween keeps the ease it
  // was made with.
  static int32_t Motor_TweenKitLocalRotate2(Object* obj, Vec3 pos, float duration,
                                            const Function& onComplate, bool autoPlay,
                                            const Function& onStart);
  static int32_t Motor_TweenKitLocalMovePath(Object* obj, const ScriptTable& path, float duration,
                                             const Function& onComplate, bool autoPlay,
                                             const Function& onStart);
  // To a place that is fixed beside another object.
  static int32_t Motor_TweenKitLocalMove_TraceTarget(Object* obj, SceneObject* traceTarget,
                                                     Vec3 relativePos, float duration,
                                                     const Function& onComplate, int32_t ease,
                                                     bool autoPlay, const Function& onStart);
  // relativeAngle is a turn in the target's own axes, added to the target's rotation.
  static int32_t Motor_TweenKitLocalRotation_TraceTarget(Object* obj, SceneObject* traceTarget,
                                                         Vec3 relativeAngle, float duration,
                                                         const Function& onComplate, bool autoPlay);

  // --- Sequences ---
  // Unknown numbers do nothing.
  static int32_t Motor_CreateSequence2(const Function& onComplete);
  // Both numbers must still be alive, or nothing is inserted.
  static void Motor_Insert2Sequence(int32_t seqId, float atPosition, int32_t tweenId);
  static void Motor_InsertCallBack2Sequence(int32_t seqId, float atPosition,
                                            const Function& callBack);
  static void Motor_PlaySequence(int32_t seqId);
  // Searches the tweens only. As both kinds share one counter, the number of a sequence is not
  // found here and changes nothing.
  static void Motor_UpdateTweenTimeScale(int32_t tweenId, float timeScale);
  static void Motor_ClearTweenOnComplate(int32_t tweenId);
  static void Motor_TweenKitKill(Transform* targetTransform);
  // Ends the sequences in seqDic; it does not go through tweenDic itself.
  static void Motor_TweenKitKillSeq();
  // Reaches tweens and sequences alike, including tweens that were inserted into a sequence.
  static void Motor_PauseAllCardAction();
  static void Motor_PlayAllCardAction();

  // --- Places ---
  // Below the parent of the card.
  static Vec3 _GetLocalPositionByTarget(SceneObject* cardObj, SceneObject* traceTarget,
                                        Vec3 relativePos);
  // The answer is a set of Euler angles, not a quaternion, ready for a local rotation tween.
  static Vec3 _GetLocalRotationByTarget(SceneObject* obj, SceneObject* traceTarget,
                                        Vec3 relativeAngle);
  static Vec3 RotatePointAroundPivot(Vec3 point, Vec3 pivot, Vec3 angles);

  // What lives, and the number that was given last, to either. For hot fixes, too.
  static inline std::map<int32_t, Ref<Sequence>> seqDic;
  // An entry stays until its tween is killed, so a finished tween that has not been killed can
  // still be found.
  static inline std::map<int32_t, Ref<Tween>> tweenDic;
  // Raised before use, so the first number is 1; 0 is never the first answer and -1 stays free to
  // mean failure.
  static inline int32_t alloc_id = 0;

  // Does nothing unless a hotfix is set; the callers build their text either way. Unlike in other
  // methods, the replacement is the only body there is.
  static void outputlog(const std::string& log) {  // for scripts that look for faults
    if (auto& fix = hotfix<&CardEffectManager::outputlog>) fix(log);
  }

 private:
  static Vec3 _GetLocalPositionByTargetNewWay(SceneObject* cardObj, SceneObject* traceTarget,
                                              Vec3 relativePos);
  static Vec3 _GetLocalPositionByTargetOldWay(SceneObject* cardObj, SceneObject* traceTarget,
                                              Vec3 relativePos);
  static Vec3 _GetLocalRotationByTargetNewWay(SceneObject* obj, SceneObject* traceTarget,
                                              Vec3 relativeAngle);
  static Vec3 _GetLocalRotationByTargetOldWay(SceneObject* obj, SceneObject* traceTarget,
                                              Vec3 relativeAngle);
  // Turns an offset by the negated local angles of the parent; cardParent may be null, which
  // leaves the offset as it is.
  static Vec3 GetTrueRelativePos(Transform* cardParent, Vec3 relativePos);
};

}  // namespace kvrn
