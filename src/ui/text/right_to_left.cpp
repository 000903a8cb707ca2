/*
 * Converts texts to display order for right-to-left languages and adapts the layout around them.
 * LocalizeLayoutText listens to its label, and on each change decides whether to convert, writes
 * the result back and sets line spacing and alignment. Writing raises the same signals again, so
 * it has to tell its own output from a new text. ArabicHelper measures how the converted text
 * wraps and fills it up with blanks, and QGUIRichTextParser cleans colour tags. Independently of
 * that, ArabicSwapSibling reverses the order of child objects while it is enabled.
 */
#include "ui/text/right_to_left.h"

#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/logger.h"
#include "engine/base/numbers.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"
#include "engine/scene/renewal.h"
#include "launch/launch_texts.h"
#include "launch/patch/patch_mgr.h"
#include "ui/manager/ui_helpers.h"

namespace kvrn {

std::string currentLanguage() {
  // Without local data the answer is empty and so equals no language code.
  const Ref<LocalData> data = PatchMgr::Inst()->GetLocalData();
  return data ? data->m_Language : "";
}

// --- LocalizeLayoutText ---

namespace {

// Anchors run left, centre, right in rows of three, so 1, 4 and 7 are the centred ones.
bool isCentred(const Ref<Label>& text) { return static_cast<int>(text->alignment()) % 3 == 1; }

// Blanks may have become ones at which no line breaks.
bool isSameButForBlanks(const std::string& a, const std::string& b) {
  return a == b || replaceAll(a, "\u00a0", " ") == replaceAll(b, "\u00a0", " ");
}

}  // namespace

LocalizeLayoutText::LocalizeLayoutText() {
  if (auto& fix = constructorHotfix<LocalizeLayoutText>) fix(this);
}

// This setter and the four after it only store their value. It takes effect with the next
// ApplayLanguageSetting.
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
  // A label that was assigned beforehand wins over the one on the same object. With neither,
  // nothing is listened to.
  if (!bindingText) bindingText = object().get<Label>();
  if (!bindingText) return;
  // Has to happen before the listeners are added, as they apply the spacing and alignment that are
  // read here.
  takeDesign();
  auto look = [self = Ref(this)] {
    if (self) self->ApplayLanguageSetting();
  };
  layoutListener_ = bindingText->layoutDirtied.add(look);
  verticesListener_ = bindingText->verticesDirtied.add(look);
}

void LocalizeLayoutText::takeDesign() {
  // The label may already carry the negative spacing that was set for a converted text, so -1.2 is
  // read as 1.2.
  mLineSpacing = std::abs(bindingText->lineSpacing());
  // While the alignment is turned, the label shows right where the design says left. Taking it
  // over would lose the design.
  if (!isTurned_) mTextAnchor = bindingText->alignment();
}

const ListenerId LocalizeLayoutText::renewing_ =
    onRenewed<LocalizeLayoutText>([](LocalizeLayoutText& self) {
      self.mForceRTLFix = false;
      self.mEnableAnchorFix = true;
      if (self.bindingText) self.takeDesign();
    });

void LocalizeLayoutText::onDestroyed() {
  if (!bindingText) return;
  bindingText->layoutDirtied.remove(layoutListener_);
  bindingText->verticesDirtied.remove(verticesListener_);
}

bool LocalizeLayoutText::isFixed() {
  // Forcing skips all other conditions. The text is searched for Arabic letters only if the switch
  // and the language allow a fix.
  return mForceRTLFix || (AutoRTLFix && UIHelper::IsLocalizeMirror(RTLLanguages) &&
                          HasArabicCharacters(bindingText->text()));
}

