#include "ui/text/localize.h"

#include "core/local_data.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"
#include "engine/canvas/image.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

std::string language() {
  const Ref<LocalData> data = PatchMgr::Inst()->GetLocalData();
  return data ? data->m_Language : "";
}

// The first answer of a function of the scripts; none without it.
Value ask(const char* function, const std::vector<Value>& arguments) {
  if (!LuaHostManager::m_LuaEnv) return {};
  const auto answers =
      ScriptFunction(LuaHostManager::m_LuaEnv->global(function).callable())(arguments);
  return answers.empty() ? Value() : answers[0];
}

TextAnchor mirrored(TextAnchor anchor) {
  const int place = static_cast<int>(anchor);
  return place % 3 == 0 ? static_cast<TextAnchor>(place + 2) : anchor;  // left becomes right
}

}  // namespace

void LocalizeText::ApplayLanguageSetting() {
  const Ref<Label> label = object().get<Label>();
  if (!label || LocalizeKey.empty()) return;
  LocalizeKey = trim(LocalizeKey);
  const std::string text = notify<&LuaNotifyHandler::LocalizeText_GetLocalizeDesignData>(
      "LanguageText", language(), LocalizeKey);
  if (label && !text.empty()) label->setText(UpperFlag ? upperInvariant(text) : text);
}

void LocalizeImage::ApplayLanguageSetting() {
  auto* image = object().get<Image>();
  auto* rawImage = object().get<RawImage>();
  const std::string current = language();
  if ((!image && !rawImage) || LocalizeKey.empty() || current == m_LastLanguage) return;
  const Value name = ask("g_GetLocalizeDesignData", {"LanguageImage", current, LocalizeKey});
  if (name.isNone()) return;
  m_LastLanguage = current;
  const Value owner = ask("g_GetWndOwnerIdFunc", {WndName});
  if (image && IsBindSprite) {
    UIManager::Motor_QGUIImageLoadSpriteNew(image, name.text(), owner, nullptr);
  } else if (image) {
    UIManager::Motor_QGUIImageLoadUIMaterial(image, name.text(), owner);
  } else {
    UIManager::Motor_QGUIRawImageLoadUIMaterial(rawImage, name.text(), owner);
  }
}

void LocalizeLayoutText::ApplayLanguageSetting() {
  auto* text = object().get<Label>();
  if (!text || !isActive()) return;  // before, it doesn't know the layout yet
  static const Pattern arabic("[\\u0600-\\u06ff\\u0750-\\u077f\\ufb50-\\ufc3f\\ufe70-\\ufefc]");
  const bool fixes =
      mForceRTLFix || (AutoRTLFix && language() == "AR" && arabic.matches(text->text()));
  text->setAlignment(fixes && mEnableAnchorFix ? mirrored(mTextAnchor) : mTextAnchor);
}

void LocalizeLayoutText::onCreated() {
  auto* text = object().get<Label>();
  if (!text) return;
  mLineSpacing = std::abs(text->lineSpacing());
  mTextAnchor = text->alignment();
}

void LocalizeText::describe(Class<LocalizeText>& c) {
  c.name("Kvrn.UI.LocalizeText").base<Component>();
  c.field<&LocalizeText::LocalizeKey>();
  c.field<&LocalizeText::UpperFlag>();
  c.method<&LocalizeText::ApplayLanguageSetting>();
}

void LocalizeImage::describe(Class<LocalizeImage>& c) {
  c.name("Kvrn.UI.LocalizeImage").base<Component>();
  c.field<&LocalizeImage::LocalizeKey>();
  c.field<&LocalizeImage::IsBindSprite>();
  c.field<&LocalizeImage::WndName>();
  c.method<&LocalizeImage::ApplayLanguageSetting>();
}

void LocalizeLayoutText::describe(Class<LocalizeLayoutText>& c) {
  c.name("Kvrn.UI.LocalizeLayoutText").base<Component>();
  c.method<&LocalizeLayoutText::SetLineSpacing>();
  c.method<&LocalizeLayoutText::SetAlignment>();
  c.method<&LocalizeLayoutText::SetEnableAnchorFix>();
  c.method<&LocalizeLayoutText::SetForceFix>();
  c.method<&LocalizeLayoutText::SetAutoRTLFix>();
  c.method<&LocalizeLayoutText::ApplayLanguageSetting>();
}

}  // namespace kvrn
