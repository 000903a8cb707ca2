/*
 * Changes how widgets look by way of their materials. Greying alters a shared material and counts
 * its users in greyedMaterials, so that the last one to leave restores it. For a soft mask,
 * UseSoftMaskOpt puts a SoftMaskable on the graphics below it; that one hands out a copy of the
 * material in modifyMaterial(), and onLateUpdate() writes the mask's data into these copies in
 * each frame. OnStartLoadMaterial keeps its picture off until a material has been loaded, and
 * pairs each request with one release.
 */
#include "ui/looks/material_effects.h"

#include "core/logger.h"
#include "engine/base/text.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/draw_list.h"
#include "engine/canvas/image.h"
#include "engine/render/textures/sprite.h"
#include "engine/render/textures/texture.h"
#include "engine/scene/scene_object.h"
#include "resources/resource_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- UseNegativeGreyOpt ---

namespace {

// How many widgets keep a material grey, and whether it was so before.
struct Greyed {
  int widgets = 0;
  bool before = false;
};
// Keyed by id, so an entry doesn't keep its material alive. release() erases it when the last
// widget leaves.
std::map<ObjectId, Greyed> greyedMaterials;

// SetGrey() reads the number to learn how the material was before, so number and keyword have to
// change together.
void setGrey(Material& material, bool grey) {
  material.setNumber("_Grey", grey);
  material.setKeyword("_GREY_ON", grey);
}

}  // namespace

bool UseNegativeGreyOpt::IsSupportedMaterial() const {
  const auto* graphic = object().get<Graphic>();
  // Asks for the material that is really drawn with, which may be a modifier's copy and not the
  // one assigned to the graphic.
  const Material* material = isActive() && graphic ? graphic->materialForRendering() : nullptr;
  return material && material->shader() && material->shader()->name() == supportShaderName;
}

void UseNegativeGreyOpt::SetGrey() {
  // A call on an inactive widget only leaves this wish, which onEnabled() fulfils.
  isWaiting_ = !isActive();
  // A widget that holds a material already must not be counted again, or release() would never
  // bring the count to zero.
  if (greyed_ || !IsSupportedMaterial()) return;
  greyed_ = object().get<Graphic>()->materialForRendering();
  Greyed& state = greyedMaterials[greyed_->id()];
  // Only the first widget sees the material as it was; for later ones it is grey already.
  if (state.widgets++ == 0) state.before = greyed_->number("_Grey") > 0;
  setGrey(*greyed_, true);
  RectTransform& rect = *transform().rect();
  // The depth is saved on the first move only. A second one, after the material has gone, would
  // save the -1 set below and lose the real depth.
  if (!std::exchange(isMoved_, true)) depth_ = rect.anchoredPosition3D().z;
  rect.setAnchoredPosition3D({rect.anchoredPosition(), -1});
}

void UseNegativeGreyOpt::UnSetGrey() {
  isWaiting_ = false;
  // The place is restored even if there is nothing to release, for the material may have gone
  // while the widget stayed moved.
  release();
  if (!std::exchange(isMoved_, false)) return;
  RectTransform& rect = *transform().rect();
  rect.setAnchoredPosition3D({rect.anchoredPosition(), depth_});
}

void UseNegativeGreyOpt::onEnabled() {
  // A moved widget without a material, such as a copy of a grey one, takes its own share in the
  // count here.
  if (isMoved_ || isWaiting_) SetGrey();
}

void UseNegativeGreyOpt::release() {
  // Emptied first, so that UnSetGrey() followed by onDestroyed() lowers the count once.
  const Ref<Material> material = std::exchange(greyed_, nullptr);
  if (!material) return;
  auto state = greyedMaterials.find(material->id());
  // With three widgets on a material, the first two to leave bring the count to 2 and 1 and it
  // stays grey; the third restores it.
  if (state == greyedMaterials.end() || --state->second.widgets > 0) return;
  setGrey(*material, state->second.before);
  greyedMaterials.erase(state);
}

void UseNegativeGreyOpt::onDestroyed() { release(); }

// --- UseSoftMaskOpt ---

void UseSoftMaskOpt::onEnabled() {
  AddSoftMaskableComponentsForChildren();
  InitMaskData();
  maskStateChanged(object());
}

// Once inactive, IsSupportedMaterial() refuses every material, and a SoftMaskable that is asked
// again destroys its copy and returns the base.
void UseSoftMaskOpt::onDisabled() { maskStateChanged(object()); }