// Each change of the text calls it again, inside of the call.
void LocalizeLayoutText::ApplayLanguageSetting() {
  if (auto& fix = hotfix<&LocalizeLayoutText::ApplayLanguageSetting>) return fix(this);
  // Setting text, spacing or alignment runs listeners that can destroy either object. These
  // references show it, which is why they are tested after such calls and before members are used.
  const Ref<LocalizeLayoutText> self = this;
  const Ref<Label> text = bindingText;
  if (!text || !text->isActive() || isWriting_) return;
  const bool fixes = isFixed();
  if (!self || !text) return;
  if (!fixes) {
    // Forgotten, so that the text counts as new when fixing starts again.
    mLastStr.reset();
  } else {
    // A text equal to the last one written is our own output. Converting that again would garble
    // it, so only a different text becomes the source.
    const bool isNew = !mLastStr || !isSameButForBlanks(text->text(), *mLastStr);
    if (isNew) source_ = text->text(), measurings_ = 0;
    // Fonts and sizes often come later than their text. A box may also follow the text, and with it
    // the blanks that are found here: that has to end.
    const TextSettings measured = measuredSettings();
    constexpr int kMostMeasurings = 20;
    // Another measuring converts source_ again, not what is shown. Each new text gets at most 20
    // conversions, its first included.
    if (isNew || (measured != measured_ && measurings_ < kMostMeasurings)) {
      ++measurings_;
      measured_ = measured;
      mLastStr = EnableAppendSpace ? ArabicHelper::Instance()->GetArabicText(text, source_)
                                   : GetArabicEntry(source_);
      // Others rewrite it as well, links for one: what it becomes counts as written.
      isWriting_ = true;
      D::guarded([&] { text->setText(*mLastStr); });
      if (!self || !text) return;
      // Reset only after the test above, as this object may be gone by then.
      isWriting_ = false;
      mLastStr = text->text();
    }
  }
  if (self && text) text->setLineSpacing(lineSpacing(fixes));
  if (!self || !text) return;
  const TextAnchor wanted = alignment(fixes);
  // Noted before the call, since the listeners of setAlignment may end this object.
  isTurned_ = wanted != mTextAnchor;
  text->setAlignment(wanted);
}

// What decides about the blanks before the text.
TextSettings LocalizeLayoutText::measuredSettings() const {
  TextSettings settings =
      bindingText->settingsFor(bindingText->transform().rect()->rectangle().size());
  // Colour, the sign of the spacing and left against right don't change how many blanks fit. The
  // last two are changed by ApplayLanguageSetting itself, so they are evened out here, or its own
  // work would look like a reason to measure again. Centred stays apart because such texts get no
  // blanks.
  settings.color = kWhite;
  settings.lineSpacing = std::abs(settings.lineSpacing);
  settings.anchor = isCentred(bindingText) ? TextAnchor::UpperCenter : TextAnchor::UpperLeft;
  return settings;
}

float LocalizeLayoutText::lineSpacing(bool fixes) const {
  // A negative spacing stacks further lines upward instead of downward. It is meant for converted
  // texts that wrap by themselves, so one with line breaks of its own keeps the spacing of the
  // design.
  if (!EnableNewLineFix || !fixes || !mLastStr || contains(*mLastStr, "\n")) return mLineSpacing;
  const bool isOneLine =
      OneLineDisableLineFix &&
      (mLastStr->empty() || ArabicHelper::Instance()->IsSingleLine(bindingText, *mLastStr));
  return isOneLine ? mLineSpacing : -mLineSpacing;
}

TextAnchor LocalizeLayoutText::alignment(bool fixes) const {
  if (!EnableAlignmentFix || !fixes || !mEnableAnchorFix) return mTextAnchor;
  // 3, the left of the middle row, becomes 5, its right. 4 and 5 stay as they are, and values
  // outside of 0 to 8 throw.
  const int place = static_cast<int>(mTextAnchor);
  if (place < 0 || place > 8) {
    throw std::runtime_error("ConvertToArabicTextAnchor textAnchor: " + std::to_string(place));
  }
  return place % 3 == 0 ? static_cast<TextAnchor>(place + 2) : mTextAnchor;  // left becomes right
}

// --- QGUIRichTextParser ---

std::string QGUIRichTextParser::ConvertToArabicSimpleString(const std::string& originalString) {
  return toDisplayOrder(originalString);
}

