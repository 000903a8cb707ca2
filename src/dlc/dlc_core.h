// Fetches content packages and keeps them on the device.
//
// A package is a set of bundles with a name, the first part of theirs. Each has a version on the
// device and a version that the application, or its latest patch, needs. The server offers files
// that lead from one version to the next.
//
// One class with a source file for each topic. Main thread only, except where it says otherwise.
// For a name that is no plain name of a folder there is an error line, and the answer is that of a
// package that doesn't exist.
#pragma once

#include <mutex>

#include "core/logger.h"
#include "dlc/dlc_records.h"
#include "engine/frame/routine.h"

namespace kvrn {

struct DLCDownload;

enum class DLC_Request_Type : int32_t { Get_Size, Download };

// Those who wait for one event of a request. What one of them throws is logged, and the others
// hear.
template <class... A>
class DLCCallers {
 public:
  void add(Callback<void(A...)> caller) {
    if (caller) callers_.push_back(std::move(caller));
  }
  void tell(A... values) {
    const auto now = callers_;  // others may join meanwhile
    for (auto& caller : now) D::guarded([&] { caller(values...); });
  }

 private:
  std::vector<Callback<void(A...)>> callers_;
};

struct DLCSizeCallers : DLCCallers<float, DLC_GetSize_Result> {
  bool sizeWanted = false;  // else the server's list is all that they need
};

// Whom the running requests for one package answer. Each request has lists of its own, and keeps
// them when the next one begins.
struct DLC_Common_Delegate {
  std::shared_ptr<DLCSizeCallers> getSizeCb;
  std::shared_ptr<DLCCallers<>> downloadBeginCb;
  std::shared_ptr<DLCCallers<const DLC_Downloading_Info&>> downloadingCb;
  std::shared_ptr<DLCCallers<bool, DLC_Download_Detail>> downloadEndCb;
};

// The lock of one kind of request for one package.
struct DLC_Request_State {
  bool doing();  // a lock that nobody has freed ends by itself
  void setDoing(bool doing);

  float startTime = 0;  // when it changed last
  bool mDoing = false;
  uint64_t request = 0;  // the number of the one that holds it
  uint64_t askedAt = 0;  // the moment in which somebody asked last
  std::weak_ptr<DLCDownload> download;
};

class DLCCore {
 public:
  static void describe(Class<DLCCore>& c);

  // --- Settings and places (dlc_core.cpp) ---
  static inline bool FORCE_CLOSE_DLC = false;
  static inline int32_t MAX_TRY_TIMES = 3;  // for each file
  static inline int32_t startVer = 1;       // up to this version nothing is there
  static inline bool USE_FORCE_CANCEL_DOWNLOAD = true;
  static inline bool USE_CHECK_AB_FILE_LIST = true;
  static inline bool isReverseUrl = false;             // ask the second server first
  static inline OnDLCStatistics downLoadStatisticsCb;  // hears of every try
  static constexpr bool isDevelopMode = false;

  static constexpr const char* DLC_LIST_FILE_NAME = "dlc.txt";
  static constexpr const char* Zolo_commonDir = "assetbundles";
  static constexpr const char* dlcPatchJsonName = "dlc_patch.json";
  static constexpr const char* dlcRootDir = "dlc";
  static constexpr const char* dlcVerFileName = "dlc_ver.json";
  static constexpr const char* dlcPackagesDirName = "dlc_packages";
  static constexpr const char* localDLCVerFileName = "local_dlc_ver.txt";
  static constexpr const char* DLCFileListName = "filelist_{0}.txt";

  // Packages are in use: the application doesn't bring all of its content along.
  static bool dlcSwitch();
  static void setDlcSwitch(int32_t value);

  static std::string BasePersistentDataPath();
  static std::string BaseStreamingAssetsPath();
  static std::string PlatformStr();
  static std::string tinkerDLCFullDir();      // what is there
  static std::string tinkerDLCTempFullDir();  // what is being fetched
  static std::string App_CodeVersionInfo();
  static bool IsPublic();
  static bool CheckNetwork();
  // Of a file that may lie inside the application's own package; "" when it can't be read.
  static std::string _LoadPersistOrStreamingAssetsFile(const std::string& path);

  // The version of the content. The writer keeps it for the next start.
  static std::string resSvnVersion();
  static void setResSvnVersion(const std::string& version);
  static int32_t curSvnVersion();  // throws when it is no number

