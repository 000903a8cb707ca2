// What the scripts hear of effects and animations.
#include "fx/parts/effect_events.h"

#include "core/script/lua_host_manager.h"
#include "engine/animation/state_machine.h"
#include "support/captured_log.h"
#include "support/event_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

// Puts its own listeners into the hub and notes in heard, in order of arrival, what they are told.
// take() empties the list, so each expectation sees only what came since the one before.
struct EffectEvents : testing::Test {
  TestClock clock;
  CapturedLog log;
  std::vector<std::string> heard;
  SceneObject* go = SceneObject::create("It");
  Ref<LuaNotifyHandler> hub = make<LuaNotifyHandler>();

  EffectEvents() {
    LuaNotifyHandler::m_notifyCallback = hub;
    hub->OnGeneralAnimationEvent = [&](const std::string& function, const std::string& text,
                                       Object* owner) {
      heard.push_back(function + text);
      EXPECT_EQ(owner, go);
    };
    hub->OnGeneralEffectFxEvent = [&](const std::string& function, const std::string& text) {
      heard.push_back(function + text);
    };
    hub->OnGeneralVibrateEvent = [&](const std::string& id, Object*) { heard.push_back(id); };
  }
  // The hub is reached through a static pointer and its listeners hold this fixture, so it must be
  // taken out before the fixture dies.
  ~EffectEvents() override { LuaNotifyHandler::m_notifyCallback = nullptr; }
  std::vector<std::string> take() { return std::exchange(heard, {}); }
};

using Heard = std::vector<std::string>;

TEST_F(EffectEvents, ComeAtTheirFramesOfAState) {
  auto clip = make<Clip>();
  clip->setLength(1);
  clip->wrapMode = WrapMode::Loop;
  auto events = make<vgMecanimEvent>();
  events->onEnterEvent = {"enter", "!"};
  events->onExitEvent = {"exit", ""};
  // The clip lasts 1 s and its frames count 60 to the second: 30 is at 0.5 s, 54 at 0.9 s and 57
  // at 0.95 s. The last entry has no function name and must stay silent.
  events->customEvents = {{.functionName = "begin"},
                          {.functionName = "half", .frame = 30},
                          {.functionName = "once", .frame = 30, .repeatOnLoop = false},
                          {.functionName = "late", .frame = 54},
                          {.functionName = "sure", .frame = 57, .alwaysTrigger = true},
                          {.frame = 1}};
  auto vibrations = make<VibrateMecanimEvent>();
  vibrations->customEvents = {{.vibrationId = "buzz", .frame = 30}};
  auto graph = make<StateGraph>();
  graph->layers = {
      {.states = {{.name = "A", .clip = clip, .behaviours = {events, vibrations}}, {.name = "B"}}}};
  auto* machine = go->add<StateMachine>();
  machine->setGraph(graph);
  machine->update(0);
  EXPECT_EQ(take(), (Heard{"enter!", "begin"}));
  machine->update(0.6f);
  EXPECT_EQ(take(), (Heard{"half", "once", "buzz"}));
  // The time goes from 0.6 s to 1.55 s, past frames 54 and 57 of the first round and 30 of the
  // second. The events come in the order of the list, not of time, and "begin", "once" and "buzz"
  // don't come again.
  machine->update(0.95f);
  EXPECT_EQ(take(), (Heard{"half", "late", "sure"})) << "on both sides of the clip's end";
  machine->play("B");
  machine->update(0);
  // The second round had only reached 0.55 s. Leaving the state still raises "sure", which has
  // alwaysTrigger, but not "late", and does so before the exit event.
  EXPECT_EQ(take(), (Heard{"sure", "exit"}));
}

TEST_F(EffectEvents, ComeAtTheirTimesAfterAnEffectIsShown) {
  auto* events = go->add<EffectFxEvent>();
  auto* vibrations = go->add<EffectVibrateEvent>();
  // The times are out of order on purpose; what is heard follows the times.
  events->customEvents = {{"c", 0.25f, ""}, {"a", 0, ""}, {"b", 0.1f, ""}};
  vibrations->customEvents = {{"buzz", 0.2f}};
  // The index counts the list as it was given, so 2 is "b". There is no entry 3, and that call
  // changes nothing.
  events->SetStringParameter("!", 2);
  events->SetStringParameter("?", 3);
  clock.step(0);
  EXPECT_EQ(take(), Heard{"a"}) << "in the very first frame";
  clock.step(0.15);
  EXPECT_EQ(take(), Heard{"b!"});
  clock.step(0.15);
  EXPECT_EQ(take(), (Heard{"c", "buzz"}));
  // With -1 the text isn't bound to a single index: it reaches "a", which had none. Switching the
  // object off and on starts the times again from 0.
  events->SetStringParameter("#", -1);
  go->setActive(false);
  go->setActive(true);
  clock.step(0.01);
  EXPECT_EQ(take(), Heard{"a#"});
}

TEST_F(EffectEvents, MayEndWhatTheyComeFrom) {
  auto* events = go->add<EffectFxEvent>();
  // Both are due in the same frame. The first one destroys their object, so the second must not be
  // raised any more.
  events->customEvents = {{"a", 0, ""}, {"b", 0, ""}};
  hub->OnGeneralEffectFxEvent = [&](const std::string& function, const std::string&) {
    heard.push_back(function);
    destroyNow(go);
  };
  clock.step(0.1, 3);
  EXPECT_EQ(take(), Heard{"a"});
}

TEST_F(EffectEvents, TellOfCollisions) {
  go->add<CollisionNotify>();
  hub->OnCollisionEnter2D = [&](Object* object) { heard.push_back(object->name()); };
  raiseCollision2D(*go, nullptr);
  EXPECT_EQ(take(), Heard{"It"});
}

}  // namespace
}  // namespace kvrn
