// A text on a canvas.
#pragma once

#include "engine/canvas/graphic.h"
#include "engine/canvas/layout_element.h"
#include "engine/canvas/text_layout.h"

namespace engine {

class Label : public Graphic, public LayoutElement {
 public:
  static void describe(Class<Label>& c);

  virtual const std::string& text() const { return text_; }
  // Marks the vertices, then the layout.
  virtual void setText(const std::string& text);

  // None draws nothing.
  Font* font() const { return settings_.font; }
  void setFont(Font* font);
  int fontSize() const { return settings_.fontSize; }
  void setFontSize(int size);
  int fontStyle() const { return settings_.fontStyle; }
  void setFontStyle(int style);
  float lineSpacing() const { return settings_.lineSpacing; }
  void setLineSpacing(float spacing);
  TextAnchor alignment() const { return settings_.anchor; }
  void setAlignment(TextAnchor anchor);
  bool bestFit() const { return settings_.bestFit; }
  void setBestFit(bool on);
  int bestFitMinSize() const { return settings_.minSize; }
  void setBestFitMinSize(int size);
  int bestFitMaxSize() const { return settings_.maxSize; }
  void setBestFitMaxSize(int size);
  bool wraps() const { return settings_.wrap; }
  void setWraps(bool wraps);
  bool truncates() const { return settings_.truncate; }
  void setTruncates(bool truncates);
  bool richText() const { return settings_.richText; }
  void setRichText(bool on);

  // How it would be laid out in a space of that size.
  TextSettings settingsFor(Vec2 extents) const;
  // Its own, for trials too.
  TextLayout& textLayout() const { return layout_; }
  // In units of the canvas. The height is that at the present width.
  float preferredWidth() const { return preferredSize(0); }
  float preferredHeight() const { return preferredSize(1); }
  // The canvas's scale factor.
  float pixelsPerUnit() const;

  // The font's letters.
  Texture* mainTexture() const override;

  float minimumSize(int) const override { return 0; }
  float preferredSize(int axis) const override;

  void onEnabled() override;
  void onDisabled() override;

 protected:
  void populate(MeshBuilder& builder) override;
  // Lays a text out in the rectangle and adds its quads.
  void populate(MeshBuilder& builder, std::string_view text);

 private:
  template <class T>
  void change(T& field, T value);

  std::string text_;
  TextSettings settings_;
  mutable TextLayout layout_;
  ListenerId fontListener_ = 0;
};

}  // namespace engine
