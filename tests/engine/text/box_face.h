// Letters for benchmarks: all boxes half as wide as high.
#pragma once

#include "engine/text/font.h"

namespace engine {

class BoxFace final : public FontFace {
 public:
  FontMetrics metrics() const override { return {}; }
  std::optional<float> advance(char32_t, int) override { return 0.5f; }
  Picture draw(char32_t, float, int) override { return {0, 0, 1, 1, Bytes{255}}; }
};

}  // namespace engine
