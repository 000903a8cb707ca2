/*
 * Starts the client's services once and then gives them their turn in each frame. The constructor
 * fetches the saved record, and Init must come after it, because the first-use times and the
 * reminder counts are written there. Most other methods work on static values that all callers
 * share: the server's time as a pair of readings, the identity as a cached string, the first-start
 * answers in the settings. At its end, describe offers the class to the scripts.
 */
#include "app/app_client.h"

#include "core/helpers/utilities.h"
#include "core/helpers/utility.h"
#include "core/local_data.h"
#include "core/performance_mgr.h"
#include "core/quality_manager.h"
#include "core/script/lua_notify_handler.h"
#include "core/service_keys.h"
#include "core/time/tick_mgr.h"
#include "engine/base/settings.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "engine/render/shader_values.h"
#include "engine/scene/scene.h"
#include "engine/web/web_request.h"
#include "launch/patch/patch_mgr.h"
#include "net/network_mgr.h"
#include "net/rpc.h"
#include "platform/native_utility.h"
#include "platform/plexa_sdk_manager.h"
#include "resources/pools/resource_mgr.h"
#include "ui/looks/outlines.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// Questions about the installation, by the key under which the answer is kept.
const std::pair<const char*, bool (*)()> startupFlags[] = {
    {CAppClient::KEY_IS_NEW_LOCAL_UUID_DEVICES,
     [] { return NativeUtility::LoadUUIDFromLocal().empty(); }},
    {CAppClient::KEY_IS_LOCAL_DATA_EMPTY,
     [] { return settings().getText("UserLocalData").empty(); }},
};

constexpr uint32_t kDay = 24 * 60 * 60;  // seconds

}  // namespace

CAppClient::CAppClient() {
  PatchMgr& patches = *PatchMgr::Inst();
  // The launch has loaded it, unless the scripts were started without one.
  if (!patches.GetLocalData()) patches.m_LocalData = LocalData::load();
  // Taken from the patch manager even when it was loaded just above, so that both work on the same
  // record.
  m_LocalData = patches.GetLocalData();
  if (Inst)
    D::LogWarning("CAppClient::CAppClient Multiple times ============");
  else
    Inst = this;
}

void CAppClient::Init() {
  // Notes the time in the record unless it is there already; answers whether it wasn't.
  auto note = [this](uint32_t LocalData::*field, uint32_t& noted) {
    // Zero stands for not yet noted. ConvertToTimestamp also gives 0 for a device clock before
    // 1970, and then the next start counts as the first again.
    const bool isFirst = (*m_LocalData).*field == 0;
    if (isFirst) m_LocalData->set(field, ConvertToTimestamp(DateTime::utcNow()));
    noted = (*m_LocalData).*field;
    return isFirst;
  };
  m_IsSendEvtqActiveLog = note(&LocalData::m_ActiveTime, m_FirstActiveTime);
  m_AppLaunchTime = ConvertToTimestamp(DateTime::utcNow());
  globalShaderValues.setNumber("_OneMinusDarkness", 1);
  CurrentLevelName = Scene::active().name();
  CTickMgr::Init(33);
  CResourceMgr::Inst().StartUp();
  NetworkMgr_NetworkThread::Inst().Start();
  m_IsSendEvtqInstallLog = note(&LocalData::m_InstallTime, m_FirstInstallTime);
  Device::sleepTimeout = -1;
  UpdateAppLocalData();
}

// How often the scripts may still remind the player of something. They note themselves when they
// last did.
void CAppClient::UpdateAppLocalData() {
  LocalData& data = *m_LocalData;
  const DateTime now = DateTime::localNow();
  const DateTime guided = data.m_LastUpdateFunGameGuidanceTime;
  const DateTime offered = data.m_LastUpdateGuideBuyTime;

  // Compares local calendar days, not 24 hours: a time noted at 23:59 is out of date two minutes
  // later.
  if (guided.date() != now.date()) {
    data.set(&LocalData::m_LastUpdateFunGameGuidanceTime, now);
    data.set(&LocalData::m_FunGameGuidanceNum, 3);
  }
  if (offered.unset()) {
    data.set(&LocalData::m_LastUpdateGuideBuyTime, now);
    D::Log("LastUpdateGuideBuyTime = " + now.text());
  }
  // Uses the copy made before the write above. An unset time gives the largest value, which passes
  // all three limits below; reading the time just written would give 0 and reset nothing.
  const uint32_t since =
      offered.unset() ? UINT32_MAX : ConvertToTimestamp(now) - ConvertToTimestamp(offered);
  // After four days, 345600 seconds, this reset and the next one run, but the last two counts stay
  // until more than 432000 seconds have passed.
  if (since > kDay) data.set(&LocalData::m_BuyTicketTipNum, 0);
  if (since > 3 * kDay) data.set(&LocalData::m_bHasShowMonthlyCardPanel, false);
  if (since > 5 * kDay) {
    data.set(&LocalData::m_BuyMonthCardTipNum, 0);
    data.set(&LocalData::m_BuyGoldTipNum, 0);
  }
}

