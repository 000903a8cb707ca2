/*
 * Tests the game's buttons inside a window that the fixture provides. Touches or direct calls of
 * the pointer handlers go in; listeners write what they are told with `note`, and `take` returns
 * those notes and empties the list. Time moves by `clock` alone, so waits and animations are
 * checked at exact moments. Several tests build objects while they are inactive, so that
 * components have their fields and neighbours before they wake.
 */
#include "ui/controls/buttons.h"

#include "core/script/lua_host_manager.h"
#include "engine/canvas/label.h"
#include "engine/render/material.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/scroll_view.h"
#include "ui/controls/button_units.h"
#include "ui/controls/window_fixture.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Heard = std::vector<std::string>;

struct ButtonsTest : TouchedWindow {
  // Sets the button anew on each call and returns the same event, so there is one to pass wherever
  // a right click is needed.
  PointerEvent* right() {
    rightButton->button = PointerButton::Right;
    return rightButton;
  }
  Ref<PointerEvent> rightButton = make<PointerEvent>();
};

TEST_F(ButtonsTest, TellOfEachPartOfAPress) {
  auto* button = picture("Button")->add<ButtonEx>();
  EXPECT_EQ(picture("Other", {50, 50})->add<ButtonEx>()->id, button->id + 1);
  button->onClickDown->add([this] { note("down"); });
  button->onClickUp->add([this] { note("up"); });
  button->click->add([this] { note("click"); });
  button->onClickNew->add([this] { note("new"); });
  button->onPointExit->add([this] { note("exit"); });
  tap({300, 300});
  EXPECT_EQ(take(), (Heard{"down", "up", "click", "new", "exit"}));
  // Two reasons to stay silent, one per round: a usable button gets a right click, then a button
  // that isn't interactable gets calls without an event.
  for (bool isUsable : {true, false}) {
    button->setInteractable(isUsable);
    PointerEvent* event = isUsable ? right() : nullptr;
    button->onPointerDown(event);
    button->onPointerClick(event);
    button->onPointerUp(event);
    button->onPointerExit(event);
  }
  EXPECT_THAT(heard, IsEmpty());
  // It may end what it belongs to.
  button->setInteractable(true);
  // The first listener still notes "down", then this one destroys the window in the middle of the
  // tap. Neither "up" nor "click" may follow.
  button->onClickDown->add([&] { destroyNow(window); });
  tap({300, 300});
  EXPECT_EQ(take(), Heard{"down"});
}

TEST_F(ButtonsTest, DragThroughTheScripts) {
  LuaEnv* scripts = LuaHostManager::CreateLuaEnv();
  // The functions note their name, the drag's id and the button's name, so a drag with id 7 on
  // Card begins with "begin7Card ".
  scripts->run(R"(
    heard = ''
    local function note(name)
      return function(self, drag, id, event, button)
        assert(self == g_ClientDragMgr)
        heard = heard .. name .. drag .. (button and button.name or '') .. ' '
      end
    end
    g_ClientDragMgr = {OnBeginDrag = note 'begin', OnDrag = note 'drag', OnEndDrag = note 'end'})",
               "test");
  auto* view = picture("List", {300, 300}, {400, 400})->add<ScrollView>();
  SceneObject* card = picture("Card");
  card->transform().setParent(&view->transform());
  auto* button = card->add<ButtonEx>();
  auto drag = [&] {
    touch(TouchPhase::Began, {300, 300});
    touch(TouchPhase::Moved, {300, 330});
    // Asked while the finger is still down, as the list no longer counts as dragged once the touch
    // has ended.
    const bool isScrolled = view->isDragging();
    touch(TouchPhase::Ended, {300, 330});
    const std::string told = scripts->global("heard").text();
    scripts->setGlobal("heard", "");
    return std::pair(isScrolled, told);
  };
  EXPECT_EQ(drag(), std::pair(true, std::string())) << "the list has the drag";
  // An id takes the drag away from the list at once, even though no script function is registered
  // yet.
  button->dragId = 7;
  EXPECT_EQ(drag(), std::pair(false, std::string())) << "nobody has registered";
  ButtonEx::RegisterLuaFunction();
  EXPECT_EQ(drag(), std::pair(false, std::string("begin7Card drag7 end7Card ")));
  ButtonEx::DisposeLuaFunc();
  EXPECT_EQ(drag(), std::pair(false, std::string()));
  LuaHostManager::DisposeLuaEnv();
}

TEST_F(ButtonsTest, AFingerThatSlidesOntoTheNextCardPressesIt) {
  for (const char* name : {"CardBend1", "CardBend2"}) {
    // The character at index 8 is the digit, so CardBend1 lies at x 200 and CardBend2 at x 300,
    // where the finger ends.
    auto* card = picture(name, {name[8] == '1' ? 200 : 300, 300})->add<ButtonEx>();
    card->onClickNew->add([this, name] { note(name); });
  }
  touch(TouchPhase::Began, {200, 300});
  touch(TouchPhase::Moved, {300, 300});
  touch(TouchPhase::Ended, {300, 300});
  EXPECT_EQ(take(), Heard{"CardBend2"});
}

