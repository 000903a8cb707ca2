// Widgets and scene objects that move, turn, fade and type by themselves.
#include "core/logger.h"
#include "engine/animation/state_machine.h"
#include "engine/canvas/graphic_tweens.h"
#include "engine/frame/sequence.h"
#include "engine/frame/transform_tweens.h"
#include "engine/render/camera.h"
#include "ui/manager/tween_helpers.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// Gives a new tween its settings and its callback, and hands the same tween back. Null is passed
// through, so a function that found no target can send its empty result through here without a
// test of its own.
Ref<Tween> setUp(Ref<Tween> tween, const TweenSettings& settings,
                 const Callback<void()>& callback) {
  if (!tween) return tween;
  tween->setDelay(settings.delay);
  tween->setCurve(settings.curve);
  tween->setEase(settings.ease);
  tween->setLoops(settings.loop, settings.loopKind);
  tween->setAutoKill(settings.isAutoKill);
  tween->onComplete(callback);
  // Pausing comes last, when everything else is set. The caller then holds a tween that is ready
  // but has to be started by hand.
  if (!settings.isAutoPlay) tween->pause();
  return tween;
}

// Finds the scene object that belongs to obj. If there is none, the operation's name goes into the
// log and null comes back, on which the callers return a null tween.
SceneObject* tweenTarget(Object* obj, const char* operation) {
  SceneObject* found = sceneObjectOf(obj);
  if (!found) D::LogError(std::string(operation) + ": Can't find GameObject");
  return found;
}

namespace {

// An object without a rectangle is the script's error.
RectTransform& rectOf(SceneObject& object) {
  return *Ref<RectTransform>(object.transform().rect());
}

// The part itself, or that of a scene object. Any other component is the script's error.
template <class T>
T* partOf(Object* obj) {
  // Null is no exception here: the callers get null back and write their own log line.
  if (!obj) return nullptr;
  if (T* part = cast<T>(obj)) return part;
  auto* object = cast<SceneObject>(obj);
  // Two failures are kept apart: something that is neither a T nor a scene object throws, while a
  // scene object that merely lacks a T gives null for the caller to log.
  if (!object) throw WrongValue("a scene object was expected");
  return object->get<T>();
}

// Returns the part it was given, so a lookup and its log line fit into one expression. The caller
// still has to test the result.
template <class T>
T* logMissing(T* part, const char* line) {
  if (!part) D::LogError(line);
  return part;
}

// --- From one value to another ---

struct Move {
  const char* operation;  // in the lines about a missing target; without, that is an error
  // Puts the start value in place, without any animation.
  void (*set)(Transform&, Vec3);
  // Makes the tween towards an end value. It is not told the start value, so set has to run before
  // it.
  Ref<Tween> (*to)(Transform&, Vec3, float);
  // Set where set and to use the transform's rectangle without testing it; startMove then tests it
  // for them.
  bool needsRect = false;
};

// Move holds plain function pointers, which cannot point to member functions. These lambdas
// capture nothing and therefore convert to such pointers.
constexpr auto setLocal = [](Transform& t, Vec3 place) { t.setLocalPosition(place); };
constexpr auto setWorld = [](Transform& t, Vec3 place) { t.setPosition(place); };
constexpr auto setScale = [](Transform& t, Vec3 scale) { t.setLocalScale(scale); };
// Relies on a rectangle being there, which startMove has checked because anchored sets needsRect.
constexpr auto setAnchored = [](Transform& t, Vec3 place) {
  t.rect()->setAnchoredPosition3D(place);
};
constexpr auto toAnchored = [](Transform& t, Vec3 end, float duration) {
  return tweenAnchoredPosition3D(*t.rect(), end, duration);
};
// Each of these constants serves as a template argument below, which gives every combination of
// value and parameter list a function of its own to register. They must therefore keep static
// storage, as they have at namespace scope.
constexpr Move local{"Motor_TweenKitMove", setLocal, tweenLocalPosition};
constexpr Move world{"Motor_TweenKitMoveWorldPosition", setWorld, tweenPosition};
constexpr Move anchored{"Motor_RectTweenKitMove", setAnchored, toAnchored, true};
constexpr Move scale{"Motor_TweenKitScale", setScale, tweenScale};
// Changes the same value as scale; just the name in the log line differs.
constexpr Move delayedScale{"Motor_TweenKitMove", setScale, tweenScale};
// Without a name, startMove does not log a missing object but treats it as an error.
constexpr Move scaleOfExisting{nullptr, setScale, tweenScale};

// Common start of the functions that are given both ends of a movement. Returns null, after a log
// line, when the target or a needed rectangle is missing; the object has not been touched then.
Ref<Tween> startMove(const Move& move, Object* obj, Vec3 startValue, Vec3 endValue,
                     float duration) {
  SceneObject* object =
      move.operation ? tweenTarget(obj, move.operation) : &*Ref<SceneObject>(sceneObjectOf(obj));
  if (!object) return nullptr;
  Transform& transform = object->transform();
  // Tested before set and to, both of which would follow the rectangle pointer unchecked.
  if (move.needsRect && !transform.rect()) {
    D::LogErrorFormat("{0}: Can't find RectTransform", move.operation);
    return nullptr;
  }
  // The object jumps to startValue right now, even if the tween is delayed or paused later. With a
  // start of 0, an end of 100 and a delay of 2, it waits at 0 for the delay and only then moves
  // towards 100.
  move.set(transform, startValue);
  return move.to(transform, endValue, duration);
}

// Starts without a delay. The settings are filled in by position, so their order has to match the
// fields of TweenSettings: delay, curve, ease, loop, isAutoKill, isAutoPlay, and the loop kind
// last where it is given.
template <const Move& move>
Ref<Tween> moveAtOnce(Object* obj, Vec3 startValue, Vec3 endValue, float duration,
                      const Curve& curve, int32_t ease, int32_t loop, bool isAutoKill,
                      bool isAutoPlay) {
  return setUp(startMove(move, obj, startValue, endValue, duration),
               {0, curve, ease, loop, isAutoKill, isAutoPlay});
}

// Only the tween waits for the delay; the start value is applied during the call.
template <const Move& move>
Ref<Tween> moveWithDelay(Object* obj, Vec3 startValue, Vec3 endValue, float duration, float delay,
                         const Curve& curve, int32_t ease, int32_t loop, bool isAutoKill,
                         bool isAutoPlay) {
  return setUp(startMove(move, obj, startValue, endValue, duration),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay});
}

