// Levels come and go behind their loading windows.
#include <gmock/gmock.h>

#include "app/app_client.h"
#include "app/core_scene.h"
#include "app/game_launcher.h"
#include "app/game_main.h"
#include "app/loading/loading_mgr.h"
#include "app/loading/loading_wnds.h"
#include "core/event_manager.h"
#include "core/local_data.h"
#include "core/script/lua_host_manager.h"
#include "core/time/coroutine_starter.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/content/bundle.h"
#include "engine/content/load_gate.h"
#include "engine/device/input.h"
#include "engine/scene/scene.h"
#include "fx/parts/display_variants.h"
#include "fx/scene/scene_launcher.h"
#include "resources/bundles_fixture.h"
#include "resources/resource_manager.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using Notes = std::vector<std::string>;

// Records in notes what the scripts and the listeners are told, in order, so that a test can
// compare whole sequences. The callbacks of the hub are set from C++ in place of Lua functions.
struct LoadingTest : Bundles {
  ResourceManager* resources = ResourceManager::Instance();
  Notes notes;

  LoadingTest() {
    D::SetLogLevel(D::ERROR);  // without the lines about each step
    resources->Initialize(true);
    Json list;
    for (const char* name : {"Hall", "Yard"}) {
      // A level is stored under its path in lower case, but the asset and the object inside keep
      // their capitals. Scene::find looks for that object to tell whether the level is there.
      list["assets/res/levels/" + lowerInvariant(name) + ".motor.assetbundle"]["assets"] = {
          {{"name", "Assets/Res/Levels/" + std::string(name) + ".motor"},
           {"content", {{"objects", {{{"name", name}}}}}}}};
    }
    // The two special windows come as prefabs of their own. Their object name shows up again as
    // "storymode(Clone)" once they are instantiated.
    for (std::string name : {"storymode", "topcontest"}) {
      const bool isStory = name == "storymode";
      list["assets/res/ui/prefab/" + name + "loading.prefab.assetbundle"]["assets"] = {
          {{"name", "Assets/Res/UI/Prefab/" + name + "loading.prefab"},
           {"content",
            {{"name", name},
             {"components",
              {{{"type", isStory ? "CStoryModeLoadingWnd" : "CTopcontestLoadingWnd"}}}}}}}};
    }
    pack(list);
    SceneObject::create("CoroutineStarter")->add<CoroutineStarter>();
    SceneObject::create("Main", nullptr, {&classOf<GameMain>(), &classOf<LuaHostManager>()});
    // A name that no test loads, so the first load isn't taken for a repeat of the current level.
    CAppClient::CurrentLevelName = "Launch";

    auto& hub = *LuaNotifyHandler::m_notifyCallback;
    hub.CCoreSceneMgrHandler_OnMainSceneCreated = [this](Object* scene) {
      note("created " + cast<CoreScene>(scene)->SceneName);
    };
    // Calls DestroyMainScene from within its own notification. The tests expect a single
    // "destroyed" for a scene, so the nested call must find nothing left to do.
    hub.CCoreSceneMgrHandler_OnDestroyMainScene = [this](Object* scene) {
      note("destroyed " + cast<CoreScene>(scene)->SceneName);
      CoreScene::DestroyMainScene();  // once is enough
    };
    // Throws for each level that finishes. The queue has to go on regardless, and finish then
    // looks for one such line in the log per level.
    hub.CMetaSceneHandler_OnFinishedLoadMotorScene = [this](const std::string& level) {
      note("finished " + level);
      throw std::runtime_error("a mistake of the scripts");
    };
    hub.CMetaSceneHandler_OnLoadingHide = [this] { note("hidden"); };
    EventManager::AddListener<>(EnumEventType::LoadingSceneFinished, [this] { note("event"); });
    EventManager::AddListener<float>(EnumEventType::OnLoadingSceneProces, [this](float progress) {
      // Runs of progress reports shrink to one "...", which finish removes, because their number
      // depends on the frames. The last value is kept for the tests that check it.
      if (notes.empty() || notes.back() != "...") note("...");
      lastProgress = progress;
    });
  }
  ~LoadingTest() override { LuaHostManager::DisposeLuaEnv(); }

  // Below the range of real progress, so it shows when no report has come yet.
  float lastProgress = -1;

