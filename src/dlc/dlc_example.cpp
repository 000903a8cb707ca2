/*
 * Drives DLCMgr from the outside to try its calls by hand and writes what comes back to the log.
 * The work goes on in callbacks: _TestAll asks for the size first and starts the download from
 * that answer, and _TestDownload opens a bundle once its download has succeeded.
 */
#include "dlc/dlc_example.h"

#include "core/logger.h"
#include "dlc/dlc_mgr.h"
#include "engine/content/bundle.h"
#include "resources/resource_manager.h"
#include "resources/resource_manager_asset_bundle.h"

namespace kvrn {

void DLCExample::Test() {
  if (DLCMgr::IsDLCPackage()) _TestDownload("pve", "");
}

void DLCExample::_TestDownload(const std::string& dlcName, const std::string& abPath) {
  DLCMgr::Download(dlcName, {}, {}, [=](bool succeeded, DLC_Download_Detail) {
    // An empty abPath ends the test after the download, as it does in Test. Bundles are opened
    // only where the resource manager uses them.
    if (!succeeded || abPath.empty() || !ResourceManager::Instance()->IsUseBundle()) return;
    ResourceManagerAssetBundle::Instance()
        .GetAssetBundle(abPath, "TestOwner")
        ->OnPromiseEvent(
            [=](const Ref<Bundle>&) { D::Log("调试DLC==============加载AB成功：" + abPath); },
            ResourceManager::Instance()->LogException());
  });
}

void DLCExample::_CancelDownload() {
  log::info("dlc===主动取消下载");
  DLCMgr::ForceCancelDownload();
}

void DLCExample::_TestAll(const std::string& dlcName, const std::string& flag) {
  if (DLCMgr::CheckValid(dlcName) == DLC_CheckValid_Result::Valid) return;
  const auto begin = [=] { D::Log("调试DLC==============downloadCallback_begin****" + flag); };
  const auto downloading = [=](const DLC_Downloading_Info& info) {
    // Sizes are in units of 1000 bytes, so 1500000 bytes appear as 1500KB.
    D::LogFormat("调试DLC==============downloadCallback_downloading: {0}KB/{1}KB  {2}/{3}****{4}",
                 static_cast<float>(info.succeedDownloadSize) / 1000,
                 static_cast<float>(info.totalDownloadSize) / 1000, info.succeedCount,
                 info.totalCount, flag);
  };
  const auto end = [=](bool succeeded, DLC_Download_Detail detail) {
    if (!succeeded) return;
    // A package that needed no download also ends as succeeded; only the detail tells the two
    // apart.
    const bool isNewest = detail == DLC_Download_Detail::Newest;
    D::LogFormat("调试DLC==============downloadCallback_downloadEnd {0}****{1}",
                 isNewest ? "已经是最新版本了" : "下载成功", flag);
  };
  // The callback copies the name, the flag and the three other callbacks, so it doesn't depend on
  // this call's arguments still being there. Any result but Succeed ends the test without a line
  // in the log.
  DLCMgr::GetDownloadSize(dlcName, [=](float bytes, DLC_GetSize_Result result) {
    if (result != DLC_GetSize_Result::Succeed) return;
    D::LogFormat("调试DLC==============GetSizeCallback 需要下载的总大小：{0} *****{1}", bytes,
                 flag);
    DLCMgr::Download(dlcName, begin, downloading, end);
  });
}

void DLCExample::describe(Class<DLCExample>& c) {
  c.name("DLCExample");
  c.methods<&DLCExample::Test, &DLCExample::_TestDownload, &DLCExample::_CancelDownload,
            &DLCExample::_TestAll>();
}

}  // namespace kvrn
