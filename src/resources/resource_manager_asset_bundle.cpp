/*
 * Opens bundles together with those they need, loads assets out of them, and closes them when
 * nobody holds them. Each request, for a bundle or for an asset in it, takes one reference on the
 * bundle and one on each bundle that it needs; giving back drops the same set. Work over frames
 * goes from request to open, settle and, for an asset, loadAsset, while the sync calls do it in
 * one go and throw if a file they need is still on its way. Assets have no count of their own:
 * they stay cached in their bundle until it closes. Initialize has to come before any of this.
 */
#include "resources/resource_manager_asset_bundle.h"

#include <set>

#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "engine/base/numbers.h"
#include "engine/content/bundle.h"
#include "engine/frame/routine.h"
#include "resources/promise_cache_manager.h"
#include "resources/resource_exceptions.h"

namespace kvrn {

namespace {
// Many callers share an owner, and many assets a bundle: each gives back what it has taken itself.
size_t useOf(const std::string& assetPath) { return std::hash<std::string>()(assetPath); }
}  // namespace

// An asset as one kind, from the first request on.
struct ResourceManagerAssetBundle::AssetData {
  bool isLoaded = false;  // or has failed
  Ref<Object> object;
  LaterPromise cachedPromise;
  PendingRequests pending;  // while it is being loaded over frames
};

// A bundle that is open, is being opened, or couldn't be.
struct ResourceManagerAssetBundle::AssetBundleWrapper {
  // The name comes from the manifest at once; the pointer is filled in by findNeeded, which also
  // enters this bundle in the other's childSet.
  struct Needed {
    std::string name;
    AssetBundleWrapper* bundle = nullptr;  // once there is one, which then stays as long as this
  };

  std::string assetBundleName;
  std::string path;
  uint64_t offset = 0;
  // By the manifest of the time when it was opened; an update brings another one.
  std::vector<Needed> needed;
  // Plain pointers, filled by findNeeded. tryDestroy takes a bundle out of these sets before it
  // goes, or they would dangle.
  std::set<AssetBundleWrapper*> childSet;  // those that need this one

  bool isFileDone = false;  // opened, or failed
  Ref<Bundle> assetBundle;
  OwnerReferences references;
  PendingRequests pending;
  LaterPromise cachedPromise;

  // Running loads keep a reference to their AssetData over frames. That works because an
  // unordered_map doesn't move its elements when it grows.
  std::unordered_map<const ClassInfo*, std::unordered_map<std::string, AssetData>> assets;
  // Above zero, it keeps the bundle open even if the last reference is dropped meanwhile. Whoever
  // raises it lowers it again and then calls tryDestroy.
  int work = 0;  // assets being loaded, requests being settled

