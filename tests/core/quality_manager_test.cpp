/*
 * Checks the quality levels with their listeners, the measuring of the frame rate, and the modules
 * that follow the graphic level. Levels go through SetQualityLevel, which tells the listeners of a
 * change. Measuring needs detection switched on and an Update for each frame; finished windows go
 * to the monitor, and sections to a callback of their own. The tests move the clock by hand, so a
 * rate is exact.
 */
#include "core/quality_manager.h"

#include <gtest/gtest.h>

#include "core/graphic_level_mgr.h"
#include "engine/canvas/particle_host.h"
#include "engine/frame/clock.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

using Key = eQualityLevelKey;

// Stands in for both kinds of receiver and records the calls it gets.
struct Painter : Object, IQualityListener, IGraphicLevelModule {
  static void describe(Class<Painter>& c) {
    c.name("Painter").implements<IQualityListener>().implements<IGraphicLevelModule>();
  }
  void OnQualityChange(Key key) override { keys.push_back(key); }
  void RefreshModule() override { ++refreshed; }
  std::vector<Key> keys;
  int refreshed = 0;
};

struct QualityManagerTest : testing::Test {
  // One measuring window.
  void window(int fps) {
    // Adds up frame times until three seconds have passed, which is about 105 frames at 35 per
    // second.
    for (float time = 0; time < 3; time += engine::clock().frameTime()) {
      clock.step(1.0 / fps);
      quality.Update();
    }
  }
  TestClock clock;
  CapturedLog log;
  QualityManager& quality = *QualityManager::Instance();
};

TEST_F(QualityManagerTest, TellsListenersOfChangedLevels) {
  auto painter = make<Painter>();
  // The second registration must not double the calls, and setting level 2 again is no change. Two
  // keys are therefore expected for three calls. A key that wasn't set reads as -1.
  quality.AddListener(painter);
  quality.AddListener(painter);
  quality.SetQualityLevel(Key::Bloom, 2);
  quality.SetQualityLevel(Key::Bloom, 2);
  quality.SetQualityLevel(Key::Blur, 0);
  EXPECT_EQ(painter->keys, (std::vector{Key::Bloom, Key::Blur}));
  EXPECT_EQ(quality.GetQualityLevel(Key::Bloom), 2);
  EXPECT_EQ(quality.GetQualityLevel(Key::Antialiasing), -1);
  quality.SetQualityLevel(Key::FramingCount, 3);
  EXPECT_EQ(ParticleHost::framingCount, 3);
  // Takes away the note about FramingCount, so that the count at the end is 2 again.
  painter->keys.pop_back();

  // While the control is off, reading gives -1 and writing is ignored. The stored 2 comes back
  // when it is switched on, not the 3.
  QualityManager::OpenQualityControl = false;
  quality.SetQualityLevel(Key::Bloom, 3);
  EXPECT_EQ(quality.GetQualityLevel(Key::Bloom), -1);
  QualityManager::OpenQualityControl = true;
  EXPECT_EQ(quality.GetQualityLevel(Key::Bloom), 2);
  quality.RemoveListener(painter);
  quality.SetQualityLevel(Key::Bloom, 4);
  EXPECT_EQ(painter->keys.size(), 2u);
}

