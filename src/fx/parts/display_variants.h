// Images and models that look different in some regions of publication.
#pragma once

#include "core/singleton.h"
#include "engine/canvas/image.h"
#include "engine/render/renderer.h"
#include "resources/pools/asset_holders.h"

namespace kvrn {

using namespace engine;

struct IDisplayVariant {
  virtual bool IsFinish() = 0;

 protected:
  ~IDisplayVariant() = default;
};

// Knows all that live, so that a scene shows when each has its look.
class DisplayVariantManager final : public Object, public Singleton<DisplayVariantManager> {
 public:
  static void describe(Class<DisplayVariantManager>& c);

  void Register(IDisplayVariant* variant) { _variantList.push_back(variant); }
  void UnRegister(IDisplayVariant* variant);
  bool IsAllFinish();

 private:
  std::vector<IDisplayVariant*> _variantList;
};

// The authored look stays in other regions, and when the asset can't be loaded.
class DisplayVariantBase : public Component, public IDisplayVariant {
 public:
  static void describe(Class<DisplayVariantBase>& c);

  std::vector<VariantData> _variantDataList;  // the first one of a region counts

  bool IsFinish() override { return !_variantData || IsLoadFinish(); }
  virtual bool IsLoadFinish() { return _finish; }

  void onCreated() override;
  void onDestroyed() override;

 protected:
  template <class T>
  void load(Callback<void(const Ref<T>&)> show);

 private:
  std::optional<VariantData> _variantData;  // the one of this region
  std::function<void()> dress_;             // once it is loaded
  static const ListenerId renewing_;
  bool _finish = false;
};

class RenderMaterialVariant final : public DisplayVariantBase {
 public:
  static void describe(Class<RenderMaterialVariant>& c);
  void onCreated() override;
};

class ImageSpriteVariant final : public DisplayVariantBase {
 public:
  static void describe(Class<ImageSpriteVariant>& c);
  void onCreated() override;
};

}  // namespace kvrn