  // Files and folders, for the scripts. Nothing happens when the source is missing.
  static void _MoveDirectory(const std::string& sourceDirPath, const std::string& destDirPath);
  static void _CopyDirectory(const std::string& sourceDirPath, const std::string& destDirPath);
  static void _DeleteExistDirectory(const std::string& path);
  static void _CreateDirectoryIfNotExist(const std::string& path);
  static void _MoveFile(const std::string& sourceFilePath, const std::string& destFilePath);
  static void _CopyFile(const std::string& sourceFilePath, const std::string& destFilePath);
  static void _DeleteExistFile(const std::string& path);

  // --- What is there (dlc_core_state.cpp) ---
  static Ref<DLCVerInfo> localDLCVer();
  static void setLocalDLCVer(const Ref<DLCVerInfo>& info);
  static bool SaveLocalDLCVer(const std::string& specifiedDir);
  static bool SaveABFileList(const std::string& dlcName);
  static void CheckDLCABFilelist(const std::string& dlcName);
  // Whether the file is there, and can be opened when it is a bundle.
  static bool isWholeFile(const std::string& path);
  // A bundle can't be read: the next start clears its package.
  static void noteDamaged(const std::string& path);
  static void ClearOneDLC(const std::string& dlcName);
  static void ClearAllDLC();
  static int32_t GetCurVer(const std::string& dlcName);
  static int32_t _GetRequireDLCVer(const std::string& dlcName);  // 0 unknown, -1 broken
  static DLC_CheckValid_Result CheckValid(const std::string& dlcName);

  // --- What is needed (dlc_core_versions.cpp) ---
  static void UpdateLocalDLCVerByApp();
  static bool CheckChannel(const std::string& newChannel);
  static bool CheckLocalDLCVerByApp(int32_t newCodeVersion);
  static void ParseDLCVersionFromChecksumAsset(const std::string& cdnPackageCodeVersion,
                                               const std::string& cdnPackageDlcVersionStr);
  static void UpdateLocalDLCVerByPatch();
  static bool CheckLocalDLCVerByPatch(int32_t curAppCodeVersion, int32_t newPackageCodeVersion);
  static void _UpdateLocalDLCVer(const std::map<std::string, int32_t>& dlcVerData,
                                 int32_t newAppCodeVersion, int32_t newPackageCodeVersion);
  static void ForceChange_resSvnVersion(const std::string& outResSvnVersion);
  static void ForceChangeBigger_required_v(const std::string& dlcName, int32_t required_v);
  static void ForceChange_required_v(const std::string& dlcName, int32_t required_v);
  static void ForceChange_v(const std::string& dlcName, int32_t v);
  static void ForceChange_min_svn_ver(const std::string& dlcName, int32_t min_svn_ver);

  // --- What the server has (dlc_core_patches.cpp) ---
  static std::string GetDLCPlatformUrl(const std::string& dlcName, const std::string& dlcFilePath);
  static std::string GetBackupDLCPlatformUrl(const std::string& dlcName,
                                             const std::string& dlcFilePath);
  // How much a download would bring. Nobody is answered while packages are off.
  static void GetDownloadSize(const std::string& dlcName, const OnDLCSize& cb);
  // Without a size to reckon it only makes sure that the list is there.
  static void _GetDownloadSize_Internal(const std::string& dlcName, const OnDLCSize& cb,
                                        bool noCalSize);
  using OnListFetched = Callback<void(DLC_DownLoadJson_Result)>;
  static void _DownloadDLCJsonFile(const std::string& dlcName, const OnListFetched& cb);
  // The list that was fetched before, when it still serves.
  static std::optional<DLCListConfig> _CheckDLCJsonValid(const std::string& dlcName,
                                                         const Callback<void()>& errorCallback);
  // The files that lead from the version on the device to the newest one that it may use. Throws
  // for a list that can't be used.
  static std::vector<DLCListItem> _GetNeedPatchListByLocalDLCVer(const std::string& dlcName,
                                                                 const DLCListConfig& dlcPatchJson);
  static std::vector<DLCListItem> _GetNeedPatchList(const std::string& dlcName,
                                                    const DLCListConfig& dlcPatchJson);
  static inline std::map<std::string, DLCListConfig> cacheDLCJson;

  // --- Downloads (dlc_core_download.cpp) ---
  // Brings a package up to date. Nobody is answered while packages are off.
  static void Download(const std::string& dlcName, const OnDLCBegin& downloadBegin,
                       const OnDLCProgress& downloading, const OnDLCEnd& downloadEnd);
  // Ends the downloads that were asked for until now.
  static bool ForceCancelDownload();
  static void setForceCancelDownload(bool cancel);
  static constexpr float downloadFileTimeout = 8;      // seconds in which more than
  static constexpr float minTimeoutDownloadBytes = 5;  // so many bytes must come

