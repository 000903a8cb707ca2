/*
 * Drives the Extensions helpers both directly from C++ and through Lua, where the fixture makes
 * them known as E. Script checks go through expect, which compares the text of several Lua results
 * with one string. Scene helpers work on real objects, and time helpers on a clock that the tests
 * set and step. Where a helper reports a failure instead of raising it, the test looks for the
 * message in the fixture's log. The last test puts Lua functions in place of methods and finds
 * that C++ callers get them too.
 */
#include "core/helpers/extensions.h"

#include "core/script/lua_host_manager.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/zip.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "engine/script/script_fixture.h"
#include "engine/web/web_request.h"
#include "engine/widgets/control.h"
#include "support/test_clock.h"
#include "support/test_data.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

struct ExtensionsTest : ScriptTest {
  ExtensionsTest() { run("E = Extensions"); }
  // Several results are joined by single spaces, so "1 5 1" stands for three numbers. The
  // expressions are printed on failure, as the loop alone would not tell which case broke.
  void expect(std::initializer_list<std::pair<const char*, const char*>> cases) {
    for (auto& [expressions, results] : cases) EXPECT_EQ(text(expressions), results) << expressions;
  }

  TestClock clock;
};

// A root with a child that has one, each with a renderer of one shared material.
struct Tree {
  Ref<Material> material = make<Material>();
  SceneObject* root = SceneObject::create("root");
  SceneObject* child = SceneObject::create("child", &root->transform());
  SceneObject* grandchild = SceneObject::create("grandchild", &child->transform());

  Tree() {
    material->setQueue(2450);
    // The empty second slot makes the material tests run over a null entry too.
    for (SceneObject* go : all()) go->add<MeshRenderer>()->setMaterials({material, nullptr});
  }
  std::vector<SceneObject*> all() { return {root, child, grandchild}; }
  // Takes a plain function pointer, so a lambda passed here can't capture anything.
  std::vector<int> each(int (*number)(SceneObject*)) {
    return {number(root), number(child), number(grandchild)};
  }
};

int queueOf(SceneObject* go) { return go->get<Renderer>()->sharedMaterial()->queue(); }

TEST_F(ExtensionsTest, Placement) {
  auto* parent = SceneObject::create("parent");
  parent->transform().setPosition({10, 20, 30});
  auto* go = SceneObject::create("child", &parent->transform());
  env->setGlobal("go", go);
  // The parent stands at z 30, so the world position z 31 becomes the local z 1. Together with the
  // y of 5 set just before, the local position ends as 1 5 1.
  run(R"(t = go.transform
    E.SetLocalPositionXYZ(go, 1, 2, 3) E.SetLocalPositionY(t, 5) E.SetPositionZ(t, 31)
    E.SetLocalScaleXYZ(go, 2, 3, 4)
    t.localEuler = Vector3(10, 20, 30) E.SetLocalRotationY(t, 90))");
  expect({{"E.GetLocalPosXYZ(go)", "1 5 1"}, {"E.GetLocalScaleXYZ(go)", "2 3 4"}});
  // Setting the rotation around y does not keep the other two angles: the 10 and 30 set before
  // become 0.
  EXPECT_NEAR(glm::distance(go->transform().localEuler(), Vec3(0, 90, 0)), 0, 1e-3);
  Extensions::SetActiveIfNecessary(go, false);
  EXPECT_FALSE(go->activeSelf());
  EXPECT_NE(error("E.SetLocalPositionX(nil, 1)").find("MissingObject"), std::string::npos);
  log.expect("MissingObject");
}

TEST_F(ExtensionsTest, TreesOfObjects) {
  Tree tree;
  Extensions::SetLayer(tree.root, 5);
  EXPECT_EQ(tree.each([](SceneObject* go) { return go->layer(); }), std::vector<int>(3, 5));

  Transform& root = tree.root->transform();
  SceneObject::create("last", &root);
  Extensions::RemoveLastChild(&root);
  ASSERT_EQ(root.childCount(), 1);
  EXPECT_EQ(root.child(0)->name(), "child");
  // The Ref turns false once its object is destroyed, which tells detaching from destroying. The
  // child leaves its parent at once, but lives on until the clock steps, even by no time at all.
  Ref<SceneObject> child = tree.child;
  Extensions::RemoveAllChildren(&root);
  EXPECT_EQ(root.childCount(), 0);
  EXPECT_TRUE(child);
  clock.step(0);
  EXPECT_FALSE(child);

  // Removing from a parent without children, or from none, does nothing, whereas DestroyChildren
  // throws for a null parent.
  Extensions::RemoveLastChild(&root);
  Extensions::RemoveLastChild(nullptr);
  Extensions::RemoveAllChildren(nullptr);
  EXPECT_THROW(Extensions::DestroyChildren(nullptr), MissingObject);
}

