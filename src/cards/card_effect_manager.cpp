/*
 * Starts, numbers and groups animations on scene objects, and works out where a card has to go to
 * lie beside another object. A starter resolves its object, builds a tween and passes it to add,
 * which draws a number from alloc_id and keeps the tween in tweenDic; numbered sequences draw from
 * the same counter and live in seqDic. Later calls look the number up and do nothing once it is
 * gone. To build a timeline, create the sequence, create tweens with autoPlay off, insert them and
 * then play the sequence, which is paused until then.
 */
#include "cards/card_effect_manager.h"

#include "core/logger.h"
#include "engine/frame/transform_tweens.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "fx/render_object.h"
#include "ui/manager/elements.h"

namespace kvrn {

namespace {

// Short names for the class's own maps, so the helpers outside the class work on the same storage
// as its methods.
auto& seqDic = CardEffectManager::seqDic;
auto& tweenDic = CardEffectManager::tweenDic;

// Gives an empty Ref for an unknown number, so callers test the result instead of handling
// iterators that an erase could invalidate.
template <class T>
Ref<T> find(const std::map<int32_t, Ref<T>>& all, int32_t id) {
  auto found = all.find(id);
  return found == all.end() ? nullptr : found->second;
}

// What is told may end others.
void forAll(void (*act)(Tween&)) {
  // The maps are copied into a list first, because act may run callbacks that erase entries, and
  // erasing the current entry would break a walk over the map itself. Sequences are told before
  // single tweens.
  std::vector<Ref<Tween>> all;
  for (auto& [id, sequence] : seqDic) all.push_back(sequence);
  for (auto& [id, tween] : tweenDic) all.push_back(tween);
  for (auto& tween : all) act(*tween);
}

// Turns the object a script hands over into its transform. On failure it logs under the name in
// operation and gives null, which the starters turn into -1.
Transform* target(Object* obj, const char* operation) {
  SceneObject* object = sceneObjectOf(obj);
  if (!object) D::LogError(std::string(operation) + ": Can't find GameObject");
  return object ? &object->transform() : nullptr;
}

// The bendable mesh sits on the child "card_001", not on the card object itself. A missing child
// and a child without the renderer end in the same message; a missing card was already logged by
// target, hence the early return.
SkinnedMeshRenderer* bendMesh(Object* obj) {
  Transform* card = target(obj, "Motor_TweenKitLocalBlendSharp");
  if (!card) return nullptr;
  const Transform* part = card->find("card_001");
  auto* mesh = part ? part->object().get<SkinnedMeshRenderer>() : nullptr;
  if (!mesh) D::LogError("Motor_TweenKitLocalBlendSharp: Can't find SkinnedMeshRenderer");
  return mesh;
}

// The common last step of the tween starters. It sets the completion and start callbacks itself,
// so anything set for those two beforehand would be replaced; pass them in here instead. Ease,
// loops and update callbacks have to be set before or on the tween directly.
int32_t add(const Ref<Tween>& tween, bool autoPlay, const Callback<void()>& onComplate = {},
            const Callback<void()>& onStart = {}) {
  const int32_t id = ++CardEffectManager::alloc_id;
  tween->onComplete(onComplate);
  tween->onStart(onStart);
  // The map entry goes when the tween is killed; completion alone removes nothing here. The
  // callback captures the number and not the Ref, so the tween does not hold a reference to
  // itself.
  tween->onKill([id] {
    tweenDic.erase(id);
    CardEffectManager::outputlog("kill tween:" + std::to_string(id));
  });
  // Nothing here calls play: with autoPlay the tween is simply left as it was made, without it the
  // tween is halted before anyone can look it up.
  if (!autoPlay) tween->pause();
  tweenDic[id] = tween;
  return id;
}

// A missing parent counts as not turned, so turning something by the result leaves it as it was.
Vec3 anglesOf(const Transform* place) { return place ? place->localEuler() : Vec3(0); }

// Goes through world space: from the target's own space out to the world, then into the parent's
// space. With unturned, unscaled objects, a parent at (2,0,0), a target at (5,0,0) and relative
// (0,1,0), the world place is (5,1,0) and the result (3,1,0). Without a parent, world and local
// are the same.
Vec3 placeBelow(const Transform* parent, SceneObject* target, Vec3 relative) {
  const Vec3 place = Ref<SceneObject>(target)->transform().pointToWorld(relative);
  return parent ? parent->pointToLocal(place) : place;
}

// The order of the products matters. The relative turn stands on the right, so it happens in the
// target's own axes; the parent's inverse stands on the left, so that parent times result gives
// the world turn again. If all turn about z, with parent 30, target 90 and relative 10, the result
// is 100 - 30 = 70.
Vec3 anglesBelow(const Transform* parent, SceneObject* target, Vec3 relative) {
  const Quat turned = Ref<SceneObject>(target)->transform().rotation() * fromEuler(relative);
  return toEuler(parent ? glm::inverse(parent->rotation()) * turned : turned);
}

}  // namespace

void CardEffectManager::OnClickExceptMyCard() {
  // A replacement set for a method takes over the whole call. The check comes first in each method
  // that has it, ahead of any lookup or new number, so a replacement never finds work half done.
  if (auto& fix = hotfix<&CardEffectManager::OnClickExceptMyCard>) return fix();
  OnClickExceptMyCardInLua_t();
}

// --- Tweens ---

int32_t CardEffectManager::Motor_TweenKitWheelRotate2(Object* obj, Vec3 endValue, float duration,
                                                      const Function& onComplate,
                                                      const Callback<void(Vec3)>& onUpdate,
                                                      int32_t ease, int32_t loop,
                                                      int32_t rotateMode, bool autoPlay) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitWheelRotate2>)
    return fix(obj, endValue, duration, onComplate, onUpdate, ease, loop, rotateMode, autoPlay);
  Transform* card = target(obj, "Motor_TweenKitRotate2");
  if (!card) return -1;
  // Keeps the script's number within 0 to 3 before the cast: 7 becomes 3 and -1 becomes 0.
  const auto mode = static_cast<RotateMode>(std::clamp(rotateMode, 0, 3));
  const Ref<Tween> tween = tweenRotation(*card, endValue, duration, mode);
  tween->setEase(ease);
  tween->setLoops(loop);
  // The callback gets the local angles read back from the transform, not the value the tween works
  // on. The captured Ref is tested at each update, since the tween may outlast the card.
  tween->onUpdate([card = Ref<Transform>(card), onUpdate] {
    if (onUpdate && card) onUpdate(card->localEuler());
  });
  return add(tween, autoPlay, onComplate);
}

