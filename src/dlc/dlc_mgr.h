// Content packages, as the scripts and the resources see them: content that is fetched when
// somebody needs it.
//
//   if (DLCMgr::CheckValid("hats") != DLC_CheckValid_Result::Valid) {
//     DLCMgr::Download("hats", {}, showProgress, enter);
//   }
//
// Main thread only.
#pragma once

#include "dlc/dlc_core.h"
#include "dlc/dlc_task.h"

namespace kvrn {

class DLCMgr {
 public:
  static void describe(Class<DLCMgr>& c);

  // --- Settings ---
  static inline bool USING_BREAK_POINT_TRANSFER = true;  // go on where a download broke off
  static inline bool USING_ASYNC_OPTI = true;       // digests and the state file aside of frames
  static inline int32_t MAX_TASK_NUM = 6;           // of one kind at the same time
  static inline int32_t MAX_WAIT_TASK_TIME = 1800;  // seconds
  static inline int32_t PATCH_MIN_FREEDISK = 200;   // megabytes

  // --- Packages ---
  // While they are off, everything is there, and nobody who asks is answered.
  static bool IsDLCPackage() { return DLCCore::dlcSwitch(); }
  static DLC_CheckValid_Result CheckValid(const std::string& dlcName);
  static void GetDownloadSize(const std::string& dlcName, const OnDLCSize& cb);
  static void Download(const std::string& dlcName, const OnDLCBegin& downloadBegin,
                       const OnDLCProgress& downloading, const OnDLCEnd& downloadEnd);
  // Ends all downloads.
  static void ForceCancelDownload();
  // The file of a bundle that belongs to a package, fetched or not.
  static std::string GetFromDLC(const std::string& assetBundleLower, uint64_t& offset);

  // --- Switches for the scripts ---
  // Those of DLCCore that clear packages and change versions are methods of this class, too.

  // Which server is asked first, and who hears of every try.
  static void SetDownLoadStatistics(bool isReverse, const OnDLCStatistics& downLoadStatisticsCb);
  static void ForceChangeDLCDownloadVersion(const std::string& newResSvnVersion,
                                            const std::string& dlcName, int32_t required_v);
  // Everything is fetched again.
  static void ForceChangeDLCDownloadVersion_ReDownload(const std::string& newResSvnVersion);
  static void ForceCloseDLC(bool isClose);
  static void UseForceCancelDownload(bool isUse);

 private:
  static inline DLCTask<float, DLC_GetSize_Result> getsizeTask{
      DLC_Task_Type::DLC_GetSize, &DLCCore::GetDownloadSize, 0, DLC_GetSize_Result::Error};
  static inline DLCTask<bool, DLC_Download_Detail> downloadTask{
      DLC_Task_Type::DLC_Download, &DLCCore::Download, false, DLC_Download_Detail::Error};
};

}  // namespace kvrn
