/*
 * Checks pictures and materials that are loaded frame by frame and shown on an Image.
 * InitSpriteAniInfo asks for numbered files under a prefix, the test answers those loads by hand,
 * and the clock then moves the animation along. Because the answers are held back, a test can let
 * them come late, in the wrong order, as failures or after the object is gone. One test replaces
 * the resource manager's own method instead, to have answers that are there at once.
 */
#include "ui/motion/frame_animations.h"

#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/render/textures/sprite.h"
#include "resources/resource_exceptions.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/controls/key_info.h"
#include "ui/manager/held_loads.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// sprites keeps the pictures in the order they were handed out, across prefixes, and tests name a
// frame by its index there. The animated object hangs below a canvas, so destroying root takes it
// along.
struct FrameAnimationsTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  HeldLoads loads;
  SceneObject* root = SceneObject::create("Root");
  SceneObject* object = SceneObject::create("Flame", &root->transform());
  std::vector<Ref<Sprite>> sprites;
  int asked = 0;

  FrameAnimationsTest() { root->add<Canvas>(); }
  // Files are counted from 1: bring("flame", 3) answers flame_1.png to flame_3.png. The loads must
  // have been asked for under just these names.
  void bring(const std::string& prefix, int count) {
    for (int i = 1; i <= count; ++i) {
      sprites.push_back(make<Sprite>());
      loads.of(prefix + "_" + std::to_string(i) + ".png").Resolve(sprites.back());
    }
  }
};

