// The player's language, texts, and the time of the game.
#include "app/game_main.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/records.h"
#include "engine/animation/animation_track.h"
#include "engine/animation/clip.h"
#include "engine/animation/director.h"
#include "engine/base/hash.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"
#include "engine/canvas/label.h"
#include "engine/device/device.h"
#include "engine/scene/spawn_pool.h"
#include "engine/widgets/loop_list.h"
#include "launch/launch_info_mgr.h"
#include "launch/patch/patch_mgr.h"
#include "net/http/http_helper.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/localize.h"
#include "ui/text/right_to_left.h"

namespace kvrn {

// --- Language ---

static void ApplyLanguageChange() {
  // The letter shapes are switched first, so the parts refreshed below already meet the new ones.
  useLetterShapesOfLanguage();
  UIManager::_DoApplyLanguageChange(nullptr);
  // Rows that wait for their next use.
  if (SpawnPool* rows = LoopList::pool()) UIManager::_DoApplyLanguageChange(&rows->transform());
}

// Refreshes the localized parts of what lies below transform, where null stands for the common
// root of the UI. The transform itself is left out, so parts that sit directly on the passed
// object keep their state. Without a UIManager instance or a root, nothing happens.
void UIManager::_DoApplyLanguageChange(Transform* transform) {
  // A fix that is set for a method takes over the whole call, and nothing below this line runs.
  if (auto& fix = hotfix<&UIManager::_DoApplyLanguageChange>) return fix(transform);
  if (!transform) transform = instance ? instance->CommonUIRoot.get() : nullptr;
  if (!transform) return;
  // The scripts are asked for the texts, and may end what shows them.
  std::vector<Ref<SceneObject>> objects;
  // Inactive objects are included, since a closed window would otherwise still show the old
  // language when it opens.
  for (auto* below : transform->object().getAllBelow<Transform>(Search::InactiveToo)) {
    if (below != transform) objects.emplace_back(&below->object());
  }
  // The parts are looked up anew for each object and each method, and the object is tested again
  // every time, because an earlier refresh may have ended it.
  for (auto& object : objects) {
    auto apply = [&]<class T>(void (T::*method)()) {
      T* part = object ? object->get<T>() : nullptr;
      if (part) (part->*method)();
    };
    apply(&LocalizeText::ApplayLanguageSetting);
    apply(&LocalizeImage::ApplayLanguageSetting);
    apply(&LocalizeFont::ApplyFontSetting);
    apply(&LocalizeLayoutText::ApplayLanguageSetting);
  }
}

// Changes how one label is fixed up and refreshes it. A label without a LocalizeLayoutText beside
// it is logged and left as it was.
void UIManager::SetLocalLocalizeLayoutTextFix(const Ref<Label>& text, bool forceFix,
                                              bool autoRTLFix) {
  if (auto& fix = hotfix<&UIManager::SetLocalLocalizeLayoutTextFix>) {
    return fix(text, forceFix, autoRTLFix);
  }
  auto* layout = text->object().get<LocalizeLayoutText>();
  if (!layout) {
    return D::LogError("!!! SetLocalLocalizeLayoutTextForceFix has no LocalizeLayoutText");
  }
  // Both flags have to be set before the refresh, which would otherwise run with the old ones.
  layout->SetForceFix(forceFix);
  layout->SetAutoRTLFix(autoRTLFix);
  layout->ApplayLanguageSetting();
}

std::string UIManager::GetSystemLanguage_FullLanguage() {
  if (auto& fix = hotfix<&UIManager::GetSystemLanguage_FullLanguage>) return fix();
  // Those that the rest of the client takes for English.
  static constexpr std::pair<Language, const char*> further[] = {
      {Language::Dutch, "NL"},     {Language::Indonesian, "ID"}, {Language::Polish, "PL"},
      {Language::Spanish, "ES"},   {Language::Thai, "TH"},       {Language::Turkish, "TR"},
      {Language::Ukrainian, "UK"}, {Language::Vietnamese, "VI"}};
  // These codes are looked up before languageCode is asked, so that its answer cannot replace
  // them. Dutch gives "NL" here and never reaches the call below.
  for (auto& [language, code] : further) {
    if (language == Device::language) return code;
  }
  const char* code = languageCode(Device::language);
  // A language without a code falls back to "EN"; a std::string must not be built from null.
  return code ? code : "EN";
}

// --- Texts ---

std::string UIManager::ConvertUTF8CodetoString(const std::string& utf8code) {
  if (auto& fix = hotfix<&UIManager::ConvertUTF8CodetoString>) return fix(utf8code);
  static const Pattern code("u([a-f0-9]{4})");
  // The work is done in UTF-16 so that a character written as two codes comes out whole:
  // "ud83dude00" becomes two neighbouring units, which utf8 then joins into one character.
  std::u16string text = utf16(utf8code);
  code.replace(text, [](const PatternMatch& match) {
    // The pattern lets through exactly four hex digits, so stoi cannot fail and the value, at most
    // 65535, fits one unit. "u0041" turns into "A"; a backslash before the "u" is not part of the
    // match and stays.
    return std::u16string(1, static_cast<char16_t>(std::stoi(utf8(match.text(1)), nullptr, 16)));
  });
  return utf8(text);
}

// Counts UTF-16 units, the same ones that SetStr4TextByIdx takes as idx. A character outside the
// basic plane counts as two.
int32_t UIManager::GetTextContentLength(const std::string& txt) {
  if (auto& fix = hotfix<&UIManager::GetTextContentLength>) return fix(txt);
  return static_cast<int32_t>(length16(txt));
}

void UIManager::SetStr4TextByIdx(const Ref<Label>& txt, int32_t idx, const std::string& content) {
  if (auto& fix = hotfix<&UIManager::SetStr4TextByIdx>) return fix(txt, idx, content);
  // For "abc" the indices 0 to 2 append a unit; with others the label stays unchanged.
  if (idx < 0 || static_cast<size_t>(idx) >= length16(content)) return;
  // Both halves of a character may come one after the other.
  txt->setText(utf8(utf16(txt->text()) + utf16(content)[idx]));
}

// Walks from the object up to its root and puts each name in front, so the path ends in a slash,
// as in "Root/Panel/Button/". Null gives an empty path.
std::string UIManager::GetGameObjectFullPath(SceneObject* go) {
  if (auto& fix = hotfix<&UIManager::GetGameObjectFullPath>) return fix(go);
  std::string path;
  for (Transform* place = go ? &go->transform() : nullptr; place; place = place->parent()) {
    path = place->name() + "/" + path;
  }
  return path;
}

static std::string GetRandomStr() { return newGuid(); }

// --- Time ---

void UIManager::SetTimeScale(float scale) {
  if (auto& fix = hotfix<&UIManager::SetTimeScale>) return fix(scale);
  // The stored value is the clamped one, so after a call with 25 GetTimeScale returns 10, and
  // after -1 it returns 0.
  s_TimeScale = std::clamp(scale, 0.f, 10.f);
}

float UIManager::GetTimeScale() {
  if (auto& fix = hotfix<&UIManager::GetTimeScale>) return fix();
  return s_TimeScale;
}

// Moves the director to initialTime, then changes the speed of each matching clip on each matching
// track; the search does not stop at the first hit.
void UIManager::Motor_ModifyTimeLineTimeScale(SceneObject* obj, const std::string& trackName,
                                              const std::string& clipName, float initialTime,
                                              float timeScale) {
  if (auto& fix = hotfix<&UIManager::Motor_ModifyTimeLineTimeScale>) {
    return fix(obj, trackName, clipName, initialTime, timeScale);
  }
  if (!obj) return D::Log("Motor_ModifyTimeLineTimeScale failed, obj is nil");
  auto* director = obj->get<Director>();
  if (!director) return D::Log("Motor_ModifyTimeLineTimeScale failed, director is nil");
  director->initialTime = initialTime;
  director->setTime(initialTime);
  // The time has been set by now, so a director without a timeline still gets that part.
  if (!director->timeline()) return;
  for (Track* track : director->timeline()->tracks) {
    if (!cast<AnimationTrack>(track) || track->name() != trackName) continue;
    for (TimelineClip& clip : track->clips) {
      // The name compared is that of the animation clip inside the asset, not that of the
      // timeline's own entry.
      auto* asset = cast<AnimationClipAsset>(clip.asset.get());
      if (asset && asset->clip && asset->clip->name() == clipName) clip.timeScale = timeScale;
    }
  }
}

// --- Notices ---

void UIManager::LoadBulletinInfo(int32_t eType, const Ref<LoadCompletedHandler>& handler,
                                 const std::string& urlName) {
  if (auto& fix = hotfix<&UIManager::LoadBulletinInfo>) return fix(eType, handler, urlName);
  // With nobody to tell about the result, nothing is loaded.
  if (!handler || !handler->OnLoadCompleted) return;
  constexpr int32_t stopNotice = 2;
  // Only the stop notice can come from the launch info, and only with the flag set; urlName plays
  // no part then.
  if (eType == stopNotice && PatchMgr::Inst()->HasStartupBoostFlag()) {
    return CLaunchInfoMgr::Instance()->LoadStopNotice(handler);
  }
  // Runs as a routine of GameMain, so this method does not wait for it to end.
  startRoutine(*GameMain::Inst, HTTPHelper::LoadBulletinInfo(eType, handler, urlName));
}

// Registers the functions under their own names. The defaults let a caller leave out the last
// argument: _DoApplyLanguageChange then covers the common root, and LoadBulletinInfo gets an empty
// urlName.
void UIManager::describeTexts(Class<UIManager>& c) {
  c.method<&ApplyLanguageChange>();
  c.method<&UIManager::_DoApplyLanguageChange>().defaults({nullptr});
  c.methods<&UIManager::SetLocalLocalizeLayoutTextFix, &UIManager::GetSystemLanguage_FullLanguage,
            &UIManager::ConvertUTF8CodetoString, &UIManager::GetTextContentLength,
            &UIManager::SetStr4TextByIdx, &UIManager::GetGameObjectFullPath, &GetRandomStr,
            &UIManager::SetTimeScale, &UIManager::GetTimeScale,
            &UIManager::Motor_ModifyTimeLineTimeScale>();
  c.method<&UIManager::LoadBulletinInfo>().defaults({""});
}

}  // namespace kvrn