// The callback becomes the tween's completion callback in setUp. If no target was found there is
// no tween, and so the callback is not called.
template <const Move& move>
Ref<Tween> moveWithCallback(Object* obj, Vec3 startValue, Vec3 endValue, float duration,
                            const Callback<void()>& callback, float delay, const Curve& curve,
                            int32_t ease, int32_t loop, bool isAutoKill, bool isAutoPlay) {
  return setUp(startMove(move, obj, startValue, endValue, duration),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay}, callback);
}

// --- From where it is ---

template <const Move& move>
Ref<Tween> moveTo(const Ref<SceneObject>& moveGo, float x, float y, float z, float duration,
                  const Callback<void()>& callback, float delay, const Curve& curve, int32_t ease,
                  int32_t loop, bool isAutoKill, bool isAutoPlay) {
  // Uses only the to part of the Move: nothing is set beforehand, so the movement begins where the
  // object is now. The object has to exist, since the Move's name for log lines is not used
  // either.
  return setUp(move.to(moveGo->transform(), {x, y, z}, duration),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay}, callback);
}

// The rotation function has a further parameter for the mode, and a default argument is lost when
// a function is passed as a pointer. This wrapper has the three parameters that changeEvenly asks
// for.
Ref<Tween> turnTo(Transform& transform, Vec3 degrees, float duration) {
  return tweenLocalRotation(transform, degrees, duration);
}

// Of transforms that are there for certain.
template <Ref<Tween> (*to)(Transform&, Vec3, float)>
Ref<Tween> changeEvenly(const Ref<Transform>& transform, Vec3 endValue, float duration) {
  // Does not go through setUp, so apart from the ease the tween keeps the settings it was made
  // with, and it is not paused here.
  Ref<Tween> tween = to(*transform, endValue, duration);
  tween->setEase(ease::Linear);
  return tween;
}

// What the two rotations registered through rotate differ in: the name in the log line and the way
// endValue is understood.
struct Turn {
  const char* operation;
  RotateMode mode;
};
constexpr Turn turnShortest{"Motor_TweenKitRotate", RotateMode::Shortest};
constexpr Turn turnFurther{"Motor_TweenKitRotateAdd", RotateMode::AddAboutObject};

// Turns from the present local rotation, without a start value, delay or curve. A missing target
// is logged and gives null.
template <const Turn& turn>
Ref<Tween> rotate(Object* obj, Vec3 endValue, float duration, int32_t ease, int32_t loop,
                  bool isAutoKill, bool isAutoPlay) {
  SceneObject* object = tweenTarget(obj, turn.operation);
  if (!object) return nullptr;
  return setUp(tweenLocalRotation(object->transform(), endValue, duration, turn.mode),
               {0, {}, ease, loop, isAutoKill, isAutoPlay});
}

