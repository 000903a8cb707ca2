// The launch window: brings the client from its first picture to the running game, and shows how
// far it is.
//
//   copy out of the package -> review gate -> update -> new engine -> server addresses -> game
//
// Each step is done elsewhere, most of them by PatchMgr. The window starts it, watches it once a
// frame, and answers its failures with a dialog. One class with a source file for each topic.
#pragma once

#include <map>

#include "engine/frame/routine.h"
#include "engine/text/text_layout.h"

namespace engine {
class Label;
}

namespace kvrn {

using namespace engine;

class CLaunchMessageBox;
class CLaunchProgressBar;
class IPPort;
class LocalData;
enum class EnumEnginePatchResult : int32_t;
enum class EnumPatchResult : int32_t;

class CLaunchPatchWnd final : public Component {
 public:
  static void describe(Class<CLaunchPatchWnd>& c);

  static inline Ref<CLaunchPatchWnd> Inst;

  using Action = Callback<void()>;
  // What the stores' review says of this version.
  enum class EAuditStats { ePass, eAuditing, eNotPass };

  // --- The way to the game (launch_patch_wnd.cpp) ---
  void Init() { SetPatchMessage(""); }
  // Shows the window for one frame, so that it is there at once when it is needed.
  Routine WarmUpBackground();
  void StartLaunch();
  void CheckPatch();
  void CheckEnginePatch();
  void ReDownLoadEngineVersion();
  void ReDownLoadEngine();
  void ConfirmEngineDownload();
  void LaunchGame();
  // Opens the page of the newest package, and quits.
  void TryDownLoadNewVersion();
  void TryJump2AppStore();
  void Quit();

  bool IsDevelopmentBuild();
  bool CanSkipCodePath() { return IsDevelopmentBuild(); }
  bool IsMiniClientPatched() { return true; }
  void SetMiniClientPatched() {}
  void ShowMessageBoxFailDownloadPatch();
  void ShowMessageBoxFailDownloadPathOverSea();

  void onStarted() override;
  void onDestroyed() override;

  Ref<SceneObject> m_NewLoading;
  Ref<Label> m_PatchMessageText;
  Ref<CLaunchMessageBox> m_MessageBox;
  Ref<CLaunchProgressBar> m_ProgressBar;
  Ref<SceneObject> m_Root;       // of the whole launch interface
  Ref<SceneObject> m_NoticeWnd;  // with "ContentText" in it
  Ref<LocalData> m_LocalData;
  RoutineHandle m_LoadBuildConfigCo;  // is waited for before the first request
  bool m_PreventLogin = false;

  // --- What it shows (launch_patch_wnd_display.cpp) ---
  enum class EnumLaunchModule : int32_t { ExtractABB, CopyResource, PatchStartUp, LaunchGame };

  // How far one of the four parts is, 0..1.
  void SetProgress(EnumLaunchModule module, float progress);
  void SetProgress(float progress);  // of the bar itself
  float m_CurProgress();
  void SetPatchMessage(const std::string& text);
  // The message is shown as it is; "" stands for the usual title and labels. Only buttons with an
  // action are there.
  void ShowMessageBox(const std::string& msg, const Action& okAction, const Action& cancelAction,
                      const std::string& titleKey = "",
                      TextAnchor alignment = TextAnchor::MiddleCenter,
                      const std::string& okKey = "", const std::string& cancelKey = "");
  void CloseMessageBox();
  Routine ActiveMessageBoxCoroutine();
  Routine LoadLanguagesData(const Action& action);
  std::string GetLanguage_String(const std::string& language, const std::string& key);
  // "Downloading (1.5MB / 20.0MB)…"
  static std::string downloadText(const std::string& language, double done, double total);

  std::map<std::string, std::map<std::string, std::string>> m_LanguageDirtionary;

  // --- Where the game servers are (launch_patch_wnd_servers.cpp) ---
  // The results stand in Utilities. Nothing is shown, and the launch goes on with what there is.
  Routine CheckIPConfigVersion();
  Routine CheckServerGroupIP();
  Routine LoadLocalLoginList();
  static bool ProcessLocalCacheLoginList();
  static bool SetupLocalLoginListEncryptBytes(Bytes buff);
  // "10.0.0.1:9001,9002;10.0.0.2:9001". One wrong entry makes the whole text wrong.
  static bool ParseServerGroups(const std::string& content, std::vector<Ref<IPPort>>& serverGroups);
  static bool IsIPAndPortValid(const std::string& ip, int32_t port);
  static void SetupLoginIPAndPort(std::vector<Ref<IPPort>> serverGroups);
  static void SaveLoginList(const std::string& serverGroupID, const std::string& text);
  static std::optional<std::string> LoadLoginList(const std::string& serverGroupID);
  static void SetupLoginListSavedData(const std::string& serverGroupID);
  static std::string GetIPConfigURL(bool backup);
  static std::string GetServerListURLFormat() { return GetServerListURLFormatOverCN(); }
  static std::string GetServerListURLFormatOverCN();
  static std::string GetServerListURLFormatOverSea();
  // The id when a file may be named after it, else "".
  static std::string usableGroupId(const std::string& serverGroupID);

 private:
  static void describeDisplay(Class<CLaunchPatchWnd>& c);
  static void describeServers(Class<CLaunchPatchWnd>& c);

  std::string text(const std::string& key);  // in the player's language
  Action quit();

  Routine StartLaunchCoroutine();
  bool isPrepared(int32_t result, const std::string& event);
  Routine CheckAudit();
  bool PreventPlayerLogin();
  Routine SyncPatchProgress();
  void answer(EnumPatchResult result);
  // An event that tells who the player is and how he is connected.
  static void postWithBody(const char* event);
  Routine SyncEnginePatchProgress();
  void answer(EnumEnginePatchResult result);
  Routine LaunchGameCoroutine();
  void CreateEventSystem();
  Routine TryDownloadNewVersionCoroutine();

  std::map<EnumLaunchModule, float> m_CurProgressDic;
  RoutineHandle m_TryDownLoadCoroutine;
};

}  // namespace kvrn
