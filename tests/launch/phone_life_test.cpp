// Random lives of a phone. Whatever happens to it, each start plays exactly one release, and keeps
// the files that a new phone keeps with that release.
#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "app/game_main.h"
#include "core/script/lua_env.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/base/zip.h"
#include "engine/device/java_stand_in.h"
#include "launch/launch_controls.h"
#include "launch/launch_patch_wnd.h"
#include "launch/patch/patch_fixture.h"
#include "support/rounds.h"

// Called before a file is moved or deleted, on whatever thread that happens.
static std::function<void()> beforeChange;

// One change at a time, in place of the system's own functions.
template <class... A>
static int change(long call, A... arguments) {
  static std::recursive_mutex turns;
  std::lock_guard turn(turns);
  // Comes before the system call, so that the callback still finds the file in its old place.
  if (beforeChange) beforeChange();
  return static_cast<int>(syscall(call, arguments...));
}
extern "C" int rename(const char* from, const char* to) noexcept {
  // With 0 as its flags renameat2 replaces an existing target, as rename does.
  return change(SYS_renameat2, AT_FDCWD, from, AT_FDCWD, to, 0);
}
extern "C" int unlink(const char* path) noexcept { return change(SYS_unlinkat, AT_FDCWD, path, 0); }
extern "C" int unlinkat(int folder, const char* path, int flags) noexcept {
  return change(SYS_unlinkat, folder, path, flags);
}

namespace kvrn {
namespace {

// Also the distance between two rounds of one test: the test with parameter 3 lives the seeds 3,
// 11, 19 and so on, and no two tests share a seed.
constexpr int kSeeds = 8;
const std::string kScripts = "assets/res/syncload/kvrnlua.assetbundle";

using Version = std::pair<int32_t, int32_t>;  // of the game, and of its patch

std::string nameOf(const Version& version) {
  return std::to_string(version.first) + "p" + std::to_string(version.second);
}

// Both the releases and seen() pack their scripts here, so that equal texts can be compared as
// equal bytes.
Bytes packScripts(ByteView text) {
  ZipWriter archive;
  archive.add("main.lua", text);
  return archive.finish();
}

// "" when both are the same.
std::string difference(const Content& own, const Content& wanted) {
  std::string text;
  for (auto& [name, bytes] : own) {
    if (!wanted.count(name)) text += name + " is too much\n";
  }
  for (auto& [name, bytes] : wanted) {
    auto found = own.find(name);
    // The test for a missing file has to come first, as found can't be read at the end of the map.
    if (found == own.end() || found->second != bytes) {
      text += name + (found == own.end() ? " is missing\n" : " is another one\n");
    }
  }
  return text;
}

// A phone together with its publisher and its server. live() lets a few things happen() between
// two calls of play(), which starts the game and compares what it reads with the releases, and
// what it leaves on the disk with the files of a new phone. All choices come from one seeded
// random source, so a seed repeats a life.
struct PhoneLife : PatchTest, testing::WithParamInterface<int> {
  Random random{0};
  std::vector<std::string> story;
  // Sorted by game and then by patch, so the last entry is the newest release.
  std::map<Version, Content> releases;
  // What the server offers now. It can be older than the newest release, after the publisher has
  // gone back.
  Version offered;
  int32_t application = 0;  // the release that it brings along is the one without patches
  Ref<PatchMgr> game;
  bool isRunning = false;
  // Filled by filesOfNewPhone() when a pair of application and release is first needed. It holds
  // for one life, as the next one has other contents under the same versions.
  std::map<std::pair<int32_t, Version>, Content> newPhones;  // what they keep

  PhoneLife() {
    // Each start makes a manager of its own, and code that asks for the shared one has to get that
    // one.
    hotfix<& PatchMgr::Inst> = [this] { return game.get(); };
    hotfix<& PatchMgr::GameCachePath> = [this] {  // the first thing that the game needs
      isRunning = true;
      return folders.persistentData + "/GameCache/";
    };
    server.serve("/engine", "");
  }
  // play() returns early when its assertion fails, and would leave behind a callback that refers
  // to its dead locals.
  ~PhoneLife() override { beforeChange = nullptr; }

