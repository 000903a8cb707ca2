// The program itself as a build for players, and a server that offers newer scripts.
#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/object/described_json.h"
#include "launch/patch/content_server.h"

namespace kvrn {
namespace {

const std::string kScripts = "assets/res/syncload/kvrnlua.assetbundle";

// A package whose only script tells its name.
std::string pack(const std::string& name) {
  const std::string folder = temporaryFolder();
  replaceFile(folder + "/bundles.json", "{}");
  makeFolder(folder + "/scripts/MainFrame");
  replaceFile(folder + "/scripts/MainFrame/GacMain.lua",
              "function StartUp() print('these are the " + name + " scripts') end");
  EXPECT_EQ(
      std::system(
          (buildFolder() + "/tools/pack_content " + folder + " " + folder + "/packed").c_str()),
      0);
  return folder + "/packed";
}

Content contentOfPackage(const std::string& folder) {
  Content content;
  const std::string bundles = folder + "/assetbundles/";
  for (const std::string& file : listFiles(folder + "/assetbundles", true)) {
    content[file.substr(bundles.size())] = readBytes(file);
  }
  return content;
}

TEST(WholeWay, NewScriptsRunInTheStartThatFetchesThem) {
  const std::string package = pack("installed"), home = temporaryFolder();
  const Content installed = contentOfPackage(package);
  Content newer = installed;
  newer[kScripts] = readBytes(pack("newer") + "/assetbundles/" + kScripts);

  ContentServer server;
  auto configuration = server.configuration();
  configuration["ipconfig_url"] = server.address("/servers");
  configuration["engine_patch_version_url"] = server.address("/engine");
  replaceFile(package + "/build_config.json", jsonText(toJson(configuration)));
  server.serve("/servers", R"({"version": "1", "server_ip_official": "127.0.0.1"})");
  server.serve("/engine", "157774");

  // Builds for players are quiet without this.
  makeFolder(home + "/kvrn/data/LOG_ENABLE");
  auto start = [&] {
    std::system(("env -u DISPLAY -u WAYLAND_DISPLAY XDG_DATA_HOME=" + home + " " + buildFolder() +
                 "/kvrn " + package + " --version 1.1.0 --size 480x270 --frames 350 > " + home +
                 "/output 2>&1")
                    .c_str());
    const std::string output = readText(home + "/output");
    const size_t begin = output.find("these are the ");
    return begin == output.npos ? output : output.substr(begin + 14, 5);
  };
  server.offer(0, installed, installed);
  EXPECT_EQ(start(), "insta");
  server.offer(1, installed, newer);
  EXPECT_EQ(start(), "newer");
  server.take();
  EXPECT_EQ(start(), "newer");
  for (auto& request : server.take()) {
    EXPECT_EQ(request.path.find("package"), std::string::npos) << request.path;
  }
}

}  // namespace
}  // namespace kvrn
