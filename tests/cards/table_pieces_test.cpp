// Coins, flags and the balloon, and the fans that lie in the x-y plane.
#include <gmock/gmock.h>

#include "cards/balloon_state.h"
#include "cards/card_algorithm.h"
#include "cards/table_markers.h"
#include "engine/animation/clip.h"
#include "engine/animation/state_machine.h"
#include "engine/canvas/label.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

// Compares with fixed numbers, so that a change in the order or precision of the calculation shows
// up. The cards of a hand lie on a circle with a radius of 8.5: the last of ten is turned by 5
// degrees, which gives x = 8.5 * sin 5° = 0.740824 and y = 8.5 * (cos 5° - 1) = -0.0323.
TEST(CardAlgorithm, IsTheSameEverywhere) {
  struct Case {
    int32_t count, card;
    Vec3 place;
    float turn;
  };
  Vec3 place, angles;
  for (auto& [count, card, expected, turn] :
       {Case{1, 0, {-3.7e-7f, 0, 0}, 0}, Case{3, 0, {-0.17801f, -0.00186443f, 0}, 1.2f},
        Case{3, 2, {0.178012f, -0.00186443f, -0.006f}, -1.2f},
        Case{10, 9, {0.740824f, -0.0323448f, -0.027f}, -5}}) {
    CardAlgorithm::GetTransformInfoByCardIndex(card, count, place, angles);
    EXPECT_LT(glm::distance(place, expected), 3e-6f) << count << toText(place);
    EXPECT_NEAR(angles.z, turn, 1e-4);
  }
  // Here the radius is 1 and the turn 15 degrees: x = sin 15° = 0.258819 and y = cos 15° - 1 =
  // -0.0340742. The depth is the index times the given distance, 3 * 0.01, and grows in the other
  // direction than above.
  CardAlgorithm::GetDiscardAllRotateInfo(3, 4, 0.01f, place, angles);
  EXPECT_LT(glm::distance(place, Vec3(0.258819f, -0.0340742f, 0.03f)), 1e-5f);
  EXPECT_NEAR(angles.z, -15, 1e-4);
}

TEST(BetCoin, OnlyTheLowestHasAShadowWhileItLiesInItsPlace) {
  TestClock clock;
  Transform& stack = SceneObject::create("Bets")->transform();
  std::vector<CCardTableBetCoin*> coins;
  for (int i = 0; i < 2; ++i) {
    auto* coin = SceneObject::create("Coin", &stack)->add<CCardTableBetCoin>();
    coin->ShadowGameObject = SceneObject::create("Shadow", &coin->transform());
    coins.push_back(coin);
  }
  // The shadow is switched by the coin's update, so a step has to pass before it can be read.
  auto shows = [&](int i) {
    clock.step(0.1);
    return coins[i]->ShadowGameObject->activeSelf();
  };
  // A coin counts as being in its place up to some distance from it: 0.2 is still near enough,
  // 0.25 further down is not.
  coins[0]->transform().setPosition({0.2f, 0, 0});
  EXPECT_TRUE(shows(0));
  // This coin lies exactly in its place, but it is the second child of the stack.
  EXPECT_FALSE(shows(1));
  coins[0]->transform().setPosition({0.25f, 0, 0});
  EXPECT_FALSE(shows(0));
}

TEST(SpecialFlag, HasAMaterialOfItsOwnWhenAsked) {
  auto* flag = SceneObject::create("Flag")->add<CCardSpecialFlag>();
  auto* renderer = flag->object().add<MeshRenderer>();
  const auto authored = make<Material>(), pattern = make<Material>();
  renderer->setMaterial(authored);
  // Without a template there is nothing to copy. The result is null and the renderer keeps the
  // material it has.
  EXPECT_FALSE(flag->MaterialIns());
  EXPECT_EQ(renderer->sharedMaterial(), authored);
  flag->MatTempl = pattern;
  // The first call with a template makes a copy and gives it to the renderer. Later calls return
  // that same copy, so changes made to it last and do not reach the template.
  Material* own = flag->MaterialIns();
  ASSERT_TRUE(own);
  EXPECT_NE(own, pattern);
  EXPECT_EQ(renderer->sharedMaterial(), own);
  EXPECT_EQ(flag->MaterialIns(), own);
  int moved = 0;
  flag->OnTransformParentChangedAction = [&] { ++moved; };
  flag->transform().setParent(&SceneObject::create("Other")->transform());
  EXPECT_EQ(moved, 1);
}

