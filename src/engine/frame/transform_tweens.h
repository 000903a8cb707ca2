// Tweens that move, turn and scale objects. Each starts from the place found when its delay is
// over.
#pragma once

#include "engine/frame/tween.h"
#include "engine/scene/transform.h"

namespace engine {

inline Ref<Tween> tweenLocalPosition(Transform& transform, Vec3 end, float duration) {
  return tween<&Transform::localPosition, &Transform::setLocalPosition>(transform, end, duration);
}
inline Ref<Tween> tweenPosition(Transform& transform, Vec3 end, float duration) {
  return tween<&Transform::position, &Transform::setPosition>(transform, end, duration);
}
inline Ref<Tween> tweenScale(Transform& transform, Vec3 end, float duration) {
  return tween<&Transform::localScale, &Transform::setLocalScale>(transform, end, duration);
}
inline Ref<Tween> tweenAnchoredPosition(RectTransform& rect, Vec2 end, float duration) {
  return tween<&RectTransform::anchoredPosition, &RectTransform::setAnchoredPosition>(rect, end,
                                                                                      duration);
}
inline Ref<Tween> tweenAnchoredPosition3D(RectTransform& rect, Vec3 end, float duration) {
  return tween<&RectTransform::anchoredPosition3D, &RectTransform::setAnchoredPosition3D>(rect, end,
                                                                                          duration);
}
inline Ref<Tween> tweenSizeDelta(RectTransform& rect, Vec2 end, float duration) {
  return tween<&RectTransform::sizeDelta, &RectTransform::setSizeDelta>(rect, end, duration);
}
// The other two coordinates are free for others to move.
Ref<Tween> tweenLocalY(Transform& transform, float end, float duration);

// How Euler angles lead from one rotation to another.
enum class RotateMode {
  Shortest,        // each angle takes the shorter way
  Full,            // each angle goes all the way: from 0 to 360 is one turn
  AddAboutWorld,   // the angles are added, about the axes of the world
  AddAboutObject,  // the same about the object's own axes
};
Ref<Tween> tweenLocalRotation(Transform& transform, Vec3 degrees, float duration,
                              RotateMode mode = RotateMode::Shortest);
Ref<Tween> tweenRotation(Transform& transform, Vec3 degrees, float duration,
                         RotateMode mode = RotateMode::Shortest);

// --- Along a path ---

enum class PathKind {
  Straight,
  CatmullRom,  // through all points
  Bezier,      // three points for each piece: two to steer by, and its end
};
enum class PathMode { Ignore, Full3D, TopDown2D };

struct PathOptions {
  PathKind kind = PathKind::Straight;
  PathMode mode = PathMode::Full3D;  // kept, not used yet
  int resolution = 10;               // parts of each curved piece that count as straight
  bool isClosed = false;             // comes back to its start
  float lookAhead = 0;               // turns the object to the point this share of the path ahead
};
// At even speed from the current place through the points.
Ref<Tween> tweenLocalPath(Transform& transform, std::vector<Vec3> points, float duration,
                          const PathOptions& options = {});
Ref<Tween> tweenPath(Transform& transform, std::vector<Vec3> points, float duration,
                     const PathOptions& options = {});

// --- There and back ---

// Swings about the current scale, `count` half swings that grow smaller; elasticity 0 to 1 lets it
// swing back behind the start.
Ref<Tween> tweenPunchScale(Transform& transform, Vec3 punch, float duration, int count = 10,
                           float elasticity = 1);
// Throws the object about its place, `count` times and ever less. With a randomness of 0 it swings
// to and fro along the strength; at 180 every throw goes anywhere within it.
Ref<Tween> tweenShakePosition(Transform& transform, Vec3 strength, float duration, int count = 10,
                              float randomness = 180);

}  // namespace engine
