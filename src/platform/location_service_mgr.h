// Where the player is.
#pragma once

#include "engine/frame/routine.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class LocationServiceMgr final : public Component {
 public:
  static void describe(Class<LocationServiceMgr>& c);

  static inline Ref<LocationServiceMgr> Inst;
  static inline float s_desiredAccuracyInMeters = 100;

  // One reading, of which the scripts are told. The phone goes on looking until it is stopped.
  void StartLocationService();
  void StopLocationService();
  // In metres, along the surface.
  static double CalcDistance(double latA, double lngA, double latB, double lngB);

  // The last reading, in degrees, and its time in seconds since 1970.
  float m_Longtitude = 0, m_Latitude = 0;
  double m_TimeStamp = 0;

  void onCreated() override;

 private:
  friend Routine findPlace(Ref<LocationServiceMgr> self);
  RoutineHandle running_;
};

}  // namespace kvrn
