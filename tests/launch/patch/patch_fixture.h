// A phone with installed content, and a server that offers newer one.
#pragma once

#include <gmock/gmock.h>

#include <filesystem>

#include "core/time/coroutine_starter.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/hash.h"
#include "engine/base/json.h"
#include "engine/content/packer.h"
#include "engine/device/device.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"
#include "platform/stand_in/java_answers.h"
#include "resources/resource_manager_asset_bundle.h"
#include "support/captured_log.h"
#include "support/scripted_server.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {

// Files by their names below "assetbundles".
using Content = std::map<std::string, Bytes>;

// One bundle for each text, with all that tells of the bundles. Full paths are plain files.
inline Content contentOf(const std::map<std::string, std::string>& texts) {
  const std::string routes = "assets/res/core/assetbundleroutedata.asset";
  Json list = Json::object();
  for (auto& [name, text] : texts) {
    if (name.starts_with("assets/")) continue;
    list["assets/" + name + ".txt.assetbundle"]["assets"][0] = {{"name", "assets/" + name + ".txt"},
                                                                {"content", text}};
  }
  Content content = packBundles(list);
  Json stamp = {{"name", routes}, {"content", {{"type", "AssetBundleRouteData"}}}};
  // The route data carries the MD5 of the packed bundle list, so it can only be made after
  // packBundles has returned, and it gets a bundle of its own that the list does not name.
  stamp["content"]["stamp"] = hex(digest(DigestKind::Md5, content.at("assetbundles")));
  content[routes + ".assetbundle"] =
      packBundles({{"routes", {{"assets", Json::array({stamp})}}}}).at("routes");
  for (auto& [name, text] : texts) {
    if (name.starts_with("assets/")) content[name] = ByteView(text).copy();
  }
  return content;
}

const std::string kCode = "assets/res/code.bytes.assetbundle";

// Plays the download server. offer() publishes a complete state: the version answer, a checksum
// list for the game and one for the patch, and the packages of both. Tests then overwrite single
// answers to make something fail. Change game or limits before offer(), which builds everything
// from them.
class ContentServer : public ScriptedServer {
 public:
  // At most two files of the newest version share a package, so even the few files of these tests
  // need several packages.
  PackageMetaInfo limits{1, 2, 1 << 20, 3, 1 << 20};
  int32_t game = 10000;  // the version that the patches are for

  // Nothing in this class answers at the backup addresses, so a request that fails at the first
  // address finds no help at the second.
  std::map<std::string, std::string> configuration() const {
    return {{"version_url", address("/version")},
            {"backup_version_url", address("/version2")},
            {"game_url", address("/game/")},
            {"backup_game_url", address("/backup/")},
            {"patch_url", address("/patch/")},
            {"backup_patch_url", address("/backup/")},
            {"android_reinstall_url", address("/store")}};
  }

  // The content of that version, and a patch of it that makes it `content`.
  void offer(int32_t patch, const Content& installed, const Content& content) {
    // A patch is the difference to the installed content, never to the patch before it. A file
    // that only an earlier patch brought therefore gets no deletion record here; the client has to
    // notice by itself that it is gone.
    std::vector<CheckSumData> base, changed;
    for (auto& [name, bytes] : installed) {
      base.push_back(CheckSumData::of(name, bytes));
      base.back().version = game;
      if (!content.count(name)) changed.push_back(CheckSumData::deleted(name));
    }
    for (auto& [name, bytes] : content) {
      auto old = installed.find(name);
      if (old != installed.end() && old->second == bytes) continue;
      changed.push_back(CheckSumData::of(name, bytes));
      changed.back().patchVersion = patch;
      // The package builder leaves the code out, so it is served by itself, directly in the patch
      // folder and without its directories.
      if (name == kCode) {
        serve(patchFolder(patch) + "code.bytes.assetbundle", std::string(ByteView(bytes).text()));
      }
    }
    offerVersion(patch);
    publish(gameFolder(), base);
    publish(patchFolder(patch), changed);
    pack(false, gameFolder(), base, installed);
    pack(true, patchFolder(patch), changed, content);
  }
  void offerVersion(int32_t patch) {
    serve("/version", R"({"EngineVersion": 10000, "GameVersion": ")" + std::to_string(game) +
                          R"(", "PatchVersion": )" + std::to_string(patch) + "}");
  }
  void publish(const std::string& folder, const std::vector<CheckSumData>& records) {
    auto list = make<CResourceCheckSumData>();
    list->GlobalData = records;
    // The limits travel with the records, since the places of the files in the packages depend on
    // them.
    list->packageMetaInfo = limits;
    const Bytes packed = packChecksumList(*list);
    serve(folder + "checksum.asset.assetbundle", std::string(ByteView(packed).text()));
  }

  void serve(const std::string& path, const std::string& body, int status = 200) {
    // Tests call this again for a path that already has an answer, to spoil it and later to
    // restore it.
    answerOnly("GET", path, {status, body, {}, false});
  }

  std::string gameFolder() const { return "/game/" + std::to_string(game) + "/android/"; }
  std::string patchFolder(int32_t patch) const {
    return "/patch/" + std::to_string(game) + "p" + std::to_string(patch) + "/android/";
  }
  // Holds the good bytes even while a test serves spoiled ones, and keeps the packages of earlier
  // offers.
  std::map<std::string, std::string> packages;  // by address

 private:
  // Takes the places from BuildPackageInfo itself, so server and client agree on the layout;
  // package_builder_test.cpp pins the actual numbers.
  void pack(bool isPatch, const std::string& folder, const std::vector<CheckSumData>& records,
            const Content& content) {
    ChecksumMap list;
    for (auto& record : records) list[record.filename] = record;
    auto layout = make<PatchMgr>();
    layout->m_RemoteGameVersion = game;
    std::map<std::string, int32_t> sizes;
    std::map<std::string, FilePackageInfo> places;
    layout->BuildPackageInfo(list, limits, isPatch, sizes, places);
    std::map<std::string, std::string> built;
    for (auto& [name, size] : sizes) {
      built[name] = ByteView(PackageHeader().m_HeaderContent).text();
      // Zeros fill the package up to its final size. This has to come before the files are copied
      // in, because std::copy does not make room.
      built[name].resize(size);
    }
    for (auto& [name, place] : places) {
      const Bytes& bytes = content.at(name);
      std::copy(bytes.begin(), bytes.end(), built[place.package].begin() + place.offset);
    }
    for (auto& [name, bytes] : built) {
      packages[folder + name] = bytes;
      serve(folder + name, bytes);
    }
  }
};

