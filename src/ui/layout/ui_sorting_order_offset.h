// Canvases that keep their distance from the one above them.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {
class Canvas;
}

namespace kvrn {

using namespace engine;

// Draws the canvas beside it so much later, or earlier, than the next canvas above. It does nothing
// to a canvas without a sorting of its own.
class UISortingOrderOffset final : public Component {
 public:
  static void describe(Class<UISortingOrderOffset>& c);

  int32_t m_SortingOderrOffset = 0;

  void RefreshSortingOrder();

  void onStarted() override { RefreshSortingOrder(); }

 private:
  Ref<Canvas> above_;
};

}  // namespace kvrn
