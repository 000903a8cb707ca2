#include "ui/text/right_to_left.h"

#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/logger.h"
#include "engine/base/numbers.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"
#include "launch/launch_texts.h"
#include "launch/patch/patch_mgr.h"
#include "ui/manager/ui_helpers.h"

namespace kvrn {

std::string currentLanguage() {
  const Ref<LocalData> data = PatchMgr::Inst()->GetLocalData();
  return data ? data->m_Language : "";
}

// --- LocalizeLayoutText ---

namespace {

// Blanks may have become ones at which no line breaks.
bool isSameButForBlanks(const std::string& a, const std::string& b) {
  return a == b || replaceAll(a, "\u00a0", " ") == replaceAll(b, "\u00a0", " ");
}

}  // namespace

LocalizeLayoutText::LocalizeLayoutText() {
  if (auto& fix = constructorHotfix<LocalizeLayoutText>) fix(this);
}

void LocalizeLayoutText::SetAutoRTLFix(bool fix) {
  if (auto& swapped = hotfix<&LocalizeLayoutText::SetAutoRTLFix>) return swapped(this, fix);
  AutoRTLFix = fix;
}
void LocalizeLayoutText::SetForceFix(bool force) {
  if (auto& fix = hotfix<&LocalizeLayoutText::SetForceFix>) return fix(this, force);
  mForceRTLFix = force;
}
void LocalizeLayoutText::SetLineSpacing(float lineSpacing) {
  if (auto& fix = hotfix<&LocalizeLayoutText::SetLineSpacing>) return fix(this, lineSpacing);
  mLineSpacing = lineSpacing;
}
void LocalizeLayoutText::SetAlignment(TextAnchor textAnchor) {
  if (auto& fix = hotfix<&LocalizeLayoutText::SetAlignment>) return fix(this, textAnchor);
  mTextAnchor = textAnchor;
}
void LocalizeLayoutText::SetEnableAnchorFix(bool enable) {
  if (auto& fix = hotfix<&LocalizeLayoutText::SetEnableAnchorFix>) return fix(this, enable);
  mEnableAnchorFix = enable;
}

bool LocalizeLayoutText::HasArabicCharacters(const std::string& text) {
  if (auto& fix = hotfix<&LocalizeLayoutText::HasArabicCharacters>) return fix(this, text);
  return Utilities::IsArabic(text);
}

std::string LocalizeLayoutText::GetArabicEntry(const std::string& inputStr) {
  if (auto& fix = hotfix<&LocalizeLayoutText::GetArabicEntry>) return fix(inputStr);
  return EnableARSaveOptimization ? inputStr
                                  : QGUIRichTextParser::ConvertToArabicRichString(inputStr);
}

void LocalizeLayoutText::onCreated() {
  if (!bindingText) bindingText = object().get<Label>();
  if (!bindingText) return;
  mLineSpacing = std::abs(bindingText->lineSpacing());
  if (!isTurned_) mTextAnchor = bindingText->alignment();
  auto look = [self = Ref(this)] {
    if (self) self->ApplayLanguageSetting();
  };
  layoutListener_ = bindingText->layoutDirtied.add(look);
  verticesListener_ = bindingText->verticesDirtied.add(look);
}

void LocalizeLayoutText::onDestroyed() {
  if (!bindingText) return;
  bindingText->layoutDirtied.remove(layoutListener_);
  bindingText->verticesDirtied.remove(verticesListener_);
}

bool LocalizeLayoutText::isFixed() {
  return mForceRTLFix || (AutoRTLFix && UIHelper::IsLocalizeMirror(RTLLanguages) &&
                          HasArabicCharacters(bindingText->text()));
}

// Each change of the text calls it again, inside of the call.
void LocalizeLayoutText::ApplayLanguageSetting() {
  if (auto& fix = hotfix<&LocalizeLayoutText::ApplayLanguageSetting>) return fix(this);
  const Ref<LocalizeLayoutText> self = this;
  const Ref<Label> text = bindingText;
  if (!text || !text->isActive() || isWriting_) return;
  const bool fixes = isFixed();
  if (!self || !text) return;
  if (!fixes) {
    mLastStr.reset();
  } else {
    const bool isNew = !mLastStr || !isSameButForBlanks(text->text(), *mLastStr);
    if (isNew) source_ = text->text();
    // Fonts often come later than their text.
    if (const Ref<Font> font = text->font(); isNew || font != measuredFont_) {
      measuredFont_ = font;
      mLastStr = EnableAppendSpace ? ArabicHelper::Instance()->GetArabicText(text, source_)
                                   : GetArabicEntry(source_);
      // Others rewrite it as well, links for one: what it becomes counts as written.
      isWriting_ = true;
      D::guarded([&] { text->setText(*mLastStr); });
      if (!self || !text) return;
      isWriting_ = false;
      mLastStr = text->text();
    }
  }
  if (self && text) text->setLineSpacing(lineSpacing(fixes));
  if (!self || !text) return;
  const TextAnchor wanted = alignment(fixes);
  isTurned_ = wanted != mTextAnchor;
  text->setAlignment(wanted);
}

float LocalizeLayoutText::lineSpacing(bool fixes) const {
  if (!EnableNewLineFix || !fixes || !mLastStr || contains(*mLastStr, "\n")) return mLineSpacing;
  const bool isOneLine =
      OneLineDisableLineFix &&
      (mLastStr->empty() || ArabicHelper::Instance()->IsSingleLine(bindingText, *mLastStr));
  return isOneLine ? mLineSpacing : -mLineSpacing;
}

TextAnchor LocalizeLayoutText::alignment(bool fixes) const {
  if (!EnableAlignmentFix || !fixes || !mEnableAnchorFix) return mTextAnchor;
  const int place = static_cast<int>(mTextAnchor);
  if (place < 0 || place > 8) {
    throw std::runtime_error("ConvertToArabicTextAnchor textAnchor: " + std::to_string(place));
  }
  return place % 3 == 0 ? static_cast<TextAnchor>(place + 2) : mTextAnchor;  // left becomes right
}

// --- QGUIRichTextParser ---

namespace {

// The kinds of tags as they come out of the reordering: with their brackets exchanged, and with the
// end before the opening where the whole span was turned.
struct TurnedTag {
  const char *opening, *end;  // how they begin
  Pattern straight, turned;
  TurnedTag(const char* opening, const char* end, const std::string& openTag,
            const std::string& endTag)
      : opening(opening),
        end(end),
        straight("(" + openTag + ")([\\s\\S]*?)(" + endTag + ")", Pattern::IgnoreCase),
        turned("(" + endTag + ")([\\s\\S]*?)(" + openTag + ")", Pattern::IgnoreCase) {}
};

const std::vector<TurnedTag>& turnedTags() {
  static const std::string quotes = R"([\s]*?['"]*?)";
  static const std::string hex =
      ">color=" + quotes + "#[a-f\\d]{6}['\"]*?<|>color=" + quotes + "#[a-f\\d]{8}['\"]*?<";
  static const std::string names =
      ">color=(?:aqua|black|blue|brown|cyan|darkblue|fuchsia|green|grey|lightblue|lime|magenta|"
      "maroon|navy|olive|orange|purple|red|silver|teal|white|yellow)<";
  static const std::vector<TurnedTag> tags = {
      {">b", ">/b", ">b<", ">/b<"},
      {">i", ">/i", ">i<", ">/i<"},
      {">size", ">/size", R"(>size[\s]*?=[\s]*?[\d]+?<)", ">/size<"},
      {">color", ">/color", hex + "|" + names, ">/color<"},
      {">a href", ">/a", ">a href=[^<>]*<", ">/a<"},
  };
  return tags;
}

