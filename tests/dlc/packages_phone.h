// A phone that fetches content packages.
#pragma once

#include "app/game_main.h"
#include "dlc/dlc_mgr.h"
#include "dlc/publish_patch.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/json.h"
#include "engine/base/zip.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"
#include "platform/stand_in/java_answers.h"
#include "support/test_data.h"

namespace kvrn {

using Files = std::map<std::string, Bytes>;

// Bundles that can't be packed any smaller, others for each number.
inline Files filesOf(int number, int count, size_t size) {
  Files files;
  uint32_t state = number * 2654435761u + 1;
  for (int i = 0; i < count; ++i) {
    Bytes bytes(size);
    for (uint8_t& byte : bytes) byte = (state = state * 1664525 + 1013904223) >> 24;
    ZipWriter bundle;
    bundle.add("picture", bytes, 0);
    files["assets/" + std::to_string(i) + ".assetbundle"] = bundle.finish();
  }
  return files;
}

// What the server's folder and the phone have in common. Content is newer than the application.
struct Phone {
  Phone(const std::string& dataFolder, const std::string& first, const std::string& second) {
    folders.persistentData = dataFolder;
    folders.streamingAssets = dataFolder + "/installed";
    makeFolder(folders.streamingAssets);
    answerJavaCalls();
    SceneObject::create("Main")->add<GameMain>();
    PatchMgr::Inst()->m_BuildConfig = {{"dlc_url", first}, {"backup_dlc_url", second}};
  }

  // The versions that the application needs.
  static void need(const Json& versions) {
    DLCCore::ParseDLCVersionFromChecksumAsset("157775", jsonText(versions));
    DLCCore::UpdateLocalDLCVerByPatch();
  }
  // The package's files as they are on the phone.
  static Files filesOn(const std::string& package) {
    const std::string folder = DLCCore::tinkerDLCFullDir() + "/assetbundles/" + package;
    Files files;
    if (!folderExists(folder)) return files;
    for (auto& path : listFiles(folder, true))
      files[path.substr(folder.size() + 1)] = readBytes(path);
    return files;
  }
};

}  // namespace kvrn
