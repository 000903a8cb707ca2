// Texts that fit their boxes: by the size of their letters, by being cut, or by lines that don't
// break.
#pragma once

#include "core/singleton.h"
#include "engine/base/event.h"
#include "engine/canvas/label.h"

namespace kvrn {

using namespace engine;

// Finds the largest letters with which a text still fits.
class BestFontSizeManager final : public Object, public Singleton<BestFontSizeManager> {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<BestFontSizeManager>& c);
  BestFontSizeManager();
  static BestFontSizeManager* Instance();

  // -1 where it can't be told. The smallest size is what remains; it isn't tried.
  int32_t GetBestSize(const Ref<Label>& text, int32_t sizeMin, int32_t sizeMax, int32_t maxLines);
  int32_t GetBestSizeInternalOpt(const std::string& content, const TextSettings& settings,
                                 int32_t sizeMin, int32_t sizeMax, int32_t maxLines);
  // 1 fits, 0 doesn't, -1 can't be told.
  int32_t CheckIfAvaliableSetting(const std::string& content, const TextSettings& settings,
                                  int32_t size, int32_t maxLines);
  TextSettings GenerateSettings(const TextSettings& settings, int32_t size);

 private:
  TextLayout _textGenerator;
};

// Stands beside a text that wraps and is cut off, and fits its letters whenever it changes.
class TextFontSizeFitter final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<TextFontSizeFitter>& c);
  TextFontSizeFitter();

  int32_t _maxLines = 99;

  void ChangeFontSizeInternal();
  bool IsShouldChangeText();
  bool IsChangeTextFormat(const Ref<Label>& text);
  void ChangeTextFontSize(const Ref<Label>& text, int32_t size);

  void onCreated() override;
  void onLateUpdate() override;

 private:
  Ref<Label> _text;
  bool _bestFitBackup = false;
  int32_t _resizeTextMinSizeBackup = 0, _resizeTextMaxSizeBackup = 0;
  std::optional<std::string> _lastContent;
  Ref<Font> fittedFont_;  // fonts often come later than their text
  static const ListenerId renewing_;
};

// Cuts its text to some lines, with "..." at the end. A centred one becomes as wide as what it
// shows.
class TruncateWithSuffixText final : public Label {
 public:
  static void describe(Class<TruncateWithSuffixText>& c);

  int32_t renderWidth = 0;  // of a line, when it is centred
  int32_t linesNum = 1;

  const std::string& Suffix() const { return suffix; }
  void setSuffix(const std::string& text) { change(suffix, text); }
  int32_t RenderWidth() const;

  int32_t CalculateLengthOfText(const std::string& text) const;
  // How many 16-bit units from the beginning find room, tags included: they take none.
  int32_t StripLength(const std::string& text, int32_t maxWidth) const;
  std::string StripLengthWithSuffix(const std::string& text) const;

  void markVerticesDirty() override;
  void onLateUpdate() override;

 protected:
  void populate(MeshBuilder& builder) override;

 private:
  struct Letter {
    size_t begin, end;  // its bytes in the text
    int32_t width;
  };
  std::vector<Letter> lettersOf(const std::string& text) const;
  TextSettings settings() const;
  void cut();

  bool isCut_ = false;  // `outputStr` is that of the present text
  std::string suffix = "...";
  std::string outputStr, lastOutputStr;
  Ref<Font> measuredFont_;
  static const ListenerId renewing_;
};

// Keeps the words of a text together: lines don't break at its blanks.
class TextSpaceReplacementUtil final : public Component {
 public:
  static void describe(Class<TextSpaceReplacementUtil>& c);
  static constexpr const char* no_breaking_space = "\u00a0";

  void OnTextContentChange();

  void onCreated() override;
  void onDestroyed() override;

 private:
  Ref<Label> text;
  ListenerId listener_ = 0;
};

}  // namespace kvrn
