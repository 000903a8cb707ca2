/*
 * Brings up the routine runner, the resources and the script host in that order, then runs the
 * main script and its start-up function. Each step uses what the earlier ones have set up.
 */
#include "launch/script_start.h"

#include "core/app/game_main.h"
#include "core/coroutine_starter.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/folders.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"

namespace kvrn {

static constexpr const char* kScriptArchive =
    "/assetbundles/assets/res/syncload/kvrnlua.assetbundle";

void startScripts() {
  // What runs the routines of everybody without a component of his own.
  SceneObject::create("CoroutineStarter")->add<CoroutineStarter>();
  PatchMgr::Inst()->InitializeResourceManager();
  SceneObject::create("Main", nullptr, {&classOf<GameMain>(), &classOf<LuaHostManager>()});

  LuaHostManager::RegPlatform();
  // Has to be set before the main script runs, as scripts are read from this archive.
  StaticLuaCallbacks::SetLuaZipArchive(
      ZipArchive::openFile(folders.streamingAssets + kScriptArchive));
  LuaHostManager::RunLuaScript_DoFile();
  GameMain::Inst->RunLuaScript_LuaStartup();
}

}  // namespace kvrn
