// The main object, and the way to it.
#include "app/game_main.h"

#include <gmock/gmock.h>

#include "app/app_client.h"
#include "app/game_launcher.h"
#include "app/launcher.h"
#include "app/loading/loading_wnds.h"
#include "cards/card_table.h"
#include "core/engine_setting.h"
#include "core/local_data.h"
#include "core/script/lua_host_manager.h"
#include "core/script/lua_library.h"
#include "core/time/coroutine_starter.h"
#include "engine/base/files.h"
#include "engine/base/settings.h"
#include "engine/content/load_gate.h"
#include "engine/device/java_stand_in.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "fx/render_object.h"
#include "launch/patch/patch_mgr.h"
#include "resources/bundles_fixture.h"
#include "resources/resource_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

// Fixture with a live main object: GameMain and the LuaHostManager sit on the same object, so a
// test can drive the game from C++ and look at the result from Lua through run.
struct MainObject : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* object;

  MainObject() {
    D::SetLogLevel(D::ERROR);
    object =
        SceneObject::create("Main", nullptr, {&classOf<GameMain>(), &classOf<LuaHostManager>()});
  }
  // m_LuaEnv is static and would outlive the fixture, leaving its globals to the next test.
  // RunsTheScriptsUntilItEnds has already lost the environment by destroying the object, so
  // disposing must also work when there is none.
  ~MainObject() override { LuaHostManager::DisposeLuaEnv(); }

  static std::vector<Value> run(const std::string& script) {
    return LuaHostManager::m_LuaEnv->run(script, "test");
  }
};

TEST_F(MainObject, RunsTheScriptsUntilItEnds) {
  EXPECT_TRUE(CAppClient::IsRunning());
  // The empty Value stands for nil: PUB_RELEASE is a global that the scripts get with the first
  // frame, not when the object is created. After one step the same name reads true.
  EXPECT_EQ(run("return g_bHasBinaryDesignData, PUB_RELEASE"), (std::vector<Value>{false, {}}));
  UIManager::s_TimeScale = 0.5f;
  clock.step(0.1);
  EXPECT_EQ(run("return PUB_RELEASE, Platform_Android"), (std::vector<Value>{true, true}));
  // With a time scale of 0.5, a step of 0.1 s gives a frame time of 0.05 s. DeltaTime holds the
  // same span as whole milliseconds, hence 50.
  clock.step(0.1);
  EXPECT_FLOAT_EQ(engine::clock().frameTime(), 0.05f);
  EXPECT_EQ(CAppClient::DeltaTime, 50u);
  // The script writes through the property and reads the field behind it, so both names must lead
  // to the same number. Once the object is gone, the static getter has to answer 0 instead of
  // reaching for the instance.
  run("GameMain.Inst.ClientMainPlayerId = 7");
  EXPECT_EQ(run("return GameMain.Inst.m_ulClientMainPlayerId"), std::vector<Value>{7});

  destroyNow(object);
  EXPECT_FALSE(CAppClient::IsRunning());
  EXPECT_FALSE(LuaHostManager::m_LuaEnv);
  EXPECT_EQ(GameMain::ClientMainPlayerId(), 0u);
}

// Reporting is optional at the start. The Java class is taken away and GameVersion is replaced by
// a function that throws, and the new main object must still end up with its m_App.
TEST_F(MainObject, StartsWhenNobodyTakesItsReports) {
  destroyNow(object);
  javaStandIn().removeClass("com.halcyra.tools.Utility");
  hotfix<& PatchMgr::GameVersion> = [](PatchMgr*) -> std::string {
    throw std::runtime_error("no version");
  };
  object = SceneObject::create("Main", nullptr, {&classOf<GameMain>()});
  EXPECT_TRUE(GameMain::Inst->m_App);
  // What was logged on the way is taken without a check, since the failures above are provoked.
  log.take();
}

