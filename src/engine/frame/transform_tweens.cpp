/*
 * Builds motions that turn a transform, carry it along a path or swing its scale, and gives each
 * to a new Tween with the transform as target. begin reads where the object stands and prepares
 * what follows from it; show then works from that stored start, so begin has to run first. Nothing
 * builds on the result of the last frame, which lets a tween jump, repeat or run backwards without
 * drifting. For rotations and paths, one flag chooses between local and world space in reading and
 * writing alike.
 */
#include "engine/frame/transform_tweens.h"

#include <numbers>

namespace engine {

// The setter reads x and z afresh at each step and writes them back, so what others did to them
// since the start is kept.
Ref<Tween> tweenLocalY(Transform& transform, float end, float duration) {
  return tween<[](Transform& t) { return t.localPosition().y; },
               [](Transform& t, float y) {
                 Vec3 position = t.localPosition();
                 t.setLocalPosition({position.x, y, position.z});
               }>(transform, end, duration);
}

// --- Rotation ---

namespace {

class RotationMotion final : public Motion {
 public:
  RotationMotion(Transform& transform, Vec3 degrees, RotateMode mode, bool isLocal)
      : transform_(&transform), degrees_(degrees), mode_(mode), isLocal_(isLocal) {}

  void begin() override {
    start_ = isLocal_ ? transform_->localRotation() : transform_->rotation();
    startDegrees_ = toEuler(start_);
    turn_ = degrees_;
    if (mode_ == RotateMode::Full) turn_ -= startDegrees_;
    if (mode_ == RotateMode::Shortest) {
      // The remainder lies between -180 and 180: from 350 to 10 the difference of -340 becomes a
      // turn of 20, not almost a whole round backwards.
      for (int i = 0; i < 3; ++i) turn_[i] = std::remainder(degrees_[i] - startDegrees_[i], 360.f);
    }
  }

  void show(float way, int rounds) override {
    const Vec3 turned = turn_ * (way + static_cast<float>(rounds));
    // The order of the factors decides the axes: in front of start_ the turn is about the outer
    // axes, behind it about the object's own. The other modes add angles first, so a turn of 360
    // isn't lost in a quaternion.
    const Quat rotation = mode_ == RotateMode::AddAboutWorld    ? fromEuler(turned) * start_
                          : mode_ == RotateMode::AddAboutObject ? start_ * fromEuler(turned)
                                                                : fromEuler(startDegrees_ + turned);
    if (isLocal_)
      transform_->setLocalRotation(rotation);
    else
      transform_->setRotation(rotation);
  }

 private:
  Ref<Transform> transform_;
  Vec3 degrees_;
  RotateMode mode_;
  bool isLocal_;
  Quat start_;
  Vec3 startDegrees_, turn_;
};

}  // namespace

Ref<Tween> tweenLocalRotation(Transform& transform, Vec3 degrees, float duration, RotateMode mode) {
  return make<Tween>(std::make_unique<RotationMotion>(transform, degrees, mode, true), duration,
                     &transform);
}

Ref<Tween> tweenRotation(Transform& transform, Vec3 degrees, float duration, RotateMode mode) {
  return make<Tween>(std::make_unique<RotationMotion>(transform, degrees, mode, false), duration,
                     &transform);
}

// --- Paths ---

namespace {

class PathMotion final : public Motion {
 public:
  PathMotion(Transform& transform, std::vector<Vec3> points, const PathOptions& options,
             bool isLocal)
      : transform_(&transform), points_(std::move(points)), options_(options), isLocal_(isLocal) {}

  void begin() override {
    route_ = {isLocal_ ? transform_->localPosition() : transform_->position()};
    route_.insert(route_.end(), points_.begin(), points_.end());
    const bool isBezier = options_.kind == PathKind::Bezier;
    if (options_.isClosed) {
      // A closing piece needs two steering points as well. The last point and the first serve,
      // which makes it a straight line home.
      if (isBezier) route_.insert(route_.end(), {route_.back(), route_.front()});
      route_.push_back(route_.front());
    }
    // A start and three Bezier points are 4 entries and one piece; closing adds 3 more, so 6 / 3
    // gives two pieces.
    pieces_ = static_cast<int>(route_.size() - 1) / (isBezier ? 3 : 1);
    measure();
  }

  void show(float way, int rounds) override {
    // Rounds that add up each set off where the one before ended. On a closed path both ends are
    // the same and the shift is zero.
    const Vec3 moved = (pointAt(1) - route_.front()) * static_cast<float>(rounds);
    // The object is placed before it is turned, since lookTo compares and aims from the position
    // it has by then.
    place(pointAt(way) + moved);
    if (options_.lookAhead > 0) lookTo(pointAhead(way) + moved);
  }

 private:
  // How far it is along the route to each of the parts that count as straight.
  void measure() {
    lengths_ = {0};
    parts_ = options_.kind == PathKind::Straight ? 1 : std::max(options_.resolution, 1);
    Vec3 last = route_.front();
    // lengths_ gets one entry more than there are parts, each the sum of all distances so far.
    // pointAt relies on this rising order for its search.
    for (int i = 1; i <= pieces_ * parts_; ++i) {
      Vec3 next = curve(static_cast<float>(i) / static_cast<float>(parts_));
      lengths_.push_back(lengths_.back() + glm::distance(last, next));
      last = next;
    }
  }