TEST_F(ButtonsTest, WaitBetweenClicks) {
  auto* button = picture("Button")->add<ButtonClickCd>();
  button->click->add([this] { note("click"); });
  button->EnableClickCd = true;
  clock.pass(5);
  // The clicks come at 5, 5.5 and 6.1 seconds. The second follows too soon and is dropped; the
  // third, 1.1 seconds after the first, counts again.
  for (double wait : {0., 0.5, 0.6}) {
    clock.pass(wait);
    button->onPointerClick(nullptr);
  }
  EXPECT_EQ(heard.size(), 2u);
}

TEST_F(ButtonsTest, LookPressedUntilTheyAreLetGo) {
  const auto normal = make<Material>(), pressed = make<Material>();
  auto add = [&]<class T>(T* button) -> Control* {
    // The branches are settled at compile time, because Button and the others don't all have these
    // members.
    if constexpr (std::is_base_of_v<StateMaterials, T>) {
      // One material for both states, so the check after the release holds whether the control is
      // then normal or still selected.
      button->PointerNormalMat = button->PointerSelectedMat = normal;
      button->PointerPressedMat = pressed;
    }
    if constexpr (std::is_same_v<T, ScaleButton>) button->InitDefaultCurve();
    return button;
  };
  struct Case {
    Control* control;
    bool hasMaterials;
    float scale;  // a quarter of a second after the press
  };
  const Case cases[] = {{add(picture("Plain", {100, 100})->add<Button>()), false, 1},
                        {add(picture("Ex", {300, 100})->add<ButtonEx>()), true, 1},
                        {add(picture("Scale", {100, 300})->add<ScaleButton>()), true, 0.9f},
                        {add(picture("Toggle", {300, 300})->add<ScaleToggle>()), false, 0.9f}};
  for (const Case& c : cases) {
    c.control->setTransition(Transition::Tint);
    // Turns the local position back into a place to touch: a picture put at {100, 100} is at
    // {-200, -200} from the middle of the window.
    const Vec2 place = Vec2(c.control->transform().localPosition()) + 300.f;
    const Graphic* graphic = c.control->targetGraphic();
    const Color free = graphic->drawSlot().tint();
    touch(TouchPhase::Began, place);
    // Three frames make 0.15 seconds, the moment at which `scale` is compared.
    clock.step(0.05, 3);
    EXPECT_NE(graphic->drawSlot().tint(), free) << c.control->name();
    // Works both ways: controls without materials of their own must not show the pressed one
    // either.
    EXPECT_EQ(graphic->material() == pressed, c.hasMaterials) << c.control->name();
    EXPECT_NEAR(c.control->transform().localScale().x, c.scale, 0.01) << c.control->name();
    touch(TouchPhase::Ended, place);
    clock.step(0.1, 10);
    EXPECT_EQ(graphic->material() == normal, c.hasMaterials) << c.control->name();
    EXPECT_NEAR(c.control->transform().localScale().x, 1, 1e-5) << c.control->name();
  }
}

TEST_F(ButtonsTest, AreAsLargeAsEverWhenTheyAreSwitchedOff) {
  auto* toggle = picture("Toggle")->add<ScaleToggle>();
  toggle->onPointerDown(nullptr);
  clock.step(0.1, 2);
  EXPECT_EQ(toggle->transform().localScale(), Vec3(0.9f));
  // No frame runs between this and the check, so the size must return at once and not through the
  // animation. The same holds for the button below, whose whole object is switched off.
  toggle->setEnabled(false);
  EXPECT_EQ(toggle->transform().localScale(), Vec3(1));

  auto* button = picture("Button")->add<ScaleButton>();
  button->InitDefaultCurve();
  button->onPointerDown(nullptr);
  clock.step(0.1, 3);
  EXPECT_NE(button->transform().localScale(), Vec3(1));
  button->object().setActive(false);
  EXPECT_EQ(button->transform().localScale(), Vec3(1));
}

TEST_F(ButtonsTest, AreLockedForAWhile) {
  auto* button = picture("Button")->add<QGUIButtonWithCD>();
  button->m_CD = 0.25f;
  tap({300, 300});
  EXPECT_FALSE(button->IsOn());
  EXPECT_FALSE(button->interactable());
  // Three frames make 0.3 seconds, just past the lock of 0.25.
  clock.step(0.1, 3);
  EXPECT_TRUE(button->IsOn());
  EXPECT_TRUE(button->interactable());

  // The click both starts the lock and switches the button off. When the lock ends after 0.25 of
  // the 0.4 seconds, it must not make the button interactable again.
  const ListenerId once = button->click->add([&] { button->setInteractable(false); });
  tap({300, 300});
  clock.step(0.1, 4);
  EXPECT_FALSE(button->interactable()) << "its listener has switched it off for good";
  button->click->remove(once);
  button->setInteractable(true);

  // A negative time means a lock that doesn't run out: after 30 seconds the button is still
  // locked, though interactable. Disabling and enabling it ends the lock.
  button->m_CD = -1;
  // The state told is 1 when the lock begins and 0 when it ends.
  button->OnStateChanged = [this](int32_t state) { note(state); };
  tap({300, 300});
  clock.step(10, 3);
  EXPECT_FALSE(button->IsOn());
  EXPECT_TRUE(button->interactable()) << "whoever listens does it";
  button->setEnabled(false);
  button->setEnabled(true);
  EXPECT_TRUE(button->IsOn());
  EXPECT_EQ(take(), (Heard{"1", "0"}));
  button->click->add([&] { button->setInteractable(false); });
  tap({300, 300});
  EXPECT_EQ(take(), Heard{"1"}) << "also when somebody else has switched it off";
}

