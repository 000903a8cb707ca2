// What the client must not take from just anybody on the way: programs, prices, and the servers
// that get the player's ticket.
#include <unistd.h>

#include "app/app_client.h"
#include "app/game_main.h"
#include "core/helpers/utilities.h"
#include "core/service_keys.h"
#include "dlc/dlc_core.h"
#include "dlc/publish_patch.h"
#include "engine/base/json.h"
#include "launch/launch_fixture.h"
#include "launch/launch_info_mgr.h"
#include "launch/launch_patch_wnd.h"
#include "net/http/http_helper.h"
#include "platform/order_apply.h"

namespace kvrn {
namespace {

// Each request first reaches the test's own server, which sends it on to another place. The client
// has to follow when that place is https and must not when it is http; everything else is the same
// in both rounds.
TEST_F(LaunchTest, WhatMattersComesOverSafeConnectionsAlone) {
  const std::string offered = temporaryFolder();
  // Downloading content starts with a list. A real one is published so that this case gets as far
  // as asking for the package.
  publishPatch(offered, "pve", 2, {{"a.assetbundle", {1}}});
  std::string target;  // to which the server sends everybody
  server.answerOthers([&](auto& request) -> ScriptedServer::Answer {
    const std::string path = offered + request.path;
    // Lists are answered from the published folder; whatever else is asked for is redirected.
    if (path.ends_with(".json") && fileExists(path)) return {200, readText(path), {}};
    return {302, "", {{"Location", target}}};
  });
  const std::string url = server.address("/x"), folder = server.address("/");
  // These addresses come from the service keys, the ones below from the build configuration. Both
  // have to lead to the test's server before a case asks.
  Json keys = {{"OrderApply.BaseUrl", url},
               {"CAppClient.EVTQ_URL", url},
               {"CLaunchPatchWnd.SERVER_LIST_GROUP_S3_URL_CN", url},
               {"CLaunchPatchWnd.PUBLIC_NEW_VERSION_URL_TEMPLATE", url}};
  replaceFile(data("keys"), jsonText(keys));
  readServiceKeys(data("keys"));
  for (auto* key : {"ipconfig_url", "version_url", "android_reinstall_url", "engine_patch_url",
                    "engine_patch_version_url"}) {
    patches().m_BuildConfig[key] = url;
  }
  patches().m_BuildConfig["dlc_url"] = folder;
  SceneObject::create("Main")->add<GameMain>();
  auto& window = *SceneObject::create("Window")->add<CLaunchPatchWnd>();

  RoutineHandle running;
  auto start = [&](Routine routine) { running = startRoutine(*starter, std::move(routine)); };

  const std::pair<const char*, std::function<void()>> cases[] = {
      {"the servers' configuration", [&] { start(window.CheckIPConfigVersion()); }},
      {"the login servers",
       [&] {
         // Chooses the group whose login servers are asked for next.
         Utilities::setServerGroupID("7");
         start(window.CheckServerGroupIP());
       }},
      {"the login servers, for scripts",
       [&] { CLaunchInfoMgr::Instance()->HttpDownloadTextNoError(url, false); }},
      {"the game servers, for scripts", [&] { start(HTTPHelper::DownloadServerList(url, {})); }},
      {"the newest version", [&] { start(patches().DownloadRemoteVersionCoroutine({})); }},
      {"the stores' pages", [&] { start(patches().DownloadJump2AppstoreInfoIfNeeded()); }},
      {"the page of a new version", [&] { window.TryDownLoadNewVersion(); }},
      {"an update's list", [&] { start(patches().LoadChecksumAssetFromURL(url, {}, {})); }},
      {"an update's package", [&] { start(patches().DownloadFile(url, url, 0)); }},
      {"the newest engine", [&] { start(patches().StartProccessEnginePatch(starter)); }},
      {"a content package", [&] { DLCCore::Download("pve", {}, {}, {}); }},
      {"an order", [&] { OrderApply::apply("player", "coins", "1"); }},
      {"an event", [&] { start(CAppClient::PostEVTQ("type", "{}")); }},
  };
  for (auto& [name, ask] : cases) {
    for (bool isSafe : {true, false}) {
      target = std::string(isSafe ? "https" : "http") + "://elsewhere.example/";
      // Requests and log lines of the round before would otherwise count for this one.
      server.take();
      log.take();
      ask();
      bool isSent = false, isFollowed = false;
      // Some try again a few times.
      for (int i = 0; i < 50; ++i) {
        // Once a request has come, isSent stays true and later passes don't wait here.
        EXPECT_TRUE(clock.stepUntil([&] { return isSent |= !server.take().empty(); })) << name;
        clock.step(0.1);
        usleep(1000);
        // This log line is the sign that the client went to the other place. One in any pass is
        // enough, so a later retry that follows http fails the test, too.
        isFollowed |= std::ranges::count(log.take(), "Log: the test asked for elsewhere.example");
      }
      EXPECT_EQ(isFollowed, isSafe) << name;
      // A routine that still tries again would send its requests into the next round.
      stopRoutine(running);
    }
  }
}

}  // namespace
}  // namespace kvrn