// --- Graphics, given themselves or by their scene object ---

Ref<Graphic> graphicOf(const Ref<Graphic>& graphic) { return graphic; }
// The overload lets colorOf and alphaOf accept either kind of target with the same code. A scene
// object without a Graphic gives an empty reference.
Ref<Graphic> graphicOf(const Ref<SceneObject>& object) { return object->get<Graphic>(); }

// The graphic must exist, as it is used without a test; functions that look it up by cast check it
// before they come here.
Ref<Tween> changeColor(const Ref<Graphic>& graphic, Color startValue, Color endValue,
                       float duration, const TweenSettings& settings,
                       const Callback<void()>& callback = {}) {
  // Shown during the call, before any delay, since the tween itself is only given the end colour.
  graphic->setColor(startValue);
  return setUp(tweenColor(*graphic, endValue, duration), settings, callback);
}

// The counterpart of changeColor for the alpha value alone: startValue is applied immediately, and
// the tween then leads from there to endValue.
Ref<Tween> changeAlpha(const Ref<Graphic>& graphic, float startValue, float endValue,
                       float duration, const TweenSettings& settings,
                       const Callback<void()>& callback = {}) {
  graphic->setAlpha(startValue);
  return setUp(tweenAlpha(*graphic, endValue, duration), settings, callback);
}

// Calls the public method instead of changeColor, so that a fix set for _Motor_TweenKitColor also
// covers the calls that come in through this function.
template <class T>
Ref<Tween> colorOf(const Ref<T>& target, Color startValue, Color endValue, float duration,
                   const Callback<void()>& callback, float delay, const Curve& curve, int32_t ease,
                   int32_t loop, bool isAutoKill, bool isAutoPlay) {
  return UIManager::_Motor_TweenKitColor(graphicOf(target), startValue, endValue, duration,
                                         callback, delay, curve, ease, loop, isAutoKill,
                                         isAutoPlay);
}

// Goes through _Motor_TweenKitAlpha for the same reason as colorOf, and also passes on the kind of
// loop.
template <class T>
Ref<Tween> alphaOf(const Ref<T>& target, float startValue, float endValue, float duration,
                   const Callback<void()>& callback, float delay, const Curve& curve, int32_t ease,
                   int32_t loop, LoopKind loopType, bool isAutoKill, bool isAutoPlay) {
  return UIManager::_Motor_TweenKitAlpha(graphicOf(target), startValue, endValue, duration,
                                         callback, delay, curve, ease, loop, loopType, isAutoKill,
                                         isAutoPlay);
}

}  // namespace

// Both versions of colorOf end here, with the graphic already looked up. Unlike its alpha
// counterpart it takes no kind of loop, so that setting keeps its default.
Ref<Tween> UIManager::_Motor_TweenKitColor(const Ref<Graphic>& graphic, Color startValue,
                                           Color endValue, float duration,
                                           const Callback<void()>& callback, float delay,
                                           const Curve& curve, int32_t ease, int32_t loop,
                                           bool isAutoKill, bool isAutoPlay) {
  if (auto& fix = hotfix<&UIManager::_Motor_TweenKitColor>) {
    return fix(graphic, startValue, endValue, duration, callback, delay, curve, ease, loop,
               isAutoKill, isAutoPlay);
  }
  return changeColor(graphic, startValue, endValue, duration,
                     {delay, curve, ease, loop, isAutoKill, isAutoPlay}, callback);
}

Ref<Tween> UIManager::_Motor_TweenKitAlpha(const Ref<Graphic>& graphic, float startValue,
                                           float endValue, float duration,
                                           const Callback<void()>& callback, float delay,
                                           const Curve& curve, int32_t ease, int32_t loop,
                                           LoopKind loopType, bool isAutoKill, bool isAutoPlay) {
  if (auto& fix = hotfix<&UIManager::_Motor_TweenKitAlpha>) {
    return fix(graphic, startValue, endValue, duration, callback, delay, curve, ease, loop,
               loopType, isAutoKill, isAutoPlay);
  }
  // loopType comes before isAutoKill among the parameters but last in the settings. Keeping the
  // parameter order here would put the values into the wrong fields.
  return changeAlpha(graphic, startValue, endValue, duration,
                     {delay, curve, ease, loop, isAutoKill, isAutoPlay, loopType}, callback);
}

// --- Places and sizes ---

