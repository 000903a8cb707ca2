/*
 * Turns a text into rows of letters and then into textured quads, lines and caret places. read
 * splits the text and applies the tags, breakRows cuts the letters into rows measured in units,
 * and place moves the rows that found room to their anchor and scales them to pixels. Each step
 * needs what the one before has left in the members. Best fit repeats only the breaking, and the
 * preferred sizes use the same letters and rows without touching the finished results.
 */
#include "engine/text/text_layout.h"

#include <cmath>
#include <limits>

#include "engine/base/text.h"

namespace engine {

namespace {

constexpr float kEndless = std::numeric_limits<float>::max();
// A text fits the width that it asked for itself, whatever was lost in rounding.
constexpr float kTolerance = 0.01f;

// Scripts that are written without blanks between the words.
bool breaksAnywhere(char32_t c) {
  return c >= 0x2E80 && (c < 0xA000 || (c >= 0xF900 && c < 0xFB00) || (c >= 0xFE30 && c < 0xFE50) ||
                         (c >= 0xFF00 && c < 0xFFF0) || (c >= 0x20000 && c < 0x40000));
}
bool endsBefore(char32_t c) {  // must not begin a line
  return std::u32string_view(U"、。，．：；！？）］｝」』】〉》〕’”…ー,.!?:;)]}%").find(c) !=
         std::u32string_view::npos;
}
bool opensAfter(char32_t c) {  // must not end one
  return std::u32string_view(U"（［｛「『【〈《〔‘“([{").find(c) != std::u32string_view::npos;
}
// After a blank a line may break anywhere but at a no-break space, and only before the first
// letter that isn't blank, so blanks stay with the line above. Without a blank, one side must
// belong to a script that breaks anywhere: "日本" can part, "ab" can't, and "本。" stays together.
bool canBreak(char32_t before, char32_t after) {
  if (isWhiteSpace(before)) return before != 0xA0 && !isWhiteSpace(after);
  if (!breaksAnywhere(before) && !breaksAnywhere(after)) return false;
  return !endsBefore(after) && !opensAfter(before);
}

// At a size of 1.
float widthOf(char32_t character, int style, Font& font) {
  if (character == '\n' || character == '\r') return 0;
  // A tab is as wide as four blanks wherever it stands; there are no tab stops.
  if (character == '\t') return 4 * font.unitAdvance(' ', style).value_or(0);
  return font.unitAdvance(character, style).value_or(0);
}

bool stacksUpwards(const TextSettings& settings) {
  return settings.lineSpacing < 0 && !settings.rightToLeft;
}

// Halves go up on both sides of zero: 2.5 becomes 3 and -2.5 becomes -2. Rounding away from zero
// would change distances around the pivot.
float rounded(float pixels) { return std::floor(pixels + 0.5f); }

}  // namespace

bool TextLayout::layout(std::string_view text, const TextSettings& settings) {
  if (!settings.font) return false;
  // Read before any glyph is asked for. If placing the letters changes the version, the stored one
  // is out of date and the next call lays out again.
  const int textureVersion = settings.font->textureVersion();
  if (isValid_ && textureVersion == textureVersion_ && text == text_ && settings == settings_) {
    return true;
  }
  isValid_ = true;
  textureVersion_ = textureVersion;
  text_ = text;
  settings_ = settings;
  read(text, settings);

  const float width = settings.wrap ? settings.extents.x : kEndless;
  bestFitSize_ = settings.bestFit ? findBestFit(width, settings) : 0;
  const int size = bestFitSize_ ? bestFitSize_ : settings.fontSize;
  // Needed after best fit too, since rows_ then holds the size that was tried last, not the one
  // chosen.
  breakRows(size, width, settings);

  // What finds no room is the end of the text: its first lines, when they are stacked upwards.
  size_t first = 0, last = rows_.size();
  const bool isUpwards = stacksUpwards(settings);
  while (settings.truncate && first < last &&
         rows_[last - 1].bottom() - rows_[first].top > settings.extents.y + kTolerance) {
    isUpwards ? ++first : --last;
  }
  place(size, first, last, settings);
  return true;
}

// The largest size at which no word is torn and nothing is cut off, else the smallest one.
int TextLayout::findBestFit(float width, const TextSettings& settings) {
  // Sizes given by tags don't shrink with the size that is tried, so they can keep a text from
  // fitting.
  auto fitsAt = [&](int size) {
    breakRows(size, width, settings);
    return !tearsWord_ &&
           (!settings.truncate || rows_.back().bottom() <= settings.extents.y + kTolerance);
  };
  // tooLarge has failed from here on, and fitting has either passed or is the smallest size, which
  // is answered untested. With 10 to 40 and 17 as the best, it tries 40, 25, 17, 21, 19 and 18.
  int fitting = std::max(settings.minSize, 1), tooLarge = std::max(fitting, settings.maxSize);
  if (fitsAt(tooLarge)) return tooLarge;
  while (fitting + 1 < tooLarge) {
    const int middle = (fitting + tooLarge) / 2;
    (fitsAt(middle) ? fitting : tooLarge) = middle;
  }
  return fitting;
}

size_t TextLayout::lineAt(int unit) const {
  const auto next =
      std::upper_bound(lines_.begin(), lines_.end(), unit,
                       [](int place, const Line& line) { return place < line.start; });
  return next == lines_.begin() ? 0 : next - lines_.begin() - 1;
}

// Adds up the advances between new lines. Unlike the width of a row, this counts blanks at the
// end.
float TextLayout::preferredWidth(std::string_view text, const TextSettings& settings) {
  if (!settings.font) return 0;
  read(text, settings);
  float widest = 0, width = 0;
  for (const Letter& letter : letters_) {
    width += letter.widthIn(settings.fontSize);
    if (letter.character == '\n') width = 0;
    widest = std::max(widest, width);
  }
  return widest * settings.scaleFactor;
}

float TextLayout::preferredHeight(std::string_view text, const TextSettings& settings) {
  if (!settings.font || text.empty()) return 0;
  read(text, settings);
  breakRows(settings.fontSize, settings.wrap ? settings.extents.x : kEndless, settings);
  return rows_.back().bottom() * settings.scaleFactor;
}

// Splits the text into letters and gives them what the tags around them say.
void TextLayout::read(std::string_view text, const TextSettings& settings) {
  letters_.clear();
  unitCount_ = 0;
  tags_.clear();
  if (settings.richText && text.find('<') != text.npos) findTags(text, tags_);

  const Color32 plain = toColor32(settings.color);
  // Counters rather than flags: in "<b>x<b>y</b>z</b>" the z is still bold, and a text that is
  // bold by its settings stays so behind a "</b>".
  int bold = settings.fontStyle & Bold ? 1 : 0, italic = settings.fontStyle & Italic ? 1 : 0;
  std::vector<int> sizes;
  std::vector<Color32> colors;
  auto apply = [&](const Tag& tag) {
    const int change = tag.opens ? 1 : -1;
    if (tag.kind == Tag::Bold) bold += change;
    if (tag.kind == Tag::Italic) italic += change;
    // The stack can't be empty at a closing tag, as findTags keeps only pairs with the opening one
    // first.
    if (tag.kind == Tag::Size) tag.opens ? sizes.push_back(tag.size) : sizes.pop_back();
    if (tag.kind == Tag::Tint) {
      Color32 color = tag.color;
      color.a = static_cast<uint8_t>(color.a * plain.a / 255);  // the whole text can fade
      tag.opens ? colors.push_back(color) : colors.pop_back();
    }
  };

  auto tag = tags_.begin();
  for (std::string_view rest = text; !rest.empty();) {
    if (tag != tags_.end() && tag->begin == text.size() - rest.size()) {
      const size_t length = tag->end - tag->begin;
      apply(*tag++);
      // Tags make no letters but take up units, so positions refer to the text as it was given: in
      // "<b>x" the x is unit 3.
      unitCount_ += static_cast<int>(length16(rest.substr(0, length)));
      rest.remove_prefix(length);
      continue;
    }
    Letter letter{};
    letter.character = takeCharacter(rest);
    letter.unit = unitCount_;
    letter.style = static_cast<uint8_t>((bold > 0 ? Bold : 0) | (italic > 0 ? Italic : 0));
    letter.size = sizes.empty() ? 0 : sizes.back();
    letter.color = colors.empty() ? plain : colors.back();
    letter.isBlank = isWhiteSpace(letter.character);
    letter.advance = widthOf(letter.character, letter.style, *settings.font);
    // Characters from 0x10000 on take two units in UTF-16.
    unitCount_ += letter.character < 0x10000 ? 1 : 2;
    letters_.push_back(letter);
  }
  order_.reset();
  if (settings.rightToLeft) shape(*settings.font);
}

void TextLayout::shape(Font& font) {
  std::vector<uint32_t> characters;
  characters.reserve(letters_.size());
  for (const Letter& letter : letters_) characters.push_back(letter.character);
  order_.emplace(characters);
  for (size_t i = 0; i < letters_.size(); ++i) {
    Letter& letter = letters_[i];
    // Puts in the character that is there once the order is made, and measures again only where it
    // differs from the old one. Both lists must match index by index.
    if (std::exchange(letter.character, characters[i]) == characters[i]) continue;
    letter.advance = widthOf(letter.character, letter.style, font);
  }
}

void TextLayout::breakRows(int fontSize, float width, const TextSettings& settings) {
  const FontMetrics& metrics = settings.font->metrics();
  // Rows are measured downwards whatever the sign; place turns them over.
  const float spacing = std::abs(settings.lineSpacing);
  rows_.clear();
  tearsWord_ = false;

  auto add = [&](size_t begin, size_t end) {
    // An empty row is as high as the plain size. Others start from 0, so a row of small letters
    // alone becomes lower.
    float size = begin == end ? static_cast<float>(fontSize) : 0, x = 0, inked = 0;
    size_t inkEnd = begin;
    for (size_t i = begin; i < end; ++i) {
      size = std::max(size, letters_[i].sizeIn(fontSize));
      x += letters_[i].widthIn(fontSize);
      if (!letters_[i].isBlank) inked = x, inkEnd = i + 1;
    }
    const float top = rows_.empty() ? 0 : rows_.back().top + rows_.back().height * spacing;
    const float height = metrics.lineHeight * size;
    const float gap = height - (metrics.ascent + metrics.descent) * size;
    rows_.push_back({begin, end, inkEnd, inked, top, height, gap / 2 + metrics.ascent * size});
  };

  size_t begin = 0, lastBreak = 0;
  float x = 0;
  for (size_t i = 0; i < letters_.size(); ++i) {
    const Letter& letter = letters_[i];
    if (letter.character == '\n') {
      add(begin, i + 1);
      begin = lastBreak = i + 1;
      x = 0;
      continue;
    }
    if (i > begin && canBreak(letters_[i - 1].character, letter.character)) lastBreak = i;
    x += letter.widthIn(fontSize);
    // Blanks at the end of a line may stand out, and every line takes one letter at least.
    if (x <= width + kTolerance || letter.isBlank || i == begin) continue;
    // No place to break since the row began, so the word is torn before this letter. As i is
    // beyond begin here, each row gets a letter and the loop comes to an end.
    if (lastBreak == begin) {
      lastBreak = i;
      tearsWord_ = true;
    }
    add(begin, lastBreak);
    begin = lastBreak;
    // The loop's own step leads back to the first letter of the new row, and what had been counted
    // beyond the break is measured again. With letters 1 wide and a width of 4, "ab cd" overflows
    // at d, breaks before c and goes on from c.
    i = begin - 1;
    x = 0;
  }
  // Runs for an empty text and after a final new line as well, so rows_ is never empty and its
  // last row can be used unasked.
  add(begin, letters_.size());
}

void TextLayout::place(int fontSize, size_t first, size_t last, const TextSettings& settings) {
  vertices_.clear();
  units_.clear();
  lines_.clear();
  carets_.clear();
  const int end = last == rows_.size() ? unitCount_ : unitAt(rows_[last].begin);
  // Counts from 0 when no first row was cut, so that tags before the first letter are included.
  visibleCount_ = first < last ? end - (first ? unitAt(rows_[first].begin) : 0) : 0;

  const int anchor = static_cast<int>(settings.anchor);
  // Column and row of the anchor as 0, 0.5 or 1: MiddleRight is 5, which gives 1 to the right and
  // 0.5 down.
  const float toRight = static_cast<float>(anchor % 3) / 2;
  const float toBottom = static_cast<float>(anchor / 3) / 2;
  const Vec2 extents = settings.extents;
  const float scale = settings.scaleFactor;
  const float height = first < last ? rows_[last - 1].bottom() - rows_[first].top : 0;
  // Seen from the pivot, with y upwards. Extents of 100, a pivot of 0.5 and a block of 40 in the
  // middle give 50 - 60 * 0.5 = 20, so the block reaches from 20 to -20.
  const float blockTop = extents.y * (1 - settings.pivot.y) - (extents.y - height) * toBottom;

  float x = 0;
  for (size_t r = first; r < last; ++r) {
    const Row& row = rows_[r];
    // When stacked upwards the last row has 0 here and stands on top, the first one at the bottom.
    const float down = stacksUpwards(settings) ? rows_[last - 1].bottom() - row.bottom() : row.top;
    const float top = blockTop - down;
    const float baseLine = rounded((top - row.ascent) * scale);
    x = (extents.x - row.width) * toRight - extents.x * settings.pivot.x;
    lines_.push_back({unitAt(row.begin), top * scale, row.height * scale});
    x = placeRow(row, x, baseLine, fontSize, settings);
  }
  // Fills the units behind the last letter, such as closing tags, and adds the place after the
  // end.
  carets_.resize(end + 1, x * scale);
}

// Answers where the pen stands after its last letter.
float TextLayout::placeRow(const Row& row, float x, float baseLine, int fontSize,
                           const TextSettings& settings) {
  if (row.begin == row.end) return x;
  const float scale = settings.scaleFactor;
  std::vector<int> order;
  if (order_) order = order_->line(row.begin, row.end);
  // Blanks at the end of a line stand out, on the left when it runs there.
  for (int i : order) {
    // Only blanks from inkEnd on are taken back. They aren't part of row.width, so without this
    // the visible letters would stand too far to the right.
    if (static_cast<size_t>(i) < row.inkEnd || !order_->runsLeft(i)) break;
    x -= letters_[i].widthIn(fontSize);
  }
  for (size_t n = row.begin; n < row.end; ++n) {
    const size_t i = order_ ? order[n - row.begin] : n;
    Letter& letter = letters_[i];
    if (!letter.isBlank) {
      const float pixels = letter.sizeIn(fontSize) * scale;
      // Only the drawn place is rounded. x stays exact, so that errors don't add up along the row.
      addQuad(settings.font->glyph(letter.character, pixels, letter.style),
              {rounded(x * scale), baseLine}, letter);
    }
    letter.before = x;
    letter.after = x += letter.widthIn(fontSize);
    // In a run to the left the pen comes from the right, so the place before the letter is its
    // right edge.
    if (order_ && order_->runsLeft(i)) std::swap(letter.before, letter.after);
  }
  // In reading order, because units must rise here: resize would cut places off again in display
  // order. Units skipped since the last letter, such as tags, get the place before this one.
  for (size_t i = row.begin; i < row.end; ++i) {
    carets_.resize(letters_[i].unit + 1, letters_[i].before * scale);
  }
  return letters_[row.end - 1].after;
}

void TextLayout::addQuad(const Glyph& glyph, Vec2 pen, const Letter& letter) {
  // A glyph without a picture adds neither corners nor a unit, which keeps units_ at one entry for
  // four vertices.
  if (glyph.box.width <= 0) return;
  units_.push_back(letter.unit);
  const Vec2 min = pen + glyph.box.min(), max = pen + glyph.box.max();
  const Vec2 uvMin = glyph.uv.min(), uvMax = glyph.uv.max();
  auto add = [&](float x, float y, float u, float v) {
    UiVertex vertex;
    vertex.position = {x, y, 0};
    vertex.uv0 = {u, v};
    vertex.color = letter.color;
    vertices_.push_back(vertex);
  };
  add(min.x, max.y, uvMin.x, uvMax.y);
  add(max.x, max.y, uvMax.x, uvMax.y);
  add(max.x, min.y, uvMax.x, uvMin.y);
  add(min.x, min.y, uvMin.x, uvMin.y);
}

// Lists all fields of the struct. A new one must be added here by hand, while the comparison that
// layout relies on includes it by itself.
void TextSettings::describe(Class<TextSettings>& c) {
  c.name("TextSettings");
  c.constructor<>();
  c.fields<&TextSettings::font, &TextSettings::fontSize, &TextSettings::fontStyle,
           &TextSettings::lineSpacing, &TextSettings::rightToLeft, &TextSettings::anchor,
           &TextSettings::bestFit, &TextSettings::minSize, &TextSettings::maxSize,
           &TextSettings::wrap, &TextSettings::truncate, &TextSettings::extents,
           &TextSettings::pivot, &TextSettings::scaleFactor, &TextSettings::richText,
           &TextSettings::color>();
}

}  // namespace engine
