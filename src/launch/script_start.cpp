#include "launch/script_start.h"

#include "core/script/lua_host_manager.h"
#include "engine/base/folders.h"
#include "engine/content/bundle.h"
#include "engine/content/plain_assets.h"
#include "engine/frame/frame.h"

namespace kvrn {

namespace {

constexpr const char* kScriptArchive = "/assets/res/syncload/kvrnlua.assetbundle";

Bundle& openBundle(const std::string& name) {
  Bundle* bundle = Bundle::open(folders.streamingAssets + "/" + name);
  if (!bundle) throw std::runtime_error("the bundle " + name + " is missing or damaged");
  return *bundle;
}

const FrameStep tick(Phase::Update, &LuaHostManager::Tick, 1);

}  // namespace

void startScripts() {
  auto* manifest = openBundle("assetbundles").load<BundleManifest>("AssetBundleManifest");
  if (!manifest) throw std::runtime_error("the content has no manifest");
  for (auto& [name, needed] : manifest->dependencies) openBundle(name);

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
