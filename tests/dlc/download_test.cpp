// One download: its files, its callers, and what can come between.
#include "dlc/core_lib.h"
#include "dlc/dlc_adapter.h"
#include "dlc/packages_fixture.h"
#include "engine/base/hash.h"
#include "engine/base/zip.h"
#include "engine/device/device.h"
#include "engine/device/java_stand_in.h"
#include "engine/object/described_json.h"
#include "platform/native_utility.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Detail = DLC_Download_Detail;
using Fault = FolderServer::Fault;

// Fixture for downloads of one package, mostly "pve". ask() starts one and returns, end() steps
// the clock until the answer is there, download() does both. ask() empties result, but progress
// and begun add up over a test unless it resets them.
struct DownloadTest : PackagesTest {
  static constexpr size_t kSize = 20000;
  const std::string folder = offered + "/android/dlc_packages/pve";
  std::vector<DLC_Downloading_Info> progress;
  int begun = 0;
  std::optional<Detail> result;

  static std::string patch(int version, const std::string& package = "pve") {
    return "android/dlc_packages/" + package + "/patches/" + std::to_string(version) + ".fpk";
  }
  // Where a patch lies on the device while it is being fetched. Tests read its size to see how far
  // a download has come, or put a beginning there themselves.
  static std::string partOf(int version) {
    return DLCCore::downloadFolder("pve") + "/" + std::to_string(version) + ".fpk";
  }

  void publish(int version, const std::string& package = "pve") {
    publishPatch(offered, package, version, filesOf(version, 1, kSize));
  }
  // Needs a list that publish() has written. Publishing a version again writes its entry anew,
  // which undoes a change made here.
  void changeList(const std::function<void(DLCListConfig&)>& change) {
    const std::string path = folder + "/dlc_patch.json";
    auto list = fromJson<DLCListConfig>(parseJson(readText(path)));
    change(list);
    replaceFile(path, jsonText(toJson(list)));
  }

  void ask(const std::string& package = "pve") {
    // Before the call, since a refusal may answer inside it and would be wiped out by a later
    // reset.
    result.reset();
    DLCCore::Download(
        package, [this] { ++begun; },
        [this](const DLC_Downloading_Info& info) { progress.push_back(info); },
        [this](bool succeeded, Detail detail) {
          // Newest is a success as well as Succeed, and any other detail is a failure.
          EXPECT_EQ(succeeded, detail == Detail::Succeed || detail == Detail::Newest);
          EXPECT_FALSE(result) << "heard twice";
          result = detail;
        });
  }
  std::optional<Detail> end() {
    EXPECT_TRUE(clock.stepUntil([&] { return result.has_value(); }));
    return result;
  }
  std::optional<Detail> download() {
    ask();
    return end();
  }
  // For the next one that asks for the patch.
  void waitForRequest(const std::string& method, int version) {
    EXPECT_TRUE(clock.stepUntil([&] {
      // take() empties the server's record, so a later fetched() doesn't see the requests looked
      // through here.
      for (auto& served : server.take()) {
        if (served.method == method && served.path == patch(version)) return true;
      }
      return false;
    }));
  }
  // What was fetched of the patches since the last call: "2.fpk from 0".
  static std::vector<std::string> fetched(FolderServer& server) {
    std::vector<std::string> parts;
    for (auto& served : server.take()) {
      if (served.method == "GET" && served.path.ends_with(".fpk"))
        parts.push_back(served.path.substr(served.path.rfind('/') + 1) + " from " +
                        std::to_string(served.from));
    }
    return parts;
  }
};