static Ref<Tween> Motor_TweenKitMove(const Ref<SceneObject>& moveGo,
                                     const Ref<SceneObject>& targetGo, float duration,
                                     const Callback<void()>& callback, float delay,
                                     const Curve& curve, int32_t ease, int32_t loop,
                                     bool isAutoKill, bool isAutoPlay) {
  // The target's world position is read once, now. If the target moves during the tween, the
  // object still arrives at the place where the target was at the time of this call.
  return setUp(tweenPosition(moveGo->transform(), targetGo->transform().position(), duration),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay}, callback);
}

// Begins at the present local position and always makes one loop.
// Motor_TweenKitMoveNoStartValueWithCallBack builds on it, so a change here affects both.
Ref<Tween> UIManager::Motor_TweenKitMoveNoStartValue(Object* obj, Vec3 endValue, float duration,
                                                     int32_t ease, bool isAutoKill, bool isAutoPlay,
                                                     float delay) {
  if (auto& fix = hotfix<&UIManager::Motor_TweenKitMoveNoStartValue>) {
    return fix(obj, endValue, duration, ease, isAutoKill, isAutoPlay, delay);
  }
  SceneObject* object = tweenTarget(obj, "Motor_TweenKitMove");
  if (!object) return nullptr;
  return setUp(tweenLocalPosition(object->transform(), endValue, duration),
               {delay, {}, ease, 1, isAutoKill, isAutoPlay});
}

static Ref<Tween> Motor_TweenKitMoveNoStartValueWithCallBack(Object* obj, Vec3 endValue,
                                                             float duration,
                                                             const Callback<void()>& callback,
                                                             int32_t ease, bool isAutoKill,
                                                             bool isAutoPlay, float delay) {
  // Calls the public method, so a fix set for it applies here too.
  Ref<Tween> tween = UIManager::Motor_TweenKitMoveNoStartValue(obj, endValue, duration, ease,
                                                               isAutoKill, isAutoPlay, delay);
  // The method above has no parameter for a callback, so it is added afterwards. The result is
  // null if the target was missing.
  if (tween) tween->onComplete(callback);
  return tween;
}

// Grows or shrinks from the present size. A missing object is logged and gives null, whereas an
// object without a rectangle is left to rectOf and counts as an error.
static Ref<Tween> Motor_TweenKitSizeDeltaWithDelay(Object* obj, float width, float height,
                                                   float duration, float delay, const Curve& curve,
                                                   int32_t ease, int32_t loop, bool isAutoKill,
                                                   bool isAutoPlay) {
  SceneObject* object = tweenTarget(obj, "Motor_TweenKitSizeDeltaWithDelay");
  if (!object) return nullptr;
  return setUp(tweenSizeDelta(rectOf(*object), {width, height}, duration),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay});
}

static Ref<Tween> Motor_TweenKitScale(const Ref<SceneObject>& go, float scale, float duration,
                                      const Callback<void()>& callback, float delay,
                                      const Curve& curve, int32_t ease, int32_t loop,
                                      bool isAutoKill, bool isAutoPlay) {
  // One number is used for all three axes, so 1.5 leads to (1.5, 1.5, 1.5). Scaling starts from
  // the object's present scale.
  return setUp(tweenScale(go->transform(), Vec3(scale), duration),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay}, callback);
}

// Moves sideways only. The tween covers both coordinates, so the present y is read and used as its
// end value: from (10, 40) with x 200 the movement ends at (200, 40). A y changed by others while
// it runs is not taken into account in that end.
static Ref<Tween> Motor_TweenKitAnchorMoveX(Object* obj, float x, float duration, float delay,
                                            int32_t ease) {
  SceneObject* object = tweenTarget(obj, "Motor_TweenKitLocalMoveX");
  if (!object) return nullptr;
  RectTransform& rect = rectOf(*object);
  // Settings that are not listed keep the defaults of TweenSettings.
  return setUp(tweenAnchoredPosition(rect, {x, rect.anchoredPosition().y}, duration),
               {delay, {}, ease});
}

// The same approach as Motor_TweenKitAnchorMoveX with the axes exchanged: the x read here is part
// of the end value. From (10, 40) with y 0 it ends at (10, 0).
static Ref<Tween> Motor_TweenKitAnchorMoveY(Object* obj, float y, float duration, float delay) {
  SceneObject* object = tweenTarget(obj, "Motor_TweenKitAnchorMoveY");
  if (!object) return nullptr;
  RectTransform& rect = rectOf(*object);
  return setUp(tweenAnchoredPosition(rect, {rect.anchoredPosition().x, y}, duration), {delay});
}

