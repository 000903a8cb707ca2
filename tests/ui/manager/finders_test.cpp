/*
 * Builds a small scene in C++ and lets script snippets call the finders of UIManager on it, so
 * that most checks also pass through the script binding. The scene root reaches the scripts as the
 * global "root", while results come back as values or are asserted inside the snippet. Misses are
 * told apart by the captured log, and a missing root also by the events that reach the phone.
 */
#include <gmock/gmock.h>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "platform/plexa_sdk_manager.h"
#include "screens/spectator_window.h"
#include "support/captured_log.h"
#include "support/phone_record.h"
#include "support/scripts.h"
#include "support/test_clock.h"
#include "ui/looks/outlines.h"
#include "ui/manager/elements.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

using testing::HasSubstr;

// Root with a text; below it "Top", which is inactive, with the text "Top/Title".
struct FindersTest : testing::Test {
  CapturedLog log;
  Ref<ScriptEnv> env = make<ScriptEnv>();
  SceneObject* root = SceneObject::create("Root");
  SceneObject* top = SceneObject::create("Top", &root->transform());
  SceneObject* title = SceneObject::create("Title", &top->transform());

  // Title is active itself but lies below the inactive Top, so each test that finds its Label also
  // shows that inactive objects are searched.
  FindersTest() {
    root->add<Label>();
    title->add<Label>();
    top->setActive(false);
    env->setGlobal("root", root);
  }
  // M is local to each snippet, while "root" is set in the environment and stays for all of them.
  Value run(const std::string& code) {
    return runScript("local M = Kvrn.UI.UIManager\n" + code, env);
  }
};

TEST_F(FindersTest, FindAtAPath) {
  EXPECT_EQ(run("return M.Motor_GetQGUIText(root, '')"), Value(root->get<Label>()));
  EXPECT_EQ(run("return M.Motor_GetQGUIText(root, 'Top/Title')"), Value(title->get<Label>()));
  EXPECT_TRUE(run("return M.Motor_GetQGUIImage(root, '')").isNone());  // no error

  // A path that leads nowhere and an object without the component log different messages. The
  // fourth argument, false, makes both misses silent.
  EXPECT_TRUE(run("return M.Motor_GetQGUIImage(root, 'Top/Nobody')").isNone());
  log.expect("go.name: Root sub transform in _Motor_GetQGUIElement is null");
  EXPECT_TRUE(run("return M.Motor_GetQGUIImage(root, 'Top/Title')").isNone());
  log.expect("path: Top/Title, type: Image not found, trace: ");
  EXPECT_TRUE(run("return M.Motor_GetQGUIImage(root, 'Top/Title', false)").isNone());
  EXPECT_TRUE(run("return M.Motor_GetQGUIImage(root, 'Top/Nobody', false)").isNone());
}

// Authors of scripts read it in the list of all that they can call.
TEST_F(FindersTest, SayWhatTheyFind) {
  for (auto [finder, kind] : {std::pair("Motor_GetQGUIInputField", "TextInput"),
                              std::pair("Motor_GetQGUITextInChildren", "Label")}) {
    EXPECT_EQ(classOf<UIManager>().method(finder)->result().described().name(), kind);
  }
}

TEST_F(FindersTest, ReportAMissingRoot) {
  TestClock clock;
  EventLog calls;
  PhoneRecord phone(calls);
  SceneObject::create("PlexaSdkManager")->add<PlexaSdkManager>();
  clock.step(1);
  // The false at the end does not silence a missing root: the message is logged all the same.
  EXPECT_TRUE(run("return M.Motor_GetQGUIText(nil, ('x'):rep(900), false)").isNone());
  log.expect("GameObject in _Motor_GetQGUIElement<Label> is null, please check!,path: xxx");
  clock.step(5);
  clock.step(1);
  std::string report;
  for (auto& call : calls.take()) report += call;
  EXPECT_THAT(report, HasSubstr("client_app_failed_get_element_go_null"));
  // Whole-number division gives 7 for 700 to 799, so the path of 900 was cut and the exact length
  // of the words before it does not matter.
  EXPECT_EQ(std::count(report.begin(), report.end(), 'x') / 100, 7);  // of the 800 characters
}

TEST_F(FindersTest, FindBelowAndAbove) {
  EXPECT_EQ(run("return M.Motor_GetQGUITextInChildren(root, 'Top')"), Value(title->get<Label>()));
  // The search starts at the parent: Title has a Label of its own but gets that of Root, and Root,
  // with nothing above it, gets null.
  EXPECT_EQ(GetComponentFromParent<Label>(title), root->get<Label>());
  EXPECT_EQ(GetComponentFromParent<Label>(root), nullptr);
}

TEST_F(FindersTest, FindObjects) {
  // The starting point may be a component, here the Label of Root, as well as an object. With nil
  // the second result is false and nothing is raised.
  run(R"(
    local title, found = M.Motor_TryFindQGUIGameObject(root, 'Top/Title')
    assert(found and title.name == 'Title')
    assert(M.Motor_FindQGUIGameObject(M.Motor_GetQGUIText(root, ''), 'Top/Title') == title)
    title, found = M.Motor_TryFindQGUIGameObject(nil, '')
    assert(not found and not title)
    assert(M.Motor_GetParentGameObject(root) == nil)
  )");
}

TEST_F(FindersTest, FindRowsAsTheScriptsCount) {
  // Row 1 is created first, so child order and m_Index disagree. Script number 1 must give m_Index
  // 0, and number 0 matches no row.
  for (int i : {1, 0}) {
    SceneObject* row = SceneObject::create("Row " + std::to_string(i), &root->transform());
    row->add<SpectatorWnd_FriendItemTemplate>()->m_Index = i;
  }
  log.take();  // rows without a layout
  run(R"(
    assert(M.FindSpectatorTemplate_FriendItemTemplate(root, 1).name == 'Row 0')
    assert(M.FindSpectatorTemplate_FriendItemTemplate(root, 0) == nil)
    assert(M.FindSpectatorTemplate_HighEndPlayerItemTemplate(root, 1) == nil)
  )");
}

TEST_F(FindersTest, SwitchOneOfSeveralShadows) {
  auto* first = title->add<OutlineOptShadow>();
  auto* second = title->add<OutlineOptShadow>();
  // Numbers start at 0 here, unlike those of the rows: 1 is the second shadow, and -1, 2 and 3
  // must pass without effect.
  run("for i = -1, 3 do if i ~= 0 then M.Motor_SetOutlineOptShadowEnable(root, 'Top/Title', i, "
      "false) "
      "end end");
  EXPECT_TRUE(first->enabled());
  EXPECT_FALSE(second->enabled());
}

}  // namespace
}  // namespace kvrn