TEST_F(DownloadTest, FilesBeforeABadOneCount) {
  publish(2);
  publish(3);
  // Flips the lowest bit of the digest's first character, so a "4" becomes a "5". The entry at 1
  // belongs to version 3; the patch file itself stays whole.
  changeList([](DLCListConfig& list) { list.patch_list->at(1).md5[0] ^= 1; });
  EXPECT_EQ(download(), Detail::MD5Fail);
  // A patch with the wrong digest is fetched three times, each time from its first byte, because a
  // bad file is no beginning to go on from.
  EXPECT_THAT(fetched(server),
              ElementsAre("2.fpk from 0", "3.fpk from 0", "3.fpk from 0", "3.fpk from 0"));
  EXPECT_EQ(Phone::filesOn("pve"), filesOf(2, 1, kSize));
  EXPECT_EQ(DLCCore::CheckValid("pve"), DLC_CheckValid_Result::TooOld);
  EXPECT_EQ(DLCCore::_GetRequireDLCVer("pve"), 3);
  EXPECT_FALSE(folderExists(DLCCore::downloadFolder("pve")));

  // The list is fetched anew once the application needs more than it offers.
  publish(3);
  DLCCore::cacheDLCJson.clear();
  progress.clear();
  EXPECT_EQ(download(), Detail::Succeed);
  EXPECT_EQ(begun, 2);
  const DLC_Downloading_Info last = progress.back();
  EXPECT_EQ(last.succeedDownloadSize, last.totalDownloadSize);
  EXPECT_EQ(last.totalDownloadSize, fileSize(folder + "/patches/3.fpk"));
  EXPECT_FALSE(folderExists(DLCCore::downloadFolder("pve")));
  EXPECT_EQ(download(), Detail::Newest);
}

TEST_F(DownloadTest, TheOtherServerHelps) {
  publish(2);
  server.fail("HEAD", patch(2), Fault::ErrorPage);
  std::vector<std::string> tries;
  DLCCore::downLoadStatisticsCb = [&](bool succeeded, const std::string& url) {
    tries.push_back((succeeded ? "+" : "-") + url);
    throw std::runtime_error("no statistics");
  };
  EXPECT_EQ(download(), Detail::Succeed);
  // One failed HEAD is enough to turn to the other server for this patch; the list has come from
  // the first.
  EXPECT_THAT(tries, ElementsAre("+" + server.address("android/dlc_packages/pve/dlc_patch.json"),
                                 "-" + server.address(patch(2)), "+" + backup.address(patch(2))));
  log.take();
}

// Nobody on the way may change what comes.
TEST_F(DownloadTest, PlainAddressesAreRefused) {
  publish(2);
  PatchMgr::Inst()->m_BuildConfig["dlc_url"] = "http://content.example/";
  // Under this address both the list and the patch are refused, so both have to come from the
  // other server.
  EXPECT_EQ(download(), Detail::Succeed);
  log.expect("error: only https is allowed");     // the list
  log.expect("网络异常：only https is allowed");  // the patch
}

TEST_F(DownloadTest, GoesOnWhereItWas) {
  publish(2);
  const Bytes whole = readBytes(folder + "/patches/2.fpk");
  struct Case {
    size_t held;
    std::optional<Fault> fault;
    std::vector<std::string> fetched;
  };
  const std::string from = "2.fpk from ";
  for (auto& test : {Case{8000, {}, {from + "8000"}}, Case{whole.size(), {}, {}},
                     // A server that knows no parts gives all of it.
                     Case{8000, Fault::Whole, {from + "0"}}}) {
    DLCCore::ClearAllDLC();
    makeFolder(DLCCore::downloadFolder("pve"));
    replaceFile(partOf(2), ByteView(whole).first(test.held));
    if (test.fault) server.fail("GET", patch(2), *test.fault);
    progress.clear();
    EXPECT_EQ(download(), Detail::Succeed);
    EXPECT_EQ(fetched(server), test.fetched);
    // The second report already counts what was held, 8000 or the whole patch, even where the
    // server then sends all of it from 0.
    EXPECT_EQ(progress.at(1).oneSucceedDownloadSize, test.held);
    EXPECT_EQ(progress.back().oneSucceedDownloadSize, whole.size());
    EXPECT_EQ(Phone::filesOn("pve"), filesOf(2, 1, kSize));
  }
}

// Neither is kept as the beginning of the patch.
TEST_F(DownloadTest, BeginsAnewAfterWhatIsNoPartOfThePatch) {
  publish(2);
  for (Fault fault : {Fault::Elsewhere, Fault::LoginPage}) {
    DLCCore::ClearAllDLC();
    makeFolder(DLCCore::downloadFolder("pve"));
    // Bytes that aren't the patch's. Had they been kept, the other server would be asked for the
    // rest from 8000 and not from 0.
    replaceFile(partOf(2), std::string(8000, 'x'));
    server.fail("GET", patch(2), fault);
    backup.take();
    EXPECT_EQ(download(), Detail::Succeed);
    EXPECT_THAT(fetched(backup), ElementsAre("2.fpk from 0"));
  }
}

