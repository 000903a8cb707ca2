// Texts, fonts and directions of writing that follow the player's language.
#pragma once

#include "engine/canvas/label.h"
#include "engine/frame/failure.h"

namespace kvrn {

using namespace engine;

// The text under a key of the scripts' table.
class LocalizeText final : public Component {
 public:
  static void describe(Class<LocalizeText>& c);

  std::string LocalizeKey;
  bool UpperFlag = false;

  void ApplayLanguageSetting();

  void onStarted() override { ApplayLanguageSetting(); }
};

// The picture under a key of the scripts' table.
class LocalizeImage final : public Component {
 public:
  static void describe(Class<LocalizeImage>& c);

  std::string LocalizeKey;
  bool IsBindSprite = true;  // or a material
  std::string WndName;       // the window that holds it

  void ApplayLanguageSetting();  // once for each language

  void onStarted() override { ApplayLanguageSetting(); }

 private:
  std::string m_LastLanguage;
};

// The font that takes the place of the text's own in the language. See FontRouteManager.
class LocalizeFont final : public Component {
 public:
  static void describe(Class<LocalizeFont>& c);

  bool _isSpecialConvertType = false;  // by the special table

  void ApplyFontSetting();
  // From now on this one counts as the text's own.
  void ForceChangeFont(const std::string& fontName);

  void onCreated() override { ApplyFontSetting(); }
  void onDestroyed() override { release(); }

 private:
  bool canChange() const;
  void route();
  void load(const std::string& path, const Callback<void(const Failure&)>& onFailure);
  void release();

  Ref<Label> _text;
  std::string _originFontName;
  std::string _currentFontPath, _forceFontPath;  // each is held once
};

// Keeps how the text is laid out where people read from left to right; the others get its mirror.
class LocalizeLayoutText final : public Component {
 public:
  static void describe(Class<LocalizeLayoutText>& c);

  void SetLineSpacing(float lineSpacing) { mLineSpacing = lineSpacing; }
  void SetAlignment(TextAnchor textAnchor) { mTextAnchor = textAnchor; }
  void SetEnableAnchorFix(bool enable) { mEnableAnchorFix = enable; }
  void SetForceFix(bool force) { mForceRTLFix = force; }  // whatever the language
  void SetAutoRTLFix(bool fix) { AutoRTLFix = fix; }      // for Arabic letters in that language
  void ApplayLanguageSetting();

  float mLineSpacing = 1;
  TextAnchor mTextAnchor = TextAnchor::UpperLeft;
  bool mEnableAnchorFix = true;
  bool mForceRTLFix = false, AutoRTLFix = true;

  void onCreated() override;
  void onEnabled() override { ApplayLanguageSetting(); }
};

}  // namespace kvrn
