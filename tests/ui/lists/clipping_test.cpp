// What is clipped, with which materials, and what is seen of it.
#include "engine/base/files.h"
#include "engine/canvas/canvas_fixture.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/particle_system.h"
#include "support/screen.h"
#include "support/test_data.h"
#include "ui/lists/clip_proxies.h"
#include "ui/lists/rect_clip_sync.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// The image lies in a canvas of its own below the clip, and the tests compare its material before,
// during and after clipping. A Ref that has turned false tells that a clipped material was
// destroyed.
struct ClippingTest : CanvasTest {
  ClippingTest() {
    inner = add<Canvas>(clip, "inner");
    image = add<Image>(inner, "image", {0, 0}, {100, 100});
    image->setMaterial(source);
  }
  static bool isClipped(const Material* material) {
    return material && material->number("_UseCustomClipRect") == 1;
  }

  Ref<Shader> shader = make<Shader>(R"(/* {"name": "Test/Clipped"} */)");
  Ref<Material> source = make<Material>(shader.get());
  RectClipSync* clip = add<RectClipSync>(canvas, "clip", {0, 0}, {200, 100});
  Canvas* inner;
  Image* image;
};

TEST_F(ClippingTest, EachObjectHasItsMaterialFromOneClip) {
  clip->SetRectClip(&clip->object());
  const Ref<Material> first = image->material();
  EXPECT_TRUE(isClipped(first));
  clip->RefreshAlpha(0.5f);
  EXPECT_EQ(first->number("_CustomAlphaFactor"), 0.5f);

  // Another clip takes over: the first one's material goes, and its own rectangle counts.
  auto* other = add<RectClipSync>(canvas, "other", {0, 0}, {60, 40});
  other->SetRectClip(&clip->object());
  frame();
  EXPECT_FALSE(first);
  const Ref<Material> second = image->material();
  const Vec4 rectangle = second->vector("_CustomClipRect");
  // x and z are the left and right edges, so the difference is the new clip's width of 60 and not
  // the old one's 200.
  EXPECT_EQ(rectangle.z - rectangle.x, 60);
  // The first clip is still alive and changes its size, but must not write into a material that
  // now belongs to the other.
  clip->transform().rect()->setSize({300, 300});
  frame();
  EXPECT_EQ(second->vector("_CustomClipRect"), rectangle);
  other->DoAlphaChange(1, 0.25f, 0.1f);
  // Eight steps of 0.02 make 0.16 seconds, past the 0.1 that the change takes.
  clock.step(0.02, 8);
  EXPECT_EQ(second->number("_CustomAlphaFactor"), 0.25f);

  // Without its clip, and cleaned, it looks as it did before.
  destroy(other);
  frame();
  EXPECT_EQ(image->material(), second);
  // Losing the clip isn't enough to get the source back; the tracker has to be told. The frame
  // after it shows that the first clip doesn't take the image again.
  image->object().get<RectClipTracker>()->CleanupMaterials();
  EXPECT_EQ(image->material(), source);
  frame();
  EXPECT_EQ(image->material(), source);
}

TEST_F(ClippingTest, MaterialsOfOneNameMayBeShared) {
  RectClipSync::useCache = true;
  auto* another = add<Image>(inner, "another");
  // A copy, so it is a second material with the name of the source, and one clipped material
  // serves both images. That one must survive the first image to leave and go with the last.
  another->setMaterial(make<Material>(source.get()));
  clip->SetRectClip(&clip->object());
  const Ref<Material> shared = image->material();
  EXPECT_EQ(another->material(), shared);
  destroy(&another->object());
  frame();
  EXPECT_TRUE(shared);
  image->object().get<RectClipTracker>()->CleanupMaterials();
  frame();
  EXPECT_FALSE(shared);
  clip->DespawnMaterialInCache(nullptr);
  log.expect("instance is nil");
  // The switch is static and would stay on for the tests that follow.
  RectClipSync::useCache = false;
}

TEST_F(ClippingTest, WhatCannotBeClippedStaysAsItIs) {
  auto* plain = add<Image>(inner, "plain");
  auto* masked = add<Image>(clip, "masked");  // by ordinary masks
  masked->setMaterial(source);
  auto* sparks = add<ParticleSystem>(clip, "sparks");
  auto* renderer = sparks->object().getOrAdd<ParticleRenderer>();
  auto empty = make<Material>(shader.get());
  // It has the same shader as the source and differs by its name. It must stay in its slot while
  // the material beside it is replaced.
  empty->setName("empty");
  renderer->setMaterials({source, empty});
  clip->SetRectClip(&clip->object());
  EXPECT_EQ(plain->material(), Graphic::defaultMaterial());
  EXPECT_EQ(masked->material(), source);
  EXPECT_TRUE(isClipped(renderer->sharedMaterials()[0]));
  EXPECT_EQ(renderer->sharedMaterials()[1], empty);
  sparks->object().get<RectClipTracker>()->CleanupMaterials();
  EXPECT_THAT(renderer->sharedMaterials(), ElementsAre(source, empty));

  // Particle, asked for on the canvas's object, is logged and the call returns; a type of 9
  // throws.
  clip->SetupRectClipTracker(&canvas->object(), ClipType::Particle);
  log.expect("!!! SetupMaterialInstanceParticle");
  EXPECT_THROW(clip->SetupRectClipTracker(&canvas->object(), static_cast<ClipType>(9)), WrongValue);
}