  // Many lives at once make a machine slow.
  void stepUntil(const std::function<bool()>& condition) {
    bool isOver = false;
    for (int patience = 0; patience < 6 && !isOver; ++patience) isOver = clock.stepUntil(condition);
    EXPECT_TRUE(isOver);
  }
  // The upper end is excluded: happens(3, 4) is true for 0, 1 and 2, but not for 3.
  bool happens(int times, int of) { return random.rangeInt(0, of) < times; }
  template <class Map>
  auto& any(Map& map) {
    // The container must not be empty, or there is no element to return.
    return *std::next(map.begin(), random.rangeInt(0, static_cast<int>(map.size())));
  }

  // --- The publisher ---

  // Few files with few contents: any two releases have some in common.
  Content randomContent() {
    std::map<std::string, std::string> texts;
    for (const std::string name : {"a", "b", "c", "d", "assets/e"}) {
      // 0 leaves the file out, so a name is missing from about one release in four.
      if (const int text = random.rangeInt(0, 4)) texts[name] = std::to_string(text);
    }
    const std::string scripts = std::to_string(random.rangeInt(0, 3));
    texts[kScripts] = ByteView(packScripts(ByteView(scripts))).text();
    return contentOf(texts);
  }
  void publish(const Version& version, const Content& content) {
    releases[version] = content;
    offered = version;
    upload(version);
  }
  void upload(const Version& version) {
    // A patch is described against the same game's release without patches, which must have been
    // published before: at() throws otherwise.
    server.game = version.first;
    server.offer(version.second, releases.at({version.first, 0}), releases.at(version));
  }
  // A list or a package that the offered release needs.
  std::string anyUpload() {
    const std::string base = server.gameFolder(), patch = server.patchFolder(offered.second);
    std::set<std::string> uploads;
    for (const std::string& folder : {base, patch}) {
      uploads.insert(folder + "checksum.asset.assetbundle");
      for (auto& [address, bytes] : server.packages) {
        // Packages of other games and patches stay out, as losing them wouldn't touch the offered
        // release.
        if (address.starts_with(folder)) uploads.insert(address);
      }
    }
    return any(uploads);
  }
  void offer(const Version& version) {
    server.game = version.first;
    server.offerVersion(version.second);
  }

  // --- The phone ---

  void installApplication(int32_t version) {
    application = version;
    // Application 10002 calls itself 1.1.2.
    Device::applicationVersion = "1.1." + std::to_string(version - 10000);
    std::filesystem::remove_all(folders.streamingAssets);
    install(releases.at({version, 0}));
    // Three films take turns: application 10000 brings 1.film, 10001 brings 2.film, 10002 brings
    // 0.film, and 10003 brings 1.film again. So an update of the application mostly changes the
    // film, and sometimes finds it under the same name.
    const std::string film = std::to_string(version % 3) + ".film";
    write(folders.streamingAssets + "/Image_list.txt", film);
    write(folders.streamingAssets + "/" + film, film);
  }

  // Without what belongs to the phone and to the player.
  static Content files() {
    Content files;
    for (const std::string& path : listFiles(folders.persistentData, true)) {
      const std::string name = path.substr(folders.persistentData.size() + 1);
      if (!name.starts_with("settings.json") && !name.starts_with("phone/"))
        files[name] = readBytes(path);
    }
    return files;
  }
  static void setFiles(const Content& wanted) {
    // Settings and the phone's own folder survive, because files() doesn't list them.
    for (auto& [name, bytes] : files()) deleteFile(folders.persistentData + "/" + name);
    for (auto& [name, bytes] : wanted) write(folders.persistentData + "/" + name, bytes);
  }

  // Up to the game, or to where a player gives up.
  void start() {
    // A new manager has nothing in memory from the last start, like a new process, and must find
    // its state in the files.
    game = make<PatchMgr>();
    game->m_BuildConfig = server.configuration();
    game->m_BuildConfig["engine_patch_version_url"] = server.address("/engine");
    game->InitializeResourceManager();
    auto* window = SceneObject::create("Launch")->add<CLaunchPatchWnd>();
    SceneObject* dialog = SceneObject::create("Dialog");
    dialog->setActive(false);
    window->m_MessageBox = dialog->add<CLaunchMessageBox>();
    isRunning = false;
    window->StartLaunch();
    int answers = 0;
    stepUntil([&] {
      if (isRunning) return true;
      clock.step(0.1);
      if (!dialog->isActive()) return false;
      // The player presses OK twice and gives up when the dialog is seen for the third time, or at
      // once when OK has nothing to do. Without this end a start that can't succeed would use up
      // the patience of stepUntil().
      if (answers++ == 2 || !window->m_MessageBox->OnOkButtonClick) return true;
      window->m_MessageBox->OkButtonClick(nullptr);
      return false;
    });
    destroyNow(&window->object());
    // Loads the scripts of the release that was started; seen() reads them from there.
    if (isRunning) dialog->add<GameMain>()->LoadLuaAsset();
    destroyNow(dialog);
  }