// Repeats the vertical movement as loop and loopType say. The height at the time of the call is
// the one it begins from.
static Ref<Tween> Motor_TweenKitAnchorMoveYLoop(Object* obj, float y, float duration, int32_t loop,
                                                LoopKind loopType) {
  SceneObject* object = tweenTarget(obj, "Motor_TweenKitAnchorMoveYLoop");
  if (!object) return nullptr;
  RectTransform& rect = rectOf(*object);
  Ref<Tween> tween = tweenAnchoredPosition(rect, {rect.anchoredPosition().x, y}, duration);
  // Only the loops are set; delay, ease and auto kill stay as the tween was made, because setUp is
  // not used.
  tween->setLoops(loop, loopType);
  return tween;
}

// Works on the scale, yet takes its target through rectOf, so an object without a rectangle is an
// error here. The tween is returned without further settings.
static Ref<Tween> Motor_TweenKitPunchScale(Object* obj, Vec3 punch, float duration, int32_t count,
                                           float ratio) {
  SceneObject* object = tweenTarget(obj, "Motor_TweenKitPunchScale");
  if (!object) return nullptr;
  return tweenPunchScale(rectOf(*object), punch, duration, count, ratio);
}

// --- Rotations ---

static Ref<Tween> Motor_TweenKitLocalRotWithDelay(Object* obj, Vec3 startValue, Vec3 endValue,
                                                  float duration, float delay,
                                                  RotateMode rotateMode, int32_t ease, int32_t loop,
                                                  bool isAutoKill, bool isAutoPlay) {
  SceneObject* object = tweenTarget(obj, "Motor_TweenKitMove");
  if (!object) return nullptr;
  // The start rotation is visible at once, also while the delay still runs, and the tween then
  // turns away from it.
  object->transform().setLocalEuler(startValue);
  return setUp(tweenLocalRotation(object->transform(), endValue, duration, rotateMode),
               {delay, {}, ease, loop, isAutoKill, isAutoPlay});
}

// Has no start value: the present rotation is where the loops begin. Only the loops are set, and
// the rotation mode is the default one.
static Ref<Tween> Motor_TweenKitLocalRotLoop(Object* obj, Vec3 endValue, float duration,
                                             int32_t loop, LoopKind loopType) {
  SceneObject* object = tweenTarget(obj, "Motor_TweenKitMove");
  if (!object) return nullptr;
  Ref<Tween> tween = tweenLocalRotation(object->transform(), endValue, duration);
  tween->setLoops(loop, loopType);
  return tween;
}

static Ref<Tween> Motor_TweenKitRotation(const Ref<SceneObject>& moveGo, Vec3 endValue,
                                         float duration, const Callback<void()>& callback,
                                         float delay, const Curve& curve, int32_t ease,
                                         int32_t loop, bool isAutoKill, bool isAutoPlay) {
  // Turns to a local rotation, so endValue is relative to the parent. moveGo has to exist; its
  // absence is not logged.
  return setUp(tweenLocalRotation(moveGo->transform(), endValue, duration),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay}, callback);
}

// --- Colours, fills, texts ---

static Ref<Tween> Motor_TweenKitAlpha(Object* obj, float startValue, float endValue, float duration,
                                      float delay) {
  // The graphic itself has to be passed. A scene object that carries one fails this cast and is
  // logged as missing, whereas Motor_TweenKitFade would search it.
  auto* graphic = logMissing(cast<Graphic>(obj), "Motor_TweenKitColor: Can't find Graphic");
  if (!graphic) return nullptr;
  return changeAlpha(graphic, startValue, endValue, duration, {delay});
}

// Takes a graphic only, not its scene object; for scene objects colorOf is registered under the
// same name.
static Ref<Tween> Motor_TweenKitColor(Object* obj, Color startValue, Color endValue, float duration,
                                      const Curve& curve, int32_t ease, int32_t loop,
                                      bool isAutoKill, bool isAutoPlay) {
  auto* graphic = logMissing(cast<Graphic>(obj), "Motor_TweenKitColor: Can't find Graphic");
  if (!graphic) return nullptr;
  return changeColor(graphic, startValue, endValue, duration,
                     {0, curve, ease, loop, isAutoKill, isAutoPlay});
}

static Ref<Tween> Motor_TweenKitFade(Object* obj, float startValue, float endValue, float duration,
                                     const Curve& curve, int32_t ease, int32_t loop,
                                     LoopKind loopType, bool isAutoKill, bool isAutoPlay) {
  // Tested separately because partOf also returns null for a null obj, and the two cases get
  // different log lines.
  if (!logMissing(obj, "Motor_TweenKitColor: obj == null")) return nullptr;
  // Accepts the graphic or the scene object that holds it; any other object makes partOf throw.
  auto* graphic = logMissing(partOf<Graphic>(obj), "Motor_TweenKitColor: Can't find Graphic");
  if (!graphic) return nullptr;
  return changeAlpha(graphic, startValue, endValue, duration,
                     {0, curve, ease, loop, isAutoKill, isAutoPlay, loopType});
}

