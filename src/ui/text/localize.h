// Texts, fonts and directions of writing that follow the player's language.
#pragma once

#include "engine/canvas/label.h"
#include "engine/frame/failure.h"

namespace kvrn {

using namespace engine;

// Where the system's fonts help out, they write Chinese letters as people of the player's language
// do.
void useLetterShapesOfLanguage();

// The text under a key of the scripts' table.
class LocalizeText final : public Component {
 public:
  static void describe(Class<LocalizeText>& c);
  static constexpr const char* SubTable_Name = "LanguageText";

  std::string LocalizeKey;
  bool UpperFlag = false;

  void SetLocalizeKey(const std::string& key) { LocalizeKey = key; }
  std::string GetLocalizeKey() const { return LocalizeKey; }
  void ApplayLanguageSetting();

  void onStarted() override { ApplayLanguageSetting(); }
};

// The picture under a key of the scripts' table.
class LocalizeImage final : public Component {
 public:
  static void describe(Class<LocalizeImage>& c);
  static constexpr const char* SubTable_Name = "LanguageImage";

  std::string LocalizeKey;
  bool IsBindSprite = true;  // or a material
  std::string WndName;       // the window that holds it

  void ApplayLanguageSetting();  // once for each language

  void onStarted() override {
    m_LastLanguage.clear();  // one from a pool shows the authored picture again
    ApplayLanguageSetting();
  }

 private:
  std::string m_LastLanguage;
};

// The font that takes the place of the text's own in the language. See FontRouteManager.
class LocalizeFont final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<LocalizeFont>& c);
  LocalizeFont();
  static constexpr const char* REF_LANGUAGE = "EN";

  bool _isSpecialConvertType = false;  // by the special table

  void ApplyFontSetting();
  // From now on this one counts as the text's own.
  void ForceChangeFont(const std::string& fontName);

  void onCreated() override;
  void onDestroyed() override { release(); }

 private:
  std::optional<std::string> wantedPath() const;
  void show(const Callback<void(const Failure&)>& onFailure);
  void release();

  bool isCreated_ = false;
  Ref<Label> _text;
  std::string _originFontName;
  std::string replacement_;      // the name of the font that was put in its place
  std::string _forceFontPath;    // "" while it is the text's own
  std::string _currentFontPath;  // is held; "" while nothing was loaded
  static const ListenerId renewing_;
};

}  // namespace kvrn
