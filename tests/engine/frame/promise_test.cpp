/*
 * Checks promises: settling, chaining, combining and reuse. Resolve and Reject run the handlers
 * inside the call itself, so no frames are needed and the texts can be compared right after it.
 * OnPromiseEvent only listens, while Then, Catch and Finally give a new promise that is settled by
 * the one before and by what their own handler returns or throws.
 */
#include "engine/frame/promise.h"

#include <gtest/gtest.h>

#include "support/captured_log.h"

namespace engine {
namespace {

using Texts = std::vector<std::string>;

// Notes what a promise brings.
void note(Texts& texts, const std::string& name, const Ref<Promise>& promise) {
  // The name is copied because the handlers may run long after this function; texts is held by
  // reference and has to outlive the promise.
  promise->OnPromiseEvent(
      [&texts, name](const Value& value) { texts.push_back(name + ": " + value.toText()); },
      [&texts, name](const Failure& reason) {
        texts.push_back(name + " failed: " + reason.message());
      });
}

TEST(Promise, HandlersRunInsideTheSettlingCallInOrder) {
  Texts texts;
  auto promise = make<PromiseOf<int>>();
  promise->OnPromiseEvent([&](int value) { texts.push_back("first " + std::to_string(value)); });
  promise->OnPromiseEvent([&] {
    texts.push_back("second");
    // The promise is already resolved at this point, so the new handler runs at once, before the
    // third.
    promise->OnPromiseEvent([&] { texts.push_back("attached by second"); });
  });
  promise->OnPromiseEvent([&] { texts.push_back("third"); });
  promise->Resolve(7);
  EXPECT_EQ(texts, Texts({"first 7", "second", "attached by second", "third"}));
  EXPECT_EQ(promise->state(), PromiseState::Resolved);
  // A promise is settled once. Later attempts throw and leave the value at 7.
  EXPECT_THROW(promise->Resolve(8), std::logic_error);
  EXPECT_THROW(promise->Reject(std::runtime_error("late")), std::logic_error);
  EXPECT_EQ(promise->value(), 7);
}

TEST(Promise, ChainsCarryValuesPromisesAndFailures) {
  Texts texts;
  auto start = make<PromiseOf<int>>();
  auto later = make<PromiseOf<std::string>>();
  auto doubled = start->Then([](int value) { return value * 2; });
  auto text = doubled->Then([&](int value) {
    texts.push_back("got " + std::to_string(value));
    // A handler may return a promise; text then stays pending until later is settled.
    return later;
  });
  auto thrown = text->Then([](const std::string& value) { throw std::runtime_error(value); });
  note(texts, "text", text);
  // A failure passes over the handler of Then and goes on to the promise it returned.
  note(texts, "skipped", thrown->Then([] { return 1; }));
  note(texts, "caught",
       thrown->Catch([](const Failure& reason) { return reason.message() + "!"; }));
  // The handler of Finally runs in spite of the failure, which is then passed on.
  note(texts, "finally", thrown->Finally([&] { texts.push_back("at last"); }));
  // Without a failure Catch passes the value through and its handler isn't called.
  note(texts, "nothing to catch", text->Catch([] { return "never"; }));

  start->Resolve(21);
  EXPECT_EQ(texts, Texts({"got 42"}));
  texts.clear();
  later->Resolve("bad");
  // thrown was attached to text first, so everything behind it is settled before the two handlers
  // of text that came later.
  EXPECT_EQ(texts, Texts({"skipped failed: bad", "caught: bad!", "at last", "finally failed: bad",
                          "text: bad", "nothing to catch: bad"}));
}

TEST(Promise, FailuresKeepTheirType) {
  struct Cancelled : std::runtime_error {
    using runtime_error::runtime_error;
  };
  struct Released final : Cancelled {
    using Cancelled::Cancelled;
  };
  bool cancelled = false;
  auto promise = Promise::rejected(Released("gone"));
  // The failure goes through a Then first and has to arrive as a Released, which as() also finds
  // by its base class. A copy of the message alone would lose that.
  promise->Then([] {})->Catch([&](const Failure& reason) {
    cancelled = reason.as<Cancelled>() && !reason.as<std::logic_error>();
  });
  EXPECT_TRUE(cancelled);
}

TEST(Promise, LogsWhatNobodyCaughtAndWhatHandlersThrow) {
  CapturedLog log;
  auto promise = make<Promise>();
  promise->OnPromiseEvent([] { throw std::runtime_error("in a handler"); });
  // Done() closes the chain, so a failure that nobody caught on the way is logged there.
  promise->Then([] { throw std::runtime_error("in a step"); })->Done();
  promise->Resolve();
  log.expect("in a handler");
  log.expect("in a step");
}

TEST(Promise, AllTakesValuesInOrderAndTheFirstRejection) {
  Texts texts;
  auto a = make<PromiseOf<std::string>>(), b = make<PromiseOf<std::string>>();
  auto c = make<Promise>();
  note(texts, "none", Promise::All({}));
  // Replaces the texts noted so far, which is why the last list begins with "a".
  Promise::All(std::vector({a, b}))->OnPromiseEvent([&](const Texts& values) { texts = values; });
  // Fails as soon as c does, though a is still pending.
  note(texts, "failing", Promise::All({a, c, b}));
  // Waits for all three and resolves even though c was rejected.
  note(texts, "settled", Promise::WaitAll({a, b, c}));
  note(texts, "nothing to wait for", Promise::WaitAll({}));
  // b is resolved before a, yet the values come out in the order of the list.
  b->Resolve("b");
  c->Reject(std::runtime_error("c"));
  EXPECT_EQ(texts, Texts({"none: []", "nothing to wait for: ", "failing failed: c"}));
  a->Resolve("a");
  EXPECT_EQ(texts, Texts({"a", "b", "settled: "}));
}

// A loader settles its promise and hands it to the next caller at once.
TEST(Promise, CanBeResetAndReusedByItsOwnHandlers) {
  Texts texts;
  auto promise = make<Promise>();
  try {
    promise->Reset();
    ADD_FAILURE() << "a pending promise was reset";
  } catch (const std::exception& error) {
    EXPECT_STREQ(error.what(), "Reset CurState == Pending");
  }

  const int id = promise->promiseId();
  promise->setName("old");
  promise->OnPromiseEvent([&](const Value& value) {
    texts.push_back("first " + value.toText());
    // The reset happens while the handlers are being run. "second" still has to get "one", and the
    // handler attached after the reset waits for "two".
    promise->Reset();
    note(texts, "reused", promise);
  });
  note(texts, "second", promise);
  promise->Resolve("one");
  EXPECT_EQ(texts, Texts({"first one", "second: one"}));
  EXPECT_EQ(promise->state(), PromiseState::Pending);
  EXPECT_EQ(promise->name(), "");
  // After a reset the promise counts as a new one, with an empty name and a higher id.
  EXPECT_GT(promise->promiseId(), id);
  promise->Resolve("two");
  EXPECT_EQ(texts, Texts({"first one", "second: one", "reused: two"}));
}

}  // namespace
}  // namespace engine