TEST_F(DownloadTest, ProgressRisesToTheEnd) {
  for (int version : {2, 3, 4}) publish(version);
  changeList([](DLCListConfig& list) {
    // More than the list announces is accepted within bounds: 5000 bytes over still succeed, while
    // ListsThatMakeNoSense announces 200 and fails.
    for (auto& item : *list.patch_list) item.size[0] -= 5000;  // the server sends more
  });
  EXPECT_EQ(download(), Detail::Succeed);
  uint64_t before = 0;
  for (const DLC_Downloading_Info& info : progress) {
    // The sum may stand still but not fall, also where one patch ends and the next begins, and the
    // surplus bytes may not push it past the total.
    EXPECT_GE(info.succeedDownloadSize, before);
    EXPECT_LE(info.succeedDownloadSize, info.totalDownloadSize);
    EXPECT_LE(info.oneSucceedDownloadSize, info.oneTotalDownloadSize);
    before = info.succeedDownloadSize;
  }
  EXPECT_EQ(before, progress.back().totalDownloadSize);
}

TEST_F(DownloadTest, ACancelEndsWhatWasAskedForBefore) {
  publish(2);
  publish(2, "hats");
  server.fail("GET", patch(2), Fault::Stall, 8000);
  ask();
  // The cancel has to wait until all 8000 bytes are in the file, or the last check could not count
  // on "from 8000".
  ASSERT_TRUE(
      clock.stepUntil([&] { return fileExists(partOf(2)) && fileSize(partOf(2)) == 8000; }));
  DLCCore::setForceCancelDownload(true);
  std::optional<Detail> other;
  // Asked for while the cancel is still set. That ends only what was running before, so this one
  // succeeds.
  DLCCore::Download("hats", {}, {}, [&](bool, Detail detail) { other = detail; });
  EXPECT_EQ(end(), Detail::ForceCancel);
  ASSERT_TRUE(clock.stepUntil([&] { return other.has_value(); }));
  EXPECT_EQ(other, Detail::Succeed);
  // What has come stays for the next one.
  server.take();
  EXPECT_EQ(download(), Detail::Succeed);
  EXPECT_THAT(fetched(server), ElementsAre("2.fpk from 8000"));
}

TEST_F(DownloadTest, AServerThatHangsIsLeftAfterEightSeconds) {
  publish(2);
  for (const char* method : {"HEAD", "GET"}) {
    DLCCore::ClearAllDLC();
    server.take();
    server.fail(method, patch(2), Fault::Stall, 0);
    ask();
    waitForRequest(method, 2);
    backup.take();
    // 78 steps of 0.1 make 7.8 seconds, still within the eight; the five that follow make 8.3 and
    // pass them.
    clock.step(0.1, 78);
    EXPECT_TRUE(backup.take().empty()) << method;
    clock.step(0.1, 5);
    EXPECT_EQ(end(), Detail::Succeed) << method;
    EXPECT_THAT(fetched(backup), ElementsAre("2.fpk from 0"));
  }
}

TEST_F(DownloadTest, NeedsRoom) {
  publish(2);
  // 199 megabytes are too few and 200 are enough. An answer that is no number stands for not
  // knowing.
  struct Case {
    std::optional<int64_t> megabytes;
    Detail detail;
  };
  // Nobody may know: then it is tried.
  for (auto& test : {Case{199, Detail::DiskFreeNotEnough}, Case{200, Detail::Succeed},
                     Case{{}, Detail::Succeed}}) {
    DLCCore::ClearAllDLC();
    begun = 0;
    javaStandIn().answer("com.halcyra.tools.Utility", "GetFreeDiskSpace",
                         test.megabytes ? JavaValue(*test.megabytes) : JavaValue("nobody knows"));
    EXPECT_EQ(download(), test.detail);
    EXPECT_EQ(begun, test.detail == Detail::Succeed);
  }
  // A script may know better.
  DLCCore::ClearAllDLC();
  // Takes the place of the function that asks Java, whose "nobody knows" from the last case would
  // let the download through.
  hotfix<& NativeUtility::GetFreeDiskSpace> = [] { return 199; };
  EXPECT_EQ(download(), Detail::DiskFreeNotEnough);
  log.take();
}

