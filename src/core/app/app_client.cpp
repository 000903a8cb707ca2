/*
 * Keeps client-wide state in static members and offers it to the scripts. The server time is
 * worked out from a pair of readings, the server's and the device's, that setServerTime stores
 * together. The identifier is read from local storage once and then served from memory.
 */
#include "core/app/app_client.h"

#include "core/util/utilities.h"
#include "engine/device/device.h"
#include "net/rpc.h"
#include "platform/native_utility.h"
#include "platform/plexa_sdk_manager.h"

namespace kvrn {

int32_t CAppClient::GetNetworkState() { return static_cast<int32_t>(Device::reachability); }

void CAppClient::SetLastReachability() {
  // State 0 is not recorded, so the last type that reached anything outlasts a lost connection.
  if (int32_t state = GetNetworkState()) m_LastAvailableNetworkType = state;
}

uint64_t CAppClient::ServerTime() {
  if (!m_LastSyncServerTime) return ServerTime_NEW();
  // If a new synchronisation lies behind the last answer, the result stands still until the
  // computed time has caught up; ResetLastReturnedServerTime lifts that floor.
  m_LastReturnedServerTime = std::max(ServerTime_NEW(), m_LastReturnedServerTime);
  return m_LastReturnedServerTime;
}

void CAppClient::setServerTime(uint64_t milliseconds) {
  m_LastSyncServerTime = milliseconds;
  // Must be taken along with the server's value, since ServerTime_NEW counts the time passed from
  // here.
  m_LastSyncClientTime = Utilities::GetClientUTCTimeMillisecond();
}

uint64_t CAppClient::ServerTime_NEW() {
  uint64_t now = Utilities::GetClientUTCTimeMillisecond();
  if (!m_LastSyncServerTime) return now;
  uint64_t later = m_LastSyncServerTime + now;
  // Server 10000 told at device time 4000, now 4500: 14500 - 4000 = 10500. Adding first lets a
  // device clock set back to 3000 give 9000; the unsigned difference now - 4000 would wrap. The
  // minimum stops the result at 0.
  return later - std::min(later, m_LastSyncClientTime);
}

const std::string& CAppClient::LoadUUIDFromLocal() {
  if (uuid_.empty()) {
    // Has to come before the read, so that a first start finds an identifier in the storage.
    GenerateUUIDIfNotExist();
    uuid_ = NativeUtility::LoadUUIDFromLocal();
  }
  return uuid_;
}

void CAppClient::GenerateUUIDIfNotExist() {
  if (NativeUtility::LoadUUIDFromLocal().empty()) {
    NativeUtility::SaveUUIDToLocal(Utilities::GetAppTimeUUID());
  }
}

void CAppClient::ClearLocalUUID() {
  // The copy in memory must go too, or LoadUUIDFromLocal would go on returning the old identifier
  // without looking at the storage.
  uuid_.clear();
  NativeUtility::SaveUUIDToLocal("");
}

void CAppClient::PostPlexaSDKEVTQ(const std::string& type, const Dict& dictionary) {
  PlexaSdkManager::EVTQ(type, dictionary);
}

void CAppClient::describe(Class<CAppClient>& c) {
  c.name("CAppClient");
  c.property<&CAppClient::IsRunning, &CAppClient::setRunning>();
  c.field<&CAppClient::GasConn>();
  c.method<&CAppClient::GetNetworkState>();
  c.method<&CAppClient::GetLastNetworkState>();
  c.method<&CAppClient::SetLastReachability>();
  // Reading this also raises the last returned time; reading ServerTime_NEW does not.
  c.property<&CAppClient::ServerTime, &CAppClient::setServerTime>();
  c.property<&CAppClient::ServerTime_NEW>();
  c.method<&CAppClient::ResetLastReturnedServerTime>();
  c.function<[] { return 0; }>("GetLastSyncServerTime");
  c.method<&Utilities::GetClientUTCTimeMillisecond>();
  c.method<&CAppClient::LoadUUIDFromLocal>();
  c.method<&CAppClient::GenerateUUIDIfNotExist>();
  c.method<&CAppClient::ClearLocalUUID>();
  c.method<&CAppClient::PostPlexaSDKEVTQ>().defaults({nullptr});

  // The scripts find these here, too.
  c.method<&NativeUtility::LoadUUIDFromExternal>();
  c.method<&NativeUtility::SaveUUIDToExternal>();
  c.method<&NativeUtility::SaveAppOpenRecord>();
  c.method<&NativeUtility::LoadAppOpenRecord>();
  c.method<&NativeUtility::SaveOrvoTokenToLocal>();
  c.method<&NativeUtility::LoadOrvoTokenFromLocal>();
  c.method<&NativeUtility::SaveFBTokenToLocal>();
  c.method<&NativeUtility::LoadFBTokenFromLocal>();
  c.method<&NativeUtility::GetAbosolutePath>();
  c.method<&NativeUtility::CopyTextToClipboard>();
  c.method<&NativeUtility::RefreshPicture>();
  c.method<&NativeUtility::SaveLastLoginChannelToLocal>();
  c.method<&NativeUtility::LoadLastLoginChannelFromLocal>();
  c.method<&NativeUtility::SaveLastOrvoAccountNameToLocal>();
  c.method<&NativeUtility::LoadLastOrvoAccountNameFromLocal>();
  c.method<&NativeUtility::SaveLastOrvoAccountPwdToLocal>();
  c.method<&NativeUtility::LoadLastOrvoAccountPwdFromLocal>();
  c.method<&NativeUtility::SaveBirthdayToLocal>();
  c.method<&NativeUtility::LoadBirthdayFromLocal>();
}

}  // namespace kvrn