int32_t CardEffectManager::Motor_TweenKitLocalBlendSharp(Object* obj, int32_t key, float beginValue,
                                                         float endValue, float duration,
                                                         const Function& onComplate, int32_t ease,
                                                         int32_t loop, bool autoPlay) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitLocalBlendSharp>)
    return fix(obj, key, beginValue, endValue, duration, onComplate, ease, loop, autoPlay);
  const Ref<SkinnedMeshRenderer> mesh = bendMesh(obj);
  if (!mesh) return -1;
  // Written at once and not left to the first step of the tween, so the mesh already shows the
  // starting weight while a paused tween waits in a sequence.
  mesh->setBlendShapeWeight(key, beginValue);
  const Ref<Tween> tween =
      tweenValue<float>(beginValue, endValue, duration, [mesh, key](float weight) {
        if (mesh) mesh->setBlendShapeWeight(key, weight);
      });
  // The tween runs on a bare number and knows no object by itself, so the mesh is named as its
  // target.
  tween->setTarget(mesh);  // which is none of the card's places
  return add(tween, autoPlay);
}

int32_t CardEffectManager::Motor_TweenKitGlobalBlendSharp(Object* obj, float v0, float v1,
                                                          float duration,
                                                          const Function& onComplate, int32_t ease,
                                                          int32_t loop, bool autoPlay) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitGlobalBlendSharp>)
    return fix(obj, v0, v1, duration, onComplate, ease, loop, autoPlay);
  const Ref<SkinnedMeshRenderer> mesh = bendMesh(obj);
  if (!mesh) return -1;
  // The start is read from the mesh now, so the bend goes on from its present shape without a
  // jump. It is read during this call, not when the tween begins to play: a tween that waits in a
  // sequence still starts from these weights.
  const Vec2 now(mesh->blendShapeWeight(0), mesh->blendShapeWeight(1));
  // One tween carries both weights, so they share a number and keep in step. From (20, 0) to (0,
  // 100), half the progress gives (10, 50).
  const Ref<Tween> tween = tweenValue<Vec2>(now, Vec2(v0, v1), duration, [mesh](Vec2 weights) {
    if (mesh) mesh->setBlendShapeWeight(0, weights.x);
    if (mesh) mesh->setBlendShapeWeight(1, weights.y);
  });
  tween->setTarget(mesh);
  return add(tween, autoPlay);
}