TEST_F(DownloadTest, ListsThatMakeNoSense) {
  struct Case {
    const char* what;
    std::function<void(DLCListConfig&)> change;
    Detail detail;
  };
  // An empty digest is a mismatch, not a check to be skipped. 999999 lies above the application's
  // own 157774, so that patch isn't offered to it, and with no package on the device this is an
  // Error, not Newest.
  for (auto& test :
       {Case{"a file elsewhere", [](auto& l) { l.patch_list->at(0).ls = {"../../x"}; },
             Detail::Error},
        Case{"no size", [](auto& l) { l.patch_list->at(0).size = {}; }, Detail::Error},
        Case{"no digest", [](auto& l) { l.patch_list->at(0).md5 = ""; }, Detail::MD5Fail},
        // The server goes on sending.
        Case{"a small size", [](auto& l) { l.patch_list->at(0).size = {200}; },
             Detail::DownloadFail},
        // Newer versions are there, but not for this content: nothing is no package.
        Case{"withheld", [](auto& l) { l.patch_list->at(0).min_svn_ver = 999999; },
             Detail::Error}}) {
    publish(2);
    changeList(test.change);
    EXPECT_EQ(download(), test.detail) << test.what;
    EXPECT_EQ(DLCCore::CheckValid("pve"), DLC_CheckValid_Result::NoExist) << test.what;
    EXPECT_FALSE(fileExists(partOf(2))) << test.what;
  }
  log.take();
}

TEST_F(DownloadTest, APatchThatCantBeUnpackedIsFetchedOnce) {
  publish(2);
  const Bytes noArchive = ByteView(std::string(5000, 'x')).copy();
  replaceFile(folder + "/patches/2.fpk", noArchive);
  changeList([&](DLCListConfig& list) {
    // Digest and size fit the new content, so only the unpacking can fail. The same bytes would
    // come again, hence one request where a wrong digest leads to three.
    list.patch_list->at(0).md5 = md5Text(noArchive);
    list.patch_list->at(0).size = {5000};
  });
  EXPECT_EQ(download(), Detail::ApplyFail);
  EXPECT_THAT(fetched(server), ElementsAre("2.fpk from 0"));
  log.take();
}

TEST_F(DownloadTest, ABundleThatCantBeOpenedIsNoPackage) {
  Files files = filesOf(2, 1, kSize);
  // The patch itself unpacks, but two bytes are no archive. One such bundle takes the patch's
  // other files with it.
  files["assets/cut.assetbundle"] = ByteView(std::string("PK")).copy();
  publishPatch(offered, "pve", 2, files);
  EXPECT_EQ(download(), Detail::ApplyFail);
  EXPECT_EQ(Phone::filesOn("pve"), Files());
  log.expect("cut.assetbundle can't be opened");
  log.take();
}

// The application needs more than the server has by now.
TEST_F(DownloadTest, AnOldListDoesntMakeAnOldPackageTheNewest) {
  using Validity = DLC_CheckValid_Result;
  replaceFile(folders.streamingAssets + "/dlc_ver.json", R"({"pve": 3})");
  DLCCore::UpdateLocalDLCVerByApp();
  publish(2);
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::NoExist);
  // The server's newest is 2 and the application needs 3. Taking 2 is a success, but asking again
  // with 2 installed is an Error, since there is nothing newer and what is there isn't enough.
  EXPECT_EQ(download(), Detail::Succeed);
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::TooOld);
  EXPECT_EQ(download(), Detail::Error);
  publish(3);
  EXPECT_EQ(download(), Detail::Succeed);
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::Valid);

  Phone::need({{"pve", 4}});
  // The need is now 4 and the server has 3. Only the clearing makes a success possible; with 3
  // still installed the answer would be an Error as above.
  DLCCore::ClearOneDLC("pve");
  EXPECT_EQ(download(), Detail::Succeed);
  EXPECT_EQ(DLCCore::CheckValid("pve"), Validity::TooOld);
  log.take();
}

