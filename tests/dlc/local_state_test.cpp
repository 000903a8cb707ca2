// What is on the device, whether it may be used, and what the application needs of it.
#include "core/client_version.h"
#include "core/script/lua_host_manager.h"
#include "dlc/packages_fixture.h"

namespace kvrn {
namespace {

using testing::HasSubstr;
using Validity = DLC_CheckValid_Result;

// Builds on the device what an earlier run would have left, so that the checks can be tested
// without a download. content holds the installed bundles, temp the unfinished patches, and file
// the record of versions.
struct LocalStateTest : PackagesTest {
  const std::string folder = DLCCore::tinkerDLCFullDir(), file = folder + "/local_dlc_ver.txt";
  const std::string content = folder + "/assetbundles/pve", temp = DLCCore::downloadFolder("pve");

  // As an earlier run has left it, with one bundle in the package.
  void leave(const std::string& packages, int code = 157774, int package = 0,
             const std::string& channel = "branch_cn_publish") {
    // Drops the record held in memory, so that the next call reads the file written below.
    DLCCore::setLocalDLCVer(nullptr);
    makeFolder(content);
    makeFolder(temp);
    replaceFile(content + "/a.assetbundle", ZipWriter().finish());
    replaceFile(temp + "/2.fpk", "half a patch");
    replaceFile(folder + "/filelist_pve.txt", content + "/a.assetbundle\n");
    replaceFile(file, formatText(R"({{"appCodeVersion":{0},"packageCodeVersion":{1},)"
                                 R"("channelInfo":"{2}","dlcMap":{3}}})",
                                 {code, package, channel, packages}));
  }
};

TEST_F(LocalStateTest, IsReadAndWrittenInOneForm) {
  leave(R"({"pve":{"require_v":3,"v":3,"min_svn_ver":0}})");
  const std::string before = readText(file);
  ASSERT_TRUE(DLCCore::SaveLocalDLCVer(folders.persistentData + "/copy"));
  EXPECT_EQ(readText(folders.persistentData + "/copy/local_dlc_ver.txt"), before);

  // A damaged file counts as none, and the next change writes a new one.
  DLCCore::setLocalDLCVer(nullptr);
  // Twenty characters break off inside the JSON. There is then nothing to save, and the change
  // below starts from an empty record with a require_v of 0.
  replaceFile(file, before.substr(0, 20));
  EXPECT_FALSE(DLCCore::SaveLocalDLCVer(""));
  log.expect("dlc===localDLCVer " + file + " error：");
  DLCCore::ForceChange_v("pve", 4);
  EXPECT_THAT(readText(file),
              HasSubstr(R"("dlcMap":{"pve":{"require_v":0,"v":4,"min_svn_ver":0}})"));
  log.take();
}

TEST_F(LocalStateTest, ScriptsChangeTheRecordItself) {
  leave(R"({"pve":{"require_v":3,"v":3}})");
  LuaHostManager::CreateLuaEnv()->run(R"(
    DLCCore.localDLCVer.channelInfo = "mine"
    DLCCore.localDLCVer.dlcMap.pve.require_v = 4
    DLCCore.localDLCVer.dlcMap.hats = DLCVerItem())",
                                      "test");
  // The script has worked on the record in memory and not on a copy: before any saving, a need of
  // 4 stands against the installed 3.
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::TooOld);
  ASSERT_TRUE(DLCCore::SaveLocalDLCVer(""));
  EXPECT_THAT(readText(file),
              HasSubstr(R"("channelInfo":"mine","dlcMap":{"hats":{"require_v":0,)"));
  LuaHostManager::DisposeLuaEnv();
}

TEST_F(LocalStateTest, ValidIsWhatTheApplicationNeeds) {
  struct Case {
    const char* packages;
    Validity result;
    bool isCleared;
  };
  // A v equal to require_v is valid and a lower one too old, except that 1 still counts as no
  // package, like a missing v. A v above the need, or no map at all, is an error, and only then
  // are the package's folders deleted.
  for (auto& test :
       {Case{"{}", Validity::NoExist, false},
        Case{R"({"pve":{"require_v":3}})", Validity::NoExist, false},
        Case{R"({"pve":{"require_v":3,"v":1}})", Validity::NoExist, false},
        Case{R"({"pve":{"require_v":3,"v":3}})", Validity::Valid, false},
        Case{R"({"pve":{"require_v":3,"v":2}})", Validity::TooOld, false},
        Case{R"({"pve":{"require_v":3,"v":4}})", Validity::Error, true},
        Case{R"({"pve":null})", Validity::NoExist, false}, Case{"null", Validity::Error, true}}) {
    leave(test.packages);
    EXPECT_EQ(DLCCore::CheckValid("pve"), test.result) << test.packages;
    EXPECT_EQ(folderExists(content), !test.isCleared) << test.packages;
    EXPECT_EQ(folderExists(temp), !test.isCleared) << test.packages;
    // The clearing has mended the record, so the error is reported once and the next check finds
    // just no package.
    if (test.isCleared) {
      EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::NoExist) << test.packages;
    }
    log.take();
  }
  DLCCore::FORCE_CLOSE_DLC = true;
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::Valid);
}

