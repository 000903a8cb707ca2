// Keeps the log of players' devices silent.
#pragma once

#include "core/singleton.h"

namespace kvrn {

using namespace engine;

// From its first use to the end of the process, every line passes it first. In packages that report
// their use to the servers it drops them all, unless the device has a folder "LOG_ENABLE".
class MessageLogHandler final : public Object, public Singleton<MessageLogHandler> {
 public:
  static void describe(Class<MessageLogHandler>& c);
  MessageLogHandler();

  void Init() { showReleaseLog = true; }
  static bool IsEVTQ();

  static inline bool showReleaseLog = false;  // lets information through
  static inline std::string TAG_LOG_ENABLE_DIR;
  static inline bool LogTagEnabled = false;  // that folder was there at the start

 private:
  class Filter;
};

}  // namespace kvrn
