/*
 * Builds the meshes of sprites and of plain textures and chooses the texture they are drawn with.
 * Setters compare first and mark only when something changes; the Graphic base later calls
 * `populate`, which fits the picture into the rectangle and leaves the geometry to PictureMesh.
 * Image picks between a plain, sliced, tiled or partly filled mesh, while RawImage adds a single
 * picture with its own texture coordinates. Without a picture, both fall back to the texture of
 * their own material, then to white.
 */
#include "engine/canvas/image.h"

#include "engine/base/scalars.h"
#include "engine/canvas/picture_mesh.h"
#include "engine/render/material.h"
#include "engine/render/textures/sprite.h"
#include "engine/scene/renewal.h"

namespace engine {

namespace {

// With as many pixels of a sprite to a unit, a pixel is as large as a unit of the canvas.
constexpr float kUsualPixelsPerUnit = 100;

// The default material belongs to everybody: what it shows is nobody's picture.
bool hasOwnMaterial(const Graphic& graphic) {
  return graphic.material() != Graphic::defaultMaterial();
}

Texture* ownMaterialTexture(const Graphic& graphic) {
  Texture* texture = hasOwnMaterial(graphic) ? graphic.material()->mainTexture() : nullptr;
  return texture ? texture : whiteTexture();
}

void setSize(Graphic& graphic, Vec2 size) {
  RectTransform& rect = *graphic.transform().rect();
  // Brings the anchors together in one point first, so that the size set next doesn't depend on a
  // span between them.
  rect.setAnchorMax(rect.anchorMin());
  rect.setSize(size);
}

}  // namespace

// --- Image ---

void Image::setSprite(Sprite* sprite) {
  if (sprite_ == sprite) return;
  sprite_ = sprite;
  // The sprite decides the texture, the mesh and the preferred size, so all three are marked.
  markAllDirty();
}

void Image::setOverrideSprite(Sprite* sprite) {
  if (override_ == sprite) return;
  override_ = sprite;
  markAllDirty();
}

// Overrides are dropped on renewal, after which each image shows its own sprite again.
static const ListenerId renewing =
    onRenewed<Image>([](Image& image) { image.setOverrideSprite(nullptr); });

// Clamped before the comparison: setting 1.5 on a full image marks nothing.
void Image::setFillAmount(float amount) { change(fillAmount_, clamp01(amount)); }

// A sprite with 200 pixels per unit gives 2, one with 50 gives 0.5. Without a sprite, or with a
// value that isn't positive, it is 1, so callers can divide by it.
float Image::pixelsPerUnit() const {
  const Sprite* shown = overrideSprite();
  return shown && shown->pixelsPerUnit > 0 ? shown->pixelsPerUnit / kUsualPixelsPerUnit : 1;
}

// A sprite of 200 by 100 pixels with 200 pixels per unit becomes 100 by 50. Without a sprite the
// size stays.
void Image::setNativeSize() {
  if (const Sprite* shown = overrideSprite()) {
    setSize(*this, shown->rectangle.size() / pixelsPerUnit());
  }
}

Texture* Image::mainTexture() const {
  const Sprite* shown = overrideSprite();
  if (!shown) return ownMaterialTexture(*this);
  // A sprite without a texture is drawn white; the material's texture counts only when there is no
  // sprite at all.
  return shown->texture ? shown->texture.get() : whiteTexture();
}

bool Image::showsMaterial() const { return !overrideSprite() && hasOwnMaterial(*this); }

float Image::preferredSize(int axis) const {
  const Sprite* shown = overrideSprite();
  if (!shown) return 0;
  const Vec4 border = shown->border;
  // These types can fill any size between their borders, so they ask for the borders alone.
  // Entries `axis` and `axis + 2` are the two opposite sides: 10 and 20 pixels at 2 pixels per
  // unit ask for 15.
  const bool stretches = type_ == ImageType::Sliced || type_ == ImageType::Tiled;
  const float pixels = stretches ? border[axis] + border[axis + 2] : shown->rectangle.size()[axis];
  return pixels / pixelsPerUnit();
}

void Image::populate(MeshBuilder& builder) {
  PictureMesh mesh{builder, pixelAdjustedRect(), {0, 0, 1, 1}, toColor32(color())};
  const Sprite* shown = overrideSprite();
  Vec2 pixel{1};  // in texture coordinates
  if (shown && shown->texture) {
    // Turns pixels into texture coordinates: in a texture 256 wide, a part from 64 to 128 becomes
    // 0.25 to 0.5.
    pixel = 1.f / Vec2(shown->texture->width(), shown->texture->height());
    const Rect& part = shown->rectangle;
    mesh.uv = Rect::fromCorners(part.min() * pixel, part.max() * pixel);
  }

  if (type_ == ImageType::Sliced && shown && shown->border != Vec4(0)) {
    // Too small for its borders, the image has them share what there is.
    Vec4 border = shown->border / pixelsPerUnit();
    for (int axis = 0; axis < 2; ++axis) {
      const float both = border[axis] + border[axis + 2], size = mesh.area.size()[axis];
      // The second check also keeps the division below from dividing by zero. Borders of 30 and 10
      // in a width of 20 are both halved, to 15 and 5.
      if (both <= size || both <= 0) continue;
      border[axis] *= size / both;
      border[axis + 2] *= size / both;
    }
    // The first borders are lengths in the area, perhaps shrunk; the second are texture
    // coordinates at full size. A small image therefore squeezes its borders and doesn't cut them
    // off.
    mesh.addSliced(border, shown->border * Vec4(pixel, pixel));
  } else if (type_ == ImageType::Tiled && shown) {
    mesh.addTiled(shown->rectangle.size() / pixelsPerUnit());
  } else if (type_ == ImageType::Filled && fillAmount_ < 1) {
    // At 0 the mesh stays empty. A full image takes the plain way below, as do sliced ones without
    // borders and tiled ones without a sprite.
    if (fillAmount_ > 0) fill(mesh);
  } else {
    mesh.add();
  }
}

void Image::fill(const PictureMesh& mesh) const {
  const float amount = fillAmount_;
  // Held to 0..3 because it is an index into the tables below. The straight methods take each
  // value but 0 as the far side.
  const int origin = std::clamp(fillOrigin_, 0, 3);
  // Angles are in degrees and grow counter-clockwise from the right, so clockwise is a negative
  // sweep.
  const float turn = fillClockwise_ ? -1.f : 1.f;
  const auto quarters = static_cast<float>(origin);
  switch (fillMethod_) {
    case FillMethod::Horizontal:
      // From the right with an amount of 0.25, the part begins at 0.75 and is 0.25 wide.
      return mesh.add({origin ? 1 - amount : 0, 0, amount, 1});
    case FillMethod::Vertical:
      return mesh.add({0, origin ? 1 - amount : 0, 1, amount});
    case FillMethod::Radial90: {
      constexpr Vec2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
      // The start is the edge from which the sweep runs into the picture. At the bottom left it is
      // 90, sweeping down to 0, when clockwise, and 0, sweeping up to 90, otherwise.
      return mesh.addWedge(corners[origin], 45 - 90 * quarters - 45 * turn, 90 * amount * turn);
    }
    case FillMethod::Radial180: {
      constexpr Vec2 sides[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
      // From the bottom, clockwise starts at 180 and sweeps over the top to 0; the other way
      // starts at 0.
      return mesh.addWedge(sides[origin], 90 - 90 * quarters - 90 * turn, 180 * amount * turn);
    }
    case FillMethod::Radial360:
      // A full turn begins at the same angle in both directions: -90 for the bottom, 0 for the
      // right.
      return mesh.addWedge(Vec2(0.5f), -90 + 90 * quarters, 360 * amount * turn);
  }
}

void Image::describe(Class<Image>& c) {
  c.name("Image").base<Graphic>().implements<LayoutElement>();
  c.property<&Image::sprite, &Image::setSprite>().stored();
  c.property<&Image::overrideSprite, &Image::setOverrideSprite>();
  c.property<&Image::type, &Image::setType>("imageType").stored();
  c.property<&Image::fillAmount, &Image::setFillAmount>().stored();
  c.property<&Image::fillMethod, &Image::setFillMethod>().stored();
  c.property<&Image::fillOrigin, &Image::setFillOrigin>().stored();
  c.property<&Image::fillClockwise, &Image::setFillClockwise>().stored();
  c.property<&Image::pixelsPerUnit>();
  c.method<&Image::setNativeSize>();
}

// --- RawImage ---

void RawImage::setTexture(Texture* texture) {
  if (texture_ == texture) return;
  texture_ = texture;
  // Layout isn't marked, as a raw image is no LayoutElement and asks for no size.
  markMaterialDirty();
  markVerticesDirty();
}

void RawImage::setUvRect(const Rect& rect) {
  if (std::exchange(uvRect_, rect) != rect) markVerticesDirty();
}

void RawImage::setNativeSize() {
  const Texture* shown = mainTexture();
  // Counts repeats too: a part 2 wide and 1 high of a 64 by 64 texture gives 128 by 64.
  setSize(*this, uvRect_.size() * Vec2(shown->width(), shown->height()));
}

Texture* RawImage::mainTexture() const {
  return texture_ ? texture_.get() : ownMaterialTexture(*this);
}

bool RawImage::showsMaterial() const { return !texture_ && hasOwnMaterial(*this); }

void RawImage::populate(MeshBuilder& builder) {
  PictureMesh{builder, pixelAdjustedRect(), uvRect_, toColor32(color())}.add();
}

void RawImage::describe(Class<RawImage>& c) {
  c.name("RawImage").base<Graphic>();
  c.property<&RawImage::texture, &RawImage::setTexture>().stored();
  c.property<&RawImage::uvRect, &RawImage::setUvRect>().stored();
  c.method<&RawImage::setNativeSize>();
}

static const Enumeration imageTypes(
    "ImageType",
    constants<ImageType::Simple, ImageType::Sliced, ImageType::Tiled, ImageType::Filled>);
static const Enumeration methods(
    "FillMethod", constants<FillMethod::Horizontal, FillMethod::Vertical, FillMethod::Radial90,
                            FillMethod::Radial180, FillMethod::Radial360>);

}  // namespace engine
