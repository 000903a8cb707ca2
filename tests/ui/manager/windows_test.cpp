/*
 * Opens and closes windows through the manager while the test decides when a load ends. Hooks on
 * ResourceManager put promises into loads and note releases, and small Lua functions write what
 * they are told into the table heard. A typical test calls load(), settles a promise, unloads,
 * steps the clock and then compares the window tree, heard() and released. Together they check
 * that assets are given back even when loads fail, overlap or come after the window was closed.
 */
#include <gmock/gmock.h>

#include "core/event_manager.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/scene_object.h"
#include "net/http/http_helper.h"
#include "resources/resource_exceptions.h"
#include "resources/resource_manager.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using Texts = std::vector<std::string>;

// Loads that the test settles, and scripts that note what they are told.
struct WindowsTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  std::vector<Ref<PromiseOf<SceneObject>>> loads;
  Texts released;
  std::string left;  // the owner who has given back all
  Ref<SceneObject> asset = SceneObject::createTemplate("Hall");
  Ref<LuaEnv> env = make<LuaEnv>();
  UIManager* manager = SceneObject::create("UIManager")->add<UIManager>();

  WindowsTest() {
    hotfix<& ResourceManager::GetAssetOfKind> = [this](ResourceManager*, const ClassInfo*,
                                                       const std::string&, const Value&) {
      loads.push_back(make<PromiseOf<SceneObject>>());
      return Ref<Promise>(loads.back());
    };
    auto release = [this](ResourceManager*, const std::string& path, const Value& owner) {
      released.push_back(path + " of " + owner.toText());
    };
    hotfix<& ResourceManager::DestroyOrCancelAsset> = release;
    hotfix<& ResourceManager::DestroyOrCancelAssetIgnoreError> = release;
    hotfix<& ResourceManager::DestroyOrCancelAllAsset> =
        [this](ResourceManager*, const Value& owner) { left = owner.toText(); };
    asset->add<Canvas>()->setSortingOrder(5);
    manager->CommonUIRoot = &SceneObject::create("Root")->transform();
    env->run(R"(
      heard = {}
      local function note(text, id) table.insert(heard, text .. ' ' .. id) end
      function LoadWidgetOkCallback(view, id, kind, isWindow, name)
        note('ok', id) lastName = name
      end
      function LoadWidgetFailCallback(id) note('fail', id) end
      function LoadCompOkCallback(view, id) note('view ok', id) end
      function LoadCompFailCallback(id) note('view fail', id) end
    )",
             "test");
    // Takes over the functions as they are now, so the script has to run first.
    UIManager::RegLuaGlobalFunctions(env);
    UIDefine::GenerateUIData(7, "hall.prefab", "", true, 0, 0, 2, false);
  }
  std::string heard() { return env->run("return table.concat(heard, ', ')", "test")[0].text(); }
  void load(int32_t id, bool overTwoFrames = false) {
    UIManager::LoadWidget(id, 7, "hall", 3, false, false, overTwoFrames);
  }
};

TEST_F(WindowsTest, AreHiddenSortedAndHandedOver) {
  load(1);
  EXPECT_FALSE(UIManager::IsLoaded(1));
  loads[0]->Resolve(asset);
  EXPECT_TRUE(UIManager::IsLoaded(1));
  SceneObject* window = manager->m_dicLoaded.at(1);
  EXPECT_FALSE(window->activeSelf());
  // The template's own 5 stays, on top of 20000 from the manager.
  EXPECT_EQ(window->get<Canvas>()->sortingOrder(), 20005);
  EXPECT_EQ(window->transform().parent(), manager->CommonUIRoot);
  EXPECT_EQ(heard(), "ok 1");

  UIManager::UnloadWidget(1, "hall");
  clock.step(0.1);
  EXPECT_FALSE(UIManager::IsLoaded(1));
  // The path is released under the manager's name; the window's name, passed to UnloadWidget, is
  // the owner that gives back the rest.
  EXPECT_THAT(released, ElementsAre("hall.prefab of UIManager"));
  EXPECT_EQ(left, "hall");
}

