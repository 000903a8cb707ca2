/*
 * Checks how UIManager sorts effects among windows, clips them, measures them and fits canvases to
 * the screen. The first fixture gives the window order 100 and the parts of an effect the orders
 * 1, 5 and 7, so each expected sum shows what was added. The second sets the size of a simulated
 * device and then calls functions that read it. Both change static state, so cases that follow
 * each other have to reset it.
 */
#include <gtest/gtest.h>

#include "engine/animation/world_skeleton.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/canvas_fit.h"
#include "engine/canvas/image.h"
#include "engine/device/device.h"
#include "engine/object/local_call.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/particle_system.h"
#include "engine/render/shader.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/lists/rect_clip_sync.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

// An effect with particles, a canvas and a skeleton, on a window whose canvas has order 100.
struct LayersTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* window = SceneObject::create("Window");
  SceneObject* effect = SceneObject::create("Effect", &window->transform());
  Canvas* canvas = window->add<Canvas>();
  ParticleRenderer* particles = part("Particles")->add<ParticleRenderer>();
  Canvas* inner = part("Inner")->add<Canvas>();
  MeshRenderer* skeleton = part("Skeleton")->add<MeshRenderer>();

  LayersTest() {
    canvas->setSortingLayerName("Dialog");
    canvas->setSortingOrder(100);
    particles->object().add<ParticleSystem>();
    skeleton->object().add<WorldSkeleton>();
    particles->sortingOrder = 1;
    // Without its own sorting the order of the inner canvas does not count, as FindTheTopmost
    // shows.
    inner->setOwnSorting(true);
    inner->setSortingOrder(5);
    skeleton->sortingOrder = 7;
  }
  SceneObject* part(const char* name) { return SceneObject::create(name, &effect->transform()); }
  void expectOrders(int expectedParticles, int expectedInner, int expectedSkeleton) {
    EXPECT_EQ(particles->sortingOrder, expectedParticles);
    EXPECT_EQ(inner->sortingOrder(), expectedInner);
    EXPECT_EQ(skeleton->sortingOrder, expectedSkeleton);
  }
};

TEST_F(LayersTest, ANewCanvasIsMovedOnceAndAnExistingOneTwice) {
  UIManager::RefreshCanvans(effect, 10);
  // The new canvas gets the window's 100 plus 10, and the parts move by 10 only: 1, 5 and 7 become
  // 11, 15 and 17.
  EXPECT_EQ(effect->get<Canvas>()->sortingOrder(), 110);
  EXPECT_EQ(effect->get<Canvas>()->sortingLayerName(), "Dialog");
  expectOrders(11, 15, 17);
  UIManager::RefreshCanvans(effect, 10);
  // This time the canvas exists already and moves on from 110 to 120.
  EXPECT_EQ(effect->get<Canvas>()->sortingOrder(), 120);
  UIManager::AddCanvas(window, 10);
  // No canvas lies above the window, so there is nothing to count from and its order stays.
  EXPECT_EQ(canvas->sortingOrder(), 100);
}

TEST_F(LayersTest, CamerasThatSeeTheWindowSeeItsCanvases) {
  window->setLayer(5);
  UIManager::AddCanvas(effect, 1);
  // An object whose layer was not set takes that of the window.
  EXPECT_EQ(effect->layer(), 5);
  // What was given a layer keeps it.
  SceneObject* other = part("Other");
  other->setLayer(7);
  UIManager::AddCanvas(other, 1);
  EXPECT_EQ(other->layer(), 7);
}

TEST_F(LayersTest, EffectsMoveFromTheirFirstOrders) {
  window->setLayer(5);
  UIManager::Motor_SetParticleLayerOffsetFromOrigin(effect, 3);
  UIManager::Motor_SetParticleLayerOffsetFromOrigin(effect, 5);
  // The offset is added to the window's 100 and the first order: 100 + 5 + 1 = 106. The earlier
  // offset of 3 leaves no trace.
  expectOrders(106, 110, 112);
  EXPECT_EQ(particles->object().layer(), 5);
  EXPECT_EQ(particles->sortingLayer, canvas->sortingLayer());
}

TEST_F(LayersTest, EffectsMoveFromThePresentOrders) {
  UIManager::Motor_SetParticleLayerOffset(effect, 3);
  // Only the particles change, to 100 + 3, and their former order of 1 is dropped.
  expectOrders(103, 5, 7);
  UIManager::Motor_AddParticleLayerOffset(effect, 2);
  // This one adds 2 to the present order of every part, the canvas and the skeleton included.
  expectOrders(105, 7, 9);
  // Called through the class description, as a script call would be; the object is null because
  // the method is static.
  LocalCall masked({effect, 2, 1});
  (*classOf<UIManager>().overloads("Motor_SetParticleLayerOffsetAndMaskFromOrigin")[0])(nullptr,
                                                                                        masked);
  // The first order is noted when first needed, here 105, so the result is 100 + 2 + 105 = 207.
  // The canvas and the skeleton stay.
  expectOrders(207, 7, 9);
  EXPECT_EQ(particles->maskInteraction, 1);
  // The canvas is sought above the object, so the window's own does not count.
  UIManager::Motor_SetParticleLayerOffsetFromOrigin(window, 1);
  log.expect("canvas is null");
}

