/*
 * Four ways to make a text suit its box. A shared measurer searches for a font size by trial
 * layouts, and a component beside a label applies the result in the late update when text or font
 * has changed. A label of its own kind cuts its string into lines instead, and keeps the cut until
 * its vertices are marked dirty. The last component listens for that same mark and swaps blanks
 * for ones that don't break. Methods of the replaceable classes first look for a hotfix, and leave
 * the whole call to it if there is one.
 */
#include "ui/text/text_fitting.h"

#include <numeric>

#include "core/global_switch_manager.h"
#include "core/logger.h"
#include "engine/base/text.h"
#include "engine/canvas/layout_element.h"
#include "engine/scene/renewal.h"
#include "engine/text/tags.h"

namespace kvrn {

// --- BestFontSizeManager ---

BestFontSizeManager::BestFontSizeManager() {
  if (auto& fix = constructorHotfix<BestFontSizeManager>) fix(this);
}

BestFontSizeManager* BestFontSizeManager::Instance() {
  if (auto& fix = hotfix<&BestFontSizeManager::Instance>) return fix();
  return Singleton<BestFontSizeManager>::Instance();
}

int32_t BestFontSizeManager::GetBestSize(const Ref<Label>& text, int32_t sizeMin, int32_t sizeMax,
                                         int32_t maxLines) {
  if (auto& fix = hotfix<&BestFontSizeManager::GetBestSize>) {
    return fix(this, text, sizeMin, sizeMax, maxLines);
  }
  // Stays -1 unless the block gets as far as its last assignment, so the caller can tell a failure
  // from a size.
  int32_t size = -1;
  D::guarded([&] {
    const auto settings = text->settingsFor(text->transform().rect()->rectangle().size());
    size = text->text().empty()
               ? settings.fontSize
               : GetBestSizeInternalOpt(text->text(), settings, sizeMin, sizeMax, maxLines);
  });
  return size;
}

int32_t BestFontSizeManager::GetBestSizeInternalOpt(const std::string& content,
                                                    const TextSettings& settings, int32_t sizeMin,
                                                    int32_t sizeMax, int32_t maxLines) {
  if (auto& fix = hotfix<&BestFontSizeManager::GetBestSizeInternalOpt>) {
    return fix(this, content, settings, sizeMin, sizeMax, maxLines);
  }
  // The largest size is tried first: a text that fits there costs a single layout. It also gives
  // the search its upper bound, a size that isn't known to fit.
  if (CheckIfAvaliableSetting(content, settings, sizeMax, maxLines) == 1) return sizeMax;
  int32_t low = sizeMin, high = sizeMax;
  // Low counts as fitting and high as too large, until they are neighbours. From 10 to 20, where
  // 13 is the largest that fits: 15 fails, 12 fits, 13 fits, 14 fails, and the midpoint of 13 and
  // 14 rounds down to 13, which is returned.
  for (;;) {
    const int32_t middle = std::midpoint(low, high);
    if (low >= middle || middle >= high) return middle;
    const int32_t fits = CheckIfAvaliableSetting(content, settings, middle, maxLines);
    if (fits == -1) return -1;
    (fits == 1 ? low : high) = middle;
  }
}

int32_t BestFontSizeManager::CheckIfAvaliableSetting(const std::string& content,
                                                     const TextSettings& settings, int32_t size,
                                                     int32_t maxLines) {
  if (auto& fix = hotfix<&BestFontSizeManager::CheckIfAvaliableSetting>) {
    return fix(this, content, settings, size, maxLines);
  }
  if (!_textGenerator.layout(content, GenerateSettings(settings, size))) return -1;
  // The number of lines isn't enough: a text cut off by its box may have few lines and still lack
  // letters. The visible ones are therefore compared with the length in 16-bit units.
  return _textGenerator.lineCount() <= maxLines &&
         _textGenerator.visibleCount() >= static_cast<int>(length16(content));
}

TextSettings BestFontSizeManager::GenerateSettings(const TextSettings& settings, int32_t size) {
  if (auto& fix = hotfix<&BestFontSizeManager::GenerateSettings>) return fix(this, settings, size);
  TextSettings trial = settings;
  // With best fit left on, the layout could pick a size other than the one on trial.
  trial.bestFit = false;
  trial.fontSize = size;
  return trial;
}

// --- TextFontSizeFitter ---

TextFontSizeFitter::TextFontSizeFitter() {
  if (auto& fix = constructorHotfix<TextFontSizeFitter>) fix(this);
}

void TextFontSizeFitter::onCreated() {
  _text = object().get<Label>();
  if (!_text) return;
  // Taken before the first fitting, which turns best fit off. The two sizes are also the range of
  // the later searches.
  _bestFitBackup = _text->bestFit();
  _resizeTextMinSizeBackup = _text->minSize();
  _resizeTextMaxSizeBackup = _text->maxSize();
}

void TextFontSizeFitter::onLateUpdate() {
  // Without a last content the comparison fails even for an empty text, so the first late update
  // fits it.
  if (!_text || (_lastContent == _text->text() && fittedFont_ == _text->font())) return;
  // A copy from before the fitting: should the text change meanwhile, the next frame sees a
  // difference and fits again.
  const std::string content = _text->text();
  fittedFont_ = _text->font();
  ChangeFontSizeInternal();
  _lastContent = content;
}

// After a renewal the same text in the same font has to be fitted once more; an empty last content
// brings that about.
const ListenerId TextFontSizeFitter::renewing_ =
    onRenewed<TextFontSizeFitter>([](TextFontSizeFitter& fitter) { fitter._lastContent.reset(); });

void TextFontSizeFitter::ChangeFontSizeInternal() {
  if (auto& fix = hotfix<&TextFontSizeFitter::ChangeFontSizeInternal>) return fix(this);
  const int32_t min = _resizeTextMinSizeBackup, max = _resizeTextMaxSizeBackup;
  // A text that doesn't wrap and truncate gets back the settings it was created with. Without a
  // label the check is false too, hence the second test.
  if (!IsShouldChangeText()) {
    if (!_text) return;
    _text->setBestFit(_bestFitBackup);
    _text->setMinSize(min);
    _text->setMaxSize(max);
    return;
  }
  const int32_t size = BestFontSizeManager::Instance()->GetBestSize(_text, min, max, _maxLines);
  // A failed measurement leaves the label as it was.
  if (size != -1) ChangeTextFontSize(_text, size);
}

bool TextFontSizeFitter::IsShouldChangeText() {
  if (auto& fix = hotfix<&TextFontSizeFitter::IsShouldChangeText>) return fix(this);
  return IsChangeTextFormat(_text);
}

bool TextFontSizeFitter::IsChangeTextFormat(const Ref<Label>& text) {
  if (auto& fix = hotfix<&TextFontSizeFitter::IsChangeTextFormat>) return fix(this, text);
  return text && text->wrap() && text->truncate();
}

void TextFontSizeFitter::ChangeTextFontSize(const Ref<Label>& text, int32_t size) {
  if (auto& fix = hotfix<&TextFontSizeFitter::ChangeTextFontSize>) return fix(this, text, size);
  // Otherwise the label's own fitting could override the size set next.
  text->setBestFit(false);
  text->setFontSize(size);
}

// --- TruncateWithSuffixText ---

int32_t TruncateWithSuffixText::RenderWidth() const {
  // The box of a centred text can't tell the width: onLateUpdate sets it to that of the cut text,
  // so reading it back would cut the text further.
  if (alignment() == TextAnchor::MiddleCenter) return renderWidth;
  return static_cast<int32_t>(transform().rect()->sizeDelta().x);
}

TextSettings TruncateWithSuffixText::settings() const {
  return settingsFor({RenderWidth(), transform().rect()->sizeDelta().y});
}

int32_t TruncateWithSuffixText::CalculateLengthOfText(const std::string& text) const {
  return static_cast<int32_t>(textLayout().preferredWidth(text, settings()) / pixelsPerUnit());
}

// Yields the letters with their byte ranges and widths. Tags are stepped over, so they take no
// width but leave gaps between the ranges. A letter whose width the font can't tell counts as 0,
// and without a font the list is empty.
std::vector<TruncateWithSuffixText::Letter> TruncateWithSuffixText::lettersOf(
    const std::string& text) const {
  std::vector<Letter> letters;
  if (!font()) return letters;
  font()->request(text, fontSize(), fontStyle());
  std::vector<Tag> tags;
  findTags(text, tags);
  auto tag = tags.begin();
  for (size_t place = 0; place < text.size();) {
    if (tag != tags.end() && tag->begin == place) {
      place = tag++->end;
      continue;
    }
    std::string_view rest = std::string_view(text).substr(place);
    const int width = font()->advance(takeCharacter(rest), fontSize(), fontStyle()).value_or(0);
    letters.push_back({place, text.size() - rest.size(), width});
    place = letters.back().end;
  }
  return letters;
}

// How many of the letters from a place on find room.
static size_t fitting(const auto& letters, size_t from, int32_t width) {
  // An exact fit counts: widths 5, 5, 5 in a room of 10 leave 5, 0, -5, which makes 2 letters. A
  // room below zero takes none.
  size_t end = from;
  while (end < letters.size() && (width -= letters[end].width) >= 0) ++end;
  return end - from;
}

int32_t TruncateWithSuffixText::StripLength(const std::string& text, int32_t maxWidth) const {
  if (!font()) return 0;
  const auto letters = lettersOf(text);
  const size_t count = fitting(letters, 0, maxWidth);
  // Ends where the first letter without room begins, so tags right before it are included. In
  // "<b>abc</b>" with letters 10 wide and a room of 20, c begins at byte 5, and the result is 5.
  const size_t end = count < letters.size() ? letters[count].begin : text.size();
  return static_cast<int32_t>(length16(std::string_view(text).substr(0, end)));
}

std::string TruncateWithSuffixText::StripLengthWithSuffix(const std::string& text) const {
  const int32_t width = RenderWidth();
  // The lines count as one long strip: with a width of 100 and 2 lines, a text 200 wide is
  // returned unchanged.
  if (width * linesNum >= CalculateLengthOfText(text)) return text;
  // What is stacked upwards is in display order, and begins at its end.
  const bool isTurned = lineSpacing() < 0;
  std::vector<Letter> letters = lettersOf(text);
  if (isTurned) std::reverse(letters.begin(), letters.end());
  std::string result;
  size_t count = 0, place = isTurned ? text.size() : 0;
  // `count` letters are used up, and `place` is the byte where the rest begins, or ends if turned.
  // Take "abcdefghij" with letters 10 wide, a suffix "..." 15 wide and 2 lines of 40: the first
  // line takes 4 letters, the second has 25 left and takes 2. That gives "abcd\nef...", or
  // "...ef\nghij" when turned.
  auto takeLine = [&](int32_t lineWidth, const std::string& end) {
    count += fitting(letters, count, lineWidth);
    const size_t from = place;
    if (count == letters.size()) {
      place = isTurned ? 0 : text.size();
    } else {
      place = isTurned ? letters[count].end : letters[count].begin;
    }
    result = isTurned ? end + text.substr(place, from - place) + result
                      : result + text.substr(from, place - from) + end;
  };
  for (int line = 1; line < linesNum; ++line) takeLine(width, "\n");
  // The suffix gets its room before the letters do. If it is wider than the line, no letter is
  // taken.
  takeLine(width - CalculateLengthOfText(suffix), suffix);

  // What the cut has left open.
  std::vector<Tag> tags;
  findTags(text, tags);
  std::vector<const Tag*> open;
  for (const Tag& tag : tags) {
    // Tags from the cut on don't matter here. When turned, the part before `place` is the one
    // dropped, and a tag still open there reaches into what is kept.
    if (tag.begin >= place) break;
    if (tag.opens) {
      open.push_back(&tag);
    } else {
      const auto opening = std::find_if(open.rbegin(), open.rend(),
                                        [&](auto* other) { return other->kind == tag.kind; });
      // A reverse iterator's base lies one element behind it; the step forward makes both mean the
      // same element, the innermost open tag of this kind.
      open.erase(std::next(opening).base());
    }
  }
  // From the innermost outwards: after an open b and i, the i is closed before the b. When turned,
  // the opening tags go in front, so the outermost one is put there last and comes first.
  for (size_t i = open.size(); i-- > 0;) {
    const Tag& tag = *open[i];
    result =
        isTurned ? text.substr(tag.begin, tag.end - tag.begin) + result : result + endTag(tag.kind);
  }
  return result;
}

void TruncateWithSuffixText::markVerticesDirty() {
  // The next cut() then works anew, whether drawing or the late update asks for it first.
  isCut_ = false;
  Label::markVerticesDirty();
}

void TruncateWithSuffixText::cut() {
  if (!std::exchange(isCut_, true)) outputStr = StripLengthWithSuffix(text());
}

void TruncateWithSuffixText::populate(MeshBuilder& builder) {
  if (!font()) return;
  cut();
  TextSettings asked = settings();
  if (outputStr != text()) asked.wrap = false;  // it has its lines
  if (textLayout().layout(outputStr, asked)) addQuads(builder, textLayout().vertices());
}

void TruncateWithSuffixText::onLateUpdate() {
  if (alignment() != TextAnchor::MiddleCenter) return;
  cut();
  // The same output in the same font leaves the box alone, so it isn't resized in each frame.
  if (outputStr == lastOutputStr && measuredFont_ == font()) return;
  lastOutputStr = outputStr;
  measuredFont_ = font();
  RectTransform& rect = *transform().rect();
  rect.setSizeDelta({CalculateLengthOfText(outputStr), rect.sizeDelta().y});
}

// No font differs from the one in use, so the next late update measures again though the output is
// the same.
const ListenerId TruncateWithSuffixText::renewing_ = onRenewed<TruncateWithSuffixText>(
    [](TruncateWithSuffixText& text) { text.measuredFont_ = nullptr; });

// --- TextSpaceReplacementUtil ---

void TextSpaceReplacementUtil::onCreated() {
  // The switch is read once, at creation; with it off, no label is kept and the other methods have
  // nothing to do.
  if (!GlobalSwitchManager::TURN_ON_UI_TEXTSPACEREPLACEMENT_SWITCHER) return;
  text = object().get<Label>();
  if (!text) return;
  // The listener lives in the label, so it checks that this component is still there.
  listener_ = text->verticesDirtied.add([self = Ref(this)] {
    if (self) self->OnTextContentChange();
  });
}

void TextSpaceReplacementUtil::onDestroyed() {
  if (text) text->verticesDirtied.remove(listener_);
}

void TextSpaceReplacementUtil::OnTextContentChange() {
  if (!text || !contains(text->text(), " ")) return;
  const std::string& old = text->text();
  std::vector<Tag> tags;  // those need their blanks
  if (text->richText()) findTags(old, tags);
  std::string result;
  size_t place = 0;
  auto replaceUpTo = [&](size_t end) {
    result += replaceAll(std::string_view(old).substr(place, end - place), " ", no_breaking_space);
  };
  for (const Tag& tag : tags) {
    replaceUpTo(tag.begin);
    result += old.substr(tag.begin, tag.end - tag.begin);
    place = tag.end;
  }
  replaceUpTo(old.size());
  // Setting the text may mark the vertices dirty and lead back here. By then the blanks outside
  // tags are replaced, the result equals the text, and it ends.
  if (result != old) text->setText(result);
}

// --- Descriptions ---

void BestFontSizeManager::describe(Class<BestFontSizeManager>& c) {
  using M = BestFontSizeManager;
  c.name("BestFontSizeManager").base<Object>();
  c.property<&M::Instance>();
  c.methods<&M::GetBestSize, &M::GetBestSizeInternalOpt, &M::CheckIfAvaliableSetting,
            &M::GenerateSettings>();
}

void TextFontSizeFitter::describe(Class<TextFontSizeFitter>& c) {
  using F = TextFontSizeFitter;
  c.name("TextFontSizeFitter").base<Component>();
  c.field<&F::_maxLines>();
  c.methods<&F::ChangeFontSizeInternal, &F::IsShouldChangeText, &F::IsChangeTextFormat,
            &F::ChangeTextFontSize>();
  c.state<&TextFontSizeFitter::_text, &TextFontSizeFitter::_bestFitBackup,
          &TextFontSizeFitter::_resizeTextMinSizeBackup,
          &TextFontSizeFitter::_resizeTextMaxSizeBackup, &TextFontSizeFitter::_lastContent>();
}

void TruncateWithSuffixText::describe(Class<TruncateWithSuffixText>& c) {
  using T = TruncateWithSuffixText;
  c.name("TruncateWithSuffixText").base<Label>();
  c.fields<&T::renderWidth, &T::linesNum>();
  c.property<&T::Suffix, &T::setSuffix>("Suffix").stored();
  c.property<&T::RenderWidth>();
  c.methods<&T::CalculateLengthOfText, &T::StripLength, &T::StripLengthWithSuffix>();
}

void TextSpaceReplacementUtil::describe(Class<TextSpaceReplacementUtil>& c) {
  c.name("TextSpaceReplacementUtil").base<Component>();
  c.method<&TextSpaceReplacementUtil::OnTextContentChange>();
}

}  // namespace kvrn
