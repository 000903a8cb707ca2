/*
 * Registers script functions through the manager's static calls, then fires the widgets' events
 * from C++ and compares what the scripts noted. A click passes from the widget through the
 * manager's record to the script, with a notice before and after it, and these notices land in the
 * same list, so one string shows the order. Most registrations return a handle that takes the
 * function off again. The tests also let functions fail, or remove what they are called from.
 */
#include <gmock/gmock.h>

#include "core/script/lua_notify_handler.h"
#include "engine/frame/transform_tweens.h"
#include "engine/widgets/event_trigger.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/toggle.h"
#include "support/captured_log.h"
#include "support/scripts.h"
#include "ui/controls/buttons.h"
#include "ui/controls/drag_and_drop.h"
#include "ui/lists/scroll_helpers.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

// Scripts that note what they hear, also of clicks that are running.
struct CallbacksTest : testing::Test {
  CapturedLog log;
  Ref<ScriptEnv> env = make<ScriptEnv>();
  UIManager* manager = SceneObject::create("UIManager")->add<UIManager>();
  SceneObject* go = SceneObject::create("Widget");

  CallbacksTest() {
    // note joins its arguments into one entry. It counts them with select('#'), because a nil
    // among them would make the length of a table unreliable.
    env->run(R"(
      M, heard = Kvrn.UI.UIManager, {}
      function note(...)
        local words = {}
        for i = 1, select('#', ...) do words[i] = tostring((select(i, ...))) end
        table.insert(heard, table.concat(words, ' '))
      end
    )",
             "test");
    env->setGlobal("go", go);
    // The handler is shared by the whole program, and its function holds this fixture. The
    // destructor drops it so that no later click calls into a test that is gone.
    LuaNotifyHandler::m_notifyCallback = make<LuaNotifyHandler>();
    LuaNotifyHandler::m_notifyCallback->GameMainWindow_OnButtonFunctioning = [this](bool on) {
      env->run(on ? "note('running')" : "note('done')", "test");
    };
  }
  ~CallbacksTest() override { LuaNotifyHandler::m_notifyCallback = nullptr; }

  int run(const std::string& code) { return static_cast<int>(runScript(code, env).integer()); }
  // Reading also empties the list, so each check covers what happened since the last one.
  std::string heard() {
    return runScript("local h = table.concat(heard, ', ') heard = {} return h", env).text();
  }
};

TEST_F(CallbacksTest, ClicksAreRecordedAndTakenOff) {
  auto* button = go->add<ButtonEx>();
  env->setGlobal("button", button);
  EXPECT_EQ(run("return M.Motor_RegisterQGUIButtonOnClick(button, function() note('click') end)"),
            1);
  EXPECT_EQ(
      run("return M.Motor_RegisterQGUIButtonExOnPointExit(button, function() note('exit') end)"),
      2);
  button->press();
  EXPECT_EQ(heard(), "running, click, done");
  button->onPointerExit(nullptr);
  // Only the click is announced as running; leaving the button is followed by the end notice
  // alone.
  EXPECT_EQ(heard(), "exit, done");

  // Taking off a handle twice, or one that was never given out, changes nothing: the exit function
  // under handle 2 is not touched.
  run("M.Motor_UnRegisterLuaFun(1) M.Motor_UnRegisterLuaFun(1) M.Motor_UnRegisterLuaFun(77)");
  button->press();
  EXPECT_EQ(heard(), "");
  // Handle 1 is free again but is not given out a second time, so an old handle can't take off a
  // newer function.
  EXPECT_EQ(run("return M.Motor_RegisterQGUIButtonOnClick(button, function() end)"), 3);
}

TEST_F(CallbacksTest, AFailingClickIsOver) {
  auto* button = go->add<Button>();
  env->setGlobal("button", button);
  run("M.Motor_RegisterQGUIButtonOnClick(button, function() error('broken') end)");
  button->press();
  log.expect("broken");
  // The error ends in the log instead of leaving press, and the recording is closed all the same;
  // otherwise later work would count as part of this click.
  EXPECT_FALSE(UIManager::InInUIClickedRecording());
  EXPECT_EQ(heard(), "running, done");
}

