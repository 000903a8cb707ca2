/*
 * Dresses the pictures of a strip of heads, runs the state machine that spins them, and tints
 * animated heads. The setters for clear, blurred, first and last pictures all end in
 * SetImageMaterial, which makes a copy of TemplMaterial for an image on first use and keeps it in
 * mImageMatInsDic until onDestroyed. Spinning is nothing but the enabled state of AniCtrl. Apart
 * from the strip, AutoChangeDynamicHeadAlpha gathers the fade groups above it when its parents
 * change and multiplies their alphas in each update.
 */
#include "ui/controls/head_reel.h"

#include "core/global_switch_manager.h"
#include "engine/animation/canvas_skeleton.h"
#include "engine/animation/state_machine.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/render/textures/texture.h"

namespace kvrn {

// --- ZoloHeadScrollCtrl: pictures ---

Material* ZoloHeadScrollCtrl::SetImageMaterial(Image* image, Material* mat, bool openAlphaTexMask) {
  if (!image) return nullptr;
  // The lookup leaves an empty entry if there is no template yet, so a later call simply tries
  // again.
  Ref<Material>& own = mImageMatInsDic[image->id()];
  if (!own) {
    if (!TemplMaterial) return nullptr;
    own = make<Material>(TemplMaterial.get());
  }
  image->setMaterial(own);
  // The copying has to come first, or it could overwrite the mask factor set next. That factor
  // runs against the flag: 0 when the mask is open, 1 when it is not.
  if (mat) own->copyPropertiesFrom(*mat);
  own->setNumber("_AlphaTexMaskFactor", openAlphaTexMask ? 0.f : 1.f);
  return own;
}

void ZoloHeadScrollCtrl::SetImageListMaterials(const std::vector<Ref<Image>>& images, Material* mat,
                                               bool openAlphaTexMask) {
  for (auto& image : images) SetImageMaterial(image, mat, openAlphaTexMask);
}

void ZoloHeadScrollCtrl::SetClearImageMaterial(Material* mat, bool openAlphaTexMask) {
  SetImageListMaterials(ClearImageList, mat, openAlphaTexMask);
}
void ZoloHeadScrollCtrl::SetBlurImageMaterial(Material* mat, bool openAlphaTexMask) {
  SetImageListMaterials(BlurImageList, mat, openAlphaTexMask);
}
void ZoloHeadScrollCtrl::SetQuickenInitMaterial(Material* mat, bool openAlphaTexMask) {
  SetImageMaterial(QuickenInitImage, mat, openAlphaTexMask);
}

void ZoloHeadScrollCtrl::SetStopTexture(Texture* stopTex, bool openAlphaTexMask) {
  // Without a material to copy from, the picture keeps its earlier values and only the mask factor
  // and the texture change.
  Material* own = SetImageMaterial(SlowFininalImage, nullptr, openAlphaTexMask);
  if (own && stopTex) own->setMainTexture(stopTex);
}

void ZoloHeadScrollCtrl::ResetImageToEmpty(Image* image) {
  // The image's own material stays in the dictionary, and the next SetImageMaterial puts it back
  // on.
  if (image && EmptyMaterial) image->setMaterial(EmptyMaterial);
}
void ZoloHeadScrollCtrl::ResetAllImageToEmpty(const std::vector<Ref<Image>>& images) {
  for (auto& image : images) ResetImageToEmpty(image);
}
void ZoloHeadScrollCtrl::ResetAllImages() {
  ResetAllImageToEmpty(ClearImageList);
  ResetAllImageToEmpty(BlurImageList);
}

void ZoloHeadScrollCtrl::onDestroyed() {
  // The dictionary is emptied before the first material is destroyed, so it never holds one that
  // is gone.
  for (auto& [image, material] : std::exchange(mImageMatInsDic, {})) destroy(material);
}

// --- ZoloHeadScrollCtrl: spinning ---

bool ZoloHeadScrollCtrl::IsScrolling() { return AniCtrl && AniCtrl->enabled(); }

void ZoloHeadScrollCtrl::StartQuickAni(const std::string&) {
  if (!AniCtrl) return;
  // Restarting makes each spin begin anew instead of going on from where StopScroll left it.
  AniCtrl->restart();
  AniCtrl->setEnabled(true);
}
void ZoloHeadScrollCtrl::StopScroll() {
  if (AniCtrl) AniCtrl->setEnabled(false);
}
void ZoloHeadScrollCtrl::SetAnimatorParam(const std::string& paramName, bool value) {
  if (AniCtrl) AniCtrl->setBool(paramName, value);
}
SceneObject* ZoloHeadScrollCtrl::GetAnimatorGameObject() {
  return AniCtrl ? &AniCtrl->object() : nullptr;
}

// --- AutoChangeDynamicHeadAlpha ---

void AutoChangeDynamicHeadAlpha::onCreated() { _skeletonGraphic = object().get<CanvasSkeleton>(); }

void AutoChangeDynamicHeadAlpha::onParentChanged() {
  // Built anew from this object up to the root, since a move can change any of the groups above.
  _canvasGroups.clear();
  for (Transform* t = &transform(); t; t = t->parent()) {
    for (FadeGroup* group : t->object().getAll<FadeGroup>()) _canvasGroups.emplace_back(group);
  }
}

void AutoChangeDynamicHeadAlpha::onUpdate() {
  if (GlobalSwitchManager::TURN_ON_SKELAN_UPGRADE || _canvasGroups.empty()) return;
  if (!_skeletonGraphic) return;
  float alpha = 1;
  for (auto& group : _canvasGroups) {
    if (!group) return;
    alpha *= group->alpha();
  }
  Color color = kWhite;
  // Groups of 0.8 and 0.5 give 0.4, and a HideParam of 0.5 makes that 0.2, with the tint kept. At
  // a full 1 HideParam doesn't count and the head turns plain white.
  if (alpha < 1) {
    color = _skeletonGraphic->color();
    color.a = alpha * HideParam;
  }
  _skeletonGraphic->setColor(color);
}

// --- Descriptions ---

void ZoloHeadScrollCtrl::describe(Class<ZoloHeadScrollCtrl>& c) {
  using H = ZoloHeadScrollCtrl;
  c.name("ZoloHeadScrollCtrl").base<Component>();
  c.fields<&H::QuickenInitImage, &H::ClearImageList, &H::BlurImageList, &H::SlowFininalImage,
           &H::AniCtrl, &H::EmptyMaterial, &H::TemplMaterial, &H::StopTexFinish>();
  c.methods<&H::GetClearImageCount, &H::GetBlurImageCount, &H::SetClearImageMaterial,
            &H::SetBlurImageMaterial, &H::SetQuickenInitMaterial, &H::SetImageListMaterials,
            &H::SetImageMaterial, &H::ResetImageToEmpty, &H::ResetAllImageToEmpty,
            &H::ResetAllImages, &H::IsScrolling, &H::StartQuickAni, &H::StopScroll,
            &H::SetStopTexture, &H::SetAnimatorParam, &H::InvokeStopTexFinishAction,
            &H::GetAnimatorGameObject>();
}

void AutoChangeDynamicHeadAlpha::describe(Class<AutoChangeDynamicHeadAlpha>& c) {
  c.name("AutoChangeDynamicHeadAlpha").base<Component>();
  c.field<&AutoChangeDynamicHeadAlpha::HideParam>();
}

}  // namespace kvrn