TEST_F(FrameAnimationsTest, FramesThatAreThereAlreadyShowAtOnce) {
  const Ref<Sprite> frame = make<Sprite>();
  // The promise is already resolved when it is returned, so the answer can arrive while
  // InitSpriteAniInfo is still asking.
  hotfix<& ResourceManager::GetAssetOfKind> = [&](ResourceManager*, const ClassInfo*,
                                                  const std::string&, const Value&) {
    ++asked;
    return Promise::resolved(frame);
  };
  auto* image = object->add<Image>();
  auto* flame = object->add<QGUISpriteAnimation>();
  flame->InitSpriteAniInfo(5, 3, "flame");
  clock.step(0.1, 2);
  EXPECT_TRUE(image->enabled());
  EXPECT_EQ(image->overrideSprite(), frame);
  // This is the largest 32-bit int. The count has to be refused or cut before the loop that asks,
  // or the test would hardly end.
  flame->InitSpriteAniInfo(5, 2147483647, "flame");
  EXPECT_LT(asked, 10'000);
  log.expect("are too many");
}

TEST_F(FrameAnimationsTest, SpritesFollowOneAnother) {
  auto* image = object->add<Image>();
  auto* flame = object->add<QGUISpriteAnimation>();
  flame->Play();
  clock.step(0.1);
  EXPECT_FALSE(image->enabled());  // nothing to show yet
  flame->InitSpriteAniInfo(5, 3, "flame");
  // A long wait for the pictures must not count as playing time: the first frame is still the one
  // shown when they arrive.
  clock.step(1);
  bring("flame", 3);
  EXPECT_TRUE(image->enabled());
  auto frame = [&] {
    return std::find(sprites.begin(), sprites.end(), image->overrideSprite()) - sprites.begin();
  };
  EXPECT_EQ(frame(), 0);

  // At 5 frames a second a frame lasts 0.2 seconds, so 0.15 is too short to change it.
  clock.step(0.15);
  EXPECT_EQ(frame(), 0);
  // With 1.15 seconds gone, five frames would be due, but a single step moves on by one.
  clock.step(1);  // one frame at a time
  EXPECT_EQ(frame(), 1);
  clock.step(0.25);
  // The frame before this step was already the last. Without Loop the run ends here and the last
  // picture stays.
  clock.step(0.25);
  EXPECT_EQ(frame(), 2);
  EXPECT_FALSE(flame->IsPlaying);
  flame->Loop = true;
  flame->Resume();
  clock.step(0.25);
  EXPECT_EQ(frame(), 0);
  // Loop is still on, so going back from frame 0 leads round to frame 2.
  flame->PlayReverse();
  clock.step(0.25);
  EXPECT_EQ(frame(), 2);
  flame->Rewind();
  EXPECT_EQ(frame(), 0);
  // A rate of zero holds the picture, however long the step. It must not end up as a division by
  // zero.
  flame->FPS = 0;
  clock.step(9);
  EXPECT_EQ(frame(), 0);
  // Pausing with true also takes the picture away. Playing again does not bring it back, as the
  // steps below show.
  flame->Pause(true);
  EXPECT_EQ(image->overrideSprite(), nullptr);

  flame->Stop();
  flame->FPS = 5;
  flame->Play();
  clock.step(1);
  EXPECT_EQ(image->overrideSprite(), nullptr);

  // The last request counts, whichever is answered first.
  flame->InitSpriteAniInfo(5, 1, "old");
  flame->InitSpriteAniInfo(5, 1, "new");
  bring("new", 1);
  bring("old", 1);
  // The three flames have the indexes 0 to 2, so "new" is 3 and "old", answered last, is 4.
  EXPECT_EQ(frame(), 3);

  // The copy is taken from an object that has finished loading. It must still accept a request of
  // its own and show its own Image.
  SceneObject* other = copy(object, &root->transform());
  clock.step(0.1);
  other->get<QGUISpriteAnimation>()->InitSpriteAniInfo(5, 1, "other");
  bring("other", 1);
  EXPECT_TRUE(other->get<Image>()->enabled());
}

TEST_F(FrameAnimationsTest, GiveBackWhatTheyAskedForOnce) {
  object->setActive(false);  // one that was never active gives back, too
  object->add<QGUISpriteAnimation>()->InitSpriteAniInfo(5, 2, "hidden");
  auto* shown = SceneObject::create("Shown", &root->transform());
  shown->add<QGUISpriteAnimation>()->InitSpriteAniInfo(5, 1, "shown");
  destroy(root);
  clock.step(0.1);
  // The list has to match exactly, so a file given back twice would fail as much as one forgotten.
  EXPECT_THAT(loads.released,
              testing::UnorderedElementsAre("hidden_1.png of Flame (QGUISpriteAnimation)",
                                            "hidden_2.png of Flame (QGUISpriteAnimation)",
                                            "shown_1.png of Shown (QGUISpriteAnimation)"));
  // Answers to loads whose owner has been destroyed must find nothing left to touch.
  bring("hidden", 2);  // too late
}

TEST_F(FrameAnimationsTest, FramesThatDontComeAreLogged) {
  object->add<Image>();
  auto* flame = object->add<QGUISpriteAnimation>();
  flame->InitSpriteAniInfo(5, 2, "flame");
  // The first picture stays unanswered. One failure is enough to leave the animation without
  // frames, though bInitialized is already true, and Play has to cope with that.
  loads.of("flame_2.png").Reject(Failure(std::runtime_error("no such picture")));
  log.expect("no such picture");
  EXPECT_TRUE(flame->bInitialized);
  flame->Play();
  clock.step(1);
  EXPECT_EQ(flame->FrameCount(), 0);
}

TEST_F(FrameAnimationsTest, OfMaterialsTheLastOnesWin) {
  auto* image = object->add<Image>();
  auto* glow = object->add<QGUIMaterialAnimation>();
  glow->InitSpriteAniInfo(5, 1, "red");
  EXPECT_FALSE(image->enabled());
  glow->InitSpriteAniInfo(5, 1, "blue");
  // The second request gives back "red" at once, though its load is still open.
  EXPECT_EQ(loads.released.size(), 1);
  const Ref<Material> red = make<Material>(), blue = make<Material>();
  loads.of("blue_1.mat").Resolve(blue);
  // The outdated answer comes last and must not replace blue.
  loads.of("red_1.mat").Resolve(red);
  EXPECT_TRUE(image->enabled());
  EXPECT_EQ(image->material(), blue);

  // Another loader has asked for something else.
  glow->InitSpriteAniInfo(5, 1, "green");
  // This makes the request for green an old one, although the animation itself did not ask again.
  // Its answer is dropped: blue stays set, and the Image stays hidden as the request had left it.
  LatestRequest(*object, "picture");
  loads.of("green_1.mat").Resolve(make<Material>());
  EXPECT_EQ(image->material(), blue);
  EXPECT_FALSE(image->enabled());
}

}  // namespace
}  // namespace kvrn
