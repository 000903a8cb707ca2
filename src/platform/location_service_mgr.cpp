/*
 * Finds the device's position once per request and tells the scripts, and also computes distances.
 * `StartLocationService` runs `findPlace` as a routine, which waits for the location service,
 * stores the position in the component and reports it. The service is left on after that until
 * `StopLocationService`.
 */
#include "platform/location_service_mgr.h"

#include <numbers>

#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/script/lua_notify_handler.h"
#include "engine/device/location.h"

namespace kvrn {

void LocationServiceMgr::onCreated() {
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
}

static void tellResult(bool found) {
  notify<&LuaNotifyHandler::LocationCallbackHandler_OnUpdateLocationResult>(found);
}

Routine findPlace(Ref<LocationServiceMgr> self) {
  if (!Location::enabledByUser) co_return tellResult(false);
  Location::start(LocationServiceMgr::s_desiredAccuracyInMeters);
  int patience = 20;
  // Looks once a second, at most 20 times, and lets the game run on meanwhile.
  while (Location::state == LocationState::Initialising && patience > 0) {
    co_await seconds(1);
    --patience;
  }
  if (patience == 0) {
    D::LogError("LocationServiceMgr: Initializing Timeout! ================");
    co_return tellResult(false);
  }
  if (Location::state == LocationState::Failed) {
    D::LogError("LocationServiceMgr: Unable to determine device location ===============");
    co_return tellResult(false);
  }
  const float latitude = self->m_Latitude = Location::latitude;
  const float longitude = self->m_Longtitude = Location::longitude;
  self->m_TimeStamp = Location::timeStamp;
  // A latitude or longitude that is not a number fails these comparisons too, and so counts as no
  // place.
  const bool isPlace = std::abs(latitude) <= 90 && std::abs(longitude) <= 180;
  if (isPlace) {
    // Guarded so that an error in the scripts' handler can't keep the result below from being
    // told. The position comes first, the result after it.
    notifyGuarded<&LuaNotifyHandler::LocationCallbackHandler_OnUpdateLocationInfo>(
        latitude, longitude, self->m_TimeStamp);
  }
  tellResult(isPlace);
}

void LocationServiceMgr::StartLocationService() {
  // Ends a search still under way, so two never report side by side; the stopped one tells no
  // result.
  stopRoutine(running_);
  running_ = startRoutine(*this, findPlace(this));
}

void LocationServiceMgr::StopLocationService() {
  stopRoutine(running_);
  Location::stop();
}

// Metres along the surface of a sphere, from coordinates in degrees: one degree of longitude on
// the equator gives about 111,195.
double LocationServiceMgr::CalcDistance(double latA, double lngA, double latB, double lngB) {
  constexpr double radius = 6371000, toRadians = std::numbers::pi / 180;
  const double a = latA * toRadians, b = latB * toRadians;
  const double cosine =
      std::cos(a) * std::cos(b) * std::cos((lngA - lngB) * toRadians) + std::sin(a) * std::sin(b);
  // Rounding can push the cosine of two equal points slightly above 1, where acos would give no
  // number.
  return std::acos(std::clamp(cosine, -1.0, 1.0)) * radius;
}

void LocationServiceMgr::describe(Class<LocationServiceMgr>& c) {
  using M = LocationServiceMgr;
  c.name("LocationServiceMgr").base<Component>();
  c.fields<&M::Inst, &M::s_desiredAccuracyInMeters, &M::m_Longtitude, &M::m_Latitude,
           &M::m_TimeStamp>();
  c.methods<&M::StartLocationService, &M::StopLocationService, &M::CalcDistance>();
}

}  // namespace kvrn
