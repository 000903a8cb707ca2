// The program itself as a build for players, and a server that offers newer content.
#include <gtest/gtest.h>

#include <cstdlib>
#include <thread>

#include "engine/object/described_json.h"
#include "engine/render/textures/picture.h"
#include "launch/patch/patch_fixture.h"

namespace kvrn {
namespace {

// The script tells its name and what it sees of the picture, and soon ends the program.
std::string pack(const std::string& name, int width) {
  // Builds a small package from sources and returns its folder. The name is baked into the script
  // and the width into the picture, and they travel in different bundles. A start that mixed the
  // two contents would thus tell "installed 2" or "newer 1".
  const std::string folder = temporaryFolder();
  replaceFile(folder + "/bundles.json",
              R"({"assets/sign.assetbundle": {"assets": ["Assets/Sign.png"]}})");
  makeFolder(folder + "/Assets");
  replaceFile(folder + "/Assets/Sign.png",
              encodePng({width, 1, PixelFormat::Argb32, Bytes(size_t{4} * width)}));
  makeFolder(folder + "/scripts/MainFrame");
  replaceFile(folder + "/scripts/MainFrame/GacMain.lua", R"(
      function StartUp()
        local resources = Pellux.Engine.ResourceManager.Instance
        local sign = resources:GetAssetSync(Texture, "Assets/Sign.png", "test")
        print("seen: )" + name + R"( " .. sign.width .. " end")
        local UI = Kvrn.UI.UIManager
        for id = 1, 2 do
          UI.LoadWidget(id, id, "", 0, false, false, false)
          UI.instance:OnViewLoadFinish(id, id, SceneObject.create("Login"), false, false)
        end
        Tween.value(0, 1, 0.2, function() end):onComplete(Device.quit)
      end)");
  // Packs with the tool of the build folder. A result other than 0 fails the test here, before a
  // missing package can puzzle anybody.
  EXPECT_EQ(
      std::system(
          (buildFolder() + "/tools/pack_content " + folder + " " + folder + "/packed").c_str()),
      0);
  return folder + "/packed";
}

// Reads the bundles of a package into memory. Their names are relative to the folder
// "assetbundles", so those of two packages can be compared.
Content contentOfPackage(const std::string& folder) {
  Content content;
  const std::string bundles = folder + "/assetbundles/";
  for (const std::string& file : listFiles(folder + "/assetbundles", true)) {
    content[file.substr(bundles.size())] = readBytes(file);
  }
  return content;
}

// Runs the real program as a process of its own, with a fresh home and a package whose addresses
// all lead to the server in this test.
struct WholeWay : testing::Test {
  // The order of the members counts: installed is read from the folder in package, which therefore
  // has to be declared before it.
  const std::string package = pack("installed", 1), home = temporaryFolder();
  const Content installed = contentOfPackage(package), newer = contentOfPackage(pack("newer", 2));
  ContentServer server;

  WholeWay() {
    auto configuration = server.configuration();
    configuration["ipconfig_url"] = server.address("/servers");
    configuration["engine_patch_version_url"] = server.address("/engine");
    // Written into the package after its bundles were read. The contents that the server offers
    // don't depend on these addresses.
    replaceFile(package + "/build_config.json", jsonText(toJson(configuration)));
    server.serve("/servers", R"({"version": "1", "server_ip_official": "127.0.0.1",
                                 "server_group_id": "7"})");
    server.serve("/list_7", "127.0.0.1:9001");
    replaceFile(package + "/service_keys.json",
                jsonText(Json{
                    {"CLaunchPatchWnd.SERVER_LIST_GROUP_S3_URL_CN", server.address("/list_{0}")}}));
    server.serve("/engine", "157774");
    // Offers what is installed already, so a first start has no newer content to find.
    server.offer(0, installed, installed);
    // Builds for players are quiet without this.
    makeFolder(home + "/kvrn/data/LOG_ENABLE");
  }