size_t findIgnoringCase(const std::u16string& text, const char* part) {
  return utf16(lowerInvariant(utf8(text))).find(utf16(part));
}

// From the last to the first, so that the places of the others stay.
void forEachPair(const Pattern& pattern, std::u16string& text,
                 const std::function<void(const PatternMatch&)>& change) {
  const std::u16string searched = text;  // the matches look into it
  std::vector<PatternMatch> matches;
  pattern.findAll(searched, matches);
  for (size_t i = matches.size(); i-- > 0;) change(matches[i]);
}

void turnBack(const TurnedTag& tag, std::u16string& text) {
  for (int round = 0; round < QGUIRichTextParser::kMaxRegexCount; ++round) {
    const size_t opening = findIgnoringCase(text, tag.opening);
    const size_t end = findIgnoringCase(text, tag.end);
    if (opening == text.npos && end == text.npos) return;
    if (end != text.npos && (opening == text.npos || opening >= end)) {
      forEachPair(tag.turned, text, [&](const PatternMatch& match) {
        const std::u16string swapped = std::u16string(match.text(3)) +
                                       std::u16string(match.text(2)) +
                                       std::u16string(match.text(1));
        text.replace(match.start(), swapped.size(), swapped);
      });
    }
    forEachPair(tag.straight, text, [&](const PatternMatch& match) {
      for (int group : {1, 3}) {
        text[match.groups[group].start] = '<';
        text[match.groups[group].end() - 1] = '>';
      }
    });
  }
}

}  // namespace

