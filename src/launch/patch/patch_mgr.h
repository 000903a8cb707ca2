// Brings the content up to date: at every start, and while the game runs.
//
//   startRoutine(*this, PatchMgr::Inst()->StartUp(this));
//   ...
//   if (PatchMgr::Inst()->Status == EnumPatchStatus::Done) use(PatchMgr::Inst()->Result);
//
// What an update brings lies in the patch folder and goes before the content that was installed.
// One class with a source file for each topic. Main thread only; one routine at a time.
#pragma once

#include <memory>
#include <mutex>

#include "engine/base/date_time.h"
#include "engine/base/random.h"
#include "engine/object/callback.h"
#include "launch/patch/checksum_list.h"
#include "launch/patch/package_builder.h"

namespace engine {
class Bundle;
class Component;
class File;
class Routine;
class RunningRoutine;
class WebRequest;
}  // namespace engine

namespace kvrn {

using namespace engine;

class LocalData;
class VersionCheckManager;

enum class EnumPatchStatus : int32_t {
  CheckVersion,
  CheckPatchList,
  ConfirmDownloadPatch,  // waits for ConfirmDownloadPatch()
  DownloadPatch,
  Done
};
enum class EnumPatchResult : int32_t {
  Succeeded,
  FailedDownloadRemoteVersion,
  FailedNeedReinstall,  // this build is too old for the content
  FailedDownloadPatchList,
  FailedParsePatchList,
  FailedDownloadPatch,
  FailedUnknown,
  FailedNewPatch,  // only while the game runs: there is newer content
  FailedNeedTransfer,
  FailedDownloadRemoteVersionContinue  // the start goes on with the content that is there
};
enum class EnumDownloadRemoteVersionReason : int32_t { StartUp, CheckMinEngineVersion };
enum class EnumFilePatchStatus : int32_t { NotPatched, Patched, Deleted };

enum class EnumCopySyncLoadFileStatus : int32_t { CopyFile, Done };
enum class EnumCopySyncLoadFileResult : int32_t { Succeeded, NoMoreDiskSpace, Failed };
enum class EnumExtractABBFileStatus : int32_t { CopyFile, Done };
enum class EnumExtractABBFileResult : int32_t { Succeeded, NoMoreDiskSpace, Failed };

enum class EnumEnginePatchStatus : int32_t {
  None,
  CheckEngineVersion,
  DownloadEngine,
  UnzipEngine,
  Done
};
enum class EnumEnginePatchResult : int32_t {
  None,
  Succeeded,        // nothing to do
  ConfirmDownload,  // the player has to agree
  FailedDownloadEngineVersion,
  FailedDownloadEngine,
  FailedUnzipEngine,
  SuccUnzipEngine,  // the next start uses the new engine
  NoMoreDiskSpace
};

// A file that is being written.
class PatchFile final : public Object {
 public:
  static void describe(Class<PatchFile>& c);
  explicit PatchFile(std::unique_ptr<File> file);
  ~PatchFile();

