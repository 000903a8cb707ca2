#include "engine/frame/ease.h"

#include <cmath>
#include <numbers>

#include "engine/object/class_info.h"

namespace engine {

namespace {

constexpr float kPi = std::numbers::pi_v<float>;

// Four hops, each a parabola.
float outBounce(float t) {
  constexpr float width = 2.75f;
  auto hop = [t](float middle, float height) {
    float away = t - middle / width;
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
  if (time <= 0) return 0;
  if (time >= 1) return 1;
  if (ease >= ease::Flash && ease <= ease::InOutFlash) {
    ease = ease == ease::Flash ? ease::Linear : ease::InQuad + (ease - ease::InFlash);
  }
  if (ease == ease::Linear) return time;
  if (ease < ease::Linear || ease > ease::InOutBounce) ease = ease::OutQuad;
  auto in = kFamilies[(ease - ease::InSine) / 3];
  switch ((ease - ease::InSine) % 3) {
    case 0:
      return in(time);
    case 1:
      return 1 - in(1 - time);
    default:
      return time < 0.5f ? in(2 * time) / 2 : 1 - in(2 - 2 * time) / 2;
  }
}

static Enumeration names("Ease",
                         {{"Default", ease::Default},       {"Linear", ease::Linear},
                          {"InSine", ease::InSine},         {"OutSine", ease::OutSine},
                          {"InOutSine", ease::InOutSine},   {"InQuad", ease::InQuad},
                          {"OutQuad", ease::OutQuad},       {"InOutQuad", ease::InOutQuad},
                          {"InCubic", ease::InCubic},       {"OutCubic", ease::OutCubic},
                          {"InOutCubic", ease::InOutCubic}, {"InQuart", ease::InQuart},
                          {"OutQuart", ease::OutQuart},     {"InOutQuart", ease::InOutQuart},
                          {"InQuint", ease::InQuint},       {"OutQuint", ease::OutQuint},
                          {"InOutQuint", ease::InOutQuint}, {"InExpo", ease::InExpo},
                          {"OutExpo", ease::OutExpo},       {"InOutExpo", ease::InOutExpo},
                          {"InCirc", ease::InCirc},         {"OutCirc", ease::OutCirc},
                          {"InOutCirc", ease::InOutCirc},   {"InElastic", ease::InElastic},
                          {"OutElastic", ease::OutElastic}, {"InOutElastic", ease::InOutElastic},
                          {"InBack", ease::InBack},         {"OutBack", ease::OutBack},
                          {"InOutBack", ease::InOutBack},   {"InBounce", ease::InBounce},
                          {"OutBounce", ease::OutBounce},   {"InOutBounce", ease::InOutBounce},
                          {"Flash", ease::Flash},           {"InFlash", ease::InFlash},
                          {"OutFlash", ease::OutFlash},     {"InOutFlash", ease::InOutFlash}});

}  // namespace engine
