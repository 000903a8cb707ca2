// Keeps the log in a file for each day, from where it can be sent to the developers.
#pragma once

#include <mutex>

#include "engine/base/log.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// Writes every line that it hears, of whatever thread, while it is enabled. The launch scene brings
// it along.
class LogHandler final : public Component {
 public:
  static void describe(Class<LogHandler>& c);

  static inline const std::string logFileDir = "/Log";  // of the persistent data folder
  // When the folder holds so many bytes at the start, the older half of its texts goes.
  static constexpr int32_t DIR_SIZE_LIMITED = 50 << 20;

  // Where a run that begins today writes.
  static std::string fileOfToday();
  // It stays the same after midnight. "" when there is no folder to write to.
  const std::string& logFilePath() const { return logFilePath_; }

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;

 private:
  void write(const LogLine& line);

  std::string logFilePath_;
  std::mutex mutex_;
  bool hasFailed_ = false;
  uint64_t listener_ = 0;
};

}  // namespace kvrn