TEST_F(WindowsTest, AreShownByAFunctionThatWasThereInTime) {
  env->run("LoadWidgetOkCallback = nil", "test");
  UIManager::RegLuaGlobalFunctions(env);
  // Defined after the registration, this one mustn't be called; its error would show up if it
  // were.
  env->run("function LoadWidgetOkCallback() error 'late' end", "test");
  load(1);
  loads[0]->Resolve(asset);
  log.expect("no \"LoadWidgetOkCallback\" when the main script ended");
}

TEST_F(WindowsTest, NeedNoName) {
  // lastName starts with a value, so finding none at the end proves that the callback ran and was
  // given nil.
  env->run("lastName = 'nobody' Kvrn.UI.UIManager.LoadWidget(1, 7, nil, 0, false, false, false)",
           "test");
  loads[0]->Resolve(asset);
  EXPECT_TRUE(env->global("lastName").isNone());
}

TEST_F(WindowsTest, CanBeOpenedAgainAfterAFailure) {
  load(1);
  loads[0]->Reject(Failure(std::runtime_error("broken")));
  EXPECT_EQ(heard(), "fail 1");
  EXPECT_THAT(released, ElementsAre("hall.prefab of UIManager"));
  log.expect("Load UIModule Error:hall.prefab");
  log.expect("broken");
  // The failure has cleared the id, so this asks for the asset again and makes loads[1].
  load(1);
  loads[1]->Resolve(asset);
  EXPECT_TRUE(UIManager::IsLoaded(1));
}

TEST_F(WindowsTest, LoadedTwiceAreBothClosed) {
  load(1);
  load(1);
  loads[0]->Resolve(asset);
  loads[1]->Resolve(asset);
  EXPECT_EQ(manager->CommonUIRoot->childCount(), 2);
  EXPECT_EQ(heard(), "ok 1, ok 1");
  // Both copies run under id 1; one unload has to close both and release the path twice.
  UIManager::UnloadWidget(1, "hall");
  clock.step(0.1);
  EXPECT_EQ(manager->CommonUIRoot->childCount(), 0);
  EXPECT_EQ(released.size(), 2u);
}

TEST_F(WindowsTest, GiveBackTheTemplateThatTheyCameFrom) {
  UIDefine::GenerateUIData(8, "shop.prefab", "", true, 0, 0, 2, false);
  auto open = [](int32_t type) { UIManager::LoadWidget(1, type, "", 0, false, false, false); };
  for (bool isThere : {false, true}) {
    loads.clear();
    open(7);
    if (isThere) loads[0]->Resolve(asset);
    open(8);
    // Starts at 1 if the first load is settled already. With the hall there, opening type 8 under
    // the same id brings no shop, so there is just the hall to give back; with both loads still
    // open, both come.
    for (size_t i = isThere; i < loads.size(); ++i) loads[i]->Resolve(asset);
    released.clear();
    UIManager::UnloadWidget(1, "hall");
    clock.step(0.1);
    Texts expected{"hall.prefab of UIManager"};
    if (!isThere) expected.emplace_back("shop.prefab of UIManager");
    EXPECT_EQ(released, expected);
  }
}

TEST_F(WindowsTest, CanBeMadeByTheScripts) {
  for (const char* name : {"SpawnGameWindow", "SpawnGameWindowOld", "SpawnGameWindowDelayOneFrame",
                           "CalCurvePath", "_Motor_TweenKitColor", "_Motor_TweenKitAlpha"}) {
    EXPECT_FALSE(classOf<UIManager>().overloads(name).empty()) << name;
  }
  // The replacement runs instead of the method, so "made 1" is heard and "ok 1" isn't.
  env->run(R"(
    hotfix(Kvrn.UI.UIManager, 'SpawnGameWindow',
           function(self, id, type) table.insert(heard, 'made ' .. id) end))",
           "test");
  load(1);
  loads[0]->Resolve(asset);
  EXPECT_EQ(heard(), "made 1");
  env->run("Kvrn.UI.UIManager.instance:ResetAspectRatioFitterAnchorMax(nil)", "test");
  log.expect("there is no view");
  const auto made = env->run(R"(
    local manager = Kvrn.UI.UIManager.instance
    return pcall(manager.SpawnGameWindowOld, manager, 1, 1, false, false, nil))",
                             "test");
  EXPECT_FALSE(made[0].boolean());
  log.expect("there is no object");
}

