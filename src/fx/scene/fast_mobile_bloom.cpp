#include "fx/scene/fast_mobile_bloom.h"

#include "engine/render/material.h"

namespace kvrn {

void FastMobileBloom::SetConfig(float _lumilimit, float _bloomfactor, float _threshold,
                                float _intensity, float _blurSize, int32_t _blurIterations) {
  lumilimit = _lumilimit;
  bloomfactor = _bloomfactor;
  threshold = _threshold;
  intensity = _intensity;
  blurSize = _blurSize;
  blurIterations = _blurIterations;
}

void FastMobileBloom::describe(Class<FastMobileBloom>& c) {
  c.name("FastMobileBloom").base<ScreenEffect>();
  c.field<&FastMobileBloom::lumilimit>();
  c.field<&FastMobileBloom::bloomfactor>();
  c.field<&FastMobileBloom::threshold>();
  c.field<&FastMobileBloom::intensity>();
  c.field<&FastMobileBloom::blurSize>();
  c.field<&FastMobileBloom::blurIterations>();
  c.field<&FastMobileBloom::fastBloomMaterial>();
  c.method<&FastMobileBloom::SetConfig>();
}

}  // namespace kvrn
