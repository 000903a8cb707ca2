// Tools that scripts measure the game with, and the memory's clean-up.
#include "qa/performance_tools.h"
#include "engine/base/files.h"
#include "engine/content/bundle.h"
#include "platform/phone_fixture.h"
#include "qa/cpu_time_cost_mgr.h"

namespace kvrn {
namespace {

// work() speaks to the profiler through the script variable C, so a test has to set C before its
// first call of work(). report() ends the measurement, since switching the profile off is what
// writes the table, and hands over the lines logged since the last look.
struct PerformanceTools : PhoneTest {
  // Pieces of work: a letter begins one, its small form ends it, a digit takes so many ms.
  void work(const std::string& steps) {
    for (char step : steps) {
      const std::string name(1, static_cast<char>(std::toupper(step)));
      // toupper leaves a digit as it is, and the name isn't used for one. '9' lets 0.009 s pass
      // without a frame, so the pieces of work add to the total time but not to the frame rates.
      if (std::isdigit(step))
        clock.pass((step - '0') * 0.001);
      else
        run(std::string("C:") + (std::isupper(step) ? "BeginSample('" : "EndSample('") + name +
            "')");
    }
  }
  std::string report() {
    run("CpuTimeCostMgr.UseCPUTimeCostProfile = false");
    std::string all;
    // take() also empties the log, so a line is never reported twice.
    for (auto& line : log.take()) all += line;
    return all;
  }
};

TEST_F(PerformanceTools, TellWhatTookHowLong) {
  run("C = CpuTimeCostMgr.Instance C:BeginSample('A') C:EndSample('A')");
  EXPECT_EQ(report(), "");
  run("CpuTimeCostMgr.UseCPUTimeCostProfile = true");
  // Two frames of 0.05 s and 0.01 s give 20 and 100 frames a second; the average is 2 / 0.06 s,
  // shown as 33.
  clock.step(0.05);
  clock.step(0.01);
  // A lasts 1 + 2 + 3 ms, then 4 ms: two calls, 10 ms, 5 on average. The B inside A isn't counted,
  // so B keeps the one call of 9 ms. The second 'a' in a row ends nothing, and X gets no row. The
  // total is 60 ms of frames and 19 ms of work, 0.0790 s.
  work("A1B2b3aB9bA4aaX");  // X stays open
  const std::string row = "\t{0,-20}\t{1,-20}\t{2,-20}\t{3,-20}";
  auto table = [&](const std::string& head, std::vector<std::array<std::string, 4>> rows) {
    std::string text = "Log: " + head;
    rows.insert(rows.begin(), {"Name", "Call Times", "SumTime Cost(ms)", "AvgTime Cost(ms)"});
    for (auto& [a, b, c, d] : rows) text += formatText(row, {a, b, c, d}) + "\n";
    return text;
  };
  EXPECT_EQ(report(), table("AllTestTime：0.0790s\nAvgFPS：33\tMaxFPS：100\tMinFPS：20\t\n",
                            {{"B", "1", "9.0000", "9.0000"}, {"A", "2", "10.0000", "5.0000"}}));
  // The profile is off already, so switching it off again writes no second table.
  EXPECT_EQ(report(), "");

  // Without a frame, with a piece that isn't used any more, and one that was left open before.
  run("CpuTimeCostMgr.UseCPUTimeCostProfile = true");
  // The 'x' would end the piece left open in the first round, but that one is forgotten. A is
  // still known and gets a row of zeros, whose average must not divide by no calls.
  work("xB9b");
  EXPECT_EQ(report(), table("AllTestTime：0.0090s\nAvgFPS：0\tMaxFPS：0\tMinFPS：0\t\n",
                            {{"B", "1", "9.0000", "9.0000"}, {"A", "0", "0.0000", "0.0000"}}));
}

TEST_F(PerformanceTools, TimeOneScope) {
  run("timer = SSTimer('deal')");
  clock.pass(0.0015);
  run("timer:Dispose()");
  log.expect("Log: 'deal' exec time: 1.500 (ms)");
}

TEST_F(PerformanceTools, KeepTheTextsOfAProfiler) {
  D::SetLogLevel(D::INFO);
  const std::string file = folders.persistentData + "/profile.txt";
  // Neither call may leave a trace: at the first the switch is still off, and the second brings an
  // empty text.
  run(R"(
    L = ProfilerInfoLogger
    function tell(text)
      L.Instance:LogoutInfo(text, L.LogoutMethod.eFile, 'profile.txt')
      L.Instance:LogoutInfo(text, L.LogoutMethod.eLog, '')
    end
    tell('off') GlobalSwitchManager.TURN_ON_PROFILER_SWITCHER = true tell(''))");
  EXPECT_FALSE(fileExists(file));
  EXPECT_EQ(log.take(), Texts{});
  // The file ends up with the second text alone, so writing replaces what was there, even when the
  // new text is shorter. The log receives both.
  run("tell('long text') tell('é')");
  EXPECT_EQ(ByteView(readBytes(file)).text(), "é");
  log.expect("long text");
}

TEST_F(PerformanceTools, CleanUpTheMemory) {
  SceneObject::create("DebugHandler")->add<UWAManager>();
  // The inner table is held by nothing but the weak one, so it disappears from there as soon as
  // the scripts' memory is collected.
  run("weak = setmetatable({{}}, {__mode = 'v'}) UWAManager.Instance:TryGC()");
  const int before = unusedAssetReleases();
  // The unused assets are let go in a later frame than the call, hence the wait for the counter to
  // grow.
  EXPECT_TRUE(clock.stepUntil([&] { return unusedAssetReleases() > before; }));
  EXPECT_EQ(run("return #weak"), "0");
}

}  // namespace
}  // namespace kvrn
