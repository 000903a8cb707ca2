/*
 * Passes the calls of scripts and resources on to DLCCore and to the two task queues. Questions
 * about size and downloads are queued with their callbacks, while checks, clearings and forced
 * changes reach DLCCore directly. The switches here only set values that DLCCore holds.
 */
#include "dlc/dlc_mgr.h"

#include "core/logger.h"

namespace kvrn {

DLC_CheckValid_Result DLCMgr::CheckValid(const std::string& dlcName) {
  return IsDLCPackage() ? DLCCore::CheckValid(dlcName) : DLC_CheckValid_Result::Valid;
}

void DLCMgr::GetDownloadSize(const std::string& dlcName, const OnDLCSize& cb) {
  // Nothing is queued while packages are off, so cb isn't called and a caller must not wait for
  // it.
  if (!IsDLCPackage()) return D::LogError("dlc===[DLCMgr.GetDownloadSize] 未开启DLC！！！");
  getsizeTask.Enqueue(dlcName, cb);
}

void DLCMgr::Download(const std::string& dlcName, const OnDLCBegin& downloadBegin,
                      const OnDLCProgress& downloading, const OnDLCEnd& downloadEnd) {
  if (!IsDLCPackage()) return D::LogError("dlc===[DLCMgr.Download] 未开启DLC！！！");
  // The end callback comes second here, ahead of begin and progress, unlike in this method's own
  // parameters.
  downloadTask.Enqueue(dlcName, downloadEnd, downloadBegin, downloading);
}

// Only raises a flag in DLCCore; the queue itself isn't touched here.
void DLCMgr::ForceCancelDownload() { DLCCore::setForceCancelDownload(true); }

// Only builds the path and doesn't look whether the file exists. The name is joined as given, so
// it has to be in lower case already. The offset of 0 means that the bundle starts at the file's
// first byte.
std::string DLCMgr::GetFromDLC(const std::string& assetBundleLower, uint64_t& offset) {
  offset = 0;
  return DLCCore::tinkerDLCFullDir() + "/" + DLCCore::Zolo_commonDir + "/" + assetBundleLower;
}

void DLCMgr::SetDownLoadStatistics(bool isReverse, const OnDLCStatistics& downLoadStatisticsCb) {
  DLCCore::isReverseUrl = isReverse;
  DLCCore::downLoadStatisticsCb = downLoadStatisticsCb;
}

void DLCMgr::ForceChangeDLCDownloadVersion(const std::string& newResSvnVersion,
                                           const std::string& dlcName, int32_t required_v) {
  D::LogFormat("dlc=========ForceChangeDLCDownloadVersion start===  {0}  {1}:{2}", newResSvnVersion,
               dlcName, required_v);
  DLCCore::ForceChange_resSvnVersion(newResSvnVersion);
  // Takes effect only for a package that has an entry and needs less than required_v; the new
  // resource version above is set in any case.
  DLCCore::ForceChangeBigger_required_v(dlcName, required_v);
}

void DLCMgr::ForceChangeDLCDownloadVersion_ReDownload(const std::string& newResSvnVersion) {
  D::Log("dlc=========ForceChangeDLCDownloadVersion_ReDownload start===  " + newResSvnVersion);
  DLCCore::ForceChange_resSvnVersion(newResSvnVersion);
  // The required versions go with the state, so CheckValid answers NoExist until they are recorded
  // again.
  DLCCore::ClearAllDLC();
}

void DLCMgr::ForceCloseDLC(bool isClose) { DLCCore::FORCE_CLOSE_DLC = isClose; }

void DLCMgr::UseForceCancelDownload(bool isUse) { DLCCore::USE_FORCE_CANCEL_DOWNLOAD = isUse; }

void DLCMgr::describe(Class<DLCMgr>& c) {
  c.name("DLCMgr");
  c.fields<&DLCMgr::USING_BREAK_POINT_TRANSFER, &DLCMgr::USING_ASYNC_OPTI, &DLCMgr::MAX_TASK_NUM,
           &DLCMgr::MAX_WAIT_TASK_TIME, &DLCMgr::PATCH_MIN_FREEDISK>();
  // The methods of DLCCore in this list are registered under DLCMgr, so scripts call them there
  // without a wrapper in this class.
  c.methods<&DLCMgr::IsDLCPackage, &DLCMgr::CheckValid, &DLCMgr::GetDownloadSize, &DLCMgr::Download,
            &DLCMgr::ForceCancelDownload, &DLCCore::ClearOneDLC, &DLCCore::ClearAllDLC,
            &DLCMgr::GetFromDLC, &DLCMgr::SetDownLoadStatistics,
            &DLCMgr::ForceChangeDLCDownloadVersion,
            &DLCMgr::ForceChangeDLCDownloadVersion_ReDownload, &DLCCore::ForceChange_resSvnVersion,
            &DLCCore::ForceChangeBigger_required_v, &DLCCore::ForceChange_required_v,
            &DLCCore::ForceChange_v, &DLCCore::ForceChange_min_svn_ver, &DLCMgr::ForceCloseDLC,
            &DLCMgr::UseForceCancelDownload>();
}

}  // namespace kvrn
