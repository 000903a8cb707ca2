#include "launch/script_start.h"

#include "core/app/game_main.h"
#include "core/coroutine_starter.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/folders.h"
#include "engine/content/bundle.h"
#include "engine/content/plain_assets.h"
#include "engine/frame/frame.h"
#include "engine/scene/scene_object.h"
#include "resources/pools/resource_mgr.h"
#include "resources/resource_manager.h"
#include "resources/resource_manager_asset_bundle.h"

namespace kvrn {

namespace {

constexpr const char* kScriptArchive = "/assetbundles/assets/res/syncload/kvrnlua.assetbundle";

// An asset that tells of the bundles, and thus can't come through the resource manager.
template <class T>
T& loadFirst(const std::string& bundleName, const std::string& assetName, const char* what) {
  const std::string path = folders.streamingAssets + "/assetbundles/" + bundleName;
  Bundle* bundle = Bundle::open(path);
  if (!bundle) throw std::runtime_error("Bootstrap Fatal Error not found assetBundle: " + path);
  T* asset = bundle->load<T>(assetName);
  if (!asset) {
    throw std::runtime_error(std::string("Bootstrap Fatal Error not Load ") + what + ": " +
                             assetName);
  }
  return *asset;
}

void startResources() {
  const std::string routes = "assets/res/core/assetbundleroutedata.asset";
  ResourceManager::Instance()->Initialize(true);
  auto& manifest = loadFirst<BundleManifest>("assetbundles", "assetbundlemanifest", "manifest");
  auto& data = loadFirst<AssetBundleRouteData>(routes + ".assetbundle", routes, "routeData");
  ResourceManagerAssetBundle::Instance().Initialize(manifest,
                                                    std::make_shared<AssetBundleRoute>(data));
}

const FrameStep tick(Phase::Update, &LuaHostManager::Tick, update_order::Scripts);

}  // namespace

void startScripts() {
  // What runs the routines of everybody without a component of his own.
  SceneObject::create("CoroutineStarter")->add<CoroutineStarter>();
  SceneObject::create("Main")->add<GameMain>();
  CResourceMgr::Inst().StartUp();

  startResources();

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
