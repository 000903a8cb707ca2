// How a movement speeds up and slows down.
#pragma once

namespace engine {

// The numbers are known to scripts and content.
namespace ease {
enum : int {
  Default,  // out-quad
  Linear,
  InSine,
  OutSine,
  InOutSine,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  InOutQuart,
  InQuint,
  OutQuint,
  InOutQuint,
  InExpo,
  OutExpo,
  InOutExpo,
  InCirc,
  OutCirc,
  InOutCirc,
  InElastic,
  OutElastic,
  InOutElastic,
  InBack,
  OutBack,
  InOutBack,
  InBounce,
  OutBounce,
  InOutBounce,
  Flash,  // the four flashes move like linear and the quads
  InFlash,
  OutFlash,
  InOutFlash,
};
}

// The way done at a share of the time; both run from 0 to 1, but elastic and back overshoot.
// Unknown numbers count as the default.
float eased(int ease, float time);

}  // namespace engine
