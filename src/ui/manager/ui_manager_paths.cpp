// Moves along waypoints, curves and arcs.
#include "core/logger.h"
#include "engine/base/scalars.h"
#include "engine/frame/transform_tweens.h"
#include "engine/scene/rect_bounds.h"
#include "fx/parts/bezier_tween.h"
#include "ui/manager/tween_helpers.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// Gives the leading points as a new list and leaves the caller's list unchanged. The count is held
// between 0 and the number of points: of 4 points, a count of 10 gives all 4, and -1 gives an
// empty list.
std::vector<Vec3> firstOf(const std::vector<Vec3>& points, int32_t count) {
  return {points.begin(), points.begin() + std::clamp<ptrdiff_t>(count, 0, points.size())};
}

// The size follows how far it has come from one x to the other.
auto scaleOnTheWay(const Ref<SceneObject>& moving, const Ref<UICurvePath>& path, float endX,
                   bool isReverse) {
  // The start x is read here, once, while the returned function runs later on the updates of the
  // tween. So this has to be called while the object still stands at its start.
  return [=, startX = moving->transform().position().x] {
    if (!moving || !path) return;
    const float x = moving->transform().position().x;
    // The share of the horizontal way covered so far: from 100 to 300, x = 150 gives 0.25, and
    // with isReverse the curve is read at 0.75. It works leftwards too, as both differences are
    // then negative. The two ends must differ, or this divides by zero;
    // Motor_TweenKitMoveWithCurve checks that before it asks for this function.
    const float t = std::clamp((x - startX) / (endX - startX), 0.f, 1.f);
    moving->transform().setLocalScale(Vec3(path->scaleCurve.evaluate(isReverse ? 1 - t : t)));
  };
}

}  // namespace

std::vector<Vec3> UIManager::CalCurvePath(SceneObject* moveGo, SceneObject* targetGo,
                                          UICurvePath* curvePath) {
  // A function set in hotfix for this method takes over the whole call. The test comes first, so
  // that the replacement gets the arguments as they were passed, before anything here has used
  // them.
  if (auto& fix = hotfix<&UIManager::CalCurvePath>) return fix(moveGo, targetGo, curvePath);
  const Ref<SceneObject> moving = moveGo, target = targetGo;
  const Ref<UICurvePath> path = curvePath;
  // The component and both objects must exist, as they are used without a test. An empty result
  // stands for failure, and an error line tells which setting of the component was the reason.
  const int32_t count = path->sampleNum;
  if (count <= 0) {
    D::LogError("UICurvePath.sampleNum == 0: " + path->name());
    return {};
  }
  if (path->pathCurve.keys().empty()) {
    D::LogError("UICurvePath.curve == null: " + path->name());
    return {};
  }
  const Vec3 start = moving->transform().position();
  const Vec3 way = target->transform().position() - start;
  std::vector<Vec3> points;
  // Counting from 1 leaves the start itself out and makes the last point t = 1. The x runs evenly,
  // while the curve sets the share of the height: from (0, 0) to (100, 50) in 2 samples, a curve
  // value of 0.8 at t = 0.5 gives (50, 40, 0). The path ends at the target's height if the curve
  // is 1 at its end. Between points of equal height the curve has no effect.
  for (int32_t i = 1; i <= count; ++i) {
    const float t = static_cast<float>(i) / static_cast<float>(count);
    points.push_back({start.x + way.x * t, start.y + way.y * path->pathCurve.evaluate(t), 0});
  }
  return points;
}

static Ref<Tween> Motor_DoPathMoveWithDelay(Object* obj, Vec3 startValue,
                                            const std::vector<Vec3>& pathList, int32_t num,
                                            float duration, float delay, const Curve& curve,
                                            int32_t ease, int32_t loop, bool isAutoKill,
                                            bool isAutoPlay, PathKind pathType) {
  SceneObject* object = tweenTarget(obj, "Motor_RectTweenKitMove");
  if (!object) return nullptr;
  RectTransform* rect = object->transform().rect();
  if (!rect) {
    D::LogError("Motor_RectTweenKitMove: Can't find RectTransform");
    return nullptr;
  }
  // Set at once and not by the tween, so the rectangle already stands at its start while the delay
  // runs.
  rect->setAnchoredPosition3D(startValue);
  return setUp(tweenLocalPath(*rect, firstOf(pathList, num), duration,
                              {.kind = pathType, .mode = PathMode::TopDown2D}),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay});
}

static Ref<Tween> Motor_DoPathWorldMoveWithDelay(SceneObject* go, Vec3 startValue,
                                                 const std::vector<Vec3>& pathList, int32_t num,
                                                 float duration, float delay, const Curve& curve,
                                                 int32_t ease, int32_t loop, bool isAutoKill,
                                                 bool isAutoPlay, PathKind pathType) {
  // The returned object isn't needed here, as go itself is the scene object; the call serves as
  // the test before go is used.
  if (!tweenTarget(go, "Motor_DoPathWorldMoveWithDelay")) return nullptr;
  go->transform().setPosition(startValue);
  return setUp(tweenPath(go->transform(), firstOf(pathList, num), duration,
                         {.kind = pathType, .mode = PathMode::TopDown2D}),
               {delay, curve, ease, loop, isAutoKill, isAutoPlay});
}