TEST_F(ExtensionsTest, TellsEngineObjectsThatExist) {
  auto* go = SceneObject::create("go");
  env->setGlobal("go", go);
  env->setGlobal("component", go->add<Camera>());
  env->setGlobal("asset", make<Material>());
  run("gone = go");
  expect({{"E.IsMotorObjectValid(go), E.IsMotorObjectValid(component), E.IsMotorObjectValid(asset)",
           "true true true"},
          {"E.IsMotorObjectValid(nil), E.IsMotorObjectValid('go'), E.IsMotorObjectValid(Clock)",
           "false false false"},
          {"E.IsMotorObjectValid({}), E.IsMotorObjectValid(CommonWait())", "false false"}});
  // Lua still holds its values for the object and its camera after this, so they are not nil but
  // must count as invalid.
  destroyNow(go);
  expect({{"E.IsMotorObjectValid(gone), E.IsMotorObjectValid(component), E.IsNull(gone)",
           "false false true"}});
}

TEST_F(ExtensionsTest, Materials) {
  Tree tree;
  int property = ShaderProperty("_Amount").id;
  // This form reaches the objects below as well: the child and the grandchild go from 2450 to
  // 3450, while the root above them stays. They get materials of their own, or the root would
  // change along with them.
  Extensions::SetShaderFloatPropR(tree.child, property, 0.5f, 1);
  EXPECT_EQ(tree.each(queueOf), (std::vector<int>{2450, 3450, 3450}));
  EXPECT_EQ(tree.material->number("_Amount"), 0);  // the shared one is left alone
  EXPECT_EQ(tree.child->get<Renderer>()->sharedMaterial()->number("_Amount"), 0.5f);

  // A row holds the queue to start from, the move asked for and the queue that must come out. A
  // move of 1 takes 2000 to 3000 but leaves 3000; a move of -1 takes 3999 to 2999 but leaves 2450
  // and 4000. At least one row has to name std::array, since bare braces give the loop no type.
  for (auto [queue, move, moved] : {std::array{3999, -1, 2999},
                                    {2450, -1, 2450},
                                    {4000, -1, 4000},
                                    {2000, 1, 3000},
                                    {3000, 1, 3000},
                                    {2450, 0, 2450}}) {
    // Sets the queue of the whole tree, which undoes the move of the row before. The next call
    // then moves the root alone.
    Extensions::SetGoRenderQueue(tree.root, queue);
    EXPECT_EQ(tree.each(queueOf), std::vector<int>(3, queue));
    Extensions::SetShaderFloatProp(tree.root, property, 1, move);
    EXPECT_EQ(tree.each(queueOf), (std::vector<int>{moved, queue, queue}));
  }

  tree.grandchild->setActive(false);
  // Inactive objects below the given one are passed over, so the grandchild keeps its 1. The given
  // object itself is switched even when inactive: in the second call the root returns to 1, while
  // the child below it stays at 0.
  Extensions::EnableRender(tree.root, false);
  auto enabled = [](SceneObject* go) { return int{go->get<Renderer>()->enabled()}; };
  EXPECT_EQ(tree.each(enabled), (std::vector<int>{0, 0, 1}));
  tree.root->setActive(false);
  Extensions::EnableRender(tree.root, true);
  EXPECT_EQ(tree.each(enabled), (std::vector<int>{1, 0, 1}));

  Extensions::SetGoRenderQueue(nullptr, 1);
  Extensions::EnableRender(nullptr, true);
  Extensions::SetShaderFloatProp(SceneObject::create("plain"), property, 1, 0);
  // The parts run from 0 to 255 and are clamped: 51 / 255 is 0.2, -1 becomes 0 and 300 becomes 1.
  expect({{"E.SetColorFromRGBA32(Color(), 51, -1, 300, 0) == Color(0.2, 0, 1, 0)", "true"}});
}

