#include "core/time/tick_mgr.h"

#include <gtest/gtest.h>

#include "app/game_main.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

using Times = std::vector<uint64_t>;

struct TickMgrTest : testing::Test {
  // Notes the time since the test began.
  CTickMgr::Action notes() {
    return [this] { times.push_back(CTickMgr::Now() - start); };
  }
  void pass(uint32_t milliseconds) { CTickMgr::OnTick(milliseconds); }

  TestClock clock;
  CapturedLog log;
  uint64_t start = CTickMgr::Now();
  Times times;
};

TEST_F(TickMgrTest, TimersFireOnTheirMillisecond) {
  for (uint32_t interval : {0, 33, 4095, 4096, 4097, 131071, 131072, 4194304}) {
    CTickMgr::Register(notes(), interval, ETickType::Once);
  }
  for (int i = 0; i < 42000; ++i) pass(100);
  EXPECT_EQ(times, (Times{0, 33, 4095, 4096, 4097, 131071, 131072, 4194304}));
}

TEST_F(TickMgrTest, ALoopFiresSeveralTimesInALongFrame) {
  auto cancel = CTickMgr::Register(notes(), 33, ETickType::Loop);
  pass(100);
  EXPECT_EQ(times, (Times{33, 66, 99}));
  cancel();
  cancel();
  pass(100);
  EXPECT_EQ(times.size(), 3u);
}

TEST_F(TickMgrTest, WhatIsDueAtOnceFiresInTheNextStep) {
  auto cancel = CTickMgr::Register(notes(), 0, ETickType::Loop);
  CTickMgr::Register(
      [this] {
        times.push_back(100);
        CTickMgr::Register(notes(), 0, ETickType::Once);
      },
      1, ETickType::Once);
  pass(4);
  EXPECT_EQ(times, (Times{0, 100, 1, 2, 2, 3}));
  cancel();
}

TEST_F(TickMgrTest, ACallbackMayLetTimePass) {
  auto end = CTickMgr::Register(
      [this] {
        notes()();
        CTickMgr::OnTick(100);
      },
      10, ETickType::Loop);
  for (uint32_t due : {60, 110, 111}) CTickMgr::Register(notes(), due, ETickType::Once);
  pass(12);
  EXPECT_EQ(times, (Times{10, 60, 110, 111, 111}));
  EXPECT_EQ(CTickMgr::Now() - start, 212u);
  end();
}

TEST_F(TickMgrTest, NoMoreThanAnHourPassesAtOnce) {
  CTickMgr::OnTick(INT32_MAX);
  EXPECT_EQ(CTickMgr::Now() - start, 3'600'000u);
  log.expect("Error: CTickMgr.OnTick: 2147483647 ms is more than an hour");
}

TEST_F(TickMgrTest, ACancelledTimerIsSkippedEvenInItsOwnStep) {
  CTickMgr::Action second;
  CTickMgr::Register([&] { second(); }, 5, ETickType::Once);
  second = CTickMgr::Register(notes(), 5, ETickType::Once);
  CTickMgr::Register([] { throw std::runtime_error("broken"); }, 5, ETickType::Once);
  CTickMgr::Register(notes(), 5, ETickType::Once);
  pass(10);
  EXPECT_EQ(times, (Times{5}));
  log.expect("broken");
}

TEST_F(TickMgrTest, FrameTicksRunBeforeTheWheelAndGetTheLength) {
  std::vector<uint32_t> lengths;
  auto note = [&](uint32_t length) { lengths.push_back(length); };
  auto cancel = CTickMgr::RegisterUpdate(note, ETickType::Loop);
  CTickMgr::RegisterUpdate(
      [&](uint32_t) { CTickMgr::RegisterUpdate([&](uint32_t) { note(7); }, ETickType::Once); },
      ETickType::Once);
  pass(10);
  CTickMgr::OnTick(0);
  CTickMgr::OnTick(3);
  EXPECT_EQ(lengths, (std::vector<uint32_t>{10, 0, 7, 3}));
  cancel();
}

