/*
 * Carries values that animations set on components into the material an image is drawn with, late
 * in each frame. Most writers here remember what they wrote last and skip the material while
 * nothing differs; the float catcher keeps no old value and writes each frame. ImageMoveMask and
 * ImageMaterialValue hold on to the material they found, so a swap has to reach them through
 * CacheMaterialProperties, or in the templates through the doomed check or a new onCreated.
 * AnimateMaterial asks its image afresh on every write.
 */
#include "fx/parts/image_materials.h"

#include "engine/base/scalars.h"
#include "engine/scene/renewal.h"

namespace kvrn {

// --- ImageMoveMask ---

void ImageMoveMask::onCreated() {
  if (!BindingImage) BindingImage = object().get<Image>();
}

// The flags are set after caching, because caching records the present offset and amounts as if
// they were written already. mForceOnce makes the next onLateUpdate write them all the same.
void ImageMoveMask::onEnabled() {
  CacheMaterialProperties();
  MoveMask = mForceOnce = true;
  RefreshMoveMask();
}

// The mask is switched off at once instead of leaving the changed flag to a later onLateUpdate.
void ImageMoveMask::onDisabled() {
  MoveMask = false;
  RefreshMoveMask();
}

// Only the mask factor goes to the material here; the offset and amounts just become the baseline
// that onLateUpdate compares with. With no material, the next updates do nothing.
void ImageMoveMask::CacheMaterialProperties() {
  if (BindingImage) mMaterial = BindingImage->materialForRendering();
  mMoveTexureOffset = MoveTexureOffset;
  if (!mMaterial) return;
  rememberAmounts();
  RefreshMoveMask();
}

void ImageMoveMask::RefreshMoveMask() {
  static const ShaderProperty factor = "_MoveMaskFactor";
  if (mMaterial) mMaterial->setNumber(factor, MoveMask);
  mOldMoveMask = MoveMask;
}

void ImageMoveMask::onLateUpdate() {
  static const ShaderProperty texture = "_MoveMaskTex";
  if (!mMaterial) return;
  if (mForceOnce || MoveTexureOffset != mMoveTexureOffset) {
    mMaterial->setTextureOffset(texture, MoveTexureOffset);
    mMoveTexureOffset = MoveTexureOffset;
  }
  writeAmounts(*mMaterial, mForceOnce);
  if (MoveMask != mOldMoveMask) RefreshMoveMask();
  // Cleared last, since both the offset and the amounts above depend on it.
  mForceOnce = false;
}

// Each amount is compared by itself: going from (0, 0.5, 0) to (0.2, 0.5, 0) writes _HAmount
// alone, unless all are asked for.
void AnimateImageMateriaHSB::writeAmounts(Material& material, bool all) {
  static const ShaderProperty properties[] = {"_HAmount", "_SAmount", "_BAmount"};
  const Vec3 amounts(HAmount, SAmount, BAmount);
  for (int i = 0; i < 3; ++i) {
    if (all || amounts[i] != old_[i]) material.setNumber(properties[i], amounts[i]);
  }
  old_ = amounts;
}

// --- ImageMaterialValue ---

static bool isSame(float a, float b) { return nearlyEqual(a, b); }
// Exact, unlike the float version, which takes nearly equal values as the same.
static bool isSame(const Vec4& a, const Vec4& b) { return a == b; }
static bool isSame(const Color& a, const Color& b) { return a == b; }
static void write(Material& material, int property, float value) {
  material.setNumber(property, value);
}
static void write(Material& material, int property, Vec4 value) {
  material.setVector(property, value);
}
static void write(Material& material, int property, Color value) {
  material.setColor(property, value);
}

// Also run again by onLateUpdate and Refresh. The property's id is taken here, so a later change
// of _propertyName has no effect until then.
template <class T>
void ImageMaterialValue<T>::onCreated() {
  _image = object().template get<Image>();
  _materialForRendering = _image ? _image->materialForRendering() : nullptr;
  _propertyId = ShaderProperty(_propertyName).id;
}

template <class T>
void ImageMaterialValue<T>::onLateUpdate() {
  // Each use of an effect may have its own. The default one belongs to all pictures.
  const bool isNew =
      isDoomed(_materialForRendering) && _image && _image->material() != Graphic::defaultMaterial();
  if (isNew) onCreated();
  // A new material hasn't received the value yet, so an unchanged one is written too. Without a
  // material _valueOld stays as it is, which keeps the change pending.
  if ((!isNew && isSame(_value, _valueOld)) || !_materialForRendering) return;
  write(*_materialForRendering, _propertyId, _value);
  _valueOld = _value;
}

// Zero as the old value has the next onLateUpdate write _value again, unless that is zero itself:
// (1, 0, 0, 0) is written, (0, 0, 0, 0) is not.
void AnimateImageMaterialVector::Refresh() {
  onCreated();
  _valueOld = Vec4(0);
}

// --- Others ---

void AnimateMaterial::onCreated() {
  _image = object().get<Image>();
  write(true);
}

// A renewal writes both values again, even if neither has changed.
static const ListenerId renewing =
    onRenewed<AnimateMaterial>([](AnimateMaterial& self) { self.onCreated(); });

// Returns before the old values are touched when there is no material, so a change made meanwhile
// is still written later.
void AnimateMaterial::write(bool all) {
  static const ShaderProperty clip = "_Clip", rampColor = "_RampColor";
  Material* material = _image ? _image->materialForRendering() : nullptr;
  if (!material) return;
  if (all || !nearlyEqual(_clip, _oldClip)) {
    material->setNumber(clip, _clip);
    _oldClip = _clip;
  }
  if (all || _rampColor != _oldRampColor) {
    material->setColor(rampColor, _rampColor);
    _oldRampColor = _rampColor;
  }
}

// The first material found is kept, and the graphic's is not taken again while that one is there.
void AnimationMaterialFloatCatch::onLateUpdate() {
  const auto* graphic = object().get<Graphic>();
  if (!mat && graphic) mat = graphic->material();
  if (mat) mat->setNumber(propertyName, value);
}

// --- Descriptions ---

template <class T>
void ImageMoveMask::describeMask(Class<T>& c) {
  // Registered for T, the concrete class, because ImageMoveMask has no description of its own.
  c.template field<&T::BindingImage>();
  c.template field<&T::MoveTexureOffset>();
  c.template field<&T::MoveMask>();
  c.template method<&T::CacheMaterialProperties>();
  c.template method<&T::RefreshMoveMask>();
}

void AnimateImageMateriaMove::describe(Class<AnimateImageMateriaMove>& c) {
  c.name("AnimateImageMateriaMove").base<Component>();
  describeMask(c);
}

void AnimateImageMateriaHSB::describe(Class<AnimateImageMateriaHSB>& c) {
  c.name("AnimateImageMateriaHSB").base<Component>();
  describeMask(c);
  c.fields<&AnimateImageMateriaHSB::HAmount, &AnimateImageMateriaHSB::SAmount,
           &AnimateImageMateriaHSB::BAmount>();
}

template <class T>
static void describeValue(Class<T>& c) {
  c.template base<Component>();
  c.template field<&T::_propertyName>();
  c.template field<&T::_value>();
}

void AnimateImageMaterialColor::describe(Class<AnimateImageMaterialColor>& c) {
  c.name("AnimateImageMaterialColor");
  describeValue(c);
}

void AnimateImageMaterialFloat::describe(Class<AnimateImageMaterialFloat>& c) {
  c.name("AnimateImageMaterialFloat");
  describeValue(c);
}

void AnimateImageMaterialVector::describe(Class<AnimateImageMaterialVector>& c) {
  c.name("AnimateImageMaterialVector");
  describeValue(c);
  c.method<&AnimateImageMaterialVector::Refresh>();
}

void AnimateMaterial::describe(Class<AnimateMaterial>& c) {
  c.name("AnimateMaterial").base<Component>();
  c.fields<&AnimateMaterial::_clip, &AnimateMaterial::_rampColor>();
}

void AnimationMaterialFloatCatch::describe(Class<AnimationMaterialFloatCatch>& c) {
  c.name("AnimationMaterialFloatCatch").base<Component>();
  c.fields<&AnimationMaterialFloatCatch::propertyName, &AnimationMaterialFloatCatch::value>();
}

}  // namespace kvrn
