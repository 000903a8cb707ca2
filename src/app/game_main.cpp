/*
 * Ties the engine's events to the client and the scripts. Awake2 builds the script environment
 * first and the client after it; from then on each frame updates the record, the client and the
 * scripts, in that order. GameLauncher later has the script archive opened and StartUp called. The
 * remaining methods answer the scripts, mostly by passing a question on to the client, the patch
 * manager or the country service, and changing a failure into a plain value. Leaving the game goes
 * through the focus, pause and quit events, which also keep the time away and the record up to
 * date.
 */
#include "app/game_main.h"

#include <thread>

#include "app/app_client.h"
#include "app/loading/loading_wnds.h"
#include "core/bin_design_data_loader.h"
#include "core/client_version.h"
#include "core/engine_setting.h"
#include "core/global_switch_manager.h"
#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/script/lua_host_manager.h"
#include "core/time/time_tracker.h"
#include "engine/base/files.h"
#include "engine/base/numbers.h"
#include "engine/base/settings.h"
#include "engine/frame/clock.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"
#include "net/ip_country_service_mgr.h"
#include "platform/crash_reports.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// Relative on purpose: the same text names the file to the patch manager and is appended to either
// folder, shipped or patched.
constexpr const char* kScriptArchive = "assets/res/syncload/kvrnlua.assetbundle";

// Text that is no number gives -1, which the scripts then see as the version.
int32_t versionNumber(std::string_view text) { return parseInteger<int32_t>(text).value_or(-1); }

// "245p17" as 245 and 17. Without a game version there is no patch version either.
std::pair<std::string, std::string> contentVersion() {
  std::string text = PatchMgr::Inst()->GameVersion();
  size_t mark = text.find('p');
  // "245" without a mark gives neither part, and neither does "p17".
  if (mark == text.npos || mark == 0) return {};
  return {text.substr(0, mark), text.substr(mark + 1)};
}

uint32_t roundedSeconds(uint64_t milliseconds) {
  // Rounds to the nearest second: 1499 gives 1, and 1500 gives 2.
  return static_cast<uint32_t>(static_cast<double>(milliseconds) / 1000 + 0.5);
}

}  // namespace

// --- Life ---

void GameMain::Awake2() {
  trace("GameMain::Awake2 init AppClient begin");
  // Has to look at Inst before this object takes its place.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
  // Must come before the client's Init, which starts the network: its thread asks IsRunning and
  // would otherwise find the game already over.
  CAppClient::setRunning(true);
  LuaHostManager::CreateLuaEnv();
  D::Log("Init LuaEnv Success !");
  LuaHostManager::InitSearchPath();
  D::Log("Begin global lua RegFunctions!");
  object().surviveSceneChanges();
  LuaHostManager::RegisterCFunction();
  D::Log("End global lua RegFunctions!");
  m_App = make<CAppClient>();
  m_App->Init();
  D::Log("============ GameMain Awake ============");
  // The game also runs when nobody takes its reports.
  D::guarded([] { CrashRelayCrashReporter::Instance()->Initialize(); });
  trace("GameMain::Awake2 init AppClient end");
  D::guarded([] { CAppClient::PostPlexaSDKEVTQ("Activation"); });
}

void GameMain::onStarted() {
  LuaHostManager::RegPlatform();
  D::Log("============ GameMain Starting ============");
}

void GameMain::onUpdate() {
  auto& clock = engine::clock();
  saveRecord();
  // Set anew in every frame, so a scale given to the clock elsewhere lasts until the next frame at
  // most. To change it for longer, change the UI manager's value.
  clock.setTimeScale(UIManager::s_TimeScale);
  if (Ref<CAppClient> app = m_App) app->Update();  // scripts may replace it meanwhile
  const int32_t limit = std::min(EngineSetting::eDefaultFPS, 60);
  if (EngineSetting::s_EnableFPSLimit && limit > 0) {
    // The unscaled time is needed here, since the limit concerns real frames even when the game's
    // time is slowed or stopped.
    LimitFPS(static_cast<int32_t>(clock.unscaledFrameTime() * 1000), limit);
  }
  LuaHostManager::Tick();
}

// Steers the sleep by the last frame, which already contains the sleep before it. For 30 frames a
// second the target is 33.3 ms: a frame of 20 ms is 13.3 too short and lengthens the sleep by 4
// ms, while one of 40 ms shortens it by 2. The step is at least 1 ms, and the sleep stays between
// 0 and the target. The limit must be above zero, as onUpdate checks.
void GameMain::LimitFPS(int32_t frameTime, int32_t limit) {
  const float target = 1000.0f / static_cast<float>(limit);
  const float excess = static_cast<float>(frameTime) - target;
  const float change = std::max(1.0f, std::abs(excess) * 0.3f);
  m_LimitFPSSleep = std::clamp(m_LimitFPSSleep + (excess > 0 ? -change : change), 0.0f, target);
  Sleep_lua(static_cast<int32_t>(m_LimitFPSSleep));
}

void GameMain::saveRecord() {
  if (LocalData* record = m_App ? m_App->GetLocalData() : nullptr) record->Update();
}