struct PatchTest : testing::Test {
  PatchTest() {
    folders.persistentData = temporaryFolder();
    folders.streamingAssets = temporaryFolder();
    answerJavaCalls();
    Device::applicationVersion = "1.1.0";  // build 10000
    host = SceneObject::create("host")->add<CoroutineStarter>();
    // Drops what the preparation logged, so that a test sees only lines of its own.
    log.take();
  }

  void install(const Content& content) {
    // Can be called again to play an application update: the list is written anew, but files that
    // the new content lacks stay in the folder.
    auto list = make<CResourceCheckSumData>();
    for (auto& [name, bytes] : content) {
      write(folders.streamingAssets + "/assetbundles/" + name, bytes);
      list->GlobalData.push_back(CheckSumData::of(name, bytes));
    }
    write(folders.streamingAssets + "/checksum.asset.assetbundle", packChecksumList(*list));
  }
  static void write(const std::string& path, ByteView content) {
    makeFolder(path.substr(0, path.rfind('/')));
    replaceFile(path, content);
  }

  // What a start of the program does; the player agrees to everything.
  Ref<PatchMgr> start() {
    // A new manager each time, so what one start learned reaches the next through the storage
    // folders.
    auto manager = make<PatchMgr>();
    manager->m_BuildConfig = server.configuration();
    manager->InitializeResourceManager();
    run(manager, manager->StartUp(host));
    return manager;
  }
  void run(PatchMgr* manager, const Routine& routine) {
    RoutineHandle running = startRoutine(*host, routine);
    // Gives up after 5000 steps of 0.02 seconds, which is 100 seconds on the test clock. The real
    // millisecond in each step lets work outside this thread, such as the server's answers, get
    // ahead.
    for (int i = 0; i < 5000 && !running->ended(); ++i) {
      if (manager->Status == EnumPatchStatus::ConfirmDownloadPatch) manager->ConfirmDownloadPatch();
      EXPECT_NE(manager->Status, EnumPatchStatus::Done) << "the launch goes on too early";
      clock.step(0.02);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // A failed ASSERT leaves only this method; start() still returns its manager and the test goes
    // on.
    ASSERT_TRUE(running->ended());
  }

  // What the client reads now, for all names that anybody knows.
  static Content contentNow(PatchMgr* manager, const std::vector<Content>& versions) {
    // Going through the names of several versions makes leftovers visible, which the names of the
    // expected version alone would miss.
    Content now;
    for (auto& version : versions) {
      for (auto& [name, bytes] : version) {
        if (manager->GetFilePatchStatus(name) == EnumFilePatchStatus::Deleted) continue;
        std::string path = folders.streamingAssets + "/assetbundles/" + name;
        if (manager->GetFilePatchStatus(name) == EnumFilePatchStatus::Patched) {
          path = manager->PatchPath() + name;
        }
        uint64_t offset = 0;
        // The status of a file and the route data have to agree on where it lies. The routes come
        // from the shared Instance(), not from the manager that was passed in.
        EXPECT_EQ(
            ResourceManagerAssetBundle::Instance().RouteData().LookupAssetBundlePath(name, offset),
            path);
        // A name that the current version does not know ends up at a path without a file and is
        // left out.
        if (fileExists(path)) now[name] = readBytes(path);
      }
    }
    return now;
  }

  // The paths that were asked for since the last time.
  std::vector<std::string> asked() {
    // Taking empties the server's record, so tests also call this just to forget earlier requests.
    std::vector<std::string> paths;
    for (auto& request : server.take()) paths.push_back(request.path);
    return paths;
  }

  TestClock clock;
  CapturedLog log;
  ContentServer server;
  Component* host;
};

}  // namespace kvrn