  // Runs without a display and with its data below the test's home, so nothing of the user's own
  // is touched. The number of frames ends the program even if the script never gets to quit. What
  // it prints goes to a file.
  std::string command(const std::string& before = "") const {
    return before + "env -u DISPLAY -u WAYLAND_DISPLAY XDG_DATA_HOME=" + home + " " +
           buildFolder() + "/kvrn " + package + " --version 1.1.0 --size 480x270 --frames 350 > " +
           home + "/output 2>&1";
  }
  // Cuts the script's message out of the output: "seen: newer 2 end" gives "newer 2". Without a
  // message the whole output is returned, so that a failed comparison shows what went wrong.
  std::string start() const {
    std::system(command().c_str());
    const std::string output = readText(home + "/output");
    const size_t begin = output.find("seen: "), end = output.find(" end", begin);
    return begin == output.npos ? output : output.substr(begin + 6, end - begin - 6);
  }
  // Counts bundles anywhere below the data folder, whichever part of the update has put them
  // there.
  size_t patchedFiles() const {
    size_t count = 0;
    for (auto& file : listFiles(home + "/kvrn/data", true)) count += file.ends_with(".assetbundle");
    return count;
  }
};

TEST_F(WholeWay, NewContentIsSeenInTheStartThatFetchesIt) {
  EXPECT_EQ(start(), "installed 1");
  std::map<std::string, int> asked;
  // Requests are counted by path, since their order isn't what matters here.
  for (auto& request : server.take()) ++asked[request.path];
  EXPECT_EQ(asked["/servers"], 2);  // for the store's review, and for the game's address
  EXPECT_EQ(asked["/list_7"], 1);
  server.offer(1, installed, newer);
  EXPECT_EQ(start(), "newer 2");
  // Drops the requests of the start that fetched the content. The loop below is to see the third
  // start alone, which must not ask for a package again.
  server.take();
  EXPECT_EQ(start(), "newer 2");
  for (auto& request : server.take()) {
    EXPECT_EQ(request.path.find("package"), std::string::npos) << request.path;
  }
}

// A cleaning program has been there.
TEST_F(WholeWay, AStartMendsWhatIsLost) {
  const std::string data = home + "/kvrn/data/";
  const std::string scripts = "assets/res/syncload/kvrnlua.assetbundle";
  server.offer(1, installed, newer);
  EXPECT_EQ(start(), "newer 2");
  // A bundle that was fetched is gone, while the rest of the patch still claims to be complete.
  deleteFile(data + "patch/" + scripts);
  EXPECT_EQ(start(), "newer 2");

  const std::string archive = data + "patch/" + scripts;
  // The damaged bundle keeps its size, so a comparison of sizes can't find it. Its content has to
  // be looked at.
  replaceFile(archive, std::string(fileSize(archive), 'x'));
  EXPECT_EQ(start(), "newer 2");

  // Without a server, scripts and pictures are both the installed ones.
  server.serve("/version", "", 404);
  deleteFile(data + "patch/assetbundles");
  deleteFile(data + "GameData/SyncLoad/" + scripts);
  EXPECT_EQ(start(), "installed 1");
  server.offerVersion(1);
  EXPECT_EQ(start(), "newer 2");
}

// What a broken update leaves is one content or the other, never a mixture.
struct BrokenUpdate : WholeWay, testing::WithParamInterface<const char*> {};

TEST_P(BrokenUpdate, LeavesOneContentWhole) {
  const std::string how = GetParam();
  // A first start in peace, so that the update is the only thing that can break afterwards.
  EXPECT_EQ(start(), "installed 1");
  server.offer(1, installed, newer);
  if (how == "Killed") {
    const size_t before = patchedFiles();
    // With "exec" the shell gives its place to the program. The command line that is searched for
    // below then belongs to the program, and join returns once it has been killed.
    std::thread program([&] { std::system(command("exec ").c_str()); });
    // Looks every 5 milliseconds, for 15 seconds at most, until the first new bundle is on the
    // disk. The kill then falls into the update and not before it.
    for (int i = 0; i < 3000 && patchedFiles() == before; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_GT(patchedFiles(), before);
    std::system(("pkill -9 -f 'kvrn " + package + " '").c_str());
    program.join();
  } else {
    for (auto& [address, bytes] : server.packages) {
      std::string spoiled = bytes;
      // "Cut" sends half of the bytes but promises the full length, like a lost connection.
      // "Flipped" changes one bit in the middle and keeps the size, so that the content alone
      // betrays it.
      if (how == "Cut")
        spoiled.resize(bytes.size() / 2);
      else
        spoiled[bytes.size() / 2] ^= 1;
      server.answerOnly("GET", address,
                        {200, spoiled, {{"Content-Length", std::to_string(bytes.size())}}});
    }
    EXPECT_EQ(start().find("newer"), std::string::npos);  // it asks the player whether to go on
  }

  // The next start has no server to lean on and must make do with what the broken update has left.
  server.serve("/version", "", 404);
  const std::string alone = start();
  EXPECT_TRUE(alone == "installed 1" || alone == "newer 2") << alone;
  // Whatever was left must not stand in the way of a later update that goes well.
  server.offer(1, installed, newer);
  EXPECT_EQ(start(), "newer 2");
}

// The values serve as the names of the tests too, which is why they are plain words.
INSTANTIATE_TEST_SUITE_P(WholeWay, BrokenUpdate, testing::Values("Killed", "Cut", "Flipped"),
                         [](auto& info) { return std::string(info.param); });

}  // namespace
}  // namespace kvrn
