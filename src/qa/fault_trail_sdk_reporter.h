// Reports errors of the log and of the scripts to the service that gathers them, with what the
// client knows of the device and the player.
#pragma once

#include "engine/base/log.h"
#include "engine/scene/component.h"

namespace engine {
class ErrorReporter;
struct ErrorEvent;
struct ErrorException;
}  // namespace engine

namespace kvrn {

using namespace engine;

// The launch scene brings it along, beside the engine's ErrorReporter.
class FaultTrailSdkReporter final : public Component {
 public:
  static void describe(Class<FaultTrailSdkReporter>& c);

  static FaultTrailSdkReporter* Instance();

  void ReportLuaError(const std::string& stackTrace);

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;

 private:
  void report(const LogLine& line);

  static inline Ref<FaultTrailSdkReporter> _instance;

  Ref<ErrorReporter> _faultTrailSdk;
  uint64_t listener_ = 0;
  double lastTime_ = -1;  // of the last error that counted, in real seconds
};

}  // namespace kvrn
