/*
 * Checks two ways of passing events on: EventManager, which goes by an event number, and Events,
 * which goes by the class of the event. Both call listeners in place and keep a listener once,
 * however often it is added. They differ when a listener throws: EventManager logs it and goes on,
 * while Events lets the exception through to the one who raised the event. Their lists are static
 * or belong to a single instance, so they outlast a test unless they are cleared.
 */
#include "core/event_manager.h"

#include <gtest/gtest.h>

#include "core/events.h"
#include "support/captured_log.h"

namespace kvrn {
namespace {

using Type = EnumEventType;
using Texts = std::vector<std::string>;

// Wrapped, it would be unequal to its copies: added twice, never removed.
static_assert(
    !std::is_convertible_v<Callback<void(const std::string&)>, Callback<void(std::string)>>);

struct EventManagerTest : testing::Test {
  // Each call makes a listener of its own, even for the same name. To remove one, a test has to
  // keep it and pass a copy.
  Callback<void()> hears(const std::string& name) {
    return [this, name] { heard.push_back(name); };
  }
  Texts broadcast() {
    EventManager::Broadcast(Type::Disconnect);
    // Hands over what was heard and leaves the list empty, so that each broadcast is checked by
    // itself.
    return std::exchange(heard, {});
  }
  // The listeners refer to this fixture, and the manager would keep them beyond its end.
  ~EventManagerTest() override { EventManager::RemoveAllListener(Type::Disconnect); }

