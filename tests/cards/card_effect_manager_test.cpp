/*
 * Exercises tweens and sequences that move, turn, scale and bend cards, driven by a clock that the
 * tests step by hand. Callbacks and the manager's own log lines land in one list, heard, so a test
 * can check which came first. Starting a tween or a sequence returns a number, which later calls
 * take to speed it up, insert it or play it. Tweens can also be ended by the transform they move,
 * and sequences all at once.
 */
#include "cards/card_effect_manager.h"

#include <gmock/gmock.h>

#include "cards/card_render_object.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "engine/script/script_env.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using M = CardEffectManager;

struct CardMotion : testing::Test {
  TestClock clock;
  CapturedLog log;
  std::vector<std::string> heard;
  Ref<SceneObject> card = SceneObject::create("Card");

  CardMotion() {
    // The manager's log lines go to the same list as the callbacks, so heard keeps their common
    // order; tests that want the callbacks alone filter or cut it.
    hotfix<& M::outputlog> = [this](const std::string& line) { heard.push_back(line); };
  }
  M::Function hear(const char* what) {
    return [=, this] { heard.push_back(what); };
  }
  Vec3 place() const { return card->transform().localPosition(); }
};

TEST_F(CardMotion, TweensHaveNumbersUntilTheyEnd) {
  const int first = M::Motor_TweenKitLocalMoveY2(card, 4, 1, hear("there"), true);
  // The failed call gives -1 and uses up no number, so the sequence below gets first + 1.
  EXPECT_EQ(M::Motor_TweenKitLocalMoveY2(nullptr, 4, 1, {}, true), -1);
  log.expect("Motor_TweenKitLocalMoveY: Can't find GameObject");
  EXPECT_EQ(M::Motor_CreateSequence2({}), first + 1);
  // At double speed the 0.75 s stepped below count as 1.5 s, enough to end a tween of 1 s that
  // would otherwise still be under way.
  M::Motor_UpdateTweenTimeScale(first, 2);
  clock.step(0.25);
  M::Motor_ClearTweenOnComplate(first + 1);  // a sequence isn't found there
  clock.step(0.5);
  EXPECT_EQ(place().y, 4);
  EXPECT_THAT(heard, ElementsAre("there", "kill tween:" + std::to_string(first)));
}

// The scripts go on with the round when a card has arrived.
TEST_F(CardMotion, EachEndsAtItsPlaceAndTellsIt) {
  Ref<SceneObject> hand = SceneObject::create("Hand");
  hand->transform().setPosition({1, 0, 0});
  Ref<ScriptEnv> env = make<ScriptEnv>();
  // The path has to end at its last point, which is the place that the other moves aim at.
  const ScriptTable path(
      env->run("return {Vector3(5, 5, 0), Vector3(1, 2, 3)}", "test")[0].callable());
  const M::Function start = hear("start"), end = hear("end");
  const Vec3 place(1, 2, 3), turn(0, 90, 0);
  struct Case {
    const char* name;
    std::function<int()> begin;
    std::function<Vec3()> value;
    Vec3 expected;
    bool tellsItsStart;
  };
  auto euler = [this] { return card->transform().localEuler(); };
  auto at = [this] { return this->place(); };
  const Case cases[] = {
      {"world move",
       [&] { return M::Motor_TweenKitWorldMove(card, place, 1, end, 1, true, start); }, at, place,
       true},
      {"path", [&] { return M::Motor_TweenKitLocalMovePath(card, path, 1, end, true, start); }, at,
       place, true},
      {"beside",
       [&] {
         // The hand's (1, 0, 0) plus (0, 2, 3) gives (1, 2, 3).
         return M::Motor_TweenKitLocalMove_TraceTarget(card, hand, {0, 2, 3}, 1, end, 1, true,
                                                       start);
       },
       at, place, true},
      {"turn", [&] { return M::Motor_TweenKitLocalRotate2(card, turn, 1, end, true, start); },
       euler, turn, true},
      {"turn beside",
       [&] { return M::Motor_TweenKitLocalRotation_TraceTarget(card, hand, turn, 1, end, true); },
       euler, turn, false},
      {"wheel",
       [&] { return M::Motor_TweenKitWheelRotate2(card, turn, 1, end, {}, 1, 1, 0, true); }, euler,
       turn, false},
      {"scale", [&] { return M::Motor_TweenKitScale2(card, place, 1, end, true); },
       [this] { return card->transform().localScale(); }, place, false},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.name);
    // A new card starts without the pose of the case before; the lambdas read the member card when
    // they are called, so they find the new one.
    card = SceneObject::create("Card");
    EXPECT_GT(c.begin(), 0);
    for (int i = 0; i < 12; ++i) clock.step(0.1);
    EXPECT_LT(glm::distance(c.value(), c.expected), 1e-3f);
    // Drops the manager's log lines; the exchange below then empties the list for the next case.
    std::erase_if(heard, [](auto& line) { return line != "start" && line != "end"; });
    EXPECT_EQ(std::exchange(heard, {}), c.tellsItsStart ? (std::vector<std::string>{"start", "end"})
                                                        : std::vector<std::string>{"end"});
  }
}