TEST_F(ExtensionsTest, NumbersAndTexts) {
  // Cutting goes towards zero, so -1.239 gives -1.23, and a negative count of digits cuts before
  // the point, so 123.456 gives 120. A float also comes out with seven significant digits, which
  // turns 16777216 into 16777220.
  for (auto [value, digits, cut] : {std::tuple(0.7f, 1, 0.7f),
                                    {-1.239f, 2, -1.23f},
                                    {0.29f, 2, 0.28f},
                                    {16777216.f, 0, 16777220.f},
                                    {123.456f, -1, 120.f}}) {
    EXPECT_EQ(Extensions::Truncate(value, digits), cut) << value;
  }
  EXPECT_EQ(Extensions::Truncate(0.7, 1), 0.7);
  // Halves round to the even neighbour, so 2.5 gives 2 and 3.5 gives 4, and a number too large for
  // an int gives the largest one. IsNumeric takes ASCII digits alone, but NumericString also keeps
  // the Arabic one. RemoveBlank drops spaces and leaves tabs.
  expect({
      {"E.RoundToInt(2.5), E.RoundToInt(3.5), E.RoundToInt(-2.5), E.RoundToInt(1e20)",
       "2 4 -2 2147483647"},
      {"E.CeilToInt(1.1), E.CeilToInt(-1.1), E.FloorToInt(1.9), E.FloorToInt(-1.1)", "2 -1 1 -2"},
      {"E.IsNumeric('0123'), E.IsNumeric(''), E.IsNumeric('12a'), E.IsNumeric('٣')",
       "true false false false"},
      {"E.NumericString('a1-2 b3٣')", "123٣"},
      {"E.RemoveBlank(' a b\\t')", "ab\t"},
  });
}

TEST_F(ExtensionsTest, Times) {
  // Half past the fiftieth second before midnight in UTC is already 01:59:50 on the next day in
  // Berlin, so local and UTC results differ in their date.
  clock.setWallClock(DateTime({2024, 7, 1, 23, 59, 50, 5'000'000}, DateKind::Utc));
  time_zone::set("Europe/Berlin");
  // The 9.5 seconds left until midnight are cut to 9. FormatSeconds shows the time within a day:
  // 90000 is a day and an hour, and gives 01:00:00.
  expect({
      {"E.UnixTimeStampToDateTime(1719878390.5):ToString('yyyy-MM-dd HH:mm:ss.f')",
       "2024-07-02 01:59:50.5"},
      {"E.DateTimeToUnixTimeStamp(E.UnixTimeStampToDateTime(1719878390.5))", "1719878390.5"},
      {"E.GetUTCTomorrowSeconds()", "9"},
      {"E.FormatDateTimeNow('yyyy-MM-dd HH'), E.FormatDateTimeUtcNow('yyyy-MM-dd HH')",
       "2024-07-02 01 2024-07-01 23"},
      {"E.FormatSeconds(3661), E.FormatSeconds(86400), E.FormatSeconds(90000)",
       "01:01:01 00:00:00 01:00:00"},
  });
}

TEST_F(ExtensionsTest, Web) {
  // The test clock stands still, so these ticks equal the ones the helper reads later. Stepping it
  // in between would break the comparisons.
  std::string stamp = "timestamp=" + std::to_string(DateTime::localNow().ticks().count());
  auto expectStamped = [&](const std::string& url, const std::string& rest) {
    EXPECT_EQ(Extensions::MakeTimestampURL(url), url + rest);
  };
  expectStamped("https://a/b?x=1", "&" + stamp);
  expectStamped("http://a/b", "?" + stamp);
  expectStamped("file:///x", "");
  expectStamped("https://graph.facebook.com/4/picture", "");
  // Assigning the list drops the built-in exceptions, so the address that was left alone above now
  // gets its stamp.
  run("E.URL_EXCEPTIONS = {'http://a/'} E.URL_EXCEPTIONS:Add('http://b/')");
  expectStamped("http://b/?c", "");
  expectStamped("https://graph.facebook.com/4/picture", "?" + stamp);
  // The level 0 keeps Lua from putting a position before the message. MakeTimestampURL catches the
  // error, logs it and gives back the address unchanged.
  run("hotfix(E, 'IsExceptURL', function() error('broken', 0) end)");
  expectStamped("http://c/", "");
  log.expect("Error: MakeTimestampURL ex: broken");

  expect({{"E.WebRequestAuthHeader('Jörg', 'ü€')", "Basic SvZyZzr8Pw=="},
          {"E.GetVersionName()", "1.0.0"}});
  auto request = make<WebRequest>("GET", "/no such file");
  request->send();
  EXPECT_FALSE(Extensions::IsOK(request));
}

