// What the content packages are described by: on the device, on the server, and in answers.
#pragma once

#include <optional>

#include "engine/object/callback.h"
#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// --- Answers ---

enum class DLC_CheckValid_Result : int32_t {
  Valid,    // there, and exactly what is needed
  NoExist,  // never fetched, or cleared
  TooOld,
  Error  // made no sense, and was cleared
};

enum class DLC_GetSize_Result : int32_t { Succeed, NetworkNotReachable, DownloadFail, Error };
enum class DLC_DownLoadJson_Result : int32_t { Succeed, NetworkNotReachable, DownloadFail, Error };

enum class DLC_Download_Detail : int32_t {
  Error,
  Succeed,
  Newest,  // there was nothing to do
  DiskFreeNotEnough,
  NetworkNotReachable,
  DownloadFail,
  MD5Fail,
  ApplyFail,
  ForceCancel
};

struct DLC_Downloading_Info {
  static void describe(Class<DLC_Downloading_Info>& c);

  // For the scripts: in bytes.
  void GetAllDownloadSize(double& totalSize, double& succeedSize, double& oneTotalSize,
                          double& oneSucceedSize) const;

  int32_t totalCount = 0;                                         // files to fetch
  int32_t succeedCount = 0;                                       // finished before the current one
  uint64_t totalDownloadSize = 0, succeedDownloadSize = 0;        // bytes of all files
  uint64_t oneTotalDownloadSize = 0, oneSucceedDownloadSize = 0;  // of the current one
};

using OnDLCSize = Callback<void(float bytes, DLC_GetSize_Result result)>;
using OnDLCBegin = Callback<void()>;
using OnDLCProgress = Callback<void(const DLC_Downloading_Info& info)>;
using OnDLCEnd = Callback<void(bool succeeded, DLC_Download_Detail detail)>;
using OnDLCStatistics = Callback<void(bool succeeded, const std::string& url)>;

// --- On the device ---

// The scripts get the records themselves, not copies. Main thread only.
class DLCVerItem : public Object {
 public:
  static void describe(Class<DLCVerItem>& c);

  int32_t require_v = 0;    // what the application or its latest patch needs
  int32_t v = 0;            // what is there; 0 for nothing
  int32_t min_svn_ver = 0;  // the lowest resource version that may use it
};

class DLCVerInfo : public Object {
 public:
  static void describe(Class<DLCVerInfo>& c);

  // The content of the state file. None for a null in it; throws for what is no record.
  static Ref<DLCVerInfo> read(const std::string& text);
  std::string text() const;

  int32_t appCodeVersion = 0;      // of the application that wrote it last
  int32_t packageCodeVersion = 0;  // of the content patch that did; 0 when the application did
  std::string channelInfo;
  std::map<std::string, Ref<DLCVerItem>> dlcMap;
  bool lacksMap = false;  // a damaged one
};

// --- On the server ---

// One file. An incremental one leads from the version before to this one, a full one needs nothing.
struct DLCListItem {
  static void describe(Class<DLCListItem>& c);

  std::vector<std::string> ls;  // its name; only the first counts
  std::vector<int32_t> size;    // in bytes; the same
  int32_t v = 0;
  std::string md5;  // in lower-case digits
  int32_t min_svn_ver = 0;
};

struct DLCListConfig {
  static void describe(Class<DLCListConfig>& c);

  int32_t ver = 0;  // the newest version
  std::optional<std::vector<DLCListItem>> patch_list;
  std::optional<std::vector<DLCListItem>> full_patch_list;
};

}  // namespace kvrn