int32_t CardEffectManager::Motor_TweenKitScale2(Object* obj, Vec3 pos, float duration,
                                                const Function& onComplate, bool autoPlay) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitScale2>)
    return fix(obj, pos, duration, onComplate, autoPlay);
  Transform* card = target(obj, "Motor_TweenKitScale");
  if (!card) return -1;
  return add(tweenScale(*card, pos, duration), autoPlay, onComplate);
}

int32_t CardEffectManager::Motor_TweenKitLocalMoveY2(Object* obj, float y, float duration,
                                                     const Function& onComplate, bool autoPlay) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitLocalMoveY2>)
    return fix(obj, y, duration, onComplate, autoPlay);
  Transform* card = target(obj, "Motor_TweenKitLocalMoveY");
  if (!card) return -1;
  return add(tweenLocalY(*card, y, duration), autoPlay, onComplate);
}

int32_t CardEffectManager::Motor_TweenKitLocalMove2(Object* obj, Vec3 pos, float duration,
                                                    const Function& onComplate, int32_t ease,
                                                    bool autoPlay, const Function& onStart) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitLocalMove2>)
    return fix(obj, pos, duration, onComplate, ease, autoPlay, onStart);
  Transform* card = target(obj, "Motor_TweenKitLocalMove");
  if (!card) return -1;
  const Ref<Tween> tween = tweenLocalPosition(*card, pos, duration);
  tween->setEase(ease);
  return add(tween, autoPlay, onComplate, onStart);
}

int32_t CardEffectManager::Motor_TweenKitWorldMove(Object* obj, Vec3 pos, float duration,
                                                   const Function& onComplate, int32_t ease,
                                                   bool autoPlay, const Function& onStart) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitWorldMove>)
    return fix(obj, pos, duration, onComplate, ease, autoPlay, onStart);
  Transform* card = target(obj, "Motor_TweenKitLocalMove");
  if (!card) return -1;
  // The same steps as in Motor_TweenKitLocalMove2, but built on the world position, so a parent's
  // place and turn do not enter into pos.
  const Ref<Tween> tween = tweenPosition(*card, pos, duration);
  tween->setEase(ease);
  return add(tween, autoPlay, onComplate, onStart);
}

int32_t CardEffectManager::Motor_TweenKitLocalRotate2(Object* obj, Vec3 pos, float duration,
                                                      const Function& onComplate, bool autoPlay,
                                                      const Function& onStart) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitLocalRotate2>)
    return fix(obj, pos, duration, onComplate, autoPlay, onStart);
  Transform* card = target(obj, "Motor_TweenKitLocalMove");
  if (!card) return -1;
  return add(tweenLocalRotation(*card, pos, duration), autoPlay, onComplate, onStart);
}