TEST_F(ExtensionsTest, ListsTellOfTheirBottomNowAndThen) {
  auto *first = SceneObject::create("first"), *second = SceneObject::create("second");
  EXPECT_TRUE(Extensions::FilterLoopRectBottom(first));
  // Each object has a wait of its own: the first is still refused after this, while the second,
  // asked for the first time, gets true at once. One more step is enough for the first.
  clock.step(0.1, 5);
  EXPECT_FALSE(Extensions::FilterLoopRectBottom(first));
  EXPECT_TRUE(Extensions::FilterLoopRectBottom(second));
  clock.step(0.1);
  EXPECT_TRUE(Extensions::FilterLoopRectBottom(first));
  destroyNow(first);
  // Asking for a live object also clears the entry of the destroyed one, which leaves a count of
  // 1.
  Extensions::FilterLoopRectBottom(second);
  EXPECT_EQ(text("E._loopRectDict.Count"), "1");
}

TEST_F(ExtensionsTest, RecordedClicks) {
  // This handler is static and would outlive the test, so it is set back to null at the end.
  LuaNotifyHandler::m_notifyCallback = make<LuaNotifyHandler>();
  std::string heard;
  LuaNotifyHandler::m_notifyCallback->GameMainWindow_OnButtonFunctioning = [&](bool recording) {
    heard += recording ? "(" : ")";
  };
  auto* button = SceneObject::create("button")->add<Button>();
  // The brackets in heard show that the recording is announced before the listener and closed
  // after it, even when the listener throws.
  auto id = Extensions::AddListenerExt(button->click, [&] {
    EXPECT_TRUE(UIManager::InInUIClickedRecording());
    heard += "click";
    throw std::runtime_error("broken");
  });
  // A null listener still gets its brackets. The first raise never comes to it, because the throw
  // ends that raise; the second one adds the lone "()".
  Extensions::AddListenerExt(button->click, nullptr);
  button->click->raise();
  EXPECT_EQ(heard, "(click)");
  log.expect("broken");
  EXPECT_TRUE(button->click->remove(id.value()));
  button->click->raise();
  EXPECT_EQ(heard, "(click)()");
  LuaNotifyHandler::m_notifyCallback = nullptr;
}

TEST_F(ExtensionsTest, ExtractsArchives) {
  const std::string folder = folders.temporaryCache = temporaryFolder();
  ZipWriter writer;
  writer.add("a/b.txt", "new");
  replaceFile(folder + "/x.zip", writer.finish());
  // A file already stands where the archive writes, so the last argument decides: false throws and
  // true replaces it.
  makeFolder(folder + "/to/a");
  replaceFile(folder + "/to/a/b.txt", "old");
  EXPECT_THROW(Extensions::ExtractToDirectory(folder + "/x.zip", folder + "/to", false), ZipError);
  Extensions::ExtractToDirectory(folder + "/x.zip", folder + "/to", true);
  EXPECT_EQ(readText(folder + "/to/a/b.txt"), "new");
}

TEST_F(ExtensionsTest, EveryMethodCanBeReplaced) {
  // One Lua function stands in for both the float and the double overload.
  run("hotfix(E, 'Truncate', function(value, digits) return value + digits end)");
  EXPECT_EQ(Extensions::Truncate(1.5f, 2), 3.5f);
  EXPECT_EQ(Extensions::Truncate(1.5, 2), 3.5);
  // A replacement that returns nothing gives an empty optional, and the two nulls do not matter as
  // the method's own code is not run.
  run("hotfix(E, 'AddListenerExt', function() end)");
  EXPECT_FALSE(Extensions::AddListenerExt(nullptr, nullptr));
}

}  // namespace
}  // namespace kvrn
