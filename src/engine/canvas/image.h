// A sprite on a canvas.
#pragma once

#include "engine/canvas/graphic.h"
#include "engine/canvas/layout_element.h"

namespace engine {

class Sprite;

enum class ImageType { Simple, Sliced, Tiled, Filled };
enum class FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 };

class Image : public Graphic, public LayoutElement {
 public:
  static void describe(Class<Image>& c);

  Sprite* sprite() const { return sprite_; }
  void setSprite(Sprite* sprite);
  // Shown in place of the own one, until it is set to none.
  Sprite* overrideSprite() const { return overrideSprite_ ? overrideSprite_ : sprite_; }
  void setOverrideSprite(Sprite* sprite);

  ImageType type() const { return type_; }
  void setType(ImageType type);
  float fillAmount() const { return fillAmount_; }
  void setFillAmount(float amount);  // held to 0..1
  FillMethod fillMethod() const { return fillMethod_; }
  void setFillMethod(FillMethod method);
  // The side or corner from which it fills: 0 left or bottom, 1 right or top.
  int fillOrigin() const { return fillOrigin_; }
  void setFillOrigin(int origin);
  bool fillClockwise() const { return fillClockwise_; }
  void setFillClockwise(bool clockwise);

  // Pixels of the sprite for a unit of the canvas.
  float pixelsPerUnit() const;
  // Gives the rectangle the size of the sprite.
  void setNativeSize();

  // The sprite's; without one that of the image's own material.
  Texture* mainTexture() const override;

  float minimumSize(int) const override { return 0; }
  float preferredSize(int axis) const override;

 protected:
  void populate(MeshBuilder& builder) override;

 private:
  Ref<Sprite> sprite_, overrideSprite_;
  ImageType type_ = ImageType::Simple;
  FillMethod fillMethod_ = FillMethod::Radial360;
  float fillAmount_ = 1;
  int fillOrigin_ = 0;
  bool fillClockwise_ = true;
};

// A texture on a canvas.
class RawImage : public Graphic {
 public:
  static void describe(Class<RawImage>& c);

  Texture* texture() const { return texture_; }
  void setTexture(Texture* texture);
  // The part of the texture that is shown; beyond 0..1 the texture repeats or ends as it says.
  Rect uvRect() const { return uvRect_; }
  void setUvRect(const Rect& rect);
  void setNativeSize();

  // The own texture, else that of the own material.
  Texture* mainTexture() const override;

 protected:
  void populate(MeshBuilder& builder) override;

 private:
  Ref<Texture> texture_;
  Rect uvRect_{0, 0, 1, 1};
};

}  // namespace engine
