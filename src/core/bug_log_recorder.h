// Hands notes about drawn objects to the scripts, which look for faults with them.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class BugLogRecorder {
 public:
  static void describe(Class<BugLogRecorder>& c);

  // Scripts turn it on.
  static inline bool RecordRenderObjLog = false;
  static inline bool EnableWriteLog = false;

  static void LogDebugInfo(int32_t infoType, const std::string& info);
  static void WriteLog(const std::string&, const std::string&) {}
};

}  // namespace kvrn
