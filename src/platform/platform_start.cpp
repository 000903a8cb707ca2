/*
 * Sets up the long-lived scene objects of the platform layer, each a named host with one or more
 * components. startPlatform hands a name and a list of classes to one helper, which makes the host
 * only when no component of the first class is found. A second call therefore adds nothing for
 * hosts whose first component can still be found.
 */
#include "platform/platform_start.h"

#include "engine/scene/scene_object.h"
#include "platform/env_sdk_manager.h"
#include "platform/frame_rate_calculator.h"
#include "platform/local_notifications.h"
#include "platform/location_service_mgr.h"
#include "platform/pages/advertising.h"
#include "platform/pages/web_pane_manager.h"
#include "platform/permissions.h"
#include "platform/plexa_sdk_manager.h"
#include "platform/sdk_m3d_callback_message.h"
#include "platform/vintro_sdk.h"

namespace kvrn {

void startPlatform() {
  auto make = [](const char* name, const std::vector<const ClassInfo*>& components) {
    // The first class decides for the whole list: with a WebPaneManager already in a scene, none
    // of the PlatformServices components is added. The list must not be empty, as front() needs an
    // element.
    if (findComponents(*components.front()).empty()) {
      SceneObject::create(name, nullptr, components)->surviveSceneChanges();
    }
  };
  // The SDK knows it by this name.
  make("PlexaSdkManager", {&classOf<PlexaSdkManager>(), &classOf<SdkM3dCallbackMessage>()});
  make("PermissionProvider", {&classOf<PermissionProvider>()});
  make("FrameRateCaculator", {&classOf<FrameRateCaculator>()});
  make("VintroSdkManager", {&classOf<VintroSdkManager>()});  // the tool knows it by this name
  make("PlatformServices",
       {&classOf<WebPaneManager>(), &classOf<LocalNotificationMgr>(),
        &classOf<LocationServiceMgr>(), &classOf<AdShowManager>(), &classOf<EnvSDKManager>()});
}

}  // namespace kvrn
