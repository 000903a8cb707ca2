// Which bundle holds an asset, which file a bundle is in, and which others it needs.
#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/object/asset.h"

namespace engine {
class BundleManifest;
}

namespace kvrn {

using namespace engine;

// Asset paths and bundle names are in lower case.
class IAssetBundleRoute {
 public:
  virtual ~IAssetBundleRoute() = default;
  virtual std::string LookupAssetBundleName(const std::string& assetPathLower) = 0;
  // The file, and the place in it where the bundle begins. Nobody looks whether it exists.
  virtual std::string LookupAssetBundlePath(const std::string& assetBundleLower,
                                            uint64_t& offset) = 0;
};

struct AssetBundleRef {
  static void describe(Class<AssetBundleRef>& c);

  std::vector<std::string> assetList;
  std::string assetBundlePath;  // the bundle's name
  // The entry says no more than what holds without it.
  bool IsSimpleAppendSuffix() const;
};

class AssetBundleRoute;

// The content's list of what is in which bundle.
class AssetBundleRouteData final : public Asset {
 public:
  static void describe(Class<AssetBundleRouteData>& c);

  std::vector<AssetBundleRef> list;
  // Another one for each version of the content, so that every update brings the list along.
  std::string stamp;
  // By this list. None when the list wasn't read from a bundle; there is one, for one user.
  std::shared_ptr<AssetBundleRoute> route;
};

// Keeps nothing of the data that it is made from.
class AssetBundleRoute final : public IAssetBundleRoute {
 public:
  explicit AssetBundleRoute(const AssetBundleRouteData& data);

  // An asset that the data lacks has a bundle of its own, called after it.
  std::string LookupAssetBundleName(const std::string& assetPathLower) override;
  std::string LookupAssetBundlePath(const std::string& assetBundleLower, uint64_t& offset) override;

  // The files of bundles that an update has replaced, by bundle name.
  void SetPatchRouteMap(std::map<std::string, std::string> files);
  void SetPatchRoute(const std::string& assetBundleLower, const std::string& file) {
    patchRouteDict_[assetBundleLower] = file;
  }
  // All assets that are known with their bundles, in the order of the data.
  const std::vector<std::pair<std::string, std::string>>& AssetBundleNameDict() const {
    return assetBundleNameDict_;
  }
  // The package that brings the content along when the client is installed: there is none.
  static std::optional<std::string> GetAABInstallTimeAssetBundleApkPath() { return std::nullopt; }

 private:
  std::vector<std::pair<std::string, std::string>> assetBundleNameDict_;
  std::unordered_map<std::string, size_t> places_;  // in it, by asset
  std::map<std::string, std::string> patchRouteDict_;
};

class AssetBundleManifestCache {
 public:
  AssetBundleManifestCache() = default;
  explicit AssetBundleManifestCache(const BundleManifest& manifest);

  // All that the bundle needs, directly or not. Empty for an unknown one.
  const std::vector<std::string>& GetAllDependencies(const std::string& assetBundleName) const;

 private:
  std::map<std::string, std::vector<std::string>> depDict_;
};

}  // namespace kvrn