  void note(const std::string& text) { notes.push_back(text); }
  // Until no level waits any more, each of which tells of a mistake.
  Notes finish(int levels) {
    // Gives up after 100 steps, and the check below then fails instead of the test hanging.
    for (int i = 0; i < 100 && !CLoadingMgr::m_LoadingQueue.empty(); ++i) step(1);
    EXPECT_TRUE(CLoadingMgr::m_LoadingQueue.empty());
    for (int i = 0; i < levels; ++i) log.expect("a mistake of the scripts");
    std::erase(notes, "...");
    // Hands the notes over and leaves the list empty, so the next call sees just what came after
    // this one.
    return std::exchange(notes, {});
  }
  // By default a level has the ordinary window and doesn't wait for the windows of the scripts.
  // Type 2 brings the story window and type 3 the contest window.
  static void load(const std::string& name, int type = 1, bool waitUI = false) {
    CLoadingMgr::LoadLevel(1, name, type, waitUI, false);
  }
};

TEST_F(LoadingTest, TheMainSceneTakesItsLevelAlong) {
  // A path with folder and extension and the bare name "Yard" below both work; the scene is called
  // "Hall" here.
  CoreScene::CreateLocalScene(7, "Levels/Hall.motor", 1, true);
  EXPECT_FALSE(CoreScene::MainCoreScene->IsLocalScene());
  EXPECT_TRUE(CLoadingMgr::IsLoading());
  EXPECT_THAT(finish(1), ElementsAre("created Hall", "event", "finished Hall"));
  EXPECT_TRUE(Scene::find("Hall"));
  EXPECT_EQ(lastProgress, 1);

  CoreScene::CreateLocalScene(8, "Yard", 1, true);
  // The old scene is reported destroyed before the new one is created, so the scripts don't hold
  // two main scenes at a time.
  EXPECT_THAT(finish(1), ElementsAre("destroyed Hall", "created Yard", "event", "finished Yard"));
  EXPECT_FALSE(Scene::find("Hall"));

  // The main scene is gone at once, while leaving its level goes through the queue like a load.
  CoreScene::DestroyLocalScene();
  EXPECT_FALSE(CoreScene::MainCoreScene);
  EXPECT_THAT(finish(1), ElementsAre("destroyed Yard", "event", "finished "));
  CoreScene::DestroyLocalScene();
  // With no level left to leave, the callback of the scripts comes before the event. The same
  // turned order appears in the next test when Hall is asked for twice.
  EXPECT_THAT(finish(1), ElementsAre("finished ", "event"));
  EXPECT_EQ(CAppClient::CurrentLevelName, "");
  EXPECT_FALSE(Scene::find("Yard"));
  EXPECT_FALSE(CLoadingMgr::IsLoading());
}

TEST_F(LoadingTest, LevelsComeOneAfterTheOther) {
  // Queued in one go, before a frame has run. The second Hall is a real load, since Yard comes in
  // between and replaces the first.
  load("Hall");
  load("Yard");
  load("Hall");
  EXPECT_THAT(finish(3), ElementsAre("event", "finished Hall", "event", "finished Yard", "event",
                                     "finished Hall"));
  EXPECT_TRUE(Scene::find("Hall"));
  EXPECT_FALSE(Scene::find("Yard"));

  // The same again isn't loaded; the scripts may take their time.
  int asked = 0;
  // Says yes at the third question. The count of 3 at the end shows that the load asks again until
  // then and stops asking afterwards.
  LuaNotifyHandler::m_notifyCallback->CMetaSceneHandler_IsMainPlayerReady = [&] {
    return ++asked == 3;
  };
  CoreScene::MainCoreScene = make<CoreScene>("Hall", false);
  load("Hall");
  // Nothing has to be loaded, so IsLoading is false already, but the entry stays in the queue
  // until the player is ready.
  EXPECT_FALSE(CLoadingMgr::IsLoading());
  EXPECT_THAT(finish(1), ElementsAre("finished Hall", "event"));
  EXPECT_EQ(asked, 3);
  // One entry is left, for the level on show: Yard has been released and the repeat of Hall added
  // none.
  EXPECT_EQ(resources->GetReferenceDict().size(), 1u);
}