  Vec3 pointAt(float way) const {
    const float length = lengths_.back() * way;
    // Also covers a path without points or without length, where the division further down would
    // have nothing to divide by.
    if (way <= 0 || lengths_.back() == 0) return route_.front();
    if (way >= 1) return route_[options_.kind == PathKind::Bezier ? pieces_ * 3 : pieces_];
    // With lengths 0, 3 and 10 and a way of 0.5, length is 5. The first greater entry is 10, so
    // part is 1 and share is 2/7. Going by distance instead of by piece keeps the speed even.
    size_t part = std::upper_bound(lengths_.begin(), lengths_.end(), length) - lengths_.begin() - 1;
    part = std::min(part, lengths_.size() - 2);
    float share = (length - lengths_[part]) / (lengths_[part + 1] - lengths_[part]);
    return curve((static_cast<float>(part) + share) / static_cast<float>(parts_));
  }

  Vec3 pointAhead(float way) const {
    const float ahead = way + options_.lookAhead;
    // On a closed path the view wraps round to the beginning; on an open one pointAt holds it at
    // the last point.
    return pointAt(options_.isClosed && ahead > 1 ? ahead - 1 : ahead);
  }

  // The place after so many pieces.
  Vec3 curve(float pieces) const {
    // At the very end pieces equals pieces_, which would start a piece that doesn't exist. The
    // limit makes it the last piece with t at 1.
    const int i = std::min(static_cast<int>(pieces), pieces_ - 1);
    const float t = pieces - static_cast<float>(i), s = 1 - t;
    if (options_.kind == PathKind::Bezier) {
      const Vec3* p = &route_[3 * i];
      return s * s * s * p[0] + 3 * s * s * t * p[1] + 3 * s * t * t * p[2] + t * t * t * p[3];
    }
    const Vec3 b = route_[i], c = route_[i + 1];
    if (options_.kind == PathKind::Straight) return glm::mix(b, c, t);
    // The points before and after the piece steer it.
    const Vec3 a = i > 0 ? route_[i - 1] : options_.isClosed ? route_[pieces_ - 1] : 2.f * b - c;
    // An open path has no point beyond its end, so one is mirrored there. A closed one repeats its
    // first point at the end, so the next after it is route_[1].
    const Vec3 d = i + 2 <= pieces_ ? route_[i + 2] : options_.isClosed ? route_[1] : 2.f * c - b;
    return 0.5f * (2.f * b + (c - a) * t + (2.f * a - 5.f * b + 4.f * c - d) * t * t +
                   (3.f * b - a - 3.f * c + d) * t * t * t);
  }

  void place(Vec3 position) {
    if (isLocal_)
      transform_->setLocalPosition(position);
    else
      transform_->setPosition(position);
  }

  void lookTo(Vec3 point) {
    if (Transform* parent = transform_->parent(); parent && isLocal_) {
      point = parent->pointToWorld(point);
    }
    // At the end of an open path the point ahead falls onto the object and gives no direction, so
    // it keeps the one it has.
    if (point != transform_->position()) transform_->lookAt(point);
  }

  Ref<Transform> transform_;
  std::vector<Vec3> points_, route_;  // as given; from the place found at the start
  std::vector<float> lengths_;
  PathOptions options_;
  int pieces_ = 0, parts_ = 1;
  bool isLocal_;
};

}  // namespace

Ref<Tween> tweenLocalPath(Transform& transform, std::vector<Vec3> points, float duration,
                          const PathOptions& options) {
  return make<Tween>(std::make_unique<PathMotion>(transform, std::move(points), options, true),
                     duration, &transform);
}

Ref<Tween> tweenPath(Transform& transform, std::vector<Vec3> points, float duration,
                     const PathOptions& options) {
  return make<Tween>(std::make_unique<PathMotion>(transform, std::move(points), options, false),
                     duration, &transform);
}

// --- There and back ---

namespace {

class PunchMotion final : public Motion {
 public:
  PunchMotion(Transform& transform, Vec3 punch, int count, float elasticity)
      : transform_(&transform), punch_(punch), count_(count), elasticity_(elasticity) {}
  void begin() override { start_ = transform_->localScale(); }
  void show(float time, int) override {
    // With a count of 2 the swing is 1 at time 0.25, shown as 0.75 of the punch, and -1 at 0.75,
    // shown as a quarter of it times the elasticity. At time 1 the scale is back at the start.
    float swing = std::sin(std::numbers::pi_v<float> * static_cast<float>(count_) * time);
    if (swing < 0) swing *= elasticity_;
    transform_->setLocalScale(start_ + punch_ * ((1 - time) * swing));
  }

 private:
  Ref<Transform> transform_;
  Vec3 start_{}, punch_;
  int count_;
  float elasticity_;
};

}  // namespace

Ref<Tween> tweenPunchScale(Transform& transform, Vec3 punch, float duration, int count,
                           float elasticity) {
  auto tween = make<Tween>(std::make_unique<PunchMotion>(transform, punch, count, elasticity),
                           duration, &transform);
  // show shapes the swing and its fading from the plain time; another ease would bend both.
  tween->setEase(ease::Linear);
  return tween;
}

}  // namespace engine
