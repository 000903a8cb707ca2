// A phone that is being started, and a server that answers it.
#pragma once

#include <gmock/gmock.h>

#include "core/time/coroutine_starter.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/pattern.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/device/java_stand_in.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"
#include "platform/platform_start.h"
#include "platform/plexa_sdk_manager.h"
#include "platform/stand_in/java_answers.h"
#include "support/captured_log.h"
#include "support/phone_record.h"
#include "support/scripted_server.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {

using testing::ElementsAre;
using testing::HasSubstr;

struct LaunchTest : testing::Test {
  using Texts = std::vector<std::string>;

  TestClock clock;
  CapturedLog log;
  EventLog record;
  // Built from the record, which therefore has to be declared first.
  PhoneRecord phone{record};
  ScriptedServer server;
  CoroutineStarter* starter;

  LaunchTest() {
    folders.persistentData = temporaryFolder();
    folders.streamingAssets = temporaryFolder();
    // Folders and answers are ready before startPlatform(), whatever it asks for.
    answerJavaCalls();
    startPlatform();
    PlexaSdkManager::EVTQ_WAIT_TIME = -1;  // reports leave in the next frame
    starter = SceneObject::create("CoroutineStarter")->add<CoroutineStarter>();
  }
  static PatchMgr& patches() { return *PatchMgr::Inst(); }

  void run(Routine routine) {
    const RoutineHandle running = startRoutine(*starter, std::move(routine));
    EXPECT_TRUE(clock.stepUntil([&] { return running->ended(); }));
  }

  // What the phone has been asked since the last time, client events by their names alone.
  Texts calls() {
    // Reports leave a frame late, so two frames pass, without any time, before the record is read.
    clock.step(0, 2);
    // An event may be JSON within a JSON string, with its quotes escaped, hence the optional
    // backslashes. Either way, an eventName of client_app_start is found as client_app_start.
    static const Pattern event("\"eventName\\\\?\":\\\\?\"(client_app_\\w+)");
    Texts calls;
    for (const std::string& call : record.take()) {
      const std::u16string text = utf16(call);
      PatternMatch match;
      calls.push_back(event.find(text, &match) == Pattern::Result::Found ? utf8(match.text(1))
                                                                         : call);
    }
    return calls;
  }
  // The client events among them, without "client_app_".
  Texts events() {
    Texts events;
    for (const std::string& call : calls()) {
      // The prefix has 11 characters, so client_app_start becomes start.
      if (call.starts_with("client_app_")) events.push_back(call.substr(11));
    }
    return events;
  }

  static void answer(const std::string& method, JavaValue value) {
    javaStandIn().answer("com.halcyra.tools.Utility", method, std::move(value));
  }
  static std::string data(const std::string& name) { return folders.persistentData + "/" + name; }
  static std::string shipped(const std::string& name) {
    return folders.streamingAssets + "/" + name;
  }
};

}  // namespace kvrn