// Each deed removes something the running click still stands on: its record, the button's
// listeners, the button or the manager. Destroying the manager comes last, because the other
// rounds need it.
TEST_F(CallbacksTest, ClickFunctionsMayDoAnything) {
  for (const char* deed : {"M.Motor_UnRegisterLuaFun(handle)", "M.Motor_ClearClickCallback(button)",
                           "SceneObject.destroyNow(owner)", "SceneObject.destroyNow(M.instance)"}) {
    SceneObject* owner = SceneObject::create("Owner");
    auto* button = owner->add<Button>();
    env->setGlobal("button", button);
    env->setGlobal("owner", owner);
    run(std::string("handle = M.Motor_RegisterQGUIButtonOnClick(button, function() ") + deed +
        " end)");
    // The reference turns false once the button is destroyed, so the test can tell whether there
    // is still something to press.
    const Ref<Button> held = button;
    held->press();
    for (auto& line : log.take())
      EXPECT_THAT(line, testing::Not(testing::HasSubstr("attempt"))) << deed;
    // In the last round the manager is gone, and taking off the handle must still not raise an
    // error, which would end the test.
    run("M.Motor_UnRegisterLuaFun(handle)");
    if (held) held->press();
    log.take();
  }
  EXPECT_FALSE(UIManager::instance);
}

TEST_F(CallbacksTest, ValuesArriveWithTheirKinds) {
  auto* toggle = go->add<Toggle>();
  auto* trigger = SceneObject::create("Scroll");
  env->setGlobal("toggle", toggle);
  env->setGlobal("scroll", trigger->add<ScrollView>());
  run("M.Motor_RegisterQGUIToggleOnValueChanged(toggle, note)");
  toggle->set(true);
  EXPECT_EQ(heard(), "true");

  // The drag end comes from a separate component. While it is missing, the call logs that and
  // returns 0, which is never a handle here, as they start at 1.
  EXPECT_EQ(run("return M.Motor_RegisterScrollOnDragEnd(scroll, note)"), 0);
  log.expect("Can't Find the ScrollViewDragDetect");
  auto* detect = trigger->add<ScrollViewDragDetect>();
  EXPECT_GT(run("return M.Motor_RegisterScrollOnDragEnd(scroll, function(p) note(p.x, p.y) end)"),
            0);
  auto event = make<PointerEvent>();
  event->position = {3, 4};
  detect->onEndDrag(event);
  EXPECT_EQ(heard(), "3 4");
}

TEST_F(CallbacksTest, SomeHaveNoHandle) {
  auto* control = go->add<QGUIDragableControl>();
  Ref<Tween> tween = tweenLocalY(go->transform(), 1, 1);
  env->setGlobal("control", control);
  env->setGlobal("tween", tween);
  run(R"(
    M.Motor_RegisterQGUIDragableBeginDrag(control, function() note('begin') end)
    M.Motor_RegisterQGUIDragableOnDrag(control, function(...) note('drag', ...) end)
    M.Motor_RegisterQGUIDragableEndDrag(control, function(...) note('end', ...) end)
    M.Motor_RegisterTweenUpdate(tween, function() note('moves') end)
    M.Motor_RegisterTweenCompleted(tween, function() note('there') end))");
  control->m_onBeginDrag();
  control->m_onDrag(1.5f, 2.5f);
  control->m_onEndDrag(3.5f, 4.5f);
  // Completing moves the tween to its end first, so the update is heard before the completion.
  tween->complete();
  EXPECT_EQ(heard(), "begin, drag 1.5 2.5, end 3.5 4.5, moves, there");
}

// The number picks the event: 4 hears the click and 2 the press. Both become entries of one
// EventTrigger, which the first call adds and the second finds again.
TEST_F(CallbacksTest, PointerEventsShareOneTrigger) {
  const int click =
      run("return M.Motor_RegisterQGUIEventTrigger(go, 4, function() note('click') end)");
  run("M.Motor_RegisterQGUIEventTrigger(go, 2, function(e) note(e.position.x) end)");
  auto triggers = go->getAll<EventTrigger>();
  ASSERT_EQ(triggers.size(), 1u);
  triggers[0]->onPointerClick(nullptr);
  auto event = make<PointerEvent>();
  event->position.x = 7;
  triggers[0]->onPointerDown(event);
  EXPECT_EQ(heard(), "click, 7");
  run("M.Motor_UnRegisterQGUIEventTrigger(" + std::to_string(click) + ")");
  // Only the click's entry goes; the component stays, with the entry for the press.
  EXPECT_EQ(triggers[0]->entries.size(), 1u);
}

TEST_F(CallbacksTest, AMissingWidgetIsTheCallersError) {
  EXPECT_ANY_THROW(run("M.Motor_RegisterQGUIButtonOnClick(nil, note)"));
  log.expect("MissingObject");
  // The call fails before it records anything, so no entry is left that has no widget.
  EXPECT_TRUE(manager->m_dicFuns.empty());
  // Clearing a missing button only logs, while registering on one raises an error in the script.
  run("M.Motor_ClearClickCallback(nil)");
  log.expect("button in Motor_ClearClickCallback is null, please check");
}

}  // namespace
}  // namespace kvrn