int32_t CardEffectManager::Motor_TweenKitLocalMovePath(Object* obj, const ScriptTable& path,
                                                       float duration, const Function& onComplate,
                                                       bool autoPlay, const Function& onStart) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitLocalMovePath>)
    return fix(obj, path, duration, onComplate, autoPlay, onStart);
  Transform* card = target(obj, "Motor_TweenKitLocalMovePath");
  if (!card) return -1;
  std::vector<Vec3> points;
  // Script arrays count from 1, so a table of three points is read at keys 1, 2 and 3. Without a
  // table the loop does not run and the list stays empty.
  for (int key = 1; path && key <= path.length(); ++key) points.push_back(path.get<Vec3>(key));
  // The callbacks below must name the tween before add has given it a number, so the number is
  // foretold: with alloc_id at 41, both this and add arrive at 42. Nothing between here and add
  // may draw a number, or the log would name another tween.
  const int32_t id = alloc_id + 1;
  auto noted = [id](const char* what, const Function& function) -> Function {
    // Captures by copy, because the text, the number and the function are used long after noted
    // has returned.
    return [=] {
      outputlog(what + std::to_string(id));
      function();
    };
  };
  // A start callback that was not given stays empty and is not wrapped, so no start is logged for
  // it.
  return add(tweenLocalPath(*card, points, duration), autoPlay,
             noted("onComplate tween:", onComplate),
             onStart ? noted("onStart tween:", onStart) : Function());
}

int32_t CardEffectManager::Motor_TweenKitLocalMove_TraceTarget(
    Object* obj, SceneObject* traceTarget, Vec3 relativePos, float duration,
    const Function& onComplate, int32_t ease, bool autoPlay, const Function& onStart) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitLocalMove_TraceTarget>)
    return fix(obj, traceTarget, relativePos, duration, onComplate, ease, autoPlay, onStart);
  Transform* card = target(obj, "Motor_TweenKitLocalMove_TraceTarget");
  if (!card) return -1;
  // The goal is worked out once, here, from where the target is now. If the target moves later,
  // the tween does not follow it; for a tween that waits in a sequence, the goal dates from this
  // call and not from the start of play.
  const Ref<Tween> tween = tweenLocalPosition(
      *card, _GetLocalPositionByTarget(&card->object(), traceTarget, relativePos), duration);
  tween->setEase(ease);
  return add(tween, autoPlay, onComplate, onStart);
}

int32_t CardEffectManager::Motor_TweenKitLocalRotation_TraceTarget(
    Object* obj, SceneObject* traceTarget, Vec3 relativeAngle, float duration,
    const Function& onComplate, bool autoPlay) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitLocalRotation_TraceTarget>)
    return fix(obj, traceTarget, relativeAngle, duration, onComplate, autoPlay);
  Transform* card = target(obj, "Motor_TweenKitLocalMove_TraceTarget");
  if (!card) return -1;
  // Also worked out once. The angles are relative to the card's parent, which is what the local
  // rotation tween expects.
  const Vec3 angles = _GetLocalRotationByTarget(&card->object(), traceTarget, relativeAngle);
  return add(tweenLocalRotation(*card, angles, duration), autoPlay, onComplate);
}

// --- Sequences ---

// Has no number.
static Ref<Sequence> Motor_CreateSequence(const CardEffectManager::Function& onComplete) {
  // The caller gets the sequence itself and must hold on to it. As it is not entered in seqDic,
  // the calls that go through that map, such as Motor_TweenKitKillSeq and
  // Motor_PauseAllCardAction, do not reach it.
  auto sequence = make<Sequence>();
  sequence->onComplete(onComplete);
  sequence->pause();
  return sequence;
}

int32_t CardEffectManager::Motor_CreateSequence2(const Function& onComplete) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_CreateSequence2>) return fix(onComplete);
  const auto sequence = make<Sequence>();
  // Drawn from the counter that tweens use too, so a tween and a sequence do not share a number.
  const int32_t id = ++alloc_id;
  // The entry goes before the caller's function runs, so that function already finds this number
  // unknown, for example if it kills all sequences or starts the next one.
  sequence->onComplete([id, onComplete] {
    seqDic.erase(id);
    onComplete();
  });
  // A sequence that is killed early leaves the map here. If completion has already removed it, the
  // second erase finds no such key and does nothing.
  sequence->onKill([id] {
    seqDic.erase(id);
    outputlog("kill seq:" + std::to_string(id));
  });
  // Held back so that parts can be inserted first; Motor_PlaySequence sets it going.
  sequence->pause();
  seqDic[id] = sequence;
  return id;
}

