/*
 * Checks the geometry of a hand of cards and of two cards that swap, then the wait for running
 * card actions. CardTable and the static CardTableUtil have to give identical places, so the fan
 * is computed through both and compared exactly. The wait asks a handler for the status of some
 * ids as the clock steps, and calls back when none is busy. It has to survive a handler that ends
 * the table in the middle of a question.
 */
#include "cards/card_table.h"

#include <gmock/gmock.h>

#include "cards/card_table_util.h"
#include "core/helpers/utilities.h"
#include "engine/scene/scene_object.h"
#include "engine/script/script_env.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

CardTable* newTable() { return SceneObject::create("Table")->add<CardTable>(); }

// Scripts and servers of other versions reckon with the same places.
TEST(CardFan, IsTheSameEverywhere) {
  struct Case {
    int32_t count, card;
    float x, z, turn;
  };
  CardTable* table = newTable();
  // The places fit a circle of radius 2. The first of 2 cards is 3 degrees off the middle: x = -2
  // sin 3 = -0.104672, z = 2 (cos 3 - 1) = -0.00274. The turns aren't mirrored: -3 for that card,
  // but -0.31 for the other.
  for (auto& [count, card, x, z, turn] :
       {Case{1, 0, -0.0000000874f, 0, 0}, Case{2, 0, -0.104672f, -0.00274098f, -3},
        Case{2, 1, 0.104672f, -0.00274098f, -0.311187f}, Case{3, 0, -0.209057f, -0.0109562f, -6},
        Case{3, 1, -0.0000000874f, 0, -3.31117f}, Case{3, 2, 0.209057f, -0.0109562f, 2.3436f},
        Case{7, 0, -0.517638f, -0.0681484f, -15}, Case{7, 3, -0.0000000874f, 0, -4.13026f},
        Case{7, 6, 0.517638f, -0.0681483f, 10.8015f}}) {
    SCOPED_TRACE(testing::Message() << card << " of " << count);
    const Vec3 place = table->getPosByCardIdx(card, count);
    const Vec3 angles = table->getLocalRotationByIdx(card, count);
    EXPECT_NEAR(place.x, x, 2e-6);
    EXPECT_NEAR(place.z, z, 2e-6);
    EXPECT_NEAR(angles.y, turn, 2e-4);
    Vec3 other;
    EXPECT_EQ(CardTableUtil::GetTransformInfoByCardIndex(card, count, other), place);
    EXPECT_EQ(other, angles);
  }
}

TEST(CardFan, WithoutASpreadNothingIsTurned) {
  CardTable* table = newTable();
  table->angleStep = 0;
  EXPECT_EQ(table->getLocalRotationByIdx(4, 5), Vec3(0));
  // Card 4 falls on the place of card 0, with no division by the missing spread showing in the
  // result.
  EXPECT_EQ(table->getLocalPositionByIdx(4, 5), table->getPosByCardIdx(0, 5));
}

TEST(CardFan, CardsMakeRoomForTheChosenOne) {
  Transform& hand = SceneObject::create("Hand")->transform();
  Transform& card = SceneObject::create("Card", &hand)->transform();
  card.setLocalPosition({7, 7, 7});
  const Vec3 place = CardTableUtil::GetSelectModePositionLeft(2, 3, 7, &card);
  Vec3 turn;
  const Vec3 rest = CardTableUtil::GetTransformInfoByCardIndex(3, 7, turn);
  EXPECT_LT(glm::distance(place, rest + Vec3(0.2f, 0.2f, 0)), 1e-6f);
  // The place is only computed; the card itself isn't moved.
  EXPECT_EQ(card.localPosition(), Vec3(7));
}

