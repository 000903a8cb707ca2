// A client with a server on this machine, scripts, and a phone that takes the reports.
#pragma once

#include "app/game_main.h"
#include "core/local_data.h"
#include "core/service_keys.h"
#include "engine/base/files.h"
#include "engine/render/textures/texture.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"
#include "platform/phone_fixture.h"
#include "platform/plexa_sdk_manager.h"
#include "support/scripted_server.h"

namespace kvrn {

struct HttpTest : PhoneTest {
  using Answer = ScriptedServer::Answer;
  using Headers = std::map<std::string, std::string>;

  HttpTest() {
    folders.temporaryCache = temporaryFolder();
    SceneObject::create("Main")->add<GameMain>();
    PatchMgr::Inst()->m_LocalData = make<LocalData>();
    PatchMgr::Inst()->m_LocalData->m_Language = "AR";
    startReports();
    run(R"(
      H = Kvrn.Engine.Network.HTTPHelper
      heard = ""
      function note(...)
        for _, value in ipairs({...}) do heard = heard .. tostring(value) .. " " end
      end)");
  }

  // What the scripts have noted, once there is something.
  std::string heard() {
    EXPECT_TRUE(clock.stepUntil([] { return run("return heard") != ""; }));
    return run("local all = heard heard = '' return all");
  }
  // "name key=value ..." of each client event, without what all events tell.
  std::string events(const std::vector<std::string>& keys) {
    std::string texts;
    for (Json& report : clientReports()) {
      if (!report.contains("eventName")) continue;
      texts += report["eventName"].get<std::string>();
      for (auto& key : keys) {
        if (report.contains(key)) texts += " " + key + "=" + jsonPlainText(report[key]);
      }
      texts += "\n";
    }
    return texts;
  }
  void setKeys(const Json& keys) {
    const std::string path = temporaryFolder() + "/keys.json";
    replaceFile(path, jsonText(keys));
    readServiceKeys(path);
  }

  static std::string png(int size) {
    return std::string(ByteView(make<Texture2D>(size, size)->encodePng()).text());
  }

  ScriptedServer server;
};

}  // namespace kvrn
