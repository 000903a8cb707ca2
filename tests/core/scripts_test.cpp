// What scripts do with the core: each line is one that a script may write.
#include <gtest/gtest.h>

#include "app/app_client.h"
#include "app/game_main.h"
#include "core/bug_log_recorder.h"
#include "core/logger.h"
#include "core/quality_manager.h"
#include "core/script/lua_host_manager.h"
#include "core/time/tick_mgr.h"
#include "engine/scene/scene_object.h"
#include "engine/script/script_env.h"
#include "support/captured_log.h"
#include "support/scripts.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

// Results are compared as text. The environment lasts for a whole test, so later scripts see the
// globals that earlier ones set.
struct CoreScripts : testing::Test {
  std::string run(const std::string& text) { return runScript(text, env).toText(); }
  void expect(std::initializer_list<std::pair<const char*, const char*>> cases) {
    for (auto& [text, result] : cases) EXPECT_EQ(run(text), result) << text;
  }

  TestClock clock;
  CapturedLog log;
  Ref<ScriptEnv> env = make<ScriptEnv>();
};

TEST_F(CoreScripts, Log) {
  // 2.25 with F1 rounds up to 2.3. 76561198000000001 exceeds what a double holds exactly and must
  // keep its last digit. A float without a fraction prints as 5 and is accepted by D2, which gives
  // 05. The unfinished "{0" is copied. At level ERROR the plain "no" is dropped, while Debugger's
  // line passes. The last call puts the shared threshold back.
  run(R"(
    D.Log(5)
    D.LogWarning("careful", nil)
    D.LogError(nil)
    D.LogErrorFormat("{0} of {1:F1}: {2}", 1, 2.25, true)
    D.LogErrorFormat(nil, "{0", 1)
    D.LogErrorFormat("{0} {1} {2:D2} {3:N0} {4:X} {5}", 76561198000000001, 10 / 2, 10 / 2, 1e6, 255, 0.5)
    D.LogException(select(2, pcall(error, "caught", 0)))
    D.curLevel = D.LOG_LEVEL.ERROR
    D.Log("no")
    Debugger.LogOutput("sdk")
    D.SetLogLevel(0))");
  EXPECT_EQ(log.take(), (std::vector<std::string>{
                            "Log: 2024-03-01 12:00:00 5", "Warning: 2024-03-01 12:00:00 careful",
                            "Error: ", "Error: 1 of 2.3: True", "Error: {0",
                            "Error: 76561198000000001 5 05 1,000,000 FF 0.5", "Exception: caught",
                            "Log: 2024-03-01 12:00:00 sdk"}));
}

TEST(BugLog, ReachesTheScriptsWhenTheyWantIt) {
  LuaEnv* env = LuaHostManager::CreateLuaEnv();
  // A record reaches the scripts when an interpreter exists, the hub has a function and the switch
  // is on. The records before and after show one condition missing at a time and must pass
  // quietly, so just "2 on" is heard.
  BugLogRecorder::LogDebugInfo(1, "before");
  env->run("LuaHostManager.notifyCallback.OnDebugLog = function(...) heard = {...} end", "test");
  BugLogRecorder::LogDebugInfo(1, "off");
  env->run("BugLogRecorder.RecordRenderObjLog = true", "test");
  BugLogRecorder::LogDebugInfo(2, "on");
  EXPECT_EQ(env->run("return table.concat(heard, ' ')", "test").at(0), Value("2 on"));
  LuaHostManager::DisposeLuaEnv();
  BugLogRecorder::LogDebugInfo(3, "after");
}

