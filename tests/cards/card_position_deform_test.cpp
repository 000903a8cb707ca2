/*
 * Checks how a card is carried from its place to the one the scripts want while an animation clip
 * plays a recorded way. Playing the state Go starts the deform through the behaviour in it; the
 * scripts' handlers may put the card under another parent and name the end. Progress along the
 * recorded way is then laid onto the wanted one. The last tests call StartDeform and StopDeform
 * directly.
 */
#include "cards/card_position_deform.h"

#include "core/script/lua_notify_handler.h"
#include "engine/animation/animation_fixture.h"
#include "engine/animation/state_machine.h"
#include "engine/script/script_env.h"

namespace kvrn {
namespace {

struct CardDeformTest : AnimationTest {
  Ref<LuaNotifyHandler> hub = make<LuaNotifyHandler>();
  SceneObject* area = SceneObject::create("Area");
  SceneObject* card = SceneObject::create("Card");
  CardPositionDeform* deform = card->add<CardPositionDeform>();
  StateMachine* machine = card->add<StateMachine>();
  Ref<CardStateBehaviour> behaviour = make<CardStateBehaviour>();

  // The callback is static and outlives a test, so the destructor clears it; each test has a new
  // hub.
  CardDeformTest() { LuaNotifyHandler::m_notifyCallback = hub; }
  ~CardDeformTest() override { LuaNotifyHandler::m_notifyCallback = nullptr; }

