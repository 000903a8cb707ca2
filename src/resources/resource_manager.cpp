/*
 * Counts how often each owner has asked for each path, and passes requests and releases on to the
 * bundle manager. UniformPath brings paths into one form first, so that asking and giving back
 * meet at the same key of ownerAssetPathDict_. Asking adds a reference before the load; giving
 * back takes it off before the bundle is released. Initialize has to turn bundles on beforehand,
 * or requests fail. Where a hotfix is installed for a method, it replaces the whole body.
 */
#include "resources/resource_manager.h"

#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/singleton.h"
#include "dlc/dlc_mgr.h"
#include "engine/base/folders.h"
#include "engine/base/text.h"
#include "engine/frame/routine.h"
#include "engine/web/web_request.h"
#include "resources/resource_exceptions.h"
#include "resources/resource_manager_asset.h"
#include "resources/resource_manager_asset_bundle.h"

namespace kvrn {

namespace {

using OnGroups = Callback<void(const std::optional<std::string>&)>;

Routine fetchGroups(OnGroups callback) {
  auto request = WebRequest::get(folders.streamingAssets + "/dlc.txt");
  co_await request;
  // A failed request gives an empty text. That differs from the nullopt with which GetDLCGroupMap
  // answers for a package without DLC.
  callback(request->networkError() || request->httpError() ? "" : request->text());
}

ResourceManagerAssetBundle& bundles() { return ResourceManagerAssetBundle::Instance(); }

// A class that a script names; a misspelt one is none.
const ClassInfo& existing(const ClassInfo* kind) {
  // Thrown before the callers count a reference, so a misspelt class leaves nothing to give back.
  if (!kind) throw WrongValue("there is no such class of assets");
  return *kind;
}

}  // namespace

ResourceManager::ResourceManager() {
  // Cancelled loads are passed over in silence; other failures are logged.
  actionLogException_ = [](const Failure& failure) {
    if (!failure.as<ResourceCancelException>()) D::LogException(failure);
  };
  // Comes last and adds to the constructor rather than replacing it, so it finds the default
  // handler in place and may change it.
  if (auto& fix = constructorHotfix<ResourceManager>) fix(this);
}

ResourceManager* ResourceManager::Instance() {
  if (auto& fix = hotfix<&ResourceManager::Instance>) return fix();
  return Singleton<ResourceManager>::Instance();
}

void ResourceManager::Initialize(bool useAssetBundle) {
  if (auto& fix = hotfix<&ResourceManager::Initialize>) return fix(this, useAssetBundle);
  useBundle_ = useAssetBundle;
  Initialized = true;
}

bool ResourceManager::IsUseBundle() {
  if (auto& fix = hotfix<&ResourceManager::IsUseBundle>) return fix(this);
  return useBundle_;
}

// --- Paths ---

void ResourceManager::RegisterSABRoutePath(const std::string& srcPath,
                                           const std::string& destPath) {
  if (auto& fix = hotfix<&ResourceManager::RegisterSABRoutePath>) {
    return fix(this, srcPath, destPath);
  }
  // A second registration for the same source replaces the first. FixSABPath compares with the
  // full path in lower case, so a source has to be given as "assets/res/ui/a.prefab", not as
  // "UI/A.prefab".
  sabRouteDictionary_[srcPath] = destPath;
}

std::string ResourceManager::UniformPath(const std::string& path) {
  if (auto& fix = hotfix<&ResourceManager::UniformPath>) return fix(this, path);
  // The order matters, since routes are keyed by the full lower-case form: "UI/A.prefab" becomes
  // "assets/res/ui/a.prefab", and only then is a route looked up. A null path gives an empty one.
  return Utilities::IsNull(path) ? "" : FixSABPath(FixFullPathAndLower(path));
}

std::string ResourceManager::FixFullPathAndLower(const std::string& path) {
  if (auto& fix = hotfix<&ResourceManager::FixFullPathAndLower>) return fix(this, path);
  // The cache is keyed by the spelling that came in, so "UI/A" and "ui/a" have an entry each with
  // the same result. A new entry is empty until it is filled below.
  auto [known, isNew] = pathCacheDict_.try_emplace(path);
  if (isNew) {
    known->second = lowerInvariant(path);
    // Tested after lowering, so "Assets/Foo" counts as full and becomes "assets/foo", while "Foo"
    // becomes "assets/res/foo".
    if (!known->second.starts_with("assets/")) known->second.insert(0, "assets/res/");
  }
  return known->second;
}

std::string ResourceManager::FixSABPath(const std::string& path) {
  if (auto& fix = hotfix<&ResourceManager::FixSABPath>) return fix(this, path);
  auto found = sabRouteDictionary_.find(path);
  // Only one step is taken: with routes from a to b and from b to c, a gives b.
  return found == sabRouteDictionary_.end() ? path : found->second;
}

std::string ResourceManager::GetAssetBundleName(const std::string& path) {
  if (auto& fix = hotfix<&ResourceManager::GetAssetBundleName>) return fix(this, path);
  auto [known, isNew] = assetPathLowerDict_.try_emplace(path);
  // Adds no prefix and follows no route; callers here pass a path that has been through
  // UniformPath.
  if (isNew) known->second = lowerInvariant(path);
  return known->second;
}

// --- Asking ---

Ref<Promise> ResourceManager::GetAssetOfKind(const ClassInfo* kind, const std::string& path,
                                             const Value& owner) {
  if (auto& fix = hotfix<&ResourceManager::GetAssetOfKind>) return fix(this, kind, path, owner);
  // Resolves without a value and counts no reference, so there is nothing to give back.
  if (Utilities::IsNull(path) || Utilities::IsNullObj(owner)) return Promise::resolved();
  return GetAssetInternal(kind, UniformPath(path), owner);
}

Ref<Promise> ResourceManager::GetAssetInternal(const ClassInfo* kind, const std::string& path,
                                               const Value& owner) {
  if (auto& fix = hotfix<&ResourceManager::GetAssetInternal>) return fix(this, kind, path, owner);
  // Checked before the reference is added, so that an unknown class throws without changing the
  // count.
  const ClassInfo& wanted = existing(kind);
  // Counted before the load begins, so the owner can cancel while it is under way. A load that
  // fails doesn't take the reference off here.
  AddReference(path, owner);
  if (useBundle_) {
    return bundles().GetAssetBundleAsset(wanted, GetAssetBundleName(path), path, owner);
  }
  // Fails through the promise, where GetAssetSyncOfKind throws.
  return Promise::rejected(std::runtime_error("None Editor can't load Asset"));
}

void ResourceManager::CallWithAssetOfKind(const ClassInfo* kind, const std::string& path,
                                          const Value& owner, const OnAsset& onComplete) {
  if (auto& fix = hotfix<&ResourceManager::CallWithAssetOfKind>) {
    return fix(this, kind, path, owner, onComplete);
  }
  if (Utilities::IsNull(path) || Utilities::IsNullObj(owner)) return;
  // Without a callback nothing is loaded and no reference is counted.
  if (Utilities::IsNullObj(onComplete.callable())) return;
  // After a cancelled load the callback isn't called at all; after any other failure it is called
  // with null.
  auto failed = [onComplete](const Failure& failure) {
    if (failure.as<ResourceCancelException>()) return;
    D::LogException(failure);
    onComplete(nullptr);
  };
  // An unknown class throws out of this call to the caller and doesn't reach the failure handler.
  GetAssetOfKind(kind, path, owner)
      ->OnPromiseEvent(
          [=](const Value& asset) {
            // An exception from the callback itself is handled like a failed load: it is logged
            // and the callback runs a second time, with null. Only a ResourceCancelException ends
            // quietly.
            try {
              onComplete(asset.object());
            } catch (...) {
              failed(Failure::current());
            }
          },
          failed);
}

Ref<Object> ResourceManager::GetAssetSyncOfKind(const ClassInfo* kind, const std::string& path,
                                                const Value& owner) {
  if (auto& fix = hotfix<&ResourceManager::GetAssetSyncOfKind>) {
    return fix(this, kind, path, owner);
  }
  if (Utilities::IsNull(path) || Utilities::IsNullObj(owner)) return nullptr;
  const ClassInfo& wanted = existing(kind);
  std::string fullPath = UniformPath(path);
  AddReference(fullPath, owner);
  if (!useBundle_) throw std::logic_error("assets come from bundles only");
  Ref<Object> asset =
      bundles().GetAssetBundleAssetSync(wanted, GetAssetBundleName(fullPath), fullPath, owner);
  // A missing asset is reported and returned as null. The reference counted above stays until the
  // owner gives it back.
  if (!asset) {
    D::LogErrorFormat("GetAssetSync asset == null, path: {0}, owner: {1}", fullPath,
                      owner.toText());
  }
  return asset;
}

void ResourceManager::AddReference(const std::string& path, const Value& owner) {
  if (auto& fix = hotfix<&ResourceManager::AddReference>) return fix(this, path, owner);
  // Both levels are created at need, starting from 0. An owner who asks three times for a path has
  // a count of 3 and must give it back three times.
  ++ownerAssetPathDict_[owner][path];
}

// --- Giving back ---

void ResourceManager::DestroyOrCancelAsset(const std::string& path, const Value& owner) {
  if (auto& fix = hotfix<&ResourceManager::DestroyOrCancelAsset>) return fix(this, path, owner);
  if (Utilities::IsNull(path) || Utilities::IsNullObj(owner)) return;
  // Takes the reference off and reports a missing one as an error.
  DestroyAssetInternal(UniformPath(path), owner, true, false);
}

void ResourceManager::DestroyOrCancelAssetIgnoreError(const std::string& path, const Value& owner) {
  if (auto& fix = hotfix<&ResourceManager::DestroyOrCancelAssetIgnoreError>) {
    return fix(this, path, owner);
  }
  if (Utilities::IsNull(path) || Utilities::IsNullObj(owner)) return;
  // The same release, with a missing reference reported as a warning only.
  DestroyAssetInternal(UniformPath(path), owner, true, true);
}

void ResourceManager::DestroyOrCancelAllAsset(const Value& owner) {
  if (auto& fix = hotfix<&ResourceManager::DestroyOrCancelAllAsset>) return fix(this, owner);
  if (Utilities::IsNullObj(owner)) return;
  // Taken out first: the end of an asset may bring the owner here again.
  auto held = ownerAssetPathDict_.extract(owner);
  if (!held) return;
  // The keys are uniform paths already, so they go to DestroyAssetInternal unchanged.
  for (auto& [path, count] : held.mapped()) {
    // One release for each time the owner asked: a count of 3 makes three. The references left the
    // dictionary with extract, so none is removed here; RemoveReference would report each as
    // missing.
    for (int i = 0; i < count; ++i) DestroyAssetInternal(path, owner, false, false);
  }
}

int ResourceManager::timesHeld(const std::string& path, const Value& owner) {
  // Looks up with find, since the index operator would leave empty entries behind for a mere
  // question.
  auto held = ownerAssetPathDict_.find(owner);
  if (held == ownerAssetPathDict_.end()) return 0;
  // The path may come in any spelling; it is brought to the form in which AddReference gets it.
  auto found = held->second.find(UniformPath(path));
  return found == held->second.end() ? 0 : found->second;
}

void ResourceManager::DestroyAssetInternal(const std::string& path, const Value& owner,
                                           bool removeRef, bool ignoreError) {
  if (auto& fix = hotfix<&ResourceManager::DestroyAssetInternal>) {
    return fix(this, path, owner, removeRef, ignoreError);
  }
  // A missing reference is only reported, and the bundle is asked to release all the same.
  // DestroyOrCancelAllAsset skips this step because it has removed its entries itself.
  if (removeRef) RemoveReference(path, owner, ignoreError);
  if (!useBundle_) throw std::runtime_error("None Editor can't destroy Asset");
  bundles().DestroyAssetBundle(GetAssetBundleName(path), owner, ignoreError);
}

void ResourceManager::RemoveReference(const std::string& path, const Value& owner,
                                      bool ignoreError) {
  if (auto& fix = hotfix<&ResourceManager::RemoveReference>) {
    return fix(this, path, owner, ignoreError);
  }
  // ignoreError changes only the level of the message; in both cases the method then returns with
  // the counts as they were.
  auto report = [&](std::string_view format) {
    std::string line = formatText(format, {path, owner.toText()});
    ignoreError ? D::LogWarning(line) : D::LogError(line);
  };
  auto held = ownerAssetPathDict_.find(owner);
  if (held == ownerAssetPathDict_.end()) {
    return report("RemoveReference unloaded asset, please check path: {0}, owner: {1}");
  }
  auto& paths = held->second;
  auto found = paths.find(path);
  if (found == paths.end()) {
    return report("RemoveReference can NOT find load path, please check path: {0}, owner: {1}");
  }
  // From 2 the count goes to 1 and the path stays; from 1 it goes to 0 and the path is erased, so
  // a stored count is at least 1.
  if (--found->second == 0) paths.erase(found);
  // The owner goes with the last path, so the dictionary keeps no owner who holds nothing. The
  // iterator is still valid, as the erase above was in the inner map.
  if (paths.empty()) ownerAssetPathDict_.erase(held);
}

// --- What else is to be known ---

ReferenceDict ResourceManager::GetReferenceDict() {
  if (auto& fix = hotfix<&ResourceManager::GetReferenceDict>) return fix(this);
  // Reads from whichever manager matches the mode chosen in Initialize.
  return useBundle_ ? bundles().GetReferenceDict()
                    : ResourceManagerAsset::Instance().GetReferenceDict();
}

Callback<void(const Failure&)> ResourceManager::LogException() {
  if (auto& fix = hotfix<&ResourceManager::LogException>) return fix(this);
  // Returns the handler without calling it, so that it can be attached to a promise as its failure
  // handler.
  return actionLogException_;
}

std::optional<std::string> ResourceManager::GetDLCIdentifier(const std::string& resPath) {
  if (auto& fix = hotfix<&ResourceManager::GetDLCIdentifier>) return fix(this, resPath);
  if (resPath.empty()) return std::nullopt;
  // The path is only lowered: it gets no "assets/res/" prefix and follows no route, unlike the
  // paths of the asset methods.
  std::string bundle = bundles().RouteData().LookupAssetBundleName(lowerInvariant(resPath));
  auto identifier = Utilities::GetDLCIdentifierByABPath(bundle);
  // An empty identifier is turned into none, so callers have one case to test.
  return identifier && identifier->empty() ? std::nullopt : identifier;
}

void ResourceManager::GetDLCGroupMap(const OnGroups& callback) {
  if (auto& fix = hotfix<&ResourceManager::GetDLCGroupMap>) return fix(this, callback);
  // With DLC the answer comes when the request has ended; otherwise the callback runs before this
  // method returns. A caller must be ready for both.
  if (DLCMgr::IsDLCPackage())
    runRoutine(fetchGroups(callback));
  else
    callback(std::nullopt);
}

void ResourceManager::describe(Class<ResourceManager>& c) {
  c.name("Pellux.Engine.ResourceManager").base<Object>();
  c.property<&ResourceManager::Instance>();
  c.field<&ResourceManager::Initialized>().stored(false);
  c.methods<&ResourceManager::Initialize, &ResourceManager::IsUseBundle,
            &ResourceManager::RegisterSABRoutePath>();
  // Two C++ methods share this script name. They differ in their arguments: the second also takes
  // a callback.
  c.method<&ResourceManager::GetAssetOfKind>("GetAsset");
  c.method<&ResourceManager::CallWithAssetOfKind>("GetAsset");
  c.method<&ResourceManager::GetAssetSyncOfKind>("GetAssetSync");
  c.methods<&ResourceManager::DestroyOrCancelAsset,
            &ResourceManager::DestroyOrCancelAssetIgnoreError,
            &ResourceManager::DestroyOrCancelAllAsset, &ResourceManager::GetReferenceDict>();
  c.property<&ResourceManager::LogException>();
  c.methods<&ResourceManager::GetDLCIdentifier, &ResourceManager::GetDLCGroupMap>();

  // The inner steps are registered under their C++ names, so renaming one changes what scripts
  // see.
  c.methods<&ResourceManager::UniformPath, &ResourceManager::FixFullPathAndLower,
            &ResourceManager::FixSABPath, &ResourceManager::GetAssetBundleName,
            &ResourceManager::GetAssetInternal, &ResourceManager::AddReference,
            &ResourceManager::RemoveReference, &ResourceManager::DestroyAssetInternal>();
  describeScenes(c);
}

}  // namespace kvrn
