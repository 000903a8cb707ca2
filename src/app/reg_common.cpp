/*
 * Gives the scripts access to local scenes, effects of the main camera, the state of the network
 * and the clipboard. The methods are static, keep nothing themselves and pass each call on to
 * classes such as CoreScene and CAppClient. RegFunctions puts one function straight into the
 * globals, while the other operations are listed in the two describe methods.
 */
#include "app/reg_common.h"

#include "app/app_client.h"
#include "app/core_scene.h"
#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "engine/device/device.h"
#include "engine/render/supplied_effects.h"
#include "fx/scene/main_camera.h"
#include "net/rpc.h"

namespace kvrn {

void RegCommon::RegFunctions(ScriptEnv& env) {
  env.setGlobal("rpc_create_pack_cclosure", env.closure(&CRPC::l_create_pack_cclosure).callable());
}

int32_t RegCommon::CopyStringToClipboard(const std::optional<std::string>& text) {
  // A missing text is logged and leaves the clipboard alone; an empty one still counts as a text.
  // The result is 0 either way, so it says nothing about success.
  if (text)
    Device::setClipboard(*text);
  else
    D::LogError("CopyStringToClipboard error1!!!!!!!!!!");
  return 0;
}

void RegCommon::describe(Class<RegCommon>& c) {
  c.name("RegCommon");
  c.method<&RegCommon::CopyStringToClipboard>();
}

void RegCoreClient::LoadLocalScene(int32_t scene_id, const std::string& scene_name,
                                   int32_t scene_type) {
  CoreScene::CreateLocalScene(scene_id, scene_name, scene_type, true);
}

void RegCoreClient::Motor_DestroyLocalScene() { CoreScene::DestroyLocalScene(); }

void RegCoreClient::Motor_SetPostProcessState(int32_t ppType, bool bEnable) {
  SceneObject* camera = CMainCamera::CamGo();
  // Without a camera, or without the effect on it, nothing happens. The same goes for other values
  // of ppType.
  if (!camera) return;
  if (ppType == 2) {
    if (auto* bloom = camera->get<BloomEffect>()) bloom->setEnabled(bEnable);
  } else if (ppType == 4) {
    // Switching on leaves a tenth of the saturation; switching off sets 1, whatever it was before.
    if (auto* colors = camera->get<ColorCorrection>()) colors->saturation = bEnable ? 0.1f : 1;
  }
}

void RegCoreClient::AppSetLastReachability() { CAppClient::SetLastReachability(); }
int32_t RegCoreClient::GetLastNetworkState() { return CAppClient::GetLastNetworkState(); }
int32_t RegCoreClient::GetNetworkState() { return CAppClient::GetNetworkState(); }
std::string RegCoreClient::Motor_GetLocalIp_lua() { return Extensions::GetLocalIp(); }

// AppNetworkNotReachable answers false whatever the network does; the queries for the network
// state ask CAppClient.
void RegCoreClient::describe(Class<RegCoreClient>& c) {
  c.name("RegCoreClient");
  c.methods<&RegCoreClient::LoadLocalScene, &RegCoreClient::Motor_DestroyLocalScene,
            &RegCoreClient::Motor_SetPostProcessState, &RegCoreClient::AppSetLastReachability,
            &RegCoreClient::AppNetworkNotReachable, &RegCoreClient::GetLastNetworkState,
            &RegCoreClient::GetNetworkState, &RegCoreClient::Motor_GetLocalIp_lua>();
}

}  // namespace kvrn
