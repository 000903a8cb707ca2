/*
 * Picks the material for a loading window's background and lifts the UI camera while the component
 * is enabled. Enabling it asks the warm manager for the chosen material, and the answer comes back
 * through UpdateBg, which falls back to the default one. IsUseSpecialBg records the outcome and
 * the scripts are told of it.
 */
#include "app/loading/loading_special_bg.h"

#include <filesystem>

#include "app/loading/loading_mgr.h"
#include "app/loading/loading_special_warm_manager.h"
#include "core/app_global_define.h"
#include "core/script/lua_notify_handler.h"
#include "engine/base/settings.h"
#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "fx/scene/main_camera.h"

namespace kvrn {

// The top contest's background takes precedence over the stored choice. Of that choice just the
// bare file name counts: "a/night.png" leads to "night.mat" in the material folder.
std::string CLoadingSpecailBg::GetSpecialBgPath() {
  if (CLoadingMgr::IsLoadingTopContestInGameScene()) {
    return CLoadingMgr::GetLoadingTopContestInGameSceneBg().value_or("");
  }
  const std::string chosen = settings().getText(kLoadingLocalKey);
  if (chosen.empty()) return "";
  return "Assets/Res/UI/Texture/Zolo/LoadingBg/Material/" +
         std::filesystem::path(chosen).stem().string() + ".mat";
}

void CLoadingSpecailBg::OnUseSpecialBg(bool special) {
  IsUseSpecialBg = special;
  notifyGuarded<&LuaNotifyHandler::SpecialBgChange>();
}

// Without a manager or a material, the picture and the flag stay as they were.
void CLoadingSpecailBg::UpdateBg(bool loaded) {
  if (!mBgImage) return OnUseSpecialBg(false);
  auto* manager = CLoadingSpecialWarmManager::Instance();
  if (!manager) return;
  Material* special = loaded ? manager->GetSpecialBgMat() : nullptr;
  Material* shown = special ? special : manager->GetDefaultBgMat();
  if (!shown) return;
  mBgImage->setMaterial(shown);
  OnUseSpecialBg(special != nullptr);
}

void CLoadingSpecailBg::onCreated() {
  if (!mBgImage) mBgImage = object().get<Image>();
}

void CLoadingSpecailBg::onEnabled() {
  if (!AppGlobalDefine::APP_OVERSEA_VER()) return;
  Ref<CLoadingSpecailBg> self = this;
  if (auto* manager = CLoadingSpecialWarmManager::Instance()) {
    manager->WarmLoading(
        [self](bool loaded) {
          // The material may come after the component has gone, hence the test.
          if (self) self->UpdateBg(loaded);
        },
        true);
  }
}

// Tries in each frame until there is a camera, then sets its depth once.
void CLoadingSpecailBg::onUpdate() {
  Camera* camera = UIMainCamera::Main();
  if (isDoneDepth || !camera) return;
  camera->depth = static_cast<float>(HIGH_DEPTH);
  isDoneDepth = true;
}

// Clearing the flag lets the next showing raise the depth again.
void CLoadingSpecailBg::onDisabled() {
  Camera* camera = UIMainCamera::Main();
  if (!camera) return;
  camera->depth = static_cast<float>(UI_DEPTH);
  isDoneDepth = false;
}

void CLoadingSpecailBg::describe(Class<CLoadingSpecailBg>& c) {
  c.name("CLoadingSpecailBg").base<Component>();
  c.fields<&CLoadingSpecailBg::kLoadingLocalKey, &CLoadingSpecailBg::IsUseSpecialBg,
           &CLoadingSpecailBg::mBgImage, &CLoadingSpecailBg::HIGH_DEPTH,
           &CLoadingSpecailBg::UI_DEPTH>();
  c.field<&CLoadingSpecailBg::isDoneDepth>().stored(false);
  c.methods<&CLoadingSpecailBg::GetSpecialBgPath, &CLoadingSpecailBg::OnUseSpecialBg,
            &CLoadingSpecailBg::UpdateBg>();
}

}  // namespace kvrn
