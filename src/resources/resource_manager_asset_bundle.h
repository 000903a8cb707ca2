// The content bundles that somebody holds, and the assets in them.
//
// A bundle is open as long as an owner holds it, something in it is being loaded, or another one
// that needs it is open. Most code asks ResourceManager, which asks here. Main thread only.
#pragma once

#include "engine/frame/promise.h"
#include "resources/asset_bundle_route.h"
#include "resources/resource_requests.h"

namespace engine {
class Bundle;
class Routine;
}  // namespace engine

namespace kvrn {

using namespace engine;

class ResourceManagerAssetBundle {
 public:
  static ResourceManagerAssetBundle& Instance();

  // Called again after an update, it is for the bundles that are opened from then on.
  void Initialize(const BundleManifest& manifest, std::shared_ptr<IAssetBundleRoute> route);
  // Throws before the first Initialize, as all requests do.
  IAssetBundleRoute& RouteData() const;

  // Settled when the files of the bundle and of all that it needs have been opened, or have failed.
  // From the call on, the owner holds each of them once more, until it gives the bundle back.
  Ref<PromiseOf<Bundle>> GetAssetBundle(const std::string& assetBundleName, const Value& owner);
  // None when its file can't be opened. Throws while it, or one that it needs, is being opened over
  // frames.
  Ref<Bundle> GetAssetBundleSync(const std::string& assetBundleName, const Value& owner) {
    return openSync(assetBundleName, owner, 0);
  }
  // Drops the oldest reference that the owner took for that asset, or else its oldest, to the
  // bundle with it and to each that this needs. With `ignoreError`, what is wrong is only a
  // warning.
  void DestroyAssetBundle(const std::string& assetPath, const Value& owner,
                          bool ignoreError = false);
  ReferenceDict GetReferenceDict() const;

  // The same for an asset in a bundle. `assetPath` is what the route knows, `assetName` its name in
  // the bundle.
  Ref<Promise> GetAssetBundleAsset(const ClassInfo& kind, const std::string& assetPath,
                                   const std::string& assetName, const Value& owner);
  Ref<Object> GetAssetBundleAssetSync(const ClassInfo& kind, const std::string& assetPath,
                                      const std::string& assetName, const Value& owner);

 private:
  struct AssetData;
  struct AssetBundleWrapper;
  using Wrapper = std::shared_ptr<AssetBundleWrapper>;

  int32_t GetNextId() { return ++AssetBundleId_; }
  Wrapper find(const std::string& assetBundleName) const;
  Wrapper add(const std::string& assetBundleName);
  AssetBundleWrapper* findNeeded(AssetBundleWrapper& bundle, size_t index);
  bool isLoading(AssetBundleWrapper& bundle);

  Ref<Promise> request(const Wrapper& bundle, const Value& owner, int32_t id, size_t use);
  Wrapper openOverFrames(const std::string& assetBundleName);
  Routine open(Wrapper bundle);
  void settle(const Wrapper& bundle);
  Routine loadAsset(Wrapper bundle, const ClassInfo* kind, std::string assetName);

  Ref<Bundle> openSync(const std::string& assetBundleName, const Value& owner, size_t use);
  Wrapper openNow(const std::string& assetBundleName, const Value& owner, size_t use);
  void hold(AssetBundleWrapper& bundle, const Value& owner, size_t use, const char* operation);

  void tryDestroy(const Wrapper& bundle);

  std::shared_ptr<IAssetBundleRoute> route_;
  AssetBundleManifestCache manifest_;
  std::unordered_map<std::string, Wrapper> assetBundleWrappers_;
  int32_t AssetBundleId_ = 0;
};

}  // namespace kvrn