TEST_F(DownloadTest, OneAskedForAfterAClearIsAnother) {
  publish(2);
  server.fail("GET", patch(2), Fault::Stall, 8000);
  std::vector<Detail> first;
  DLCCore::Download("pve", {}, {}, [&](bool, Detail detail) { first.push_back(detail); });
  waitForRequest("GET", 2);
  DLCCore::ClearOneDLC("pve");
  EXPECT_EQ(download(), Detail::Succeed);
  // The cleared download has told its own caller, and told it just once; the new one's success
  // isn't passed to it.
  EXPECT_THAT(first, ElementsAre(Detail::Error));
  EXPECT_EQ(Phone::filesOn("pve"), filesOf(2, 1, kSize));

  // Also when the first one's own caller does that.
  result.reset();
  // The reset above is needed because ask() runs only inside the progress callback below: end()
  // would find the Succeed of the last download and return at once.
  DLCCore::ClearAllDLC();
  DLCCore::Download(
      "pve", {},
      [&](const DLC_Downloading_Info&) {
        // Were this caller still served after its clearing, it would clear the new download too.
        // The size shows that it hasn't heard its second Error yet.
        EXPECT_EQ(first.size(), 1);
        DLCCore::ClearOneDLC("pve");
        ask();
      },
      [&](bool, Detail detail) { first.push_back(detail); });
  EXPECT_EQ(end(), Detail::Succeed);
  EXPECT_THAT(first, ElementsAre(Detail::Error, Detail::Error));
  log.take();
}

// A later patch alone would pass for the whole package.
TEST_F(DownloadTest, WhatIsClearedMeanwhileIsNotThere) {
  publish(2);
  publish(3);
  for (bool all : {false, true}) {
    for (const char* method : {"HEAD", "GET"}) {
      DLCCore::ClearAllDLC();
      // Holds the download at patch 3, once before and once during its transfer. If it went on
      // after the clearing, version 3 would be recorded without the files of patch 2.
      server.fail(method, patch(3), Fault::Stall);
      ask();
      waitForRequest(method, 3);
      if (all)
        DLCCore::ClearAllDLC();
      else
        DLCCore::ClearOneDLC("pve");
      EXPECT_EQ(end(), Detail::Error) << method;  // at once
      EXPECT_EQ(Phone::filesOn("pve"), Files());
      EXPECT_FALSE(folderExists(DLCCore::downloadFolder("pve")));
      EXPECT_EQ(DLCCore::CheckValid("pve"), DLC_CheckValid_Result::NoExist);
    }
  }
  EXPECT_EQ(download(), Detail::Succeed);
  log.take();
}

TEST_F(DownloadTest, CallersShareADownload) {
  publish(2);
  std::vector<std::string> heard;
  for (const char* caller : {"a", "b"}) {
    // Both callers throw from their progress and end callbacks, and neither may keep the download
    // or the others from going on.
    DLCCore::Download(
        "pve", [&, caller] { heard.push_back(std::string(caller) + " begins"); },
        [](const DLC_Downloading_Info&) { throw std::runtime_error("a bar that is gone"); },
        [&, caller](bool, Detail) {
          heard.push_back(std::string(caller) + " ends");
          throw std::runtime_error("a window that is gone");
        });
  }
  ask();  // its own record of the end
  EXPECT_EQ(end(), Detail::Succeed);
  EXPECT_THAT(heard, ElementsAre("a begins", "b begins", "a ends", "b ends"));
  EXPECT_THAT(fetched(server), ElementsAre("2.fpk from 0"));
  EXPECT_FALSE(DLCCore::_IsLocking(DLC_Request_Type::Download, "pve"));
  log.expect("a bar that is gone");
  log.take();
}

// The player is asked whether to try again, and says so at once.
TEST_F(DownloadTest, TheEndOfOneMayBeginTheNext) {
  publish(2);
  Device::reachability = Reachability::None;
  DLCCore::Download("pve", {}, {}, [this](bool, Detail) {
    Device::reachability = Reachability::LocalNetwork;
    // Comes from inside the first one's end. It must count as a new download: joined to the one
    // that has just failed, it would get no success.
    ask();
  });
  EXPECT_EQ(end(), Detail::Succeed);
}