TEST_F(TickMgrTest, WhatHasEndedLetsItsFunctionGo) {
  auto held = std::make_shared<int>();
  auto holding = [&]() -> CTickMgr::Action { return [held] {}; };
  CTickMgr::Register(holding(), 1, ETickType::Once);
  CTickMgr::Register(holding(), 1'000'000, ETickType::Loop)();
  CTickMgr::RegisterUpdate([held](uint32_t) {}, ETickType::Loop)();
  CTickMgr::RegisterUpdateTick_lua(holding(), ETickType::Once);  // its handle stays
  EXPECT_EQ(held.use_count(), 3);
  pass(5);
  EXPECT_EQ(held.use_count(), 1);
}

TEST_F(TickMgrTest, ScriptsHoldHandles) {
  int calls = 0;
  CTickMgr::Action count = [&] { ++calls; };
  int timer = CTickMgr::RegisterTick_lua(count, 10);
  int frame = CTickMgr::RegisterUpdateTick_lua(count, ETickType::Once);
  EXPECT_EQ(frame, timer + 1);
  EXPECT_EQ(CTickMgr::luatickobjs.size(), 2u);
  pass(25);
  pass(1);
  EXPECT_EQ(calls, 3);

  EXPECT_THROW(CTickMgr::UnRegisterTick_lua(frame), WrongValue);
  EXPECT_THROW(CTickMgr::UnRegisterUpdateTick_lua(timer), WrongValue);
  EXPECT_EQ(CTickMgr::UnRegisterTick_lua(timer), 1);
  EXPECT_EQ(CTickMgr::UnRegisterTick_lua(timer), 0);
  EXPECT_EQ(CTickMgr::UnRegisterUpdateTick_lua(frame), 1);
  EXPECT_EQ(CTickMgr::UnRegisterTick_lua(0), 0);
  EXPECT_EQ(CTickMgr::UnRegisterUpdateTick_lua(0), 0);
  log.expect("Error: WARNING: trying to Unregister a nil tick handle");
  pass(25);
  EXPECT_EQ(calls, 3);
}

TEST_F(TickMgrTest, AScriptTimerWithoutAFunctionIsReportedOnce) {
  int timer = CTickMgr::RegisterTick_lua({}, 5);
  CTickMgr::RegisterUpdateTick_lua({}, ETickType::Loop);
  for (int i = 0; i < 100; ++i) pass(100);
  EXPECT_EQ(log.take().size(), 2u);
  EXPECT_EQ(CTickMgr::UnRegisterTick_lua(timer), 1);
}

TEST_F(TickMgrTest, ScriptsWaitForFrames) {
  SceneObject::create()->add<GameMain>();
  std::string calls;
  auto note = [&](char name) { return [&calls, name] { calls += name; }; };
  EXPECT_EQ(CTickMgr::RegisterExcuteDelayFrame(note('a'), 0), 2);
  EXPECT_EQ(calls, "a");
  EXPECT_EQ(CTickMgr::UnRegisterExcuteDelayFrame(2), 0);
  CTickMgr::RegisterExcuteOnFrame(note('b'), 0);

  CTickMgr::RegisterExcuteOnFrame(note('c'), 3);
  CTickMgr::RegisterExcuteDelayFrame(note('d'), 2);
  CTickMgr::RegisterExcuteOnEndOfFrame(note('e'));
  int cancelled = CTickMgr::RegisterExcuteOnFrame(note('f'), 9);
  EXPECT_EQ(CTickMgr::luacoroutineobjs.size(), 4u);
  for (const char* expected : {"acfe", "acfecd", "acfecdc", "acfecdc"}) {
    clock.step(0.1);
    EXPECT_EQ(calls, expected);
    CTickMgr::UnRegisterExcuteDelayFrame(cancelled);
  }
  EXPECT_TRUE(CTickMgr::luacoroutineobjs.empty());
}

TEST_F(TickMgrTest, ProcessTimeIsReadLive) {
  CTickMgr::Init(33);
  double before = CTickMgr::GetProcessTime();
  clock.pass(1.5);
  EXPECT_EQ(CTickMgr::GetProcessTime() - before, 1500);
}

}  // namespace
}  // namespace kvrn
