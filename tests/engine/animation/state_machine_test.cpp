/*
 * Checks when a StateMachine changes its state, what its behaviours are told and when the pose is
 * written. Witness behaviours log each call with a running number and the x of the object at that
 * moment, which reveals the order of hooks and pose: the clips from moving() put the object at an
 * x equal to their time in seconds. Tests build a graph, give it to machine(), set parameters or
 * call play(), and step the clock. Neither parameters nor play() change the state by themselves;
 * the next update does that.
 */
#include "engine/animation/state_machine.h"

#include <fmt/format.h>

#include "animation_fixture.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Kind = GraphParameter::Kind;

// Notes what it is told, with its own name and where the object is.
class Witness final : public StateBehaviour {
 public:
  static void describe(Class<Witness>& c) {
    c.name("Witness").base<StateBehaviour>();
    c.field<&Witness::label>();
  }

  std::string label;
  int calls = 0;  // of this copy
  // Shared by all witnesses, so a test can reach those inside a running machine. It often refers
  // to locals of the test, which is why the fixture clears it at the end.
  static inline std::function<void(const std::string& event)> action;

  void onEntered(StateMachine& m, const StateInfo& info) override { note("entered", m, info); }
  void onUpdated(StateMachine& m, const StateInfo& info) override { note("updated", m, info); }
  void onLeft(StateMachine& m, const StateInfo& info) override { note("left", m, info); }

 private:
  void note(const std::string& what, StateMachine& machine, const StateInfo& info) {
    EXPECT_EQ(info.nameHash, nameHash(label));
    // Entering starts the count anew, so "entered" has the number 1 and a gap in later numbers
    // would betray a missed call.
    if (what == "entered") calls = 0;
    std::string event = what + " " + label;
    // Logged before the action runs, so the event and the position are kept even if the action
    // throws or destroys the machine.
    happened().add(fmt::format("{} {} x{}", event, ++calls, machine.transform().localPosition().x));
    if (action) action(event);
  }
};

class StateMachineTest : public AnimationTest {
 protected:
  ~StateMachineTest() override { Witness::action = nullptr; }

  static GraphState state(const std::string& name, Ref<Clip> clip, bool isWatched = false) {
    GraphState state{name, clip};
    if (isWatched) {
      auto witness = make<Witness>();
      witness->label = name;
      state.behaviours = {witness};
    }
    return state;
  }

  static Ref<Clip> looping(float length) {
    Ref<Clip> clip = moving(length);
    clip->wrapMode = WrapMode::Loop;
    return clip;
  }

  // One with the states A (loops, 1 s), B (2 s) and C (no clip), and a parameter of each kind.
  static Ref<StateGraph> graph(std::vector<GraphTransition> transitions = {},
                               bool isWatched = false) {
    auto graph = make<StateGraph>();
    graph->parameters = {{"on", Kind::Bool}, {"count", Kind::Int, 3}, {"hit", Kind::Trigger}};
    graph->layers = {{"Base",
                      {state("A", looping(1), isWatched), state("B", moving(2), isWatched),
                       state("C", nullptr, isWatched)},
                      std::move(transitions)}};
    return graph;
  }

  static StateMachine* machine(Ref<StateGraph> graph) {
    SceneObject* object = SceneObject::create();
    object->add<Puppet>();
    auto* machine = object->add<StateMachine>();
    machine->setGraph(graph);
    return machine;
  }

  static bool isIn(const StateMachine* machine, const char* state) {
    return machine->state().nameHash == nameHash(state);
  }
};

TEST_F(StateMachineTest, TellsLeftBeforeEnteredAndThenWritesThePose) {
  // The condition names only the parameter, which for a Bool means that it must be true.
  StateMachine* playing = machine(graph({{"A", "B", {{"on"}}}}, true));
  playing->object().get<Puppet>()->push = {100, 0, 0};
  Witness::action = [](const std::string& event) {
    if (event == "left A") throw std::runtime_error("failed");
  };
  clock.step(0.25);
  playing->setBool("on", true);
  clock.step(0.25);
  // In the first frame both calls see x0, as the pose is written after the hooks. It then puts A
  // at 0.25, and the push adds 100. In the second frame "left A" throws, and B must be entered all
  // the same.
  EXPECT_THAT(happened().take(),
              ElementsAre("entered A 1 x0", "updated A 2 x0", "updated A 3 x100.25",
                          "left A 4 x100.25", "entered B 1 x100.25"));
  log.expect("failed");
  EXPECT_EQ(x(playing), 100);  // B at its start, and the late update
  clock.step(0.5);
  EXPECT_EQ(x(playing), 100.5);

  // Played again, a state is left and entered as well.
  happened().take();
  playing->play("B", 0, 0.5);
  // Still the old place, 0.5 s into the 2 s of B, since play() waits for the next update.
  EXPECT_FLOAT_EQ(playing->state().normalizedTime, 0.25);
  clock.step(0.25);
  EXPECT_THAT(happened().take(),
              ElementsAre("left B 3 x100.5", "entered B 1 x100.5", "updated B 2 x100.5"));
  // The start given to play() is a share of the length: 0.5 of 2 s is 1 s, and the frame adds
  // 0.25. With the push that makes 101.25.
  EXPECT_EQ(x(playing), 101.25);
}

