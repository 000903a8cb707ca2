// Scenes in bundles, and the way out of the client.
#include "core/event_manager.h"
#include "core/logger.h"
#include "engine/base/text.h"
#include "engine/content/bundle.h"
#include "engine/frame/frame.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene.h"
#include "launch/uni_loading_wnd.h"
#include "resources/resource_manager.h"
#include "resources/resource_manager_asset_bundle.h"

namespace kvrn {

namespace {

// Loading and unloading must name the same owner. Owners that are texts are equal by content, so
// the reference taken in openBundle is found again in UnLoadScene. All scenes share this one
// owner, and a scene loaded twice has to be unloaded twice before its bundle is let go.
constexpr const char* kOwner = "MotorScene";
constexpr const char* kFolderWithoutBundles = "Res/Levels/";

// What the route knows the scene by.
std::string keyOf(const std::string& sceneName) {
  // For "Cup01" this gives "assets/res/levels/cup01.motor". Opening and giving back both build the
  // key here, so the two can't drift apart.
  return lowerInvariant("assets/res/levels/" + sceneName + ".motor");
}

// Opens the bundle of a scene. Sets `isOpen` when that has worked; tells when not.
Routine openBundle(Ref<ResourceManager> resources, std::string sceneName,
                   std::shared_ptr<bool> isOpen) {
  // A failure ends here: it is logged and not passed on, so the caller learns of it only through
  // `isOpen`, which stays as it was. RouteData is asked inside the try because it throws before
  // the first Initialize.
  auto& bundles = ResourceManagerAssetBundle::Instance();
  try {
    std::string bundle = bundles.RouteData().LookupAssetBundleName(keyOf(sceneName));
    co_await bundles.GetAssetBundle(bundle, kOwner);
    *isOpen = true;
  } catch (...) {
    resources->LogException()(Failure::current());
  }
}

// `progress` may be null; the event goes out either way.
void tell(const Ref<LoadingProgress>& progress, float value) {
  if (progress) progress->setProgress(value);
  EventManager::Broadcast(EnumEventType::OnLoadingSceneProces, value);
}

}  // namespace

Routine ResourceManager::LoadScene(const std::string& sceneName,
                                   const Ref<LoadingProgress>& progress) {
  if (auto& fix = hotfix<&ResourceManager::LoadScene>) return fix(this, sceneName, progress);
  // The lambda captures nothing and takes its parameters by value. A routine keeps its own copies
  // of these while it waits, but the caller's string behind `sceneName` may be gone by the time it
  // goes on.
  return [](Ref<ResourceManager> self, std::string name, Ref<LoadingProgress> shown) -> Routine {
    if (!self->useBundle_) {
      co_await self->_LoadSceneInEditor(name, shown);
      co_return;
    }
    auto isOpen = std::make_shared<bool>(false);
    co_await openBundle(self, name, isOpen);
    // When the bundle could not be opened, the routine just ends, with the scene that was there
    // still in place.
    if (*isOpen) co_await self->_LoadScene(name, shown);
  }(this, sceneName, progress);
}

Routine ResourceManager::_LoadScene(const std::string& sceneName,
                                    const Ref<LoadingProgress>& progress) {
  if (auto& fix = hotfix<&ResourceManager::_LoadScene>) return fix(this, sceneName, progress);
  return [](Ref<ResourceManager> self, std::string name, Ref<LoadingProgress> shown) -> Routine {
    Ref<Operation> load = Scene::load(name);
    while (!load->isDone()) {
      // Loading the scene fills the stretch from 0.4 to 0.6 of the whole: half done, it tells 0.5
      // * 0.2 + 0.4 = 0.5.
      tell(shown, load->progress() * 0.2f + 0.4f);
      co_await nextFrame();
    }
    // The loop leaves as soon as the load is done, without telling its last value, so the end of
    // the stretch is told here. A load that is done at once tells only this.
    tell(shown, 0.6f);
    self->SetActiveScene(name);
  }(this, sceneName, progress);
}

Routine ResourceManager::_LoadSceneInEditor(const std::string& sceneName,
                                            const Ref<LoadingProgress>& progress) {
  if (auto& fix = hotfix<&ResourceManager::_LoadSceneInEditor>) {
    return fix(this, sceneName, progress);
  }
  // "Cup01" becomes "Res/Levels/Cup01", and SetActiveScene later gets that longer name too. The
  // joined text is a temporary, which is fine because the routine in _LoadScene copies it.
  return _LoadScene(kFolderWithoutBundles + sceneName, progress);
}

void ResourceManager::SetActiveScene(const std::string& sceneName) {
  if (auto& fix = hotfix<&ResourceManager::SetActiveScene>) return fix(this, sceneName);
  // A scene that can't be made active is only logged; it stays loaded.
  if (!Scene::makeActive(sceneName)) D::LogError("SetActiveScene failed !!! " + sceneName);
}

Routine ResourceManager::UnLoadScene(const std::string& sceneName) {
  if (auto& fix = hotfix<&ResourceManager::UnLoadScene>) return fix(this, sceneName);
  return [](Ref<ResourceManager> self, std::string name) -> Routine {
    // Read once, before the wait, so that the name and the release of the bundle follow the same
    // mode even if the flag changes meanwhile.
    const bool usesBundle = self->useBundle_;
    if (!usesBundle) name = kFolderWithoutBundles + name;
    co_await Scene::unload(name);
    // Only after the unload has ended, since the scene uses what is in the bundle until then. With
    // bundles `name` has had no folder put before it, so the key is the one that opened it.
    if (usesBundle) ResourceManagerAssetBundle::Instance().DestroyAssetBundle(keyOf(name), kOwner);
  }(this, sceneName);
}

void ResourceManager::SafeQuitApplication() {
  if (auto& fix = hotfix<&ResourceManager::SafeQuitApplication>) return fix(this);
  // The flag is set and its old value tested in one step, so a second call does not start a second
  // way out.
  if (std::exchange(gameQuited_, true)) return;
  runRoutine(SafeQuitApplicationInternal("EmptyScene"));
}

Routine ResourceManager::SafeQuitApplicationInternal(const std::string& sceneName) {
  if (auto& fix = hotfix<&ResourceManager::SafeQuitApplicationInternal>) {
    return fix(this, sceneName);
  }
  return [](Ref<ResourceManager> self, std::string name) -> Routine {
    // Without that scene the client quits all the same.
    auto isOpen = std::make_shared<bool>(!self->useBundle_);
    if (self->useBundle_)
      co_await openBundle(self, name, isOpen);
    else
      name = kFolderWithoutBundles + name;
    // Without bundles `isOpen` was true from the start, so this is skipped only when the bundle
    // failed to open.
    if (*isOpen) co_await Scene::load(name, true);
    self->CleanupDontDestroyOnLoad();
    co_await nextFrame();
    co_await nextFrame();
    FrameLoop::quit();
  }(this, sceneName);
}

void ResourceManager::CleanupDontDestroyOnLoad() {
  if (auto& fix = hotfix<&ResourceManager::CleanupDontDestroyOnLoad>) return fix(this);
  for (const char* name : {"DebugHandler", "FaultTrailSdkReporter", "Vessa", "Main"}) {
    // The roots are asked for anew for each name, and the walk ends right after a destroy, so no
    // list is used that a destroy may have changed. At most one root of each name goes; a name
    // that isn't there is passed over.
    for (SceneObject* root : Scene::allRoots()) {
      if (root->name() != name) continue;
      destroy(root);
      break;
    }
  }
  if (UniLoadingWnd::Inst) destroy(&UniLoadingWnd::Inst->object());
}

void ResourceManager::describeScenes(Class<ResourceManager>& c) {
  c.methods<&ResourceManager::LoadScene, &ResourceManager::UnLoadScene,
            &ResourceManager::SafeQuitApplication, &ResourceManager::_LoadScene,
            &ResourceManager::_LoadSceneInEditor, &ResourceManager::SetActiveScene,
            &ResourceManager::SafeQuitApplicationInternal,
            &ResourceManager::CleanupDontDestroyOnLoad>();
}

void LoadingProgress::describe(Class<LoadingProgress>& c) {
  c.name("Pellux.Engine.LoadingProgress").base<Object>();
  c.constructor<>();
  c.property<&LoadingProgress::Progress, &LoadingProgress::setProgress>();
}

}  // namespace kvrn
