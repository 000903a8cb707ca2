/*
 * Reads font files through FreeType and answers in the terms of FontFace. A face comes from bytes
 * in memory or from a path, and either way it must pass the same check or the constructor throws.
 * Metrics and advances are read in the font's own units and divided down to a size of 1, while
 * draw sets its pixel size each time, so measuring and drawing may come in any order.
 */
#include "engine/text/font_face.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cmath>
#include <stdexcept>

namespace engine {

namespace {

// For fonts without bold and italic letters of their own.
constexpr float kBolder = 1 / 24.f;
// Numbers with 16 bits after the point: x grows by 0x3300 / 0x10000, about 0.2, of y. A point 10
// pixels up moves 2 to the right, and the base line stays where it is.
constexpr FT_Matrix kSlant = {0x10000, 0x3300, 0, 0x10000};

FT_Library library() {
  static FT_Library library = [] {
    FT_Library made;
    if (FT_Init_FreeType(&made)) throw std::runtime_error("FreeType doesn't start");
    return made;
  }();
  return library;
}

class FileFace final : public FontFace {
 public:
  explicit FileFace(Bytes file) : file_(std::move(file)) {
    // Taken from the member, since the parameter has been moved from.
    auto data = reinterpret_cast<const FT_Byte*>(file_.data());
    check(FT_New_Memory_Face(library(), data, static_cast<FT_Long>(file_.size()), 0, &face_));
  }
  FileFace(const std::string& path, FT_Long index) {
    check(FT_New_Face(library(), path.c_str(), index, &face_));
  }
  ~FileFace() override { FT_Done_Face(face_); }

  FT_Long count() const { return face_->num_faces; }
  std::string_view family() const { return face_->family_name ? face_->family_name : ""; }

  FontMetrics metrics() const override {
    const float unit = face_->units_per_EM;
    return {face_->ascender / unit, -face_->descender / unit, face_->height / unit};
  }

  std::optional<float> advance(char32_t character, int style) override {
    const FT_UInt index = FT_Get_Char_Index(face_, character);
    if (!index || FT_Load_Glyph(face_, index, FT_LOAD_NO_SCALE)) return {};
    const float advance = static_cast<float>(face_->glyph->metrics.horiAdvance);
    // Bold widens the step by as much as draw thickens the outline, 1 pixel at a size of 24.
    // Letters without a width of their own keep 0.
    return advance / face_->units_per_EM + (style & Bold && advance > 0 ? kBolder : 0);
  }

  Picture draw(char32_t character, float pixels, int style) override {
    Picture picture;
    // Counted in 64ths of a point, and at 72 dots per inch a point is a pixel: 14 pixels become
    // 896.
    FT_Set_Char_Size(face_, 0, std::lround(pixels * 64), 72, 72);
    if (FT_Load_Char(face_, character, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP)) return picture;
    FT_GlyphSlot slot = face_->glyph;
    if (style & Bold) FT_Outline_Embolden(&slot->outline, std::lround(pixels * 64 * kBolder));
    if (style & Italic) FT_Outline_Transform(&slot->outline, &kSlant);
    if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL)) return picture;

    const FT_Bitmap& bitmap = slot->bitmap;
    picture.left = slot->bitmap_left;
    picture.width = static_cast<int>(bitmap.width);
    picture.height = static_cast<int>(bitmap.rows);
    // A top of 10 with 13 rows gives -3, so the picture reaches 3 pixels below the base line.
    picture.bottom = slot->bitmap_top - picture.height;
    picture.coverage.reserve(bitmap.width * bitmap.rows);
    for (int row = picture.height - 1; row >= 0; --row) {
      const auto* line = reinterpret_cast<const Bytes::value_type*>(bitmap.buffer) +
                         static_cast<ptrdiff_t>(row) * bitmap.pitch;
      picture.coverage.insert(picture.coverage.end(), line, line + bitmap.width);
    }
    return picture;
  }

 private:
  // A destructor doesn't run when its constructor throws, so the face is given back here. The
  // error is tested first because face_ may still be null then.
  void check(FT_Error error) {
    if (!error && FT_IS_SCALABLE(face_)) return;
    FT_Done_Face(face_);
    throw std::runtime_error("no font, or a damaged one");
  }

  Bytes file_;  // FreeType reads from it all the time
  FT_Face face_ = nullptr;
};

}  // namespace

std::unique_ptr<FontFace> readFontFile(Bytes file) {
  return std::make_unique<FileFace>(std::move(file));
}
std::unique_ptr<FontFace> openFontFile(const std::string& path, std::string_view word) {
  auto first = std::make_unique<FileFace>(path, 0);
  // The blank asks for a whole word: "TC" finds "Noto Sans CJK TC" but no name that merely ends in
  // those letters.
  const std::string end = " " + std::string(word);
  for (FT_Long i = 0; i < first->count() && !word.empty(); ++i) {
    auto face = std::make_unique<FileFace>(path, i);
    if (face->family().ends_with(end)) return face;
  }
  return first;
}

}  // namespace engine