TEST_F(LoadingTest, ALevelThatFailedIsLoadedAgain) {
  // The end of the bundle name is enough to pick it. The listeners are still told that the level
  // finished, or a failed load would leave them waiting.
  LoadGate::fail("hall.motor.assetbundle");
  load("Hall");
  EXPECT_THAT(finish(1), ElementsAre("event", "finished Hall"));
  log.expect("Failed to load AssetBundle");
  log.expect("isn't loaded");
  // If the name of the failed level were kept, the next load of Hall would pass for a repeat and
  // be skipped.
  EXPECT_EQ(CAppClient::CurrentLevelName, "");
  EXPECT_TRUE(resources->GetReferenceDict().empty());
}

TEST_F(LoadingTest, WaitsForTheStyleOfTheScene) {
  auto* launcher = SceneObject::create("Style")->add<SceneLauncher>();
  // Without the tag the style counts as not ready, and progress stops at 0.6 however many frames
  // go by.
  launcher->ClearLoadTag();
  load("Hall");
  step(30);
  EXPECT_FLOAT_EQ(lastProgress, 0.6f);
  launcher->SetLoadReadyTag();
  struct Variant final : IDisplayVariant {
    bool isFinished = false;
    bool IsFinish() override { return isFinished; }
  } variant;
  DisplayVariantManager::Instance()->Register(&variant);
  // The style is ready now, but one unfinished display variant is enough to hold the load.
  step(30);
  EXPECT_TRUE(CLoadingMgr::IsLoading());
  variant.isFinished = true;
  finish(1);
  // The variant lives on the stack, and the manager was given its address, so it must be taken out
  // before the test returns.
  DisplayVariantManager::Instance()->UnRegister(&variant);
}

TEST_F(LoadingTest, AWindowShowsUntilAllHasCome) {
  SceneObject* object = SceneObject::create("Window");
  object->transform().makeRect();
  auto* window = object->add<CLoadingWnd>();
  window->tipsLabel = SceneObject::create("Tip", &object->transform())->add<Label>();
  window->tipsIcon = SceneObject::create("Icon", &object->transform())->add<Image>();
  step(1);
  // There is no tip yet, so its icon is hidden; it appears with the text further down.
  EXPECT_FALSE(window->tipsIcon->object().activeSelf());
  EXPECT_EQ(object->transform().rect()->sizeDelta(), Vec2(0));
  window->UpdateComponent(1);
  EXPECT_FALSE(object->activeSelf());  // nothing loads

  CLoadingWnd::Tip = "Did you know?";
  // The third argument makes the window wait for the windows of the scripts. The level finishes,
  // but the window and its progress stay until UILoadingQueueFinish is broadcast.
  load("Hall", 1, true);
  EXPECT_TRUE(object->activeSelf());
  EXPECT_EQ(window->tipsLabel->text(), "Did you know?");
  EXPECT_TRUE(window->tipsIcon->object().activeSelf());
  EXPECT_THAT(finish(1), ElementsAre("event", "finished Hall"));
  EXPECT_TRUE(object->activeSelf());
  EXPECT_GT(CLoadingMgr::mLoading->Progress(), 0);
  EventManager::Broadcast(EnumEventType::UILoadingQueueFinish);
  EXPECT_FALSE(object->activeSelf());
  EXPECT_EQ(CLoadingMgr::mLoading->Progress(), 0);
  // The window is hidden already. One "hidden" in the notes proves that hiding it again doesn't
  // tell the scripts twice.
  window->HideLoadingView();
  EXPECT_THAT(std::exchange(notes, {}), ElementsAre("hidden"));

  load("Yard");  // without windows to wait for
  EXPECT_TRUE(object->activeSelf());
  EXPECT_THAT(finish(1), ElementsAre("event", "finished Yard", "hidden"));
  EXPECT_FALSE(object->activeSelf());
}

