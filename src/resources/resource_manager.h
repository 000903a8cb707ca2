// The one entrance through which assets are asked for and given back.
//
//   ResourceManager::Instance()->GetAsset<Texture>("ui/texture/hall.png", this)
//       ->OnPromiseEvent([=](Ref<Texture> texture) { ... }, resources->LogException());
//   ...
//   ResourceManager::Instance()->DestroyOrCancelAsset("ui/texture/hall.png", this);
//
// Every request is given back once, by the same path and owner, whether it has succeeded or not.
// An owner is any value: a text, a component, a script table. An object that has been destroyed is
// still itself, when it was made into a Value before. Paths are full ones ("Assets/Res/...") or
// begin below "Assets/Res"; letter case doesn't count. Main thread only.
#pragma once

#include "engine/frame/promise.h"
#include "resources/resource_requests.h"

namespace engine {
class Routine;
}

namespace kvrn {

using namespace engine;

// How far a scene has been loaded, from 0 to 1.
class LoadingProgress final : public Object {
 public:
  static void describe(Class<LoadingProgress>& c);

  float Progress() const { return m_progress; }
  void setProgress(float progress) { m_progress = progress; }

 private:
  float m_progress = 0;
};

class ResourceManager final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<ResourceManager>& c);
  ResourceManager();

  static ResourceManager* Instance();

  // Assets come from bundles, or from nowhere.
  void Initialize(bool useAssetBundle);
  bool IsUseBundle();
  bool Initialized = false;

  // From now on, whoever asks for the one gets the other. Both are full paths in lower case.
  void RegisterSABRoutePath(const std::string& srcPath, const std::string& destPath);

  // Attach your handlers at once: the promise is used again when it has settled. An owner that
  // gives the asset back before it is there gets a ResourceCancelException. T is one of the kinds
  // that promise_cache_manager.cpp lists.
  template <class T>
  Ref<PromiseOf<T>> GetAsset(const std::string& path, const Value& owner) {
    Ref<Promise> asset = GetAssetOfKind(&classOf<T>(), path, owner);
    if (auto typed = asset.as<PromiseOf<T>>()) return typed;
    return asset->Then(
        [](const Value& value) { return valueTo<Ref<T>>(value); });  // a script's own
  }
  // Calls back with none after a failure, which is logged, and not at all when the owner gives the
  // asset back before. A callback that throws is called once more, with none.
  template <class T>
  void GetAsset(const std::string& path, const Value& owner,
                const Callback<void(const Ref<T>&)>& onComplete) {
    OnAsset any;
    if (onComplete) any = [=](const Ref<Object>& asset) { onComplete(asset.as<T>()); };
    CallWithAssetOfKind(&classOf<T>(), path, owner, any);
  }
  // Throws while the asset, its bundle or one that this needs is being loaded over frames; then
  // there is nothing to give back.
  template <class T>
  Ref<T> GetAssetSync(const std::string& path, const Value& owner) {
    return GetAssetSyncOfKind(&classOf<T>(), path, owner).template as<T>();
  }
  // The same for kinds that are known at run time only. Scripts replace these three as "GetAsset"
  // and "GetAssetSync".
  using OnAsset = Callback<void(const Ref<Object>&)>;
  Ref<Promise> GetAssetOfKind(const ClassInfo* kind, const std::string& path, const Value& owner);
  void CallWithAssetOfKind(const ClassInfo* kind, const std::string& path, const Value& owner,
                           const OnAsset& onComplete);
  Ref<Object> GetAssetSyncOfKind(const ClassInfo* kind, const std::string& path,
                                 const Value& owner);

  // Of an asset that the owner asked for several times, one request is given back.
  void DestroyOrCancelAsset(const std::string& path, const Value& owner);
  // The same; what is wrong with it is only a warning.
  void DestroyOrCancelAssetIgnoreError(const std::string& path, const Value& owner);
  void DestroyOrCancelAllAsset(const Value& owner);
  // How many requests of the owner for that asset have yet to be given back.
  int timesHeld(const std::string& path, const Value& owner);

  // Who holds which bundle.
  ReferenceDict GetReferenceDict();
  // Logs a failure, unless the owner has cancelled. For the handlers of asset promises.
  Callback<void(const Failure&)> LogException();

  // The content pack that the asset of a full path is in; none for what came with the client.
  std::optional<std::string> GetDLCIdentifier(const std::string& resPath);
  // Calls back with the text that groups the content packs: none without packs, "" when it can't be
  // had.
  void GetDLCGroupMap(const Callback<void(const std::optional<std::string>&)>& callback);

  // --- Scenes ---
  // Routines that the caller starts or waits for.

  // Loads the scene beside the others and makes it the active one. Reports progress from 0.4 to
  // 0.6.
  Routine LoadScene(const std::string& sceneName, const Ref<LoadingProgress>& progress);
  Routine UnLoadScene(const std::string& sceneName);
  // Empties the client over some frames, and then quits.
  void SafeQuitApplication();

 private:
  static void describeScenes(Class<ResourceManager>& c);

  // The full path in lower case that an asset is known by; "" for an empty one.
  std::string UniformPath(const std::string& path);
  std::string FixFullPathAndLower(const std::string& path);
  std::string FixSABPath(const std::string& path);
  // What the route knows the asset by.
  std::string GetAssetBundleName(const std::string& path);

  Ref<Promise> GetAssetInternal(const ClassInfo* kind, const std::string& path, const Value& owner);
  void AddReference(const std::string& path, const Value& owner);
  void RemoveReference(const std::string& path, const Value& owner, bool ignoreError);
  void DestroyAssetInternal(const std::string& path, const Value& owner, bool removeRef,
                            bool ignoreError);

  Routine _LoadScene(const std::string& sceneName, const Ref<LoadingProgress>& progress);
  Routine _LoadSceneInEditor(const std::string& sceneName, const Ref<LoadingProgress>& progress);
  void SetActiveScene(const std::string& sceneName);
  Routine SafeQuitApplicationInternal(const std::string& sceneName);
  void CleanupDontDestroyOnLoad();

  bool useBundle_ = false;
  bool gameQuited_ = false;
  std::unordered_map<std::string, std::string> pathCacheDict_;
  std::unordered_map<std::string, std::string> assetPathLowerDict_;
  std::unordered_map<std::string, std::string> sabRouteDictionary_;
  // The paths that each owner holds, and how often.
  std::unordered_map<Value, std::map<std::string, int>, ValueHash> ownerAssetPathDict_;
  Callback<void(const Failure&)> actionLogException_;
};

}  // namespace kvrn