TEST_F(LayersTest, FindTheTopmost) {
  inner->setOwnSorting(false);
  particles->setSortingLayerName("Dialog");
  particles->sortingOrder = 150;
  // Particles count as well as canvases, and 150 beats the window's 100. A layer that holds
  // nothing gives 0.
  EXPECT_EQ(UIManager::Motor_GetMaxOrderInLayer(window, "Dialog"), 150);
  EXPECT_EQ(UIManager::Motor_GetMaxOrderInLayer(window, "Top"), 0);
  int32_t layer, order;
  // With both flags false nothing counts. The order is then the lowest number there is, so callers
  // must look at the result first.
  EXPECT_FALSE(UIManager::Motor_GetMaxSortingLayerAndOrder(window, false, false, layer, order));
  EXPECT_EQ(order, std::numeric_limits<int32_t>::min());
  inner->setOwnSorting(true);
  inner->setSortingLayerName("Top");
  EXPECT_TRUE(UIManager::Motor_GetMaxSortingLayerAndOrder(window, true, true, layer, order));
  EXPECT_EQ(layer, inner->sortingLayer());
  // The layer decides before the order: 5 in "Top" wins over 150 in "Dialog".
  EXPECT_EQ(order, 5);
}

TEST_F(LayersTest, MeasureHowLongAnEffectPlays) {
  auto* system = particles->object().get<ParticleSystem>();
  // Looping particles never end, which is told by -1. Particles that emit nothing last 0.
  EXPECT_EQ(UIManager::Motor_GetParticleSystemLength(effect), -1);
  system->emits = false;
  EXPECT_EQ(UIManager::Motor_GetParticleSystemLength(effect), 0);
  system->emits = true;
  system->loops = false;
  system->stop();
  system->setDuration(1);
  system->startDelay = {0.1f, 0.5f};
  system->lifetime = 2;
  // The longest delay plus the lifetime: 0.5 + 2 = 2.5. The duration of 1 is shorter than the
  // lifetime and adds nothing.
  EXPECT_FLOAT_EQ(UIManager::Motor_GetParticleSystemLength(effect), 2.5f);
}

TEST_F(LayersTest, ScrollViewsClipWhatNoMaskReaches) {
  auto* clip = window->add<RectClipSync>();
  window->transform().makeRect().setSize(Vec2(200, 100));
  // The image lies below a canvas with its own sorting, which is why the clipping has to go
  // through its material.
  auto* image = SceneObject::create("Image", &inner->transform())->add<Image>();
  auto shader = make<Shader>("/* {\"name\": \"Clipped\"} */");
  const auto source = make<Material>(shader.get());
  image->setMaterial(source);
  particles->setMaterial(source);
  UIManager::Motor_SetRectCliping(effect);
  EXPECT_NE(image->material(), source.get());
  clock.step(0.1);
  for (Material* material : {image->material(), particles->sharedMaterial()}) {
    EXPECT_EQ(material->number("_UseCustomClipRect"), 1);
    const Vec4 rectangle = material->vector("_CustomClipRect");
    // x and y hold the lower corner and z and w the upper one, so the differences are the 200 by
    // 100 of the window.
    EXPECT_EQ(rectangle.z - rectangle.x, 200);
    EXPECT_EQ(rectangle.w - rectangle.y, 100);
  }
  // The second time begins with the same source, and the first copies go.
  const Ref<Material> first = image->material();
  clip->SetRectClip(effect);
  clock.step(0.1);
  // The Ref turns false when its material is destroyed, so this shows that the first copy does not
  // pile up.
  EXPECT_FALSE(first);
  // The shared source is only copied from and never marked as clipped.
  EXPECT_EQ(source->number("_UseCustomClipRect"), 0);
  // The skeleton has no pictures.
  for (int i = 0; i < 2; ++i) log.expect("SetupMaterialInstanceSkelan materialAsset == null");
}

// --- The size of the screen ---

struct ScreenTest : testing::Test {
  CapturedLog log;
  // FixOverlap takes no arguments, so it has to find the canvas in this tree by itself.
  SceneObject* main = SceneObject::create("Main");
  SceneObject* ui = SceneObject::create("UIManager", &main->transform());
  SceneObject* cameras = SceneObject::create("Camera", &ui->transform());
  CanvasFit* fit = SceneObject::create("Canvas", &cameras->transform())->add<CanvasFit>();

