// What the device has stored when it loses its power.
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "dlc/packages_fixture.h"

namespace {

std::mutex storedMutex;
std::vector<ino_t> stored;  // files and folders, in the order in which they were

}  // namespace

// In place of the system's own.
extern "C" int fsync(int file) {
  struct stat info;
  if (fstat(file, &info) == 0) {
    std::lock_guard lock(storedMutex);
    stored.push_back(info.st_ino);
  }
  return static_cast<int>(syscall(SYS_fsync, file));
}

namespace kvrn {
namespace {

// How many others were stored before it did last; none when it never was.
std::optional<size_t> storedAt(const std::string& path) {
  struct stat info;
  std::lock_guard lock(storedMutex);
  if (stat(path.c_str(), &info) != 0) return {};
  for (size_t i = stored.size(); i-- > 0;) {
    if (stored[i] == info.st_ino) return i;
  }
  return {};
}

TEST_F(PackagesTest, BundlesAreStoredBeforeTheStateSaysThatTheyAreThere) {
  publishPatch(offered, "pve", 2, filesOf(1, 5, 2000));
  std::optional<bool> succeeded;
  DLCMgr::Download("pve", {}, {}, [&](bool ok, DLC_Download_Detail) { succeeded = ok; });
  ASSERT_TRUE(clock.stepUntil([&] { return succeeded.has_value(); }));
  ASSERT_TRUE(*succeeded);

  const std::string content = DLCCore::contentFolder("pve");
  auto paths = listFiles(content, true);
  EXPECT_EQ(paths.size(), 5);
  paths.push_back(content + "/assets");
  const auto state = storedAt(DLCCore::tinkerDLCFullDir() + "/local_dlc_ver.txt");
  for (auto& path : paths) {
    EXPECT_TRUE(storedAt(path)) << path;
    EXPECT_LT(storedAt(path), state) << path;
  }
}

}  // namespace
}  // namespace kvrn
