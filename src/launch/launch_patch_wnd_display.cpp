#include "core/app_global_define.h"
#include "core/event_manager.h"
#include "core/local_data.h"
#include "core/logger.h"
#include "engine/base/text.h"
#include "engine/canvas/label.h"
#include "engine/object/described_json.h"
#include "engine/scene/scene_object.h"
#include "launch/launch_controls.h"
#include "launch/launch_patch_wnd.h"
#include "launch/launch_texts.h"
#include "launch/patch/patch_mgr.h"

namespace kvrn {

namespace {

constexpr float kShareOfBar = 0.25f;  // of each module

}  // namespace

void CLaunchPatchWnd::SetProgress(EnumLaunchModule module, float progress) {
  static const std::map<EnumLaunchModule, EnumEventType> refrectDic{
      {EnumLaunchModule::ExtractABB, EnumEventType::OnExtractABBProcess},
      {EnumLaunchModule::CopyResource, EnumEventType::OnCopyResourceProcess},
      {EnumLaunchModule::PatchStartUp, EnumEventType::OnPatchStartUpProcess},
      {EnumLaunchModule::LaunchGame, EnumEventType::OnLaunchGameProcess},
  };
  if (AppGlobalDefine::APP_OVERSEA_VER()) {
    EventManager::Broadcast(refrectDic.at(module), progress);
    return;
  }
  m_CurProgressDic[module] = progress;
  SetProgress(m_CurProgress());
}

void CLaunchPatchWnd::SetProgress(float progress) {
  if (m_ProgressBar) m_ProgressBar->SetProgress(progress);
}

float CLaunchPatchWnd::m_CurProgress() {
  float sum = 0;
  for (auto& [module, progress] : m_CurProgressDic) sum += progress * kShareOfBar;
  return sum;
}

void CLaunchPatchWnd::SetPatchMessage(const std::string& text) {
  if (AppGlobalDefine::APP_OVERSEA_VER()) {
    EventManager::Broadcast(EnumEventType::OnLoadingTextChange, text);
    return;
  }
  if (!m_PatchMessageText) return;
  m_PatchMessageText->object().setActive(!text.empty());
  if (!text.empty()) m_PatchMessageText->setText(text);
}

void CLaunchPatchWnd::ShowMessageBox(const std::string& msg, const Action& okAction,
                                     const Action& cancelAction, const std::string& titleKey,
                                     TextAnchor alignment, const std::string& okKey,
                                     const std::string& cancelKey) {
  if (!okAction && !cancelAction) {
    D::LogError("!!! ShowMessageBox both action null, skip");
    return;
  }
  if (m_MessageBox) {
    m_MessageBox->ShowMessage(titleKey, msg, okKey, cancelKey, okAction, cancelAction, alignment);
  }
}

void CLaunchPatchWnd::CloseMessageBox() {
  if (m_MessageBox) m_MessageBox->Close();
}

Routine CLaunchPatchWnd::ActiveMessageBoxCoroutine() {
  if (m_MessageBox) m_MessageBox->object().setActive(true);
  co_await nextFrame();
  CloseMessageBox();
}

// --- Texts ---

static Routine loadLanguagesData(Ref<CLaunchPatchWnd> self, CLaunchPatchWnd::Action action) {
  self->m_LanguageDirtionary.clear();
  D::guarded([&] {
    self->m_LanguageDirtionary =
        fromJson<decltype(self->m_LanguageDirtionary)>(parseJson(kLaunchTexts));
    PatchMgr::Inst()->SetLanguageDictionary(self->m_LanguageDirtionary);
  });
  action();
  co_await nextFrame();
}

Routine CLaunchPatchWnd::LoadLanguagesData(const Action& action) {
  return loadLanguagesData(this, action);
}

std::string CLaunchPatchWnd::GetLanguage_String(const std::string& language,
                                                const std::string& key) {
  return PatchMgr::Inst()->GetLanguage_String(language, key);
}

std::string CLaunchPatchWnd::text(const std::string& key) {
  return GetLanguage_String(m_LocalData ? m_LocalData->m_Language : "", key);
}

std::string CLaunchPatchWnd::downloadText(const std::string& language, double done, double total) {
  constexpr double kMegabyte = 1 << 20;
  const bool isLarge = total >= kMegabyte;
  const double unit = isLarge ? kMegabyte : 1024;
  std::string text = PatchMgr::Inst()->GetLanguage_String(
      language, isLarge ? "LAUNCH_PATCH_DOWNLOADING_MB" : "LAUNCH_PATCH_DOWNLOADING_KB");
  text = replaceAll(text, "{0}", formatText("{0:0.0}", {done / unit}));
  return replaceAll(text, "{1}", formatText("{0:0.0}", {total / unit}));
}

void CLaunchPatchWnd::describeDisplay(Class<CLaunchPatchWnd>& c) {
  using W = CLaunchPatchWnd;
  static Enumeration names(
      "EnumLaunchModule",
      constants<W::EnumLaunchModule::ExtractABB, W::EnumLaunchModule::CopyResource,
                W::EnumLaunchModule::PatchStartUp, W::EnumLaunchModule::LaunchGame>);
  c.method<static_cast<void (W::*)(W::EnumLaunchModule, float)>(&W::SetProgress)>("SetProgress");
  c.method<static_cast<void (W::*)(float)>(&W::SetProgress)>("SetProgress");
  c.property<&W::m_CurProgress>();
  c.methods<&W::SetPatchMessage, &W::ShowMessageBox, &W::CloseMessageBox,
            &W::ActiveMessageBoxCoroutine, &W::LoadLanguagesData, &W::GetLanguage_String>();
}

}  // namespace kvrn
