#include "resources/asset_bundle_route.h"

#include "core/logger.h"
#include "dlc/dlc_mgr.h"
#include "engine/base/folders.h"
#include "engine/content/asset_kind.h"
#include "engine/content/plain_assets.h"

namespace kvrn {

namespace {

constexpr std::string_view kSuffix = ".assetbundle";
// The pack that the application itself brings along.
constexpr std::string_view AAB_INSTALL_TIME_PACKET_NAME = "assetbundles";

std::string_view packOf(std::string_view bundle) {
  if (bundle.starts_with("assets/")) return AAB_INSTALL_TIME_PACKET_NAME;
  return bundle.substr(0, bundle.find('/'));
}

}  // namespace

AssetBundleRoute::AssetBundleRoute(const AssetBundleRouteData& data) {
  size_t count = 0;
  for (auto& bundle : data.list) count += bundle.assetList.size();
  assetBundleNameDict_.reserve(count);
  places_.reserve(count);
  for (auto& bundle : data.list) {
    for (auto& asset : bundle.assetList) {
      if (places_.emplace(asset, assetBundleNameDict_.size()).second)
        assetBundleNameDict_.emplace_back(asset, bundle.assetBundlePath);
      else
        D::LogErrorFormat("{0} is in several bundles", asset);
    }
  }
}

std::string AssetBundleRoute::LookupAssetBundleName(const std::string& assetPathLower) {
  auto [place, isNew] = places_.try_emplace(assetPathLower, assetBundleNameDict_.size());
  if (isNew) {
    assetBundleNameDict_.emplace_back(assetPathLower, assetPathLower + std::string(kSuffix));
  }
  return assetBundleNameDict_[place->second].second;
}

std::string AssetBundleRoute::LookupAssetBundlePath(const std::string& assetBundleLower,
                                                    uint64_t& offset) {
  offset = 0;
  auto patched = patchRouteDict_.find(assetBundleLower);
  if (patched != patchRouteDict_.end()) return patched->second;
  if (packOf(assetBundleLower) != AAB_INSTALL_TIME_PACKET_NAME && DLCMgr::IsDLCPackage()) {
    return DLCMgr::GetFromDLC(assetBundleLower, offset);
  }
  return folders.streamingAssets + "/assetbundles/" + assetBundleLower;
}

void AssetBundleRoute::SetPatchRouteMap(std::map<std::string, std::string> files) {
  patchRouteDict_ = std::move(files);
}

AssetBundleManifestCache::AssetBundleManifestCache(const BundleManifest& manifest)
    : depDict_(manifest.dependencies) {}

const std::vector<std::string>& AssetBundleManifestCache::GetAllDependencies(
    const std::string& assetBundleName) const {
  static const std::vector<std::string> none;
  auto found = depDict_.find(assetBundleName);
  return found == depDict_.end() ? none : found->second;
}

bool AssetBundleRef::IsSimpleAppendSuffix() const {
  return assetList.size() == 1 && assetList[0] + std::string(kSuffix) == assetBundlePath;
}

void AssetBundleRef::describe(Class<AssetBundleRef>& c) {
  c.name("Kvrn.Engine.AssetBundleRef");
  c.fields<&AssetBundleRef::assetList, &AssetBundleRef::assetBundlePath>();
}

// Beside the frames: 50,000 assets take longer than one.
static AssetKind::Make readRoutes(AssetFile file) {
  const AssetKind::Make read = readList<AssetBundleRouteData>(std::move(file));
  const auto data = read().as<AssetBundleRouteData>();
  data->route = std::make_shared<AssetBundleRoute>(*data);
  return read;
}
static const bool knownRoutes =
    AssetKind::add({.kind = &classOf<AssetBundleRouteData>, .read = &readRoutes});

void AssetBundleRouteData::describe(Class<AssetBundleRouteData>& c) {
  c.name("Kvrn.Engine.AssetBundleRouteData").base<Asset>();
  c.fields<&AssetBundleRouteData::list, &AssetBundleRouteData::stamp>();
}

}  // namespace kvrn
