/*
 * Swaps the material or sprite of an object for the one that its data names for the current
 * region. On creation a variant registers with the manager, picks its entry and requests the
 * asset; when that arrives, a stored function puts it on, and runs again when the component is
 * renewed. The manager holds plain pointers, so each variant has to take itself off the list when
 * it is destroyed.
 */
#include "fx/parts/display_variants.h"

#include "core/app_global_define.h"
#include "engine/render/textures/sprite.h"
#include "engine/scene/renewal.h"
#include "resources/resource_manager.h"

namespace kvrn {

// --- DisplayVariantManager ---

void DisplayVariantManager::UnRegister(IDisplayVariant* variant) {
  auto found = std::find(_variantList.begin(), _variantList.end(), variant);
  if (found != _variantList.end()) _variantList.erase(found);
}

bool DisplayVariantManager::IsAllFinish() {
  // An empty list counts as finished.
  return std::all_of(_variantList.begin(), _variantList.end(),
                     [](IDisplayVariant* variant) { return variant->IsFinish(); });
}

// --- The variants ---

void DisplayVariantBase::onCreated() {
  DisplayVariantManager::Instance()->Register(this);
  const std::string region = AppGlobalDefine::GetRegionName();
  for (const auto& data : _variantDataList) {
    // Without a region name nothing matches, not even an entry whose channelName is empty, and the
    // authored look stays.
    if (!region.empty() && data.channelName == region && !_variantData) _variantData = data;
  }
}

void DisplayVariantBase::onDestroyed() {
  // The path and owner are the same as in the request in load, whether the asset has arrived or is
  // still on its way.
  if (_variantData) ResourceManager::Instance()->DestroyOrCancelAsset(_variantData->path, this);
  DisplayVariantManager::Instance()->UnRegister(this);
}

template <class T>
void DisplayVariantBase::load(Callback<void(const Ref<T>&)> show) {
  if (!_variantData) return;
  ResourceManager* resources = ResourceManager::Instance();
  // Called on success and on failure alike, since an asset that fails to load must not keep
  // IsAllFinish false for good.
  auto finish = [self = Ref(this)] {
    if (self) self->_finish = true;
  };
  resources->GetAsset<T>(_variantData->path, this)
      ->OnPromiseEvent(
          [=, self = Ref(this)](const Ref<T>& asset) {
            finish();
            if (!self) return;
            // Kept so that a renewal can put the asset on again without another request.
            self->dress_ = [=] { show(asset); };
            self->dress_();
          },
          [=, log = resources->LogException()](const Failure& failure) {
            finish();
            log(failure);
          });
}

const ListenerId DisplayVariantBase::renewing_ =
    onRenewed<DisplayVariantBase>([](DisplayVariantBase& variant) {
      if (variant.dress_) variant.dress_();
    });

void RenderMaterialVariant::onCreated() {
  // This has to come first: it picks _variantData, without which load returns at once.
  DisplayVariantBase::onCreated();
  load<Material>([renderer = Ref(object().get<Renderer>())](const Ref<Material>& material) {
    // The renderer was looked up before loading and may be gone by the time the material arrives.
    if (renderer) renderer->setMaterial(material);
  });
}

void ImageSpriteVariant::onCreated() {
  DisplayVariantBase::onCreated();
  load<Sprite>([image = Ref(object().get<Image>())](const Ref<Sprite>& sprite) {
    if (image) image->setSprite(sprite);
  });
}

// --- Descriptions ---

void DisplayVariantManager::describe(Class<DisplayVariantManager>& c) {
  c.name("DisplayVariantManager").base<Object>();
}

void DisplayVariantBase::describe(Class<DisplayVariantBase>& c) {
  c.name("DisplayVariantBase").base<Component>();
  c.field<&DisplayVariantBase::_variantDataList>();
  c.property<[](const DisplayVariantBase& self) { return self._variantData; }>("VariantData");
}

void RenderMaterialVariant::describe(Class<RenderMaterialVariant>& c) {
  c.name("RenderMaterialVariant").base<DisplayVariantBase>();
}

void ImageSpriteVariant::describe(Class<ImageSpriteVariant>& c) {
  c.name("ImageSpriteVariant").base<DisplayVariantBase>();
}

}  // namespace kvrn