TEST_F(StateMachineTest, TellsTheNormalisedTime) {
  StateMachine* playing = machine(graph());
  clock.step(0.75, 3);
  // Passes are counted on and not wrapped: three frames of 0.75 s over a length of 1 s make 2.25.
  EXPECT_EQ(playing->state().normalizedTime, 2.25);
  EXPECT_TRUE(playing->state().loops);

  playing->speed = 2;
  playing->play("B");
  clock.step(0.5);
  // At double speed the frame of 0.5 s moves B by 1 of its 2 seconds.
  EXPECT_EQ(playing->state().normalizedTime, 0.5);
  EXPECT_EQ(playing->state().length, 2);
  EXPECT_EQ(playing->clips(), std::vector{playing->graph()->layers[0].states[1].clip});

  // At its end it is just over, for good.
  clock.step(0.5);
  const float end = playing->state().normalizedTime;
  // Slightly above 1, so that a test for being past the end holds, yet so close that the pose is
  // that of the end.
  EXPECT_GT(end, 1);
  EXPECT_LT(end, 1.00001);
  clock.step(5, 3);
  EXPECT_EQ(playing->state().normalizedTime, end);
  EXPECT_EQ(x(playing), 2);
}

TEST_F(StateMachineTest, FollowsTheFirstOpenTransition) {
  using Test = GraphCondition::Test;
  struct Case {
    const char* what;
    GraphTransition transition;
    std::function<void(StateMachine&)> change;
    std::string states;  // after each of 6 frames of 0.25 s
  };
  // A passes its end at 1 s, in the fourth frame, hence "AAABBB" in the first case. An exit time
  // of 0.5 is reached in the second frame. A transition with conditions and no exit time is open
  // from the first frame on.
  const std::vector<Case> cases = {
      {"at the end without conditions", {"A", "B"}, {}, "AAABBB"},
      {"at the exit time", {"A", "B", {}, 0.5}, {}, "ABBBBB"},
      {"in a later pass, once the condition holds",
       {"A", "B", {{"on"}}, 0.25},
       [](StateMachine& m) { m.update(0.25), m.setBool("on", true); },
       "AAABBB"},
      {"any state",
       {"", "C", {{"count", Test::Above, 3}}},
       [](StateMachine& m) { m.setInt("count", 4); },
       "CCCCCC"},
      {"not yet", {"A", "C", {{"count", Test::Below, 3}}}, {}, "AAAAAA"},
      {"both conditions",
       {"A", "C", {{"count", Test::Equal, 3}, {"on", Test::Unequal}}},
       {},
       "CCCCCC"},
  };
  for (auto& [what, transition, change, states] : cases) {
    SCOPED_TRACE(what);
    StateMachine* playing = machine(graph({transition}));
    if (change) change(*playing);
    std::string seen;
    for (int i = 0; i < 6; ++i) {
      clock.step(0.25);
      for (const char* name : {"A", "B", "C"}) seen += isIn(playing, name) ? name : "";
    }
    EXPECT_EQ(seen, states);
  }
}

TEST_F(StateMachineTest, UsesATriggerOnce) {
  // Both transitions wait for the same trigger. Were it not used up by the first, the second frame
  // would lead back to A.
  StateMachine* playing = machine(graph({{"A", "B", {{"hit"}}}, {"B", "A", {{"hit"}}}}));
  playing->setTrigger("hit");
  EXPECT_TRUE(isIn(playing, "A"));
  clock.step(0.1, 2);
  EXPECT_TRUE(isIn(playing, "B"));
  playing->setTrigger(nameHash("hit"));
  // Names and their hashes reach the same parameter, so this takes back the trigger set through
  // the hash.
  playing->resetTrigger("hit");
  clock.step(0.1);
  EXPECT_TRUE(isIn(playing, "B"));
}

TEST_F(StateMachineTest, StartsAgainWhenItsObjectBecomesActive) {
  StateMachine* playing = machine(graph());
  playing->setInt("count", 9);
  playing->play("B");
  clock.step(0.5);

  // Disabled, it only stands still.
  playing->setEnabled(false);
  clock.step(0.5);
  EXPECT_EQ(playing->state().normalizedTime, 0.25);
  playing->setEnabled(true);
  EXPECT_TRUE(isIn(playing, "B"));

  playing->object().setActive(false);
  playing->object().setActive(true);
  // Coming back resets the state at once, without a step, but leaves the parameters alone. Only
  // restart() brings "count" back to its 3.
  EXPECT_TRUE(isIn(playing, "A"));
  EXPECT_EQ(playing->state().normalizedTime, 0);
  EXPECT_EQ(playing->getInt("count"), 9);

  // Also when it was disabled while its object went and came.
  playing->play("B");
  clock.step(0.5);
  playing->setEnabled(false);
  playing->object().setActive(false);
  playing->object().setActive(true);
  playing->setEnabled(true);
  EXPECT_TRUE(isIn(playing, "A"));
  playing->restart();
  EXPECT_EQ(playing->getInt("count"), 3);
}

