// The scripts' notion of the level being played.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// At most one is the main one. The scripts hear when it comes and goes.
class CoreScene final : public Object {
 public:
  static void describe(Class<CoreScene>& c);
  CoreScene(std::string name, bool isLocal) : SceneName(std::move(name)), m_bLocalScene(isLocal) {}

  static inline Ref<CoreScene> MainCoreScene;

  // Begins a level and loads the engine's scene for it. Its name may have a folder and an
  // extension.
  static void CreateLocalScene(int32_t nSceneId, const std::string& sceneName, int32_t sceneType,
                               bool bWait);
  static void LoadCoreScene(const std::string& sceneName);
  // Ends it, and unloads the engine's scene.
  static void DestroyLocalScene();
  static void DestroyMainScene();
  static void OnLoadingSceneServerCommand(const std::string&) {}

  bool IsLocalScene() const { return m_bLocalScene; }

  std::string SceneName;

 private:
  bool m_bLocalScene;
  static inline Ref<CoreScene> leaving_;  // its end is being told
};

struct CGameState {
  static void describe(Class<CGameState>& c);

  static inline bool IsInLoginState = true;  // for the scripts
};

}  // namespace kvrn