// Fades a whole group through its FadeGroup, not a single graphic. The group may be passed itself
// or by its scene object.
static Ref<Tween> Motor_TweenKitFadeWithDelay(Object* obj, float startValue, float endValue,
                                              float duration, float delay, int32_t ease,
                                              int32_t loop, bool isAutoKill, bool isAutoPlay) {
  auto* group =
      logMissing(partOf<FadeGroup>(obj), "Motor_TweenKitFadeWithDelay: Can't find CanvasGroup");
  if (!group) return nullptr;
  // Takes effect before the delay, so the group already shows startValue while it waits.
  group->setAlpha(startValue);
  return setUp(tweenAlpha(*group, endValue, duration),
               {delay, {}, ease, loop, isAutoKill, isAutoPlay});
}

// Fades from the present alpha, which makes it suitable for a group that may be halfway through
// another fade.
static Ref<Tween> Motor_TweenKitFade_CanvasGroup(Object* obj, float endValue, float duration,
                                                 float delay, bool isAutoPlay) {
  auto* group =
      logMissing(partOf<FadeGroup>(obj), "Motor_TweenKitFade_CanvasGroup: Can't find CanvasGroup");
  if (!group) return nullptr;
  // The caller chooses only the delay and whether it plays at once: one loop, the default ease and
  // auto kill are fixed.
  return setUp(tweenAlpha(*group, endValue, duration),
               {delay, {}, ease::Default, 1, true, isAutoPlay});
}

static Ref<Tween> Motor_DoFillAmountTween(Object* obj, float startValue, float endValue,
                                          float duration, float delay, const Curve& curve,
                                          int32_t ease, int32_t loop, bool isAutoKill,
                                          bool isAutoPlay) {
  // Only an Image itself is accepted; a scene object is not searched for one.
  auto* image = logMissing(cast<Image>(obj), "Motor_DoFillAmountTween: Can't find Image");
  if (!image) return nullptr;
  // The fill jumps to startValue right away, whatever the delay.
  image->setFillAmount(startValue);
  return setUp(tweenFillAmount(*image, endValue, duration),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay});
}

// Unlike Motor_DoFillAmountTween this takes the scene object and reports back twice:
// updateCallback as the tween proceeds and callback when it completes.
static Ref<Tween> Motor_TweenKitFill(const Ref<SceneObject>& graphicGo, float startValue,
                                     float endValue, float duration,
                                     const Callback<void()>& callback,
                                     const Callback<void()>& updateCallback, float delay,
                                     const Curve& curve, int32_t ease, int32_t loop,
                                     bool isAutoKill, bool isAutoPlay) {
  const Ref<Image> image = graphicGo->get<Image>();
  image->setFillAmount(startValue);
  Ref<Tween> tween = setUp(tweenFillAmount(*image, endValue, duration),
                           {delay, curve, ease, loop, isAutoKill, isAutoPlay}, callback);
  // setUp knows only the completion callback, so this one is added separately. An empty callback
  // is handed on as it is.
  tween->onUpdate(updateCallback);
  return tween;
}

// Animates the label's text towards the given one. obj must be the Label itself. The number of
// loops is fixed here and not up to the caller.
static Ref<Tween> Motor_TweenKitText(Object* obj, const std::string& text, float duration) {
  auto* label = logMissing(cast<Label>(obj), "Motor_TweenKitColor: Can't find Text");
  if (!label) return nullptr;
  Ref<Tween> tween = tweenText(*label, text, duration);
  tween->setLoops(-1);
  return tween;
}

// --- Numbers ---

Ref<Tween> UIManager::Motor_TweenKitFloat(const Callback<void(float)>& setter, float from, float to,
                                          float duration, float delay) {
  if (auto& fix = hotfix<&UIManager::Motor_TweenKitFloat>) {
    return fix(setter, from, to, duration, delay);
  }
  // No object is involved: the values between from and to go to setter, and what they change is up
  // to it.
  return setUp(tweenValue<float>(from, to, duration, setter), {delay});
}

// Adds the choice of curve, ease, loops and playback to Motor_TweenKitFloat, but gives up the
// delay.
Ref<Tween> UIManager::Motor_TweenKitFloat2(const Callback<void(float)>& action, float startValue,
                                           float endValue, float duration, const Curve& curve,
                                           int32_t ease, int32_t loop, bool isAutoKill,
                                           bool isAutoPlay) {
  if (auto& fix = hotfix<&UIManager::Motor_TweenKitFloat2>) {
    return fix(action, startValue, endValue, duration, curve, ease, loop, isAutoKill, isAutoPlay);
  }
  return setUp(tweenValue<float>(startValue, endValue, duration, action),
               {0, curve, ease, loop, isAutoKill, isAutoPlay});
}

