#include "core/time/coroutine_mgr.h"

#include <gtest/gtest.h>

#include "core/event_manager.h"
#include "core/performance_mgr.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

TEST(Waitables, Combine) {
  auto a = make<CommonWait>(), b = make<CommonWait>(), c = make<CommonWait>();
  Ref<IWaitable> any = a * b + c;
  EXPECT_FALSE(any->IsReady());
  c->Ready = true;
  EXPECT_TRUE(any->IsReady());
  c->Ready = false;
  a->Ready = b->Ready = true;
  EXPECT_TRUE(any->IsReady());

  // The second is only asked when it matters.
  auto next = make<WaitForNextUpdate>();
  EXPECT_TRUE((a + next)->IsReady());
  EXPECT_FALSE((c * next)->IsReady());
  EXPECT_FALSE(next->IsReady());
  EXPECT_TRUE(next->IsReady());
  next->Reset();
  EXPECT_FALSE(next->IsReady());
}

struct RoutinesTest : testing::Test {
  ~RoutinesTest() override { budget.Update(0); }
  void spendBudget() {
    for (int i = 0; i < 10; ++i) budget.Consume(EPerformanceConsume::BIG);
  }

  TestClock clock;
  CapturedLog log;
  CCoroutineMgr& routines = CCoroutineMgr::Inst();
  CPerformanceMgr& budget = CPerformanceMgr::Inst();
  std::string steps;
};

Enumerator threeSteps(std::string& steps, Ref<IWaitable> wait) {
  steps += 'a';
  co_yield nullptr;
  steps += 'b';
  co_yield wait;
  steps += 'c';
}

TEST_F(RoutinesTest, RunAsFarAsTheirWaitsAllow) {
  auto ready = make<CommonWait>();
  ready->Ready = true;
  EXPECT_TRUE(routines.StartCoroutine(threeSteps(steps, ready))->IsReady());
  EXPECT_EQ(std::exchange(steps, ""), "abc");

  auto wait = make<CommonWait>();
  auto routine = routines.StartCoroutine(threeSteps(steps, wait));
  auto outer = routines.StartCoroutine(threeSteps(steps, routine));
  routines.Update();
  EXPECT_EQ(steps, "abab");
  wait->Ready = true;
  routines.Update();
  EXPECT_EQ(steps, "ababcc");
  EXPECT_TRUE(outer->IsReady());
}

TEST_F(RoutinesTest, StopWhenTheBudgetIsSpent) {
  spendBudget();
  auto routine = routines.StartCoroutine(threeSteps(steps, nullptr));
  routines.Update();
  EXPECT_EQ(steps, "");
  budget.Update(0);
  auto greedy = [](RoutinesTest& test) -> Enumerator {
    test.spendBudget();
    co_yield nullptr;
    test.steps += '!';
  };
  auto second = routines.StartCoroutine(greedy(*this));
  EXPECT_EQ(steps, "");
  budget.Update(0);
  routines.Update();
  EXPECT_EQ(steps, "abc!");
}

TEST_F(RoutinesTest, CanBeCancelled) {
  auto routine = routines.StartCoroutine(threeSteps(steps, make<CommonWait>()));
  auto waiting = routines.StartCoroutine(threeSteps(steps, routine));
  routines.CancelCoroutine(routine);
  routines.CancelCoroutine(routine);
  routines.CancelCoroutine(nullptr);
  EXPECT_TRUE(routine->Cancelled);
  routines.Update();
  EXPECT_EQ(steps, "ababc");
  routines.CancelCoroutine(waiting);
  EXPECT_FALSE(waiting->Cancelled);
}

TEST_F(RoutinesTest, AFailureEndsThem) {
  auto failing = [](Ref<IWaitable> wait) -> Enumerator {
    co_yield wait;
    throw std::runtime_error("broken");
  };
  EXPECT_TRUE(routines.StartCoroutine(failing(nullptr))->IsReady());
  log.expect("broken");
  auto wait = make<CommonWait>();
  auto routine = routines.StartCoroutine(failing(wait));
  wait->Ready = true;
  routines.Update();
  log.expect("broken");
  EXPECT_FALSE(routine->IsReady());
  routines.Update();
  EXPECT_TRUE(routine->IsReady());
}

TEST_F(RoutinesTest, TheBudgetIsOffWhileASceneLoads) {
  for (int i = 0; i < 9; ++i) budget.Consume(EPerformanceConsume::BIG);
  EXPECT_FALSE(budget.IsBusy());
  budget.Consume(EPerformanceConsume::BIG);
  EXPECT_TRUE(budget.IsBusy());
  EventManager::Broadcast(EnumEventType::StartLoadScene, "Hall");
  EXPECT_FALSE(budget.IsBusy());
  EventManager::Broadcast(EnumEventType::LoadingSceneFinished);
  EXPECT_TRUE(budget.IsBusy());
}

TEST_F(RoutinesTest, TheFrameRateHasLevelsThatDontFlicker) {
  using enum EnumFPSLevel;
  int changes = 0;
  Callback<void()> listener = [&] { ++changes; };
  EventManager::AddListener(EnumEventType::FPSLevelChanged, listener);
  // The long wait before the first frame says nothing about the frame rate.
  clock.step(5);
  budget.Update(0);
  EXPECT_EQ(budget.FPSLevel, NORMAL);

  struct {
    float fps;
    EnumFPSLevel level;
  } cases[] = {{18.5f, NORMAL},   {17.5f, LOW}, {20, LOW},        {22.5f, NORMAL}, {8.5f, VERY_LOW},
               {10.5f, VERY_LOW}, {12, LOW},    {8.5f, VERY_LOW}, {23, NORMAL}};
  for (auto [fps, level] : cases) {
    for (float time = 0; time < 0.5f;) {
      clock.step(1 / fps);
      time += 1 / fps;
      budget.Update(0);
    }
    EXPECT_EQ(budget.FPSLevel, level) << fps;
  }
  EXPECT_EQ(changes, 6);
  EventManager::RemoveListener(EnumEventType::FPSLevelChanged, listener);
}

}  // namespace
}  // namespace kvrn
