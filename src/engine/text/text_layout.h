// Breaks a text into lines and places its letters.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/render/mesh_builder.h"
#include "engine/text/display_order.h"
#include "engine/text/font.h"
#include "engine/text/tags.h"

namespace engine {

// Rows from the top, each from the left; the numbers are stored.
enum class TextAnchor {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight
};

struct TextSettings {
  static void describe(Class<TextSettings>& c);

  Ref<Font> font;
  int fontSize = 14;
  int fontStyle = Normal;  // 0..3, see FontStyle
  float lineSpacing = 1;   // in line heights; negative stacks the lines upwards
  // The text is in reading order, and each line is drawn in display order. They go down in any
  // case: negative spacing is for texts that are in display order themselves.
  bool rightToLeft = false;
  TextAnchor anchor = TextAnchor::UpperLeft;
  // Takes the largest size between the two at which the whole text fits.
  bool bestFit = false;
  int minSize = 10, maxSize = 40;
  bool wrap = true;       // false: lines go on beyond the width
  bool truncate = true;   // false: lines go on beyond the height
  Vec2 extents{0};        // in units
  Vec2 pivot{0.5f};       // the point of the extents from which positions count
  float scaleFactor = 1;  // pixels for a unit
  bool richText = true;
  Color color = kWhite;

  bool operator==(const TextSettings&) const = default;
};

class TextLayout {
 public:
  // False without a font. Asked again for the same, it does nothing.
  bool layout(std::string_view text, const TextSettings& settings);
  // The next layout is done in any case.
  void invalidate() { isValid_ = false; }

  // --- Results, in pixels ---
  // Four for each letter that is drawn: top left, top right, bottom right, bottom left.
  const std::vector<UiVertex>& vertices() const { return vertices_; }
  // For each four of them the first 16-bit unit of its letter in the text.
  const std::vector<int>& units() const { return units_; }
  int lineCount() const { return static_cast<int>(lines_.size()); }
  // The 16-bit units of the text that found room, blanks and tags included.
  int visibleCount() const { return visibleCount_; }
  // What best fit has chosen; 0 when it is off.
  int bestFitSize() const { return bestFitSize_; }

  struct Line {
    int start;          // its first 16-bit unit
    float top, height;  // seen from the pivot, like the vertices
  };
  const std::vector<Line>& lines() const { return lines_; }
  size_t lineAt(int unit) const;
  // Where the pen stands before each 16-bit unit that found room, and after the last one.
  const std::vector<float>& carets() const { return carets_; }

  // --- The size that the whole text would like to have, in pixels, at its plain font size ---
  // With a new line at each "\n" only.
  float preferredWidth(std::string_view text, const TextSettings& settings);
  // At the width of the extents.
  float preferredHeight(std::string_view text, const TextSettings& settings);

 private:
  struct Letter {
    char32_t character;
    int unit;       // its first 16-bit unit in the text
    float advance;  // at a size of 1
    int size;       // what a tag says, else 0
    uint8_t style;
    bool isBlank;
    Color32 color;
    float before, after;  // where the pen stands, once it is placed
    float sizeIn(int fontSize) const { return static_cast<float>(size ? size : fontSize); }
    float widthIn(int fontSize) const { return advance * sizeIn(fontSize); }
  };
  // Lengths are in units.
  struct Row {
    size_t begin, end;  // its letters
    size_t inkEnd;      // without blanks at its end
    float width;        // without blanks at its end
    float top, height, ascent;
    float bottom() const { return top + height; }
  };

  void read(std::string_view text, const TextSettings& settings);
  void shape(Font& font);
  int unitAt(size_t letter) const {
    return letter < letters_.size() ? letters_[letter].unit : unitCount_;
  }
  void breakRows(int fontSize, float width, const TextSettings& settings);
  int findBestFit(float width, const TextSettings& settings);
  void place(int fontSize, size_t first, size_t last, const TextSettings& settings);
  float placeRow(const Row& row, float x, float baseLine, int fontSize,
                 const TextSettings& settings);
  void addQuad(const Glyph& glyph, Vec2 pen, const Letter& letter);

  // What is being laid out or measured.
  std::vector<Tag> tags_;
  std::vector<Letter> letters_;
  std::optional<DisplayOrder> order_;  // of a text from right to left
  int unitCount_ = 0;                  // of the whole text
  std::vector<Row> rows_;
  bool tearsWord_ = false;

  // The results, and what they belong to.
  std::string text_;
  TextSettings settings_;
  int textureVersion_ = 0;
  bool isValid_ = false;
  std::vector<UiVertex> vertices_;
  std::vector<int> units_;
  std::vector<Line> lines_;
  std::vector<float> carets_;
  int visibleCount_ = 0;
  int bestFitSize_ = 0;
};

}  // namespace engine
