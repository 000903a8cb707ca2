// Every page of the gallery is opened once.
#include <gtest/gtest.h>

#include <filesystem>

#include "core/script/lua_host_manager.h"
#include "engine/base/folders.h"
#include "engine/canvas/canvas.h"
#include "engine/content/bundle.h"
#include "engine/render/camera.h"
#include "engine/widgets/control.h"
#include "launch/launch_start.h"
#include "platform/stand_in/java_answers.h"
#include "qa/gt_skelan_view_mgr.h"
#include "support/captured_log.h"
#include "support/screen.h"
#include "support/test_clock.h"
#include "support/test_data.h"
#include "ui/lists/better_lists.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

struct GalleryTest : testing::TestWithParam<std::string> {
  CapturedLog log;
  TestClock clock;
  Screen screen{480, 270};

  GalleryTest() {
    folders.persistentData = temporaryFolder();
    folders.streamingAssets = buildFolder() + "/gallery";
    answerJavaCalls();
    startLaunch();
    for (int i = 0; i < 40 && !isLaunched(); ++i) clock.step(0.05, 10);
    EXPECT_TRUE(isLaunched());
    clock.step(0.05, 20);
    log.take();
  }

  void open(const std::string& page) {
    LuaHostManager::DoLuaScript("OpenPage '" + page + "'");
    clock.step(0.05, 40);
  }
  static Transform& place() {
    return *UIManager::instance->m_dicLoaded.at(2)->transform().find("Place");
  }
  void expectNoErrors(const std::string& during) {
    for (const std::string& line : log.take()) {
      // Nobody has fetched the package of postcards.
      if (line.find("postcards/assets") != std::string::npos) continue;
      EXPECT_FALSE(line.starts_with("Error") || line.starts_with("Exception"))
          << during << ": " << line;
    }
  }
};

// Each is the first one that is opened, and answers a touch of whatever can be touched.
TEST_P(GalleryTest, ShowsItsPageWithoutAnErrorLine) {
  const size_t registered = UIManager::instance->m_dicFuns.size();
  open(GetParam());
  expectNoErrors("opening");
  ASSERT_EQ(place().childCount(), 1);
  std::vector<Ref<Button>> buttons;
  for (Button* button : place().object().getAllBelow<Button>()) buttons.push_back(button);
  for (auto& button : buttons) {
    if (!button || GetParam() == "Downloads") continue;  // which take as long as they take
    const std::string name = button->object().name();
    button->press();
    clock.step(0.05, 2);
    expectNoErrors("pressing " + name);
  }
  open(GetParam() == "Links" ? "Layouts" : "Links");
  expectNoErrors("closing");
  EXPECT_EQ(UIManager::instance->m_dicFuns.size(), registered);
}

std::vector<std::string> pages() {
  std::vector<std::string> names;
  for (auto& script : std::filesystem::directory_iterator(testData("gallery/scripts/share"))) {
    names.push_back(script.path().stem());
  }
  std::sort(names.begin(), names.end());
  return names;
}

INSTANTIATE_TEST_SUITE_P(Pages, GalleryTest, testing::ValuesIn(pages()),
                         [](auto& info) { return info.param; });

// Authors open this one in a scene of its own.
TEST(GallerySkeletons, ShowsSkeletonsWithoutTheLauncher) {
  CapturedLog log;
  TestClock clock;
  Screen screen{1500, 1000};
  folders.streamingAssets = buildFolder() + "/gallery";
  auto* camera = SceneObject::create("Camera")->add<Camera>();
  camera->orthographic = true;
  camera->clearKind = ClearKind::Color;
  auto* canvas = SceneObject::create("Canvas")->add<Canvas>();
  canvas->setMode(CanvasMode::Camera);
  canvas->setCamera(camera);
  Bundle* bundle =
      Bundle::open(folders.streamingAssets + "/assetbundles/assets/gallery.assetbundle");
  auto* view =
      copy(bundle->load<SceneObject>("Assets/Gallery/SkeletonPreview.prefab"), &canvas->transform())
          ->get<GTSkelanViewMgr>();
  clock.step(0.05, 4);

  auto isStageEmpty = [&, empty = screen.pixel(750, 500)] {
    for (int x = 400; x < 1100; x += 10) {
      if (screen.pixel(x, 500) != empty) return false;
    }
    return true;
  };
  EXPECT_TRUE(isStageEmpty());
  const auto& paths = view->skelanFilesData->skelanPaths;
  ASSERT_FALSE(paths.empty());
  for (size_t i = 0; i < paths.size(); ++i) {
    Transform* rows = view->loopSkelanList->parameters.content;
    rows->child(static_cast<int>(i))->object().get<Button>()->press();
    clock.step(0.05, 10);
    EXPECT_FALSE(view->stopTick) << paths[i];
    EXPECT_GT(view->totalAniLen, 0) << paths[i];
    EXPECT_FALSE(isStageEmpty()) << paths[i];
  }
}

}  // namespace
}  // namespace kvrn