// The window that the client brings along.
TEST_F(LoadingTest, ATipIsReadAndTheCardsMove) {
  // Points the client's folder at the sample build just long enough to open its start bundle. It
  // is put back below, because Hall and Yard come from the bundles that the fixture packed.
  const std::string levels = std::exchange(folders.streamingAssets, buildFolder() + "/sample");
  Bundle::builtIn();
  Bundle* start =
      Bundle::open(folders.streamingAssets + "/assetbundles/assets/res/start.assetbundle");
  folders.streamingAssets = levels;
  ASSERT_TRUE(start);
  CLoadingMgr::placeWindow(*start->load<SceneObject>(GameLauncher::LOADINGWND_ASSET_NAME));
  CLoadingWnd& window = *CLoadingWnd::Inst;
  auto isShown = [](Component& part) { return part.object().isActive(); };
  // Sets the tip the way the scripts do, through GameMain, before the load shows the window.
  LuaHostManager::m_LuaEnv->run("GameMain.SetLoadingWndTip('Did you know?')", "test");
  load("Hall", 1, true);
  step(1);
  EXPECT_EQ(window.tipsLabel->text(), "Did you know?");
  EXPECT_TRUE(isShown(*window.tipsLabel) && isShown(*window.tipsIcon));
  EXPECT_TRUE(window.tipsIcon->sprite());

  Transform& cards = *window.transform().find("Backdrop/Cards");
  ASSERT_EQ(cards.childCount(), 4);
  // Taken before the tilt, to compare with the place after ten steps.
  const Vec3 place = cards.child(0)->localPosition();
  Input::acceleration = {1, 0, 0};
  step(10);
  EXPECT_GT(cards.localEuler().z, 2);
  EXPECT_NE(cards.child(0)->localPosition(), place);

  finish(1);
  // Both loads wait for the windows of the scripts, so this event is what closes the window before
  // the next load opens it anew.
  EventManager::Broadcast(EnumEventType::UILoadingQueueFinish);
  CLoadingWnd::Tip = "";
  load("Yard", 1, true);
  EXPECT_FALSE(isShown(*window.tipsLabel) || isShown(*window.tipsIcon));
  finish(1);
}

TEST_F(LoadingTest, SpecialLevelsHaveTheirOwnWindows) {
  CAppClient::Inst->m_LocalData->m_Language = "EN";
  // Puts its arguments together, so the text of the label reveals which table, language and key
  // the window asked for.
  LuaHostManager::m_LuaEnv->run(
      "function g_GetLocalizeDesignData(t, l, k) return t .. ' ' .. l .. ' ' .. k end", "test");
  auto& hub = *LuaNotifyHandler::m_notifyCallback;
  hub.CMetaSceneHandler_OnStoryModeLoadingLoadComplete = [this] { note("story"); };
  hub.CMetaSceneHandler_OnTopContestLoadingLoadComplete = [this] { note("contest"); };
  CLoadingMgr::LoadStoryModeLoadingRes();
  // Asked for twice in a row, the story window must still come and report once.
  CLoadingMgr::LoadStoryModeLoadingRes();
  CLoadingMgr::LoadTopContestLoadingRes();
  step(10);
  // The two windows load side by side, so either may be first.
  EXPECT_THAT(notes, testing::UnorderedElementsAre("story", "contest"));
  notes.clear();
  ASSERT_TRUE(CStoryModeLoadingWnd::Inst && CTopcontestLoadingWnd::Inst);
  auto& story = *CStoryModeLoadingWnd::Inst;
  auto& contest = *CTopcontestLoadingWnd::Inst;
  EXPECT_FALSE(story.object().activeSelf());
  story.tipsLabel = SceneObject::create("Tip")->add<Label>();
  story.airplaneObj = SceneObject::create("Plane");
  contest.textProgress = SceneObject::create("Progress")->add<Label>();

  load("Hall", 2);
  EXPECT_TRUE(story.object().activeSelf());
  EXPECT_EQ(story.tipsLabel->text(), "LanguageText EN STORY_LOADING_HINT");
  // One long frame turns the plane by more than 45 degrees. Once the window is hidden the plane
  // must be back at 0, ready for the next load.
  clock.step(2.5);
  EXPECT_GT(story.airplaneObj->transform().localEuler().z, 45);
  EXPECT_THAT(finish(1), ElementsAre("event", "finished Hall", "hidden"));
  EXPECT_EQ(story.airplaneObj->transform().localEuler(), Vec3(0));

  load("Yard", 3);
  EXPECT_TRUE(contest.object().activeSelf());
  // Shown as a percentage with two decimals: 0.456 gives "45.60%". Hiding the window sets the text
  // back to "0.00%".
  contest.OnLoadingSceneProcess(0.456f);
  EXPECT_EQ(contest.textProgress->text(), "45.60%");
  EXPECT_THAT(finish(1), ElementsAre("event", "finished Yard", "hidden"));
  EXPECT_EQ(contest.textProgress->text(), "0.00%");
  // A hidden window ignores the progress of other loads, so the text stays as it was reset.
  EventManager::Broadcast(EnumEventType::OnLoadingSceneProces, 0.5f);
  EXPECT_EQ(contest.textProgress->text(), "0.00%");

  // Clearing destroys the windows and gives back their references; what remains belongs to Yard.
  CLoadingMgr::ClearStoryModeLoadingRes();
  CLoadingMgr::ClearTopcontestLoadingRes();
  step(1);
  EXPECT_FALSE(findObject("storymode(Clone)"));
  EXPECT_EQ(resources->GetReferenceDict().size(), 1u);  // the level
}

