/*
 * Runs whole launches of PatchMgr against a scripted server and compares everything the client
 * then reads with complete known contents. Most tests offer a patch, call start(), and look at the
 * result, the version and the requested paths; many then break a file, an answer or a write and
 * start again. The storage folder carries the state from one start to the next, so the order of
 * the steps within a test matters. The rule behind nearly all of them is that a version number and
 * the content that belongs to it change together. The later tests check how versions are read,
 * asked for and compared, without installing a patch.
 */
#include "launch/patch/patch_mgr.h"

#include "app/launcher.h"
#include "core/client_version.h"
#include "core/helpers/utilities.h"
#include "core/script/lua_notify_handler.h"
#include "engine/content/plain_assets.h"
#include "launch/patch/version_check_manager.h"
#include "patch_fixture.h"
#include "resources/resource_manager.h"

namespace kvrn {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::UnorderedElementsAre;
using Result = EnumPatchResult;

constexpr const char* kRoutes = "assets/res/core/assetbundleroutedata.asset.assetbundle";

// Three versions. The first patch brings "c", the second takes it back, and "b" with it.
const Content& installed() {
  // Built once at the first call, so every comparison in the program uses the same bytes.
  static const Content content =
      contentOf({{"a", "one"}, {"b", "bee"}, {"d", "stays"}, {"assets/scripts", "s1"}});
  return content;
}
const Content& first() {
  // Against the installed content this changes "a" and the scripts and adds "c"; "b" and "d" are
  // the same and need no download.
  static const Content content = contentOf(
      {{"a", "two"}, {"b", "bee"}, {"c", "new"}, {"d", "stays"}, {"assets/scripts", "s2"}});
  return content;
}
const Content& second() {
  // The two missing files differ: "b" is part of the application and gets a deletion record, while
  // "c" lay only in the first patch, so no record mentions it and the client must remove it
  // unasked.
  static const Content content =
      contentOf({{"a", "three"}, {"d", "stays"}, {"assets/scripts", "s3"}});
  return content;
}

// Starts with an application that holds installed(). now() asks for the names of all three
// versions, so a leftover "b" or "c" makes the comparison fail.
struct Updates : PatchTest {
  Updates() { install(installed()); }
  static Content now(PatchMgr* manager) {
    return contentNow(manager, {installed(), first(), second()});
  }
  // What is left of the other versions would show.
  void expectWhole(PatchMgr* manager, const std::string& when) {
    // Any of these versions will do, as long as the content is exactly the one that belongs to it.
    // Patch 3 brings the content of patch 1 again, so a way back is covered too.
    const std::map<std::string, const Content*> versions{{"10000p0", &installed()},
                                                         {"10000p1", &first()},
                                                         {"10000p2", &second()},
                                                         {"10000p3", &first()}};
    // Has to stop here for an unknown version, since at() below would throw.
    ASSERT_TRUE(versions.count(manager->GameVersion())) << when;
    EXPECT_EQ(now(manager), *versions.at(manager->GameVersion())) << when;
  }
};

TEST_F(Updates, BringNewContentOnce) {
  server.offer(1, installed(), first());
  auto manager = start();
  EXPECT_EQ(manager->Result, Result::Succeeded);
  EXPECT_EQ(manager->GameVersion(), "10000p1");
  EXPECT_EQ(now(manager), first());
  EXPECT_EQ(manager->DownloadedSize(), manager->NeedDownloadSize());
  // 1 stands for a start that brought an update, -1 below for one that had nothing to do.
  EXPECT_EQ(manager->GetUpdateState(), 1);
  EXPECT_EQ(readText(manager->PatchPath() + "version.txt"), "10000p1");
  log.expect("!!! GenerateNewRouteMap success");
  auto* resources = ResourceManager::Instance();
  EXPECT_EQ(resources->GetAssetSync<TextAsset>("Assets/a.txt", "me")->text(), "two");
  // Lets go of the loaded text before later starts replace the file that it came from.
  resources->DestroyOrCancelAllAsset("me");
  // Forgets the requests of the update, so that the next check sees only those of the second
  // start.
  asked();

  manager = start();
  EXPECT_EQ(manager->Result, Result::Succeeded);
  EXPECT_EQ(now(manager), first());
  // The stored version equals the offered one, so neither the checksum lists nor any package are
  // fetched.
  EXPECT_THAT(asked(), ElementsAre("/version"));
  EXPECT_EQ(manager->GetUpdateState(), -1);

  server.offer(2, installed(), second());
  manager = start();
  EXPECT_EQ(manager->GameVersion(), "10000p2");
  EXPECT_EQ(now(manager), second());
  EXPECT_EQ(manager->GetFilePatchStatus("assets/b.txt.assetbundle"), EnumFilePatchStatus::Deleted);
  // No record of patch 2 mentions this file, so its removal is the client's own work.
  EXPECT_FALSE(fileExists(manager->PatchPath() + "assets/c.txt.assetbundle"));

  // A newer build brings content of its own.
  Device::applicationVersion = "1.1.1";
  // The server still offers 10000p2, but build 10001 is newer than that, so the patch folder goes
  // and the installed files count again.
  manager = start();
  EXPECT_EQ(manager->GameVersion(), "10001p0");
  EXPECT_EQ(now(manager), installed());
  EXPECT_FALSE(folderExists(manager->PatchPath()));
}

TEST_F(Updates, TellWhatTheyDo) {
  hotfix<& Utilities::IsEvtq> = [] { return false; };  // reports then stand in the log
  // Cuts the event name out of each log line, between "client_app_", which is 11 characters long,
  // and the " {" of its data. Lines without both are skipped.
  auto events = [&] {
    std::vector<std::string> names;
    for (auto& line : log.take()) {
      const size_t begin = line.find("client_app_"), end = line.find(" {", begin);
      if (begin == line.npos || end == line.npos) continue;
      const std::string name = line.substr(begin + 11, end - begin - 11);
      // Repeats in a row count once, so the expected lists do not depend on how many packages or
      // files there are.
      if (names.empty() || names.back() != name) names.push_back(name);
    }
    return names;
  };
  server.offer(1, installed(), first());
  start();
  EXPECT_THAT(
      events(),
      ElementsAre("downloadversion_start", "downloadversion_downloadfinal_ok", "checkpatch_step_2",
                  "checkpatch_version_error_start", "checkpatch_load_remotechecksum_base",
                  "checkpatch_load_remotechecksum_base_success",
                  "checkpatch_load_remotechecksum_patch",
                  "checkpatch_load_remotechecksum_patch_success", "checkpatch_step_3",
                  "checkpatch_download_file_success", "checkpatch_finish"));
  // Without a version answer the start goes on with what it has. Note that
  // checkpatch_version_error_start stands in the good run above as well; only the events around it
  // tell the two apart.
  server.serve("/version", "", 404);
  start();
  EXPECT_THAT(events(),
              ElementsAre("downloadversion_start", "downloadversion_fail",
                          "downloadversion_downloadfinal_fail", "checkpatch_step_2",
                          "checkpatch_version_error_start", "checkpatch_version_error_continue"));
}

// A copy of the storage after each write is what a killed program leaves.
TEST_F(Updates, LeaveWholeContentWhereverTheyAreKilled) {
  std::vector<std::string> copies;
  // Copies the whole storage folder as it is at this moment, into a new folder for each call.
  auto copy = [&] {
    copies.push_back(temporaryFolder());
    std::filesystem::copy(folders.persistentData, copies.back(),
                          std::filesystem::copy_options::recursive);
  };
  // The client calls SetFileNoBackup for files it has written, so replacing it gives a hook in the
  // middle of an update.
  hotfix<& PatchMgr::SetFileNoBackup> = [&](PatchMgr*, const std::string&) { copy(); };
  server.offer(1, installed(), first());
  start();
  // Remembers where the copies of each update begin, to check further down that every update was
  // really caught in the act.
  const size_t ofFirst = copies.size();
  server.offer(2, installed(), second());
  const Ref<PatchMgr> game = start();
  const size_t ofSecond = copies.size();
  // A running game puts the old file aside, and for a moment there is none.
  hotfix<& PatchMgr::SetFileNoBackup> = [&](PatchMgr*, const std::string& path) {
    copy();
    // Removes the file from the copy only; the running update keeps its own. Cutting off the
    // length of the storage path leaves the part that both folders share.
    deleteFile(copies.back() + path.substr(folders.persistentData.size()));
  };
  server.offer(3, installed(), first());
  std::optional<bool> succeeded;
  // This update runs beside the game and reports through the callback, so the clock has to be
  // moved until the answer is there.
  game->UpdateHotfix(10000, 3, {}, [&](bool result) { succeeded = result; });
  ASSERT_TRUE(clock.stepUntil([&] { return succeeded.has_value(); }));
  // Must be cleared before the loop below: its starts write files too, and each write would add
  // another copy to the vector that the loop walks through.
  hotfix<&PatchMgr::SetFileNoBackup>.clear();
  // Guards against an empty test: if the hook were no longer called, the loop would have nothing
  // to check and would pass.
  ASSERT_GT(ofFirst, 6u);
  ASSERT_GT(ofSecond, ofFirst + 5);
  ASSERT_GT(copies.size(), ofSecond + 5);

  for (size_t i = 0; i < copies.size(); ++i) {
    const std::string when = "killed after write " + std::to_string(i);
    const std::string other = temporaryFolder();
    // The first start repairs and updates the folder it gets, so the start without a server needs
    // an untouched copy of the same moment.
    std::filesystem::copy(copies[i], other, std::filesystem::copy_options::recursive);

    folders.persistentData = copies[i];
    auto manager = start();
    // With the server there, every interrupted state has to arrive at the newest patch.
    EXPECT_EQ(manager->GameVersion(), "10000p3") << when;
    expectWhole(manager, when);

    folders.persistentData = other;
    // Without a version answer any of the known versions is fine, but never a mixture of two.
    server.serve("/version", "", 404);
    manager = start();
    EXPECT_EQ(manager->Result, Result::FailedDownloadRemoteVersionContinue) << when;
    expectWhole(manager, when + ", no server");
    // Brings the version answer back for the next copy; the lists and packages were served all the
    // time.
    server.offerVersion(3);
  }
}

TEST_F(Updates, FailAndLeaveTheOldContent) {
  server.offer(1, installed(), first());
  ASSERT_EQ(start()->Result, Result::Succeeded);
  // A start that ends with the need to reinstall fetches this page and keeps its text.
  server.serve("/store", "its pages");
  const std::string folder = server.patchFolder(2);
  // Serves changed copies of the packages of patch 2. The originals in server.packages stay as
  // they are.
  auto spoilPackage = [&](auto change) {
    for (auto& [address, bytes] : server.packages) {
      if (!address.starts_with(folder)) continue;
      std::string spoiled = bytes;
      change(spoiled);
      server.serve(address, spoiled);
    }
  };
  // Puts a list with this one record in the place of the real list of patch 2.
  auto list = [&](CheckSumData record) { server.publish(folder, {record}); };
  struct Case {
    const char* what;
    std::function<void()> spoil;
    Result result;
  };
  // Content begins at byte 1024, so byte 1030 belongs to the first file: the length is right and
  // only the content is wrong. The cut package is a single byte too short.
  for (auto& [what, spoil, result] : std::vector<Case>{
           {"flipped byte", [&] { spoilPackage([](std::string& text) { text[1030] ^= 1; }); },
            Result::FailedDownloadPatch},
           {"cut package", [&] { spoilPackage([](std::string& text) { text.pop_back(); }); },
            Result::FailedDownloadPatch},
           {"cut connection",
            [&] {
              // Promises 9999 bytes but sends 1100 at most, as when the line breaks during a
              // download.
              for (auto& [address, bytes] : server.packages) {
                server.answerOnly("GET", address,
                                  {200, bytes.substr(0, 1100), {{"Content-Length", "9999"}}});
              }
            },
            Result::FailedDownloadPatch},
           {"no list", [&] { server.serve(folder + "checksum.asset.assetbundle", "no"); },
            Result::FailedDownloadPatchList},
           {"way out",
            [&] {
              // This name would lead out of the patch folder, so the whole list is refused before
              // any file is fetched.
              list({"../../evil", 4, 1, 1, 0, 2});
            },
            Result::FailedDownloadPatchList},
           {"full path",
            [&] {
              list({"/tmp/evil", 4, 1, 1, 0, 2});
            },
            Result::FailedDownloadPatchList},
           {"negative size",
            [&] {
              list({"assets/e", -4, 1, 1, 0, 2});
            },
            Result::FailedDownloadPatchList},
           {"huge size",
            [&] {
              // Together with the package header this size does not fit into an int32_t, and the
              // package builder throws for such a sum.
              list({"assets/e", INT32_MAX, 1, 1, 0, 2});
            },
            Result::FailedDownloadPatchList},
           {"no engine", [&] { server.serve("/version", R"({"EngineVersion": 10001})"); },
            Result::FailedNeedReinstall}}) {
    // Offers everything in good order again, so each case has only its own defect.
    server.offer(2, installed(), second());
    spoil();
    auto manager = start();
    EXPECT_EQ(manager->Result, result) << what;
    log.take();
    // A refused list leaves the client on usable content within the same start. For the other
    // failures only the next start is checked.
    if (result == Result::FailedDownloadPatchList) expectWhole(manager, what);
    const bool goesToTheStore = result == Result::FailedNeedReinstall;
    EXPECT_EQ(manager->m_JumpToAppstoreInfo, goesToTheStore ? "its pages" : "") << what;
    // The next start gets no help from the server, so it shows what the failed update left behind.
    server.serve("/version", "", 404);
    manager = start();
    expectWhole(manager, std::string(what) + ", next start");
  }
}

TEST_F(Updates, GoOnWhereTheyWereInterrupted) {
  server.offer(1, installed(), first());
  const auto packages = server.packages;
  ASSERT_GT(packages.size(), 1u);
  // The map is sorted by address and "/patch/" comes after "/game/", so this is the last package
  // of the patch.
  const std::string last = packages.rbegin()->first;
  server.serve(last, "", 404);
  auto manager = start();
  EXPECT_EQ(manager->Result, Result::FailedDownloadPatch);
  EXPECT_EQ(manager->GetUpdateUseTime(), 0u);
  EXPECT_GT(manager->GetStartUpdateTime(), 1'700'000'000u);
  auto paths = asked();
  // The first address is tried three times, and the last request of the start goes to the backup
  // address.
  EXPECT_EQ(std::count(paths.begin(), paths.end(), last), 3);
  EXPECT_THAT(paths.back(), HasSubstr("/backup/10000p1/android/patch-10000p1.package"));

  server.serve(last, packages.at(last));
  manager = start();
  EXPECT_EQ(now(manager), first());
  // Only the missing package is fetched: files from the packages that had arrived were kept,
  // although the update itself failed.
  EXPECT_THAT(asked(), ElementsAre("/version", server.gameFolder() + "checksum.asset.assetbundle",
                                   server.patchFolder(1) + "checksum.asset.assetbundle", last));
}

// Such as by a cleaning program, or a full disk.
TEST_F(Updates, AreMendedWhenAFileIsLostOrCut) {
  server.offer(1, installed(), first());
  const std::string folder = start()->PatchPath();
  // Covers the checksum list, the two files that tell of the bundles, a bundle and a plain file.
  for (const std::string name :
       {"checksum.asset", "assetbundles", kRoutes, "assets/a.txt.assetbundle", "assets/scripts"}) {
    for (const bool isCut : {false, true}) {
      for (const bool hasServer : {true, false}) {
        SCOPED_TRACE(name + (isCut ? " cut" : " lost") + (hasServer ? "" : ", no server"));
        const Bytes whole = readBytes(folder + name);
        deleteFile(folder + name);
        if (isCut) replaceFile(folder + name, {whole.data(), whole.size() / 2});
        // Without a server the client must not mix: one bad file takes the whole content back to
        // that of the application.
        if (!hasServer) {
          server.serve("/version", "", 404);
          auto manager = start();
          EXPECT_EQ(manager->GameVersion(), "10000p0");
          EXPECT_EQ(now(manager), installed());
          server.offerVersion(1);
        }
        asked();
        auto manager = start();
        log.expect("The last update has to be mended");
        EXPECT_EQ(manager->GameVersion(), "10000p1");
        EXPECT_EQ(now(manager), first());
        const auto paths = asked();
        // One package is enough, even after a start that fell back to 10000p0, so the undamaged
        // patch files are kept. A lost checksum list costs no package at all, since the files it
        // describes are still there.
        EXPECT_EQ(std::count_if(paths.begin(), paths.end(),
                                [](auto& path) { return path.find(".package") != path.npos; }),
                  name != "checksum.asset");
      }
    }
  }
  log.take();
}

// Nobody sees it before somebody reads the file.
TEST_F(Updates, AreMendedAtTheNextStartWhenAFileIsDamaged) {
  server.offer(1, installed(), first());
  const std::string folder = start()->PatchPath();
  auto* resources = ResourceManager::Instance();
  for (const std::string name : {"assetbundles", kRoutes, "assets/a.txt.assetbundle"}) {
    SCOPED_TRACE(name);
    Bytes damaged = readBytes(folder + name);
    // The length stays the same, unlike in the test before, so only reading the content can show
    // the damage.
    std::fill(damaged.begin() + 20, damaged.end(), 0);
    replaceFile(folder + name, damaged);
    auto manager = start();
    // The bundle list and the routes are read during the start, so their damage is noticed at once
    // and the client falls back. The damage of a.txt shows only when the asset is asked for below,
    // and then there is no asset.
    const bool isKnown = !name.starts_with("assets/a");
    EXPECT_EQ(manager->GameVersion(), isKnown ? "10000p0" : "10000p1");
    EXPECT_EQ(now(manager) == installed(), isKnown);
    auto asset = resources->GetAssetSync<TextAsset>("Assets/a.txt", "me");
    EXPECT_EQ(asset ? asset->text() : "", isKnown ? "one" : "");
    resources->DestroyOrCancelAllAsset("me");
    // Has to follow the loading of the asset, because for a.txt that is the first time anybody
    // reads the file.
    log.expect("the next start fetches it again: " + folder + name);
    log.take();

    manager = start();
    EXPECT_EQ(manager->GameVersion(), "10000p1");
    EXPECT_EQ(now(manager), first());
    EXPECT_EQ(resources->GetAssetSync<TextAsset>("Assets/a.txt", "me")->text(), "two");
    resources->DestroyOrCancelAllAsset("me");
  }
}

// What the newest patches take back is installed already.
TEST_F(Updates, FetchNothingThatIsInstalled) {
  server.offer(1, installed(), first());
  start();
  // Apart from the scripts this is the installed content again, so the patched "a" and the added
  // "c" have to go.
  Content scriptsOnly = installed();
  scriptsOnly["assets/scripts"] = ByteView("s3").copy();
  auto files = [](PatchMgr* manager) {
    std::vector<std::string> names;
    for (const std::string& path : listFiles(manager->PatchPath(), true)) {
      names.push_back(path.substr(manager->PatchPath().size()));
    }
    return names;
  };
  server.offer(2, installed(), scriptsOnly);
  // Only one file differs from the installed content, so the patch has this single package.
  const std::string package = server.patchFolder(2) + "patch-10000p2.package0";
  server.serve(package, "", 404);
  // The update is interrupted on purpose: the step back to installed files must work on a
  // half-finished state as well.
  EXPECT_EQ(start()->Result, Result::FailedDownloadPatch);
  server.serve(package, server.packages.at(package));
  asked();
  auto manager = start();
  EXPECT_EQ(manager->GameVersion(), "10000p2");
  EXPECT_EQ(now(manager), scriptsOnly);
  // The packages of the base version hold nothing that the application does not have already.
  EXPECT_THAT(asked(), Not(Contains(HasSubstr("release-"))));
  EXPECT_THAT(files(manager), UnorderedElementsAre("version.txt", "application.txt",
                                                   "checksum.asset", "assets/scripts"));

  server.offer(3, installed(), installed());
  // The second round shows that a patch without any files of its own is not taken for a damaged
  // one.
  for (const char* when : {"taken back", "next start"}) {
    manager = start();
    EXPECT_EQ(manager->GameVersion(), "10000p3") << when;
    EXPECT_EQ(now(manager), installed()) << when;
    EXPECT_THAT(files(manager),
                UnorderedElementsAre("version.txt", "application.txt", "checksum.asset"))
        << when;
  }
  EXPECT_THAT(asked(), Not(Contains(HasSubstr(".package"))));
}

TEST_F(Updates, StayWholeWhenTheStoreReplacesTheApplication) {
  const Content mended =
      contentOf({{"a", "one"}, {"b", "bee"}, {"c", "new"}, {"assets/scripts", "s3"}});
  server.offer(1, first(), mended);
  // Has to follow offer(), which writes a version answer of its own. The lower engine version lets
  // build 9999 take the patch without a new application.
  server.serve("/version", R"({"EngineVersion": 9999, "GameVersion": 10000, "PatchVersion": 1})");
  // First an older application, which lacks files of version 10000 such as "c" and must fetch
  // them; then the store brings that version, and the patched content has to come out the same.
  for (const auto& [version, content] : {std::pair("1.0.9999", installed()), {"1.1.0", first()}}) {
    SCOPED_TRACE(version);
    Device::applicationVersion = version;
    install(content);
    auto manager = start();
    EXPECT_EQ(manager->GameVersion(), "10000p1");
    EXPECT_EQ(contentNow(manager, {installed(), first(), mended}), mended);
  }
}

TEST_F(Updates, TryToWriteFourTimes) {
  int failures = 0;
  std::string failing;
  hotfix<& PatchMgr::CreateOrOpenFile> = [&](PatchMgr*, const std::string& path) -> Ref<PatchFile> {
    // The counter goes down only for the file that is meant, because the name is compared first.
    // Files are written under a name with ".new" at the end.
    if (path.ends_with(failing + ".new") && failures-- > 0) return nullptr;
    return make<PatchFile>(std::make_unique<File>(path, FileMode::Exclusive));
  };
  struct Case {
    int failures;
    const char* file;
    Result result;
  };
  server.offer(1, installed(), first());
  // Three failures are made up for by a fourth try, four are too many. For version.txt a single
  // failure already ends the update.
  for (auto& test : {Case{4, "assets/scripts", Result::FailedDownloadPatch},
                     Case{1, "version.txt", Result::FailedDownloadPatch},
                     Case{3, "assets/scripts", Result::Succeeded}}) {
    // Otherwise the scripts from the case before could be kept, and nothing would be written that
    // can fail.
    deleteFile(folders.persistentData + "/patch/assets/scripts");
    failures = test.failures;
    failing = test.file;
    auto manager = start();
    EXPECT_EQ(manager->Result, test.result) << test.file;
    // After a failure the client counts as unpatched, even if all other files have arrived.
    EXPECT_EQ(manager->GameVersion(), test.result == Result::Succeeded ? "10000p1" : "10000p0");
  }
  log.expect("write res patch file failed!");
  log.take();
}

// Nobody on the way may change them.
TEST_F(Updates, ComeOverHttpsAlone) {
  hotfix<& Utilities::IsEvtq> = [] { return false; };  // reports then stand in the log
  auto manager = make<PatchMgr>();
  const std::string plain = "http://content.example/a", why = "only https is allowed";
  std::string error;
  // Calls the two download methods directly, for a list and for a file, as each of them has to
  // refuse the address.
  run(manager, manager->LoadChecksumAssetFromURL(
                   plain, {}, [&](const std::string& reason) { error = reason; }));
  EXPECT_EQ(error, why);
  run(manager, manager->DownloadFile(plain, plain, 1));
  EXPECT_TRUE(manager->m_Error);
  // The refusal is expected four times in the log, over both calls together.
  for (int i = 0; i < 4; ++i) log.expect(why);
  log.take();
}

TEST_F(Updates, OfNothingStillCount) {
  server.offer(1, installed(), installed());
  auto manager = start();
  // The version is noted although no file changed; this is what lets a later start see that there
  // is nothing to do.
  EXPECT_EQ(readText(manager->PatchPath() + "version.txt"), "10000p1");
  EXPECT_EQ(now(manager), installed());
  // Stays zero because no download began, unlike in the interrupted update above.
  EXPECT_EQ(manager->GetStartUpdateTime(), 0u);
  EXPECT_THAT(asked(), Not(Contains(HasSubstr(".package"))));
}

TEST_F(Updates, FetchTheCodeByItself) {
  const Content old = contentOf({{"a", "one"}, {kCode, "old"}});
  const Content fresh = contentOf({{"a", "one"}, {kCode, "fresh"}});
  install(old);
  server.offer(1, old, fresh);
  auto manager = start();
  // The five bytes of "fresh" are all there is to fetch; the bundle "a" is the same in both
  // versions.
  EXPECT_EQ(manager->NeedDownloadSize(), 5);
  EXPECT_EQ(manager->DownloadedSize(), 5);
  EXPECT_EQ(readText(manager->PatchPath() + kCode), "fresh");
  EXPECT_THAT(asked(), Contains(server.patchFolder(1) + "code.bytes.assetbundle"));
}

// --- Versions ---

struct Versions : PatchTest {
  // Made after the base class has set the folders and the application version, which the tests
  // below depend on.
  Ref<PatchMgr> manager = make<PatchMgr>();
};

TEST_F(Versions, OfTheInstalledContent) {
  const std::string file = manager->PatchPath() + "version.txt";
  struct Case {
    const char *application, *text, *version;
  };
  // A stored version counts unless the application is newer: 1.1.0 is build 10000 and keeps
  // 10001p7, while 1.1.2 is build 10002 and gives 10002p0. Only the first line is read, and a
  // malformed text gives the application's own version with patch 0.
  for (auto& [application, text, version] :
       {Case{"1.1.0", "10001p7", "10001p7"}, Case{"1.1.2", "10001p7", "10002p0"},
        Case{"1.1.0", "10000p7\nx", "10000p7"}, Case{"1.1.0", "10001p", "10000p0"},
        Case{"1.1.0", "p7", "10000p0"}, Case{"1.1.0", "10001x7", "10000p0"},
        Case{"1.1.0", "10001p-1", "10000p0"}, Case{"1.1.0", "", "10000p0"}}) {
    Device::applicationVersion = application;
    write(file, text);
    manager->LoadLocalVersion();
    EXPECT_EQ(manager->GameVersion(), version) << text;
  }
}

TEST_F(Versions, OfTheServer) {
  struct Case {
    const char* text;
    bool isValid;
    int32_t engine, game, patch;
  };
  // Numbers may come as text, even with a space in front. What is absent or no number becomes
  // 10000 for engine and game and 0 for the patch, and the answer can still be valid. A negative
  // engine version is handed on but makes the answer invalid.
  for (auto& [text, isValid, engine, game, patch] :
       {Case{R"({"EngineVersion":"3","GameVersion":" 2001","PatchVersion":"7"})", true, 3, 2001, 7},
        Case{R"({"EngineVersion":3,"GameVersion":2001,"PatchVersion":7,"x":[]})", true, 3, 2001, 7},
        Case{R"({"EngineVersion":-1,"GameVersion":2001})", false, -1, 2001, 0},
        Case{R"({"GameVersion":"2001b"})", true, 10000, 10000, 0}, Case{"", false, 10000, 10000, 0},
        Case{"[3]", false, 10000, 10000, 0}, Case{"<html>", false, 10000, 10000, 0}}) {
    // Left without values on purpose of the check below: ParseVersion has to fill all three even
    // when it returns false.
    int32_t e, g, p;
    EXPECT_EQ(manager->ParseVersion(text, e, g, p), isValid) << text;
    EXPECT_THAT((std::vector{e, g, p}), ElementsAre(engine, game, patch)) << text;
  }
}

TEST_F(Versions, AreAskedForOnceOrThreeTimes) {
  manager->m_BuildConfig = server.configuration();
  // The server answers at neither address. With the flag set, each is tried once and the launch
  // goes on; without it, each is tried three times and the launch fails.
  for (auto& [skips, tries] : {std::pair(true, 1), {false, 3}}) {
    hotfix<& PatchMgr::HasVersionFailSkipFlag> = [=](PatchMgr*) { return skips; };
    run(manager, manager->StartUp(host));
    EXPECT_EQ(manager->Result, skips ? Result::FailedDownloadRemoteVersionContinue
                                     : Result::FailedDownloadRemoteVersion);
    auto paths = asked();
    EXPECT_EQ(std::count(paths.begin(), paths.end(), "/version"), tries);
    EXPECT_EQ(std::count(paths.begin(), paths.end(), "/version2"), tries);
  }
}

TEST_F(Versions, AreComparedInARunningGame) {
  auto* hub = LuaNotifyHandler::m_notifyCallback.get();
  // A handler that is already there is used again; otherwise this one stands in and is held until
  // the test ends.
  Ref<LuaNotifyHandler> own = hub ? nullptr : make<LuaNotifyHandler>();
  if (own) LuaNotifyHandler::m_notifyCallback = own;
  std::vector<int32_t> heard;
  LuaNotifyHandler::m_notifyCallback->VersionCheckManager_OnVersionCheckCallback =
      [&](int32_t result) { heard.push_back(result); };
  auto* checks = SceneObject::create("checks")->add<VersionCheckManager>();
  // The running game is asked through the shared instance, so that one needs the local version and
  // the addresses.
  auto* game = PatchMgr::Inst();
  game->LoadLocalVersion();
  game->m_BuildConfig = server.configuration();
  auto check = [&](const std::string& version) {
    server.serve("/version", version);
    // Forgets the answer before, since heard.at(0) must belong to this check.
    heard.clear();
    checks->CheckMinEngineVersion();
    EXPECT_TRUE(clock.stepUntil([&] { return !heard.empty(); }));
    return static_cast<Result>(heard.at(0));
  };
  // Engine and game version are absent and count as the current ones, so only the patch is newer.
  EXPECT_EQ(check(R"({"PatchVersion": 1})"), Result::FailedNewPatch);
  EXPECT_EQ(game->m_RemotePatchVersion, 1);  // for the update that the scripts ask for next
  EXPECT_EQ(check("{}"), Result::Succeeded);
  EXPECT_EQ(check("none"), Result::FailedDownloadRemoteVersionContinue);
  EXPECT_EQ(check(R"({"EngineVersion": 10001})"), Result::FailedNeedReinstall);
  // With this switch even an unreadable answer counts as success.
  Launcher::Inst().SkipCodePath = true;
  EXPECT_EQ(check("none"), Result::Succeeded);
  // Set back so that the last check depends on the development build alone.
  Launcher::Inst().SkipCodePath = false;
  Device::applicationVersion = "";
  CClientVersion::g_VersionInfo = "Development Build";
  EXPECT_EQ(check("none"), Result::Succeeded);
  log.take();
}

TEST_F(Versions, RemoveOnlyFoldersOfTheClient) {
  write(folders.persistentData + "/a/b", "");
  // These names lead to the storage folder itself, above it, or start at the root; "a/.." is the
  // storage folder again. All must be ignored, or more than one folder of the client would be
  // lost.
  for (const char* name : {"", ".", "..", "a/..", "/a"}) manager->RemoveDir(name);
  EXPECT_TRUE(fileExists(folders.persistentData + "/a/b"));
  manager->RemoveDir("a");
  EXPECT_FALSE(folderExists(folders.persistentData + "/a"));
}

}  // namespace
}  // namespace kvrn