  // All that the game reads now.
  Content seen() {
    Content seen;
    auto& routes = ResourceManagerAssetBundle::Instance().RouteData();
    // Asks for the names of all releases, not just of the one that plays, so that a file left over
    // from another release shows up as too much.
    for (auto& [version, content] : releases) {
      for (auto& [name, bytes] : content) {
        // The application may still bring a file that the patch has removed; the game counts it as
        // gone.
        if (game->GetFilePatchStatus(name) == EnumFilePatchStatus::Deleted) continue;
        uint64_t offset = 0;
        const std::string path = routes.LookupAssetBundlePath(name, offset);
        if (fileExists(path)) seen[name] = readBytes(path);
      }
    }
    // Replaces what the loop found under this name: what counts is the archive that Lua has
    // loaded, not the file that a path leads to.
    seen[kScripts] = packScripts(StaticLuaCallbacks::LuaZipArchive()->read(0));
    return seen;
  }

  Version version() const { return {game->m_LocalGameVersion, game->m_LocalPatchVersion}; }

  // Plays the release once on an emptied phone with the present application and remembers the
  // files. That start replaces game, so a caller must have taken what it wants to know of its own
  // game before.
  const Content& filesOfNewPhone(const Version& version) {
    auto [place, isNew] = newPhones.try_emplace({application, version});
    if (isNew) {
      // The phone's own files are put aside and come back below, so the caller's life goes on as
      // if nothing had been started.
      const Content own = files();
      setFiles({});
      offer(version);
      start();
      EXPECT_TRUE(isRunning);
      EXPECT_EQ(difference(seen(), releases.at(version)), "");
      place->second = files();
      setFiles(own);
      offer(offered);
    }
    return place->second;
  }

  // The game asks for what is offered now.
  void updateRunningGame() {
    // An update may download and prepare, but the running game must go on reading the same release
    // until its next start. The comparison at the end holds it to that.
    const Content before = seen();
    const bool onWifi = happens(1, 2), agrees = happens(2, 3);
    story.push_back(std::string("  the running game updates itself") +
                    (onWifi ? "" : " over the mobile network") +
                    (agrees ? "" : ", which the player refuses"));
    javaStandIn().answer("com.halcyra.tools.Utility", "GetNetworkInfo", onWifi ? 1 : 2);
    bool isOver = false;
    game->UpdateHotfix(
        offered.first, offered.second,
        [&](int32_t) {
          if (agrees) game->ConfirmDownloadPatch();
          // A refusal ends the wait here. After a consent the wait lasts until the last callback
          // reports the result.
          isOver = !agrees;
        },
        [&](bool) { isOver = true; });
    stepUntil([&] {
      clock.step(0.1);
      return isOver;
    });
    // The callbacks refer to locals of this function, so a routine that still waits is stopped
    // before they are gone.
    stopRoutines(*host);
    javaStandIn().answer("com.halcyra.tools.Utility", "GetNetworkInfo", 1);
    EXPECT_EQ(difference(seen(), before), "");
  }

