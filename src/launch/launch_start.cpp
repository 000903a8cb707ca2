#include "launch/launch_start.h"

#include "app/launcher.h"
#include "core/client_version.h"
#include "core/time/coroutine_starter.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/content/bundle.h"
#include "engine/device/device.h"
#include "engine/scene/scene.h"
#include "platform/platform_start.h"

namespace kvrn {

void startLaunch(const std::string& version) {
  Device::applicationVersion = version;
  if (version.empty()) {
    CClientVersion::g_VersionInfo = CClientVersion::kDevelopmentBuild;
    makeFolder(folders.persistentData + "/LOG_ENABLE");
  }
  if (!Bundle::builtIn()) throw std::runtime_error("the content has no launch scene");
  startPlatform();
  // Runs the routines of everybody without a component of his own.
  SceneObject::create("CoroutineStarter")->add<CoroutineStarter>();
  Scene::load("Launch", true);
}

bool isLaunched() {
  const Launcher& launcher = Launcher::Inst();
  return launcher.Status == EnumLauncherStatus::Done &&
         launcher.Result == EnumLauncherResult::Succeeded;
}

}  // namespace kvrn