TEST_F(CardMotion, SequencesPlayWhatWaitedForThem) {
  const int move =
      M::Motor_TweenKitLocalMove2(card, {2, 0, 0}, 1, hear("moved"), 1, false, hear("moves"));
  const int sequence = M::Motor_CreateSequence2(hear("done"));
  // Inserted at 0.5 s, the move lasts until 1.5 s, so the callback at 1 s comes between its start
  // and its end.
  M::Motor_Insert2Sequence(sequence, 0.5f, move);
  M::Motor_InsertCallBack2Sequence(sequence, 1, hear("half"));
  clock.step(3);
  EXPECT_EQ(place().x, 0);
  M::Motor_PlaySequence(sequence);
  clock.step(0.1);
  M::Motor_PauseAllCardAction();
  clock.step(5);
  M::Motor_PlayAllCardAction();
  for (int i = 0; i < 20; ++i) clock.step(0.1);
  EXPECT_EQ(place().x, 2);
  // Cuts off the log lines that follow; a list that is too short is filled with empty strings and
  // fails the match.
  heard.resize(4);
  EXPECT_THAT(heard, ElementsAre("moves", "half", "moved", "done"));
}

TEST_F(CardMotion, RestsWhileAllArePaused) {
  M::Motor_TweenKitLocalMove2(card, {2, 0, 0}, 1, {}, 1, true, {});
  clock.step(0.5);
  M::Motor_PauseAllCardAction();
  // Had these 5 s counted, the card would be at 2 already.
  clock.step(5);
  EXPECT_EQ(place().x, 1);
  M::Motor_PlayAllCardAction();
  clock.step(0.5);
  EXPECT_EQ(place().x, 2);
}

TEST_F(CardMotion, EndsByTargetOrAltogether) {
  auto shape = make<Mesh>();
  shape->blendShapes.resize(2);
  auto* mesh = SceneObject::create("card_001", &card->transform())->add<SkinnedMeshRenderer>();
  mesh->setSharedMesh(shape);
  M::Motor_TweenKitLocalMove2(card, {2, 0, 0}, 1, {}, 0, true, {});
  M::Motor_TweenKitLocalBlendSharp(card, 0, 30, 80, 1, {}, 0, 1, false);
  EXPECT_EQ(mesh->blendShapeWeight(0), 30);
  M::Motor_TweenKitGlobalBlendSharp(card, 50, 10, 1, {}, 0, 1, true);
  // Ends the move, whose target is the card's transform, and leaves the bend of the mesh going.
  M::Motor_TweenKitKill(&card->transform());
  for (int i = 0; i < 12; ++i) clock.step(0.1);
  EXPECT_EQ(place().x, 0);
  EXPECT_EQ(mesh->blendShapeWeight(0), 50);
  EXPECT_EQ(mesh->blendShapeWeight(1), 10);

  heard.clear();
  for (int i = 0; i < 3; ++i) M::Motor_CreateSequence2(hear("done"));
  M::Motor_TweenKitKillSeq();
  // Three entries, all of them log lines: killed sequences don't call their end callback.
  EXPECT_EQ(heard.size(), 3u);
  EXPECT_THAT(heard, testing::Each(testing::StartsWith("kill seq:")));
}

// The next card may come from the pool in the same frame.
TEST_F(CardMotion, BendsNoOtherCardThanItsOwn) {
  auto shape = make<Mesh>();
  shape->blendShapes.resize(2);
  Ref<SceneObject> source = SceneObject::createTemplate("Card");
  auto* mesh = SceneObject::create("card_001", &source->transform())->add<SkinnedMeshRenderer>();
  mesh->setSharedMesh(shape);
  setField(*source->add<CCardRenderObject>(), "cardMesh", mesh);
  CRenderObject::CCardROResourceNew = source;
  auto deal = [] { return CRenderObject::CreateRenderObject(EnumROType::eCard, nullptr, "", 1); };
  const Ref<CRenderObject> first = deal();
  M::Motor_TweenKitGlobalBlendSharp(first, 0, 70, 0.2f, {}, 0, 1, true);
  // Half of the 0.2 s is gone when the card returns to the pool; a tween left alive would go on
  // bending shape 1 towards 70.
  clock.step(0.1);
  first->Destroy();
  const Ref<CCardRenderObject> next = cast<CCardRenderObject>(deal());
  // Unless the pool gives the same object back, the check below proves nothing.
  ASSERT_EQ(next, first);
  next->ReSetBend();
  clock.step(0.1, 3);
  EXPECT_EQ(next->GetBlendSharp(1), 0);
}

TEST_F(CardMotion, FindsPlacesBesideOtherObjects) {
  Transform& hand = SceneObject::create("Hand")->transform();
  hand.setPosition({10, 0, 0});
  hand.setLocalEuler({0, 90, 0});
  card->transform().setParent(&hand, false);
  Ref<SceneObject> other = SceneObject::create("Other");
  other->transform().setPosition({10, 5, 0});

  M::FixCardMoveRotateY = false;
  // The world point (11, 5, 0) is (1, 5, 0) away from the hand, and undoing the hand's 90 degrees
  // makes that (0, 5, 1).
  EXPECT_LT(glm::distance(M::_GetLocalPositionByTarget(card, other, {1, 0, 0}), Vec3(0, 5, 1)),
            1e-5f);
  EXPECT_NEAR(M::_GetLocalRotationByTarget(card, other, Vec3(0)).y, 270, 1e-3);
  M::FixCardMoveRotateY = true;  // (1, 0, 0) is turned back with the hand first
  // Turned back first, the offset is (0, 0, 1); the world point (10, 5, 1) then comes out as (-1,
  // 5, 0) in the hand.
  EXPECT_LT(glm::distance(M::_GetLocalPositionByTarget(card, other, {1, 0, 0}), Vec3(-1, 5, 0)),
            1e-5f);
  EXPECT_THROW(M::_GetLocalPositionByTarget(card, nullptr, {}), MissingObject);
}

}  // namespace
}  // namespace kvrn