TEST_F(ButtonsTest, SwitchBeforeTheyTell) {
  auto* button = picture("Button")->add<SwitchButton>();
  button->m_OnBtn = picture("On", {50, 50});
  button->m_OffBtn = picture("Off", {50, 50});
  // Notes the state as a listener sees it during the click. The first note must be true, so the
  // button has switched before it tells.
  button->click->add([&] { note(button->IsOn()); });
  for (bool on : {true, false}) {
    tap({300, 300});
    EXPECT_EQ(button->m_OnBtn->activeSelf(), on);
    EXPECT_EQ(button->m_OffBtn->activeSelf(), !on);
  }
  // A right click neither switches nor tells, so the count stays at two.
  button->onPointerClick(right());
  EXPECT_EQ(heard.size(), 2u);
  EXPECT_EQ(heard[0], Value(true).toText());
}

TEST_F(ButtonsTest, GreyTheOutlineOfWhatCantBePressed) {
  SceneObject* object = picture("Button");
  object->setActive(false);
  SceneObject* pivot = SceneObject::create("ScalePivot", &object->transform());
  auto* button = object->add<GeneralButtonComp>();
  object->add<QGUIScaleEffectUnit>();
  button->m_RefText = pivot->add<Label>();
  auto* outline = pivot->add<OutlineOpt>();
  outline->setEffectColor({1, 0, 0, 1});
  object->setActive(true);
  EXPECT_EQ(outline->effectColor(), Color(1, 0, 0, 1));
  // Stands for a press that is still shrinking the button; switching it off must bring back the
  // full size.
  pivot->transform().setLocalScale(Vec3(0.5f));
  button->setInteractable(false);
  EXPECT_EQ(outline->effectColor(), GeneralButtonComp::TEXT_OUTLINE_DISABLE_COLOR);
  EXPECT_EQ(pivot->transform().localScale(), Vec3(1));
  // Set while the button is off, this colour has to show once it is interactable again, in place
  // of the red one it woke with.
  button->SetTextDefaultOutlineColor({0, 0, 1, 1});
  button->setInteractable(true);
  EXPECT_EQ(outline->effectColor(), Color(0, 0, 1, 1));

  // Each of these two lacks a neighbour, the first the scale unit and the second the pivot node,
  // and reports it in the log.
  picture("Plain")->add<GeneralButtonComp>();
  log.expect("没有挂缩放动效组件 QGUIScaleEffectUnit ");
  picture("Still")->add<QGUIScaleEffectUnit>();
  log.expect("animation need scalepivot node ");
}

TEST_F(ButtonsTest, SoundAndVibrate) {
  hub->QGUISoundEffectUnit_OnSoundEffectTriggerHandle =
      [this](Object* control, const std::string& sound) { note(control->name(), sound); };
  hub->OnGeneralVibrateEvent = [this](const std::string& vibration, Object* owner) {
    note(owner->name(), vibration);
  };
  auto* button = picture("Button")->add<Button>();
  auto* tab = picture("Tab")->add<TabButton>();
  auto* choice = picture("Choice")->add<DropDown>();
  choice->addOptions({{"a"}, {"b"}});
  for (Control* control : std::initializer_list<Control*>{button, tab, choice}) {
    SceneObject& object = control->object();
    // Inactive while the unit is added, so that it wakes with its sound and its drop-down already
    // set.
    object.setActive(false);
    auto* unit = object.add<QGUISoundEffectUnit>();
    unit->SoundType = "tick";
    unit->DestDropDown = cast<DropDown>(control);
    object.setActive(true);
  }
  button->press();
  tab->set(true);
  tab->set(false);  // silent
  choice->set(1);
  EXPECT_EQ(take(), (Heard{"Button tick", "Tab tick", "Choice tick"}));

  // With the sound off, the notes that follow come from the vibration alone.
  button->object().get<QGUISoundEffectUnit>()->EnableSound = false;
  auto* vibration = button->object().add<VibrateButtonEvent>();
  vibration->customEvents = {{"short"}, {"long"}};
  button->press();
  // The press before this gave the first event, without a type set here; type 2 gives the second.
  vibration->vibrateType = 2;
  button->press();
  EXPECT_EQ(take(), (Heard{"Button short", "Button long"}));
  // Nobody presses here: disabling the unit itself tells of both events once more, in their order.
  vibration->setEnabled(false);
  EXPECT_EQ(take(), (Heard{"Button short", "Button long"}));
}

}  // namespace
}  // namespace kvrn
