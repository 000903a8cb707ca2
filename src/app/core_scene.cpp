/*
 * Keeps the scripts' main scene in step with the engine's level. The scripts' scene is replaced
 * first, with a notice for the old one and the new one, and only then is the engine asked to load.
 */
#include "app/core_scene.h"

#include <filesystem>

#include "app/loading/loading_mgr.h"
#include "core/script/lua_notify_handler.h"
#include "fx/client_objects.h"

namespace kvrn {

void CoreScene::CreateLocalScene(int32_t nSceneId, const std::string& sceneName, int32_t sceneType,
                                 bool) {
  // Drops the folder and the last extension: "levels/town.scene" becomes "town".
  const std::string name = std::filesystem::path(sceneName).stem();
  LoadCoreScene(name);
  CLoadingMgr::LoadLevel(nSceneId, name, sceneType, false, false);
}

void CoreScene::LoadCoreScene(const std::string& sceneName) {
  DestroyMainScene();
  MainCoreScene = make<CoreScene>(sceneName, false);
  notifyGuarded<&LuaNotifyHandler::CCoreSceneMgrHandler_OnMainSceneCreated>(MainCoreScene);
}

void CoreScene::DestroyLocalScene() {
  DestroyMainScene();
  CLoadingMgr::LoadLevel(-1, "", -1, false, false);
}

void CoreScene::DestroyMainScene() {
  Ref<CoreScene> scene = MainCoreScene;
  // A script that ends the scene again from within its notice stops here.
  if (!scene || scene == leaving_) return;
  leaving_ = scene;
  notifyGuarded<&LuaNotifyHandler::CCoreSceneMgrHandler_OnDestroyMainScene>(scene);
  CEngineObjectMgr::Inst()->DestroyAllObjects();
  leaving_ = nullptr;
  // The notice may already have led to a new main scene through LoadCoreScene; that one has to
  // stay.
  if (MainCoreScene == scene) MainCoreScene = nullptr;
}

void CoreScene::describe(Class<CoreScene>& c) {
  c.name("Kvrn.Engine.Scene.CoreScene").base<Object>();
  c.constructor<std::string, bool>();
  c.fields<&CoreScene::MainCoreScene, &CoreScene::SceneName>();
  c.property<&CoreScene::IsLocalScene>();
  c.methods<&CoreScene::CreateLocalScene, &CoreScene::LoadCoreScene, &CoreScene::DestroyLocalScene,
            &CoreScene::DestroyMainScene, &CoreScene::OnLoadingSceneServerCommand>();
}

void CGameState::describe(Class<CGameState>& c) {
  c.name("Kvrn.Engine.CGameState");
  c.field<&CGameState::IsInLoginState>();
}

}  // namespace kvrn
