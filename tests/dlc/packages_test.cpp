// Whole downloads, with servers that fail, and with a program that ends at any moment.
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "dlc/packages_fixture.h"
#include "net/network_mgr.h"

namespace kvrn {
namespace {

using Fault = FolderServer::Fault;

std::string patchOf(const std::string& package, int version) {
  return "android/dlc_packages/" + package + "/patches/" + std::to_string(version) + ".fpk";
}

TEST_F(PackagesTest, SixteenAtOnceFromServersThatFail) {
  constexpr int kPackages = 16;
  constexpr size_t kCut = 20000;
  // The first server is down, the second one has its troubles.
  PatchMgr::Inst()->m_BuildConfig["dlc_url"] = ScriptedServer().address() + "/";
  std::map<std::string, size_t> sizes;
  for (int i = 0; i < kPackages; ++i) {
    const std::string package = "p" + std::to_string(i);
    publishPatch(offered, package, 2, filesOf(i, 2, 30000));
    sizes[patchOf(package, 2)] = fileSize(offered + "/" + patchOf(package, 2));
    if (i % 4 == 0) backup.fail("GET", patchOf(package, 2), Fault::Cut, kCut);
    if (i % 4 == 1) backup.fail("GET", patchOf(package, 2), Fault::WrongByte, kCut);
    if (i % 4 == 2) backup.fail("GET", patchOf(package, 2), Fault::ErrorPage);
  }

  std::map<std::string, int> ends;
  int running = 0, most = 0, ended = 0;
  for (int i = 0; i < kPackages; ++i) {
    const std::string package = "p" + std::to_string(i);
    DLCMgr::Download(
        package, [&] { most = std::max(most, ++running); }, {},
        [&, package](bool succeeded, DLC_Download_Detail) {
          EXPECT_TRUE(succeeded) << package;
          ++ends[package];
          --running;
          ++ended;
        });
  }
  for (int i = 0; i < 8 && ended < kPackages; ++i) {
    (void)clock.stepUntil([&] { return ended == kPackages; });
  }
  clock.step(0.02, 5);
  EXPECT_EQ(most, 6);
  std::map<std::string, size_t> sent;
  for (auto& served : backup.take()) {
    if (served.method == "GET" && served.status < 400) sent[served.path] += served.bytes;
  }
  for (int i = 0; i < kPackages; ++i) {
    const std::string package = "p" + std::to_string(i), patch = patchOf(package, 2);
    EXPECT_EQ(ends[package], 1) << package;
    EXPECT_EQ(DLCMgr::CheckValid(package), DLC_CheckValid_Result::Valid) << package;
    EXPECT_EQ(Phone::filesOn(package), filesOf(i, 2, 30000)) << package;
    // What has arrived is fetched again only when it was wrong.
    EXPECT_EQ(sent[patch], sizes[patch] * (i % 4 == 1 ? 2 : 1)) << package;
  }
}

// --- A program that ends ---

// Runs the body in a process of its own and answers its status.
int inProcess(const std::function<int()>& body) {
  const pid_t child = fork();
  if (!child) _exit(body());
  int status = 0;
  waitpid(child, &status, 0);
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

enum Ended { Done = 0, Early = 2, Broken = 3 };

// Ends the process at that line, from whatever thread it comes. Looking for the state file changes
// nothing, and is told again and again.
struct EndAtLine : LogHandler {
  explicit EndAtLine(int number) : left(number) { log::setHandler(this); }
  void line(const LogLine& line) override {
    const bool counts = line.text.find("dlc===") != std::string::npos &&
                        line.text.find("File.Exists") == std::string::npos;
    if (counts && left-- == 0) _exit(Early);
  }
  std::atomic<int> left;
};

struct Restarts : testing::Test {
  // A download with the versions that the application needs now. Its server is a folder.
  bool download() {
    bool isOver = false, succeeded = false;
    DLCMgr::Download("hats", {}, {}, [&](bool ok, DLC_Download_Detail) {
      isOver = true;
      succeeded = ok;
    });
    return clock.stepUntil([&] { return isOver; }) && succeeded;
  }
  // Before the first process, which inherits the phone. What another thread has locked at that
  // moment would stay locked there for ever.
  void SetUp() override {
    clock.step(0.02, 2);
    NetworkMgr_NetworkThread::Inst().Stop();
  }

  // What there is after an end at any moment: whole, or known not to be. Then it becomes whole.
  int restart() {
    folders.persistentData = data;
    Phone::need({{"hats", newest}});
    const bool isValid = DLCMgr::CheckValid("hats") == DLC_CheckValid_Result::Valid;
    if (isValid && Phone::filesOn("hats") != wanted) return Broken;
    if (!download()) return Broken;
    const bool isNow = DLCMgr::CheckValid("hats") == DLC_CheckValid_Result::Valid;
    return isNow && Phone::filesOn("hats") == wanted ? Done : Broken;
  }

  // A download of what is there to something newer.
  void endAtEachLine() {
    const std::string before = data;
    int number = 0, ended = Early;
    for (; ended == Early; ++number) {
      data = temporaryFolder();
      std::filesystem::copy(before, data, std::filesystem::copy_options::recursive);
      ended = inProcess([&] {
        folders.persistentData = data;
        Phone::need({{"hats", newest}});
        EndAtLine end(number);
        return download() ? Done : Broken;
      });
      ASSERT_EQ(inProcess([&] { return restart(); }), Done) << "line " << number;
    }
    EXPECT_EQ(ended, Done);
    EXPECT_GT(number, 20);
  }

  std::string offered = temporaryFolder(), data = temporaryFolder();
  TestClock clock;
  Phone phone{data, "file://" + offered + "/", "file://" + offered + "/"};
  int newest = 2;
  Files wanted = filesOf(1, 3, 2000);
};

TEST_F(Restarts, AfterAFirstDownloadThatEndedAtAnyLine) {
  publishPatch(offered, "hats", 2, wanted);
  endAtEachLine();
}

TEST_F(Restarts, AfterAnUpdateThatEndedAtAnyLine) {
  publishPatch(offered, "hats", 2, wanted);
  ASSERT_EQ(inProcess([&] { return restart(); }), Done);
  publishPatch(offered, "hats", 3, filesOf(2, 2, 2000));
  for (auto& [name, bytes] : filesOf(2, 2, 2000)) wanted[name] = bytes;
  newest = 3;
  endAtEachLine();
}

TEST_F(Restarts, AfterAnEndWhileFilesAreUnpackedOrMoved) {
  constexpr int kFiles = 400;
  wanted = filesOf(1, kFiles, 1000);
  publishPatch(offered, "hats", 2, wanted);
  for (bool isMoved : {false, true}) {
    data = temporaryFolder();
    const int ended = inProcess([&] {
      folders.persistentData = data;
      Phone::need({{"hats", 2}});
      const std::string place =
          isMoved ? DLCCore::tinkerDLCFullDir() + "/assetbundles" : DLCCore::tinkerDLCTempFullDir();
      std::thread([place] {
        auto count = [&] { return folderExists(place) ? listFiles(place, true).size() : 0; };
        while (true) {
          try {
            if (count() > kFiles / 4) _exit(Early);
          } catch (const FileError&) {
            // The files move while they are counted.
          }
        }
      }).detach();
      return download() ? Done : Broken;
    });
    EXPECT_EQ(ended, Early);
    EXPECT_EQ(inProcess([&] { return restart(); }), Done) << isMoved;
  }
}

}  // namespace
}  // namespace kvrn
