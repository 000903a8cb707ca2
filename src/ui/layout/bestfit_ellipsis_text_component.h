// Texts that rather say nothing than become too small to read.
#pragma once

#include "engine/base/event.h"
#include "engine/scene/component.h"
#include "engine/text/text_layout.h"

namespace engine {
class Label;
}

namespace kvrn {

using namespace engine;

// Shows "..." where best fit would take letters below the smallest size.
class BestfitEllipsisTextComponent final : public Component {
 public:
  static void describe(Class<BestfitEllipsisTextComponent>& c);

  static constexpr const char* Ellipsis = "...";
  int32_t _minSize = 10;

  void onCreated() override;
  void onDestroyed() override;

 private:
  void check();

  Ref<Label> _targetText;
  ListenerId listener_ = 0;
  TextLayout trial_;
};

}  // namespace kvrn
