/*
 * Sets the drag threshold of the event system once, at creation, in proportion to the dots per
 * inch of the screen.
 */
#include "ui/controls/event_system_drag_threshold.h"

#include "engine/canvas/pointer_events.h"
#include "engine/device/device.h"

namespace kvrn {

int EventSystemDragThreshold::GetDragThreshold() {
  // At 160 dots per inch the default holds; 480 gives 15, 1200 gives 37 and is cut to 30, and 0 is
  // raised to 5.
  const float scaled = Device::dotsPerInch * ThresholdDefault / 160;
  return std::clamp(static_cast<int>(scaled), ThresholdMin, ThresholdMax);
}

void EventSystemDragThreshold::onCreated() {
  if (auto* events = object().get<PointerEvents>()) events->dragThreshold = GetDragThreshold();
}

void EventSystemDragThreshold::describe(Class<EventSystemDragThreshold>& c) {
  c.name("EventSystemDragThreshold").base<Component>();
  c.method<&EventSystemDragThreshold::GetDragThreshold>();
}

}  // namespace kvrn
