/*
 * Checks how the loading window turns broadcast events into a bar and a tip. A test starts the
 * window with weighted modules or lets CLoadingProcessMgr do so, broadcasts their progress, and
 * reads the slider and the label. The modules must be known before their events count, and hiding
 * the window ends its listening. The last test moves the window's canvas from one camera to
 * another.
 */
#include "launch/uni_loading_wnd.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/widgets/slider.h"
#include "launch/launch_controls.h"
#include "launch/launch_fixture.h"
#include "launch/loading_process_mgr.h"

namespace kvrn {
namespace {

using enum EnumEventType;

// The window gets its bar and label by hand here, and one step of the clock runs before a test
// broadcasts its first event.
struct UniLoadingWndTest : LaunchTest {
  UniLoadingWnd* window = SceneObject::create("Loading")->add<UniLoadingWnd>();
  Slider* bar = SceneObject::create("Bar")->add<Slider>();

  UniLoadingWndTest() {
    window->progressBar = bar->object().add<CLaunchProgressBar>();
    window->progressBar->m_Slider = bar;
    window->tipsLabel = SceneObject::create("Tips")->add<Label>();
    clock.step(0.1);
  }
};

TEST_F(UniLoadingWndTest, AddsUpWhatItsModulesTell) {
  struct Case {
    float start, report, shown;
  };
  // A report fills the room that the start has left: 0.4 + 0.6 * 0.5 = 0.7. A start above 1 is cut
  // to 1, and further reports can't push the bar beyond that.
  for (auto& test : {Case{0.4f, 0.5f, 0.7f}, Case{0.4f, 1, 1}, Case{1.5f, 0.5f, 1}}) {
    window->StartShowLoading({{OnLoadingSceneProces, 1.0f}}, test.start);
    EXPECT_FLOAT_EQ(bar->value(), std::min(test.start, 1.0f));
    EventManager::Broadcast(OnLoadingSceneProces, test.report);
    EXPECT_FLOAT_EQ(bar->value(), test.shown);
  }

  // The first load has five modules; later ones forget them.
  CLoadingProcessMgr::SetState(1);
  CLoadingProcessMgr::StartLoading(0);
  // Each module reports that it is done, so the weights have to add up to 1 for a full bar.
  for (auto& [type, weight] : CLoadingProcessMgr::OneLoadProgress()) {
    EventManager::Broadcast(type, 1.0f);
  }
  EXPECT_FLOAT_EQ(bar->value(), 1);
  CLoadingProcessMgr::SetState(2);
  CLoadingProcessMgr::StartLoading(0);
  // This event belonged to the first load. After the change of state it has no weight, and the bar
  // stays at 0.
  EventManager::Broadcast(OnLaunchGameProcess, 1.0f);
  EXPECT_FLOAT_EQ(bar->value(), 0);
}

TEST_F(UniLoadingWndTest, HearsNothingOnceItIsHidden) {
  EventManager::Broadcast(OnLoadingTextChange, "Shuffling");
  EXPECT_EQ(window->tipsLabel->text(), "Shuffling");
  window->StartShowLoading({{OnLoadingSceneProces, 1.0f}}, 0);
  window->HideView();
  EventManager::Broadcast(OnLoadingTextChange, "Dealing");
  EventManager::Broadcast(OnLoadingSceneProces, 1.0f);
  EXPECT_EQ(window->tipsLabel->text(), "Shuffling");
  EXPECT_EQ(bar->value(), 0);
}

// The launch scene's camera goes with it; that of the widgets stays, even when the window has it.
TEST_F(UniLoadingWndTest, MovesToTheCameraOfTheWidgets) {
  auto* canvas = window->object().add<Canvas>();
  // A Ref turns false once its object is destroyed, which the loop checks.
  const Ref<Camera> old = SceneObject::create("Old")->add<Camera>();
  Camera* camera = SceneObject::create("UI")->add<Camera>();
  canvas->setMode(CanvasMode::Camera);
  canvas->setCamera(old);
  // In the second round the window already has the target camera. It must not destroy that one as
  // if it were the old one.
  for (int i = 0; i < 2; ++i) {
    window->moveTo(*camera);
    clock.step(0.1);
    EXPECT_FALSE(old);
    EXPECT_EQ(canvas->camera(), camera);
    EXPECT_EQ(canvas->sortingLayerName(), "Message");
  }
}

}  // namespace
}  // namespace kvrn
