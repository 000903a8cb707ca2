// Values of the material that an image or a graphic is drawn with, for animations, which can only
// write to components.
#pragma once

#include <limits>

#include "engine/canvas/image.h"
#include "engine/render/material.h"

namespace kvrn {

using namespace engine;

// What both of the next two have: a mask that moves over the image.
class ImageMoveMask : public Component {
 public:
  Ref<Image> BindingImage;  // the one beside it, unless set
  Vec2 MoveTexureOffset{0};
  bool MoveMask = false;  // while it is enabled

  // Takes the material that the image has now.
  void CacheMaterialProperties();
  void RefreshMoveMask();

  void onCreated() override;
  void onEnabled() override;
  void onLateUpdate() override;
  void onDisabled() override;

 protected:
  template <class T>
  static void describeMask(Class<T>& c);
  virtual void rememberAmounts() {}
  // Those that have changed, or all.
  virtual void writeAmounts(Material&, bool) {}

 private:
  Ref<Material> mMaterial;
  Vec2 mMoveTexureOffset{0};
  bool mOldMoveMask = false, mForceOnce = false;
};

class AnimateImageMateriaMove final : public ImageMoveMask {
 public:
  static void describe(Class<AnimateImageMateriaMove>& c);
};

// Hue, saturation and brightness, too.
class AnimateImageMateriaHSB final : public ImageMoveMask {
 public:
  static void describe(Class<AnimateImageMateriaHSB>& c);

  float HAmount = 0, SAmount = 0, BAmount = 0;

 protected:
  void rememberAmounts() override { old_ = {HAmount, SAmount, BAmount}; }
  void writeAmounts(Material& material, bool all) override;

 private:
  Vec3 old_{0};
};

// --- Any property by its name ---

template <class T>
class ImageMaterialValue : public Component {
 public:
  explicit ImageMaterialValue(T old) : _valueOld(old) {}

  std::string _propertyName;
  T _value{};

  void onCreated() override;
  void onLateUpdate() override;

 protected:
  T _valueOld;

 private:
  Ref<Image> _image;
  Ref<Material> _materialForRendering;
  int _propertyId = 0;
};

// Transparent black isn't written until there was another colour.
class AnimateImageMaterialColor final : public ImageMaterialValue<Color> {
 public:
  static void describe(Class<AnimateImageMaterialColor>& c);
  AnimateImageMaterialColor() : ImageMaterialValue(Color{0, 0, 0, 0}) {}
};

class AnimateImageMaterialFloat final : public ImageMaterialValue<float> {
 public:
  static void describe(Class<AnimateImageMaterialFloat>& c);
  AnimateImageMaterialFloat() : ImageMaterialValue(std::numeric_limits<float>::lowest()) {}
};

class AnimateImageMaterialVector final : public ImageMaterialValue<Vec4> {
 public:
  static void describe(Class<AnimateImageMaterialVector>& c);
  AnimateImageMaterialVector() : ImageMaterialValue(Vec4(0)) {}

  // Looks for the material and the property again.
  void Refresh();
};

// How far the image has dissolved, and the colour of its edge.
class AnimateMaterial final : public Component {
 public:
  static void describe(Class<AnimateMaterial>& c);

  float _clip = 0;
  Color _rampColor = kWhite;

  void onCreated() override;
  void onLateUpdate() override { write(false); }

 private:
  void write(bool all);

  Ref<Image> _image;
  float _oldClip = 0;
  Color _oldRampColor = kWhite;
};

// Of any graphic; written in every frame.
class AnimationMaterialFloatCatch final : public Component {
 public:
  static void describe(Class<AnimationMaterialFloatCatch>& c);

  std::string propertyName;
  float value = 0;

  void onLateUpdate() override;

 private:
  Ref<Material> mat;
};

}  // namespace kvrn
