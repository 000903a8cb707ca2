/*
 * Switches the colour or picture of the widget beside it to a list entry picked by name. Setting a
 * name stores it and, if the auto flag is on, applies the entry at once; the Update methods that
 * take a name apply an entry without storing it. Both kinds look up the sibling component on each
 * use and do nothing without it. The colour kind can also blend two entries on every update while
 * its flag is on, and then paints over whatever was set by name.
 */
#include "fx/parts/named_presets.h"

#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/render/textures/sprite.h"
#include "engine/scene/renewal.h"

namespace kvrn {

// --- MultiColorCtrl ---

void MultiColorCtrl::setColorName(const std::string& name) {
  // The same name again does nothing, even if the list has changed since; UpdateColor repaints in
  // that case.
  if (name == mColorName) return;
  mColorName = name;
  if (AutoSetToGraphics) UpdateColor(name);
}

// Renewal empties the name. Otherwise setting the same name afterwards would stop at the
// comparison in setColorName and paint nothing.
const ListenerId MultiColorCtrl::renewing_ =
    onRenewed<MultiColorCtrl>([](MultiColorCtrl& self) { self.mColorName.clear(); });

void MultiColorCtrl::UpdateColor(const std::string& name) { show(GetColorByName(name)); }

void MultiColorCtrl::UpdateAnimation() {
  if (!PlayAni || StartColorName.empty() || EndColorName.empty()) return;
  // Progress is held within 0 and 1, so 1.5 shows the end colour. A name that isn't in the list
  // blends as white.
  show(lerp(GetColorByName(StartColorName), GetColorByName(EndColorName),
            std::clamp(AniProgress, 0.f, 1.f)));
}

void MultiColorCtrl::show(Color color) {
  if (auto* graphic = object().get<Graphic>()) graphic->setColor(color);
}

Color MultiColorCtrl::GetColorByName(const std::string& name) {
  for (const ColorCtrlItem& item : Colors) {
    if (item.ColorName == name) return item.Color;
  }
  return kWhite;
}

// --- MultiImageSourceCtrl ---

void MultiImageSourceCtrl::setSourceName(const std::string& name) {
  if (name == mSourceName) return;
  mSourceName = name;
  if (AutoSetToImage) UpdateSource(name);
}

const ListenerId MultiImageSourceCtrl::renewing_ =
    onRenewed<MultiImageSourceCtrl>([](MultiImageSourceCtrl& self) { self.mSourceName.clear(); });

void MultiImageSourceCtrl::UpdateSource(const std::string& name) {
  auto* image = object().get<Image>();
  const auto item = GetSourceCtrlItemByName(name);
  // An unknown name leaves the image as it is, whereas an unknown colour name paints white.
  if (!image || !item) return;
  if (auto* material = cast<Material>(item->Source.get())) {
    // Each branch drops the other kind first, so a sprite and a material from different entries
    // don't meet on the image.
    image->setSprite(nullptr);
    image->setMaterial(material);
  } else if (auto* sprite = cast<Sprite>(item->Source.get())) {
    image->setMaterial(nullptr);
    image->setSprite(sprite);
  }
  RectTransform* rect = transform().rect();
  // Each axis is judged alone: a Size of (200, -1) sets axis 0 to 200 and leaves axis 1.
  for (int axis : {0, 1}) {
    if (rect && item->Size[axis] > 0) rect->setSize(axis, item->Size[axis]);
  }
}

std::optional<ImageSourceCtrlItem> MultiImageSourceCtrl::GetSourceCtrlItemByName(
    const std::string& name) const {
  for (const ImageSourceCtrlItem& item : Sources) {
    if (item.SourceName == name) return item;
  }
  return {};
}

// --- Descriptions ---

void ColorCtrlItem::describe(Class<ColorCtrlItem>& c) {
  c.name("ColorCtrlItem");
  c.fields<&ColorCtrlItem::ColorName, &ColorCtrlItem::Color>();
}

void MultiColorCtrl::describe(Class<MultiColorCtrl>& c) {
  c.name("MultiColorCtrl").base<Component>();
  c.fields<&MultiColorCtrl::ColorGroupName, &MultiColorCtrl::AutoSetToGraphics,
           &MultiColorCtrl::Colors, &MultiColorCtrl::StartColorName, &MultiColorCtrl::EndColorName,
           &MultiColorCtrl::PlayAni, &MultiColorCtrl::AniProgress>();
  c.property<&MultiColorCtrl::ColorName, &MultiColorCtrl::setColorName>();
  c.methods<&MultiColorCtrl::UpdateColor, &MultiColorCtrl::UpdateAnimation,
            &MultiColorCtrl::GetColorByName>();
}

void ImageSourceCtrlItem::describe(Class<ImageSourceCtrlItem>& c) {
  c.name("ImageSourceCtrlItem");
  c.fields<&ImageSourceCtrlItem::SourceName, &ImageSourceCtrlItem::Source,
           &ImageSourceCtrlItem::Size>();
}

void MultiImageSourceCtrl::describe(Class<MultiImageSourceCtrl>& c) {
  c.name("MultiImageSourceCtrl").base<Component>();
  c.fields<&MultiImageSourceCtrl::SourceGroupName, &MultiImageSourceCtrl::AutoSetToImage,
           &MultiImageSourceCtrl::Sources>();
  c.property<&MultiImageSourceCtrl::SourceName, &MultiImageSourceCtrl::setSourceName>();
  c.methods<&MultiImageSourceCtrl::UpdateSource, &MultiImageSourceCtrl::GetSourceCtrlItemByName>();
}

}  // namespace kvrn
