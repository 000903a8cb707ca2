/*
 * Checks the thread helpers: which thread counts as the main one, what becomes of exceptions that
 * leave a thread, and how events, the worker pool and the timer start and end. Inner blocks
 * destroy the pool or timer first, so the checks after them see a finished state. Events rather
 * than delays mark the moments that the tests wait for.
 */
#include "engine/base/threads.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/log_event.h"
#include "engine/base/main_thread.h"
#include "support/captured_log.h"

using namespace engine;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

TEST(Threads, MainThread) {
  EXPECT_TRUE(onMainThread());
  // The temporary Thread has to end with its statement, since the last check depends on what the
  // second one did.
  Thread([] { EXPECT_FALSE(onMainThread()); });
  Thread([] {
    becomeMainThread();
    EXPECT_TRUE(onMainThread());
  });
  EXPECT_FALSE(onMainThread());
}

TEST(Threads, EscapedExceptionIsLoggedAndReported) {
  CapturedLog log;
  EventLog reported;
  log::escapedExceptions().add([&](const std::exception& error) { reported.add(error.what()); });
  Thread thread([] { throw std::runtime_error("lost"); });
  thread.join();
  // Joining again does no harm.
  thread.join();
  EXPECT_THAT(log.take(), ElementsAre("Exception: runtime_error: lost"));
  EXPECT_THAT(reported.take(), ElementsAre("lost"));
}

TEST(Threads, EventStaysSetUntilReset) {
  ManualResetEvent event;
  EXPECT_FALSE(event.wait(1ms));
  Thread setter([&] { event.set(); });
  EXPECT_TRUE(event.wait(60s));
  event.wait();
  event.reset();
  EXPECT_FALSE(event.wait(0ms));
}

TEST(WorkerPool, FailuresAreLoggedAndCompletionsPosted) {
  CapturedLog log;
  std::vector<std::function<void()>> posted;
  EventLog done;
  {
    // A single worker takes the jobs in order, which makes the order of the log and of the answers
    // certain. The completions are only collected here and run by the test itself further down.
    WorkerPool pool(1, [&](auto action) { posted.push_back(std::move(action)); });
    ManualResetEvent finished;
    auto note = [&](bool answer) { done.add(answer ? "yes" : "no"); };
    pool.run([] { throw std::runtime_error("first"); });
    pool.runThen([] { return !onMainThread(); }, note);
    // A job that throws is still completed, with false as its answer.
    pool.runThen([]() -> bool { throw std::runtime_error("third"); }, note);
    pool.run([&] { finished.set(); });
    finished.wait();
  }
  EXPECT_THAT(log.take(),
              ElementsAre("Exception: runtime_error: first", "Exception: runtime_error: third"));
  EXPECT_TRUE(done.take().empty());
  for (auto& action : posted) action();
  EXPECT_THAT(done.take(), ElementsAre("yes", "no"));
}

TEST(WorkerPool, ShutDownDropsWhatHasNotBegun) {
  ManualResetEvent begun;
  std::atomic<int> ended = 0;
  auto held = std::make_shared<int>();
  {
    WorkerPool pool(1);
    for (int i = 0; i < 1000; ++i) {
      pool.run([&, held] {
        begun.set();
        // All the jobs would take 20 seconds, so most are still waiting when the pool ends.
        std::this_thread::sleep_for(20ms);
        ++ended;
      });
    }
    begun.wait();
  }
  EXPECT_GE(ended, 1);
  EXPECT_LT(ended, 1000);
  // Dropped jobs must be destroyed as well, or their copies of the pointer would still count.
  EXPECT_EQ(held.use_count(), 1);
}

TEST(PeriodicTimer, RunsUntilItsEnd) {
  CapturedLog log;
  std::atomic<int> calls = 0;
  ManualResetEvent third;
  {
    PeriodicTimer timer(1ms, 1ms, [&] {
      if (++calls == 3) third.set();
      // The third call is reached only if an exception doesn't stop the timer.
      if (calls == 1) throw std::runtime_error("once");
    });
    third.wait();
  }
  int after = calls;
  std::this_thread::sleep_for(5ms);
  EXPECT_EQ(calls, after);
  log.expect("once");
  auto start = std::chrono::steady_clock::now();
  PeriodicTimer(1h, 1h, [] {});
  EXPECT_LT(std::chrono::steady_clock::now() - start, 60s) << "its end wakes the wait";
}

}  // namespace
