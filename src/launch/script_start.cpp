#include "launch/script_start.h"

#include "core/app/game_main.h"
#include "core/coroutine_starter.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/folders.h"
#include "engine/frame/frame.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"
#include "resources/pools/resource_mgr.h"

namespace kvrn {

namespace {

constexpr const char* kScriptArchive = "/assetbundles/assets/res/syncload/kvrnlua.assetbundle";

const FrameStep tick(Phase::Update, &LuaHostManager::Tick, update_order::Scripts);

}  // namespace

void startScripts() {
  // What runs the routines of everybody without a component of his own.
  SceneObject::create("CoroutineStarter")->add<CoroutineStarter>();
  SceneObject::create("Main")->add<GameMain>();
  CResourceMgr::Inst().StartUp();

  PatchMgr::Inst()->InitializeResourceManager();

  LuaHostManager::CreateLuaEnv();
  LuaHostManager::InitSearchPath();
  LuaHostManager::RegisterCFunction();
  LuaHostManager::RegPlatform();
  StaticLuaCallbacks::SetLuaZipArchive(
      ZipArchive::openFile(folders.streamingAssets + kScriptArchive));
  LuaHostManager::RunLuaScript_DoFile();
  ScriptFunction startUp(LuaHostManager::GetLuaEnv()->global("StartUp").callable());
  if (!startUp) throw std::runtime_error("the main script has no function \"StartUp\"");
  startUp();
}

}  // namespace kvrn
