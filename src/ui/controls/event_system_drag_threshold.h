// Lets fingers tremble more before they drag where the pixels are small.
#pragma once

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class EventSystemDragThreshold final : public Component {
 public:
  static void describe(Class<EventSystemDragThreshold>& c);

  static constexpr int ThresholdMin = 5, ThresholdMax = 30, ThresholdDefault = 5;  // pixels
  static int GetDragThreshold();

  void onCreated() override;
};

}  // namespace kvrn
