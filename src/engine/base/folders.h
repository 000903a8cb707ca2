// The folders that the device gives to the application.
#pragma once

#include <string>

namespace engine {

// Full paths without a final "/". The start of the program fills them in, before other threads run;
// tests point them at folders of their own.
struct Folders {
  std::string persistentData;   // kept between starts; "" when the device gave none
  std::string temporaryCache;   // the system may empty it at any time
  std::string streamingAssets;  // what was shipped with the application, only to be read
};

inline Folders folders;

}  // namespace engine