void QGUIRichTextParser::ConvertComplexColor2Simple(std::u16string& sb) {
  static const Pattern mColorComplexRegex(
      R"((<color=[\s]*?['"]*?#[a-f\d]{6}['"]*?>|<color=[\s]*?['"]*?#[a-f\d]{8}['"]*?>))"
      R"(([\s\S]*?)(</color>))",
      Pattern::IgnoreCase);
  forEachPair(mColorComplexRegex, sb, [&](const PatternMatch& match) {
    std::u16string tag(match.text(1));
    std::erase_if(tag, [](char16_t unit) { return unit == '\'' || unit == '"'; });
    sb.replace(match.groups[1].start, match.text(1).size(), tag);
  });
}

void QGUIRichTextParser::ParseRichText(std::u16string& sb) {
  for (auto& tag : turnedTags()) turnBack(tag, sb);
}

std::string QGUIRichTextParser::ConvertToArabicSimpleString(const std::string& originalString) {
  return toDisplayOrder(originalString);
}

std::string QGUIRichTextParser::ConvertToArabicRichString(const std::string& originalString) {
  std::u16string text = utf16(originalString);
  ConvertComplexColor2Simple(text);
  text = utf16(toDisplayOrder(utf8(text)));
  ParseRichText(text);
  return utf8(text);
}

// --- ArabicHelper ---

ArabicHelper::ArabicHelper() {
  if (auto& fix = constructorHotfix<ArabicHelper>) fix(this);
}

ArabicHelper* ArabicHelper::Instance() {
  if (auto& fix = hotfix<&ArabicHelper::Instance>) return fix();
  return Singleton<ArabicHelper>::Instance();
}