TEST_F(QualityManagerTest, ReportsTheSectionOfTheFrameRate) {
  std::vector<int> sections, rates;
  quality.SetDetectionFPSCallback([&](int section) { sections.push_back(section); });
  quality.SetFPSMonitor([&](float fps) { rates.push_back(std::lround(fps)); });
  for (int bound : {45, 20, 30}) quality.AddFPSSection(bound);
  window(35);
  EXPECT_TRUE(rates.empty());  // not open yet
  quality.setOpenFPSDetection(true);
  clock.step(0.1);
  quality.Update();  // takes note of the target
  // Nine seconds pass before the first report. After that, each window brings one rate, but not
  // each brings a section: five rates lead to two calls.
  for (int i = 0; i < 3; ++i) window(35);
  EXPECT_TRUE(rates.empty());  // not measured for long enough
  for (int fps : {25, 35, 25, 50, 15}) window(fps);
  EXPECT_EQ(rates, (std::vector{25, 35, 25, 50, 15}));
  EXPECT_EQ(sections, (std::vector{1, 0}));

  // Switched off, it also keeps its callbacks.
  QualityManager::OpenQualityControl = false;
  // This attempt to remove the monitor is ignored while the control is off; the 40 at the end
  // arrives through the old one.
  quality.SetFPSMonitor(nullptr);
  QualityManager::OpenQualityControl = true;

  // Another target begins a new window.
  window(35);
  // Puts a single frame of 2.5 seconds into an unfinished window. If the new target didn't discard
  // that window, the frame would drag the next rate far below 40.
  clock.step(2.5);
  quality.Update();
  engine::clock().setTargetFrameRate(45);
  rates.clear();
  clock.step(0.1);
  quality.Update();
  window(40);
  EXPECT_EQ(rates, (std::vector{40}));
}

TEST_F(QualityManagerTest, MeasuresInRealTime) {
  std::vector<int> rates;
  quality.SetFPSMonitor([&](float fps) { rates.push_back(std::lround(fps)); });
  quality.setOpenFPSDetection(true);
  // Pausing or doubling the game's time must not change the rate. Six seconds for each scale make
  // 18, enough to get past the start-up time.
  for (float scale : {1.f, 0.f, 2.f}) {
    engine::clock().setTimeScale(scale);
    for (int frame = 0; frame < 6 * 25; ++frame) {
      clock.step(1. / 25);
      quality.Update();
    }
  }
  engine::clock().setTimeScale(1);
  // Without a minimum, an empty list would satisfy the comparison below.
  EXPECT_GE(rates.size(), 2u);
  EXPECT_EQ(rates, std::vector<int>(rates.size(), 25));
}

TEST_F(QualityManagerTest, TheOlderMethodTakesTheAverage) {
  std::vector<int> sections;
  quality.SetDetectionFPSCallback([&](int section) { sections.push_back(section); });
  for (int bound : {10, 20, 30}) quality.AddFPSSection(bound);
  QualityManager::UseNewFPSCalculate = false;
  clock.step(1);
  quality.setOpenFPSDetection(true);
  for (int i = 0; i < 6; ++i) window(25);
  quality.setOpenFPSDetection(false);
  // The 100 seconds while detection is off must not enter the average. Twelve windows hold 900
  // frames in 36 seconds; over 136 seconds that would be under 7 frames per second, below the
  // lowest bound. The true 25 reaches 20, the bound with index 1.
  clock.step(100);
  EXPECT_TRUE(sections.empty());
  quality.setOpenFPSDetection(true);
  for (int i = 0; i < 6; ++i) window(25);
  EXPECT_EQ(sections, (std::vector{1}));
}

TEST(GraphicLevel, RefreshesItsModules) {
  CapturedLog log;
  auto& graphics = *GraphicLevelMgr::Instance();
  auto painter = make<Painter>();
  // Registering refreshes the module at once. The repeated and the null registration are logged
  // and change nothing, so SetLevel adds a single refresh and the count is 2.
  graphics.RegisterMoudle(painter);
  EXPECT_EQ(painter->refreshed, 1);
  graphics.RegisterMoudle(painter);
  graphics.RegisterMoudle(nullptr);
  log.expect("moudule multi add");
  log.expect("moudule is nil");
  graphics.SetLevel(3);
  EXPECT_EQ(painter->refreshed, 2);
  EXPECT_EQ(GraphicLevelMgr::Level, 3);
  graphics.UnRegisterMoudle(painter);
  graphics.SetLevel(1);
  EXPECT_EQ(painter->refreshed, 2);
}

}  // namespace
}  // namespace kvrn