void UseSoftMaskOpt::AddSoftMaskableComponentsForChildren() {
  mChildrenSoftMaskableSet.clear();
  for (Graphic* graphic : object().getAllBelow<Graphic>(Search::InactiveToo)) {
    // The mask's own picture is not to be masked by itself.
    if (&graphic->object() == &object()) continue;
    auto* maskable = graphic->object().get<SoftMaskable>();
    if (!maskable) {
      maskable = graphic->object().add<SoftMaskable>();
      // The graphic may have settled on its material before the new component could modify it, so
      // it has to ask again.
      graphic->markMaterialDirty();
    }
    mChildrenSoftMaskableSet.emplace_back(maskable);
    // Has its copy made now, which is told of the mask before it is drawn.
    graphic->materialForRendering();
  }
}

bool UseSoftMaskOpt::IsSupportedMaterial(const Material* material) const {
  if (!isActive() || !material || !material->shader()) return false;
  return std::ranges::any_of(supportShaderNames, [&](const char* name) {
    // A part of the name is enough, so a shader with something before or after the listed name
    // passes too.
    return contains(material->shader()->name(), name);
  });
}

void UseSoftMaskOpt::InitMaskData() {
  graphicMask = object().get<Graphic>();
  if (!graphicMask) return D::LogError(object().name() + "：UseSoftMask没有Graphic组件！");
  auto* image = cast<Image>(graphicMask.get());
  if (!image && !cast<RawImage>(graphicMask.get())) {
    // Without graphicMask, onLateUpdate() does nothing, so an unsuitable graphic leaves the copies
    // untouched.
    graphicMask = nullptr;
    return D::LogError("暂时只支持Mask贴图为Image和RawImage！");
  }
  const Sprite* sprite = image ? image->overrideSprite() : nullptr;
  maskTexure = sprite ? sprite->texture.get() : graphicMask->mainTexture();
  // The whole texture, which holds for a RawImage or an Image without a sprite.
  spriteUV = {0, 0, 1, 1};
  isSlice = sprite && image->type() == ImageType::Sliced;
  if (!sprite || !maskTexure) return;
  const Rect& part = sprite->rectangle;
  const Vec2 size(maskTexure->width(), maskTexure->height());
  // A sprite of 64 by 64 at (128, 0) in a texture of 256 by 128 gives (0.5, 0, 0.75, 0.5).
  spriteUV = {part.min() / size, part.max() / size};
  sliceBorder = sprite->border;
  const auto [left, bottom, right, top] =
      std::tuple(sliceBorder.x, sliceBorder.y, sliceBorder.z, sliceBorder.w);
  // The same four lines as in slicesInMask(), but as parts of the sprite. For 64 by 64 with
  // borders of 16 at the sides and 8 above and below: 0.25, 0.875, 0.75, 0.125.
  maskSlicedPre = {left / part.width, (part.height - bottom) / part.height,
                   (part.width - right) / part.width, top / part.height};
}

// Where the borders end in the mask: left, lower, right and upper line, the second and the last
// seen from the top.
Vec4 UseSoftMaskOpt::slicesInMask() const {
  const RectTransform& rect = *transform().rect();
  const Vec2 size = rect.rectangle().size(), delta = rect.sizeDelta();
  const auto [left, bottom, right, top] =
      std::tuple(sliceBorder.x, sliceBorder.y, sliceBorder.z, sliceBorder.w);
  Vec4 lines(0.5f);
  if (size.x > left + right) {
    lines.x = left / size.x;
    lines.z = (delta.x - right) / size.x;
  } else if (left + right > 0) {
    // Too narrow for both borders: the middle vanishes and both lines meet where the borders share
    // the width. Left 30 and right 10 give 0.75. Two borders of zero keep the 0.5.
    lines.x = lines.z = left / (left + right);
  }
  if (size.y > bottom + top) {
    lines.y = (delta.y - bottom) / size.y;
    lines.w = top / size.y;
  } else if (bottom + top > 0) {
    lines.y = lines.w = top / (top + bottom);
  }
  return lines;
}

void UseSoftMaskOpt::onLateUpdate() {
  if (!graphicMask) return;
  // Widgets may come at any depth, and get their graphics later.
  if (Canvas* canvas = Canvas::above(transform())) {
    const uint32_t tree = canvas->drawList().treeVersion();
    // The search runs over everything below, so it is repeated only when the canvas's tree has
    // changed.
    if (std::exchange(seenTree_, tree) != tree) AddSoftMaskableComponentsForChildren();
  }
  const RectTransform& rect = *transform().rect();
  const Rect area = rect.rectangle();
  const Vec3 low = rect.pointToWorld({area.min(), 0}), high = rect.pointToWorld({area.max(), 0});
  const Mat4 toLocal = rect.toLocal();
  // Unlike maskSlicedPre, which depends on the sprite alone, these change with the size of the
  // widget.
  const Vec4 slices = isSlice ? slicesInMask() : Vec4(0.5f);
  for (auto& child : mChildrenSoftMaskableSet) {
    // A child may be gone, or have no copy because its shader isn't supported or its graphic isn't
    // maskable.
    Material* material = child ? child->ModifiedMaterial() : nullptr;
    if (!material) continue;
    material->setNumber("_SoftMaskToggle", 1);
    material->setTexture("_MaskTex", maskTexure);
    material->setVector("_SpriteUV", spriteUV);
    material->setMatrix("_WorldToLocalMatrix", toLocal);
    material->setVector("_MaskRectSize", {area.size(), 0, 0});
    material->setVector("_MaskRectPos", {Vec2(low), Vec2(high)});
    material->setNumber("_isSlice", isSlice);
    material->setVector("_MaskSlicedPre", maskSlicedPre);
    material->setVector("_MaskSlicedPost", slices);
  }
}

