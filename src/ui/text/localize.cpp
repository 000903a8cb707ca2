#include "ui/text/localize.h"

#include "core/local_data.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"
#include "engine/canvas/image.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"
#include "resources/resource_manager.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/font_route_manager.h"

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
  const auto text = notify<&LuaNotifyHandler::LocalizeText_GetLocalizeDesignData>(
      "LanguageText", language(), LocalizeKey);
  if (label && text) label->setText(UpperFlag ? upperInvariant(*text) : *text);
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

// --- LocalizeFont ---

void LocalizeFont::ApplyFontSetting() {
  if (!_text) {
    _text = object().get<Label>();
    _originFontName = _text && _text->font() ? _text->font()->name() : "";
  }
  route();
}

bool LocalizeFont::canChange() const {
  return _text && !_originFontName.empty() && !language().empty() &&
         FontRouteManager::Instance()->Initialized;
}

void LocalizeFont::route() {
  if (!canChange()) return;
  auto& fonts = *FontRouteManager::Instance();
  auto path = fonts.GetRouteFontPath(_originFontName, language(), _isSpecialConvertType);
  if (!path || path->empty()) path = fonts.GetFontPath(_originFontName);
  if (!path || *path == _currentFontPath) return;
  // The text's own font may be there already.
  const bool showsOwn = _currentFontPath.empty() ||
                        FontRouteManager::GetFontName(_currentFontPath) == _originFontName;
  if (FontRouteManager::GetFontName(*path) == _originFontName && showsOwn) return;
  release();
  _currentFontPath = *path;
  load(*path, ResourceManager::Instance()->LogException());
}

void LocalizeFont::ForceChangeFont(const std::string& fontName) {
  const auto path = FontRouteManager::Instance()->GetFontPath(fontName);
  if (!path || path->empty() || *path == _forceFontPath) return;
  if (!_text) _text = object().get<Label>();
  _originFontName = fontName;
  release();
  _forceFontPath = *path;
  load(*path,
       [](const Failure& failure) { D::LogWarning("ForceChangeFont ex: " + failure.message()); });
  route();
}

void LocalizeFont::load(const std::string& path, const Callback<void(const Failure&)>& onFailure) {
  ResourceManager::Instance()
      ->GetAsset<Font>(path, this)
      ->OnPromiseEvent(
          [text = _text](const Ref<Font>& font) {
            if (text) text->setFont(font);
          },
          onFailure);
}

void LocalizeFont::release() {
  for (std::string* path : {&_forceFontPath, &_currentFontPath}) {
    if (path->empty()) continue;
    ResourceManager::Instance()->DestroyOrCancelAsset(std::exchange(*path, ""), this);
  }
}

// --- LocalizeLayoutText ---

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

void LocalizeFont::describe(Class<LocalizeFont>& c) {
  c.name("Kvrn.UI.LocalizeFont").base<Component>();
  c.field<&LocalizeFont::_isSpecialConvertType>();
  c.method<&LocalizeFont::ApplyFontSetting>();
  c.method<&LocalizeFont::ForceChangeFont>();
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
