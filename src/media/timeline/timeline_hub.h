// Lets the scripts take part in a timeline.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class TimelineHub : public Component {
 public:
  static void describe(Class<TimelineHub>& c) { c.name("Zolo.TimelineHub").base<Component>(); }
};

class TimelineHubQGUI final : public TimelineHub {
 public:
  static void describe(Class<TimelineHubQGUI>& c) {
    c.name("Zolo.TimelineHubQGUI").base<TimelineHub>();
  }
};

}  // namespace kvrn