void CardEffectManager::Motor_Insert2Sequence(int32_t seqId, float atPosition, int32_t tweenId) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_Insert2Sequence>)
    return fix(seqId, atPosition, tweenId);
  const Ref<Tween> tween = find(tweenDic, tweenId);
  const Ref<Sequence> sequence = find(seqDic, seqId);
  // The tween keeps its own entry in tweenDic after this, so its number still serves to change its
  // speed or clear its callback.
  if (tween && sequence) sequence->insert(atPosition, tween);
}

static void Motor_AppendInterval(int32_t seqId, int32_t interval) {  // seconds
  const Ref<Sequence> sequence = find(CardEffectManager::seqDic, seqId);
  // The parameter is an int, so only whole seconds can be appended; finer gaps come from the float
  // atPosition of the insert calls.
  if (sequence) sequence->appendPause(static_cast<float>(interval));
}

void CardEffectManager::Motor_InsertCallBack2Sequence(int32_t seqId, float atPosition,
                                                      const Function& callBack) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_InsertCallBack2Sequence>)
    return fix(seqId, atPosition, callBack);
  if (auto sequence = find(seqDic, seqId)) sequence->insertCallback(atPosition, callBack);
}

static void Motor_SetSequenceDelay(int32_t seqId, float delayTime) {
  if (auto sequence = find(CardEffectManager::seqDic, seqId)) sequence->setDelay(delayTime);
}

void CardEffectManager::Motor_PlaySequence(int32_t seqId) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_PlaySequence>) return fix(seqId);
  if (auto sequence = find(seqDic, seqId)) sequence->play();
}

void CardEffectManager::Motor_UpdateTweenTimeScale(int32_t tweenId, float timeScale) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_UpdateTweenTimeScale>)
    return fix(tweenId, timeScale);
  if (auto tween = find(tweenDic, tweenId)) tween->setTimeScale(timeScale);
}

void CardEffectManager::Motor_ClearTweenOnComplate(int32_t tweenId) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_ClearTweenOnComplate>) return fix(tweenId);
  // Replaces only the completion callback. The kill callback from add stays, so the entry in
  // tweenDic is still cleaned up.
  if (auto tween = find(tweenDic, tweenId)) tween->onComplete({});
}

void CardEffectManager::Motor_TweenKitKill(Transform* targetTransform) {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitKill>) return fix(targetTransform);
  // Goes by object and not by number. Tweens from this class that end here leave tweenDic through
  // the kill callback set in add.
  if (targetTransform) killTweens(*targetTransform);
}

void CardEffectManager::Motor_TweenKitKillSeq() {
  if (auto& fix = hotfix<&CardEffectManager::Motor_TweenKitKillSeq>) return fix();
  // The loop walks a copy, because the kill callback erases from seqDic. Sequences that callbacks
  // create meanwhile are not in the copy and live on.
  const auto sequences = seqDic;  // each leaves the list as it ends
  for (auto& [id, sequence] : sequences) {
    // Killing one sequence may have ended another through its callbacks; one that has left seqDic
    // is not killed a second time.
    if (seqDic.contains(id)) sequence->kill();
  }
}

static void Motor_TweenKitComplete() {  // all that run anywhere
  completeTweens();
}

void CardEffectManager::Motor_PauseAllCardAction() {
  if (auto& fix = hotfix<&CardEffectManager::Motor_PauseAllCardAction>) return fix();
  forAll([](Tween& tween) { tween.pause(); });
}

void CardEffectManager::Motor_PlayAllCardAction() {
  if (auto& fix = hotfix<&CardEffectManager::Motor_PlayAllCardAction>) return fix();
  // Plays everything that is registered, without remembering what ran before a pause. Tweens and
  // sequences that were still waiting for their first play start as well.
  forAll([](Tween& tween) { tween.play(); });
}

// --- Places ---

static CRenderObject* Motor_GetRenderObject(SceneObject* go, const std::string& path,
                                            bool bNotFoundLogError) {
  return _Motor_GetQGUIElement<CRenderObject>(go, path, bNotFoundLogError);
}