void GameMain::onFocus(bool focused) {
  if (!GlobalSwitchManager::TURN_ON_OnApplicationFocus) return;
  const auto now = static_cast<float>(engine::clock().realTime());
  // The device may only tell that the player is back, when it had left before there was anybody to
  // hear it.
  if (!focused)
    CAppClient::LastUnFocusTime = now;
  else if (hasLostFocus_)
    CAppClient::UnFocusTotalTime += now - CAppClient::LastUnFocusTime;
  // Remembered so that a second notice of the return does not add the same absence again. Leaving
  // at 100 seconds and returning at 130 adds 30, which CAppClient::EngineTime then takes off.
  hasLostFocus_ = !focused;
  notifyGuarded<&LuaNotifyHandler::GameMain_m_lfOnApplicationFocus>(focused);
}

void GameMain::onPause(bool paused) {
  if (!GlobalSwitchManager::TURN_ON_OnApplicationPause) return;
  LuaHostManager::TellOfLateFunctions();  // scripts that came later may wait for this
  notifyGuarded<&LuaNotifyHandler::GameMain_m_lfOnApplicationPause>(paused);
}

// The switch covers the settings and the scripts' notice only; the record is brought up to date in
// either case.
void GameMain::onQuit() {
  if (GlobalSwitchManager::TURN_ON_OnApplicationQuit) {
    settings().save();
    notifyGuarded<&LuaNotifyHandler::GameMain_m_lfOnApplicationQuit>();
  }
  saveRecord();  // the engine stores the settings last of all
}

void GameMain::onDestroyed() {
  StaticLuaCallbacks::SetLuaZipArchive(nullptr);
  // Ends what Awake2 began, so that the network's thread learns that the main object is gone.
  CAppClient::setRunning(false);
  if (LocalData* record = m_App ? m_App->GetLocalData() : nullptr) record->Destroy();
  D::Log("============ GameMain was destroyed ============");
}

// --- Scripts ---

void GameMain::LoadLuaAsset() {
  D::Log("Begin LoadLuaAsset ");
  std::string path = GetSyncLuaPath();
  PatchMgr& patches = *PatchMgr::Inst();
  if (patches.GetFilePatchStatus(kScriptArchive) == EnumFilePatchStatus::Patched) {
    // PatchPath has to end with a separator, because none is added here, unlike in GetSyncLuaPath.
    path = patches.PatchPath() + kScriptArchive;
    // A patched archive that is missing is logged, and the method returns with no archive set; it
    // does not turn to the shipped one.
    if (!fileExists(path)) return D::LogError("LoadLuaAsset failed to locate " + path);
    D::Log("LoadLuaAsset use patched file " + path);
  }
  StaticLuaCallbacks::SetLuaZipArchive(ZipArchive::openFile(path));
  D::Log("End LoadLuaAsset success!");
}

std::string GameMain::GetSyncLuaPath() { return PatchMgr::SyncLoadPath() + "/" + kScriptArchive; }

void GameMain::RunLuaScript_LuaStartup() {
  D::Log("Begin call startup lua script");
  ScriptFunction startUp(LuaHostManager::Find("StartUp").callable());
  if (!startUp) {
    LuaHostManager::DoLuaScript("return StartUp");  // throws when its module is broken
    throw std::runtime_error("the main script has no function \"StartUp\"");
  }
  // Set before the call, so that it also holds when StartUp throws. GameLauncher reads it to tell
  // a failure before the scripts' start from a mistake within it.
  startUpCalled = true;
  startUp();
  LuaHostManager::TellOfLateFunctions();
  D::Log("After call startup lua script");
}

// --- What the scripts ask ---

void GameMain::setClientMainPlayerId(uint64_t id) {
  // Without a main object the number is dropped, not kept for later.
  if (Inst) Inst->m_ulClientMainPlayerId = id;
}

int32_t GameMain::GetAppEngineVersion() { return versionNumber(CClientVersion::VersionInfo()); }
int32_t GameMain::GetAppGameVersion() { return versionNumber(contentVersion().first); }
int32_t GameMain::GetAppPatchVersion() { return versionNumber(contentVersion().second); }
std::string GameMain::GetAppRPCProListVersion() { return CClientVersion::g_RPCProListVersionInfo; }

uint32_t GameMain::g_App_GetGlobalTime() { return roundedSeconds(CAppClient::ServerTime()); }
uint32_t GameMain::g_App_GetGlobalTime_NEW() {
  return roundedSeconds(CAppClient::ServerTime_NEW());
}
void GameMain::g_App_SetGlobalTime(uint64_t milliseconds) {
  CAppClient::setServerTime(milliseconds);
}

int32_t GameMain::Sleep_lua(int32_t ms) {
  // Blocks the calling thread, and with it the frame when called from one. Zero and negative
  // lengths return at once.
  if (ms > 0) std::this_thread::sleep_for(std::chrono::milliseconds(ms));
  return 0;
}