// The variant of Motor_TweenKitFloat2 for callers that need a delay as well. action is not called
// with startValue here beforehand, so whoever needs that value during the delay has to set it.
static Ref<Tween> Motor_TweenKitFloat2WithDelay(const Callback<void(float)>& action,
                                                float startValue, float endValue, float duration,
                                                float delay, const Curve& curve, int32_t ease,
                                                int32_t loop, bool isAutoKill, bool isAutoPlay) {
  return setUp(tweenValue<float>(startValue, endValue, duration, action),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay});
}

// Reports progress as a fraction. Because the ease is linear, the value matches the share of time
// that has passed: after a quarter of the duration onUpdate gets about 0.25.
static Ref<Tween> Motor_TweenKitLieaner01(float delay, float duration, int32_t loops,
                                          const Callback<void(float)>& onUpdate,
                                          const Callback<void()>& onComplete) {
  return setUp(tweenValue<float>(0, 1, duration, onUpdate), {delay, {}, ease::Linear, loops},
               onComplete);
}

static Ref<Tween> Motor_DoAnimatorSpeedTween(const Ref<StateMachine>& ani, float startValue,
                                             float endValue, float duration, const Curve& curve,
                                             int32_t ease, int32_t loop, bool isAutoKill,
                                             bool isAutoPlay) {
  // Applied directly, so the animator already runs at startValue before the tween first reports a
  // value.
  ani->speed = startValue;
  auto setSpeed = [ani](float speed) {
    // The tween can outlast the animator, so the reference is tested each time a value arrives.
    if (ani) ani->speed = speed;
  };
  const Ref<Tween> tween = tweenValue<float>(startValue, endValue, duration, setSpeed);
  // A tween over plain numbers does not know which object it changes, so the animator is named as
  // its target here.
  tween->setTarget(ani);
  return setUp(tween, {0, curve, ease, loop, isAutoKill, isAutoPlay});
}

static void Motor_SetAnimatorSpeed(const Ref<StateMachine>& ani, float speed) {
  ani->speed = speed;
}

// Shakes the main camera. One static reference holds the latest shake for all calls, so that two
// shakes never add up and leave the camera displaced.
static Ref<Tween> Motor_TweenKitShakeCarmera(float duration, float strengthX, float strengthY,
                                             float strengthZ, int32_t vibrato, float randomness) {
  // The camera goes back to its place before it is shaken anew, whatever those do who hear of it.
  static Ref<Tween> shake;
  // The local reference keeps the tween alive during complete(): its listeners may start another
  // shake and so replace the shared one.
  if (const Ref<Tween> running = shake) running->complete();
  // Tested again, since the listeners may have cleared it or put a new shake in its place. What is
  // found here is ended as well.
  if (shake) {
    // Rewinding has to come before kill, because a killed tween can no longer take the camera back
    // to where it began.
    shake->rewind();
    shake->kill();
  }
  // Looked up only after the old shake has ended, so the new one takes the restored position as
  // its centre.
  const Ref<Camera> camera = UIManager::Motor_GetMainCamera();
  shake = tweenShakePosition(camera->transform(), {strengthX, strengthY, strengthZ}, duration,
                             vibrato, randomness);
  return shake;
}

// --- Sequences ---

static Ref<Sequence> Motor_CreateSequence(const Callback<void()>& onComplete) {
  auto sequence = make<Sequence>();
  // The sequence starts out empty; the caller fills it through the functions below and gets this
  // callback when the whole has run.
  sequence->onComplete(onComplete);
  return sequence;
}

// Adds the tween behind what is already there: after one of 1 second, a second one starts at 1.
static void Motor_Append2Sequence(const Ref<Sequence>& seq, Tween* tween) { seq->append(tween); }

// Places the tween at a given time instead of the end, so it can overlap others: inserted at 0.5,
// it starts in the middle of a first tween that lasts 1 second.
static void Motor_Insert2Sequence(const Ref<Sequence>& seq, float atPosition, Tween* tween) {
  seq->insert(atPosition, tween);
}

// Puts a call, not a tween, at the given time; unlike the callback of Motor_CreateSequence it does
// not have to wait for the end.
static void Motor_InsertCallBack2Sequence(const Ref<Sequence>& seq, float atPosition,
                                          const Callback<void()>& callback) {
  seq->insertCallback(atPosition, callback);
}

