// The place of a remote configuration service, which this client has none of. What it keeps is one
// flag on the device.
#pragma once

#include <string>

namespace kvrn {

class RemoteConfigManager {
 public:
  static RemoteConfigManager& Instance();

  void Initialize() {}
  bool IsSupport() const { return false; }
  void FetchRemoteConfigNow() {}
  std::string GetString(const std::string&) const { return ""; }

  bool HasUrgentFlag() const;
  void SetUrgentFlag();
  void ClearUrgentFlag();
};

}  // namespace kvrn
