#include <fcntl.h>
#include <unistd.h>

#include "app/game_main.h"
#include "core/client_version.h"
#include "engine/base/hash.h"
#include "engine/base/zip.h"
#include "engine/device/engine_loader.h"
#include "launch/launch_fixture.h"
#include "platform/native_utility.h"

static std::atomic<bool> filesAreHeld = false;

// The system's own, but for files that somebody holds.
extern "C" int unlink(const char* path) noexcept {
  if (!filesAreHeld) return unlinkat(AT_FDCWD, path, 0);
  errno = EPERM;
  return -1;
}

namespace kvrn {
namespace {

using Result = EnumEnginePatchResult;

std::string zip(const std::map<std::string, std::string>& files) {
  ZipWriter writer;
  for (auto& [name, content] : files) writer.add(name, content);
  return std::string(ByteView(writer.finish()).text());
}

struct EngineTest : LaunchTest {
  const std::string library = "lib_" + EngineLoader::archAbi() + "_libkvrn.so.zip";
  const std::string archive = zip({{library, zip({{"libkvrn.so.new", "new engine"}})},
                                   {"global-metadata.zip", zip({{"global-metadata.dat", "data"}})},
                                   {"readme.txt", "?"}});

  EngineTest() {
    CClientVersion::g_CodeVersionInfo = "100";
    patches().m_BuildConfig = {{"engine_patch_version_url", server.address("/version")},
                               {"engine_patch_url", server.address("/{0}/{1}.zip")}};
    offer(archive);
  }
  static std::string digestOf(const std::string& bytes) {
    return hex(digest(DigestKind::Sha256, bytes));
  }
  void offer(const std::string& bytes) { offer(bytes, "101\n" + digestOf(bytes)); }
  void offer(const std::string& bytes, const std::string& version) {
    const std::string path = "/" + EngineLoader::archAbi() + "/101.zip";
    server.answerOnly("GET", "/version", {200, version, {}, false});
    server.answerOnly("HEAD", path, {200, bytes, {}, false});
    server.answerOnly("GET", path, {200, bytes, {}, false});
  }
  Result update() {
    run(patches().StartProccessEnginePatch(starter));
    EXPECT_EQ(patches().EngineStatus, EnumEnginePatchStatus::Done);
    return patches().EngineResult;
  }
  std::string file(const std::string& name) { return data("patch_engine/" + name); }
};

TEST_F(EngineTest, IsUsedFromTheNextStartOn) {
  EXPECT_EQ(update(), Result::SuccUnzipEngine);
  EXPECT_EQ(readText(file("libkvrn.so.new")), "new engine");
  EXPECT_EQ(readText(file("global-metadata.dat")), "data");
  EXPECT_EQ(listFiles(data("patch_engine")).size(), 2u);
  EXPECT_EQ(EngineLoader::codeFolder, patches().RUNTIME_PATCH_DIR);

  // Another archive than the one that was published leaves it in use.
  offer(archive, "101\n" + digestOf("other"));
  EXPECT_EQ(update(), Result::FailedDownloadEngine);
  log.expect("isn't the one that was published");
  EXPECT_EQ(EngineLoader::codeFolder, patches().RUNTIME_PATCH_DIR);

  patches().CleanEnginePatch();
  EXPECT_EQ(EngineLoader::codeFolder, "");
  EXPECT_EQ(listFiles(data("patch_engine")).size(), 0u);
}

TEST_F(EngineTest, IsUsedEvenWhenItsArchivesStay) {
  filesAreHeld = true;
  EXPECT_EQ(update(), Result::SuccUnzipEngine);
  filesAreHeld = false;
  EXPECT_EQ(EngineLoader::codeFolder, patches().RUNTIME_PATCH_DIR);
  EXPECT_TRUE(fileExists(file("readme.txt")));
  log.expect("delete");
}

TEST_F(EngineTest, AnswersWhatTheServerTells) {
  struct Case {
    std::string version;
    Result result;
  };
  const std::string good = "101\n" + digestOf(archive);
  for (auto& test : {Case{"100", Result::Succeeded}, Case{"", Result::Succeeded},
                     Case{"<html>", Result::FailedDownloadEngineVersion},
                     Case{"101", Result::FailedDownloadEngine},
                     Case{"101\n" + digestOf("other"), Result::FailedDownloadEngine}}) {
    server.answerOnly("GET", "/version", {200, test.version, {}, false});
    EXPECT_EQ(update(), test.result) << test.version;
    EXPECT_FALSE(folderExists(data("patch_engine"))) << test.version;
  }
  log.take();
}

TEST_F(EngineTest, AsksTwiceBeforeItTakesRoomOrMoney) {
  answer("GetFreeDiskSpace", int64_t{200});
  EXPECT_EQ(update(), Result::NoMoreDiskSpace);
  answer("GetFreeDiskSpace", int64_t{201});
  hotfix<& NativeUtility::GetFreeDiskSpace> = [] { return 200; };  // a script knows better
  EXPECT_EQ(update(), Result::NoMoreDiskSpace);
  hotfix<& NativeUtility::GetFreeDiskSpace> = [] { return 201; };
  answer("GetNetworkInfo", 2);
  EXPECT_EQ(update(), Result::ConfirmDownload);
  run(patches().ConfirmEngineDownLoad());
  EXPECT_EQ(patches().EngineResult, Result::SuccUnzipEngine);
}

// Scripts ask whenever they have connected again.
TEST_F(EngineTest, ComesOnceHoweverOftenAGameAsks) {
  auto* game = SceneObject::create("Main")->add<GameMain>();
  server.take();
  for (const char* method :
       {"StartDownLoadEnginePatch", "StartDownLoadEnginePatch", "StartDownLoadEngine"}) {
    callMethod(*game, method);
    clock.step(0.1);
  }
  EXPECT_TRUE(
      clock.stepUntil([] { return patches().EngineStatus == EnumEnginePatchStatus::Done; }));
  EXPECT_EQ(patches().EngineResult, Result::SuccUnzipEngine);
  EXPECT_EQ(server.take().size(), 3u);  // the version, the size and the archive
}

// Nothing of it may be left in use.
TEST_F(EngineTest, CanBeTakenBackWhileItIsUnpacked) {
  patches().UnZipPatch(ByteView(archive).copy());
  patches().CleanEnginePatch();
  EXPECT_TRUE(clock.stepUntil([] { return patches().EngineUnZipProcess() == 1; }));
  EXPECT_EQ(EngineLoader::codeFolder, "");
  EXPECT_EQ(listFiles(data("patch_engine")).size(), 0u);
}

// One that a script has made for itself.
TEST_F(EngineTest, IsUnpackedWhenTheManagerHasGone) {
  make<PatchMgr>()->UnZipPatch(ByteView(archive).copy());
  clock.step(0);
  EXPECT_TRUE(clock.stepUntil([] { return !EngineLoader::codeFolder.empty(); }));
  clock.step(0, 3);
}

TEST_F(EngineTest, CountsTheTimeFrom1970InSummerToo) {
  time_zone::set("Europe/Berlin");
  for (uint32_t noon : {1'704'110'400, 1'719'835'200}) {  // in January and in July
    clock.setWallClock(DateTime::fromUnixSeconds(noon));
    EXPECT_EQ(patches().GetCurrentTimestamp(), noon);
  }
}

TEST_F(EngineTest, ABrokenOneLeavesTheInstalledEngine) {
  offer(zip({{library, zip({{"libkvrn.so.new", "new engine"}})}}));
  EXPECT_EQ(update(), Result::FailedUnzipEngine);
  EXPECT_EQ(patches().EnginePatchErrorMsg(), "no global-metadata.zip");
  EXPECT_EQ(EngineLoader::codeFolder, "");
  log.expect("no global-metadata.zip");
}

}  // namespace
}  // namespace kvrn
