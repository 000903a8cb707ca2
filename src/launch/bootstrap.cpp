/*
 * Passes questions about the engine's library on to EngineLoader, and restarts the application
 * through Android's Java classes. For the restart it leaves a start with the system's alarm
 * service and then ends its own process.
 */
#include "launch/bootstrap.h"

#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "engine/device/device.h"
#include "engine/device/engine_loader.h"
#include "engine/device/java.h"

namespace kvrn {

std::string Bootstrap::get_arch_abi() { return EngineLoader::archAbi(); }

std::string Bootstrap::use_data_dir(const std::string& codeFolder, const std::string& dataFolder) {
  return EngineLoader::useDataDir(codeFolder, dataFolder);
}

void Bootstrap::reboot_app() {
  constexpr int32_t kNewTask = 0x14008000;       // and nothing of the old one stays
  constexpr int32_t kUpdateCurrent = 0x8000000;  // of the pending start
  constexpr int32_t kWallClock = 1;              // the kind of alarm that wakes the device, too
  const JavaObject activity = currentActivity();
  const JavaObject intent =
      activity.call<JavaObject>("getPackageManager")
          .call<JavaObject>("getLaunchIntentForPackage", {Device::applicationIdentifier});
  intent.call<JavaObject>("setFlags", {kNewTask});
  // The system holds a PendingIntent, so it can still be fired once this process is gone.
  const JavaObject start =
      JavaClass("android.app.PendingIntent")
          .callStatic<JavaObject>("getActivity", {activity, 0, intent, kUpdateCurrent});
  // The alarm takes a point in time, not a delay: at 5000 it is set for 6000.
  const auto time = static_cast<int64_t>(Utilities::GetClientUTCTimeMillisecond()) + 1000;
  activity.call<JavaObject>("getSystemService", {"alarm"}).call("set", {kWallClock, time, start});
  D::LogError("alarm_manager set time " + std::to_string(time));

  // The alarm has to be set before this point, as nothing here runs after killProcess.
  activity.call("finish");
  const JavaClass process("android.os.Process");
  process.callStatic("killProcess", {process.callStatic<int32_t>("myPid")});
}

void Bootstrap::describe(Class<Bootstrap>& c) {
  c.name("Bootstrap");
  c.methods<&Bootstrap::get_arch_abi, &Bootstrap::use_data_dir, &Bootstrap::reboot_app>();
}

}  // namespace kvrn
