/*
 * Tests what switches controls off and who hears their events. Input comes in by execute(), which
 * sends a pointer event to an object, or by press(), and ends in listeners of two kinds: functions
 * that code adds, and saved ones, which name a component and its method. Counter is the target of
 * the saved ones, and its sum shows how often, with which argument and on which copy of an object
 * they were called.
 */
#include "engine/widgets/control.h"

#include "engine/canvas/canvas_fixture.h"
#include "engine/content/content_reader.h"
#include "engine/scene/renewal.h"
#include "engine/widgets/event_trigger.h"
#include "engine/widgets/slider.h"
#include "engine/widgets/toggle.h"

namespace engine {
namespace {

using testing::ElementsAre;

class ControlTest : public CanvasTest {};

// Has a method that layouts can name.
class Counter final : public Component {
 public:
  static void describe(Class<Counter>& c) {
    c.name("Test.Counter").base<Component>();
    // Registers the method, so that a saved listener can find it by the name "count".
    c.method<&Counter::count>();
  }
  void count(int by) { counted += by; }
  int counted = 0;
};

TEST_F(ControlTest, GroupsSwitchControlsOff) {
  auto* group = add<FadeGroup>(canvas);
  Image* image = add<Image>(group);
  auto* button = image->object().add<Button>();
  int clicks = 0;
  button->click->add([&] { ++clicks; });
  button->press();
  EXPECT_EQ(clicks, 1);

  group->setInteractable(false);
  // The button's own switch stays on; state() takes the group into account as well.
  EXPECT_TRUE(button->interactable());
  EXPECT_EQ(button->state(), ControlState::Disabled);
  // Both kinds are sent without an event, and neither may reach the listener while the group is
  // off.
  execute(&button->object(), PointerKind::Click, nullptr);
  execute(&button->object(), PointerKind::Submit, nullptr);
  EXPECT_EQ(clicks, 1);

  // The tint comes by and by, and goes over the colour without changing it.
  clock.step(1);
  EXPECT_EQ(image->drawSlot().tint(), button->tints().disabled);
  EXPECT_EQ(image->color(), kWhite);

  group->setEnabled(false);
  auto other = make<PointerEvent>();
  other->button = PointerButton::Right;
  execute(&button->object(), PointerKind::Click, other);
  EXPECT_EQ(clicks, 1);
  // The right button doesn't click, but Submit doesn't depend on the button in its event.
  execute(&button->object(), PointerKind::Submit, other);
  EXPECT_EQ(clicks, 2);
  button->setEnabled(false);
  button->press();
  EXPECT_EQ(clicks, 2);
}

// A window may close under the finger.
TEST_F(ControlTest, ButtonsAreAtRestWhenTheyAreShownAgain) {
  auto* button = add<Button>(canvas);
  for (PointerKind kind : {PointerKind::Enter, PointerKind::Down}) {
    execute(&button->object(), kind, make<PointerEvent>());
  }
  EXPECT_EQ(button->state(), ControlState::Pressed);
  // No Up or Exit follows, so hiding itself has to undo the press.
  button->object().setActive(false);
  button->object().setActive(true);
  EXPECT_EQ(button->state(), ControlState::Normal);
}

// Scripts may add theirs to a card once, and use it again and again.
TEST_F(ControlTest, TriggersKeepTheirListenersInTheNextUseOfTheirObject) {
  const Ref<SceneObject> source = SceneObject::createTemplate("card");
  source->add<EventTrigger>();
  SceneObject* card = copy(source, &canvas->transform());
  auto* trigger = card->get<EventTrigger>();
  int clicks = 0;
  trigger->add(PointerKind::Click)->add([&](PointerEvent*) { ++clicks; });
  for (bool isStored : {false, true}) {
    // The source has no entries. A stored one therefore goes when the card is renewed, while those
    // added by code stay: Click and the first Drop make two.
    trigger->entries.push_back({PointerKind::Drop, make<EventTrigger::Event>(), isStored});
    card->setActive(false);
    ASSERT_TRUE(renew(*card, *source));
    card->setActive(true);
    execute(card, PointerKind::Click, nullptr);
  }
  EXPECT_EQ(clicks, 2);
  EXPECT_EQ(trigger->entries.size(), 2u);
  // A copy takes over none of the entries that code has added.
  EXPECT_TRUE(copy(card)->get<EventTrigger>()->entries.empty());
}

TEST_F(ControlTest, WhatLeavesATriggerHearsNothing) {
  auto* trigger = canvas->object().add<EventTrigger>();
  Ref<EventTrigger::Event> first = trigger->add(PointerKind::Click);
  // A second entry for the same kind. The first takes it away while the click is on its way
  // through them.
  Ref<EventTrigger::Event> second = trigger->add(PointerKind::Click);
  first->add([&](PointerEvent*) { trigger->remove(second); });
  second->add([](PointerEvent*) { ADD_FAILURE(); });
  trigger->onPointerClick(nullptr);
}

TEST_F(ControlTest, EventsKeepTheirOrderAndTheirSavedListeners) {
  auto* button = add<Button>(canvas);
  auto* counter = add<Counter>(canvas);
  const Ref<UiEvent<>> click = button->click;
  click->saved = {{counter, "count", SavedListener::Passes::Stored, 5}};
  std::vector<std::string> heard;
  // The id is set when add() returns, and the function reads it through the reference when it is
  // called. It then removes itself in the midst of raise().
  ListenerId a = click->add([&] {
    heard.push_back("a after " + std::to_string(counter->counted));
    click->remove(a);
  });
  Callback<void()> b = [&] { heard.push_back("b"); };
  click->add(b);
  click->add(b);
  click->raise();
  EXPECT_THAT(heard, ElementsAre("a after 5", "b", "b"));
  // Takes away one of the two, so the next raise adds a single b: 3 + 1 = 4.
  EXPECT_TRUE(click->remove(b));
  click->raise();
  EXPECT_EQ(heard.size(), 4u);

  // One that fails ends the call.
  click->removeAll();
  click->add([] { throw std::runtime_error("no"); });
  click->add(b);
  click->raise();
  log.expect("Exception: runtime_error: no");
  EXPECT_EQ(heard.size(), 4u);

  click->removeAll();
  destroyNow(&button->object());
  frame();
  click->raise();
  // Four calls of 5 each: removeAll() spares the saved listener, which also ran before the failing
  // one, and the event outlives its button through the Ref.
  EXPECT_EQ(counter->counted, 20);
  EXPECT_EQ(heard.size(), 4u);
  destroyNow(counter);
  // The saved target is gone, and the call has to pass over it.
  click->raise();
}

TEST_F(ControlTest, SavedListenersFollowACopy) {
  auto* button = add<Button>(canvas);
  auto* counter = button->object().add<Counter>();
  button->click->saved = {{counter, "count", SavedListener::Passes::Stored, 1}};
  copy(&button->object(), &canvas->transform())->get<Button>()->press();
  // The copy's listener points to the copy's own counter.
  EXPECT_EQ(counter->counted, 0);
  button->press();
  EXPECT_EQ(counter->counted, 1);
}

// Fields of content come in any order, and some need others.
TEST_F(ControlTest, WidgetsComeFromContent) {
  const Json json = Json::parse(R"({
    "name": "window",
    "components": [{"type": "Test.Counter"}],
    "children": [
      {"name": "slider", "components": [
        {"type": "Slider", "value": 50, "maximum": 80, "minimum": 10, "changedListeners": [
          {"target": {"object": ""}, "method": "count", "passes": "Stored", "argument": 3}]}]},
      {"name": "group", "components": [{"type": "ToggleGroup"}]},
      {"name": "a", "components": [
        {"type": "Toggle", "isOn": true, "group": {"object": "group"},
         "tints": {"pressed": [1, 0, 0, 1]}}]},
      {"name": "b", "components": [{"type": "Toggle", "group": {"object": "group"}}]},
      {"name": "trigger", "components": [{"type": "EventTrigger", "entries": [
        {"kind": "Click", "listeners": [
          {"target": {"object": ""}, "method": "count", "passes": "Stored", "argument": 10}]}]}]}
    ]})");
  std::vector<AssetLink> links;
  ContentReader reader("window.json", links);
  Ref<SceneObject> made = reader.makeTree(json);
  reader.fillTrees();
  SceneObject* window = copy(made, &canvas->transform());
  auto* counter = window->get<Counter>();
  auto* slider = window->getBelow<Slider>();
  // The value stands before its limits in the content, and still has to arrive as 50. Filling it
  // in tells no listener.
  EXPECT_EQ(slider->value(), 50);
  EXPECT_EQ(counter->counted, 0);
  slider->set(60);
  // The stored 3 is passed, not the slider's 60.
  EXPECT_EQ(counter->counted, 3);
  execute(&window->getBelow<EventTrigger>()->object(), PointerKind::Click, nullptr);
  EXPECT_EQ(counter->counted, 13);
  EXPECT_EQ(made->get<Counter>()->counted, 0);

  auto toggles = window->getAllBelow<Toggle>();
  EXPECT_EQ(toggles[0]->tints().pressed, (Color{1, 0, 0, 1}));
  EXPECT_TRUE(toggles[0]->isOn());
  toggles[1]->set(true);
  EXPECT_FALSE(toggles[0]->isOn());
  // The copy has a group of its own, so the toggle it was copied from stays on.
  EXPECT_TRUE(made->getBelow<Toggle>(Search::InactiveToo)->isOn());
  destroyNow(made);
}

}  // namespace
}  // namespace engine
