// The start of the game once its content is up to date. The launch window begins it, looks at it in
// every frame and tells it when all is well.
#pragma once

#include "engine/object/description.h"

namespace engine {
class Routine;
class SceneObject;
}  // namespace engine

namespace kvrn {

using namespace engine;

enum class EnumLauncherStatus : int32_t {
  LoadGameLauncher,
  LoadCommon,
  LoadMain,
  PreloadResource,
  Done
};
enum class EnumLauncherResult : int32_t { Succeeded, Failed };

class Launcher final : public Object {
 public:
  static void describe(Class<Launcher>& c);

  static Launcher& Inst();

  static constexpr const char* SHADER_BUNDLE_NAME = "assets/res/shader.assetbundle";
  static constexpr const char* GAMELAUNCHER_ASSET_NAME =
      "assets/res/mainprefab_cn/gamelauncher.prefab";

  // Loads what starts the rest, and leaves the rest to it.
  Routine LaunchGameCoroutine();
  void OnLaunchSucceeded();

  EnumLauncherStatus Status = EnumLauncherStatus::LoadGameLauncher;
  EnumLauncherResult Result = EnumLauncherResult::Succeeded;  // once the status is Done
  float PreloadResourceProgress = 0;                          // 0..1
  bool SkipCodePath = false, DevelopmentBuild = false;        // set by the launch window
  bool UseBundle = true;
  Ref<SceneObject> m_LauncherGO;

  void finish(EnumLauncherResult result);
};

}  // namespace kvrn
