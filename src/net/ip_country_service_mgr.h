// Tells in which country the player is.
#pragma once

#include "engine/frame/promise.h"

namespace kvrn {

using namespace engine;

class IPCountryServiceMgr {
 public:
  static IPCountryServiceMgr& Instance() {
    static IPCountryServiceMgr service;
    return service;
  }

  // Not there yet: nobody is asked, and no country is known.
  void SetupNativeCountryCode() {}
  void StartLoadIPInfo() {}
  Ref<Promise> WaitForFinishNew() { return Promise::resolved(); }
  std::string GetCountryCode() const { return ""; }
  std::string GetRegionCode() const { return ""; }
  std::string GetNativeCountryCode() const { return ""; }
  std::string GetCountryCodeWeb() const { return ""; }
  float GetGeoIPRequestTime() const { return 0; }
};

}  // namespace kvrn
