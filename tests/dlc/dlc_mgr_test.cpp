#include "dlc/dlc_mgr.h"

#include "dlc/dlc_example.h"
#include "dlc/packages_fixture.h"

namespace kvrn {
namespace {

using DlcMgrTest = PackagesTest;

TEST_F(DlcMgrTest, WithoutPackagesEverythingIsThere) {
  replaceFile(folders.streamingAssets + "/dlc_ver.json", "WholePackage");
  EXPECT_FALSE(DLCMgr::IsDLCPackage());
  EXPECT_EQ(DLCMgr::CheckValid("hats"), DLC_CheckValid_Result::Valid);
  DLCMgr::GetDownloadSize("hats", [](float, DLC_GetSize_Result) { FAIL(); });
  DLCMgr::Download("hats", {}, {}, [](bool, DLC_Download_Detail) { FAIL(); });
  clock.step(0.02, 3);
  log.expect("dlc===[DLCMgr.GetDownloadSize] 未开启DLC！！！");
  log.expect("dlc===[DLCMgr.Download] 未开启DLC！！！");
}

TEST_F(DlcMgrTest, SwitchesOfTheScripts) {
  uint64_t offset = 9;
  EXPECT_EQ(DLCMgr::GetFromDLC("hats/assets/a", offset),
            folders.persistentData + "/dlc/assetbundles/hats/assets/a");
  EXPECT_EQ(offset, 0);

  DLCMgr::ForceCloseDLC(true);
  EXPECT_FALSE(DLCMgr::IsDLCPackage());
  DLCMgr::ForceCloseDLC(false);
  EXPECT_TRUE(DLCMgr::IsDLCPackage());

  DLCCore::ForceChange_v("hats", 2);
  DLCMgr::ForceChangeDLCDownloadVersion("200000", "hats", 3);
  EXPECT_EQ(DLCCore::curSvnVersion(), 200000);
  DLCCore::setLocalDLCVer(nullptr);  // as the next start reads it
  EXPECT_EQ(DLCCore::_GetRequireDLCVer("hats"), 3);
  DLCMgr::ForceChangeDLCDownloadVersion_ReDownload("200001");
  EXPECT_EQ(DLCCore::curSvnVersion(), 200001);
  EXPECT_EQ(DLCCore::GetCurVer("hats"), DLCCore::startVer);
}

TEST_F(DlcMgrTest, AsksDownloadsAndTellsOfEachStep) {
  publishPatch(offered, "pve", 2, filesOf(1, 1, 5000));
  DLCExample::_TestAll("pve", "me");
  ASSERT_TRUE(clock.stepUntil([] {
    return DLCMgr::CheckValid("pve") == DLC_CheckValid_Result::Valid &&
           !DLCCore::_IsLocking(DLC_Request_Type::Download, "pve");
  }));
  log.expect("GetSizeCallback 需要下载的总大小：");
  log.expect("downloadCallback_begin****me");
  log.expect("0/1****me");
  log.expect("downloadCallback_downloadEnd 下载成功****me");
  DLCExample::Test();
  log.expect("已经是最新版本了");
}

}  // namespace
}  // namespace kvrn
