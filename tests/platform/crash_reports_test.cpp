#include "platform/crash_reports.h"

#include <thread>

#include "core/service_keys.h"
#include "engine/base/files.h"
#include "engine/device/device.h"
#include "phone_fixture.h"

namespace kvrn {
namespace {

using CrashReports = PhoneTest;

TEST_F(CrashReports, ComeFromTheLogOnce) {
  std::string file = temporaryFolder() + "/keys.json";
  replaceFile(file, R"({"CrashRelayCrashReporter.APPKEY": "key-1"})");
  readServiceKeys(file);
  // Has to be set before Initialize, which passes it on as 1.2.305.0.
  Device::applicationVersion = "1.2.305";
  CrashRelayCrashReporter::Instance()->Initialize();
  EXPECT_EQ(calls(), (Texts{R"(Utils.Init("kt4", "key-1", "1.2.305.0", "1.0.0.0", "production"))",
                            R"(Utils.SetRuntimeData("unknown", "unknown", "unknown"))",
                            "Utils.StartHuntingCrash()"}));

  engine::log::error("no card");
  engine::log::warning("few cards");
  // The warning is missing here: only the error is reported.
  EXPECT_EQ(calls(),
            (Texts{"Utils.LogException(\"M3D_ERROR\", \"logString: no card\nstackTrace: \")"}));

  // One that fails is logged, but not reported again.
  javaStandIn().fail("com.vorlakhub.zolo.crashrelay.Utils", "LogException", "offline");
  engine::log::error("no table");
  // One attempt for "no table" and none for "offline"; otherwise each failed report would cause
  // the next.
  EXPECT_EQ(calls().size(), 1u);
  log.expect("no card");
  log.expect("offline");
  log.expect("no table");

  CrashRelayAndroid::Instance()->setEnabled(false);
  engine::log::error("unheard");
  EXPECT_EQ(calls(), Texts{});
  log.take();
}

TEST_F(CrashReports, OfScriptErrorsLeaveOutWhatTheLogHasReported) {
  run(R"(
    R = PlexaCrashReporter.Instance
    R:ReportLuaError("attempt to index nil")
    local _, text = pcall(HxPlexaSdk.Motor3d.HxOrderInfo.FromJsonData, "{}")
    R:ReportLuaError(tostring(text)))");
  auto made = calls();
  // Three errors but two reports: the failure inside FromJsonData was logged, and so reported,
  // before the script passed its text to ReportLuaError.
  ASSERT_EQ(made.size(), 2u);
  EXPECT_EQ(made[0], R"(Utils.LogException("SCRIPT_ERROR", "attempt to index nil"))");
  EXPECT_THAT(made[1], testing::HasSubstr("M3D_ERROR"));  // from the log
  javaStandIn().fail("com.vorlakhub.zolo.crashrelay.Utils", "LogException", "offline");
  // A report that fails must end in the log and not as an error in the script.
  run("R:ReportLuaError('x')");
  log.expect("offline");
  log.take();
}

TEST_F(CrashReports, OfThreadsThatEnd) {
  CrashRelayAndroid::Instance();
  for (bool isPlain : {true, false}) {
    std::thread([&] {
      try {
        if (isPlain) throw std::exception();
        throw std::runtime_error("special");
      } catch (...) {
        // It takes no argument and so depends on the exception being handled, which is why it is
        // called inside the catch.
        engine::log::escapedException();
      }
    }).join();
    // The bool counts as 1 or 0: a plain std::exception is reported, the runtime_error is not.
    EXPECT_EQ(calls().size(), isPlain);
  }
  log.take();
}

TEST(ServiceKeys, ThatAreMissingDoNoHarm) {
  CapturedLog log;
  readServiceKeys("/nowhere/keys.json");
  EXPECT_EQ(serviceKey("x"), "");
  std::string file = temporaryFolder() + "/keys.json";
  // A text that breaks off, a value that is no string, and a list. Each spoils the whole file, so
  // even the sound entry for x in the second is not used.
  for (auto text : {"{\"x\": \"secret\"", "{\"x\": \"secret\", \"y\": 5}", "[\"secret\"]"}) {
    replaceFile(file, text);
    readServiceKeys(file);
    EXPECT_EQ(serviceKey("x"), "");
    // An error message may quote the text it stumbled over, so each logged line is searched for
    // the secret.
    for (auto& line : log.take()) EXPECT_THAT(line, testing::Not(testing::HasSubstr("secret")));
  }
}

}  // namespace
}  // namespace kvrn
