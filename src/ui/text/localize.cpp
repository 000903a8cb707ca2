/*
 * Sets texts, pictures and fonts by the player's language. Texts and pictures are asked of the
 * scripts by table, language and key, when the component starts or the setting is applied again.
 * For fonts, FontRouteManager turns the name of the text's own font into a path; the resource
 * manager loads it, the label gets it on arrival, and the component holds it until another takes
 * its place or the component ends.
 */
#include "ui/text/localize.h"

#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/text.h"
#include "engine/canvas/image.h"
#include "engine/scene/renewal.h"
#include "engine/scene/scene_object.h"
#include "resources/resource_manager.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/font_route_manager.h"
#include "ui/text/right_to_left.h"

namespace kvrn {

void useLetterShapesOfLanguage() {
  static const std::map<std::string, std::string> regions = {
      {"JP", "JP"}, {"KO", "KR"}, {"ZH_T", "TC"}};
  const auto found = regions.find(currentLanguage());
  // Languages outside the table get the "SC" shapes.
  Font::setRegion(found == regions.end() ? "SC" : found->second);
}

void LocalizeText::ApplayLanguageSetting() {
  const Ref<Label> label = object().get<Label>();
  if (!label || LocalizeKey.empty()) return;
  // The trimmed key is written back, so GetLocalizeKey returns it without the blanks from then on.
  LocalizeKey = trim(LocalizeKey);
  const auto text = notify<&LuaNotifyHandler::LocalizeText_GetLocalizeDesignData>(
      SubTable_Name, currentLanguage(), LocalizeKey);
  // The label is asked for again because the script may have destroyed it meanwhile. Without an
  // answer the text stays as it is.
  if (label && text) label->setText(UpperFlag ? upperInvariant(*text) : *text);
}

void LocalizeImage::ApplayLanguageSetting() {
  const Ref<Image> image = object().get<Image>();
  const Ref<RawImage> rawImage = object().get<RawImage>();
  const std::string language = currentLanguage();
  if ((!image && !rawImage) || LocalizeKey.empty() || language == m_LastLanguage) return;
  // Each of the two script calls may end this component, so the reference is checked after both
  // before a member is read.
  const Ref<LocalizeImage> self = this;
  const Value name =
      LuaHostManager::Ask("g_GetLocalizeDesignData", {SubTable_Name, language, LocalizeKey});
  if (name.isNone() || !self) return;
  const Value owner = LuaHostManager::Ask("g_GetWndOwnerIdFunc", {WndName});
  if (!self) return;
  if (owner.isNone()) return D::LogError("LocalizeImage: nobody owns the pictures of " + WndName);
  if (image && IsBindSprite) {
    UIManager::Motor_QGUIImageLoadSpriteNew(image, name.text(), owner, nullptr);
  } else if (image) {
    UIManager::Motor_QGUIImageLoadUIMaterial(image, name.text(), owner);
  } else if (rawImage) {
    UIManager::Motor_QGUIRawImageLoadUIMaterial(rawImage, name.text(), owner);
  }
  // Noted only after a name and an owner were found; when either is missing, the next call in the
  // same language tries again.
  m_LastLanguage = language;
}

// --- LocalizeFont ---

LocalizeFont::LocalizeFont() {
  if (auto& fix = constructorHotfix<LocalizeFont>) fix(this);
}

void LocalizeFont::onCreated() {
  isCreated_ = true;
  ApplyFontSetting();
}

const ListenerId LocalizeFont::renewing_ = onRenewed<LocalizeFont>([](LocalizeFont& self) {
  // The text has its own font again. The other one is held until it has been taken anew.
  const std::string held = std::exchange(self._currentFontPath, "");
  // Forgetting the label makes ApplyFontSetting look up the label and its font's name anew, and
  // the emptied path keeps show from taking the old font for one still in place.
  self._text = nullptr;
  self.ApplyFontSetting();
  if (!held.empty()) ResourceManager::Instance()->DestroyOrCancelAsset(held, &self);
});

void LocalizeFont::ApplyFontSetting() {
  if (auto& fix = hotfix<&LocalizeFont::ApplyFontSetting>) return fix(this);
  if (!isCreated_) return;
  if (!_text) {
    _text = object().get<Label>();
    const std::string shown = _text && _text->font() ? _text->font()->name() : "";
    // A copy that shows the replacement knows the text's own font from its original.
    if (shown.empty() || shown != replacement_) {
      _originFontName = shown;
      _forceFontPath.clear();
    }
  }
  show(ResourceManager::Instance()->LogException());
}

void LocalizeFont::ForceChangeFont(const std::string& fontName) {
  if (auto& fix = hotfix<&LocalizeFont::ForceChangeFont>) return fix(this, fontName);
  const auto path = FontRouteManager::Instance()->GetFontPath(fontName);
  if (!path || path->empty() || *path == _forceFontPath) return;
  // With the label set here, a later ApplyFontSetting skips its lookup. A font forced before
  // onCreated is thus kept, and shown once the component is created.
  if (!_text) _text = object().get<Label>();
  _originFontName = fontName;
  _forceFontPath = *path;
  show([](const Failure& failure) { D::LogWarning("ForceChangeFont ex: " + failure.message()); });
}

// None leaves the text as it is.
std::optional<std::string> LocalizeFont::wantedPath() const {
  auto& fonts = *FontRouteManager::Instance();
  const std::string language = currentLanguage();
  if (language.empty() || !fonts.Initialized) {
    // Until there is a language and the routes are complete, only a forced font is wanted.
    return _forceFontPath.empty() ? std::nullopt : std::optional(_forceFontPath);
  }
  const auto path = fonts.GetRouteFontPath(_originFontName, language, _isSpecialConvertType);
  // Without a route the font's own path is wanted, which brings the original back after a change
  // from a language that replaces it.
  return path && !path->empty() ? path : fonts.GetFontPath(_originFontName);
}

void LocalizeFont::show(const Callback<void(const Failure&)>& onFailure) {
  // One that was never active isn't told of its end, and would hold the font for good.
  if (!isCreated_ || !_text || _originFontName.empty()) return;
  const auto path = wantedPath();
  if (!path || *path == _currentFontPath) return;
  auto& fonts = *FontRouteManager::Instance();
  const auto name = fonts.GetFontName(*path);
  const bool hasItsOwn =
      _forceFontPath.empty() && _text->font() && _text->font()->name() == _originFontName;
  // While nothing is held, no load is needed if the label still shows its own font and that is the
  // wanted one. Afterwards the held path is compared by name, so the same file name in another
  // folder counts as the same font.
  const bool isThere = _currentFontPath.empty() ? hasItsOwn && name == _originFontName
                                                : fonts.GetFontName(_currentFontPath) == name;
  if (isThere) return;
  release();
  // The path is noted before the font arrives, so a second call for it returns early and release
  // can cancel a load still under way.
  _currentFontPath = *path;
  ResourceManager::Instance()
      ->GetAsset<Font>(*path, this)
      ->OnPromiseEvent(
          [self = Ref(this), text = _text](const Ref<Font>& font) {
            // Text and component may each be gone by the time the font arrives. The name is taken
            // from the font itself, as ApplyFontSetting compares it with the name of the font
            // shown.
            if (text) text->setFont(font);
            if (self && font) self->replacement_ = font->name();
          },
          onFailure);
}

void LocalizeFont::release() {
  if (_currentFontPath.empty()) return;
  // The path is emptied before the manager is called, so a further release does nothing.
  ResourceManager::Instance()->DestroyOrCancelAsset(std::exchange(_currentFontPath, ""), this);
}

// --- Descriptions ---

void LocalizeText::describe(Class<LocalizeText>& c) {
  c.name("Kvrn.UI.LocalizeText").base<Component>();
  c.fields<&LocalizeText::SubTable_Name, &LocalizeText::LocalizeKey, &LocalizeText::UpperFlag>();
  c.methods<&LocalizeText::SetLocalizeKey, &LocalizeText::GetLocalizeKey,
            &LocalizeText::ApplayLanguageSetting>();
}

void LocalizeImage::describe(Class<LocalizeImage>& c) {
  c.name("Kvrn.UI.LocalizeImage").base<Component>();
  c.fields<&LocalizeImage::SubTable_Name, &LocalizeImage::LocalizeKey>();
  // "ImgKey" is a second name for LocalizeKey; writing one changes the other.
  c.property<[](const LocalizeImage& self) { return self.LocalizeKey; },
             [](LocalizeImage& self, const std::string& key) { self.LocalizeKey = key; }>("ImgKey");
  c.fields<&LocalizeImage::IsBindSprite, &LocalizeImage::WndName>();
  c.method<&LocalizeImage::ApplayLanguageSetting>();
}

void LocalizeFont::describe(Class<LocalizeFont>& c) {
  c.name("Kvrn.UI.LocalizeFont").base<Component>();
  c.fields<&LocalizeFont::REF_LANGUAGE, &LocalizeFont::_isSpecialConvertType,
           &LocalizeFont::_originFontName, &LocalizeFont::_forceFontPath>();
  // Described so that a copy has it, too, and can tell the replacement from the text's own font.
  c.field<&LocalizeFont::replacement_>("replacement");
  c.methods<&LocalizeFont::ApplyFontSetting, &LocalizeFont::ForceChangeFont>();
  c.state<&LocalizeFont::_text, &LocalizeFont::_currentFontPath>();
}

}  // namespace kvrn