  // One start, and what follows until the program ends.
  void play() {
    const bool hasServer = happens(3, 4), isKilled = happens(1, 3);
    // publishNext() below can change what is offered, while the lost file belongs to the release
    // of this moment.
    const Version wanted = offered;
    const std::string lost = happens(1, 8) ? anyUpload() : "";
    // -1 never comes down to 0, so such a start isn't killed.
    int changes = isKilled ? random.rangeInt(0, 40) : -1;
    story.push_back("the game starts" + std::string(hasServer ? "" : " without a server") +
                    (lost.empty() ? "" : ", " + lost + " is missing") +
                    (isKilled ? ", killed before change " + std::to_string(changes) : ""));
    if (!hasServer) server.serve("/version", "", 404);
    if (!lost.empty()) server.serve(lost, "", 404);
    std::optional<Content> left;
    beforeChange = [&] {
      // With 2 the files are copied before the third change. The start itself runs on to its end
      // and can be checked as usual; the copy is put back at the end of play(), which leaves the
      // phone as a kill at that moment would have.
      if (changes-- == 0) left = files();
    };
    start();
    // Taken before a running game can update itself, as the files of that download aren't part of
    // what this start keeps.
    const Content kept = files();
    const bool runs = isRunning;
    Version played;
    if (runs) {
      played = version();
      story.push_back("  it plays " + nameOf(played));
      ASSERT_TRUE(releases.count(played));
      EXPECT_EQ(difference(seen(), releases.at(played)), "");
      if (hasServer && lost.empty()) {
        // Greater is possible: when the publisher goes back, a phone may stay with the newer
        // release that it has.
        EXPECT_GE(played, offered);
      }
      if (happens(1, 3)) {
        if (happens(1, 2)) publishNext();
        updateRunningGame();
      }
    } else {
      // Without a server the game has to start from what it has. A file missing from the server is
      // the one excuse.
      EXPECT_NE(lost, "") << "the game doesn't start";
    }
    // A count that hasn't reached 0 would go on with the deletions for the new phone and copy the
    // wrong files.
    beforeChange = nullptr;
    // Brings the lost file back. It also makes the server offer the old version again, so offer()
    // has to follow.
    if (!lost.empty()) upload(wanted);
    offer(offered);
    if (runs) {
      const Content& needed = filesOfNewPhone(played);
      Content own = kept;
      // What an update has left is of use for the next one.
      const bool mayGoOn = played == Version(application, 0) && !(hasServer && lost.empty());
      if (mayGoOn) std::erase_if(own, [](auto& file) { return file.first.starts_with("patch/"); });
      EXPECT_EQ(difference(own, needed), "");
    }
    if (left) setFiles(*left);
  }

  void publishNext() {
    const int what = random.rangeInt(0, 4);
    const Version last = releases.rbegin()->first;
    if (what == 0) {
      publish({last.first + 1, 0}, randomContent());
      story.push_back("  new game " + nameOf(offered));
    } else if (what == 1) {
      // Old contents under a higher number: the phone must go forward to a release whose files it
      // may have known before.
      const Version old = any(releases).first;
      publish({last.first, last.second + 1}, Content(releases.at(old)));
      story.push_back("  release " + nameOf(offered) + ", which is " + nameOf(old) + " again");
    } else {
      publish({last.first, last.second + 1}, randomContent());
      story.push_back("  release " + nameOf(offered));
    }
  }

  // While the game doesn't run.
  void happen() {
    const int what = random.rangeInt(0, 5);
    const int32_t newest = releases.rbegin()->first.first;
    const Content all = files();
    if (what < 2) {
      publishNext();
    } else if (what == 2) {
      offered = any(releases).first;
      offer(offered);
      story.push_back("the publisher goes back to " + nameOf(offered));
    } else if (what == 3 && newest > application) {
      // The upper end is excluded, so + 1 lets the newest game be chosen, too. The store may skip
      // games, but never brings an older one.
      installApplication(random.rangeInt(application + 1, newest + 1));
      story.push_back("the store brings application " + std::to_string(application));
    } else if (what == 4 && !all.empty()) {
      const auto& [name, bytes] = any(all);
      // Films can be lost, but aren't cut.
      const bool isCut = happens(1, 2) && !name.ends_with(".film");
      const std::string path = folders.persistentData + "/" + name;
      deleteFile(path);
      if (isCut) replaceFile(path, {bytes.data(), bytes.size() / 2});
      story.push_back(name + (isCut ? " is cut" : " is lost"));
    }
  }

  void live(int seed) {
    random.seed(seed);
    story.clear();
    releases.clear();
    newPhones.clear();
    server.packages.clear();
    setFiles({});
    // Has to come before the application is installed, which takes its files from this release.
    publish({10000, 0}, randomContent());
    installApplication(10000);
    // Ends with the first failure, so that the last lines of the story tell what led to it.
    for (int day = 0; day < 12 && !HasFailure(); ++day) {
      for (int i = random.rangeInt(0, 4); i > 0; --i) happen();
      play();
    }
  }
};

TEST_P(PhoneLife, PlaysOneReleaseAtATime) {
  for (int round = 0; round < rounds(1) && !HasFailure(); ++round) {
    const int seed = GetParam() + kSeeds * round;
    live(seed);
    if (HasFailure()) std::cout << "Seed " << seed << ":\n" << join(story, "\n") << "\n";
    log.take();
  }
}

INSTANTIATE_TEST_SUITE_P(Seeds, PhoneLife, testing::Range(0, kSeeds));

}  // namespace
}  // namespace kvrn
