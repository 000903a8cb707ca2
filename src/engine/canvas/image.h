// Pictures on a canvas.
#pragma once

#include "engine/canvas/graphic.h"
#include "engine/canvas/layout_element.h"

namespace engine {

class Sprite;
struct PictureMesh;

enum class ImageType {
  Simple,
  Sliced,  // corners keep their size, the rest is stretched
  Tiled,
  Filled  // a part of the picture, as far as the fill amount says
};

// What a filled image turns about: for Radial90 a corner, for Radial180 the middle of a side.
enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

class Image : public Graphic, public LayoutElement {
 public:
  static void describe(Class<Image>& c);

  Sprite* sprite() const { return sprite_; }
  void setSprite(Sprite* sprite);
  // What is shown: the one set here, or the own one after setting none.
  Sprite* overrideSprite() const { return override_ ? override_.get() : sprite_.get(); }
  void setOverrideSprite(Sprite* sprite);

  ImageType type() const { return type_; }
  void setType(ImageType type) { change(type_, type); }
  float fillAmount() const { return fillAmount_; }
  void setFillAmount(float amount);  // held to 0..1
  FillMethod fillMethod() const { return fillMethod_; }
  void setFillMethod(FillMethod method) { change(fillMethod_, method); }
  // Where it begins. Horizontal: left, right. Vertical: bottom, top. Radial90: bottom left, top
  // left, top right, bottom right. Radial180: bottom, left, top, right. Radial360: bottom, right,
  // top, left.
  int fillOrigin() const { return fillOrigin_; }
  void setFillOrigin(int origin) { change(fillOrigin_, origin); }
  bool fillClockwise() const { return fillClockwise_; }
  void setFillClockwise(bool clockwise) { change(fillClockwise_, clockwise); }

  // Pixels of the sprite to a unit of the canvas.
  float pixelsPerUnit() const;
  // Gives the rectangle the size of the sprite.
  void setNativeSize();

  // The sprite's; without a sprite that of the image's own material.
  Texture* mainTexture() const override;

  float minimumSize(int) const override { return 0; }
  float preferredSize(int axis) const override;

 protected:
  void populate(MeshBuilder& builder) override;
  bool showsMaterial() const override;

 private:
  template <class T>
  void change(T& field, T value) {
    if (std::exchange(field, value) != value) markVerticesDirty();
  }

  void fill(const PictureMesh& mesh) const;

  Ref<Sprite> sprite_, override_;
  ImageType type_ = ImageType::Simple;
  FillMethod fillMethod_ = FillMethod::Radial360;
  float fillAmount_ = 1;
  int fillOrigin_ = 0;
  bool fillClockwise_ = true;
};

// A whole texture.
class RawImage : public Graphic {
 public:
  static void describe(Class<RawImage>& c);

  Texture* texture() const { return texture_; }
  void setTexture(Texture* texture);
  // The part that is shown. Beyond 0..1, the texture goes on as its wrapping says.
  Rect uvRect() const { return uvRect_; }
  void setUvRect(const Rect& rect);
  void setNativeSize();

  // Its own, else that of its own material.
  Texture* mainTexture() const override;

 protected:
  void populate(MeshBuilder& builder) override;
  bool showsMaterial() const override;

 private:
  Ref<Texture> texture_;
  Rect uvRect_{0, 0, 1, 1};
};

}  // namespace engine