struct LostFiles : LocalStateTest, testing::WithParamInterface<const char*> {};

TEST_P(LostFiles, AreNoticedByTheFirstCheck) {
  leave(R"({"pve":{"require_v":3,"v":3}})");
  // The fault is also the test's name. "Cut" leaves 20 bytes, and even an empty archive needs 22
  // for its closing record.
  const std::string bundle = content + "/a.assetbundle", fault = GetParam();
  if (fault == "Missing")
    deleteFile(bundle);
  else
    replaceFile(bundle, fault == "Empty" ? ByteView() : ByteView(readBytes(bundle)).first(20));
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::NoExist);
  log.expect("/a.assetbundle文件丢失！");
  EXPECT_FALSE(folderExists(content));
  EXPECT_FALSE(folderExists(temp));
}
INSTANTIATE_TEST_SUITE_P(All, LostFiles, testing::Values("Missing", "Empty", "Cut"),
                         [](auto& fault) { return fault.param; });

// It opens, but a picture in it doesn't.
TEST_F(LocalStateTest, ADamagedBundleEndsItsPackage) {
  leave(R"({"pve":{"require_v":3,"v":3}})");
  const std::string bundle = content + "/a.assetbundle";
  ZipWriter archive;
  archive.add("picture", std::string(100, 'x'), 0);
  Bytes bytes = archive.finish();
  // In the archive 30 bytes of header and 7 of name come first, so the picture begins at byte 37
  // and byte 60 lies inside it. The directory stays whole, which is why the bundle still opens.
  bytes[60] ^= 1;
  replaceFile(bundle, bytes);
  EXPECT_THROW(ZipArchive::openFile(bundle)->read(0), ZipError);
  log.expect("the next start clears its package: " + bundle);
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::NoExist);
}

TEST_F(LocalStateTest, AFirstDownloadThatWasBrokenOffIsKept) {
  leave(R"({"pve":{"require_v":3,"v":0}})");
  deleteFile(folder + "/filelist_pve.txt");
  // With v at 0 nothing was finished. The loose content goes, but the half patch stays, so that
  // the next download can go on from it.
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::NoExist);
  EXPECT_EQ(readText(temp + "/2.fpk"), "half a patch");
  EXPECT_FALSE(folderExists(content));
}

// Names come from scripts and servers, and become folders that are deleted.
TEST_F(LocalStateTest, OnlyPlainNamesAreNamesOfPackages) {
  leave(R"({"pve":{"require_v":3,"v":3}})");
  std::vector<std::string> heard;
  // Each would lead out of the package's own folder or name no folder of its own; with ".." a
  // clearing would delete the folder above.
  for (const char* name : {"", ".", "..", "../dlc", "pve/..", "/pve", "a\\b"}) {
    DLCCore::ClearOneDLC(name);
    EXPECT_EQ(DLCCore::CheckValid(name), Validity::NoExist);
    EXPECT_FALSE(DLCCore::SaveABFileList(name));
    DLCCore::ForceChange_v(name, 3);
    DLCCore::GetDownloadSize(name, [&](float, DLC_GetSize_Result result) {
      heard.push_back(result == DLC_GetSize_Result::Error ? "no size" : "size");
    });
    DLCCore::Download(name, {}, {}, [&](bool, DLC_Download_Detail detail) {
      heard.push_back(detail == DLC_Download_Detail::Error ? "no download" : "download");
    });
    EXPECT_THAT(heard, testing::ElementsAre("no size", "no download")) << name;
    heard.clear();
  }
  // One bad name doesn't spoil the rest: ".." is left out and "pve" gets its need of 4.
  DLCCore::_UpdateLocalDLCVer({{"..", 2}, {"pve", 4}}, 157774, 0);
  log.expect("dlc===this is no name of a package: ..");
  log.take();
  EXPECT_EQ(DLCCore::localDLCVer()->dlcMap.size(), 1);
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::TooOld);
  EXPECT_TRUE(fileExists(content + "/a.assetbundle"));
  clock.step(0.02, 2);
  EXPECT_TRUE(server.take().empty());
}

