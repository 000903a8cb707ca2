// Texts on a canvas.
#pragma once

#include "engine/canvas/graphic.h"
#include "engine/canvas/layout_element.h"
#include "engine/text/text_layout.h"

namespace engine {

class Label : public Graphic, public LayoutElement {
 public:
  static void describe(Class<Label>& c);

  // A half of a surrogate pair is kept and draws nothing; it joins the other half when that
  // follows.
  virtual const std::string& text() const { return text_; }
  // Marks the vertices, then the layout.
  virtual void setText(const std::string& text);

  Font* font() const { return settings_.font; }  // none draws nothing
  void setFont(Font* font);
  int fontSize() const { return settings_.fontSize; }
  void setFontSize(int size) { change(settings_.fontSize, std::max(size, 0)); }
  int fontStyle() const { return settings_.fontStyle; }
  void setFontStyle(int style) { change(settings_.fontStyle, style); }
  float lineSpacing() const { return settings_.lineSpacing; }
  void setLineSpacing(float spacing) { change(settings_.lineSpacing, spacing); }
  TextAnchor alignment() const { return settings_.anchor; }
  void setAlignment(TextAnchor anchor) { change(settings_.anchor, anchor); }
  bool bestFit() const { return settings_.bestFit; }
  void setBestFit(bool on) { change(settings_.bestFit, on); }
  int minSize() const { return settings_.minSize; }
  void setMinSize(int size) { change(settings_.minSize, size); }
  int maxSize() const { return settings_.maxSize; }
  void setMaxSize(int size) { change(settings_.maxSize, size); }
  bool wrap() const { return settings_.wrap; }
  void setWrap(bool wrap) { change(settings_.wrap, wrap); }
  bool truncate() const { return settings_.truncate; }
  void setTruncate(bool truncate) { change(settings_.truncate, truncate); }
  bool richText() const { return settings_.richText; }
  void setRichText(bool rich) { change(settings_.richText, rich); }

  // How it lays texts out in a space of that size.
  TextSettings settingsFor(Vec2 extents) const;
  // Its own, for trials as well.
  TextLayout& textLayout() const { return layout_; }
  // The scale factor of its canvas.
  float pixelsPerUnit() const;

  // In units of the canvas; the height at the width that it has.
  float preferredWidth() const { return preferredSize(0); }
  float preferredHeight() const { return preferredSize(1); }

  // The one with the letters of the font.
  Texture* mainTexture() const override;

  float minimumSize(int) const override { return 0; }
  float preferredSize(int axis) const override;

  void onEnabled() override;

 protected:
  void populate(MeshBuilder& builder) override;
  // Adds the quads of a laid out text, which is in pixels.
  void addQuads(MeshBuilder& builder, const std::vector<UiVertex>& vertices) const;

  template <class T>
  void change(T& field, T value) {
    if (std::exchange(field, value) == value) return;
    markVerticesDirty();
    markLayoutDirty();
  }
  TextSettings settings_;

 private:
  std::string text_;
  mutable TextLayout layout_;
};

// For languages that run from right to left: with the switch on, the text is written in reading
// order and drawn in display order.
class RightToLeftLabel final : public Label {
 public:
  static void describe(Class<RightToLeftLabel>& c);

  bool rightToLeft() const { return settings_.rightToLeft; }
  void setRightToLeft(bool on) { change(settings_.rightToLeft, on); }
};

}  // namespace engine
