// Assets that come from elsewhere than bundles, such as pictures from the web. Whoever asks brings
// the loader along. Main thread only.
#pragma once

#include "engine/frame/promise.h"
#include "resources/resource_requests.h"

namespace kvrn {

using namespace engine;

class IResourceLoadFinish {
 public:
  virtual ~IResourceLoadFinish() = default;
  // Without an asset, the error says why.
  virtual void OnResourceLoadFinish(const std::string& path, const Ref<Object>& asset,
                                    const Failure& error) = 0;
};

// Lives as long as the program. `param` is what the loader wants to know beside the path.
class IResourceLoader {
 public:
  virtual ~IResourceLoader() = default;
  // Reports to the caller once, in a later frame.
  virtual void BrandNewLoadAsset(const ClassInfo& kind, const std::string& path, const Value& param,
                                 IResourceLoadFinish& caller) = 0;
  virtual Ref<Object> BrandNewLoadAssetSync(const ClassInfo& kind, const std::string& path,
                                            const Value& param) = 0;
  // Once, when nobody holds it any more. None after a load that failed.
  virtual void DestroyAsset(const Ref<Object>& asset) = 0;
};

class ResourceManagerAsset final : public IResourceLoadFinish {
 public:
  static ResourceManagerAsset& Instance();

  // The first request for a path decides on its loader. T has a pool in PromiseCacheManager; attach
  // your handlers at once.
  template <class T>
  Ref<PromiseOf<T>> GetAsset(IResourceLoader& loader, const std::string& path, const Value& owner,
                             const Value& param = {}) {
    return GetAsset(classOf<T>(), loader, path, owner, param).template as<PromiseOf<T>>();
  }
  // Throws while the path is being loaded over frames.
  template <class T>
  Ref<T> GetAssetSync(IResourceLoader& loader, const std::string& path, const Value& owner,
                      const Value& param = {}) {
    return GetAssetSync(classOf<T>(), loader, path, owner, param).template as<T>();
  }
  Ref<Promise> GetAsset(const ClassInfo& kind, IResourceLoader& loader, const std::string& path,
                        const Value& owner, const Value& param);
  Ref<Object> GetAssetSync(const ClassInfo& kind, IResourceLoader& loader, const std::string& path,
                           const Value& owner, const Value& param);

  // Drops the owner's oldest reference. Throws for an unknown path; with `ignoreError` that and all
  // else is only a warning.
  void DestroyAsset(const std::string& path, const Value& owner, bool ignoreError = false);
  void OnResourceLoadFinish(const std::string& path, const Ref<Object>& asset,
                            const Failure& error) override;
  ReferenceDict GetReferenceDict() const;

 private:
  struct AssetWrapper;
  using Wrapper = std::shared_ptr<AssetWrapper>;

  Wrapper find(const std::string& path) const;
  Wrapper add(const std::string& path, IResourceLoader& loader);
  void tryDestroy(const std::string& path, const Wrapper& asset);

  std::unordered_map<std::string, Wrapper> assets_;
  int32_t AssetId_ = 0;
};

// Where the client runs without bundles, nobody reads assets from elsewhere yet: its loads throw.
class AssetEditorLoader final : public IResourceLoader {
 public:
  static AssetEditorLoader& Instance();

  void BrandNewLoadAsset(const ClassInfo& kind, const std::string& path, const Value& param,
                         IResourceLoadFinish& caller) override;
  Ref<Object> BrandNewLoadAssetSync(const ClassInfo& kind, const std::string& path,
                                    const Value& param) override;
  void DestroyAsset(const Ref<Object>& asset) override;
};

}  // namespace kvrn