// Sets up a balloon with two places, a state graph and the private fields that a scene would fill
// in. The states and parameters go by name, so a name that differs from the one the balloon asks
// for would leave it in the wrong state.
struct BalloonTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  std::vector<Ref<SceneObject>> places;
  Ref<BalloonState> balloon;
  StateMachine* machine;

  BalloonTest() {
    for (float x : {-5.f, 5.f}) {
      places.emplace_back(SceneObject::create("Place"));
      places.back()->transform().setPosition({x, 1, 0});
    }
    // States that last a second, and those that the balloon asks for.
    auto graph = make<StateGraph>();
    GraphLayer layer;
    layer.name = "Base Layer";
    auto clip = make<Clip>();
    clip->setLength(1);
    for (std::string name : {"Rest", "Boom", "Born"}) layer.states.push_back({.name = name});
    for (std::string kind : {"StandIdle", "FlyLeft", "FlyRight"}) {
      for (int grade = 1; grade <= 5; ++grade) {
        layer.states.push_back({.name = kind + std::to_string(grade), .clip = clip});
      }
    }
    graph->layers = {layer};
    for (const char* name : {"bTargetIsLeft", "bNextPlayer", "bCrossPercent", "iPercent"}) {
      graph->parameters.push_back({.name = name, .kind = GraphParameter::Kind::Int});
    }
    SceneObject* object = SceneObject::create("Balloon");
    machine = object->add<StateMachine>();
    machine->setGraph(graph);
    balloon = object->add<BalloonState>();
    for (const char* field : {"m_RemainCount1", "m_RemainCount2"}) {
      SceneObject* label = SceneObject::create(field, &object->transform());
      setField(*balloon, field, label);
      // The character at 13 is the digit at the end of the field's name: m_RemainCount1 goes with
      // m_RemainCountTxt1.
      setField(*balloon, std::string("m_RemainCountTxt") + field[13], label->add<Label>());
    }
    setField(*balloon, "m_Balloon", SceneObject::create("Body", &object->transform()));
  }
  // Gives the text of both labels in order, with a dash for a hidden one: "3-" means that the
  // first shows 3 and the second is hidden.
  std::string labels() {
    std::string texts;
    for (const char* name : {"m_RemainCount1", "m_RemainCount2"}) {
      SceneObject& label = balloon->transform().find(name)->object();
      texts += label.activeSelf() ? label.get<Label>()->text() : "-";
    }
    return texts;
  }
  bool isIn(const char* state) {
    // The machine needs a step to enter the state that was asked for.
    clock.step(0.01);
    return machine->state().nameHash == nameHash(state);
  }
};

// The size comes in five grades, which fit five equal parts rounded up: 0.2 * 5 is 1, 0.45 * 5 =
// 2.25 becomes 3, and 1 gives 5. The target, counted from 1, decides between left and right, and a
// count is shown at rest but not in flight or at the burst.
TEST_F(BalloonTest, StartsTheStateOfItsSize) {
  struct Case {
    float percent;
    int32_t target, act;
    const char *state, *labels;
  };
  for (auto& [percent, target, act, state, labels] :
       {Case{0.2f, 1, BalloonState::eIdle, "StandIdle1", "3-"},
        Case{0.455f, 1, BalloonState::eIdle, "StandIdle3", "3-"},
        Case{1, 1, BalloonState::eIdle, "StandIdle5", "3-"},
        Case{0.45f, 1, BalloonState::eFly, "FlyLeft3", "--"},
        Case{0.45f, 2, BalloonState::eFly, "FlyRight3", "--"},
        Case{0.45f, 2, BalloonState::eBoom, "Boom", "--"}}) {
    balloon->Motor_ResetBalloon(places, target, percent, false, 3, act);
    EXPECT_TRUE(isIn(state)) << state;
    EXPECT_EQ(this->labels(), labels) << state;
  }
  // There are two places, so a target of 3 is refused; the message names the number of places and
  // then the target.
  balloon->Motor_ResetBalloon(places, 3, 1, false, 3, BalloonState::eIdle);
  log.expect("Motor_ResetBalloon error, 2,3");
}

TEST_F(BalloonTest, FliesAndBurstsOnce) {
  int flown = 0, burst = 0;
  balloon->Motor_RegistFlyEndCb([&] { ++flown; });  // dropped by the reset
  balloon->Motor_ResetBalloon(places, 2, 0.45f, true, 1, BalloonState::eFly);
  EXPECT_EQ(machine->getInt("bCrossPercent"), 1);
  clock.step(0.01);
  // Called by hand here, as the clips of this graph carry no events that would do it.
  balloon->Before_Fly();
  balloon->Motor_RegistFlyEndCb([&] {
    ++flown;
    // Ends the flight from within its own callback. That must not call the callback again, nor may
    // the further After_Fly below: flown stays at 1.
    balloon->After_Fly();
  });
  // Takes 1.2 s, a little longer than the clip of one second, so the balloon has to stop at the
  // second place and not fly past it.
  for (int i = 0; i < 12; ++i) clock.step(0.1);
  EXPECT_EQ(balloon->transform().position(), places[1]->transform().position());
  balloon->After_Fly();
  EXPECT_EQ(flown, 1);
  EXPECT_EQ(labels(), "-1");

  // The balloon was last reset to fly, so a stray call for the burst must not hide its body.
  balloon->On_Boom();
  EXPECT_TRUE(balloon->transform().find("Body")->object().activeSelf());
  balloon->Motor_ResetBalloon(places, 2, 0.5f, true, 0, BalloonState::eBoom);
  // The same flag was given as for the flight, where the parameter became 1, so the flag alone
  // does not decide it.
  EXPECT_EQ(machine->getInt("bCrossPercent"), 0);
  balloon->Motor_RegistBoomEndCb([&] { ++burst; });
  balloon->On_Boom();
  EXPECT_FALSE(balloon->transform().find("Body")->object().activeSelf());
  balloon->After_Boom();
  // The callback is used up by the first call.
  balloon->After_Boom();
  EXPECT_EQ(burst, 1);

  // The body was hidden by the burst; a reset has to bring it back, or the next balloon would be
  // invisible.
  balloon->Motor_ResetBalloon(places, 2, 0, true, 5, BalloonState::eBirth);
  EXPECT_TRUE(balloon->transform().find("Body")->object().activeSelf());
}

}  // namespace
}  // namespace kvrn