// Takes no start value, so the object isn't moved before the tween is made. The settings other
// than isAutoPlay keep the defaults of their type.
static Ref<Tween> Motor_TweenKitLocalMovePath(Object* obj, const std::vector<Vec3>& path,
                                              float duration, const Callback<void()>& onComplate,
                                              bool autoPlay) {
  SceneObject* object = tweenTarget(obj, "Motor_TweenKitLocalMovePath");
  if (!object) return nullptr;
  return setUp(tweenLocalPath(object->transform(), path, duration), {.isAutoPlay = autoPlay},
               onComplate);
}

static Ref<Tween> Motor_TweenKitMoveWithCurve(const Ref<SceneObject>& moveGo,
                                              const Ref<SceneObject>& targetGo, float duration,
                                              const Callback<void()>& callback, bool useScaleCurve,
                                              float delay, const Curve& curve, int32_t ease,
                                              int32_t loop, bool isAutoKill, bool isAutoPlay,
                                              bool isReverse) {
  // The curve component may also sit on an inactive object. Both moveGo and targetGo must exist:
  // they are used without a test.
  const Ref<UICurvePath> path = moveGo->getBelow<UICurvePath>(Search::InactiveToo);
  if (!path) {
    D::LogError("Motor_TweenKitMoveWithCurve 没有挂载曲线脚本UICurvePath " + moveGo->name());
    return nullptr;
  }
  std::vector<Vec3> points = UIManager::CalCurvePath(moveGo, &*targetGo, path);
  // No error line is needed here, since CalCurvePath writes one before it returns an empty list.
  if (points.empty()) return nullptr;

  // A negative duration such as -1 asks for the one stored in the component, while 0 is taken as
  // given. In the same way ease::Default stands for the component's own ease.
  Ref<Tween> tween = setUp(
      tweenPath(moveGo->transform(), std::move(points), duration < 0 ? path->duration : duration),
      {delay, curve, ease == ease::Default ? path->ease : ease, loop, isAutoKill, isAutoPlay},
      callback);
  const float endX = targetGo->transform().position().x;
  // On an upright way there is no horizontal distance to measure progress by, and scaleOnTheWay
  // would divide by zero. The size then stays as it is. The target's x is read once, so a target
  // that moves later doesn't change the scaling.
  if (useScaleCurve && !nearlyEqual(moveGo->transform().position().x, endX)) {
    tween->onUpdate(scaleOnTheWay(moveGo, path, endX, isReverse));
  }
  return tween;
}

Ref<Tween> UIManager::Motor_AddBezierTweener(SceneObject* go, Vec3 p0, Vec3 p1, Vec3 p2,
                                             float duration, bool autoPlay, const Curve& curve) {
  if (auto& fix = hotfix<&UIManager::Motor_AddBezierTweener>) {
    return fix(go, p0, p1, p2, duration, autoPlay, curve);
  }
  if (!go) return nullptr;
  // The curve comes before autoPlay in AddTween, the other way round than in this method.
  return go->getOrAdd<BezierTween>()->AddTween(p0, p1, p2, duration, curve, autoPlay);
}

static Ref<Tween> Motor_AddBezierTweenerByGo(const Ref<SceneObject>& root, SceneObject* source,
                                             const Ref<SceneObject>& target, float outsideIntensity,
                                             float duration, const Curve& curve) {
  if (!source) return nullptr;
  // Both centers are measured in the space of the root, so that their middle is also the offset
  // from the root's origin, which the bend below relies on.
  const Vec3 start = rectBounds(source->transform(), root->transform()).center();
  const Vec3 end = rectBounds(target->transform(), root->transform()).center();
  // The arc leads around the middle of the root.
  const Vec3 middle = (start + end) / 2.f;
  // A middle right at the origin has no direction, and normalizing a zero vector would divide by
  // its length of zero. The arc then becomes a straight line.
  const Vec3 outwards = middle == Vec3(0) ? Vec3(0) : glm::normalize(middle);
  // The bend grows with the shorter of the two distances. From (-100, 0) to (100, 60) the middle
  // is (0, 30) and the room is 60, so an intensity of 0.5 puts the control point at (0, 60). If
  // both ends share an x or a y, the room is 0 and the way is straight. A negative intensity bends
  // it towards the origin.
  const float room = std::min(std::abs(end.y - start.y), std::abs(end.x - start.x));
  return UIManager::Motor_AddBezierTweener(
      source, start, middle + outwards * outsideIntensity * room, end, duration, true, curve);
}

// The static functions can't be named from other source files; they are handed on through this
// list, so a new one has to be added here.
void UIManager::describePaths(Class<UIManager>& c) {
  c.methods<&Motor_DoPathMoveWithDelay, &Motor_DoPathWorldMoveWithDelay,
            &Motor_TweenKitLocalMovePath, &UIManager::CalCurvePath, &Motor_TweenKitMoveWithCurve,
            &UIManager::Motor_AddBezierTweener, &Motor_AddBezierTweenerByGo>();
}

}  // namespace kvrn