TEST_F(LocalStateTest, ANewApplicationSaysWhatItNeeds) {
  struct Case {
    int code, package;
    const char *channel, *expected;
  };
  // merged takes over the new need and keeps the package, cleared sets v back to 0 and deletes the
  // files. same has no min_svn_ver, which a rewritten record would show, so it also proves that
  // the file wasn't touched.
  const char *merged = R"("dlcMap":{"pve":{"require_v":5,"v":3,"min_svn_ver":0}})",
             *cleared = R"("dlcMap":{"pve":{"require_v":5,"v":0,"min_svn_ver":0}})",
             *same = R"("dlcMap":{"pve":{"require_v":3,"v":3}})";
  replaceFile(folders.streamingAssets + "/dlc_ver.json", R"({"pve": 5})");
  // The own version is 157774. An older code merges, a newer one clears. The package version must
  // be 0 or lie from the recorded code up to the own version: beside 157773, 157774 passes while
  // 157775 and 157772 clear. An empty channel fits, another spelling doesn't.
  for (auto& test :
       {Case{157774, 0, "branch_cn_publish", same}, Case{157773, 0, "branch_cn_publish", merged},
        Case{157773, 157774, "branch_cn_publish", merged}, Case{157773, 0, "", merged},
        Case{157773, 0, "Branch_cn_publish", cleared}, Case{157775, 0, "", cleared},
        Case{157773, 157775, "", cleared}, Case{157773, 157772, "", cleared}}) {
    leave(R"({"pve":{"require_v":3,"v":3}})", test.code, test.package, test.channel);
    DLCCore::UpdateLocalDLCVerByApp();
    log.take();
    EXPECT_THAT(readText(file), HasSubstr(test.expected)) << test.code << " " << test.package;
    if (test.expected != same) {
      EXPECT_THAT(readText(file), HasSubstr(R"({"appCodeVersion":157774,"packageCodeVersion":0,)"));
    }
    EXPECT_EQ(folderExists(content), test.expected != cleared);
  }

  // An author changes a package and starts again.
  CClientVersion::g_VersionInfo = "Development Build";
  // A package version of 157775 cleared the package above; in a development build it is merged.
  leave(R"({"pve":{"require_v":3,"v":3}})", 157774, 157775, "");
  DLCCore::UpdateLocalDLCVerByApp();
  EXPECT_THAT(readText(file), HasSubstr(merged));
}

TEST_F(LocalStateTest, APatchSaysWhatItNeeds) {
  leave(R"({"pve":{"require_v":3,"v":3}})");
  // Not newer than the own 157774, or no number at all: each is passed over, and the need of 9
  // with it.
  for (const char* older : {"157774", "12", "no number"}) {
    DLCCore::ParseDLCVersionFromChecksumAsset(older, R"({"pve": 9})");
  }
  log.take();
  // Without a patch, the application's own version counts on.
  DLCCore::UpdateLocalDLCVerByPatch();
  log.expect("Exception: ");
  EXPECT_EQ(DLCCore::curSvnVersion(), 157774);

  DLCCore::ParseDLCVersionFromChecksumAsset("157780", R"({"pve": 4, "hats": 2})");
  DLCCore::UpdateLocalDLCVerByPatch();
  EXPECT_EQ(DLCCore::curSvnVersion(), 157780);
  EXPECT_THAT(readText(file),
              HasSubstr(R"({"appCodeVersion":157774,"packageCodeVersion":157780,)"));
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::TooOld);
  DLCCore::ForceChange_resSvnVersion("Development Build");
  EXPECT_THROW(DLCCore::curSvnVersion(), FormatError);
}

TEST_F(LocalStateTest, TheSwitchIsInTheContent) {
  // Only this exact word turns the switch off; a line break after it is enough to leave it on, and
  // so is a missing file.
  for (auto& [content, isOn] : std::map<std::string, bool>{
           {"WholePackage", false}, {"WholePackage\n", true}, {R"({"pve": 3})", true}}) {
    replaceFile(folders.streamingAssets + "/dlc_ver.json", content);
    DLCCore::setDlcSwitch(-1);
    EXPECT_EQ(DLCCore::dlcSwitch(), isOn) << content;
  }
  deleteFile(folders.streamingAssets + "/dlc_ver.json");
  DLCCore::setDlcSwitch(-1);
  EXPECT_TRUE(DLCCore::dlcSwitch());
}

TEST_F(LocalStateTest, FoldersAreCopiedAndMovedWhole) {
  // The target's path holds the source's.
  const std::string from = folders.persistentData + "/a",
                    to = folders.persistentData + "/a" + folders.persistentData + "/a";
  makeFolder(from + "/b");
  replaceFile(from + "/b/c", "c");
  // The target also lies inside the source, so a copy that went on into what it has just made
  // would not end.
  DLCCore::_CopyDirectory(from, to);
  EXPECT_EQ(readText(to + "/b/c"), "c");
  // Refused: the target is the folder that holds the source, and replacing it would destroy what
  // is to be moved.
  DLCCore::_MoveDirectory(from + "/b", from);
  log.expect("holds the source");
  EXPECT_EQ(readText(from + "/b/c"), "c");
  DLCCore::_MoveDirectory(from + "/b", folders.persistentData + "/new/b");
  EXPECT_EQ(readText(folders.persistentData + "/new/b/c"), "c");
  EXPECT_FALSE(folderExists(from + "/b"));
}

}  // namespace
}  // namespace kvrn