// EngineTime counts milliseconds and leaves out the time without focus. The first 10 s count in
// full, the 5 s between onFocus(false) and onFocus(true) don't, and 1 s more makes 10,000 + 1,000
// = 11,000.
TEST_F(MainObject, CountsTheTimeWithThePlayersAttention) {
  clock.pass(10);
  GameMain::Inst->onFocus(true);  // it was lost before there was a main object
  EXPECT_EQ(CAppClient::EngineTime(), 10'000);
  std::vector<bool> told;
  // Set after the first onFocus(true), so the list starts with the loss of focus.
  LuaNotifyHandler::m_notifyCallback->GameMain_m_lfOnApplicationFocus = [&](bool focused) {
    told.push_back(focused);
  };
  GameMain::Inst->onFocus(false);
  clock.pass(5);
  GameMain::Inst->onFocus(true);
  clock.pass(1);
  EXPECT_EQ(CAppClient::EngineTime(), 11'000);
  EXPECT_EQ(told, (std::vector<bool>{false, true}));
}

// The quit callback of the scripts has to run before the local data is written, or the 33 would be
// lost. Its exception must end up in the log and not keep the data from being stored.
TEST_F(MainObject, KeepsWhatTheScriptsStoreAtTheEnd) {
  LuaNotifyHandler::m_notifyCallback->GameMain_m_lfOnApplicationQuit = [] {
    CAppClient::Inst->m_LocalData->set(&LocalData::m_YearAge, 33);
    throw std::runtime_error("one more mistake");
  };
  FrameLoop::shutDown();
  log.expect("one more mistake");
  EXPECT_NE(settings().getText("UserLocalData").find("33"), std::string::npos);
}

TEST_F(MainObject, HoldsTheFrameRate) {
  GameMain& main = *GameMain::Inst;
  main.LimitFPS(20, 30);
  EXPECT_NEAR(main.m_LimitFPSSleep, 4, 0.01);
  main.LimitFPS(33, 30);
  EXPECT_NEAR(main.m_LimitFPSSleep, 5, 0.01);
  main.LimitFPS(50, 30);
  EXPECT_NEAR(main.m_LimitFPSSleep, 0, 0.01);

  // Game time may stand still.
  EngineSetting::s_EnableFPSLimit = true;
  // At scale 0 the game time of a frame is 0, which would look like an endlessly fast game to a
  // limiter that measures by it. Three real frames of 0.05 s must therefore leave the sleep at 0.
  UIManager::s_TimeScale = 0;
  clock.step(0.05, 3);
  EXPECT_EQ(main.m_LimitFPSSleep, 0);
}

// The fixture brings no design data, as g_bHasBinaryDesignData shows in the first test. Numbers
// then read as 0 and strings as nullopt, so a caller can tell a missing string but not a missing
// number.
TEST_F(MainObject, ReadsNothingWithoutDesignData) {
  EXPECT_EQ(GameMain::bdd_readNumber(1, 1, 0), 0);
  EXPECT_EQ(GameMain::bdd_readString(1, 1, 0), std::nullopt);
  log.take();
}

// From the launch window's call to the scripts.
struct Start : Bundles {
  Launcher& launcher = Launcher::Inst();
  // One entry for each step that launch makes, so a test can check both that the bar doesn't run
  // backwards and how long the start took.
  std::vector<float> progress;

  Start() {
    D::SetLogLevel(D::ERROR);
    folders.persistentData = temporaryFolder();
    ResourceManager::Instance()->Initialize(true);
    SceneObject::create("CoroutineStarter")->add<CoroutineStarter>();
    Json list;
    // The bundle is named after the asset in lower case plus ".assetbundle", while the asset
    // inside keeps its capitals. The prefabs are named "It", so the name "main" that a test finds
    // later must have been given during the launch.
    auto add = [&](const std::string& name, const Json& components) {
      list[lowerInvariant(name) + ".assetbundle"]["assets"] = {
          {{"name", name}, {"content", {{"name", "It"}, {"components", components}}}}};
    };
    add(Launcher::GAMELAUNCHER_ASSET_NAME, {{{"type", "GameLauncher"}}});
    add(GameLauncher::MAIN_ASSET_NAME, {{{"type", "GameMain"}}, {{"type", "LuaHostManager"}}});
    add(GameLauncher::LOADINGWND_ASSET_NAME, {{{"type", "CLoadingWnd"}}});
    for (const char* name :
         {GameLauncher::CARDTABLE_ASSET_NAME, GameLauncher::CARDTEMPLATE_ASSET_NAME,
          GameLauncher::CARDACTIONTEMPLATE_ASSET_NAME}) {
      add(name, Json::array());
    }
    list[Launcher::SHADER_BUNDLE_NAME]["assets"] = Json::array();
    const std::pair<std::string, const char*> tables[] = {
        {"Assets/Res/UI/UIAtlas_CN/SpriteAtlasMapAsset.asset", "SpriteAtlasMapAsset"},
        {"Assets/Res/Fx/GlobalFxData.asset", "CGlobalFxInfo"},
    };
    for (auto& [name, type] : tables) {
      list[lowerInvariant(name) + ".assetbundle"]["assets"] = {
          {{"name", name}, {"content", {{"type", type}}}}};
    }
    pack(list);
    setScript("function StartUp() started = true end");
  }

  // Writes an archive with a single entry as the script file, replacing the one from before. Tests
  // call it again to swap the script, which has to happen before launch reads the file.
  static void setScript(const std::string& text) {
    // tolua_ddfile works on the bytes in place, so it gets a copy of the text.
    Bytes stored = ByteView(text).copy();
    tolua_ddfile(stored, stored.size());
    ZipWriter archive;
    archive.add("MainFrame/GacMain", stored);
    const std::string path = GameMain::GetSyncLuaPath();
    makeFolder(path.substr(0, path.rfind('/')));
    replaceFile(path, archive.finish());
  }

  // Answers how the launcher ended, none when it goes on waiting.
  std::optional<EnumLauncherResult> launch() {
    runRoutine(launcher.LaunchGameCoroutine());
    // Stops after 100 steps, so a launcher that waits forever gives nullopt instead of hanging the
    // test. The routine stays alive after that and can be continued with step.
    for (int i = 0; i < 100 && launcher.Status != EnumLauncherStatus::Done; ++i) {
      step(1);
      progress.push_back(launcher.PreloadResourceProgress);
    }
    if (launcher.Status != EnumLauncherStatus::Done) return std::nullopt;
    return launcher.Result;
  }
};

TEST_F(Start, LeadsToTheScripts) {
  EXPECT_EQ(launch(), EnumLauncherResult::Succeeded);
  EXPECT_EQ(LuaHostManager::m_LuaEnv->global("started"), Value(true));
  EXPECT_EQ(GameMain::Inst->name(), "main");
  EXPECT_TRUE(CLoadingWnd::Inst);
  EXPECT_FALSE(CLoadingWnd::Inst->object().activeSelf());
  EXPECT_TRUE(CardResManager::CardTablePrefabNew);
  EXPECT_TRUE(CRenderObject::CCardROResourceNew);
  EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
  EXPECT_EQ(progress.back(), 1);
  // Guards against a chain that reaches the end but needs far too many frames.
  EXPECT_LT(progress.size(), 60u);
  // The launcher object has done its work and goes away within two steps; the main object must
  // survive it.
  launcher.OnLaunchSucceeded();
  step(2);
  EXPECT_FALSE(findComponent<GameLauncher>());
  EXPECT_TRUE(GameMain::Inst);
}

TEST_F(Start, PrefersThePatchedScripts) {
  SceneObject::create("Main", nullptr, {&classOf<GameMain>(), &classOf<LuaHostManager>()});
  // From here on the files count as patched. With the patch folder still empty, LoadLuaAsset must
  // report the path and leave no archive, rather than fall back to the script file of the fixture.
  hotfix<& PatchMgr::GetFilePatchStatus> = [](PatchMgr*, const std::string&) {
    return EnumFilePatchStatus::Patched;
  };
  const std::string patched = temporaryFolder() + "/";
  hotfix<& PatchMgr::PatchPath> = [=](PatchMgr*) { return patched; };
  GameMain::Inst->LoadLuaAsset();
  log.expect("Error: LoadLuaAsset failed to locate " + patched);
  EXPECT_FALSE(StaticLuaCallbacks::LuaZipArchive());
  const std::string folder = patched + "assets/res/syncload";
  makeFolder(folder);
  // The same archive, now where the patch is looked for: PatchPath, then assets/res/syncload.
  // PatchPath ends with a slash because the rest is appended to it directly.
  copyFile(GameMain::GetSyncLuaPath(), folder + "/kvrnlua.assetbundle");
  GameMain::Inst->LoadLuaAsset();
  EXPECT_TRUE(StaticLuaCallbacks::LuaZipArchive());
}

TEST_F(Start, ScriptsMayEndItAll) {
  // The callback takes away the local data, the app, its static pointer and the main object in one
  // go. Whatever runs later in that frame must cope with finding them gone.
  setScript(R"(
      function StartUp()
        LuaHostManager.notifyCallback.NetworkStateChange = function()
          GameMain.Inst.m_App.m_LocalData = nil
          GameMain.Inst.m_App = nil
          CAppClient.Inst = nil
          SceneObject.destroy(GameMain.Inst.object)
        end
      end)");
  EXPECT_EQ(launch(), EnumLauncherResult::Succeeded);
  step(3);
  EXPECT_FALSE(GameMain::Inst);
  log.take();
}

TEST_F(Start, WaitsForTheWindowsOfTheScripts) {
  // With a UIManager in the scene the launcher also waits for windows 1 and 2, and progress stays
  // near 0.6 until both are in m_dicLoaded. The other tests have no UIManager and so don't wait
  // here.
  SceneObject::create("UI")->add<UIManager>();
  EXPECT_EQ(launch(), std::nullopt);
  EXPECT_NEAR(progress.back(), 0.6, 0.05);
  for (int window : {1, 2}) UIManager::instance->m_dicLoaded[window] = SceneObject::create("Login");
  step(2);
  EXPECT_EQ(launcher.Status, EnumLauncherStatus::Done);
  EXPECT_EQ(launcher.Result, EnumLauncherResult::Succeeded);
}

// One way to spoil the start. A null bundle or script leaves that part of the fixture as it is,
// and a result of nullopt means that the launcher goes on waiting.
struct BrokenStart {
  const char* name;
  const char* bundle;
  const char* script;
  std::optional<EnumLauncherResult> result;
};
struct FailingStart : Start, testing::WithParamInterface<BrokenStart> {};

TEST_P(FailingStart, TellsTheLaunchWindow) {
  if (GetParam().bundle) LoadGate::fail(GetParam().bundle);
  if (GetParam().script) setScript(GetParam().script);
  EXPECT_EQ(launch(), GetParam().result);
  EXPECT_FALSE(log.take().empty());
}

// Some games load the module of a function when it is asked for.
TEST_F(Start, TellsWhatIsWrongWithTheModuleOfItsFunction) {
  // Looking up StartUp, which isn't defined, calls __index, and that throws with the name in its
  // message. The log must carry this message, as it tells more than that the function is missing.
  setScript("setmetatable(_G, {__index = function(_, name) error(name .. ' is broken') end})");
  EXPECT_EQ(launch(), EnumLauncherResult::Failed);
  log.expect("StartUp is broken");
}

constexpr auto failed = EnumLauncherResult::Failed;
// The first four rows fail a bundle, the others spoil the script. A script that can't be compiled
// ends the launch, but an error thrown inside StartUp doesn't.
INSTANTIATE_TEST_SUITE_P(
    Chain, FailingStart,
    testing::Values(BrokenStart{"Shaders", "shader.assetbundle", nullptr, failed},
                    BrokenStart{"Launcher", "gamelauncher.prefab.assetbundle", nullptr, failed},
                    BrokenStart{"Main", "main.prefab.assetbundle", nullptr, failed},
                    BrokenStart{"Card", "cardbend.prefab.assetbundle", nullptr, failed},
                    BrokenStart{"NoStartUp", nullptr, "", failed},
                    BrokenStart{"WrongScript", nullptr, "function", failed},
                    // The scripts may get over it.
                    BrokenStart{"StartUp", nullptr, "function StartUp() error('no') end",
                                std::nullopt}),
    [](auto& info) { return std::string(info.param.name); });

}  // namespace
}  // namespace kvrn
