// Packs a content folder into what the client reads: pack_content FOLDER TARGET_FOLDER
//   FOLDER/bundles.json   which assets go into which bundle, see packer.h
//   FOLDER/scripts        the scripts; they are loaded by their path without ".lua"
//   FOLDER/media          videos; the first start copies them to the device
// The client's own content, in assets/, comes along.
//
// A bundle "hats/assets/..." belongs to the content package "hats". TARGET_FOLDER offers the
// packages in place of a server.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <set>

#include "core/helpers/utilities.h"
#include "core/script/lua_library.h"
#include "dlc/dlc_core.h"
#include "dlc/publish_patch.h"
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
    const std::string code = readText(file);  // the interpreter doesn't know the UTF-8 mark
    Bytes stored(code.begin(), code.end());
    kvrn::tolua_ddfile(stored, stored.size());
    archive.add(file.lexically_relative(folder).replace_extension(), stored);
  }
  return archive.finish();
}

std::string nameOf(const Json& asset) {
  return asset.is_string() ? asset.get<std::string>() : jsonGet<std::string>(asset, "name");
}

// The client's own content. "Assets/Res/Hall.png" is the file Res/Hall.png in its folder. Of assets
// and bundles that `list` has as well, or that lie in one of its folders, those count.
Json readOwnContent(const Json& list, const std::string& listFolder) {
  std::set<std::string> listed;
  for (auto& bundle : list) {
    for (auto& asset : bundle["assets"]) listed.insert(nameOf(asset));
  }
  auto isTaken = [&](const std::string& name) {
    if (listed.count(name)) return true;
    if (!fileExists(listFolder + "/" + name)) return false;
    for (size_t end = name.rfind('/'); end != name.npos && end > 0;
         end = name.rfind('/', end - 1)) {
      if (listed.count(name.substr(0, end))) return true;
    }
    return false;
  };
  const std::string folder = OWN_CONTENT;
  Json own = parseJson(readText(folder + "/bundles.json"));
  for (auto& bundle : own) {
    Json& assets = bundle["assets"];
    for (size_t i = assets.size(); i-- > 0;) {
      const std::string name = nameOf(assets[i]);
      if (isTaken(name)) {
        assets.erase(i);
        continue;
      }
      if (assets[i].is_string()) assets[i] = {{"name", name}};
      if (!assets[i].contains("file"))
        assets[i]["file"] = folder + name.substr(sizeof("Assets") - 1);
    }
  }
  return own;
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

// Numbers the bundles, for the record of those that players use.
Json numberBundles(const std::map<std::string, Bytes>& bundles) {
  std::set<int32_t> hashes;
  Json content = {{"type", "RecordResIndexHashListData"},
                  {"hashes", Json::array()},
                  {"conflicts", Json::array()}};
  for (auto& [name, unused] : bundles) {
    const int32_t hash = kvrn::Utilities::GetStringHash(name);
    if (hashes.insert(hash).second)
      content["hashes"].push_back(hash);
    else
      content["conflicts"].push_back(name);
  }
  return {{"name", "IndexHashList"}, {"content", content}};
}

// Offers the packages, and says which versions are needed. `packages` holds their bundles by names
// below the package's folder.
void publishPackages(const std::map<std::string, std::map<std::string, Bytes>>& packages,
                     const std::string& target) {
  Json versions = Json::object();
  for (auto& [package, bundles] : packages) {
    const int32_t version = kvrn::versionByContent(bundles);
    kvrn::publishPatch(target, package, version, bundles);
    versions[package] = version;
  }
  writeFile(target + "/" + kvrn::DLCCore::dlcVerFileName,
            packages.empty() ? "WholePackage" : jsonText(versions));
}

// The list of the media stands beside them.
void packMedia(const std::string& folder, const std::string& target) {
  std::vector<std::string> files;
  if (folderExists(folder + "/media")) files = listFiles(folder + "/media", true);
  std::sort(files.begin(), files.end());
  std::string list;
  for (const std::string& file : files) {
    const std::string name = file.substr(folder.size() + 1);
    writeFile(target + "/" + name, readBytes(file));
    list += name + "\n";
  }
  writeFile(target + "/Image_list.txt", list);
}

Json readList(const std::string& path) {
  try {
    return parseJson(readText(path));
  } catch (const JsonError& error) {
    throw std::runtime_error(path + ": " + error.what());
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "usage: pack_content FOLDER TARGET_FOLDER\n");
    return 2;
  }
  try {
    std::string folder = arguments[1], target = arguments[2];
    Json list = readList(folder + "/bundles.json");
    Json own = readOwnContent(list, folder);
    // What is shown before anything else can be loaded.
    Json first = {{"builtin", own["builtin"]}};
    own.erase("builtin");
    for (auto& [name, bundle] : own.items()) {
      if (!list.contains(name)) list[name] = bundle;
    }
    auto bundles = packBundles(list, folder);
    bundles[kRoutes] = packRoutes(list, bundles);
    bundles[kScriptArchive] = packScripts(folder + "/scripts");
    first["builtin"]["assets"].push_back(numberBundles(bundles));
    auto checksums = make<kvrn::CResourceCheckSumData>();
    std::map<std::string, std::map<std::string, Bytes>> packages;
    for (auto& [name, content] : bundles) {
      const std::string package = kvrn::Utilities::GetDLCIdentifierByABPath(name).value();
      if (!package.empty()) {
        packages[package][name.substr(package.size() + 1)] = content;
        continue;
      }
      writeFile(target + "/assetbundles/" + name, content);
      checksums->GlobalData.push_back(kvrn::CheckSumData::of(name, content));
    }
    writeFile(target + "/checksum.asset.assetbundle", kvrn::packChecksumList(*checksums));
    writeFile(target + "/builtin", packBundles(first).at("builtin"));

    publishPackages(packages, target);
    packMedia(folder, target);

    // No server.
    Bytes servers = ByteView(R"({"version": "0"})").copy();
    kvrn::tolua_ddfile(servers, servers.size());
    writeFile(target + "/IPConfig.txt", servers);
    const std::string here = "file://" + std::filesystem::absolute(target).string() + "/";
    writeFile(target + "/build_config.json",
              jsonText({{"ipconfig_url", ""}, {"dlc_url", here}, {"backup_dlc_url", here}}));
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
