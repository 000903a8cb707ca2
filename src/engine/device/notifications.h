// Reminders that the device shows while the application is not in front.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/device/java.h"
#include "engine/object/description.h"

namespace engine {

// Java schedules and shows them; this side keeps the list.
class Notifications {
 public:
  static void describe(Class<Notifications>& c);

  // The 27 values of Java's "SetNotification"; the first is the id.
  static void schedule(const JavaArguments& values);
  static void cancel(int id);
  static void cancelAll();
  static const std::vector<int32_t>& scheduled();

  // What the notification that opened the application carries.
  static inline std::optional<std::string> openedWith;
};

}  // namespace engine