static Vec3 WorldToScreenPointInMainCamera(Vec3 pos, Camera* MainCam) {
  const Camera* camera = MainCam ? MainCam : Camera::main();
  // The given camera goes first, then the main one. With neither, the answer is (0,0,0), which the
  // caller cannot tell from a real point.
  return camera ? camera->worldToScreen(pos) : Vec3(0);
}

static Vec3 ScreenToWorldPointInMainCamera(Vec3 pos, Camera* MainCam) {
  const Camera* camera = MainCam ? MainCam : Camera::main();
  return camera ? camera->screenToWorld(pos) : Vec3(0);
}

static Vec3 LocalToWorldMatrix_MultiplyPoint3x4(Transform* trans, Vec3 pos) {
  // pos is given in the space of trans itself, not in that of its parent.
  return Ref<Transform>(trans)->pointToWorld(pos);
}

static Vec3 WorldToLocalMatrix_MultiplyPoint3x4(Transform* trans, Vec3 pos) {
  return Ref<Transform>(trans)->pointToLocal(pos);
}

Vec3 CardEffectManager::_GetLocalPositionByTarget(SceneObject* cardObj, SceneObject* traceTarget,
                                                  Vec3 relativePos) {
  if (auto& fix = hotfix<&CardEffectManager::_GetLocalPositionByTarget>)
    return fix(cardObj, traceTarget, relativePos);
  // The card only supplies its parent; where the card itself lies does not affect the result. The
  // switch is read at each call.
  return FixCardMoveRotateY ? _GetLocalPositionByTargetNewWay(cardObj, traceTarget, relativePos)
                            : _GetLocalPositionByTargetOldWay(cardObj, traceTarget, relativePos);
}

Vec3 CardEffectManager::_GetLocalRotationByTarget(SceneObject* obj, SceneObject* traceTarget,
                                                  Vec3 relativeAngle) {
  if (auto& fix = hotfix<&CardEffectManager::_GetLocalRotationByTarget>)
    return fix(obj, traceTarget, relativeAngle);
  // Uses the same switch as the position, so that place and angles of one move are worked out in
  // the same way.
  return FixCardMoveRotateY ? _GetLocalRotationByTargetNewWay(obj, traceTarget, relativeAngle)
                            : _GetLocalRotationByTargetOldWay(obj, traceTarget, relativeAngle);
}

Vec3 CardEffectManager::RotatePointAroundPivot(Vec3 point, Vec3 pivot, Vec3 angles) {
  if (auto& fix = hotfix<&CardEffectManager::RotatePointAroundPivot>)
    return fix(point, pivot, angles);
  // Moves the pivot to the origin, turns, and moves back. For point (2,0,0), pivot (1,0,0) and a
  // quarter turn that takes x to y: (1,0,0) becomes (0,1,0), and the result is (1,1,0).
  return fromEuler(angles) * (point - pivot) + pivot;
}

Vec3 CardEffectManager::_GetLocalPositionByTargetNewWay(SceneObject* cardObj,
                                                        SceneObject* traceTarget,
                                                        Vec3 relativePos) {
  if (auto& fix = hotfix<&CardEffectManager::_GetLocalPositionByTargetNewWay>)
    return fix(cardObj, traceTarget, relativePos);
  Transform* parent = Ref<SceneObject>(cardObj)->transform().parent();
  // The offset is turned by the parent's negated angles before it is laid out in the target's
  // space. With an unturned parent this equals the old way.
  return placeBelow(parent, traceTarget, GetTrueRelativePos(parent, relativePos));
}

Vec3 CardEffectManager::_GetLocalPositionByTargetOldWay(SceneObject* cardObj,
                                                        SceneObject* traceTarget,
                                                        Vec3 relativePos) {
  if (auto& fix = hotfix<&CardEffectManager::_GetLocalPositionByTargetOldWay>)
    return fix(cardObj, traceTarget, relativePos);
  // Takes the offset as it is, along the target's own axes, whatever the parent's turn.
  return placeBelow(Ref<SceneObject>(cardObj)->transform().parent(), traceTarget, relativePos);
}