void CAppClient::Update() {
  const auto length = static_cast<uint32_t>(engine::clock().frameTime() * 1000);
  CPerformanceMgr::Inst().Update(length);
  DeltaTime = length;
  OutlineOpt::OnCheckScreenSize();
  CTickMgr::OnTick(length);
  // Hands over both states in every frame, changed or not. The first one moves only through
  // SetLastReachability or a script.
  notifyGuarded<&LuaNotifyHandler::NetworkStateChange>(GetLastNetworkState(), GetNetworkState());
  D::guarded([] { NetworkMgr_MainThread::Inst().Loop(); });
  D::guarded([] { QualityManager::Instance()->Update(); });
}

// An absence is taken off only when it ends and GameMain::onFocus has added it up, so the value
// drops back on the player's return. With 12.5 seconds since the start and 2.25 of them away, it
// is 10250.
int64_t CAppClient::EngineTime() {
  return static_cast<int64_t>(std::floor((engine::clock().realTime() - UnFocusTotalTime) * 1000));
}

// Clamps instead of wrapping: times before 1970 become 0, and those beyond 32 bits, from 2106 on,
// the largest value.
uint32_t CAppClient::ConvertToTimestamp(const DateTime& time) {
  return static_cast<uint32_t>(std::clamp<int64_t>(Utility::TotalSeconds(time), 0, UINT32_MAX));
}

uint32_t CAppClient::LoadUTCToLocalTimeStamp(int32_t year, int32_t month, int32_t day, int32_t hour,
                                             int32_t min, int32_t sec, int32_t millisec) {
  const DateTime time({year, month, day, hour, min, sec}, DateKind::Utc);
  return ConvertToTimestamp(time + std::chrono::milliseconds(millisec));
}

// Has to run before GenerateUUIDIfNotExist saves an identity; with one in place, the first
// question is answered with no.
void CAppClient::SetupStartupPlayerPrefs() {
  D::guarded([] {
    for (auto& [key, isSo] : startupFlags) {
      const std::string requested = std::string(key) + "_REQUESTED";
      // The mark is separate from the answer, so that a stored no is not asked again. It is
      // written last: a start that breaks off in between asks once more.
      if (settings().getInt(requested) == 1) continue;
      settings().set(key, int32_t{isSo()});
      settings().set(requested, 1);
    }
  });
}

bool CAppClient::IsNewLocalUUIDDevice() {
  return settings().getInt(KEY_IS_NEW_LOCAL_UUID_DEVICES) == 1;
}
bool CAppClient::IsNewInstallDevice() { return settings().getInt(KEY_IS_LOCAL_DATA_EMPTY) == 1; }

int32_t CAppClient::GetNetworkState() { return static_cast<int32_t>(Device::reachability); }

void CAppClient::SetLastReachability() {
  // Zero is skipped, so the last useful type outlives a lost connection: 2 followed by 0 leaves 2.
  if (int32_t state = GetNetworkState()) m_LastAvailableNetworkType = state;
}

uint64_t CAppClient::ServerTime() {
  // The device's time is not remembered here, or a fast device clock would hold up the server's
  // time after the first sync.
  if (!m_LastSyncServerTime) return ServerTime_NEW();
  // After 5000 was returned, a new value of 4800 still gives 5000, until
  // ResetLastReturnedServerTime lifts this floor.
  m_LastReturnedServerTime = std::max(ServerTime_NEW(), m_LastReturnedServerTime);
  return m_LastReturnedServerTime;
}

// Both readings have to change together, since ServerTime_NEW counts from their difference.
// Passing 0 goes back to the device's clock.
void CAppClient::setServerTime(uint64_t milliseconds) {
  m_LastSyncServerTime = milliseconds;
  m_LastSyncClientTime = Utilities::GetClientUTCTimeMillisecond();
}

uint64_t CAppClient::ServerTime_NEW() {
  uint64_t now = Utilities::GetClientUTCTimeMillisecond();
  if (!m_LastSyncServerTime) return now;
  // Adds first because the values are unsigned. If the server told 10000 at device time 7000, then
  // 7500 gives 17500 - 7000 = 10500. Where a clock set far back would make the result negative,
  // std::min makes it 0.
  uint64_t later = m_LastSyncServerTime + now;
  return later - std::min(later, m_LastSyncClientTime);
}