  static void screen(int width, int height) {
    Device::screenWidth = width;
    Device::screenHeight = height;
  }
};

TEST_F(ScreenTest, NarrowOnesWidenTheCanvasesOnce) {
  struct Case {
    bool useSafeArea;
    int width, height;
    Rect safeArea;
    float expected;
    bool done;
  };
  // A safe area adds its margins: 1920 + 2 * 44 = 2008. Without one a fixed 200 is added, which
  // gives 2120. At 2400 by 1080 the canvas stays at 1920, even with margins of 66.
  const Case cases[] = {
      {true, 2400, 1080, {66, 0, 2268, 1080}, 1920, false},
      {true, 1920, 1080, {44, 0, 1832, 1080}, 2008, true},
      {false, 2400, 1080, {}, 1920, false},
      {false, 1920, 1080, {}, 2120, true},
  };
  for (const Case& c : cases) {
    // A case that widened the canvas sets this flag, and the next FixOverlap would then do
    // nothing.
    UIManager::isDoneFixOverlap = false;
    UIManager::s_FixRatioUseSafeArea = c.useSafeArea;
    fit->setReferenceSize({1920, 1080});
    screen(c.width, c.height);
    Device::ownSafeArea = c.safeArea;
    UIManager::FixOverlap();
    EXPECT_EQ(fit->referenceSize(), Vec2(c.expected, 1080));
    EXPECT_EQ(UIManager::isDoneFixOverlap, c.done);
  }
  UIManager::ResetCanvasRefResolution();
  // The last case left the flag set, so the width that was just put back stays at 1920 although
  // the screen is still narrow.
  UIManager::FixOverlap();
  EXPECT_EQ(fit->referenceSize().x, 1920);
}

TEST_F(ScreenTest, AreSortedByTheirShape) {
  // The ratio of width to height decides: 1.25, 1.33, 1.78 and 2.17 fall into four different
  // types.
  const std::pair<Vec2, int> cases[] = {
      {{1280, 1024}, 1}, {{2048, 1536}, 2}, {{1920, 1080}, 5}, {{2340, 1080}, 6}};
  for (auto& [size, type] : cases) {
    screen(static_cast<int>(size.x), static_cast<int>(size.y));
    EXPECT_EQ(static_cast<int>(UIManager::GetResolutionType()), type);
  }
}

TEST_F(ScreenTest, RectanglesOverlapWhereOneHoldsACornerOrTheMiddle) {
  auto rect = [](Vec3 place, Vec2 size) {
    RectTransform& rect = SceneObject::create("Rect")->transform().makeRect();
    rect.setPosition(place);
    rect.setSize(size);
    return &rect;
  };
  RectTransform* wide = rect({100, 100, 0}, {100, 2});
  EXPECT_TRUE(UIManager::CheckUIOverlap(wide, wide));
  // The middle of the second one, (140, 100), lies within the flat strip from 99 to 101, although
  // its own corners reach beyond it.
  EXPECT_TRUE(UIManager::CheckUIOverlap(wide, rect({140, 100, 0}, {20, 20})));
  // These two cross like a plus sign, but neither holds a corner or the middle of the other, so
  // they do not count as overlapping.
  EXPECT_FALSE(UIManager::CheckUIOverlap(wide, rect({120, 110, 0}, {2, 100})));
  EXPECT_FALSE(UIManager::CheckUIOverlap(wide, nullptr));
}

TEST_F(ScreenTest, KnowTheCanvasOfAWindow) {
  auto* manager = ui->add<UIManager>();
  manager->CommonUIRoot = &SceneObject::create("Root", &ui->transform())->transform();
  SceneObject* window = SceneObject::create("Window", manager->CommonUIRoot);
  auto* canvas = window->add<Canvas>();
  SceneObject* inner = SceneObject::create("Inner", &window->transform());
  inner->add<Canvas>();
  SceneObject* button = SceneObject::create("Button", &inner->transform());
  // The canvas of the child of CommonUIRoot is the answer, not the nearer one of Inner. The window
  // itself may be asked about too.
  EXPECT_EQ(UIManager::GetWindowCanvas(&button->transform()), canvas);
  EXPECT_EQ(UIManager::GetWindowCanvas(&window->transform()), canvas);
  // Main lies outside CommonUIRoot, so the search runs out, logs a message and gives null.
  EXPECT_EQ(UIManager::GetWindowCanvas(&main->transform()), nullptr);
  log.expect("GetWindowCanvas not found window canvas, child: Main");
}

}  // namespace
}  // namespace kvrn
