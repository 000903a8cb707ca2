/*
 * Draws text on a canvas. The layout works in pixels, scaled by the canvas, and what it returns is
 * divided by the same factor to get back to canvas units, for the mesh as well as for the
 * preferred sizes. The letters lie in a texture of the font, so a listener marks the labels
 * whenever a font moves them.
 */
#include "engine/canvas/label.h"

#include "engine/base/text.h"
#include "engine/canvas/canvas.h"
#include "engine/render/material.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// Both halves of a surrogate pair as one character. They are written with the byte 0xED.
std::string joined(const std::string& text) {
  // The search spares most texts the conversion. Characters from U+D000 to U+D7FF begin with this
  // byte too, and come through the round trip unchanged.
  return text.find('\xED') == text.npos ? text : utf8(utf16(text));
}

// Texts keep places in the textures of their fonts.
const ListenerId fontListener = Font::textureRebuilt.add([](Font* font) {
  for (Component* component : findComponents(classOf<Label>())) {
    auto& label = static_cast<Label&>(*component);
    if (label.font() != font) continue;
    // The font may have a new texture, which concerns the material, and new coordinates, which
    // concern the mesh. The size of the text stays, so layout isn't marked.
    label.markMaterialDirty();
    label.markVerticesDirty();
  }
});

}  // namespace

void Label::onEnabled() {
  Graphic::onEnabled();
  drawSlot().setSharp(true);
}

void Label::setText(const std::string& text) {
  std::string value = joined(text);
  // Compares the joined form, since that is what `text_` holds. Compared unjoined, a text with
  // surrogate pairs would look new at each call.
  if (value == text_) return;
  text_ = std::move(value);
  markVerticesDirty();
  markLayoutDirty();
}

void Label::setFont(Font* font) {
  if (settings_.font == font) return;
  settings_.font = font;
  // Texture, mesh and preferred size all depend on the font.
  markAllDirty();
}

// Works on a copy: extents, pivot, scale and colour are read afresh from the object at each call
// and never written back to `settings_`.
TextSettings Label::settingsFor(Vec2 extents) const {
  TextSettings settings = settings_;
  settings.extents = extents;
  settings.pivot = transform().rect()->pivot();
  settings.scaleFactor = pixelsPerUnit();
  settings.color = color();
  return settings;
}

float Label::pixelsPerUnit() const {
  const Canvas* canvas = this->canvas();
  // Without a canvas a unit is one pixel; callers divide by this.
  return canvas ? canvas->scaleFactor() : 1;
}

Texture* Label::mainTexture() const { return font() ? font()->texture() : Graphic::mainTexture(); }

float Label::preferredSize(int axis) const {
  // The height is asked for at the width the rectangle has now, so it is right only once the width
  // is settled. A result of 60 pixels at a scale of 2 gives 30 units.
  const TextSettings settings = settingsFor({pixelAdjustedRect().width, 0});
  const float pixels = axis == 0 ? layout_.preferredWidth(text(), settings)
                                 : layout_.preferredHeight(text(), settings);
  return pixels / settings.scaleFactor;
}

void Label::populate(MeshBuilder& builder) {
  // When the layout fails, the mesh stays empty, as the builder was cleared before.
  if (!layout_.layout(text(), settingsFor(pixelAdjustedRect().size()))) return;
  addQuads(builder, layout_.vertices());
}

void Label::addQuads(MeshBuilder& builder, const std::vector<UiVertex>& vertices) const {
  const float unit = 1 / pixelsPerUnit();
  // Four vertices make a letter's quad; an incomplete group at the end is left out, so 10 vertices
  // give 2 quads.
  for (size_t i = 0; i + 3 < vertices.size(); i += 4) {
    UiVertex corners[] = {vertices[i], vertices[i + 1], vertices[i + 2], vertices[i + 3]};
    // Changes the copies in `corners`, not the layout's own vertices, which stay in pixels.
    for (UiVertex& corner : corners) corner.position *= unit;
    builder.addQuad(corners);
  }
}

void Label::describe(Class<Label>& c) {
  c.name("Label").base<Graphic>().implements<LayoutElement>();
  c.property<&Label::text, &Label::setText>().stored();
  c.property<&Label::font, &Label::setFont>().stored();
  c.property<&Label::fontSize, &Label::setFontSize>().stored();
  c.property<&Label::fontStyle, &Label::setFontStyle>().stored();
  c.property<&Label::lineSpacing, &Label::setLineSpacing>().stored();
  c.property<&Label::alignment, &Label::setAlignment>().stored();
  c.property<&Label::bestFit, &Label::setBestFit>().stored();
  c.property<&Label::minSize, &Label::setMinSize>().stored();
  c.property<&Label::maxSize, &Label::setMaxSize>().stored();
  c.property<&Label::wrap, &Label::setWrap>().stored();
  c.property<&Label::truncate, &Label::setTruncate>().stored();
  c.property<&Label::richText, &Label::setRichText>().stored();
  // These are worked out from text, settings and canvas, so they have no setter.
  c.property<&Label::pixelsPerUnit>();
  c.property<&Label::preferredWidth>();
  c.property<&Label::preferredHeight>();
  c.method<&Label::settingsFor>();
}

void RightToLeftLabel::describe(Class<RightToLeftLabel>& c) {
  c.name("RightToLeftLabel").base<Label>();
  c.property<&RightToLeftLabel::rightToLeft, &RightToLeftLabel::setRightToLeft>().stored();
}

static const Enumeration anchors(
    "TextAnchor",
    constants<TextAnchor::UpperLeft, TextAnchor::UpperCenter, TextAnchor::UpperRight,
              TextAnchor::MiddleLeft, TextAnchor::MiddleCenter, TextAnchor::MiddleRight,
              TextAnchor::LowerLeft, TextAnchor::LowerCenter, TextAnchor::LowerRight>);

}  // namespace engine