// The scripts wait for this callback, so it must come even when the bundle fails. The coroutine
// handle has to be cleared as well.
TEST_F(LoadingTest, AWindowThatDoesntComeIsToldAllTheSame) {
  LoadGate::fail("storymodeloading.prefab.assetbundle");
  LuaNotifyHandler::m_notifyCallback->CMetaSceneHandler_OnStoryModeLoadingLoadComplete = [this] {
    note("story");
  };
  CLoadingMgr::LoadStoryModeLoadingRes();
  step(10);
  log.expect("Failed to load AssetBundle");
  log.take();
  EXPECT_THAT(notes, ElementsAre("story"));
  EXPECT_FALSE(CLoadingMgr::mStoryLoadingCoroutine);
}

// Whatever the scripts do in the middle of a load, the next level comes.
struct Meddling : LoadingTest, testing::WithParamInterface<std::pair<const char*, void (*)()>> {};

TEST_P(Meddling, DoesntStopTheLevels) {
  SceneObject* object = SceneObject::create("Window");
  object->add<CLoadingWnd>();
  auto meddle = [] { GetParam().second(); };
  auto& hub = *LuaNotifyHandler::m_notifyCallback;
  // The same interference hits three moments: when the old level goes, just before the new one is
  // reported finished, and when the window hides. The throwing callback of the fixture is taken
  // out so that it doesn't mix in.
  hub.CMetaSceneHandler_OnDestoryMotorScene = meddle;
  hub.CMetaSceneHandler_BeforeFinishedLoadMotorScene = [=](int, const std::string&) { meddle(); };
  hub.CMetaSceneHandler_OnFinishedLoadMotorScene = nullptr;
  hub.CMetaSceneHandler_OnLoadingHide = meddle;
  load("Hall");
  step(60);
  // What gets logged differs from case to case, so it isn't checked.
  log.take();
  // The second load runs undisturbed and shows whether the first left the queue in working order.
  // With the throwing callback still unset, finish has no mistakes to expect, hence the 0.
  hub.CMetaSceneHandler_OnDestoryMotorScene = nullptr;
  hub.CMetaSceneHandler_BeforeFinishedLoadMotorScene = nullptr;
  hub.CMetaSceneHandler_OnLoadingHide = nullptr;
  load("Yard");
  finish(0);
  log.take();
  EXPECT_TRUE(Scene::find("Yard"));
}

// The plus turns each lambda into a plain function pointer, which is what the parameter type of
// Meddling asks for.
INSTANTIATE_TEST_SUITE_P(Scripts, Meddling,
                         testing::Values(std::pair(
                                             "Throw", +[] { throw std::runtime_error("no"); }),
                                         std::pair(
                                             "DestroyTheWindow",
                                             +[] {
                                               // This runs at several moments of one load, and
                                               // after the first of them the window is already
                                               // gone.
                                               if (auto window = CLoadingWnd::Inst)
                                                 destroyNow(&window->object());
                                             }),
                                         std::pair(
                                             "LoadMore",
                                             +[] {
                                               // The loads added here call back into this function
                                               // too, so without the limit the queue would keep
                                               // refilling itself.
                                               if (CLoadingMgr::m_LoadingQueue.size() < 2) {
                                                 CLoadingMgr::LoadLevel(2, "Yard", 1, false, false);
                                               }
                                             }),
                                         std::pair(
                                             "EndTheMainScene",
                                             +[] { CoreScene::DestroyMainScene(); })),
                         [](auto& info) { return std::string(info.param.first); });

}  // namespace
}  // namespace kvrn
