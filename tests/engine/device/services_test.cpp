/*
 * Checks services of the device: location, notifications, the loader of the engine and the error
 * reporter. Location follows a script as the test clock goes on, and notifications leave as Java
 * calls in the record. The loader and the reporter keep what they were given, so the tests read it
 * back from their members.
 */
#include <gmock/gmock.h>

#include "engine/device/engine_loader.h"
#include "engine/device/error_reporter.h"
#include "engine/device/location.h"
#include "engine/device/notifications.h"
#include "engine/scene/scene_object.h"
#include "support/phone_record.h"
#include "support/test_clock.h"

namespace engine {
namespace {

using testing::ElementsAre;

TEST(Location, FollowsItsScript) {
  TestClock clock;
  // The 2 is the time in seconds from start to the first position. After three steps of 0.5 s the
  // state is still Initialising; the fourth completes the 2 s.
  Location::script = {2, false, 52.5f, 13.4f};
  clock.step(0.5);
  Location::start(100);
  EXPECT_EQ(Location::state, LocationState::Initialising);
  clock.step(0.5, 3);
  EXPECT_EQ(Location::state, LocationState::Initialising);
  clock.step(0.5);
  EXPECT_EQ(Location::state, LocationState::Running);
  EXPECT_EQ(Location::latitude, 52.5f);
  // The half second before the start counts too: 0.5 + 2.
  EXPECT_EQ(Location::timeStamp, 1709294402.5);  // 2.5 s after noon of 1 March 2024
  Location::stop();
  EXPECT_EQ(Location::state, LocationState::Stopped);
  Location::script.fails = true;
  Location::start(100);
  clock.step(2);
  EXPECT_EQ(Location::state, LocationState::Failed);
}

TEST(Notifications, GoToJavaWithTypedValues) {
  EventLog record;
  PhoneRecord phone(record);
  // schedule takes exactly this number of values here; with one fewer, as at the end of the test,
  // it throws.
  JavaArguments values(27, JavaValue(""));
  for (int id : {3, 4, 5}) {
    values[0] = id;
    // The value is above 2147483647, the largest int32_t, so it has to travel as an int64_t and
    // shows up with an L.
    values[7] = int64_t{2'592'000'000};
    Notifications::schedule(values);
  }
  Notifications::cancel(4);
  EXPECT_THAT(Notifications::scheduled(), ElementsAre(3, 5));
  Notifications::cancelAll();
  EXPECT_THAT(Notifications::scheduled(), testing::IsEmpty());
  auto calls = record.take();
  // Three notifications, one cancel and one cancelAll.
  ASSERT_EQ(calls.size(), 5u);
  EXPECT_THAT(calls[0], testing::HasSubstr("SetNotification(3, \"\", \"\", \"\", \"\", \"\", \"\", "
                                           "2592000000L, \"\""));
  values.pop_back();
  EXPECT_THROW(Notifications::schedule(values), std::invalid_argument);
}

TEST(EngineLoader, Remembers) {
  EXPECT_EQ(EngineLoader::useDataDir("/code", "/data"), "");
  EngineLoader::failure = "no library";
  EXPECT_EQ(EngineLoader::useDataDir("", ""), "no library");
  // The call that failed must not replace the folder given before.
  EXPECT_EQ(EngineLoader::codeFolder, "/code");
}

TEST(ErrorReporter, EventsAreCompletedBeforeTheyGo) {
  auto* reporter = SceneObject::create()->add<ErrorReporter>();
  reporter->release = "1.5.0";
  // Runs on the event before it is kept in sent, so the release grows from 1.5.0 to 1.5.0p17.
  reporter->complete = [](ErrorEvent& event) {
    event.release += "p17";
    event.tags.set("environment", "release-1.5.0");
  };
  reporter->sendMessage("a script failed");
  ASSERT_EQ(reporter->sent.size(), 1u);
  EXPECT_EQ(reporter->sent[0].message, "a script failed");
  EXPECT_EQ(reporter->sent[0].release, "1.5.0p17");
  EXPECT_EQ(reporter->sent[0].tags.size(), 1u);
}

}  // namespace
}  // namespace engine