  // --- Requests (dlc_core_requests.cpp) ---
  static bool _IsLocking(DLC_Request_Type type, const std::string& dlcName);
  static DLC_Common_Delegate& GetCommonDelegate(const std::string& dlcName);
  static void StopDoingTask_getSize(const std::string& dlcName);
  static void StopDoingTask_download(const std::string& dlcName);
  // The number of the request that runs, 0 for none. No two requests share one, and one that joins
  // another has none.
  static uint64_t runningRequest(DLC_Request_Type type, const std::string& dlcName);
  // Ends that request, unheard, and frees its lock. Nothing happens when it has ended.
  static void abandonRequest(DLC_Request_Type type, const std::string& dlcName, uint64_t request);

  // Whether it can be the name of a package, and of its folder. Logs an error otherwise.
  static bool isPackageName(const std::string& dlcName);
  static std::string contentFolder(const std::string& dlcName);
  static std::string downloadFolder(const std::string& dlcName);

  // Guards the state file, and the folders of the packages.
  static inline std::recursive_mutex DLCVerInfoLockObj;

 private:
  static void describeState(Class<DLCCore>& c);
  static void describeVersions(Class<DLCCore>& c);
  static void describePatches(Class<DLCCore>& c);
  static void describeDownload(Class<DLCCore>& c);
  static void describeRequests(Class<DLCCore>& c);

  // --- What is there ---
  // Read from its file as long as there is none.
  static const Ref<DLCVerInfo>& state();
  static void clearOne(const std::string& dlcName, bool keepDownload);
  static void clearAll();
  // None, or the entry of a package.
  static DLCVerItem* entryOf(const std::string& dlcName);
  // The same, made when missing, for a change.
  static DLCVerItem& entryFor(const std::string& dlcName);
  static void forceChange(const std::string& dlcName, int32_t DLCVerItem::*field, int32_t value,
                          const char* operation);
  // What the latest patch or the application says, whatever was cleared; 0 when neither names it.
  static int32_t neededVersion(const std::string& dlcName);
  // Since a moment of the count below.
  static bool wasCleared(const std::string& dlcName, uint64_t since);

  // Writes what the record was when it was saved last; any thread.
  static bool writeState(const std::string& folder);

  static inline Ref<DLCVerInfo> mLocalDLCVer;
  static inline std::string stateText_;                      // "" when all was cleared
  static inline std::map<std::string, uint64_t> clearedAt_;  // by the names of content folders
  static inline uint64_t allClearedAt_ = 0;
  static inline std::atomic<uint64_t> lastClearedAt_ = 0;  // whichever it was
  // Counts requests, cancels and clears, so that each knows what came after it.
  static inline std::atomic<uint64_t> moment_ = 0;

  static inline std::optional<std::string> m_ResSvnVersion;  // none until somebody asks
  static inline int32_t newPackageCodeVersion = 0;           // of the newest patch, 0 for none
  static inline std::string newPackageDlcVersionStr;

  // --- Requests ---
  static uint64_t _LockRequest(DLC_Request_Type type, const std::string& dlcName);
  static void unlockRequest(DLC_Request_Type type, const std::string& dlcName, uint64_t request);
  static void _GetDownloadSize(std::string dlcName, uint64_t request,
                               std::shared_ptr<DLCSizeCallers> callers);

  static inline std::map<std::string, DLC_Request_State> getsizeState, downloadState;
  static inline std::map<std::string, DLC_Common_Delegate> commonDelegateMap;
  static inline std::map<std::string, RoutineHandle> doingRoutines_getSize, doingRoutines_download;

  // --- Downloads ---
  using Run = std::shared_ptr<DLCDownload>;
  static void _Download(const Run& run);
  static void _DownloadDLCFiles(const Run& run, const DLCListConfig& dlcPatchJson);
  static void end(const Run& run, DLC_Download_Detail detail);
  static bool isCancelled(const DLCDownload& run);
  static Routine _InternalDownloadDLC(Run run);
  static Routine downloadAndApply(Run run);
  static Routine transfer(Run run, std::string url);
  static void _UpdateLocalDLCVerByNewDLC(const std::string& dlcName, const DLCListItem& patchItem,
                                         int32_t target_require_v);

  static inline uint64_t cancelledAt_ = 0;
};

}  // namespace kvrn