TEST_F(DownloadTest, ARequestThatIsGivenUpFreesItsLock) {
  publish(2);
  auto running = [] { return DLCCore::runningRequest(DLC_Request_Type::Download, "pve"); };
  server.fail("GET", patch(2), Fault::Stall, 8000);
  ask();
  const uint64_t first = running();
  ASSERT_TRUE(
      clock.stepUntil([&] { return fileExists(partOf(2)) && fileSize(partOf(2)) == 8000; }));
  // A number that isn't the running request's changes nothing, so a late call can't end a
  // successor.
  DLCCore::abandonRequest(DLC_Request_Type::Download, "pve", first + 1);
  EXPECT_EQ(running(), first);
  DLCCore::abandonRequest(DLC_Request_Type::Download, "pve", first);
  EXPECT_EQ(running(), 0);
  clock.step(0.1, 3);
  // The given-up request tells its caller nothing, neither success nor failure.
  EXPECT_FALSE(result);
  EXPECT_EQ(download(), Detail::Succeed);

  // A lock that nobody frees ends by itself.
  DLCCore::ClearAllDLC();
  server.fail("GET", patch(2), Fault::Stall, 0);
  ask();
  clock.step(0.02, 3);
  // Stops the work but leaves the lock, which still holds after 1799 and is gone after 1801.
  DLCCore::StopDoingTask_download("pve");
  clock.pass(1799);
  EXPECT_TRUE(DLCCore::_IsLocking(DLC_Request_Type::Download, "pve"));
  clock.pass(2);
  EXPECT_FALSE(DLCCore::_IsLocking(DLC_Request_Type::Download, "pve"));
  log.expect("DLC_Request_State任务超时未结束，需要查下原因");
}

// --- What downloads are made of ---

TEST_F(DownloadTest, PacksAreArchives) {
  ZipWriter archive;
  archive.add("lua/main.lua", "return 1");
  replaceFile(folders.streamingAssets + "/scripts.fpk", archive.finish());
  EXPECT_TRUE(CoreFilePack::CheckPackageValid(folders.streamingAssets));
  EXPECT_FALSE(CoreFilePack::CheckPackageValid(offered));
  EXPECT_FALSE(CoreLib::core_OpenFilePack2Patch(""));
  // Any value but 0, to show that a failed read resets it.
  int32_t length = 7;
  EXPECT_EQ(CoreFilePack::ReadFileBytes("lua/main.lua", length), std::nullopt);
  EXPECT_EQ(length, 0);
  ASSERT_TRUE(CoreLib::core_OpenFilePack2Game(""));
  // Names are looked up without regard to case: it was stored as lua/main.lua.
  EXPECT_EQ(ByteView(CoreFilePack::ReadFileBytes("Lua/Main.lua", length).value()).text(),
            "return 1");
  EXPECT_EQ(length, 8);
}

TEST_F(DownloadTest, AListIsAskedForThreeTimes) {
  struct Case {
    std::vector<Fault> first, second;
    bool succeeds, hasBackup;
    std::vector<std::string> tries;
  };
  publish(2);
  const std::string path = "android/dlc_packages/pve/dlc_patch.json";
  // The first server is asked twice and the other one once. Each fault spoils one request, so two
  // on the first server lead to the backup, and without a backup the search ends after two tries.
  for (auto& test : {Case{{Fault::ErrorPage}, {}, true, true, {"-", "+"}},
                     Case{{Fault::ErrorPage, Fault::Short}, {}, true, true, {"-", "-", "+"}},
                     Case{{Fault::ErrorPage, Fault::Short}, {}, false, false, {"-", "-"}},
                     Case{{Fault::Cut, Fault::Cut}, {Fault::Cut}, false, true, {"-", "-", "-"}}}) {
    for (Fault fault : test.first) server.fail("GET", path, fault);
    for (Fault fault : test.second) backup.fail("GET", path, fault);
    std::vector<std::string> tries;
    DLCCore::downLoadStatisticsCb = [&](bool succeeded, const std::string&) {
      tries.push_back(succeeded ? "+" : "-");
    };
    std::optional<bool> succeeded;
    DLCAdapter::Project_DownloadCfgFile(
        server.address(path), test.hasBackup ? backup.address(path) : "", GameMain::Inst.get(),
        [&](bool answer, const std::optional<DLCListConfig>& list, const std::string&) {
          EXPECT_EQ(list.has_value(), answer);
          succeeded = answer;
        },
        8);
    ASSERT_TRUE(clock.stepUntil([&] { return succeeded.has_value(); }));
    clock.step(0.02);
    EXPECT_EQ(*succeeded, test.succeeds);
    EXPECT_EQ(tries, test.tries);
  }
}

}  // namespace
}  // namespace kvrn