// Objects from a pool are somebody else's when they are shown again.
TEST_F(StateMachineTest, LeavesItsStateWhenItsObjectGoes) {
  StateMachine* playing = machine(graph({}, true));
  playing->play("B");
  clock.step(0.5);
  happened().take();
  playing->object().setActive(false);
  // B is left within setActive() itself. It is the third call, after "entered" and "updated" in
  // the only frame.
  EXPECT_THAT(happened().take(), ElementsAre("left B 3 x0.5"));
  playing->object().setActive(true);
  clock.step(0.5);
  // A is entered with the next step and not on activation, and the object is still where B had put
  // it.
  EXPECT_THAT(happened().take(), ElementsAre("entered A 1 x0.5", "updated A 2 x0.5"));
}

// It may be taken again at once.
TEST_F(StateMachineTest, IsOverWhenAStateGivesItsObjectBack) {
  StateMachine* playing = machine(graph({{"A", "B", {{"on"}}}}, true));
  for (const std::string last : {"updated A", "left A"}) {
    for (bool isTaken : {false, true}) {
      SCOPED_TRACE(last + (isTaken ? ", taken" : ""));
      // Each round starts from a closed transition and an active object, which the round before
      // may have left inactive.
      playing->setBool("on", false);
      playing->object().setActive(true);
      clock.step(0.25);
      EXPECT_THAT(happened().take(), ElementsAre("entered A 1 x0", "updated A 2 x0"));
      playing->setBool("on", true);
      Witness::action = [&](const std::string& event) {
        if (event != last) return;
        // Whichever hook does this, the rest of the step must be dropped: A is left exactly once
        // and B is not entered, though its condition holds. If the object is taken again at once,
        // its new start has to wait for the next step.
        playing->object().setActive(false);
        playing->object().setActive(isTaken);
      };
      // No time has to pass, as the transition has a condition and no exit time.
      clock.step(0);
      Witness::action = nullptr;
      EXPECT_THAT(happened().take(), ElementsAre("updated A 3 x0.25", "left A 4 x0.25"));
      // The next round expects its first calls at x0.
      playing->transform().setLocalPosition({0, 0, 0});
    }
  }
}

TEST_F(StateMachineTest, SendsClipEventsBeforeTheStateChanges) {
  Ref<StateGraph> asset = graph({{"B", "A"}}, true);
  // At 2 s, the very end of B. The frame of 10 s goes far beyond it, and the event must still be
  // sent, ahead of the update and the change to A.
  asset->layers[0].states[1].clip->addEvent({2, "note", "end of B"});
  StateMachine* playing = machine(asset);
  playing->play("B");
  clock.step(10);
  EXPECT_THAT(happened().take(), ElementsAre("entered B 1 x0", "end of B", "updated B 2 x0",
                                             "left B 3 x0", "entered A 1 x0"));
}

TEST_F(StateMachineTest, LetsHooksReplaceTheGraphAndDestroyTheMachine) {
  StateMachine* playing = machine(graph({}, true));
  Ref<StateGraph> other = graph();
  Witness::action = [&](const std::string& event) {
    // The check of the event matters: replacing the graph makes A leave, which calls this action
    // again.
    if (event == "updated A") playing->setGraph(other);
  };
  clock.step(0.5);
  EXPECT_THAT(happened().take(), ElementsAre("entered A 1 x0", "updated A 2 x0", "left A 3 x0"));
  // The step ends with the replacement, so neither the old pose nor one of the new graph is
  // written. The new one starts with the next frame and tells nothing, as its states have no
  // witnesses.
  EXPECT_EQ(x(playing), 0);
  clock.step(0.5);
  EXPECT_EQ(x(playing), 0.5);

  playing->setGraph(nullptr);
  clock.step(0.5);
  EXPECT_EQ(playing->state().length, 0);
  EXPECT_THAT(playing->clips(), IsEmpty());

  playing->setGraph(graph({}, true));
  // Destroys the machine in its very first hook, after which no further hook may be called, not
  // even for leaving A. The position of 0.5 remains from the graph before.
  Witness::action = [&](const std::string&) { destroyNow(&playing->object()); };
  clock.step(0.5);
  EXPECT_THAT(happened().take(), ElementsAre("entered A 1 x0.5"));
}

}  // namespace
}  // namespace engine
