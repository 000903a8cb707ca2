// Packs a content folder into what the client reads: pack_content FOLDER TARGET_FOLDER
//   FOLDER/bundles.json   which assets go into which bundle, see packer.h
//   FOLDER/scripts        the scripts; they are loaded by their path without ".lua"
// The client's own content, in assets/, comes along.
#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "core/script/lua_library.h"
#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/text.h"
#include "engine/base/zip.h"
#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "launch/patch/checksum_list.h"

using namespace engine;

namespace {

constexpr const char* kScriptArchive = "assets/res/syncload/kvrnlua.assetbundle";
constexpr const char* kRoutes = "assets/res/core/assetbundleroutedata.asset.assetbundle";

void writeFile(const std::string& path, ByteView content) {
  makeFolder(std::filesystem::path(path).parent_path());
  replaceFile(path, content);
}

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

// "Assets/Res/Hall.png" of the client's own content is the file Res/Hall.png in its folder. Where
// both have a bundle, the content's counts.
void addOwnContent(Json& list) {
  const std::string folder = OWN_CONTENT;
  Json own = parseJson(readText(folder + "/bundles.json"));
  for (auto& [name, bundle] : own.items()) {
    for (Json& asset : bundle["assets"]) {
      if (asset.is_string()) asset = {{"name", asset}};
      asset["file"] = folder + jsonGet<std::string>(asset, "name").substr(sizeof("Assets") - 1);
    }
    if (!list.contains(name)) list[name] = bundle;
  }
}

// The bundle that tells which of the others holds an asset.
Bytes packRoutes(const Json& list, const std::map<std::string, Bytes>& bundles) {
  Json routes = Json::array();
  for (auto& [name, unused] : list.items()) {
    Json& route =
        routes.emplace_back(Json{{"assetList", Json::array()}, {"assetBundlePath", name}});
    for (const std::string& asset : Bundle::open(bundles.at(name))->assetNames()) {
      route["assetList"].push_back(lowerInvariant(asset));
    }
  }
  Json asset = {{"name", "Assets/Res/Core/AssetBundleRouteData.asset"},
                {"content",
                 {{"type", "AssetBundleRouteData"},
                  {"list", routes},
                  {"stamp", md5Text(bundles.at("assetbundles"))}}}};
  return packBundles({{kRoutes, {{"assets", Json::array({asset})}}}}).at(kRoutes);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "usage: pack_content FOLDER TARGET_FOLDER\n");
    return 2;
  }
  try {
    std::string folder = arguments[1], target = arguments[2];
    Json list = parseJson(readText(folder + "/bundles.json"));
    addOwnContent(list);
    auto bundles = packBundles(list, folder);
    bundles[kRoutes] = packRoutes(list, bundles);
    bundles[kScriptArchive] = packScripts(folder + "/scripts");
    auto checksums = make<kvrn::CResourceCheckSumData>();
    for (auto& [name, content] : bundles) {
      writeFile(target + "/assetbundles/" + name, content);
      checksums->GlobalData.push_back(kvrn::CheckSumData::of(name, content));
    }
    writeFile(target + "/checksum.asset.assetbundle", kvrn::packChecksumList(*checksums));
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
