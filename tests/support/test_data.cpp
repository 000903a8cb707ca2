/*
 * Finds the tests' files from the environment or from the place of the running program, and hands
 * out temporary folders.
 */
#include "support/test_data.h"

#include <stdlib.h>

#include <filesystem>
#include <vector>

std::string testData(const std::string& path) {
  const char* folder = getenv("TEST_DATA");
  return (folder ? folder : buildFolder() + "/../../tests") + "/" + path;
}

std::string buildFolder() {
  // The program lies one folder below the build's, hence two steps up from its path.
  return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
}

std::string temporaryFolder() {
  struct Folders {
    std::vector<std::string> made;
    ~Folders() {
      std::error_code ignored;
      for (auto& folder : made) std::filesystem::remove_all(folder, ignored);
    }
  };
  // Being static, it is destroyed at the normal end of the process and removes the folders then.
  static Folders folders;
  std::string path = (std::filesystem::temp_directory_path() / "kvrn-test-XXXXXX").string();
  if (!mkdtemp(path.data())) throw std::runtime_error("no temporary folder");
  folders.made.push_back(path);
  return path;
}