void GameMain::SetHighFrameTarget() {
  // Keeps the former rate for whoever wants to restore it. A second call before that overwrites it
  // with the raised one.
  lazyTargetFrameRate = engine::clock().targetFrameRate();
  engine::clock().setTargetFrameRate(300);
}

double GameMain::bdd_readNumber(int32_t tableId, int32_t keyId, int32_t offset) {
  // Stays 0 when the read fails, so the caller cannot tell a failure from a stored 0.
  // bdd_readString gives no value instead.
  double number = 0;
  D::guarded(
      [&] { number = CBinDesignDataLoaderV2::Instance()->ReadDataNumber(tableId, keyId, offset); });
  return number;
}

std::optional<std::string> GameMain::bdd_readString(int32_t tableId, int32_t keyId,
                                                    int32_t offset) {
  std::optional<std::string> text;
  D::guarded(
      [&] { text = CBinDesignDataLoaderV2::Instance()->ReadDataString(tableId, keyId, offset); });
  return text;
}

// Who asks again meanwhile sees how far the first one is.
static void updateEngine(GameMain& main, const Routine& update) {
  // One handle serves both downloads: while the one for the remote version runs, a request for the
  // engine patch is not started, and the other way round. Once it has ended, the next request
  // starts afresh.
  static RoutineHandle running;
  if (!running || running->ended()) running = startRoutine(main, update);
}

void GameMain::SetLoadingWndTip(const std::string& tip) { CLoadingWnd::Tip = tip; }

void GameMain::describe(Class<GameMain>& c) {
  c.name("GameMain").base<Component>();
  c.field<&GameMain::Inst>();
  c.field<&GameMain::m_App>().stored(false);
  c.field<&GameMain::m_ulClientMainPlayerId>().stored(false);
  c.property<[](GameMain&) { return ClientMainPlayerId(); },
             [](GameMain&, uint64_t id) { setClientMainPlayerId(id); }>("ClientMainPlayerId");
  c.methods<&GameMain::LoadLuaAsset, &GameMain::RunLuaScript_LuaStartup>();

  c.methods<&GameMain::GetAppEngineVersion, &GameMain::GetAppGameVersion,
            &GameMain::GetAppPatchVersion, &GameMain::GetAppRPCProListVersion>();
  c.property<[](GameMain&) { return GetAppEngineVersion(); }>("EngineVersion");
  c.property<[](GameMain&) { return GetAppGameVersion(); }>("GameVersion");
  c.property<[](GameMain&) { return GetAppPatchVersion(); }>("PatchVersion");
  c.property<[](GameMain&) { return GetAppRPCProListVersion(); }>("RPCProListVersion");

  c.methods<&GameMain::g_App_GetGlobalTime, &GameMain::g_App_GetGlobalTime_NEW,
            &GameMain::g_App_SetGlobalTime>();
  c.function<[] { return 0; }>("g_App_GetLastSyncServerTime");
  // Milliseconds since 1970 need more than 32 bits, and a double holds them exactly.
  c.function<[] { return static_cast<double>(Utilities::GetClientUTCTimeMillisecond()); }>(
      "g_App_GetClientUTCTimeMillisecond");
  c.function<[] { return static_cast<double>(CAppClient::ServerTime()); }>(
      "g_App_GetServerTimeMillisecond");
  c.function<[] { return static_cast<double>(CAppClient::ServerTime_NEW()); }>(
      "g_App_GetServerTimeMillisecond_NEW");
  c.method<&GameMain::Sleep_lua>();
  c.field<&GameMain::lazyTargetFrameRate>();
  c.method<&GameMain::SetHighFrameTarget>();

  c.methods<&GameMain::bdd_readNumber, &GameMain::bdd_readString, &GameMain::SetLoadingWndTip>();
  c.function<[](const std::string& text) { D::Log(text); }>("MotorLogOutput");

  using Countries = IPCountryServiceMgr;
  // The country questions need no main object; they are methods of it only in the eyes of the
  // scripts, and the service gives the answers.
  c.method<[](GameMain&) { return Countries::Instance().GetCountryCode(); }>("GetCountryCode");
  c.method<[](GameMain&) { return Countries::Instance().GetRegionCode(); }>("GetRegionCode");
  c.method<[](GameMain&) { return Countries::Instance().GetNativeCountryCode(); }>(
      "GetNativeCountryCode");
  c.method<[](GameMain&) { return Countries::Instance().GetCountryCodeWeb(); }>(
      "GetCountryCodeWeb");
  c.method<[](GameMain&) { return Countries::Instance().GetGeoIPRequestTime(); }>(
      "GetGeoIPRequestTime");

  c.method<[](GameMain& main) {
    updateEngine(main, PatchMgr::Inst()->DownloadRemoteEngineVersionCoroutine(&main));
  }>("StartDownLoadEnginePatch");
  c.method<[](GameMain& main) {
    updateEngine(main, PatchMgr::Inst()->DownloadEnginePatch(&main));
  }>("StartDownLoadEngine");
  c.method<[](GameMain&) { PatchMgr::Inst()->CleanEnginePatch(); }>("BackToBaseEngineVersion");
}

}  // namespace kvrn