TEST_F(ClippingTest, HiddenObjectsAreClippedOnceTheyAreShown) {
  image->object().setActive(false);
  auto* late = add<Image>(image, "late");
  late->setMaterial(source);
  clip->SetRectClip(&clip->object());
  // late is active itself but hidden by its parent. It is clipped as soon as the parent is shown,
  // before another frame has run.
  EXPECT_EQ(late->material(), source);
  image->object().setActive(true);
  EXPECT_TRUE(isClipped(late->material()));
}

TEST_F(ClippingTest, NothingIsSeenOutsideOfTheRectangle) {
  Screen screen(300, 200);
  auto clipped = make<Shader>(readText(testData("../assets/Res/Shader/Clipped.shader")));
  image->setMaterial(make<Material>(clipped.get()));
  image->setColor({1, 0, 0, 1});
  image->transform().rect()->setAnchoredPosition({80, 0});
  frame();
  // The middle of the screen is at x = 150. The image is 100 wide around 80 and covers 30 to 130
  // from there; the clip reaches to 100. So 120 is red until the clip is set, while 90 lies within
  // both and stays red until the alpha is 0.
  EXPECT_EQ(screen.pixel(150 + 120, 100).r, 255);
  clip->SetRectClip(&clip->object());
  frame();
  EXPECT_EQ(screen.pixel(150 + 90, 100).r, 255);
  EXPECT_EQ(screen.pixel(150 + 120, 100).r, 0);
  clip->RefreshAlpha(0);
  frame();
  EXPECT_EQ(screen.pixel(150 + 90, 100).r, 0);
}

// --- Proxies ---

TEST_F(ClippingTest, AProxyPassesOnWhatTheMaskDoes) {
  auto* mask = add<ClipRect>(canvas, "mask", {0, 0}, {200, 100});
  auto* proxy = add<ClipProxy>(nullptr, "proxy");
  auto* far = add<Image>(canvas, "far", {400, 0}, {50, 50});
  auto* near = add<Image>(canvas, "near", {90, 0}, {50, 50});
  // The proxy is made anew on an inactive object, so that its list and its listener are in place
  // before it first becomes active.
  destroy(&proxy->object());
  auto* object = SceneObject::create("proxy", &mask->transform());
  object->setActive(false);
  proxy = object->add<ClipProxy>();
  proxy->_manualMaskables = {far, near};
  std::vector<Rect> told;
  proxy->onSetClipRect->add([&](Rect rectangle, bool valid) {
    if (valid) told.push_back(rectangle);
  });
  object->setActive(true);
  frame();
  EXPECT_EQ(near->drawSlot().clip(), Rect(-100, -50, 200, 100));
  // Neither image is a child of the mask; they are reached through the proxy's list. far covers
  // 375 to 425 and lies outside, near covers 65 to 115 and crosses the edge at 100, so it is
  // clipped but still drawn.
  EXPECT_TRUE(far->drawSlot().isCulled());
  EXPECT_FALSE(near->drawSlot().isCulled());
  far->transform().rect()->setAnchoredPosition({0, 0});
  frame();
  EXPECT_FALSE(far->drawSlot().isCulled());
  // Several frames have run, but the rectangle stayed the same and was told once.
  EXPECT_THAT(told, ElementsAre(Rect(-100, -50, 200, 100)));
}

TEST_F(ClippingTest, AMaskStaysWithinWhatItFollows) {
  auto* outer = add<DynamicRectMask2DFollowTarget>(canvas, "outer", {0, 0}, {200, 100});
  auto* mask = add<DynamicRectMask2D>(outer, "mask", {50, 40}, {140, 100});
  mask->AutoFindRefRectTransform = true;
  frame();
  auto* clipped = mask->object().get<ClipRect>();
  // The outer one spans -100 to 100 and -50 to 50, the mask -20 to 120 and -10 to 90. It sticks
  // out by 20 on the right and by 40 at the top, which are the third and fourth numbers of the
  // padding. The 40 doesn't count until IgnoreYClip is off.
  EXPECT_EQ(clipped->padding(), Vec4(0, 0, 20, 0));
  mask->IgnoreYClip = false;
  frame();
  EXPECT_EQ(clipped->padding(), Vec4(0, 0, 20, 40));
}

}  // namespace
}  // namespace kvrn