TEST(CardTable, CardsPassEachOtherOnAnArc) {
  CardTable* table = newTable();
  struct Case {
    const char* what;
    Vec2 first, second, middle, aside;  // of the first one's way
  };
  // In the first case the middle is (3, 1), and with 0.5 the cards pass at (3, 0.5) and (3, 1.5).
  // Where the middle is off the origin, the first card takes the side nearer to the origin. With
  // both cards at the origin there is no side to choose, and both points stay there.
  for (auto& [what, first, second, middle, aside] :
       {Case{"beside each other", {2, 1}, {4, 1}, {3, 1}, {0, -1}},
        Case{"one above the other", {2, 1}, {2, 3}, {2, 2}, {-1, 0}},
        Case{"opposite", {0, -3}, {0, 3}, {0, 0}, {-1, 0}},
        Case{"at one place", {3, 0}, {3, 0}, {3, 0}, {-1, 0}},
        Case{"both in the middle", {0, 0}, {0, 0}, {0, 0}, {0, 0}}}) {
    Transform& a = SceneObject::create("a")->transform();
    Transform& b = SceneObject::create("b")->transform();
    a.setLocalPosition(Vec3(first, 0));
    b.setLocalPosition(Vec3(second, 0));
    Vec2 src, target;
    table->GetSwap7MidPoint(&a, &b, 0.5f, src, target);
    EXPECT_LT(glm::distance(src, middle + 0.5f * aside), 1e-5f) << what << toText(src);
    EXPECT_LT(glm::distance(target, middle - 0.5f * aside), 1e-5f) << what << toText(target);
  }

  // Of equal height, in their own spaces.
  Transform& a = SceneObject::create("a")->transform();
  Transform& b = SceneObject::create("b")->transform();
  a.setLocalPosition({1, 2, 0});
  b.setLocalPosition({3, 2, 4});
  Vec3 ofFirst, ofSecond;
  // The results are offsets from each card: the middle (2, 2, 2) less (1, 2, 0) is (1, 0, 2), with
  // 0.5 added in y; the other card gets the opposite.
  table->GetSwap7MidPointTransform(&a, &b, 0.5f, ofFirst, ofSecond);
  EXPECT_EQ(ofFirst, Vec3(1, 0.5f, 2));
  EXPECT_EQ(ofSecond, Vec3(-1, -0.5f, -2));
}

struct CardActions : testing::Test {
  TestClock clock;
  CapturedLog log;
  Ref<CardTable> table = newTable();
  int ended = 0;
  std::function<bool(int32_t)> isBusy = [](int32_t) { return false; };

  CardActions() {
    table->notifyHandler = make<CCardTableHandler>();
    // Reads the member at the time of the question, so a test can change the answer while the wait
    // goes on.
    table->notifyHandler->OnGetStatus = [this](int32_t id) { return isBusy(id); };
  }
  void wait() {
    auto env = make<ScriptEnv>();
    table->StartContinueForLuaFunction(
        [this] { ++ended; }, ScriptTable(env->run("return {3, 7}", "test")[0].callable()), 2);
  }
};

TEST_F(CardActions, AreWaitedFor) {
  int rounds = 3;
  // Id 7 is busy for two questions and free at the third.
  isBusy = [&](int32_t id) { return id == 7 && --rounds > 0; };
  wait();
  clock.step(0.1);
  EXPECT_EQ(ended, 0);
  clock.step(0.1, 5);
  EXPECT_EQ(ended, 1);
}

TEST_F(CardActions, ThatNeverEndAreReportedOnce) {
  hotfix<& Utilities::IsEvtq> = [] { return false; };  // client events are logged, too
  isBusy = [](int32_t id) { return id == 3; };
  wait();
  clock.step(0.3, 60);
  log.expect("client_app_coroutine_func_max_time {\"status\":\"3:True,7:False,\"");
  // The expected line is out of the log by now, so a second report would turn up here.
  for (auto& line : log.take()) EXPECT_EQ(line.find("max_time"), line.npos) << line;
  EXPECT_EQ(ended, 0);
  // Being reported doesn't end the wait: it still calls back once the ids are free.
  isBusy = [](int32_t) { return false; };
  clock.step(1, 2);
  EXPECT_EQ(ended, 1);
}

// The question may end the table, or whoever answers it.
TEST_F(CardActions, MayEndTheWait) {
  // Destroying the object comes last, since no handler can be set on the table afterwards.
  for (auto end : std::vector<std::function<void()>>{[&] { table->Destroy(); },
                                                     [&] { table->notifyHandler = nullptr; },
                                                     [&] { destroyNow(&table->object()); }}) {
    if (!table) break;
    table->notifyHandler = make<CCardTableHandler>();
    table->notifyHandler->OnGetStatus = [&](int32_t) {
      end();
      return true;
    };
    wait();
    clock.step(0.1, 3);
    EXPECT_EQ(ended, 0);
  }
}

}  // namespace
}  // namespace kvrn
