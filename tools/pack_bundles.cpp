// Packs the files that a list names into content bundles: pack_bundles LIST.json TARGET_FOLDER
#include <cstdio>
#include <filesystem>

#include "engine/base/files.h"
#include "engine/content/packer.h"

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "usage: pack_bundles LIST.json TARGET_FOLDER\n");
    return 2;
  }
  try {
    std::string list = arguments[1];
    std::string folder = std::filesystem::absolute(list).parent_path();
    engine::packBundles(engine::parseJson(engine::readText(list)), folder, arguments[2]);
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