// --- SoftMaskable ---

Material* SoftMaskable::modifyMaterial(Material* base) {
  // Begins at the parent, so the nearest mask above counts and a mask on the same object doesn't.
  // Once found it is kept, and looked for again only when it is gone.
  for (Transform* place = transform().parent(); place && !mParentUseSoftMaskOpt;
       place = place->parent()) {
    mParentUseSoftMaskOpt = place->object().get<UseSoftMaskOpt>();
  }
  const auto* graphic = object().get<Graphic>();
  if (!mParentUseSoftMaskOpt || !mParentUseSoftMaskOpt->IsSupportedMaterial(base) || !graphic ||
      !graphic->maskable()) {
    DestroyMaterial();
    return base;
  }
  // The same copy is returned as long as the base stays the same, so values written by
  // onLateUpdate() survive; a new base needs a new copy.
  if (mLastBaseMaterial != base || !mModifiedMaterial) {
    DestroyMaterial();
    mLastBaseMaterial = base;
    mModifiedMaterial = make<Material>(static_cast<const Material*>(base));
    mModifiedMaterial->setName(base->name() + "(Clone)");
  }
  return mModifiedMaterial;
}

void SoftMaskable::DestroyMaterial() {
  // The copy belongs to this component and is destroyed with it; the base is only forgotten.
  if (auto material = std::exchange(mModifiedMaterial, nullptr)) destroy(material);
  mLastBaseMaterial = nullptr;
}

// --- OnStartLoadMaterial ---

void OnStartLoadMaterial::onCreated() { m_Image = object().get<Image>(); }

void OnStartLoadMaterial::onEnabled() {
  if (!m_Image) return;
  if (m_MaterialPath.empty())
    return D::LogError("path is empty:  " + UIManager::GetGameObjectFullPath(&object()));
  activeTag = true;
  // Otherwise the picture would be seen with its old material until the new one arrives.
  m_Image->setEnabled(false);
  ResourceManager::Instance()
      ->GetAsset<Material>(m_MaterialPath, this)
      ->OnPromiseEvent(
          [image = m_Image](const Ref<Material>& material) {
            // The widget may have been destroyed while the material was loading, so only the image
            // is captured, and checked here.
            if (!image) return;
            image->setEnabled(true);
            image->setMaterial(material);
          },
          ResourceManager::Instance()->LogException());
}

void OnStartLoadMaterial::onDisabled() {
  if (m_MaterialPath.empty())
    return D::LogError("path is empty:  " + UIManager::GetGameObjectFullPath(&object()));
  // Releases only what onEnabled() has asked for. The path is what names the asset, so it must not
  // change in between.
  if (std::exchange(activeTag, false)) {
    ResourceManager::Instance()->DestroyOrCancelAsset(m_MaterialPath, this);
  }
}

// --- Descriptions ---

void UseNegativeGreyOpt::describe(Class<UseNegativeGreyOpt>& c) {
  c.name("UseNegativeGreyOpt").base<Component>();
  // Stored, so that a copied widget knows it has been moved and where to return. The material
  // isn't, since each widget has to be counted for itself.
  c.field<&UseNegativeGreyOpt::isMoved_>("isMoved");
  c.field<&UseNegativeGreyOpt::depth_>("depth");
  c.field<&UseNegativeGreyOpt::isWaiting_>("isWaiting");
  c.methods<&UseNegativeGreyOpt::IsSupportedMaterial, &UseNegativeGreyOpt::SetGrey,
            &UseNegativeGreyOpt::UnSetGrey>();
}

void UseSoftMaskOpt::describe(Class<UseSoftMaskOpt>& c) {
  c.name("UseSoftMaskOpt").base<Component>();
  c.method<&UseSoftMaskOpt::IsSupportedMaterial>();
}

void SoftMaskable::describe(Class<SoftMaskable>& c) {
  c.name("SoftMaskable").base<Component>().implements<MaterialModifier>();
  c.property<&SoftMaskable::ModifiedMaterial>();
}

void OnStartLoadMaterial::describe(Class<OnStartLoadMaterial>& c) {
  c.name("OnStartLoadMaterial").base<Component>();
  c.field<&OnStartLoadMaterial::m_MaterialPath>();
}

}  // namespace kvrn