  CapturedLog log;
  Texts heard;
};

TEST_F(EventManagerTest, ListenersHearInOrderAndOnce) {
  auto a = hears("a"), b = hears("b");
  // The second a is dropped, and the first keeps its place before b.
  for (auto& listener : {a, b, a}) EventManager::AddListener(Type::Disconnect, listener);
  EXPECT_EQ(broadcast(), (Texts{"a", "b"}));
  EventManager::RemoveListener(Type::Disconnect, a);
  EXPECT_EQ(broadcast(), (Texts{"b"}));
}

TEST_F(EventManagerTest, ChangesDuringABroadcastWaitForItsEnd) {
  auto late = hears("late"), removed = hears("removed");
  Callback<void()> once;
  once = [&] {
    heard.push_back("once");
    // The listener removes itself while it runs. Its captures have to stay alive until it returns.
    EventManager::RemoveListener(Type::Disconnect, once);
    EventManager::RemoveListener(Type::Disconnect, removed);
    EventManager::AddListener(Type::Disconnect, late);
    EventManager::AddListener(Type::Disconnect, late);
  };
  EventManager::AddListener(Type::Disconnect, once);
  EventManager::AddListener(Type::Disconnect, removed);
  // The one removed meanwhile is still heard and the one added is not: a broadcast goes through
  // the listeners it began with. The two additions of late count as one.
  EXPECT_EQ(broadcast(), (Texts{"once", "removed"}));
  EXPECT_EQ(broadcast(), (Texts{"late"}));
}

TEST_F(EventManagerTest, RemovingAllDuringABroadcastAlsoDropsNewListeners) {
  EventManager::AddListener(Type::Disconnect, [&] {
    EventManager::RemoveAllListener(Type::Disconnect);
    // Added after the removal, but within the same broadcast, and still dropped with the others.
    EventManager::AddListener(Type::Disconnect, hears("new"));
  });
  EventManager::AddListener(Type::Disconnect, hears("b"));
  EXPECT_EQ(broadcast(), (Texts{"b"}));
  EXPECT_EQ(broadcast(), (Texts{}));
}

// An owner that goes with its listener takes its other one along.
TEST_F(EventManagerTest, ListenersMayGoWithOneAnother) {
  for (bool all : {false, true}) {
    auto other = hears("other");
    // A shared pointer with a deleter calls it even for a null pointer. So this runs when the last
    // copy of the listener that captured the owner is gone.
    std::shared_ptr<void> owner(
        nullptr, [&](void*) { EventManager::RemoveListener(Type::Disconnect, other); });
    Callback<void()> owning = [owner] {};
    EventManager::AddListener(Type::Disconnect, owning);
    EventManager::AddListener(Type::Disconnect, other);
    EventManager::AddListener(Type::Disconnect, hears("last"));
    // From here on, the owner lives in the listener alone: in the local copy and in the one on the
    // list.
    owner = nullptr;
    if (all) {
      owning = nullptr;
      // Destroying the listener calls RemoveListener while the list is being cleared, so the
      // manager must not be in the middle of changing it at that moment.
      EventManager::RemoveAllListener(Type::Disconnect);
      EXPECT_EQ(broadcast(), (Texts{}));
    } else {
      // The list holds it alone, once the one to be removed has been handed over.
      EventManager::RemoveListener(Type::Disconnect, std::exchange(owning, nullptr));
      EXPECT_EQ(broadcast(), (Texts{"last"}));
      EventManager::RemoveAllListener(Type::Disconnect);
    }
  }
}

TEST_F(EventManagerTest, AFailingListenerDoesNotStopTheNext) {
  // Comes first, so that the later ones show that the broadcast goes on after the exception.
  EventManager::AddListener(Type::Disconnect, [] { throw std::runtime_error("broken"); });
  // Others may be broadcast meanwhile, the same one may not.
  EventManager::AddListener(Type::Disconnect, [] {
    EventManager::Broadcast(Type::LoadingSceneFinished);
    // Would call this listener again without end. It is refused with a log entry, and "b" is heard
    // once, from the outer broadcast.
    EventManager::Broadcast(Type::Disconnect);
  });
  EventManager::AddListener(Type::Disconnect, hears("b"));
  EXPECT_EQ(broadcast(), (Texts{"b"}));
  log.expect("broken");
  log.expect("recursive broadcast is now allowed");
}

TEST_F(EventManagerTest, ArgumentsHaveToMatch) {
  float progress = 0;
  EventManager::AddListener<float>(Type::OnLoginProcess, [&](float value) { progress = value; });
  EventManager::Broadcast(Type::OnLoginProcess, 0.5f);
  EXPECT_EQ(progress, 0.5f);
  // A text in place of the float is logged and not thrown, as a listener's failure is. Registering
  // with the wrong type throws at once.
  EventManager::Broadcast(Type::OnLoginProcess, "half");
  log.expect("WrongValue");

  EXPECT_THROW(EventManager::AddListener<std::string>(Type::Disconnect, [](std::string) {}),
               std::invalid_argument);
  // Numbers that stand for no event are refused by all four functions, including those just below
  // and above a valid range.
  for (int number : {0, 7, 8, 9, 30, -1}) {
    auto type = static_cast<Type>(number);
    EXPECT_THROW(EventManager::AddListener(type, hears("a")), std::invalid_argument);
    EXPECT_THROW(EventManager::RemoveListener(type, hears("a")), std::invalid_argument);
    EXPECT_THROW(EventManager::RemoveAllListener(type), std::invalid_argument);
    EXPECT_THROW(EventManager::Broadcast(type), std::invalid_argument);
  }
}

TEST(Events, ReachTheListenersOfTheirClass) {
  int width = 0;
  Callback<void(const ResolutionChangeEvent&)> listener = [&](const ResolutionChangeEvent& event) {
    width += event.newWidth;
  };
  Events& events = Events::Instance();
  // Raising an event that nobody listens to is allowed.
  events.Raise(ResolutionChangeEvent());
  events.AddListener<ResolutionChangeEvent>(listener);
  events.AddListener<ResolutionChangeEvent>(listener);
  events.Raise(ResolutionChangeEvent{{}, 100, 50, 200, 100});
  // The listener was added twice; were it called twice, this would be 400.
  EXPECT_EQ(width, 200);

  events.AddListener<ResolutionChangeEvent>([](auto&) { throw std::runtime_error("broken"); });
  EXPECT_THROW(events.Raise(ResolutionChangeEvent()), std::runtime_error);
  events.RemoveListener<ResolutionChangeEvent>(listener);
  // Sets the sum back, so that a call of the removed listener would show as 1. The raise still
  // throws, as the broken listener remains.
  width = 0;
  EXPECT_THROW(events.Raise(ResolutionChangeEvent{{}, 0, 0, 1, 1}), std::runtime_error);
  EXPECT_EQ(width, 0);
}

}  // namespace
}  // namespace kvrn
