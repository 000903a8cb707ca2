// Shaking that can be more or less wild.
#include "engine/base/random.h"
#include "engine/frame/transform_tweens.h"

namespace engine {

namespace {

// The offsets are drawn in begin and only read in show, so a given time gives the same place
// however often it is shown.
class ShakeMotion final : public Motion {
 public:
  // The first and last entries stay zero, so the shake leaves from the start and comes back to it.
  // A count of 10 makes 12 entries.
  ShakeMotion(Transform& transform, Vec3 strength, int count, float randomness)
      : transform_(&transform),
        strength_(strength),
        wildness_(std::clamp(randomness / 180, 0.f, 1.f)),
        throws_(std::max(count, 0) + 2) {}
  void begin() override {
    start_ = transform_->localPosition();
    for (size_t i = 1; i + 1 < throws_.size(); ++i) {
      for (int axis = 0; axis < 3; ++axis) {
        const float strength = strength_[axis];
        // Odd entries pull to plus, even ones to minus. A randomness of 90 lands halfway between
        // that swing and a random value.
        throws_[i][axis] = std::lerp(i % 2 ? strength : -strength,
                                     Random::shared().range(-strength, strength), wildness_);
      }
    }
  }
  void show(float time, int) override {
    const float place = time * static_cast<float>(throws_.size() - 1);
    // At time 1 place is the last index, which has no follower; the limit keeps i + 1 in the row.
    const size_t i = std::min(static_cast<size_t>(place), throws_.size() - 2);
    const Vec3 thrown = lerp(throws_[i], throws_[i + 1], place - static_cast<float>(i));
    transform_->setLocalPosition(start_ + thrown * (1 - time));
  }

 private:
  Ref<Transform> transform_;
  Vec3 start_{}, strength_;
  float wildness_;
  std::vector<Vec3> throws_;  // from one to the next; none at both ends
};

}  // namespace

Ref<Tween> tweenShakePosition(Transform& transform, Vec3 strength, float duration, int count,
                              float randomness) {
  auto tween = make<Tween>(std::make_unique<ShakeMotion>(transform, strength, count, randomness),
                           duration, &transform);
  tween->setEase(ease::Linear);
  return tween;
}

}  // namespace engine