// Reads the identity back after making it, so callers get what the device has stored. While that
// is empty, each call tries again. The reference shows the shared string, which ClearLocalUUID
// empties.
const std::string& CAppClient::LoadUUIDFromLocal() {
  if (uuid_.empty()) {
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
  // Without this, LoadUUIDFromLocal would go on handing out the old identity from its cache.
  uuid_.clear();
  NativeUtility::SaveUUIDToLocal("");
}

void CAppClient::PostPlexaSDKEVTQ(const std::string& type, const Dict& dictionary) {
  PlexaSdkManager::EVTQ(type, dictionary);
}

void CAppClient::SentEVTQLogInfo(const std::string& type, const std::string& json) {
  startRoutine(*UIManager::instance, PostEVTQ(type, json));
}

Routine CAppClient::PostEVTQ(const std::string& type, const std::string& json) {
  // The texts are parameters by value because the routine may outlive the caller's strings. As
  // captures they would die with this temporary lambda; parameters live in the coroutine itself.
  return [](std::string type, std::string json) -> Routine {
    auto request = make<WebRequest>("POST", serviceKey("CAppClient.EVTQ_URL"));
    request->secureOnly = true;
    request->setBody(json);
    request->setHeader("source", "halcyra_p1");
    request->setHeader("project", "kt04");
    request->setHeader("method", "POST");
    request->setHeader("Content-Type", "application/json");
    request->setHeader("type", type);
    request->send();
    co_await request;
  }(type, json);
}

void CAppClient::describe(Class<CAppClient>& c) {
  c.name("CAppClient").base<Object>();
  c.constructor<>();
  c.field<&CAppClient::Inst>();
  c.methods<&CAppClient::Init, &CAppClient::Update, &CAppClient::GetLocalData>();
  c.field<&CAppClient::m_LocalData>();
  c.property<&CAppClient::IsRunning, &CAppClient::setRunning>();
  c.fields<&CAppClient::DeltaTime, &CAppClient::CurrentLevelName, &CAppClient::GasConn,
           &CAppClient::LastUnFocusTime, &CAppClient::UnFocusTotalTime>();
  c.property<&CAppClient::EngineTime>();

  // One value for all instances.
  c.property<[](CAppClient&) { return m_LastAvailableNetworkType; },
             [](CAppClient&, int32_t type) { m_LastAvailableNetworkType = type; }>(
      "m_LastAvailableNetworkType");
  c.methods<&CAppClient::GetNetworkState, &CAppClient::GetLastNetworkState,
            &CAppClient::SetLastReachability, &CAppClient::HasInternetReachability,
            &CAppClient::NetworkNotReachable>();

  c.property<&CAppClient::ServerTime, &CAppClient::setServerTime>();
  c.property<&CAppClient::ServerTime_NEW>();
  c.method<&CAppClient::ResetLastReturnedServerTime>();
  c.function<[] { return 0; }>("GetLastSyncServerTime");
  c.method<&Utilities::GetClientUTCTimeMillisecond>();

  c.methods<&CAppClient::SetupStartupPlayerPrefs, &CAppClient::IsNewLocalUUIDDevice,
            &CAppClient::IsNewInstallDevice, &CAppClient::LoadFirstInstallTime,
            &CAppClient::LoadStartActivateTime, &CAppClient::LoadLaunchTime,
            &CAppClient::LoadUTCToLocalTimeStamp, &CAppClient::LoadIsSendEvtqInstallLog,
            &CAppClient::LoadIsSendEvtqActiveLog>();
  c.function<[] { return PatchMgr::Inst()->GetStartUpdateTime(); }>("LoadStartUpdateTime");
  c.function<[] { return PatchMgr::Inst()->GetUpdateState(); }>("LoadUpdateState");
  c.function<[] { return PatchMgr::Inst()->GetEndUpdateTime(); }>("LoadEndUpdateTime");
  c.function<[] { return PatchMgr::Inst()->GetUpdateUseTime(); }>("LoadUpdateUseTime");

  c.methods<&CAppClient::LoadUUIDFromLocal, &CAppClient::GenerateUUIDIfNotExist,
            &CAppClient::ClearLocalUUID>();

  // A method pointer carries no default arguments, so the declaration's default is given again for
  // the scripts.
  c.method<&CAppClient::PostPlexaSDKEVTQ>().defaults({nullptr});
  c.methods<&CAppClient::SentEVTQLogInfo, &CAppClient::PostEVTQ>();

  // The scripts find these here, too.
  c.methods<&NativeUtility::LoadUUIDFromExternal, &NativeUtility::SaveUUIDToExternal,
            &NativeUtility::SaveAppOpenRecord, &NativeUtility::LoadAppOpenRecord,
            &NativeUtility::SaveOrvoTokenToLocal, &NativeUtility::LoadOrvoTokenFromLocal,
            &NativeUtility::SaveFBTokenToLocal, &NativeUtility::LoadFBTokenFromLocal,
            &NativeUtility::GetAbosolutePath, &NativeUtility::CopyTextToClipboard,
            &NativeUtility::RefreshPicture, &NativeUtility::SaveLastLoginChannelToLocal,
            &NativeUtility::LoadLastLoginChannelFromLocal,
            &NativeUtility::SaveLastOrvoAccountNameToLocal,
            &NativeUtility::LoadLastOrvoAccountNameFromLocal,
            &NativeUtility::SaveLastOrvoAccountPwdToLocal,
            &NativeUtility::LoadLastOrvoAccountPwdFromLocal, &NativeUtility::SaveBirthdayToLocal,
            &NativeUtility::LoadBirthdayFromLocal>();
}

}  // namespace kvrn
