// Windows on screens of all shapes.
#include <gmock/gmock.h>

#include "core/script/lua_host_manager.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/device/device.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/layout/safe_area_manager.h"
#include "ui/layout/screen_adapters.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

// areas and the values in Device outlive a test, so each test sets its own screen first. Without
// an area in setScreen, the device reports none.
struct ScreenTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  SafeAreaManager& areas = *SafeAreaManager::Instance();

  static void setScreen(int width, int height, std::optional<Rect> safeArea = {}) {
    Device::screenWidth = width;
    Device::screenHeight = height;
    Device::ownSafeArea = safeArea;
  }
};

TEST_F(ScreenTest, BothSidesKeepClearOfTheWiderCutOut) {
  struct Case {
    int width;
    Rect device, area;
    bool isNotched;
  };
  // The wider cut-out counts for both sides: of 2200, 132 are lost on the left and 68 on the
  // right, so 2200 - 2 * 132 = 1936 are left. Top and bottom are ignored: the area has the full
  // height, and the last screen doesn't count as notched.
  const Case cases[] = {
      {2000, {100, 50, 1800, 980}, {100, 0, 1800, 1080}, true},
      {2200, {132, 0, 2000, 1080}, {132, 0, 1936, 1080}, true},
      {2000, {0, 60, 2000, 1020}, {0, 0, 2000, 1080}, false},
  };
  for (auto& c : cases) {
    setScreen(c.width, 1080, c.device);
    EXPECT_EQ(areas.GetSafeArea(), c.area);
    EXPECT_EQ(areas.IsNotchDevice(), c.isNotched);
    EXPECT_NEAR(areas.GetHorizontalOffsetPixel().x, c.area.x, 0.01);
    EXPECT_NEAR(areas.GetHorizontalOffsetPixel().y, c.area.x, 0.01);
    EXPECT_EQ(areas.GetVerticalOffsetPixel(), Vec2(0));
  }
}

TEST_F(ScreenTest, ScriptsKnowTheirDevices) {
  setScreen(2000, 1000, Rect{50, 0, 1900, 1000});
  LuaHostManager::CreateLuaEnv();
  auto use = [&](const char* answer) {
    LuaHostManager::m_LuaEnv->run(
        std::string("Pellux.UI.SafeAreaManager.Instance:SetupSafeAreaDelegate("
                    "function(x, y, w, h) ") +
            answer + " end)",
        "test");
    return areas.GetSafeArea().x;
  };
  // The script is asked with an x of 0, not with the 50 of the device. Only with true as its first
  // result is its area taken; false, an error or no function at all leave the area of the device.
  EXPECT_EQ(use("return true, x + 80, 0, 1840, 1000"), 80);
  EXPECT_EQ(use("return false, 80, 0, 1840, 1000"), 50);
  EXPECT_EQ(use("error('not known')"), 50);
  log.expect("not known");
  LuaHostManager::m_LuaEnv->run("Pellux.UI.SafeAreaManager.Instance:SetupSafeAreaDelegate(nil)",
                                "test");
  EXPECT_EQ(areas.GetSafeArea().x, 50);
  LuaHostManager::DisposeLuaEnv();
}

TEST_F(ScreenTest, ChangesAreToldOnceAndWindowsFollow) {
  setScreen(2000, 1000, Rect{100, 0, 1800, 1000});
  SceneObject* screen = SceneObject::create("Screen");
  screen->transform().makeRect().setSize({2000, 1000});
  SceneObject* window = SceneObject::create("Window", &screen->transform());
  const RectTransform& rect = window->transform().makeRect();
  window->add<TransformAdapterForX>();
  EXPECT_NEAR(rect.size().x, 1800, 0.01);

  LuaHostManager::CreateLuaEnv();
  std::vector<std::pair<int, int>> told;
  LuaNotifyHandler::m_notifyCallback->GameMain_OnResolutionChange = [&](int width, int height) {
    told.emplace_back(width, height);
  };
  // Throws in the middle of the telling; the error is logged, and script and window must still
  // hear of the change.
  Callback<void(const ResolutionChangeEvent&)> failing = [](const ResolutionChangeEvent& e) {
    throw std::runtime_error("changed from " + std::to_string(e.oldHeight));
  };
  Events::Instance().AddListener<ResolutionChangeEvent>(failing);
  SceneObject::create("Main")->add<ScreenResolutionDetecter>();
  // The first frame only takes down the size to compare with and tells nothing. After that, a
  // single pixel of height is enough, told once in three frames.
  clock.step(0.1);
  setScreen(2000, 1001, Rect{200, 0, 1600, 1001});
  clock.step(0.1, 3);
  log.expect("changed from 1000");
  EXPECT_THAT(told, testing::ElementsAre(std::pair(2000, 1001)));
  EXPECT_NEAR(rect.size().x, 1600, 0.01);
  // Events outlives the test, and failing would go on throwing in later ones.
  Events::Instance().RemoveListener<ResolutionChangeEvent>(failing);
  LuaHostManager::DisposeLuaEnv();
}

TEST_F(ScreenTest, LargeBackgroundsCoverUnusualScreens) {
  for (auto [width, height, isFitted] :
       {std::tuple{1920, 1080, false}, {2400, 1000, true}, {1280, 1024, true}}) {
    setScreen(width, height);
    SceneObject* background = SceneObject::create("Background");
    background->transform().makeRect().setSize({2340, 1420});
    background->add<BigBackgroundAdapter>();
    auto* fitter = background->get<KeepAspect>();
    EXPECT_EQ(fitter != nullptr, isFitted) << width;
    if (!fitter) continue;
    EXPECT_EQ(fitter->mode(), AspectMode::EnvelopeParent);
    // 2340 / 1420 = 1.648, the shape of the background itself; on 1920 x 1080 it gets no fitter.
    EXPECT_NEAR(fitter->ratio(), 1.648, 1e-3);
  }
}

}  // namespace
}  // namespace kvrn
