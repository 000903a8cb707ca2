/*
 * Plays a location receiver from a script, one check per frame in the Device phase. Starting only
 * notes the real time; the frame step later moves the state to Running or Failed, and the reading
 * is copied once, on the way to Running.
 */
#include "engine/device/location.h"

#include "engine/base/date_time.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"

namespace engine {
namespace {

double startedAt = 0;

static const Enumeration states("LocationState",
                                constants<LocationState::Stopped, LocationState::Initialising,
                                          LocationState::Running, LocationState::Failed>);

// Follows the script.
void lookAround() {
  if (Location::state != LocationState::Initialising) return;
  const LocationScript& script = Location::script;
  // Real time, so a game time scale of 0 doesn't hold this up. With 2 seconds in the script, the
  // first frame at least 2 s after the start decides.
  if (clock().realTime() - startedAt < script.seconds) return;
  if (script.fails || !Location::enabledByUser) {
    Location::state = LocationState::Failed;
    return;
  }
  Location::state = LocationState::Running;
  Location::latitude = script.latitude;
  Location::longitude = script.longitude;
  Location::timeStamp = DateTime::utcNow().unixSeconds();
}

const FrameStep lookAroundStep(Phase::Device, lookAround, device_order::Location);

}  // namespace

void Location::start(float) {
  // A second start while one is under way must not set the wait back.
  if (state == LocationState::Initialising || state == LocationState::Running) return;
  state = LocationState::Initialising;
  startedAt = clock().realTime();
}

void Location::stop() { state = LocationState::Stopped; }

void Location::describe(Class<Location>& c) {
  c.name("Location");
  c.field<&Location::enabledByUser>();
  c.methods<&Location::start, &Location::stop>();
  c.fields<&Location::state, &Location::latitude, &Location::longitude, &Location::timeStamp>();
}

}  // namespace engine
