// Texts, fonts and directions of writing that follow the player's language.
#pragma once

#include "engine/canvas/label.h"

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

// The font that the language needs.
class LocalizeFont final : public Component {
 public:
  static void describe(Class<LocalizeFont>& c) { c.name("Kvrn.UI.LocalizeFont").base<Component>(); }

  void ApplyFontSetting() {}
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