std::string QGUIRichTextParser::ConvertToArabicRichString(const std::string& originalString) {
  // Takes the quotes off colours with six or eight digits: "<color='#ff8800'>" becomes
  // "<color=#ff8800>". A colour directly before a link keeps them, because RichText finds the
  // colours of its links by these quotes.
  static const Pattern quotedColor(R"((<color=)\s*['"]*(#[a-f\d]{6}|#[a-f\d]{8})['"]*>(?!<a ))",
                                   Pattern::IgnoreCase);
  return quotedColor.replaced(toDisplayOrder(originalString), "$1$2>");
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
  // Blanks are added only to texts that wrap by themselves and aren't centred.
  if (isCentred(text) || contains(shown, "\n") || IsSingleLine(text, shown)) return shown;

  // As many as find room without changing anything else. Lines that are cut off count, too.
  TextSettings settings = text->settingsFor(text->transform().rect()->rectangle().size());
  if (settings.bestFit && _textGenerator.layout(shown, settings)) {
    // The size is settled once, before blanks are added. Otherwise best fit could shrink the
    // letters to make room for them and the line count would tell nothing.
    settings.fontSize = _textGenerator.bestFitSize();
  }
  settings.bestFit = settings.truncate = false;
  auto linesWith = [&](int blanks) {
    // The generator keeps only its latest layout, so the count must be read right after it.
    _textGenerator.layout(std::string(blanks, ' ') + shown, settings);
    return _textGenerator.lineCount();
  };
  const int lines = linesWith(0);
  // Halves the range between a number that keeps the line count and one that is taken to exceed
  // it. If 5 blanks fit and 6 don't, it tries 49, 24, 12, 6, 3, 4 and 5 and stops with 5. 99
  // itself isn't tried, so 98 is the most. This relies on more blanks not leading to fewer lines.
  int most = 0, tooMany = 99;
  while (tooMany - most > 1) {
    const int blanks = (most + tooMany) / 2;
    (linesWith(blanks) == lines ? most : tooMany) = blanks;
  }
  return std::string(most, ' ') + shown;
}

bool ArabicHelper::IsSingleLine(const Ref<Label>& text, const std::string& arabicText) {
  if (auto& fix = hotfix<&ArabicHelper::IsSingleLine>) return fix(this, text, arabicText);
  const Vec2 size = text->transform().rect()->rectangle().size();
  // A box that is too narrow, or a text that can't be laid out, counts as one line. Such a text
  // gets no blanks.
  if (size.x <= s_MinSizeX || !_textGenerator.layout(arabicText, text->settingsFor(size))) {
    return true;
  }
  // With nothing cut off.
  return _textGenerator.lineCount() == 1 &&
         _textGenerator.visibleCount() == static_cast<int>(length16(arabicText));
}

// --- ArabicSwapSibling ---

void ArabicSwapSibling::reverse() {
  // The first child moves to the end of the part that is still unsorted: A B C becomes B C A, then
  // C B A.
  for (int i = transform().childCount() - 1; i >= 0; --i) {
    transform().child(0)->setSiblingIndex(i);
  }
}

void ArabicSwapSibling::onEnabled() {
  // The flag is set only if the language is "AR", as the second condition isn't reached otherwise.
  // Being enabled twice doesn't turn the order back.
  if (currentLanguage() != "AR" || std::exchange(_swaped, true)) return;
  reverse();
}

void ArabicSwapSibling::onDisabled() {
  // Depends on the flag and not on the language, so the order is restored even if the language has
  // changed in between.
  if (std::exchange(_swaped, false)) reverse();
}

// --- Languages ---

const char* const Languages::Text = kLaunchTexts;

std::string Languages::GetConvertArabicString(const std::string& key) {
  // Only these two names are converted. Other keys come back unchanged.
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
  c.state<&LocalizeLayoutText::mLastStr, &LocalizeLayoutText::mForceRTLFix,
          &LocalizeLayoutText::mEnableAnchorFix, &LocalizeLayoutText::mLineSpacing>();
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