  // The clip leads from 0 to 1 along x within a second.
  void play() {
    auto clip = moving(1);
    clip->add({"", "Transform", "localEuler.z", Curve::straight(0, 0, 1, 0)});
    auto graph = make<StateGraph>();
    graph->layers = {{"Base", {{"Wait"}, {"Go", clip, 1, {behaviour}}}, {{"Go", "Wait"}}}};
    machine->setGraph(graph);
    machine->play("Go");
  }
  Vec3 place() const { return card->transform().localPosition(); }
};

TEST_F(CardDeformTest, CarriesTheRecordedWayToWhereTheScriptsWantTheCard) {
  hub->CardTable_OnSetCardToParent = [&](Object* moved, int32_t space) {
    EXPECT_EQ(space, 6);
    static_cast<Transform*>(moved)->setParent(&area->transform(), false);
    card->transform().setLocalPosition({10, 0, 3});
  };
  hub->CardTable_OnGetPositionRotation = [](const std::string& algorithm, int32_t index,
                                            int32_t count, Vec3& position, Vec3& rotation) {
    EXPECT_EQ(algorithm, "fan");
    EXPECT_EQ(index * 10 + count, 25);
    position = {10, 4, 3};
    rotation = {0, 0, 90};
  };
  // Index 2 of 5 cards, which the handler above checks as 2 * 10 + 5 = 25.
  deform->SetupCardData(2, 5);
  behaviour->_RefEndPoint = {1, 0, 0};
  behaviour->_CardSpace = EnumCardSpace::Center;
  behaviour->_CardTransformAlgorithm = "fan";
  behaviour->_SyncEndTransform = true;
  play();
  clock.step(0);
  // Root motion is off while the card is being carried and is back on at the end.
  EXPECT_FALSE(machine->rootMotion);
  clock.step(0.25);
  // The recorded way has length 1 and the wanted one 4, along y, so x 0.25 of the clip becomes y
  // 1, and 0.75 becomes 3.
  EXPECT_LT(glm::distance(place(), {10, 1, 3}), 1e-4f) << toText(place());  // z isn't recorded
  clock.step(0.5);
  EXPECT_LT(glm::distance(place(), {10, 3, 3}), 1e-4f) << toText(place());
  // Place and turn don't advance alike: y has gone 3 of 4 here, the turn 45 of 90.
  EXPECT_NEAR(card->transform().localEuler().z, 45, 0.01f);  // half from the clip's to the end
  clock.step(0.5, 2);
  EXPECT_EQ(place(), Vec3(10, 4, 3));
  EXPECT_NEAR(card->transform().localEuler().z, 90, 0.01f);
  EXPECT_TRUE(machine->rootMotion);
}

// The first value that the clip writes is where the card lies already.
TEST_F(CardDeformTest, IsOnItsWayFromTheFirstFrameOn) {
  card->transform().setLocalPosition({0.25f, 0, 0});
  hub->CardTable_OnGetPositionRotation = [](const std::string&, int32_t, int32_t, Vec3& position,
                                            Vec3& rotation) {
    position = {4.25f, 0, 0};
    rotation = {};
  };
  behaviour->_RefEndPoint = {1, 0, 0};
  play();
  // The clip writes x 0.25 here, which changes nothing for the card, yet the way has begun: 0.25
  // of 4 added to 0.25 gives 1.25.
  clock.step(0.25);
  EXPECT_NEAR(place().x, 1.25f, 1e-4f);
  clock.step(0.25);
  EXPECT_NEAR(place().x, 2.25f, 1e-4f);
}

// Cards go back to their pool in the middle of a deal, and come from it for the next one.
TEST_F(CardDeformTest, ACardThatIsDealtAgainForgetsItsWay) {
  behaviour->_RefEndPoint = {1, 0, 0};
  behaviour->_IsSameTransform = behaviour->_SyncEndTransform = true;
  play();
  clock.step(0.25, 2);
  // Switching the card off has to end the deform; one that went on would pull the card away from 7
  // below.
  card->setActive(false);
  clock.step(0.25);
  card->setActive(true);
  card->transform().setLocalPosition({7, 0, 0});
  clock.step(0.25, 2);
  EXPECT_EQ(place(), Vec3(7, 0, 0));
}

TEST_F(CardDeformTest, AStartWithoutAnEndLeavesTheCardAlone) {
  behaviour->_SyncEndTransform = true;
  play();
  clock.step(0);
  // No handler gives an end here, so the clip moves the card unaltered.
  log.expect("GetPositionRotation invalid");
  clock.step(0.6, 3);
  EXPECT_NEAR(place().x, 0.6f, 1e-4f);  // where the clip has led

  // Only the position is written, so the rotation stays invalid and is reported: a handler has to
  // give both.
  hub->CardTable_OnGetPositionRotation = [](const std::string&, int32_t, int32_t, Vec3& position,
                                            Vec3&) { position = {}; };
  play();
  clock.step(0);
  log.expect("!!! CheckInvalidRoutine endRotation Invalid");
}

TEST_F(CardDeformTest, AWayOfNoLengthStillHasAPlace) {
  StateInfo state;  // of no length, too
  card->transform().setLocalPosition({2, 0, 0});
  // Equal points leave no length to divide by, and the state has none either; the card must still
  // get a real place.
  deform->StartDeform(state, {1, 1, 1}, {1, 1, 1}, {}, {}, true, EnumCardSpace::My, "", false);
  clock.step(0.1);
  EXPECT_EQ(place(), Vec3(2, 0, 0));
  deform->StopDeform();
  deform->StartDeform(state, {0, 0, 0}, {2, 0, 0}, {}, {0, 0, 30}, true, EnumCardSpace::My, "",
                      false);
  clock.step(0.1);
  EXPECT_EQ(place(), Vec3(2, 0, 0));
  EXPECT_NEAR(card->transform().localEuler().z, 30, 0.01f);
}

// A new body of a step finds what the others need.
TEST_F(CardDeformTest, ScriptsMayReplaceItsSteps) {
  auto env = make<ScriptEnv>();
  env->run(R"(hotfix(CardPositionDeform, "SetupStartEndPosition", function(self, from, to)
    self._startPosition, self._endPosition = from, to + Vector3(0, 5, 0)
  end))",
           "test");
  StateInfo state;
  state.length = 1;
  deform->StartDeform(state, {0, 0, 0}, {1, 0, 0}, {}, {}, true, EnumCardSpace::My, "", true);
  // No step of the clock is needed: stopping puts the card at the end, here (1, 0, 0) + (0, 5, 0).
  deform->StopDeform();
  EXPECT_EQ(place(), Vec3(1, 5, 0));
}

}  // namespace
}  // namespace kvrn
