// A phone that answers, scripts that listen, and a record of what the phone was asked.
#pragma once

#include <gmock/gmock.h>

#include "core/script/lua_host_manager.h"
#include "engine/base/folders.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/scene/scene_object.h"
#include "platform/env_sdk_manager.h"
#include "platform/platform_start.h"
#include "platform/plexa_sdk_manager.h"
#include "platform/stand_in/java_answers.h"
#include "support/captured_log.h"
#include "support/client_events.h"
#include "support/phone_record.h"
#include "support/scripts.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {

const std::string kSdk = "com.halcyra.hxplexasdk.base.SdkM3d";
const std::string kPlugin = "com.halcyra.hxplexasdk.plexasdk4MotorPlugin.AndroidPlugin";
const std::string kUtility = "com.halcyra.tools.Utility";

struct PhoneTest : testing::Test {
  using Texts = std::vector<std::string>;

  PhoneTest() {
    folders.persistentData = temporaryFolder();
    answerJavaCalls();
    LuaHostManager::CreateLuaEnv();
    run("hub = LuaHostManager.notifyCallback");
    log.take();
  }
  ~PhoneTest() override { LuaHostManager::DisposeLuaEnv(); }

  static std::string run(const std::string& text) { return runScript(text).toText(); }

  // Until the services that begin on threads are ready.
  void startPhone() {
    startPlatform();
    ASSERT_TRUE(clock.stepUntil([] { return EnvSDKManager::Inst->InitFinishFrame != 0; }));
  }

  // Since the last time, without the names of Java's packages.
  Texts calls() {
    Texts calls;
    for (std::string call : record.take()) {
      for (auto package :
           {"com.halcyra.hxplexasdk.base.", "com.halcyra.tools.",
            "com.halcyra.hxplexasdk.plexasdk4MotorPlugin.", "com.vorlakhub.zolo.crashrelay."}) {
        call = replaceAll(call, package, "");
      }
      if (call != "SdkM3d.getInst()") calls.push_back(call);
    }
    return calls;
  }

  // The first reports of a run leave late: after this, each leaves in the next frame.
  void startReports() {
    SceneObject::create("PlexaSdkManager")->add<PlexaSdkManager>();
    PlexaSdkManager::EVTQJsonStr("{}");
    clock.step(1);
    PlexaSdkManager::EVTQJsonStr("{}");
    clock.step(4);
    calls();
  }
  // What the client reported of its use.
  std::vector<Json> clientReports() {
    clock.step(0.1);
    std::vector<Json> reports;
    for (auto& text : reportTexts(calls())) reports.push_back(parseJson(text));
    return reports;
  }

  TestClock clock;
  CapturedLog log;
  EventLog record;
  PhoneRecord phone{record};
};

}  // namespace kvrn
