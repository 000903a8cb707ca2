// Where the device is.
#pragma once

#include "engine/object/description.h"

namespace engine {

enum class LocationState { Stopped, Initialising, Running, Failed };

// There is no receiver on this machine: a script says what it would find.
struct LocationScript {
  float seconds = 0;  // until it knows
  bool fails = false;
  float latitude = 0, longitude = 0;
};

class Location {
 public:
  static void describe(Class<Location>& c);

  static inline bool enabledByUser = true;

  // With the accuracy wanted, in metres. Goes on until it is stopped.
  static void start(float accuracy);
  static void stop();
  static inline LocationState state = LocationState::Stopped;

  // The last reading, also after the end; 0 without one.
  static inline float latitude = 0;
  static inline float longitude = 0;
  static inline double timeStamp = 0;  // seconds since 1970

  static inline LocationScript script;
};

}  // namespace engine
