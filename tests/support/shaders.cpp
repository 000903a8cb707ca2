/*
 * Packs the files of the shader folder into one bundle and opens it; assets are named by their
 * path below that folder.
 */
#include "support/shaders.h"

#include "engine/base/files.h"
#include "engine/content/packer.h"
#include "support/test_data.h"

using namespace engine;

Bundle* openShaders() {
  std::string folder = testData("../assets/Res/Shader");
  Json assets = Json::array();
  for (auto& path : listFiles(folder)) assets.push_back(path.substr(folder.size() + 1));
  return Bundle::open(packBundles({{"shaders", {{"assets", assets}}}}, folder).at("shaders"));
}
