/*
 * Keeps one shared entry per path for assets that a caller's loader brings, and counts who holds
 * it. A request takes a reference and is answered from the finished entry, or waits in it until
 * the loader reports to OnResourceLoadFinish. Giving back drops a reference; the asset goes to its
 * loader's DestroyAsset once loading is over, no waiting requests are being answered and no
 * reference is left.
 */
#include "resources/resource_manager_asset.h"

#include "core/logger.h"
#include "engine/base/numbers.h"
#include "resources/promise_cache_manager.h"
#include "resources/resource_exceptions.h"

namespace kvrn {

struct ResourceManagerAsset::AssetWrapper {
  explicit AssetWrapper(IResourceLoader& by) : loader(by) {}

  IResourceLoader& loader;
  Ref<Object> asset;
  // Also true after a load that failed. The asset is none then, and later requests are answered
  // with that rather than with a new attempt, until the entry goes.
  bool loadDone = false;
  OwnerReferences references;
  PendingRequests pending;
  std::unordered_map<const ClassInfo*, LaterPromise> promises;  // by the kind that is wanted
  // Set while waiting requests are answered, so that a handler giving the asset back can't have it
  // destroyed before the others have got it.
  bool isSettling = false;

  // None also when the asset is there but of another kind. The reference counts all the same and
  // has to be given back.
  Ref<Object> as(const ClassInfo& kind) const {
    return asset && asset->isA(kind) ? asset : nullptr;
  }
};

ResourceManagerAsset& ResourceManagerAsset::Instance() {
  static auto& instance = *new ResourceManagerAsset;
  return instance;
}

ResourceManagerAsset::Wrapper ResourceManagerAsset::find(const std::string& path) const {
  auto found = assets_.find(path);
  return found == assets_.end() ? nullptr : found->second;
}

ResourceManagerAsset::Wrapper ResourceManagerAsset::add(const std::string& path,
                                                        IResourceLoader& loader) {
  return assets_[path] = std::make_shared<AssetWrapper>(loader);
}

Ref<Promise> ResourceManagerAsset::GetAsset(const ClassInfo& kind, IResourceLoader& loader,
                                            const std::string& path, const Value& owner,
                                            const Value& param) {
  Wrapper asset = find(path);
  if (asset && asset->loadDone) {
    asset->references.add(owner, ++AssetId_);
    return asset->promises[&kind].get(kind, asset->as(kind), "asset == null");
  }
  Ref<Promise> promise = PromiseCacheManager::Instance().Get(kind);
  if (!asset) {
    // The loader is asked before the entry exists: if it throws, nothing stays registered under
    // the path. It must not report within this call, since OnResourceLoadFinish would find no
    // entry.
    loader.BrandNewLoadAsset(kind, path, param, *this);
    asset = add(path, loader);
  }
  // One id marks both the reference and the waiting request, so settling can tell whether this
  // very request has been given back meanwhile.
  asset->references.add(owner, ++AssetId_);
  asset->pending.add(owner, AssetId_, promise);
  return promise;
}

Ref<Object> ResourceManagerAsset::GetAssetSync(const ClassInfo& kind, IResourceLoader& loader,
                                               const std::string& path, const Value& owner,
                                               const Value& param) {
  const int32_t id = ++AssetId_;
  Wrapper asset = find(path);
  if (asset && !asset->loadDone) {
    throw std::runtime_error("GetAssetAssetSync got async loading. path: " + path);
  }
  if (!asset) {
    // Loaded before the entry is added, so a throw registers nothing. A result of none is
    // registered, though, and held by the owner like any other.
    Ref<Object> loaded = loader.BrandNewLoadAssetSync(kind, path, param);
    asset = add(path, loader);
    asset->asset = loaded;
    asset->loadDone = true;
  }
  asset->references.add(owner, id);
  return asset->as(kind);
}

void ResourceManagerAsset::OnResourceLoadFinish(const std::string& path, const Ref<Object>& asset,
                                                const Failure& error) {
  Wrapper loaded = find(path);
  if (!loaded) return D::LogError("OnBrandNewLoadAsset not found: " + path);
  loaded->asset = asset;
  // Set before settling: a handler that asks for the path again is then answered from the entry
  // instead of joining the list that is being worked through.
  loaded->loadDone = true;
  loaded->isSettling = true;
  loaded->pending.settle(
      loaded->references, asset, error ? error : std::runtime_error("asset == null"),
      [&](const Value& owner, int32_t id) { return EditorAssetNoRefException(path, owner, id); });
  loaded->isSettling = false;
  // The last reference may have gone during the load or in a handler, when DestroyAsset had to
  // leave the entry alone.
  tryDestroy(path, loaded);
}

void ResourceManagerAsset::DestroyAsset(const std::string& path, const Value& owner,
                                        bool ignoreError) {
  Wrapper asset = find(path);
  if (!asset) {
    std::string message = formatText("DestroyAsset path: {0} owner: {1}", {path, owner.toText()});
    if (!ignoreError) throw std::runtime_error(message);
    return D::LogWarning(message);
  }
  if (!asset->references.drop(owner)) {
    std::string message =
        formatText("Destroy NO refs assetBundle: {0}, owner: {1}", {path, owner.toText()});
    ignoreError ? D::LogWarning(message) : D::LogError(message);
  }
  tryDestroy(path, asset);
}

void ResourceManagerAsset::tryDestroy(const std::string& path, const Wrapper& asset) {
  if (!asset->loadDone || asset->isSettling || !asset->references.empty()) return;
  if (find(path) != asset) return;
  // Erased first: a request made while the loader destroys the asset starts a new load instead of
  // getting the one that is going.
  assets_.erase(path);
  asset->loader.DestroyAsset(asset->asset);
}

ReferenceDict ResourceManagerAsset::GetReferenceDict() const {
  ReferenceDict all;
  for (auto& [path, asset] : assets_) all[path] = asset->references.list();
  return all;
}

AssetEditorLoader& AssetEditorLoader::Instance() {
  static AssetEditorLoader instance;
  return instance;
}

void AssetEditorLoader::BrandNewLoadAsset(const ClassInfo&, const std::string&, const Value&,
                                          IResourceLoadFinish&) {
  throw std::logic_error("assets come from bundles only");
}

Ref<Object> AssetEditorLoader::BrandNewLoadAssetSync(const ClassInfo&, const std::string&,
                                                     const Value&) {
  throw std::logic_error("assets come from bundles only");
}

void AssetEditorLoader::DestroyAsset(const Ref<Object>& asset) {
  if (!asset) D::LogWarning("DestroyAsset asset == null, Please Check Editor Resources");
}

}  // namespace kvrn
