// What the steps of one download share.
#pragma once

#include "dlc/dlc_core.h"

namespace kvrn {

enum class OneFile_Download_Result : int32_t {
  Error,
  NetworkNotReachable,
  Timeout,
  DownloadError,
  DownloadSucceed,
  WrongMD5,
  ApplyFail,
  SaveApplyFileFail,
  ApplySucceed,
  UpdateVersionFail,
  ForceCancel
};

// The file that is being fetched.
struct OneFile_Download_State {
  OneFile_Download_Result result = OneFile_Download_Result::Error;
  std::string name, filePath;  // on the server, and here
  uint64_t fileSize = 0;       // as the list says
};

struct DLCDownload {
  std::string dlcName;
  uint64_t request = 0;         // the number of its lock
  DLC_Common_Delegate callers;  // its own lists

  std::vector<DLCListItem> chain;
  uint64_t since = 0;  // the moment in which that was reckoned
  OneFile_Download_State file;
  uint64_t done = 0;  // bytes of the files before
  DLC_Downloading_Info info;
  bool hasEnded = false;

  // What a server sends beyond the file's size doesn't count.
  void report(uint64_t fileBytes) {
    if (hasEnded) return;
    fileBytes = std::min(fileBytes, file.fileSize);
    info.oneSucceedDownloadSize = fileBytes;
    info.succeedDownloadSize = done + fileBytes;
    callers.downloadingCb->tell(info);
  }
};

// In bytes. Throws for an item without a file or a size.
uint64_t downloadSize(const DLCListItem& item);
uint64_t downloadSize(const std::vector<DLCListItem>& items);

}  // namespace kvrn
