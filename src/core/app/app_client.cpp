#include "core/app/app_client.h"

#include "engine/device/device.h"

namespace kvrn {

int32_t CAppClient::GetNetworkState() { return static_cast<int32_t>(Device::reachability); }

void CAppClient::SetLastReachability() {
  if (int32_t state = GetNetworkState()) m_LastAvailableNetworkType = state;
}

void CAppClient::describe(Class<CAppClient>& c) {
  c.name("CAppClient");
  c.method<&CAppClient::GetNetworkState>();
  c.method<&CAppClient::GetLastNetworkState>();
  c.method<&CAppClient::SetLastReachability>();
}

}  // namespace kvrn
