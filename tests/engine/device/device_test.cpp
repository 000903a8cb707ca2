/*
 * Checks what the game asks of the phone and what the phone reports back. Requests land as texts
 * in an EventLog through PhoneRecord, and take() hands them over and empties the log. Reported
 * changes of focus, pause and screen size wait for the next step of the clock.
 */
#include "engine/device/device.h"

#include <gmock/gmock.h>

#include "engine/device/input.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/phone_record.h"
#include "support/test_clock.h"

namespace engine {
namespace {

using testing::ElementsAre;

TEST(Device, OpensAddressesOfOtherApplications) {
  EventLog record;
  PhoneRecord phone(record);
  CapturedLog log;
  // Other schemes are let through in either case, and the address is handed on unchanged, with
  // characters such as & and $ as they are.
  for (std::string address :
       {"https://example.com/?a=1&b=$(x)", "market://details?id=a", "weixin:pay", "HTTPS://B"}) {
    Device::openUrl(address);
    EXPECT_THAT(record.take(), ElementsAre("open " + address));
  }
  // Refused are addresses without a scheme, those that begin with a dash, and schemes such as
  // file, content and intent. Capitals or a leading blank must not get them through.
  for (std::string address : {"", "example.com", "/etc/passwd", "--help", "-x://a", "file:///a",
                              "FILE:///a", "content://a", "javascript:alert(1)", "data:text/html,a",
                              "intent://a#Intent;end", " file:///a"}) {
    Device::openUrl(address);
    EXPECT_THAT(record.take(), testing::IsEmpty()) << address;
    log.expect("openUrl: refused");
  }
}

// Keeps the calls as texts, so that a test can compare their number and order.
class Watcher : public Component {
 public:
  static void describe(Class<Watcher>& c) { c.name("Watcher").base<Component>(); }
  void onFocus(bool focused) override { events.push_back(focused ? "focus" : "no focus"); }
  void onPause(bool paused) override { events.push_back(paused ? "pause" : "resume"); }
  std::vector<std::string> events;
};

TEST(Device, ChangesShowInTheNextFrame) {
  TestClock clock;
  auto* watcher = SceneObject::create()->add<Watcher>();
  Device::focusChanged(false);
  // Reporting the same state twice has to give a single "no focus".
  Device::focusChanged(false);
  Device::pauseChanged(true);
  Device::screenChanged(800, 600);
  EXPECT_THAT(watcher->events, testing::IsEmpty());
  EXPECT_NE(Device::screenWidth, 800);
  clock.step(0.1);
  EXPECT_THAT(watcher->events, ElementsAre("no focus", "pause"));
  EXPECT_EQ(Device::safeArea(), (Rect{0, 0, 800, 600}));
}

TEST(Device, RecordsKeepTheOrderOfAllThatIsAsked) {
  EventLog record;
  PhoneRecord phone(record);
  // The log writes into the same record as the phone, which shows where "bye" falls among the
  // calls.
  CapturedLog log(&record);
  JavaClass("a.Sdk").callStatic("exit");
  log::info("bye");
  Device::vibrate();
  Device::quit();
  // The second request has to leave no entry.
  Device::quit();
  EXPECT_THAT(record.take(), ElementsAre("a.Sdk.exit()", "Log: bye", "vibrate", "quit"));
}

TEST(Device, MayBeHeldInAnyWay) {
  Device::setOrientation(Orientation::Auto);
  EXPECT_EQ(nameOf(Device::orientation()), "LandscapeLeft");
  // How the phone is held wins over what is asked for: orientation() stays Portrait, while the
  // wish is kept in wantedOrientation.
  Device::heldOrientation = Orientation::Portrait;
  Device::setOrientation(Orientation::LandscapeRight);
  EXPECT_EQ(nameOf(Device::orientation()), "Portrait");
  EXPECT_EQ(Device::wantedOrientation, Orientation::LandscapeRight);
}

}  // namespace
}  // namespace engine