// Null is accepted, so a script can call this without checking whether it still has a sequence.
// bComplete is passed to kill.
static void Motor_KillSequence(Sequence* seq, bool bComplete) {
  if (seq) seq->kill(bComplete);
}

// The counterpart of Motor_KillSequence for a single tween, with the same tolerance for null.
void UIManager::Motor_KillTweener(Tween* obj, bool bComplete) {
  if (auto& fix = hotfix<&UIManager::Motor_KillTweener>) return fix(obj, bComplete);
  if (obj) obj->kill(bComplete);
}

// Makes the functions callable by name. Template instances are given their names here, while those
// in the methods lists use their own, so renaming such a function changes what callers must write.
// Several functions share a name, and their parameter lists have to keep them apart:
// Motor_TweenKitMove and Motor_TweenKitScale stand for three each.
void UIManager::describeTweens(Class<UIManager>& c) {
  c.method<&moveAtOnce<local>>("Motor_TweenKitMove");
  c.method<&moveAtOnce<world>>("Motor_TweenKitMoveWorldPosition");
  c.method<&moveAtOnce<anchored>>("Motor_RectTweenKitMove");
  c.method<&moveAtOnce<scale>>("Motor_TweenKitScale");
  c.method<&moveWithDelay<local>>("Motor_TweenKitMoveWithDelay");
  c.method<&moveWithDelay<world>>("Motor_TweenKitMoveWorldPositionWithDelay");
  c.method<&moveWithDelay<anchored>>("Motor_RectTweenKitMoveWithDelay");
  c.method<&moveWithDelay<delayedScale>>("Motor_TweenKitScaleWithDelay");
  c.method<&moveWithCallback<local>>("Motor_TweenKitMoveWithCallback");
  c.method<&moveWithCallback<anchored>>("Motor_RectTweenKitMoveWithCallback");
  c.method<&moveWithCallback<scaleOfExisting>>("Motor_TweenKitScale");
  // Moves in world space, while the function registered first under this name works with local
  // positions; which one runs depends on the arguments.
  c.method<&moveTo<world>>("Motor_TweenKitMove");
  c.method<&moveTo<local>>("Motor_TweenKitLocalMove");
  // Shares its name with the line above but takes a Transform, fewer arguments and a linear ease.
  c.method<&changeEvenly<tweenLocalPosition>>("Motor_TweenKitLocalMove");
  c.method<&changeEvenly<turnTo>>("MotorTweenKitLocalRotate");
  c.method<&changeEvenly<tweenScale>>("MotorTweenKitLocalScale");
  c.method<&rotate<turnShortest>>("Motor_TweenKitRotate");
  c.method<&rotate<turnFurther>>("Motor_TweenKitRotateAdd");
  c.method<&colorOf<SceneObject>>("Motor_TweenKitColor");
  c.method<&colorOf<Graphic>>("Motor_TweenKitColor");
  c.method<&alphaOf<SceneObject>>("Motor_TweenKitAlpha");
  c.method<&alphaOf<Graphic>>("Motor_TweenKitAlpha");
  c.methods<&UIManager::_Motor_TweenKitColor, &UIManager::_Motor_TweenKitAlpha>();
  c.methods<&Motor_TweenKitMove, &UIManager::Motor_TweenKitMoveNoStartValue,
            &Motor_TweenKitMoveNoStartValueWithCallBack, &Motor_TweenKitSizeDeltaWithDelay,
            &Motor_TweenKitScale, &Motor_TweenKitAnchorMoveX, &Motor_TweenKitAnchorMoveY,
            &Motor_TweenKitAnchorMoveYLoop, &Motor_TweenKitPunchScale,
            &Motor_TweenKitLocalRotWithDelay, &Motor_TweenKitLocalRotLoop, &Motor_TweenKitRotation,
            &Motor_TweenKitAlpha, &Motor_TweenKitColor, &Motor_TweenKitFade,
            &Motor_TweenKitFadeWithDelay, &Motor_TweenKitFade_CanvasGroup, &Motor_DoFillAmountTween,
            &Motor_TweenKitFill, &Motor_TweenKitText, &UIManager::Motor_TweenKitFloat,
            &UIManager::Motor_TweenKitFloat2, &Motor_TweenKitFloat2WithDelay,
            &Motor_TweenKitLieaner01, &Motor_DoAnimatorSpeedTween, &Motor_SetAnimatorSpeed,
            &Motor_TweenKitShakeCarmera, &Motor_CreateSequence, &Motor_Append2Sequence,
            &Motor_Insert2Sequence, &Motor_InsertCallBack2Sequence, &Motor_KillSequence,
            &UIManager::Motor_KillTweener>();
}

}  // namespace kvrn