Vec3 CardEffectManager::_GetLocalRotationByTargetNewWay(SceneObject* obj, SceneObject* traceTarget,
                                                        Vec3 relativeAngle) {
  if (auto& fix = hotfix<&CardEffectManager::_GetLocalRotationByTargetNewWay>)
    return fix(obj, traceTarget, relativeAngle);
  const Transform* parent = Ref<SceneObject>(obj)->transform().parent();
  // The three angles are turned as if they were a vector, and the outcome is used as angles again.
  // With a parent a quarter turn about z, taking x to y, (10,0,0) becomes (0,-10,0): a tilt about
  // x turns into one about y.
  return anglesBelow(parent, traceTarget, fromEuler(-anglesOf(parent)) * relativeAngle);
}

Vec3 CardEffectManager::_GetLocalRotationByTargetOldWay(SceneObject* obj, SceneObject* traceTarget,
                                                        Vec3 relativeAngle) {
  if (auto& fix = hotfix<&CardEffectManager::_GetLocalRotationByTargetOldWay>)
    return fix(obj, traceTarget, relativeAngle);
  return anglesBelow(Ref<SceneObject>(obj)->transform().parent(), traceTarget, relativeAngle);
}

Vec3 CardEffectManager::GetTrueRelativePos(Transform* cardParent, Vec3 relativePos) {
  if (auto& fix = hotfix<&CardEffectManager::GetTrueRelativePos>)
    return fix(cardParent, relativePos);
  // Uses the parent's local angles, so turns further up the hierarchy do not count. Without a
  // parent the offset comes back unchanged.
  return RotatePointAroundPivot(relativePos, Vec3(0), -anglesOf(cardParent));
}

void CardEffectManager::describe(Class<CardEffectManager>& c) {
  using M = CardEffectManager;
  c.name("Kvrn.Engine.CardEffectManager");
  c.fields<&M::FixCardMoveRotateY, &M::OnClickExceptMyCardInLua_t, &M::seqDic, &M::tweenDic,
           &M::alloc_id>();
  // The functions without M:: are static in this file and are used nowhere else in it, so this
  // list is their only way out. One that is left off can no longer be reached.
  c.methods<
      &M::OnClickExceptMyCard, &M::Motor_TweenKitWheelRotate2, &M::Motor_TweenKitLocalBlendSharp,
      &M::Motor_TweenKitGlobalBlendSharp, &M::Motor_TweenKitScale2, &M::Motor_TweenKitLocalMoveY2,
      &M::Motor_TweenKitLocalMove2, &M::Motor_TweenKitWorldMove, &M::Motor_TweenKitLocalRotate2,
      &M::Motor_TweenKitLocalMovePath, &M::Motor_TweenKitLocalMove_TraceTarget,
      &M::Motor_TweenKitLocalRotation_TraceTarget, &Motor_CreateSequence, &M::Motor_CreateSequence2,
      &M::Motor_Insert2Sequence, &Motor_AppendInterval, &M::Motor_InsertCallBack2Sequence,
      &Motor_SetSequenceDelay, &M::Motor_PlaySequence, &M::Motor_UpdateTweenTimeScale,
      &M::Motor_ClearTweenOnComplate, &M::Motor_TweenKitKill, &M::Motor_TweenKitKillSeq,
      &Motor_TweenKitComplete, &M::Motor_PauseAllCardAction, &M::Motor_PlayAllCardAction,
      &Motor_GetRenderObject, &WorldToScreenPointInMainCamera, &ScreenToWorldPointInMainCamera,
      &LocalToWorldMatrix_MultiplyPoint3x4, &WorldToLocalMatrix_MultiplyPoint3x4,
      &M::_GetLocalPositionByTarget, &M::_GetLocalRotationByTarget, &M::RotatePointAroundPivot,
      &M::_GetLocalPositionByTargetNewWay, &M::_GetLocalPositionByTargetOldWay,
      &M::_GetLocalRotationByTargetNewWay, &M::_GetLocalRotationByTargetOldWay,
      &M::GetTrueRelativePos, &M::outputlog>();
}

}  // namespace kvrn