  std::unique_ptr<File> file;
};

class PatchMgr final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<PatchMgr>& c);
  PatchMgr();
  ~PatchMgr();

  static PatchMgr* Inst();

  using Texts = std::map<std::string, std::string>;

  // --- The update at the start (patch_mgr.cpp) ---
  Routine StartUp(Component* host);
  // In its place when nobody asks for updates: uses what earlier ones have brought.
  void StartUpPreProcessPatch();
  // Ends with manager->OnVersionCheckFinish().
  Routine CheckMinEngineVersion(VersionCheckManager* manager);
  void ConfirmDownloadPatch();
  int32_t NeedDownloadSize();  // in bytes
  int32_t DownloadedSize();
  // Ends the update with this result when a step has failed.
  bool CheckError(EnumPatchResult result);
  void Reset();

  EnumPatchStatus Status = EnumPatchStatus::CheckVersion;
  EnumPatchResult Result = EnumPatchResult::Succeeded;  // once the status is Done
  bool m_Error = false;
  bool m_DownloadConfirmed = false;

  DateTime StartUpdateTime();
  void setStartUpdateTime(const DateTime& time);
  DateTime EndUpdateTime();
  void setEndUpdateTime(const DateTime& time);
  int32_t GetUpdateState();  // 1 after a download that has succeeded, else -1
  uint32_t GetStartUpdateTime();
  uint32_t GetEndUpdateTime();
  uint32_t GetUpdateUseTime();
  uint32_t ConvertToTimestamp(const DateTime& time);  // seconds since 1970

  bool IsUpdateSucceeded = false;
  DateTime m_StartUpdateTime, m_EndUpdateTime;
  DateTime StartGameTime;
  uint32_t StartActivateTime = 0;

  // What the events of the start have in common.
  Dict GetEventPostData();
  std::string GetClientChannel();
  std::string SafeGetClientChannelCN();
  void SafePrintAppChanelCN();

  static constexpr int32_t Pack_Head_Size = PackageHeader::size;
  static inline const std::string ENGINE_VERSION_KEY = "EngineVersion";
  static inline const std::string GAME_VERSION_KEY = "GameVersion";
  static inline const std::string PATCH_VERSION_KEY = "PatchVersion";
  const std::string VERSION_FILENAME = "version.txt";
  const std::string CHECKSUM_FILENAME = "checksum.asset";
  const std::string CHECKSUM_BUNDLE_NAME = "checksum.asset.assetbundle";
  const std::string CODE_BUNDLE_PATH = "assets/res/code.bytes.assetbundle";
  const std::string LOCAL_PATCH_DIR;  // ends with "/"
  // Missing while files of two versions lie there.
  const std::string versionFile_ = LOCAL_PATCH_DIR + VERSION_FILENAME;
  // Which application the files there complete.
  const std::string applicationFile_ = LOCAL_PATCH_DIR + "application.txt";
  // Where the content comes from when the build's configuration doesn't say it.
  const std::string REMOTE_VERSION_URL, BACKUP_REMOTE_VERSION_URL;
  const std::string REMOTE_GAME_BASE_URL, BACKUP_REMOTE_GAME_BASE_URL;
  const std::string REMOTE_PATCH_BASE_URL, BACKUP_REMOTE_PATCH_BASE_URL;

  // --- Versions (patch_mgr_versions.cpp) ---
  void LoadLocalVersion();
  int32_t EngineVersion();    // -1 for a development build
  std::string GameVersion();  // "245p17", the game's and the patch's, or "Development Build"
  bool NeedDownLoadResource();
  // What an update has brought is newer than the installed content.
  bool isPatched() const;
  void RemoveDir(const std::string& name);  // below the persistent data folder
  std::string GetRemoteVersionURL(bool backup);
  std::string GetRemoteVersionURL(const std::string& format);
  Routine DownloadRemoteVersionCoroutine(EnumDownloadRemoteVersionReason reason);
  bool ParseVersion(const std::string& text, int32_t& minEngineVersion, int32_t& gameVersion,
                    int32_t& patchVersion);
  std::string GetVersionInfo(const std::optional<Texts>& members, const std::string& key);
  std::string GetRandomURLParam();

  int32_t m_LocalEngineVersion = 0, m_LocalGameVersion = 0, m_LocalPatchVersion = 0;
  int32_t m_RemoteMinEngineVersion = 0, m_RemoteGameVersion = 0, m_RemotePatchVersion = 0;
  Random m_Random;

  // --- Checksum lists and the plan of a download (patch_mgr_checksums.cpp) ---
  using OnList = Callback<void(const ChecksumMap&, const PackageMetaInfo&)>;
  using OnRemoteList =
      Callback<void(const ChecksumMap&, const PackageMetaInfo&, const std::string& codeVersionInfo,
                    const std::string& packageDLCInfo)>;

  // The two halves of the MD5.
  void CalculateChecksum(const Bytes& bytes, uint64_t& checksum1, uint64_t& checksum2);
  void CalculateChecksum(const Bytes& bytes, int32_t start, int32_t count, uint64_t& checksum1,
                         uint64_t& checksum2);
  ChecksumMap ParseChecksumAsset(CResourceCheckSumData* asset);
  ChecksumMap ParseChecksumFile(const std::string& path);
  Routine LoadChecksumAssetFromPath(const std::string& path, const OnList& onSuccess,
                                    const Callback<void()>& onFailed);
  Routine LoadChecksumAssetFromURL(const std::string& url, const OnRemoteList& onSuccess,
                                   const Callback<void(const std::string& error)>& onFailed);
  Ref<Bundle> AssetBundleFromWWW(WebRequest* request);
  Routine LoadLocalChecksumFile(Component* host);
  Routine DownloadRemoteChecksumFileCoroutine(Component* host);
  std::string GetRemoteGameBaseURL();
  std::string GetBackupRemoteGameBaseURL();
  std::string GetRemotePatchBaseURL();
  std::string GetBackupRemotePatchBaseURL();
  ChecksumMap MergeChecksumInfo(const ChecksumMap& base, const ChecksumMap& patch);
  // Sets m_Error when the lists make no sense; the plan then stays as it was.
  void GenPatchList();

  // Where to cut a file out of its package.
  struct DownloadFileInfo {
    static void describe(Class<DownloadFileInfo>& c);
    CheckSumData fileinfo;
    int32_t offset = 0;
  };

  ChecksumMap m_LocalChecksumInfo;         // the installed content
  ChecksumMap m_LocalPatchedChecksumInfo;  // what the last update has changed in it
  ChecksumMap m_RemoteChecksumInfo, m_RemotePatchedChecksumInfo;
  ChecksumMap m_RemoteFinalChecksumInfo;  // both together: the new content
  PackageMetaInfo m_RemotePackageMetaInfo, m_RemotePatchedPackageMetaInfo;
  // The plan.
  std::map<std::string, int32_t> m_NeedDownloadPackageSize;
  std::map<std::string, std::vector<DownloadFileInfo>> m_NeedDownloadPackage2FileInfo;
  bool m_NeedDownloadCode = false;
  int32_t m_NeedDownloadTotalSize = 0;
  Ref<WebRequest> m_WWW;

  // --- Packages (patch_mgr_packages.cpp) ---
  // Adds the files of one remote list to where the files are and how large the packages are.
  void BuildPackageInfo(const ChecksumMap& list, const PackageMetaInfo& limits, bool isPatch,
                        InOut<std::map<std::string, int32_t>> packageSizes,
                        InOut<std::map<std::string, FilePackageInfo>> places);

  // --- Download (patch_mgr_download.cpp) ---
  Routine DownloadPatchCoroutine(Component* host);
  // The finished request is in m_WWW.
  Routine DownloadFile(const std::string& url, const std::string& backupUrl, int32_t size);
  // Fetches a package, or the code, and puts its files into the patch folder.
  struct Package {
    std::string name;
    bool isPatch = false, isCode = false;
    int32_t size = 0;
    std::vector<DownloadFileInfo> files;
  };
  Routine fetch(Package package);
  bool WriteAllBytes(const std::string& path, const Bytes& bytes);
  bool WriteAllBytes(const std::string& path, const Bytes& bytes, int32_t start, int32_t count);
  Ref<PatchFile> CreateOrOpenFile(const std::string& path);
  void CreateDirIfNotExist(const std::string& path);
  // Called after every write of an update. Devices that back up application data may leave the file
  // out.
  void SetFileNoBackup(const std::string& path);
  // Makes the new content the one that counts. Sets m_Error, and leaves the version as it is, when
  // that can't be written down.
  void UpdateVersion();

  int32_t m_CurrentDownloadSize = 0, m_DownloadedSize = 0;

  // --- Which file is the current one (patch_mgr_routes.cpp) ---
  void InitializeResourceManager();
  // The same, with a large game's lists read beside the frames.
  Routine initializeOverFrames();
  void InitializeAssetBundleManager();
  void ReInitializeAssetBundleManager(const std::string& manifestPath,
                                      const std::string& routePath);
  // False, with an error line, when one of the two can't be read.
  bool useBundles(const std::string& manifestPath, const std::string& routePath);
  void GenPatchedDict();
  void GenerateNewRouteMap();
  // By the exact name.
  EnumFilePatchStatus GetFilePatchStatus(const std::string& filename);
  std::string PatchPath();  // ends with "/"

  std::map<std::string, bool> m_PatchedDict;  // whether the file is gone
  Ref<Bundle> _manifestBundle, _routeAssetBundle;

  // --- Configuration of the start (patch_mgr_configuration.cpp) ---
  Routine LoadBuildConfig(const Callback<void(bool loaded)>& action);
  std::string GetBuildConfig(const std::string& key);  // "" with an error line when it is missing
  std::string GetBuildConfigWithDefaultValue(const std::string& key, const std::string& value);
  std::string GetPublicNoticeURL(bool isBackup, const std::string& backupKey,
                                 const std::string& key);
  std::string _GetPublicNoticeURL(const std::string& baseURL);
  // On for nearly every device: one try in place of three, and then on with what is there.
  bool HasVersionFailSkipFlag();
  bool HasVersionFailSkipFlagNewWay(float ratio, std::string& lastTwoUUID, int32_t& num,
                                    float& pivot);
  bool HasStartupBoostFlag();
  bool HasNetworkFlag();
  void SetLanguageDictionary(const std::map<std::string, Texts>& dictionary);
  std::string GetLanguage_String(const std::string& language, const std::string& key);
  Routine LoadLocalData(const Callback<void()>& action);
  Routine AsyncLocalConfig(const Callback<void(const Ref<LocalData>&)>& action);
  Ref<LocalData> GetLocalData();
  Routine LoadLocalIPConfig();
  std::string LoadIPConfigNew();
  std::string LoadIPConfigOld();
  std::optional<Texts> SafeDeserialize(const std::string& text);
  std::string GetLocalIPConfigData(const std::string& key);
  void SaveIPConfig(const Texts& data);
  void SaveIPConfigNew(const Texts& data);
  void SaveIPConfigOld(const Texts& data);

  const std::string BuildConfigPath = "build_config.json";
  Texts m_BuildConfig;
  std::optional<std::map<std::string, Texts>> m_LanguageDictionary;
  std::string m_Language = "EN";
  Ref<LocalData> m_LocalData;
  std::optional<Texts> m_IPConfig;
  bool _versionFailSkipFlagPrinted = false;

  // --- Copies out of the package (patch_mgr_extraction.cpp) ---
  bool NeedCopySyncLoadResource();
  Routine CopySyncLoadResource_New(Component* runner);
  static void forgetCopy();  // the next start makes it anew
  // Whether the storage has less room than that; not when the device can't say.
  static bool lacksSpace(double megabytes);
  bool NeedExtractABBResources();
  Routine ExtractABBResources();
  void RemoveGameCacheIfNeeded();
  static std::string SyncLoadPath();
  static std::string MediaPath();
  static std::string GameCachePath();
  std::optional<std::vector<std::string>> ReadFileLines(const std::string& path);
  void DeleteDirectory(const std::string& targetDir);
  void DeleteFileContent(const std::string& targetDir);

  EnumCopySyncLoadFileStatus CopySyncLoadFileStatus = EnumCopySyncLoadFileStatus::CopyFile;
  EnumCopySyncLoadFileResult CopySyncLoadFileResult = EnumCopySyncLoadFileResult::Succeeded;
  float CopySyncLoadFileProgress = 0;

  EnumExtractABBFileStatus ExtractABBFileStatus();
  void setExtractABBFileStatus(EnumExtractABBFileStatus status);
  EnumExtractABBFileResult ExtractABBFileResult();
  void setExtractABBFileResult(EnumExtractABBFileResult result);
  float ExtractaABBFileProgress = 0;
  std::mutex _lockObject;  // for the two below
  EnumExtractABBFileStatus _extractABBFileStatus = EnumExtractABBFileStatus::CopyFile;
  EnumExtractABBFileResult _extractABBFileResult = EnumExtractABBFileResult::Succeeded;

  // --- A new engine (patch_mgr_engine.cpp) ---
  Routine StartProccessEnginePatch(Component* runner);
  Routine DownloadRemoteEngineVersionCoroutine(Component* runner);
  Routine DownloadEnginePatch(Component* runner);
  Routine ConfirmEngineDownLoad();
  void CheckEngineEnd();
  void CleanEnginePatch();
  void UnZipPatch(const Bytes& archive);
  uint32_t GetCurrentTimestamp();
  uint64_t EngineTotalSize();
  uint64_t CurEngineDownloadSize();
  float EngineDownloadProgress();
  float EngineUnZipProcess();
  void setEngineUnZipProcess(float progress);
  std::string EnginePatchErrorMsg();
  void setEnginePatchErrorMsg(const std::string& message);

  const std::string RUNTIME_PATCH_DIR;  // ends with "/"
  EnumEnginePatchStatus EngineStatus = EnumEnginePatchStatus::None;
  EnumEnginePatchResult EngineResult = EnumEnginePatchResult::None;
  std::string m_EnginPatchVersion;
  uint64_t m_EngineTotalSize = 1, m_CurEngineDownloadSize = 0;
  Ref<WebRequest> m_EngineDownloadRequest;
  std::mutex processLock, unzipErrorLock;  // each for one of the two below
  float __EngineUnZipProcess = 0;
  std::string m_enginePatchErrorMsg;

  // --- The way to the store (patch_mgr_store.cpp) ---
  Routine DownloadJump2AppstoreInfoIfNeeded();
  void DownloadJump2AppstoreInfoCN(const Callback<void(bool)>& action);
  Routine DownloadJump2AppstoreInfoCNInternal(const Callback<void(bool)>& action);
  std::optional<std::string> GetAndroidApkUrlCN();
  bool GetJumpAppstoreExtraInfo(std::string& url);
  bool TryJump2AppStore();
  bool TryJump2AppStoreCN();
  bool TryJump2AppStoreCN_Android(const std::string& url);
  void Jump2AppStoreCN_TapTap();
  bool TryJump2AppStoreOverSea();

  std::string m_JumpToAppstoreInfo;

  // --- The update of a running game (patch_mgr_hotfix.cpp) ---
  using OnConfirm = Callback<void(int32_t bytes)>;
  using OnFinal = Callback<void(bool succeeded)>;
  // Comes after the one that runs. One that waits for ConfirmDownloadPatch(), or would have to,
  // ends then: the player is asked for the last one alone.
  void UpdateHotfix(int32_t remoteGameVersion, int32_t remotePatchVersion,
                    const OnConfirm& confirmAction, const OnFinal& finalAction);
  Routine UpdateHotfixInternal(const OnConfirm& confirmAction, const OnFinal& finalAction);
  Routine SyncHotfixProgress();

 private:
  void loadWholeVersion();
  bool completesThisApplication() const;
  // From now on the files of the last whole update go before the installed ones.
  void useLocalContent();
  Routine useLocalContentOverFrames();
  // The next update goes on with the files, and until then they count for nothing.
  bool forgetVersion();
  // The next start brings an archive anew that can't be read.
  void noteDamaged(const std::string& path);
  static const bool hearsOfDamage_;
  void deleteUselessFiles();
  Routine compareVersions();
  bool goesOnWithoutVersion(const std::string& event);
  void finish(EnumPatchResult result);
  void finishTooOld();

  std::string takeList(Bundle* bundle, Ref<CResourceCheckSumData>& asset, ChecksumMap& list);
  // Forgets the version first, until UpdateVersion ends.
  bool writeUnfinished(const std::string& path, const Bytes& bytes, int32_t start, int32_t count);
  // Into a folder of its own, where it stays until the next start.
  void putAside(const std::string& path);
  static inline const std::string kReplaced = "patch_replaced";
  std::string baseUrl(const std::string& key, const std::string& builtIn, bool isPatch);
  bool isInPatchFolder(const CheckSumData& file);
  static ByteView partOf(const Bytes& bytes, int32_t start, int32_t count);  // throws beyond them

  static Routine updateHotfix(Ref<PatchMgr> self, OnConfirm confirmAction, OnFinal finalAction);
  Ref<RunningRoutine> hotfixUpdate_;  // the last one that was asked for
  int32_t hotfixRequests_ = 0;
  int32_t hotfixTurn_ = 0;  // which of them runs

  // Each topic's own part of the description, in its source file.
  static void describeVersions(Class<PatchMgr>& c);
  static void describeChecksums(Class<PatchMgr>& c);
  static void describePackages(Class<PatchMgr>& c);
  static void describeDownload(Class<PatchMgr>& c);
  static void describeRoutes(Class<PatchMgr>& c);
  static void describeConfiguration(Class<PatchMgr>& c);
  static void describeExtraction(Class<PatchMgr>& c);
  static void describeEngine(Class<PatchMgr>& c);
  static void describeStore(Class<PatchMgr>& c);
  static void describeHotfix(Class<PatchMgr>& c);
};

}  // namespace kvrn
