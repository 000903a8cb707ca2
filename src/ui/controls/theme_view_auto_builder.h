// Widgets that look different from theme to theme.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

enum class ThemeViewType { TextLocalize, ImageSprite, ImageMaterial, FullPathImageSprite };

// Makes the name of what its widget shows out of a theme's prefix and the widget's own postfix:
// "winter" and "btn_ok" give "winter_btn_ok". The scripts may add a suffix for the player's skin.
class ThemeViewAutoBuilder final : public Component {
 public:
  static void describe(Class<ThemeViewAutoBuilder>& c);

  std::string Postfix;
  std::string ResParentPath;  // of materials and whole paths, below "Assets/Res/UI/"
  ThemeViewType ViewType = ThemeViewType::TextLocalize;
  bool OpenSkinConditionalSuffix = false;
  std::string ThemePrefix;  // the last one

  static void UpdateAllView(SceneObject* root, const std::string& themePrefix, const Value& ownerId,
                            const std::string& newViewDesign);
  // The design takes the place of prefix and postfix when it isn't empty.
  void UpdateView(const std::string& themePrefix, const Value& ownerId,
                  const std::string& newViewDesign);
  void ChangePostFix(const std::string& postFix, const Value& ownerId);

  // What the view will ask for; none when it is of another kind, or lacks a part of the name.
  std::optional<std::string> GetPreloadPathSprite(const std::string& resThemePrefix);
  std::optional<std::string> GetPreloadPathMaterial(const std::string& resThemePrefix);
  std::optional<std::string> GetPreloadPathFullPathSprite(const std::string& resThemePrefix);

  std::string GetSkinConditionalSuffix();
  // With `withExt`, the suffix goes before the extension.
  std::string FormatSkinConditionalSuffix(const std::string& rawPath, bool withExt);
};

}  // namespace kvrn