TEST_F(WindowsTest, LeaveNothingWhenClosedBeforeTheyCome) {
  load(1);
  load(1);
  loads[0]->Resolve(asset);
  UIManager::UnloadWidget(1, "hall");
  // Comes after the id was closed: it leaves no window and calls no script, but its asset is still
  // released, hence two releases and one "ok 1".
  loads[1]->Resolve(asset);
  clock.step(0.1);
  EXPECT_EQ(manager->CommonUIRoot->childCount(), 0);
  EXPECT_EQ(released.size(), 2u);
  EXPECT_EQ(heard(), "ok 1");
}

TEST_F(WindowsTest, OpenAgainWhenTheLoadingEnds) {
  load(1);
  loads[0]->Resolve(asset);
  // The event comes before window 2 is reported. Window 1 is there already, so the load in the
  // listener hands it over again without asking for an asset: loads[1] belongs to window 2.
  EventManager::AddListener<>(EnumEventType::UILoadingQueueFinish, [this] { load(1); });
  load(2);
  loads[1]->Resolve(asset);
  EXPECT_EQ(heard(), "ok 1, ok 1, ok 2");
}

TEST_F(WindowsTest, ViewsGoWithTheirWindowsAndComeBack) {
  Ref<SceneObject> parent = SceneObject::create("Parent");
  UIManager::LoadComponent(4, 9, parent, "row.prefab", "hall");
  loads[0]->Resolve(asset);
  EXPECT_EQ(heard(), "view ok 4");
  destroy(parent);
  clock.step(0.1);

  // Again, into a parent that is gone before the view is there.
  parent = SceneObject::create("Parent");
  UIManager::LoadComponent(4, 9, parent, "row.prefab", "hall");
  // The view has no place to go, so it is reported as failed and no copy of the template is left.
  destroy(parent);
  loads[1]->Resolve(asset);
  clock.step(0.1);
  EXPECT_EQ(heard(), "view ok 4, view fail 4");
  EXPECT_FALSE(findObject("Hall(Clone)"));
}

TEST_F(WindowsTest, CloseWithTheirManagerWhateverTheScriptsDo) {
  LuaHostManager::m_LuaEnv = env;
  env->run("function CleanUp() error('broken') end", "test");
  load(1);
  loads[0]->Resolve(asset);
  // Kept apart, since the manager can't be asked for it any more once it is destroyed.
  const Ref<Transform> root = manager->CommonUIRoot;
  destroy(&manager->object());
  clock.step(0.1, 2);
  log.expect("broken");
  EXPECT_EQ(root->childCount(), 0);
  // The global would otherwise hold this test's environment, with its broken CleanUp, for later
  // ones.
  LuaHostManager::m_LuaEnv = nullptr;
}

TEST_F(WindowsTest, WebRequestsHearOfTheirListWithoutAManager) {
  destroyNow(&manager->object());
  env->run("function ServerListDownloadOk(list) lastName = list end", "test");
  // Puts the script's function into the static callback of HTTPHelper, which needs no manager.
  UIManager::RegLuaGlobalFunctions(env);
  HTTPHelper::m_ServerListDownloadOk("all");
  EXPECT_EQ(env->global("lastName"), Value("all"));
}

TEST_F(WindowsTest, ANewerManagerStaysRegistered) {
  UIManager* newer = SceneObject::create("UIManager")->add<UIManager>();
  // Whatever the older manager does in this frame, it mustn't take or clear the registration.
  clock.step(0.1);
  EXPECT_EQ(UIManager::instance, newer);
}

}  // namespace
}  // namespace kvrn