TEST_F(CoreScripts, Timers) {
  // The timers call back through the host's interpreter, so the test leaves the fixture's own
  // environment and borrows that one.
  env->close();
  SceneObject::create()->add<GameMain>()->m_App = nullptr;  // which would turn the wheel
  env = LuaHostManager::GetLuaEnv();
  run(R"(
    CTickMgr, calls = Kvrn.Engine.CTickMgr, ""
    local function note(name) return function(...) calls = calls .. name .. select("#", ...) end end
    timer = CTickMgr.RegisterTick_lua(note("a"), 40)
    frame = CTickMgr.RegisterUpdateTick_lua(note("b"), Kvrn.Engine.ETickType.Loop)
    cancel = CTickMgr.Register(note("c"), 10, 1)
    CTickMgr.RegisterExcuteDelayFrame(note("d"), 1))");
  // Letters name the timer, digits the number of arguments. In the first 25, the frame timer runs
  // once and the timer of 10 twice: b0c0c0. After its cancelling, the next 25 bring the frame
  // timer and, at 50 in total, the timer of 40: b0a0. The delayed call d0 waits for the clock's
  // next frame.
  CTickMgr::OnTick(25);
  run("cancel()");
  CTickMgr::OnTick(25);
  clock.step(0.1);
  // Removing a timer gives 1, and 0 once it is gone. A timer of the other kind raises an error. A
  // script may also replace the table of timers, after which an old one counts as unknown.
  expect({
      {"return calls", "b0c0c0b0a0d0"},
      {"return CTickMgr.luatickobjs:ContainsKey(timer)", "True"},
      {"return CTickMgr.UnRegisterTick_lua(timer)", "1"},
      {"return CTickMgr.UnRegisterTick_lua(timer)", "0"},
      {"return pcall(CTickMgr.UnRegisterTick_lua, frame)", "False"},
      {"CTickMgr.luatickobjs = {} return CTickMgr.UnRegisterUpdateTick_lua(frame)", "0"},
      {"return CTickMgr.GetFrameTime_lua() == CTickMgr.Now", "True"},
  });
  log.expect("of the other kind");
  // The test lets go of its reference before the host closes the interpreter.
  env = nullptr;
  LuaHostManager::DisposeLuaEnv();
}

TEST_F(CoreScripts, ValuesAndObjects) {
  // The cases build on each other's globals, so their order matters. Both distances are 5 and add
  // up to 10. In the waiting objects, * needs both sides and + needs one: with a ready and b not,
  // w isn't ready but w + a is. The stopwatch gives 0 because the test clock stands still.
  expect({
      {"P = Kvrn.Engine.CPos p = P(3, -4) return tostring(p)", "3,-4"},
      {"return tostring(p + P(1, 1) - P(0, 2))", "4,-5"},
      {"return p == P(3, -4) and p ~= P.Zero", "True"},
      {"return p:Equals(P(3, -4)) and not p:Equals(P.InValidPos) and not p:Equals(5)", "True"},
      {"return p.Magnitude + P.Distance(P(1, 1), P(4, 5))", "10"},
      {"a, b = CommonWait(), CommonWait() w = a * b return (w + a):IsReady()", "False"},
      {"a.Ready = true return (w + a):IsReady()", "True"},
      {"h = Melkman({Vector2(0, 0), Vector2(2, 0), Vector2(2, 2)}):GetTubaoPoint() return #h", "4"},
      {"EngineSetting.EnableFPSLimit = true return EngineSetting.s_EnableFPSLimit", "True"},
      {"return GlobalSwitchManager.PARENT_FIND_OPT", "True"},
      {"return pcall(function() Constants.MaxVoiceRecordDuration = 5 end)", "False"},
      {"return pcall(function() P.Zero = P(1, 1) end)", "False"},
      {"return AppGlobalDefine.GetPublishVersionStr()", "CN"},
      {"SomeClassDefine.AddClassType('pos', P) return SomeClassDefine.GetClassType('pos') == P",
       "True"},
      {"d = Kvrn.Engine.LocalData() d.SoundOn = false return d.m_SoundOn", "False"},
      {"d:SetBulletinMD5(2, 'x') return d.m_BulletinMD5Map[2]", "x"},
      {"t = Kvrn.Engine.Utility.CreateTimeWatcher() t:Start() return t:End()", "0"},
  });
}

TEST_F(CoreScripts, Quality) {
  run(R"(
    q = QualityManager.Instance
    q:AddFPSSection(20) q:AddFPSSection(30) q:AddFPSSection(60)
    q:SetDetectionFPSCallback(function(i) section = i end)
    q:SetFPSMonitor(function(fps) rate = fps end)
    q.OpenFPSDetection = true)");
  // 600 frames at 32 per second last 18.75 seconds, longer than the start-up time of the
  // measuring. Of the bounds 20, 30 and 60, the rate reaches 30, which has index 1.
  for (int i = 0; i < 600; ++i) {
    clock.step(1 / 32.0);
    QualityManager::Instance()->Update();
  }
  // The plain number 2 is accepted in place of the enumerator Bloom.
  expect({{"return section", "1"},
          {"return rate", "32"},
          {"q:SetQualityLevel(eQualityLevelKey.Bloom, 2) return q:GetQualityLevel(2)", "2"}});
}

}  // namespace
}  // namespace kvrn
