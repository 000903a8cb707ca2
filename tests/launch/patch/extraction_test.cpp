#include "core/client_version.h"
#include "core/helpers/extensions.h"
#include "dlc/dlc_core.h"
#include "engine/base/zip.h"
#include "launch/launch_fixture.h"
#include "platform/pages/capture_tool.h"
#include "platform/stand_in/copy_service.h"
#include "qa/log_reporter.h"

namespace kvrn {
namespace {

struct ExtractionTest : LaunchTest {
  using Result = EnumCopySyncLoadFileResult;
  const std::string scripts = "assets/res/syncload/kvrnlua.assetbundle";

  ExtractionTest() {
    Device::applicationVersion = "1.1.0";
    ZipWriter archive;
    archive.add("main.lua", "scripts");
    const Bytes packed = archive.finish();
    put("assetbundles/" + scripts, std::string(ByteView(packed).text()));
    put("assetbundles/assets/res/other", "other");
    put("Image_list.txt", "media/a.mp4\n");
    put("media/a.mp4", "film");
    auto list = make<CResourceCheckSumData>();
    for (const std::string& name : {scripts, std::string("assets/res/other")}) {
      list->GlobalData.push_back(CheckSumData::of(name, ByteView("")));
    }
    replaceFile(shipped("checksum.asset.assetbundle"), packChecksumList(*list));
  }
  void put(const std::string& name, const std::string& text) {
    makeFolder(shipped(name.substr(0, name.rfind('/') + 1)));
    replaceFile(shipped(name), text);
  }
  Result copy() {
    run(patches().CopySyncLoadResource_New(starter));
    EXPECT_EQ(patches().CopySyncLoadFileStatus, EnumCopySyncLoadFileStatus::Done);
    return patches().CopySyncLoadFileResult;
  }
};

TEST_F(ExtractionTest, CopiesScriptsAndMediaOnceForEachBuild) {
  EXPECT_TRUE(patches().NeedCopySyncLoadResource());
  EXPECT_EQ(copy(), Result::Succeeded);
  const std::string copied = PatchMgr::SyncLoadPath() + scripts;
  EXPECT_EQ(readBytes(copied), readBytes(shipped("assetbundles/" + scripts)));
  EXPECT_EQ(readText(PatchMgr::MediaPath() + "media/a.mp4"), "film");
  EXPECT_FALSE(fileExists(PatchMgr::SyncLoadPath() + "assets/res/other"));
  EXPECT_FALSE(patches().NeedCopySyncLoadResource());
  deleteFile(PatchMgr::MediaPath() + "media/a.mp4");
  answer("GetFreeDiskSpace", int64_t{299});
  EXPECT_FALSE(patches().NeedCopySyncLoadResource());  // it would end the start
  answer("GetFreeDiskSpace", int64_t{300});
  EXPECT_TRUE(patches().NeedCopySyncLoadResource());
  EXPECT_EQ(copy(), Result::Succeeded);

  // Lost, cut, and damaged where only the scripts' interpreter reads it.
  const Bytes whole = readBytes(copied);
  deleteFile(copied);
  EXPECT_TRUE(patches().NeedCopySyncLoadResource());
  replaceFile(copied, {whole.data(), whole.size() / 2});
  EXPECT_TRUE(patches().NeedCopySyncLoadResource());
  EXPECT_EQ(copy(), Result::Succeeded);
  Bytes damaged = whole;
  damaged[39] ^= 1;
  replaceFile(copied, damaged);
  EXPECT_FALSE(patches().NeedCopySyncLoadResource());
  EXPECT_THROW(ZipArchive::openFile(copied)->read(0), ZipError);
  EXPECT_TRUE(patches().NeedCopySyncLoadResource());
  EXPECT_EQ(copy(), Result::Succeeded);

  Device::applicationVersion = "1.1.1";
  EXPECT_TRUE(patches().NeedCopySyncLoadResource());
  replaceFile(data("GameData/Version.txt"), "10001\n");
  EXPECT_TRUE(patches().NeedCopySyncLoadResource());
}

// Nothing but a whole copy keeps the next start from trying again.
TEST_F(ExtractionTest, FailsWithoutAMarker) {
  struct Case {
    const char* what;
    std::function<void()> breakIt;
    Result result;
  };
  const std::function<void()> noSpace = [] { answer("GetFreeDiskSpace", int64_t{299}); };
  const std::function<void()> failing = [] { copyService().failNext("the disk is broken"); };
  const std::function<void()> halfway = [] { makeFolder(PatchMgr::MediaPath() + "media/a.mp4"); };
  const std::function<void()> noMedia = [] { deleteFile(shipped("Image_list.txt")); };
  const std::function<void()> noList = [] { deleteFile(shipped("checksum.asset.assetbundle")); };
  for (auto& test :
       {Case{"space", noSpace, Result::NoMoreDiskSpace}, Case{"copy", failing, Result::Failed},
        Case{"halfway", halfway, Result::Failed}, Case{"media", noMedia, Result::Failed},
        Case{"list", noList, Result::Failed}}) {
    const std::string marker = data("GameData/Version.txt");
    makeFolder(data("GameData"));
    replaceFile(marker, "10000");  // of an earlier copy
    test.breakIt();
    EXPECT_EQ(copy(), test.result) << test.what;
    EXPECT_FALSE(fileExists(marker)) << test.what;
    EXPECT_TRUE(patches().NeedCopySyncLoadResource()) << test.what;
    answer("GetFreeDiskSpace", int64_t{300});
  }
  log.expect("the disk is broken");
  log.take();
}

TEST_F(ExtractionTest, GoesOnWhenNobodyKnowsTheFreeSpace) {
  javaStandIn().answer("com.halcyra.tools.Utility", "GetFreeDiskSpace",
                       [](const JavaArguments&) -> JavaValue { throw std::runtime_error("no"); });
  EXPECT_EQ(copy(), Result::Succeeded);
  log.take();
}

TEST_F(ExtractionTest, TheScriptsCacheGoesWithTheContentsVersion) {
  const std::string file = PatchMgr::GameCachePath() + "saved";
  auto staysAt = [&](int32_t patch) {
    patches().m_LocalGameVersion = 10000;
    patches().m_LocalPatchVersion = patch;
    patches().RemoveGameCacheIfNeeded();
    const bool isThere = fileExists(file);
    replaceFile(file, "");
    return isThere;
  };
  EXPECT_FALSE(staysAt(1));
  EXPECT_TRUE(staysAt(1));
  EXPECT_FALSE(staysAt(2));
}

// Every path here stays in the folder that was made for this test.
TEST_F(ExtractionTest, OnlyTheClientsOwnFilesAreDeletedMovedOrReplaced) {
  const std::string all = folders.persistentData, other = all + "/other";
  folders.persistentData = all + "/data";
  makeFolder(other + "/inner");
  replaceFile(other + "/file", "theirs");
  replaceFile(other + "/inner/file", "theirs");
  ZipWriter archive;
  archive.add("file", "new");
  replaceFile(all + "/new.zip", archive.finish());
  const std::string away = data("away"), old = data("old"), source = data("source");

  const std::pair<const char*, std::function<void(const std::string&)>> operations[] = {
      {"DeleteDirectory", [](auto& folder) { patches().DeleteDirectory(folder); }},
      {"DeleteFileContent", [](auto& folder) { patches().DeleteFileContent(folder); }},
      {"WriteAllBytes", [](auto& folder) { patches().WriteAllBytes(folder + "/file", {}); }},
      {"_DeleteExistDirectory", [](auto& folder) { DLCCore::_DeleteExistDirectory(folder); }},
      {"_DeleteExistFile", [](auto& folder) { DLCCore::_DeleteExistFile(folder + "/file"); }},
      {"_MoveDirectory from", [&](auto& folder) { DLCCore::_MoveDirectory(folder, away); }},
      {"_MoveDirectory to", [&](auto& folder) { DLCCore::_MoveDirectory(source, folder); }},
      {"_CopyDirectory", [&](auto& folder) { DLCCore::_CopyDirectory(source, folder); }},
      {"_MoveFile from",
       [&](auto& folder) { DLCCore::_MoveFile(folder + "/file", away + " file"); }},
      {"_MoveFile to", [&](auto& folder) { DLCCore::_MoveFile(old, folder + "/file"); }},
      {"_CopyFile", [&](auto& folder) { DLCCore::_CopyFile(old, folder + "/file"); }},
      {"DelFileByPath", [](auto& folder) { CaptureTool::DelFileByPath(folder + "/file"); }},
      {"WriteTxtToFile",
       [](auto& folder) { LogReporter::WriteTxtToFile(folder, "file", "new", true); }},
      {"ExtractToDirectory",
       [&](auto& folder) { Extensions::ExtractToDirectory(all + "/new.zip", folder, true); }}};
  for (auto& [name, operation] : operations) {
    for (const std::string& path : {other, data("../other")}) {
      SCOPED_TRACE(name + (" " + path));
      makeFolder(source);
      replaceFile(source + "/file", "new");
      replaceFile(old, "new");
      D::guarded([&, &operation = operation] { operation(path); });
      log.expect("refused to touch " + path);
      EXPECT_EQ(readText(other + "/file"), "theirs");
      EXPECT_EQ(readText(other + "/inner/file"), "theirs");
    }
    const std::string own = data("own");
    makeFolder(own);
    replaceFile(own + "/file", "old");
    operation(own);
    EXPECT_TRUE(!fileExists(own + "/file") || readText(own + "/file") != "old") << name;
  }
}

}  // namespace
}  // namespace kvrn
