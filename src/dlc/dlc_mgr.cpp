#include "dlc/dlc_mgr.h"

#include "core/logger.h"

namespace kvrn {

DLC_CheckValid_Result DLCMgr::CheckValid(const std::string& dlcName) {
  return IsDLCPackage() ? DLCCore::CheckValid(dlcName) : DLC_CheckValid_Result::Valid;
}

void DLCMgr::GetDownloadSize(const std::string& dlcName, const OnDLCSize& cb) {
  if (!IsDLCPackage()) return D::LogError("dlc===[DLCMgr.GetDownloadSize] 未开启DLC！！！");
  getsizeTask.Enqueue(dlcName, cb);
}

void DLCMgr::Download(const std::string& dlcName, const OnDLCBegin& downloadBegin,
                      const OnDLCProgress& downloading, const OnDLCEnd& downloadEnd) {
  if (!IsDLCPackage()) return D::LogError("dlc===[DLCMgr.Download] 未开启DLC！！！");
  downloadTask.Enqueue(dlcName, downloadEnd, downloadBegin, downloading);
}

void DLCMgr::ForceCancelDownload() { DLCCore::setForceCancelDownload(true); }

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
  DLCCore::ForceChangeBigger_required_v(dlcName, required_v);
}

void DLCMgr::ForceChangeDLCDownloadVersion_ReDownload(const std::string& newResSvnVersion) {
  D::Log("dlc=========ForceChangeDLCDownloadVersion_ReDownload start===  " + newResSvnVersion);
  DLCCore::ForceChange_resSvnVersion(newResSvnVersion);
  DLCCore::ClearAllDLC();
}

void DLCMgr::ForceCloseDLC(bool isClose) { DLCCore::FORCE_CLOSE_DLC = isClose; }

void DLCMgr::UseForceCancelDownload(bool isUse) { DLCCore::USE_FORCE_CANCEL_DOWNLOAD = isUse; }

void DLCMgr::describe(Class<DLCMgr>& c) {
  c.name("DLCMgr");
  c.field<&DLCMgr::USING_BREAK_POINT_TRANSFER>();
  c.field<&DLCMgr::USING_ASYNC_OPTI>();
  c.field<&DLCMgr::MAX_TASK_NUM>();
  c.field<&DLCMgr::MAX_WAIT_TASK_TIME>();
  c.field<&DLCMgr::PATCH_MIN_FREEDISK>();
  c.method<&DLCMgr::IsDLCPackage>();
  c.method<&DLCMgr::CheckValid>();
  c.method<&DLCMgr::GetDownloadSize>();
  c.method<&DLCMgr::Download>();
  c.method<&DLCMgr::ForceCancelDownload>();
  c.method<&DLCCore::ClearOneDLC>();
  c.method<&DLCCore::ClearAllDLC>();
  c.method<&DLCMgr::GetFromDLC>();
  c.method<&DLCMgr::SetDownLoadStatistics>();
  c.method<&DLCMgr::ForceChangeDLCDownloadVersion>();
  c.method<&DLCMgr::ForceChangeDLCDownloadVersion_ReDownload>();
  c.method<&DLCCore::ForceChange_resSvnVersion>();
  c.method<&DLCCore::ForceChangeBigger_required_v>();
  c.method<&DLCCore::ForceChange_required_v>();
  c.method<&DLCCore::ForceChange_v>();
  c.method<&DLCCore::ForceChange_min_svn_ver>();
  c.method<&DLCMgr::ForceCloseDLC>();
  c.method<&DLCMgr::UseForceCancelDownload>();
}

}  // namespace kvrn
