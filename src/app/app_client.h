// The application client: what runs once a frame, and the values that everybody asks for.
#pragma once

#include <atomic>

#include "engine/object/description.h"

namespace engine {
class Routine;
}

namespace kvrn {

using namespace engine;

class LocalData;
class RPCConnection;

class CAppClient : public Object {
 public:
  static void describe(Class<CAppClient>& c);
  // The first one stays the instance.
  CAppClient();

  static inline Ref<CAppClient> Inst;

  // Starts what runs in every frame, and notes when the client was installed and first used.
  void Init();
  void Update();  // once a frame

  LocalData* GetLocalData() const { return m_LocalData; }
  Ref<LocalData> m_LocalData;

  // As long as the main object lives. The network's thread asks, too.
  static bool IsRunning() { return isRunning_; }
  static void setRunning(bool running) { isRunning_ = running; }

  static inline uint32_t DeltaTime = 0;        // of this frame, in milliseconds
  static inline std::string CurrentLevelName;  // the engine's scene that is loaded
  static inline Ref<RPCConnection> GasConn;    // to the game server
  static inline float LastUnFocusTime = 0;     // seconds since the start
  static inline float UnFocusTotalTime = 0;    // seconds without the player's attention
  static int64_t EngineTime();                 // milliseconds with it

  // 0 not reachable, 1 carrier data, 2 local network.
  static int32_t GetNetworkState();
  // The last one, recorded by SetLastReachability, that reached anything.
  static int32_t GetLastNetworkState() { return m_LastAvailableNetworkType; }
  static void SetLastReachability();
  static bool HasInternetReachability() { return GetNetworkState() != 0; }
  static bool NetworkNotReachable() { return false; }

  // --- The time of the game servers, in milliseconds since 1970 ---
  // Goes on from the last one that a server has told, and never back. Before that, and without a
  // server, it is the device's own.
  static uint64_t ServerTime();
  static void setServerTime(uint64_t milliseconds);
  // The same, but it follows a device's clock that is set back.
  static uint64_t ServerTime_NEW();
  static void ResetLastReturnedServerTime() { m_LastReturnedServerTime = 0; }

  // --- The installation ---
  // Each question is answered once, at the first start that asks.
  static void SetupStartupPlayerPrefs();
  static bool IsNewLocalUUIDDevice();
  static bool IsNewInstallDevice();
  static constexpr const char* KEY_IS_NEW_LOCAL_UUID_DEVICES = "KEY_IS_NEW_LOCAL_UUID_DEVICES";
  static constexpr const char* KEY_IS_LOCAL_DATA_EMPTY = "KEY_IS_LOCAL_DATA_EMPTY";

  // Seconds since 1970.
  static uint32_t LoadFirstInstallTime() { return m_FirstInstallTime; }
  static uint32_t LoadStartActivateTime() { return m_FirstActiveTime; }
  static uint32_t LoadLaunchTime() { return m_AppLaunchTime; }
  static uint32_t LoadUTCToLocalTimeStamp(int32_t year, int32_t month, int32_t day, int32_t hour,
                                          int32_t min, int32_t sec, int32_t millisec);
  // Whether it was this start that noted the time.
  static bool LoadIsSendEvtqInstallLog() { return m_IsSendEvtqInstallLog; }
  static bool LoadIsSendEvtqActiveLog() { return m_IsSendEvtqActiveLog; }

  // --- The device's identity ---
  static const std::string& LoadUUIDFromLocal();  // made when there is none
  static void GenerateUUIDIfNotExist();
  static void ClearLocalUUID();

  // --- Reports ---
  // To the platform SDK.
  static void PostPlexaSDKEVTQ(const std::string& type, const Dict& dictionary = {});
  // Straight to the server that collects them. Nobody hears whether it has arrived.
  static void SentEVTQLogInfo(const std::string& type, const std::string& json);
  static Routine PostEVTQ(const std::string& type, const std::string& json);

 private:
  static uint32_t ConvertToTimestamp(const DateTime& time);
  void UpdateAppLocalData();

  static inline std::atomic<bool> isRunning_ = false;
  static inline int32_t m_LastAvailableNetworkType = 0;
  static inline uint64_t m_LastSyncServerTime = 0;  // 0 before a server has told it
  static inline uint64_t m_LastSyncClientTime = 0;  // of the device, at that moment
  static inline uint64_t m_LastReturnedServerTime = 0;
  static inline uint32_t m_FirstInstallTime = 0, m_FirstActiveTime = 0, m_AppLaunchTime = 0;
  static inline bool m_IsSendEvtqInstallLog = false, m_IsSendEvtqActiveLog = false;
  static inline std::string uuid_;
};

}  // namespace kvrn