std::string ArabicHelper::GetArabicText(const Ref<Label>& text, const std::string& inputStr) {
  if (auto& fix = hotfix<&ArabicHelper::GetArabicText>) return fix(this, text, inputStr);
  const std::string shown = LocalizeLayoutText::GetArabicEntry(inputStr);
  const bool isCentred = static_cast<int>(text->alignment()) % 3 == 1;
  const Vec2 size = text->transform().rect()->rectangle().size();
  if (isCentred || contains(shown, "\n") || size.x <= s_MinSizeX) return shown;
  const TextSettings settings = text->settingsFor(size);
  if (!_textGenerator.layout(shown, settings) || _textGenerator.lineCount() <= 1) return shown;

  // As many as find room without changing anything else.
  const int fontSize = _textGenerator.bestFitSize(), lines = _textGenerator.lineCount();
  const int letters = _textGenerator.visibleCount();
  auto fits = [&](int blanks) {
    return _textGenerator.layout(std::string(blanks, ' ') + shown, settings) &&
           _textGenerator.bestFitSize() == fontSize && _textGenerator.lineCount() == lines &&
           _textGenerator.visibleCount() == letters + blanks;
  };
  int most = 0, tooMany = 99;
  while (tooMany - most > 1) {
    const int blanks = (most + tooMany) / 2;
    (fits(blanks) ? most : tooMany) = blanks;
  }
  return std::string(most, ' ') + shown;
}

bool ArabicHelper::IsSingleLine(const Ref<Label>& text, const std::string& arabicText) {
  if (auto& fix = hotfix<&ArabicHelper::IsSingleLine>) return fix(this, text, arabicText);
  const Vec2 size = text->transform().rect()->rectangle().size();
  return size.x <= s_MinSizeX || !_textGenerator.layout(arabicText, text->settingsFor(size)) ||
         _textGenerator.lineCount() == 1;
}

// --- ArabicSwapSibling ---

void ArabicSwapSibling::reverse() {
  for (int i = transform().childCount() - 1; i >= 0; --i) {
    transform().child(0)->setSiblingIndex(i);
  }
}

void ArabicSwapSibling::onEnabled() {
  if (currentLanguage() != "AR" || std::exchange(_swaped, true)) return;
  reverse();
}

void ArabicSwapSibling::onDisabled() {
  if (std::exchange(_swaped, false)) reverse();
}

// --- Languages ---

const char* const Languages::Text = kLaunchTexts;

std::string Languages::GetConvertArabicString(const std::string& key) {
  for (const char* name : {"اللغة العربية", "العربية"}) {
    if (key == name) return toDisplayOrder(key);
  }
  return key;
}

// --- Descriptions ---

void LocalizeLayoutText::describe(Class<LocalizeLayoutText>& c) {
  using L = LocalizeLayoutText;
  c.name("Kvrn.UI.LocalizeLayoutText").base<Component>();
  c.fields<&L::EnableNewLineFix, &L::OneLineDisableLineFix, &L::EnableAlignmentFix,
           &L::EnableAppendSpace, &L::EnableARSaveOptimization, &L::bindingText, &L::RTLLanguages,
           &L::AutoRTLFix, &L::mTextAnchor>();
  c.field<&L::isTurned_>("isTurned");
  c.methods<&L::SetAutoRTLFix, &L::SetForceFix, &L::SetLineSpacing, &L::SetAlignment,
            &L::SetEnableAnchorFix, &L::ApplayLanguageSetting, &L::HasArabicCharacters,
            &L::GetArabicEntry>();
}

void QGUIRichTextParser::describe(Class<QGUIRichTextParser>& c) {
  c.name("Kvrn.UI.QGUIRichTextParser");
  c.methods<&QGUIRichTextParser::ConvertToArabicRichString,
            &QGUIRichTextParser::ConvertToArabicSimpleString>();
}

void ArabicHelper::describe(Class<ArabicHelper>& c) {
  c.name("ArabicHelper").base<Object>();
  c.property<&ArabicHelper::Instance>();
  c.field<&ArabicHelper::s_MinSizeX>();
  c.methods<&ArabicHelper::GetArabicText, &ArabicHelper::IsSingleLine>();
}

void ArabicSwapSibling::describe(Class<ArabicSwapSibling>& c) {
  c.name("ArabicSwapSibling").base<Component>();
}

void Languages::describe(Class<Languages>& c) {
  c.name("Languages");
  c.field<&Languages::Text>();
  c.method<&Languages::GetConvertArabicString>();
}

}  // namespace kvrn
