/*
 * Follows a line from the logging call through masking and the handler to the listeners. Threaded
 * listeners hear it at once on the calling thread; those of the main thread hear lines from other
 * threads when deliverWaiting runs. guarded turns exceptions into lines of the same kind of
 * stream. Handler and listeners are shared by the whole program, which is why some tests take
 * theirs out again.
 */
#include "engine/base/log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "engine/base/log_event.h"
#include "support/captured_log.h"

using namespace engine;
using testing::ElementsAre;

namespace {

struct ScriptFailure : std::runtime_error, StackText {
  // The stack travels in the second base, apart from what(), and guarded copies it into the line.
  ScriptFailure() : runtime_error("no such card") { stack = "table.lua:7"; }
};

struct Thing {
  uint64_t id() const { return 42; }
};

TEST(Log, LinesCarryKindSourceAndStack) {
  std::vector<LogLine> heard;
  log::threadedLines().add([&](const LogLine& line) { heard.push_back(line); });
  Thing thing;
  // The text is not treated as a format, so braces survive.
  log::error("braces {0} stay", &thing);
  guarded(thing, [] { throw ScriptFailure(); });
  // A thrown int has no message, so its type name is all the line can say.
  guarded({}, [] { throw 7; });

  ASSERT_EQ(heard.size(), 3u);
  EXPECT_EQ(heard[0].kind, LogKind::Error);
  EXPECT_EQ(heard[0].text, "braces {0} stay");
  EXPECT_EQ(heard[0].source, 42u);
  EXPECT_EQ(heard[1].kind, LogKind::Exception);
  EXPECT_EQ(heard[1].text, "ScriptFailure: no such card");
  EXPECT_EQ(heard[1].stack, "table.lua:7");
  EXPECT_EQ(heard[1].source, 42u);
  EXPECT_EQ(heard[2].text, "int");
}

TEST(Log, ShowsNoSecretsOfAddresses) {
  // Values are masked by the name of their parameter, whatever its case, and logins before the
  // host up to the last @. An escaped address inside a value is unescaped for the check, twice if
  // need be (%253F, %3F, ?), and the whole value is masked if a secret turns up. Text outside
  // addresses, and paths such as /token=1, stay as they are.
  const std::pair<const char*, const char*> cases[] = {
      {"failed: https://a.com/b?page=2&Access_Token=x%20y&last=1, code 5",
       "failed: https://a.com/b?page=2&Access_Token=***&last=1, code 5"},
      {"https://a.com/#session=x https://b.com?signature=a=b&amp;pwd=",
       "https://a.com/#session=*** https://b.com?signature=***&amp;pwd=***"},
      {R"({"url":"http://a.com?next=http://b.com?token=x","token=":"kept"})",
       R"({"url":"http://a.com?next=http://b.com?token=***","token=":"kept"})"},
      {"https://a.com/login?ticket=x", "https://a.com/login?ticket=***"},
      {"http://ann:x&y@z@a.com/@b?pwd=c https://key@b.com a@c.com",
       "http://***@a.com/@b?pwd=*** https://***@b.com a@c.com"},
      {"https://a.com?a=1&next=https%3A%2F%2Fb.com%2F%3Fc%3D1%26token%3Dx&passwd=x",
       "https://a.com?a=1&next=***&passwd=***"},
      {"https://a.com?next=https%3A%2F%2Fb.com%3Fnext%3Dc.com%253Ftoken%253Dx&b=%3z",
       "https://a.com?next=***&b=%3z"},
      {"https://a.com?next=b.com%253Ftoken%253Dx&c=100%25", "https://a.com?next=***&c=100%25"},
      {"?token=no address ://", "?token=no address ://"},
      {"https://a.com/token=1?timestamp=2&token", "https://a.com/token=1?timestamp=2&token"},
  };
  CapturedLog log;
  for (auto& [text, shown] : cases) {
    engine::log::info(text);
    // Messages of exceptions take another way into the log and must be masked as well.
    guarded({}, [&] { throw std::runtime_error(text); });
    EXPECT_THAT(log.take(), ElementsAre("Log: " + std::string(shown),
                                        "Exception: runtime_error: " + std::string(shown)));
  }
}

// Pages and players can bring any address into the log.
TEST(Log, AddressesThatAreEscapedWithoutEndCostNoMoreThanOthers) {
  std::string address = "https://a.com?b=%3z%";
  // Unescaping turns the leading %25 into % and so removes a single "25" per round. Following this
  // value to its end would take 100,000 rounds over a very long text, so it is masked without
  // that.
  for (int i = 0; i < 100'000; ++i) address += "25";
  CapturedLog log;
  engine::log::info(address);
  EXPECT_THAT(log.take(), ElementsAre("Log: https://a.com?b=***"));
}

TEST(Log, WhatTheHandlerDropsIsNeitherPrintedNorHeard) {
  struct OnlyErrors : LogHandler {
    void line(const LogLine& line) override {
      // Not calling next is what drops a line: it reaches neither the output nor the listeners.
      if (line.kind == LogKind::Error) next->line(line);
    }
    LogHandler* next;
  } filter;
  EventLog heard;
  log::threadedLines().add([&](const LogLine& line) { heard.add("threaded " + line.text); });
  log::mainThreadLines().add([&](const LogLine& line) { heard.add("main " + line.text); });
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();

  // No line may be logged between installing the filter and setting next; one statement does both.
  filter.next = log::setHandler(&filter);
  log::info("dropped");
  log::error("kept");
  // Null brings back the standard handler. This has to happen before filter, a local object, goes
  // away.
  EXPECT_EQ(log::setHandler(nullptr), &filter);
  log::info("free again");

  EXPECT_EQ(testing::internal::GetCapturedStdout(), "free again\n");
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "Error: kept\n");
  EXPECT_THAT(heard.take(),
              ElementsAre("threaded kept", "main kept", "threaded free again", "main free again"));
}

TEST(Log, ListenerThatLogsOrFailsIsCalledOncePerLine) {
  for (auto* event : {&log::threadedLines(), &log::mainThreadLines()}) {
    EventLog heard;
    // A listener is not called again while it is still running. The warning about "a" therefore
    // goes to the failing one alone, and the exception it throws there finds both listeners busy
    // and is heard by neither.
    auto logging = event->add([&](const LogLine& line) {
      heard.add("logging: " + line.text);
      log::warning("about " + line.text);
    });
    auto failing = event->add([&](const LogLine& line) {
      heard.add("failing: " + line.text);
      throw std::runtime_error("on " + line.text);
    });
    log::info("a");
    // The failure is heard by the other one, whose warning nobody is left to hear.
    EXPECT_THAT(heard.take(), ElementsAre("logging: a", "failing: about a", "failing: a",
                                          "logging: runtime_error: on a"));
    event->remove(logging);
    event->remove(failing);
  }
}

TEST(Log, LinesOfOtherThreadsWaitForTheMainThread) {
  EventLog heard;
  auto note = [&](const char* where) {
    // where is copied because the parameter is gone once note returns, while heard outlives the
    // listeners' calls in this test.
    return [&heard, where](const LogLine& line) { heard.add(where + line.text); };
  };
  log::threadedLines().add(note("threaded "));
  log::mainThreadLines().add(note("main "));
  // The join makes sure that the worker's line comes first, and still the main listener hears
  // "here" before it.
  std::thread([] { log::info("worker"); }).join();
  log::info("here");
  EXPECT_THAT(heard.take(), ElementsAre("threaded worker", "threaded here", "main here"));
  log::deliverWaiting();
  // The second call finds nothing left, so the line is heard once.
  log::deliverWaiting();
  EXPECT_THAT(heard.take(), ElementsAre("main worker"));
}

TEST(Log, RemovedListenerNoLongerRunsAnywhere) {
  std::atomic<bool> inside = false, left = false;
  auto id = log::threadedLines().add([&](const LogLine&) {
    inside = true;
    // Keeps the listener busy long enough for remove to be called in the middle of it.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    left = true;
  });
  std::thread worker([] { log::info("slow"); });
  while (!inside) std::this_thread::yield();
  // remove has to wait for a call that is still running on another thread. If it returned early,
  // left would still be false, and the listener could go on using variables its owner has already
  // given up.
  log::threadedLines().remove(id);
  EXPECT_TRUE(left);
  worker.join();
}

}  // namespace
