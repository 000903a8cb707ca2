// The application client: what runs once a frame, and the values that everybody asks for.
#pragma once

#include <atomic>

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class RPCConnection;

class CAppClient : public Object {
 public:
  static void describe(Class<CAppClient>& c);

  // As long as the main object lives. The network's thread asks, too.
  static bool IsRunning() { return isRunning_; }
  static void setRunning(bool running) { isRunning_ = running; }

  static inline Ref<RPCConnection> GasConn;  // to the game server

  // 0 not reachable, 1 carrier data, 2 local network.
  static int32_t GetNetworkState();
  // The last one, recorded by SetLastReachability, that reached anything.
  static int32_t GetLastNetworkState() { return m_LastAvailableNetworkType; }
  static void SetLastReachability();

  // --- The time of the game servers, in milliseconds since 1970 ---
  // Goes on from the last one that a server has told, and never back. Before that, and without a
  // server, it is the device's own.
  static uint64_t ServerTime();
  static void setServerTime(uint64_t milliseconds);
  // The same, but it follows a device's clock that is set back.
  static uint64_t ServerTime_NEW();
  static void ResetLastReturnedServerTime() { m_LastReturnedServerTime = 0; }

  // --- The device's identity ---
  static const std::string& LoadUUIDFromLocal();  // made when there is none
  static void GenerateUUIDIfNotExist();
  static void ClearLocalUUID();

  // A report to the platform SDK.
  static void PostPlexaSDKEVTQ(const std::string& type, const Dict& dictionary = {});

 private:
  static inline std::atomic<bool> isRunning_ = false;
  static inline int32_t m_LastAvailableNetworkType = 0;
  static inline uint64_t m_LastSyncServerTime = 0;  // 0 before a server has told it
  static inline uint64_t m_LastSyncClientTime = 0;  // of the device, at that moment
  static inline uint64_t m_LastReturnedServerTime = 0;
  static inline std::string uuid_;
};

}  // namespace kvrn