  // Nobody holds it, waits for it or works on it.
  bool isIdle() const { return isFileDone && !work && references.empty() && pending.empty(); }
};

ResourceManagerAssetBundle& ResourceManagerAssetBundle::Instance() {
  static auto& instance = *new ResourceManagerAssetBundle;
  return instance;
}

// Bundles that are open keep the list of needed ones they were added with; the new manifest counts
// for those added from now on.
void ResourceManagerAssetBundle::Initialize(const BundleManifest& manifest,
                                            std::shared_ptr<IAssetBundleRoute> route) {
  manifest_ = AssetBundleManifestCache(manifest);
  route_ = std::move(route);
}

IAssetBundleRoute& ResourceManagerAssetBundle::RouteData() const {
  if (!route_) throw std::logic_error("nobody has told yet where the bundles are");
  return *route_;
}

// --- What is known of the bundles ---

ResourceManagerAssetBundle::Wrapper ResourceManagerAssetBundle::find(
    const std::string& assetBundleName) const {
  auto found = assetBundleWrappers_.find(assetBundleName);
  return found == assetBundleWrappers_.end() ? nullptr : found->second;
}

// Registers the bundle before its file is opened, so that later requests join it. The caller must
// have found none of that name and must open it next, as it counts as loading until isFileDone is
// set.
ResourceManagerAssetBundle::Wrapper ResourceManagerAssetBundle::add(
    const std::string& assetBundleName) {
  auto bundle = std::make_shared<AssetBundleWrapper>();
  bundle->assetBundleName = assetBundleName;
  bundle->path = RouteData().LookupAssetBundlePath(assetBundleName, bundle->offset);
  for (auto& name : manifest_.GetAllDependencies(assetBundleName)) bundle->needed.push_back({name});
  assetBundleWrappers_[assetBundleName] = bundle;
  return bundle;
}

// None as long as the needed bundle isn't registered. Once found, the pointer holds for good,
// since tryDestroy lets a bundle go only together with those in its childSet.
ResourceManagerAssetBundle::AssetBundleWrapper* ResourceManagerAssetBundle::findNeeded(
    AssetBundleWrapper& bundle, size_t index) {
  auto& needed = bundle.needed[index];
  if (!needed.bundle) {
    needed.bundle = find(needed.name).get();
    if (needed.bundle) needed.bundle->childSet.insert(&bundle);
  }
  return needed.bundle;
}

bool ResourceManagerAssetBundle::isLoading(AssetBundleWrapper& bundle) {
  // Only the files count: two bundles may need each other.
  bool isLoading = !bundle.isFileDone;
  // Goes through the whole list without stopping early, which also links every needed bundle that
  // is registered by now. One that isn't registered doesn't count as loading.
  for (size_t i = 0; i < bundle.needed.size(); ++i) {
    AssetBundleWrapper* needed = findNeeded(bundle, i);
    if (needed && !needed->isFileDone) isLoading = true;
  }
  return isLoading;
}

ReferenceDict ResourceManagerAssetBundle::GetReferenceDict() const {
  ReferenceDict all;
  for (auto& [name, bundle] : assetBundleWrappers_) all[name] = bundle->references.list();
  return all;
}

// --- Over frames ---

Ref<PromiseOf<Bundle>> ResourceManagerAssetBundle::GetAssetBundle(
    const std::string& assetBundleName, const Value& owner) {
  Wrapper bundle = find(assetBundleName);
  if (!bundle) bundle = openOverFrames(assetBundleName);
  return request(bundle, owner, GetNextId(), 0).as<PromiseOf<Bundle>>();
}

Ref<Promise> ResourceManagerAssetBundle::request(const Wrapper& bundle, const Value& owner,
                                                 int32_t id, size_t use) {
  // References are taken before anything is awaited, so no bundle in the set can be closed in
  // between. A bundle that needs two others takes three references here, all with the same use,
  // and DestroyAssetBundle drops three.
  bundle->references.add(owner, id, use);
  for (size_t i = 0; i < bundle->needed.size(); ++i) {
    // openOverFrames registers the bundle before it returns, so the findNeeded below has something
    // to find.
    if (!findNeeded(*bundle, i)) openOverFrames(bundle->needed[i].name);
    findNeeded(*bundle, i)->references.add(owner, GetNextId(), use);
  }
  if (!isLoading(*bundle)) {
    return bundle->cachedPromise.get(
        classOf<Bundle>(), bundle->assetBundle,
        "assetBundle == null, assetBundleName: ", bundle->assetBundleName);
  }
  Ref<Promise> promise = PromiseCacheManager::Instance().Get(classOf<Bundle>());
  // Bears the id of the reference on the bundle itself; the needed ones got ids of their own,
  // which no request waits under.
  bundle->pending.add(owner, id, promise);
  return promise;
}

ResourceManagerAssetBundle::Wrapper ResourceManagerAssetBundle::openOverFrames(
    const std::string& assetBundleName) {
  Wrapper bundle = add(assetBundleName);
  runRoutine(open(bundle));
  return bundle;
}

// The wrapper is passed by value, since the routine goes on in later frames when the caller's
// variable is gone.
Routine ResourceManagerAssetBundle::open(Wrapper bundle) {
  auto loading = Bundle::openOverFrames(bundle->path, bundle->offset);
  D::guarded([&] {
    Utilities::RecordResourceUsage(bundle->assetBundleName);
    Utilities::DisableCompatibilityChecks(loading);
  });
  co_await loading;
  bundle->assetBundle = cast<Bundle>(loading->object());
  // Set for a failure as well, with assetBundle left as none. It has to come before settle, which
  // does nothing while the file counts as loading.
  bundle->isFileDone = true;
  // Others that need it may have waited for this file alone.
  std::vector<Wrapper> waiting{bundle};
  // Copied first, because settling can close bundles and so change childSet during the loop. If A
  // needs B and C, the end of B brings A here, but settle leaves it until C is done too.
  for (auto* other : bundle->childSet) waiting.push_back(find(other->assetBundleName));
  for (auto& each : waiting) settle(each);
}

void ResourceManagerAssetBundle::settle(const Wrapper& bundle) {
  // One that was settled before may have taken it along when it went.
  if (find(bundle->assetBundleName) != bundle || isLoading(*bundle)) return;
  // Handlers may give the bundle back while they are being called; this holds off its closing
  // until all have been answered.
  ++bundle->work;
  bundle->pending.settle(bundle->references, bundle->assetBundle,
                         std::runtime_error("Failed to load AssetBundle, assetBundleName: " +
                                            bundle->assetBundleName + ", path: " + bundle->path),
                         [&](const Value& owner, int32_t id) {
                           return AssetBundleNoRefException(bundle->assetBundleName, owner, id);
                         });
  --bundle->work;
  tryDestroy(bundle);
}

// --- At once ---

Ref<Bundle> ResourceManagerAssetBundle::openSync(const std::string& assetBundleName,
                                                 const Value& owner, size_t use) {
  Wrapper bundle = find(assetBundleName);
  bool isBusy = bundle && isLoading(*bundle);
  if (!bundle) {
    // The bundle has no list of its own yet, so the manifest is asked. Checking before anything is
    // opened means that the throw below leaves no reference behind.
    for (auto& name : manifest_.GetAllDependencies(assetBundleName)) {
      Wrapper needed = find(name);
      if (needed && !needed->isFileDone) isBusy = true;
    }
  }
  if (isBusy) {
    throw std::runtime_error(formatText("Fail to LoaAssetSync assetBundle: {0}, owner: {1}",
                                        {assetBundleName, owner.toText()}));
  }
  if (bundle) {
    hold(*bundle, owner, use, "GetAssetBundleSync");
    return bundle->assetBundle;
  }
  bundle = openNow(assetBundleName, owner, use);
  for (size_t i = 0; i < bundle->needed.size(); ++i) {
    if (AssetBundleWrapper* needed = findNeeded(*bundle, i)) {
      needed->references.add(owner, GetNextId(), use);
    } else {
      openNow(bundle->needed[i].name, owner, use);
      // Called for its link only. Without it the needed bundle wouldn't know of this one and could
      // be closed under it.
      findNeeded(*bundle, i);
    }
  }
  return bundle->assetBundle;
}

// Takes the owner's reference itself, so callers must not add another. A file that can't be opened
// leaves a finished bundle with no assetBundle.
ResourceManagerAssetBundle::Wrapper ResourceManagerAssetBundle::openNow(
    const std::string& assetBundleName, const Value& owner, size_t use) {
  Wrapper bundle = add(assetBundleName);
  bundle->references.add(owner, GetNextId(), use);
  D::guarded([&] { Utilities::RecordResourceUsage(assetBundleName); });
  bundle->assetBundle = Bundle::open(bundle->path, bundle->offset);
  bundle->isFileDone = true;
  return bundle;
}

// For a bundle that is open already: adds one reference to it and to each needed one, to match
// what DestroyAssetBundle drops. A missing one is only logged, not opened.
void ResourceManagerAssetBundle::hold(AssetBundleWrapper& bundle, const Value& owner, size_t use,
                                      const char* operation) {
  bundle.references.add(owner, GetNextId(), use);
  for (size_t i = 0; i < bundle.needed.size(); ++i) {
    if (AssetBundleWrapper* needed = findNeeded(bundle, i))
      needed->references.add(owner, GetNextId(), use);
    else
      D::LogErrorFormat("!!! {0} fail to locate: {1}", operation, bundle.needed[i].name);
  }
}

// --- Assets ---

Ref<Promise> ResourceManagerAssetBundle::GetAssetBundleAsset(const ClassInfo& kind,
                                                             const std::string& assetPath,
                                                             const std::string& assetName,
                                                             const Value& owner) {
  auto& promises = PromiseCacheManager::Instance();
  std::string name = RouteData().LookupAssetBundleName(assetPath);
  Wrapper bundle = find(name);
  if (!bundle) bundle = openOverFrames(name);
  AssetData& asset = bundle->assets[&kind][assetName];
  Ref<Promise> promise;
  // Asked for before request takes any reference, so the throw leaves nothing to give back.
  if (!asset.isLoaded) promise = promises.Get(kind);  // throws for a kind without a pool
  // The same id serves the bundle's reference and the asset's waiting request. Settling the asset
  // looks into the bundle's references, and so notices an owner who has given back during the
  // load.
  int32_t id = GetNextId();
  Ref<Promise> opened = request(bundle, owner, id, useOf(assetPath));

  // Comes after request on purpose: an asset that is there already still costs its references.
  if (asset.isLoaded) return asset.cachedPromise.get(kind, asset.object, "asset == null");
  if (opened->state() == PromiseState::Rejected) {
    // Its caller has yet to hear of it: it must not go back to its pool.
    promise->Reject(opened->reason());
    return promise;
  }
  opened->OnPromiseEvent(
      [=, this, &kind, &asset] {
        // Only the first request to get here starts the load. If two owners ask for one asset
        // while its bundle opens, the first finds the list empty and starts it, the second just
        // joins.
        bool isLoading = !asset.pending.empty();
        asset.pending.add(owner, id, promise);
        if (isLoading) return;
        // Keeps the bundle open until loadAsset lowers it again, even when every owner gives back
        // in the meantime.
        ++bundle->work;
        runRoutine(loadAsset(bundle, &kind, assetName));
      },
      [=, &promises](const Failure& failure) {
        // Rejected before it is returned, because the pool may hand it to somebody else
        // afterwards.
        promise->Reject(failure);
        promises.TryReturnPromise(promise);
      });
  return promise;
}

Routine ResourceManagerAssetBundle::loadAsset(Wrapper bundle, const ClassInfo* kind,
                                              std::string assetName) {
  AssetData& asset = bundle->assets[kind][assetName];
  if (bundle->assetBundle) {
    auto loading = bundle->assetBundle->loadOverFrames(assetName, *kind);
    co_await loading;
    asset.object = loading->object();
  }
  // Set before settling, so that a handler asking for the same asset gets the cached answer. It
  // stays set after a failure: the asset isn't tried again while this bundle is open.
  asset.isLoaded = true;
  asset.pending.settle(
      bundle->references, asset.object,
      std::runtime_error(formatText("Fail to LoadBundleAsset asestBundle: {0}, assetName: {1}",
                                    {Value(bundle->assetBundle).toText(), assetName})),
      [&](const Value& owner, int32_t id) {
        return AssetBundleNoRefException(bundle->assetBundleName, owner, id);
      });
  --bundle->work;
  tryDestroy(bundle);
}

Ref<Object> ResourceManagerAssetBundle::GetAssetBundleAssetSync(const ClassInfo& kind,
                                                                const std::string& assetPath,
                                                                const std::string& assetName,
                                                                const Value& owner) {
  const size_t use = useOf(assetPath);
  std::string name = RouteData().LookupAssetBundleName(assetPath);
  Wrapper bundle = find(name);
  if (bundle) {
    // Looks at the asset's own waiting requests too, since the files may be done while the asset
    // is still being loaded. Nothing has been taken for the owner yet when this throws.
    if (isLoading(*bundle) || !bundle->assets[&kind][assetName].pending.empty()) {
      throw std::runtime_error("Try Sync load AssetBundle assetBundleName: " + name +
                               " but got async loading pending");
    }
    hold(*bundle, owner, use, "GetAssetBundleAssetSync");
  } else {
    // Takes the references itself, so hold belongs to the other branch alone; both together would
    // count the owner twice.
    openSync(name, owner, use);
    bundle = find(name);
  }
  AssetData& asset = bundle->assets[&kind][assetName];
  // None is remembered like a success and returned without a new attempt. The owner has to give
  // back in that case as well.
  if (!asset.isLoaded) {
    if (bundle->assetBundle) asset.object = bundle->assetBundle->load(assetName, kind);
    asset.isLoaded = true;
  }
  return asset.object;
}

// --- Giving back ---

void ResourceManagerAssetBundle::DestroyAssetBundle(const std::string& assetPath,
                                                    const Value& owner, bool ignoreError) {
  // Each format gets the same three values: {0} the bundle, {1} the owner, {2} the needed bundle.
  // Those without one simply leave {2} out.
  auto report = [&](std::string_view format, const std::string& name, const std::string& needed) {
    std::string line = formatText(format, {name, owner.toText(), needed});
    ignoreError ? D::LogWarning(line) : D::LogError(line);
  };
  size_t use = useOf(assetPath);
  // Changes `use` for the calls that follow, so the bundle itself has to be dropped first.
  auto drop = [&](AssetBundleWrapper& bundle) {
    if (auto dropped = bundle.references.drop(owner, use)) {
      use = *dropped;  // those that it needs were taken for the same
      return true;
    }
    report("Destroy NO refs assetBundle: {0}, owner: {1}", bundle.assetBundleName, "");
    return false;
  };

  std::string name = RouteData().LookupAssetBundleName(assetPath);
  Wrapper bundle = find(name);
  if (!bundle) {
    return report("Destroy Not Loaded AssetBundle assetBundleName: {0} owner: {1}", name, "");
  }
  // The needed bundles are touched only if the owner did hold this one; otherwise references taken
  // by other requests would be lost.
  if (drop(*bundle)) {
    for (auto& needed : bundle->needed) {
      if (!needed.bundle) {
        report(
            "Destroy Not Loaded Dependencies AssetBundle assetBundleName: {0} depName: {2} "
            "owner: {1}",
            name, needed.name);
      } else if (!drop(*needed.bundle)) {
        report("Destroy dep AssetBundle Failed, assetBundleName: {0} depName: {2} owner: {1}", name,
               needed.name);
      }
    }
  } else {
    report("Destroy self AssetBundle Failed, assetBundleName: {0} owner: {1}", name, "");
  }
  // One call is enough. While this bundle stays, those it needs have to stay as well, and when it
  // goes, tryDestroy looks at them itself.
  tryDestroy(bundle);
}

// Does nothing unless the bundle is idle and still the registered one, so it may be called after
// any change and more than once for the same bundle.
void ResourceManagerAssetBundle::tryDestroy(const Wrapper& bundle) {
  if (!bundle->isIdle() || find(bundle->assetBundleName) != bundle) return;
  // It goes together with all that need it, or stays for one of them.
  std::vector<AssetBundleWrapper*> group{bundle.get()};
  // Counts by index because the group grows during the loop. If A and B need each other and both
  // are idle, A brings in B, B finds A already there, and both go. If B is still held, neither
  // does.
  for (size_t i = 0; i < group.size(); ++i) {
    for (auto* other : group[i]->childSet) {
      if (std::find(group.begin(), group.end(), other) != group.end()) continue;
      if (!other->isIdle()) return;
      group.push_back(other);
    }
  }

  // First forget them, since the end of their assets may bring new requests.
  std::vector<Wrapper> gone, needed;
  // These pointers keep the wrappers alive after they are erased from the map, until their bundles
  // have been closed.
  for (auto* each : group) gone.push_back(find(each->assetBundleName));
  for (auto& each : gone) {
    assetBundleWrappers_.erase(each->assetBundleName);
    for (auto& other : each->needed) {
      if (!other.bundle) continue;
      other.bundle->childSet.erase(each.get());
      // May pick up a member of the group that is erased a moment later, or the same bundle twice;
      // tryDestroy passes over those that are no longer registered.
      if (Wrapper left = find(other.name)) needed.push_back(left);
    }
  }
  for (auto& each : gone) {
    // There is nothing to close for a bundle whose file couldn't be opened.
    if (each->assetBundle) each->assetBundle->close(true);
  }
  // What only they needed goes, too.
  for (auto& each : needed) tryDestroy(each);
}

}  // namespace kvrn
