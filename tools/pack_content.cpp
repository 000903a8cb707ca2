// Packs a content folder into what the client reads: pack_content FOLDER TARGET_FOLDER
//   FOLDER/bundles.json   which assets go into which bundle, see packer.h
//   FOLDER/scripts        the scripts; they are loaded by their path without ".lua"
#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "core/script/lua_library.h"
#include "engine/base/files.h"
#include "engine/base/zip.h"
#include "engine/content/packer.h"

using namespace engine;

namespace {

constexpr const char* kScriptArchive = "/assets/res/syncload/kvrnlua.assetbundle";

Bytes packScripts(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> files;
  for (auto& file : std::filesystem::recursive_directory_iterator(folder)) {
    if (file.path().extension() == ".lua") files.push_back(file.path());
  }
  std::sort(files.begin(), files.end());
  ZipWriter archive;
  for (auto& file : files) {
    Bytes stored = readBytes(file);
    kvrn::tolua_ddfile(stored, stored.size());
    archive.add(file.lexically_relative(folder).replace_extension(), stored);
  }
  return archive.finish();
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "usage: pack_content FOLDER TARGET_FOLDER\n");
    return 2;
  }
  try {
    std::string folder = arguments[1], target = arguments[2];
    packBundles(parseJson(readText(folder + "/bundles.json")), folder, target);
    std::string archive = target + kScriptArchive;
    makeFolder(std::filesystem::path(archive).parent_path());
    replaceFile(archive, packScripts(folder + "/scripts"));
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
