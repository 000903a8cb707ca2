/*
 * Loads the shader bundle, then the launcher prefab, and puts a copy of that prefab into the
 * scene. Each load is kept in a small shared record that the coroutine looks at once a frame, and
 * numbered events are posted along the way. A failed load ends the coroutine through finish, which
 * sets the Result and Status that the polling side reads. OnLaunchSucceeded later gives back the
 * copy and its asset.
 */
#include "app/launcher.h"

#include "core/logger.h"
#include "core/singleton.h"
#include "core/time/time_tracker.h"
#include "engine/content/bundle.h"
#include "engine/frame/routine.h"
#include "platform/event_post_manager.h"
#include "resources/resource_manager.h"
#include "resources/resource_manager_asset_bundle.h"

namespace kvrn {

namespace {

constexpr const char* kOwner = "Launcher";

void post(const std::string& step) {
  EventPostManager::post("client_app_launchgame_step_1" + step);
}

// An asset that has been asked for. The steps are reported when it comes, or fails.
template <class T>
struct Wanted {
  Ref<T> value;
  bool isDone = false;
};
// Both callbacks hold the record by shared pointer, so it outlives a coroutine that has stopped
// waiting. The two step names are kept as bare pointers and have to outlive the promise, as string
// literals do.
template <class T, class P>
std::shared_ptr<Wanted<T>> ask(const Ref<P>& promise, const char* succeeded, const char* failed) {
  auto wanted = std::make_shared<Wanted<T>>();
  promise->OnPromiseEvent(
      [=](const Ref<T>& value) {
        post(succeeded);
        *wanted = {value, true};
      },
      [=](const Failure& failure) {
        D::LogException(failure);
        // The value stays null, which is how the waiting code tells a failure from a success.
        wanted->isDone = true;
        post(failed);
      });
  return wanted;
}

}  // namespace

Launcher& Launcher::Inst() { return *Singleton<Launcher>::Instance(); }

// The launcher is passed as a parameter because a coroutine keeps its parameters in its own frame.
// A capture would lie in the lambda object, which is gone once this function returns.
Routine Launcher::LaunchGameCoroutine() {
  return [](Ref<Launcher> self) -> Routine {
    trace("LaunchGameCoroutine begin");
    post("");
    self->Status = EnumLauncherStatus::LoadGameLauncher;
    self->PreloadResourceProgress = 0;
    D::Log("Begin LaunchGameCoroutine...");
    self->Status = EnumLauncherStatus::LoadCommon;
    trace("LoadShaderAB begin");
    post("_1");
    if (ResourceManager::Instance()->IsUseBundle()) {
      D::Log("Begin loading shader file...");
      post("_2");
      auto& bundles = ResourceManagerAssetBundle::Instance();
      auto shaders =
          ask<Bundle>(bundles.GetAssetBundle(SHADER_BUNDLE_NAME, kOwner), "_3", "_fail_shader");
      post("_5");
      while (!shaders->isDone) co_await nextFrame();
      post("_6");
      if (!shaders->value) co_return self->finish(EnumLauncherResult::Failed);
    }
    trace("LoadShaderAB end");

    trace("LoadGameLaunchPrefabAB begin");
    post("_7");
    auto launcher = ask<SceneObject>(
        ResourceManager::Instance()->GetAsset<SceneObject>(GAMELAUNCHER_ASSET_NAME, kOwner), "_8",
        "_fail_launcher");
    post("_10");
    while (!launcher->isDone) co_await nextFrame();
    post("_11");
    trace("LoadGameLaunchPrefabAB end");
    if (!launcher->value) co_return self->finish(EnumLauncherResult::Failed);
    post("_12");
    self->m_LauncherGO = copy(launcher->value);
    post("_13");
    releaseUnusedAssets();
    trace("LaunchGameCoroutine end");
  }(this);
}

// Result is set first, so that whoever sees Done in Status finds the matching Result.
void Launcher::finish(EnumLauncherResult result) {
  Result = result;
  Status = EnumLauncherStatus::Done;
}

// The field is emptied before the object is destroyed, so it doesn't lead to a dying object. The
// asset is released under the same owner name it was asked for with.
void Launcher::OnLaunchSucceeded() {
  destroy(std::exchange(m_LauncherGO, nullptr));
  ResourceManager::Instance()->DestroyOrCancelAsset(GAMELAUNCHER_ASSET_NAME, kOwner);
}

static const Enumeration statusNames(
    "EnumLauncherStatus", constants<EnumLauncherStatus::LoadGameLauncher,
                                    EnumLauncherStatus::LoadCommon, EnumLauncherStatus::LoadMain,
                                    EnumLauncherStatus::PreloadResource, EnumLauncherStatus::Done>);
static const Enumeration resultNames(
    "EnumLauncherResult", constants<EnumLauncherResult::Succeeded, EnumLauncherResult::Failed>);

void Launcher::describe(Class<Launcher>& c) {
  c.name("Launcher").base<Object>();
  c.property<&Singleton<Launcher>::Instance>("Inst");
  c.fields<&Launcher::Status, &Launcher::Result, &Launcher::PreloadResourceProgress,
           &Launcher::SkipCodePath, &Launcher::UseBundle, &Launcher::DevelopmentBuild,
           &Launcher::m_LauncherGO>();
  c.methods<&Launcher::LaunchGameCoroutine, &Launcher::OnLaunchSucceeded>();
}

}  // namespace kvrn
