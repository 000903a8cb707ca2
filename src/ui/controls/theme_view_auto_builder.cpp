/*
 * Joins a theme's prefix, the widget's postfix and a skin suffix into a resource name, and gives
 * it to the text or image on the same object. UpdateAllView applies a theme to a whole tree.
 * UpdateView remembers the prefix, so that ChangePostFix can build a new name from a postfix
 * alone. The GetPreloadPath methods work out names without touching the widget; they know only
 * prefix and postfix, so they don't cover a view that was updated with a design of its own.
 */
#include "ui/controls/theme_view_auto_builder.h"

#include <filesystem>

#include "core/script/lua_host_manager.h"
#include "engine/base/numbers.h"
#include "engine/canvas/image.h"
#include "resources/atlas_cache_manager.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/localize.h"

namespace kvrn {

void ThemeViewAutoBuilder::UpdateAllView(SceneObject* root, const std::string& themePrefix,
                                         const Value& ownerId, const std::string& newViewDesign) {
  if (!root) return;
  // All views are gathered before the first one is updated, so an update that changes the tree
  // can't disturb the search. Each is tested again in case it has gone by its turn.
  std::vector<Ref<ThemeViewAutoBuilder>> views;
  for (auto* view : root->getAllBelow<ThemeViewAutoBuilder>(Search::InactiveToo)) {
    views.emplace_back(view);
  }
  for (auto& view : views) {
    if (view) view->UpdateView(themePrefix, ownerId, newViewDesign);
  }
}

void ThemeViewAutoBuilder::UpdateView(const std::string& themePrefix, const Value& ownerId,
                                      const std::string& newViewDesign) {
  // Stored before the postfix is tested, so a view that has none yet can still get its name from a
  // later ChangePostFix.
  ThemePrefix = themePrefix;
  // Without a postfix nothing is shown anew, even when a design is given.
  if (Postfix.empty()) return;
  const std::string design = newViewDesign.empty() ? themePrefix + "_" + Postfix : newViewDesign;
  if (ViewType == ThemeViewType::TextLocalize) {
    if (auto* text = object().get<LocalizeText>()) {
      text->LocalizeKey = FormatSkinConditionalSuffix(design, false);
      text->ApplayLanguageSetting();
    }
    return;
  }
  const Ref<Image> image = object().get<Image>();
  if (!image) return;
  if (ViewType == ThemeViewType::ImageSprite) {
    UIManager::Motor_QGUIImageLoadSpriteNew(image, FormatSkinConditionalSuffix(design, false),
                                            ownerId, {});
  } else if (ViewType == ThemeViewType::ImageMaterial && !ResParentPath.empty()) {
    // Switched off until the load calls back, so the image isn't drawn with its old material
    // meanwhile. The callback ignores its argument and switches the image on either way.
    image->setEnabled(false);
    // The parent path "Shop" and the design "winter_bg" give
    // Assets/Res/UI/Shop/Material/winter_bg.mat. The extension is added after the suffix, so the
    // suffix simply goes to the end of the design.
    UIManager::Motor_QGUIImageLoadUIMaterialAsync(
        image,
        formatText("Assets/Res/UI/{0}/Material/{1}.mat",
                   {ResParentPath, FormatSkinConditionalSuffix(design, false)}),
        ownerId, [=](bool) {
          // The callback captures only the image, not the component, and tests it because it may
          // be gone when the load ends.
          if (image) image->setEnabled(true);
        });
  } else if (ViewType == ThemeViewType::FullPathImageSprite && !ResParentPath.empty()) {
    UIManager::Motor_QGUIImageLoadSpriteNewFullPath(
        image,
        formatText("Assets/Res/UI/{0}/{1}",
                   {ResParentPath, FormatSkinConditionalSuffix(design, true)}),
        ownerId, {});
  }
}

void ThemeViewAutoBuilder::ChangePostFix(const std::string& postFix, const Value& ownerId) {
  Postfix = postFix;
  // A design given earlier isn't remembered, so from here on the view goes by prefix and postfix
  // again.
  UpdateView(ThemePrefix, ownerId, "");
}

// --- What to load before the view is shown ---

std::optional<std::string> ThemeViewAutoBuilder::GetPreloadPathSprite(
    const std::string& resThemePrefix) {
  if (ViewType != ThemeViewType::ImageSprite || resThemePrefix.empty()) return {};
  return AtlasCacheManager::Instance()->GetSpritePath(
      FormatSkinConditionalSuffix(resThemePrefix + "_" + Postfix, false), true);
}

std::optional<std::string> ThemeViewAutoBuilder::GetPreloadPathMaterial(
    const std::string& resThemePrefix) {
  if (ViewType != ThemeViewType::ImageMaterial || resThemePrefix.empty() || ResParentPath.empty()) {
    return {};
  }
  return formatText(
      "Assets/Res/UI/{0}/Material/{1}.mat",
      {ResParentPath, FormatSkinConditionalSuffix(resThemePrefix + "_" + Postfix, false)});
}

std::optional<std::string> ThemeViewAutoBuilder::GetPreloadPathFullPathSprite(
    const std::string& resThemePrefix) {
  if (ViewType != ThemeViewType::FullPathImageSprite || resThemePrefix.empty() ||
      ResParentPath.empty() || Postfix.empty()) {
    return {};
  }
  // The suffix is put into the postfix alone, which carries the extension. The prefix "winter",
  // the postfix "bg.png" and the suffix "_s1" end in winter_bg_s1.png, the same name that
  // UpdateView builds.
  return formatText("Assets/Res/UI/{0}/{1}_{2}",
                    {ResParentPath, resThemePrefix, FormatSkinConditionalSuffix(Postfix, true)});
}

// --- The player's skin ---

std::string ThemeViewAutoBuilder::GetSkinConditionalSuffix() {
  // The answer isn't kept: the scripts are asked for each name, so a change of skin shows at the
  // next update, not before.
  if (!OpenSkinConditionalSuffix) return "";
  return LuaHostManager::Ask("GetSkinConditionalSuffix", {Value()}).text();
}

std::string ThemeViewAutoBuilder::FormatSkinConditionalSuffix(const std::string& rawPath,
                                                              bool withExt) {
  const std::string suffix = GetSkinConditionalSuffix();
  // The extension counts with its dot: "bg.png" has 6 characters, 4 of them extension, so the
  // suffix goes in at 2, after "bg". A name without an extension gets it at the end.
  const size_t extension = withExt ? std::filesystem::path(rawPath).extension().string().size() : 0;
  return std::string(rawPath).insert(rawPath.size() - extension, suffix);
}

static const Enumeration types(
    "Kvrn.UI.ThemeViewType",
    constants<ThemeViewType::TextLocalize, ThemeViewType::ImageSprite, ThemeViewType::ImageMaterial,
              ThemeViewType::FullPathImageSprite>);

void ThemeViewAutoBuilder::describe(Class<ThemeViewAutoBuilder>& c) {
  c.name("Kvrn.UI.ThemeViewAutoBuilder").base<Component>();
  c.fields<&ThemeViewAutoBuilder::Postfix, &ThemeViewAutoBuilder::ResParentPath,
           &ThemeViewAutoBuilder::ViewType, &ThemeViewAutoBuilder::OpenSkinConditionalSuffix,
           &ThemeViewAutoBuilder::ThemePrefix>();
  c.methods<&ThemeViewAutoBuilder::UpdateAllView, &ThemeViewAutoBuilder::UpdateView,
            &ThemeViewAutoBuilder::ChangePostFix, &ThemeViewAutoBuilder::GetPreloadPathSprite,
            &ThemeViewAutoBuilder::GetPreloadPathMaterial,
            &ThemeViewAutoBuilder::GetPreloadPathFullPathSprite,
            &ThemeViewAutoBuilder::GetSkinConditionalSuffix,
            &ThemeViewAutoBuilder::FormatSkinConditionalSuffix>();
}

}  // namespace kvrn
