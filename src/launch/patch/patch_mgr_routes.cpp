// Which files go before the installed ones.
#include "core/logger.h"
#include "core/time/time_tracker.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/text.h"
#include "engine/content/bundle.h"
#include "engine/content/plain_assets.h"
#include "engine/frame/routine.h"
#include "launch/patch/patch_mgr.h"
#include "resources/resource_manager.h"
#include "resources/resource_manager_asset_bundle.h"

namespace kvrn {

namespace {

const std::string kManifestBundle = "assetbundles";
const std::string kManifest = "assetbundlemanifest";
const std::string kRoutes = "assets/res/core/assetbundleroutedata.asset";
const std::string kRouteBundle = kRoutes + ".assetbundle";

std::string installedFolder() { return folders.streamingAssets + "/assetbundles/"; }

// Empties the caller's reference as well, so a second call on the same bundle does nothing.
void closeAll(Ref<Bundle>& bundle) {
  if (bundle) bundle->close(true);
  bundle = nullptr;
}

// Bundles that were opened over frames, with the lists in them, by their paths.
std::map<std::string, Ref<Bundle>> openedAhead;

// Reads the manifest and the routes of a large game beside the frames.
Routine openAhead(std::string manifestPath, std::string routePath) {
  for (bool isRoutes : {false, true}) {
    const std::string& path = isRoutes ? routePath : manifestPath;
    const auto opening = Bundle::openOverFrames(path);
    co_await opening;
    const Ref<Bundle> bundle = cast<Bundle>(opening->object());
    if (!bundle) co_return;  // whoever uses it tells
    // Kept under its path before the list is loaded, because load() finds it again by exactly that
    // text.
    openedAhead[path] = bundle;
    const Ref<Loading> list = isRoutes
                                  ? bundle->loadOverFrames(kRoutes, classOf<AssetBundleRouteData>())
                                  : bundle->loadOverFrames(kManifest, classOf<BundleManifest>());
    co_await list;
  }
}

// The map is emptied before the first bundle closes. What load() has taken out is no longer in it,
// so only bundles that nobody used are closed here.
void closeAhead() {
  for (auto& [path, bundle] : std::exchange(openedAhead, {})) closeAll(bundle);
}

// Fills `bundle` and returns the asset in it, or logs and returns null. If only the asset is
// missing, `bundle` stays open in the caller's reference until the next closeAll.
template <class T>
T* load(Ref<Bundle>& bundle, const std::string& path, const std::string& asset, const char* what) {
  // Takes the entry out of the map, which hands the bundle to the caller and keeps closeAhead from
  // closing it under the resource manager.
  const auto ahead = openedAhead.extract(path);
  bundle = ahead ? ahead.mapped().get() : Bundle::open(path);
  if (!bundle) {
    D::LogError("Bootstrap Fatal Error not found assetBundle: " + path);
    return nullptr;
  }
  T* found = bundle->load<T>(asset);
  if (!found) D::LogErrorFormat("Bootstrap Fatal Error not Load {0}: {1}", what, asset);
  return found;
}

}  // namespace

void PatchMgr::InitializeResourceManager() {
  if (auto& fix = hotfix<&PatchMgr::InitializeResourceManager>) return fix(this);
  ResourceManager::Instance()->Initialize(true);
  InitializeAssetBundleManager();
}

Routine PatchMgr::initializeOverFrames() {
  // The window of time between frames may outlast the caller, so the object goes in as a
  // parameter, which the coroutine keeps. A capture would die with the lambda at the end of this
  // statement.
  return [](Ref<PatchMgr> self) -> Routine {
    // These have to be the same two paths that InitializeAssetBundleManager passes on. With
    // others, load() would open the bundles a second time within one frame.
    co_await openAhead(installedFolder() + kManifestBundle, installedFolder() + kRouteBundle);
    self->InitializeResourceManager();
    closeAhead();
  }(this);
}

Routine PatchMgr::useLocalContentOverFrames() {
  return [](Ref<PatchMgr> self) -> Routine {
    // A patched copy wins over the installed one as soon as its file exists. If useLocalContent
    // settles on another path, the bundle opened here stays unused and closeAhead closes it.
    auto current = [&](const std::string& name) {
      const std::string patched = self->LOCAL_PATCH_DIR + name;
      return fileExists(patched) ? patched : installedFolder() + name;
    };
    if (self->isPatched()) co_await openAhead(current(kManifestBundle), current(kRouteBundle));
    self->useLocalContent();
    closeAhead();
  }(this);
}

void PatchMgr::InitializeAssetBundleManager() {
  if (auto& fix = hotfix<&PatchMgr::InitializeAssetBundleManager>) return fix(this);
  useBundles(installedFolder() + kManifestBundle, installedFolder() + kRouteBundle);
}

void PatchMgr::ReInitializeAssetBundleManager(const std::string& manifestPath,
                                              const std::string& routePath) {
  if (auto& fix = hotfix<&PatchMgr::ReInitializeAssetBundleManager>) {
    return fix(this, manifestPath, routePath);
  }
  if (useBundles(manifestPath, routePath)) return;
  // Until the patch is mended, scripts and bundles are both the installed ones.
  LoadLocalVersion();
  // useBundles makes its patch routes from this map. If it weren't emptied first, the installed
  // manifest would be combined with routes into the patch folder.
  m_PatchedDict.clear();
  InitializeAssetBundleManager();
}

// Puts a manifest and its routes into use, or returns false. Both earlier bundles are closed
// before the new ones open, so after false the caller has to bring another pair, as
// ReInitializeAssetBundleManager does with the installed one.
bool PatchMgr::useBundles(const std::string& manifestPath, const std::string& routePath) {
  closeAll(_manifestBundle);
  closeAll(_routeAssetBundle);
  auto* manifest = load<BundleManifest>(_manifestBundle, manifestPath, kManifest, "manifest");
  if (!manifest) return false;
  auto* routes = load<AssetBundleRouteData>(_routeAssetBundle, routePath, kRoutes, "routeData");
  if (!routes) return false;

  std::map<std::string, std::string> patched;
  // Only files that the patch really holds get a route: "Res/A.bundle" becomes "res/a.bundle",
  // leading to LOCAL_PATCH_DIR + "res/a.bundle". A deleted file has nothing in that folder to lead
  // to.
  for (auto& [name, isDeleted] : m_PatchedDict) {
    const std::string lower = lowerInvariant(name);
    if (isDeleted)
      D::Log("skip delete file: " + lower);
    else
      patched[lower] = LOCAL_PATCH_DIR + lower;
  }
  // The route is taken out of the asset, whose own pointer is null afterwards. It gets the patched
  // files before Initialize receives it, so no lookup through the manager can miss them.
  const std::shared_ptr<AssetBundleRoute> route = std::exchange(routes->route, nullptr);
  route->SetPatchRouteMap(std::move(patched));
  ResourceManagerAssetBundle::Instance().Initialize(*manifest, route);
  return true;
}

// Rebuilds the map from the checksum file in the patch folder; true marks a file that the patch
// deletes. Without that file the map stays empty, which the other methods take as "no patch".
void PatchMgr::GenPatchedDict() {
  if (auto& fix = hotfix<&PatchMgr::GenPatchedDict>) return fix(this);
  trace("GenPatchedDict begin");
  m_PatchedDict.clear();
  const std::string path = LOCAL_PATCH_DIR + CHECKSUM_FILENAME;
  if (fileExists(path)) {
    for (auto& [name, file] : ParseChecksumFile(path)) m_PatchedDict[name] = file.IsDeleted();
  }
  trace("GenPatchedDict end");
}

// Goes by m_PatchedDict, so GenPatchedDict has to run before it. With an empty map the bundles in
// use stay as they are.
void PatchMgr::GenerateNewRouteMap() {
  if (auto& fix = hotfix<&PatchMgr::GenerateNewRouteMap>) return fix(this);
  trace("GenPatchedDict begin");
  if (m_PatchedDict.empty()) {
    D::Log("!!! Skip GenerateNewRouteMap with no patch file");
  } else {
    // An update that leaves one of the two as it is doesn't bring it.
    auto current = [&](const std::string& name) {
      // Deleted counts like NotPatched here: in both cases the patch folder has no such file, and
      // the installed one is taken.
      const bool isPatched = GetFilePatchStatus(name) == EnumFilePatchStatus::Patched;
      return (isPatched ? LOCAL_PATCH_DIR : installedFolder()) + name;
    };
    const std::string manifest = current(kManifestBundle), routes = current(kRouteBundle);
    const bool hasManifest = fileExists(manifest), hasRoutes = fileExists(routes);
    // This only logs which of the two is missing. The call below still runs, and goes back to the
    // installed content if a bundle can't be opened.
    if (!hasManifest || !hasRoutes) {
      D::LogErrorFormat("GenerateNewRouteMap Fail: {0}:{1}, {2}:{3}", manifest, hasManifest, routes,
                        hasRoutes);
    }
    ReInitializeAssetBundleManager(manifest, routes);
    // ReInitializeAssetBundleManager empties the map when it falls back to the installed content,
    // so a map that still has entries means that the patch is in use.
    if (!m_PatchedDict.empty()) D::Log("!!! GenerateNewRouteMap success");
  }
  trace("GenPatchedDict end");
}

// Looks the name up as the checksum file spells it, without changing case. A name that isn't in
// the map is NotPatched, also before GenPatchedDict has run.
EnumFilePatchStatus PatchMgr::GetFilePatchStatus(const std::string& filename) {
  if (auto& fix = hotfix<&PatchMgr::GetFilePatchStatus>) return fix(this, filename);
  auto found = m_PatchedDict.find(filename);
  if (found == m_PatchedDict.end()) return EnumFilePatchStatus::NotPatched;
  return found->second ? EnumFilePatchStatus::Deleted : EnumFilePatchStatus::Patched;
}

std::string PatchMgr::PatchPath() {
  if (auto& fix = hotfix<&PatchMgr::PatchPath>) return fix(this);
  return LOCAL_PATCH_DIR;
}

static const Enumeration statuses(
    "Kvrn.Engine.EnumFilePatchStatus",
    constants<EnumFilePatchStatus::NotPatched, EnumFilePatchStatus::Patched,
              EnumFilePatchStatus::Deleted>);

void PatchMgr::describeRoutes(Class<PatchMgr>& c) {
  c.field<&PatchMgr::m_PatchedDict>();
  c.methods<&PatchMgr::InitializeResourceManager, &PatchMgr::InitializeAssetBundleManager,
            &PatchMgr::ReInitializeAssetBundleManager, &PatchMgr::GenPatchedDict,
            &PatchMgr::GenerateNewRouteMap, &PatchMgr::GetFilePatchStatus>();
  c.property<&PatchMgr::PatchPath>();
}

}  // namespace kvrn
