/*
 * Turns a share of time into a share of the way. Each family of curves is written once, in its
 * "in" form, and the number of the ease picks both the family and how it is mirrored. This rests
 * on the numbers running in, out, in-out for each family, in the order of the table.
 */
#include "engine/frame/ease.h"

#include <cmath>
#include <numbers>

#include "engine/object/description.h"

namespace engine {

namespace {

constexpr float kPi = std::numbers::pi_v<float>;

// Four hops, each a parabola.
float outBounce(float t) {
  constexpr float width = 2.75f;
  auto hop = [t](float middle, float height) {
    float away = t - middle / width;
    // 7.5625 is 2.75 squared, so the hops meet at 1. Where the second begins, t = 1 / 2.75, it
    // gives 0.25 + 0.75 = 1.
    return 7.5625f * away * away + height;
  };
  if (t < 1 / width) return hop(0, 0);
  if (t < 2 / width) return hop(1.5f, 0.75f);
  if (t < 2.5f / width) return hop(2.25f, 0.9375f);
  return hop(2.625f, 0.984375f);
}

// The "in" form of each family, in the order of the numbers; the other forms mirror it.
constexpr float (*kFamilies[])(float) = {
    [](float t) { return 1 - std::cos(t * kPi / 2); },
    [](float t) { return t * t; },
    [](float t) { return t * t * t; },
    [](float t) { return t * t * t * t; },
    [](float t) { return t * t * t * t * t; },
    [](float t) { return std::exp2(10 * (t - 1)); },
    [](float t) { return 1 - std::sqrt(1 - t * t); },
    [](float t) { return -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * kPi / 0.3f); },
    [](float t) { return t * t * (2.70158f * t - 1.70158f); },
    [](float t) { return 1 - outBounce(1 - t); },
};

}  // namespace

float eased(int ease, float time) {
  // The ends are exact whatever the curve: the exponential one would give 1/1024 at 0.
  if (time <= 0) return 0;
  if (time >= 1) return 1;
  // Comes before the range check below, which would turn the flashes into out-quad.
  if (ease >= ease::Flash && ease <= ease::InOutFlash) {
    ease = ease == ease::Flash ? ease::Linear : ease::InQuad + (ease - ease::InFlash);
  }
  if (ease == ease::Linear) return time;
  if (ease < ease::Linear || ease > ease::InOutBounce) ease = ease::OutQuad;
  // InOutQuad is 7 and InSine 2: 5 / 3 gives family 1, the square, and 5 % 3 gives form 2, in-out.
  auto in = kFamilies[(ease - ease::InSine) / 3];
  switch ((ease - ease::InSine) % 3) {
    case 0:
      return in(time);
    case 1:
      return 1 - in(1 - time);
    default:
      // The first half is the "in" curve at half size, the second its mirror image. For the
      // square, 0.25 gives 0.125 and 0.75 gives 0.875.
      return time < 0.5f ? in(2 * time) / 2 : 1 - in(2 - 2 * time) / 2;
  }
}

static const Enumeration names(
    "Ease",
    constants<ease::Default, ease::Linear, ease::InSine, ease::OutSine, ease::InOutSine,
              ease::InQuad, ease::OutQuad, ease::InOutQuad, ease::InCubic, ease::OutCubic,
              ease::InOutCubic, ease::InQuart, ease::OutQuart, ease::InOutQuart, ease::InQuint,
              ease::OutQuint, ease::InOutQuint, ease::InExpo, ease::OutExpo, ease::InOutExpo,
              ease::InCirc, ease::OutCirc, ease::InOutCirc, ease::InElastic, ease::OutElastic,
              ease::InOutElastic, ease::InBack, ease::OutBack, ease::InOutBack, ease::InBounce,
              ease::OutBounce, ease::InOutBounce, ease::Flash, ease::InFlash, ease::OutFlash,
              ease::InOutFlash>);

}  // namespace engine
