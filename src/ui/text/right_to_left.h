// Texts in scripts that run from right to left, for the labels that lay out from left to right: the
// text is put into display order, its wrapped lines are stacked upwards, and left becomes right.
#pragma once

#include "core/singleton.h"
#include "engine/base/event.h"
#include "engine/canvas/label.h"

namespace kvrn {

using namespace engine;

// Stands beside a text, and keeps how it is laid out where people read from left to right.
class LocalizeLayoutText final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<LocalizeLayoutText>& c);
  LocalizeLayoutText();

  // --- For all texts ---
  static inline bool EnableNewLineFix = true;       // wrapped lines are stacked upwards
  static inline bool OneLineDisableLineFix = true;  // what fits on one line isn't
  static inline bool EnableAlignmentFix = true;
  static inline bool EnableAppendSpace = true;  // wrapped texts begin with blanks
  // The texts come in display order already.
  static inline bool EnableARSaveOptimization = true;

  Ref<Label> bindingText;  // the one beside it, unless another is chosen
  std::vector<std::string> RTLLanguages{"AR"};
  bool AutoRTLFix = true;  // where such a language is on, and the text has Arabic letters

  // These count from the next time that it looks at the text.
  void SetAutoRTLFix(bool fix);
  void SetForceFix(bool force);  // whatever language and letters
  void SetLineSpacing(float lineSpacing);
  void SetAlignment(TextAnchor textAnchor);
  void SetEnableAnchorFix(bool enable);
  void ApplayLanguageSetting();

  bool HasArabicCharacters(const std::string& text);
  static std::string GetArabicEntry(const std::string& inputStr);

  void onCreated() override;
  void onStarted() override { ApplayLanguageSetting(); }
  void onDestroyed() override;

 private:
  void takeDesign();
  bool isFixed();
  TextSettings measuredSettings() const;
  float lineSpacing(bool fixes) const;
  TextAnchor alignment(bool fixes) const;

  std::optional<std::string> mLastStr;  // what it has written
  bool isWriting_ = false;
  std::string source_;     // for this text
  TextSettings measured_;  // in this way
  int measurings_ = 0;
  bool mForceRTLFix = false, mEnableAnchorFix = true;
  float mLineSpacing = 1;
  TextAnchor mTextAnchor = TextAnchor::UpperLeft;
  bool isTurned_ = false;  // the text has another one; copies have both from their original
  ListenerId layoutListener_ = 0, verticesListener_ = 0;
  static const ListenerId renewing_;
};

// Puts texts into display order, with tags that stay around their letters.
struct QGUIRichTextParser {
  static void describe(Class<QGUIRichTextParser>& c);

  // Colours lose their quotes, but for those around links, which RichText knows by them.
  static std::string ConvertToArabicRichString(const std::string& originalString);
  static std::string ConvertToArabicSimpleString(const std::string& originalString);
};

// Where a text in display order breaks into lines, its beginning ends up on a line that is too
// short: blanks before it fill that up.
class ArabicHelper final : public Object, public Singleton<ArabicHelper> {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<ArabicHelper>& c);
  ArabicHelper();
  static ArabicHelper* Instance();

  static inline float s_MinSizeX = 0;  // narrower texts aren't measured

  std::string GetArabicText(const Ref<Label>& text, const std::string& inputStr);
  bool IsSingleLine(const Ref<Label>& text, const std::string& arabicText);

 private:
  TextLayout _textGenerator;
};

// Reverses the order of the children while it is enabled in Arabic.
class ArabicSwapSibling final : public Component {
 public:
  static void describe(Class<ArabicSwapSibling>& c);

  void onEnabled() override;
  void onDisabled() override;

 private:
  void reverse();
  bool _swaped = false;
};

struct Languages {
  static void describe(Class<Languages>& c);
  static const char* const Text;  // of the launch window, by language and key

  // How the names of the language are drawn; other texts stay as they are.
  static std::string GetConvertArabicString(const std::string& key);
};

// The code of the player's language, like "EN".
std::string currentLanguage();

}  // namespace kvrn
