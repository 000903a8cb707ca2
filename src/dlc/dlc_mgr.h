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

namespace kvrn {

class DLCMgr {
 public:
  static void describe(Class<DLCMgr>& c);

  // --- Settings (dlc_mgr_settings.cpp) ---
  static inline bool USING_BREAK_POINT_TRANSFER = true;  // go on where a download broke off
  static inline bool USING_ASYNC_OPTI = true;       // digests and the state file aside of frames
  static inline int32_t MAX_TASK_NUM = 6;           // of one kind at the same time
  static inline int32_t MAX_WAIT_TASK_TIME = 1800;  // seconds
  static inline int32_t PATCH_MIN_FREEDISK = 200;   // megabytes

  // --- What the resources ask ---
  static bool IsDLCPackage() { return DLCCore::dlcSwitch(); }
  // The file of a bundle that belongs to a package, fetched or not.
  static std::string GetFromDLC(const std::string& assetBundleLower, uint64_t& offset) {
    offset = 0;
    return DLCCore::tinkerDLCFullDir() + "/" + DLCCore::Zolo_commonDir + "/" + assetBundleLower;
  }

 private:
  static void describeSettings(Class<DLCMgr>& c);
};

}  // namespace kvrn
