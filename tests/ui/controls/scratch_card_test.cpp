/*
 * Drives a scratch card with fed touches and a stepped clock, and reads the outcome from the
 * eraser, from the numbers in its material and from the states its listener was told. Touches pass
 * through an area larger than the card to the eraser, which writes strokes into the material and
 * marks cells. Area and eraser refer to each other, so the fixture joins them before the first
 * step. The mask pool is tested apart from all this, with the card as its owner.
 */
#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/render/material.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/controls/scratch_card_touch_state.h"
#include "ui/controls/scratch_mask_pool.h"
#include "ui/controls/ui_eraser_texture.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// A card of 300 by 400 in the middle of the screen. On an overlay, a unit of the world is a pixel.
struct ScratchCardTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* root = SceneObject::create("Root");
  SceneObject* card = child(root, {300, 400});
  SceneObject* area = child(card, {500, 500});
  Ref<UIEraserTextureAutoOpt> eraser = card->add<UIEraserTextureAutoOpt>();
  Ref<ScratchCardTouchState> touches = area->add<ScratchCardTouchState>();
  // The shader declares both counts as 0, so a material without strokes has a number to read.
  Ref<Material> material = make<Material>(
      Ref<Shader>(make<Shader>("/* {\"name\": \"Cover\", \"properties\": "
                               "{\"_ScratchPointNum\": 0, \"_AutoScratchPointNum\": 0}} */")));
  std::vector<int> states;

  ScratchCardTest() {
    Device::screenWidth = Device::screenHeight = 600;
    SceneObject::create("Events")->add<PointerEvents>()->object().add<TouchInput>();
    root->add<Canvas>();
    root->add<PointerCaster>();
    area->add<Image>();
    eraser->m_ScratchImg = card->add<Image>();
    eraser->m_ScratchImg->setMaterial(material);
    eraser->touchState = touches;
    eraser->OnStateChanged = [this](int state) { states.push_back(state); };
    touches->eraserTextureComp = eraser;
    clock.step(0.1);
  }
  static SceneObject* child(SceneObject* parent, Vec2 size) {
    SceneObject* object = SceneObject::create("Part", &parent->transform());
    object->transform().makeRect().setSize(size);
    return object;
  }
  // Through points seen from the middle of the card.
  void scratch(const std::vector<Vec2>& points) {
    // Each point gets a step of its own, so that the card sees them one by one. The finger is
    // lifted where it last was, which adds no way.
    for (size_t i = 0; i < points.size(); ++i) {
      Input::feedTouch(0, i ? TouchPhase::Moved : TouchPhase::Began, points[i] + 300.f);
      clock.step(0.1);
    }
    Input::feedTouch(0, TouchPhase::Ended, points.back() + 300.f);
    clock.step(0.1);
  }
  float count() const { return material->number("_ScratchPointNum"); }
};

TEST_F(ScratchCardTest, FingersScratchAndMarkCells) {
  scratch({{-100, 150}, {-99, 145}, {0, 150}, {100, 150}});
  // Four points make two strokes: the second lies about 5 pixels from the first and is passed
  // over, so the first stroke runs from 200, 450 straight to 300, 450.
  EXPECT_THAT(states, ElementsAre(4));
  EXPECT_EQ(eraser->GetCurrMarkCount(), 2);
  EXPECT_EQ(eraser->GetMaxMarkCount(), 12);
  EXPECT_EQ(count(), 2);
  EXPECT_EQ(material->vectors("_ScratchPoints")[0], Vec4(200, 450, 300, 450));
  // From outside onto the card: a stroke that nobody is told of.
  scratch({{-200, 0}, {-120, 0}});
  // The finger went from x 100, left of the card's edge at 150 but within the area, to x 180 on
  // the card. That marks one more cell.
  EXPECT_EQ(eraser->GetCurrMarkCount(), 3);
  EXPECT_THAT(states, ElementsAre(4));

  eraser->SetState(static_cast<int>(EraserState::eLock));
  // While locked, a stroke right across the card marks nothing. EraseAll works all the same.
  scratch({{-100, -150}, {100, -150}});
  EXPECT_EQ(eraser->GetCurrMarkCount(), 3);
  eraser->EraseAll();
  EXPECT_EQ(eraser->GetCurrMarkCount(), 0);
  EXPECT_EQ(eraser->EraseState(), EraserState::eErasedAll);
  eraser->SetState(0);
  EXPECT_EQ(count(), 0);
}

TEST_F(ScratchCardTest, PointsBeyondTheRoomAreDropped) {
  // Two calls make one stroke, from 0 to 1, from 2 to 3 and so on. The room of 20 strokes is full
  // after 40 points, so the last one kept runs from 38 to 39.
  for (int i = 0; i < 50; ++i) eraser->GenerateMaskGo({i, 100});
  eraser->GenerateMaskGo({49, 100});
  EXPECT_EQ(count(), 20);
  EXPECT_EQ(material->vectors("_ScratchPoints").size(), 20);
  EXPECT_EQ(material->vectors("_ScratchPoints")[19], Vec4(38, 100, 39, 100));
}

TEST_F(ScratchCardTest, ScratchesByItself) {
  eraser->_DefaultScratchPoints.assign(30, {1, 2, 3, 4});
  eraser->maxCount = 2;
  eraser->ResetEraserState();
  eraser->setAutoMove(true);
  clock.step(0.1, 4);
  EXPECT_TRUE(states.empty());
  // Of the 30 points given, 2 have reached the material by now, as many as maxCount, and the
  // listener has heard nothing yet.
  EXPECT_EQ(material->number("_AutoScratchPointNum"), 2);
  clock.step(0.1, 2);
  EXPECT_THAT(states, ElementsAre(2, 2));

  eraser->EraseAllByTween();
  // The state changes at once, while the fade takes its time: the points are still due to go and
  // are found gone after 0.55 seconds.
  EXPECT_EQ(eraser->EraseState(), EraserState::eErasedAll);
  clock.step(0.25);
  EXPECT_FLOAT_EQ(material->number("_ScratchAlpha"), 0.25f);
  clock.step(0.3);
  EXPECT_EQ(material->number("_AutoScratchPointNum"), 0);

  eraser->EraseAllByTween();
  clock.step(0.1);
  // A fade left running would go on to blot out the new card, so the reset has to stop it and
  // bring the alpha back to 1.
  eraser->ResetEraserState();  // the next card
  clock.step(0.1);
  EXPECT_EQ(material->number("_ScratchAlpha"), 1);
}

TEST_F(ScratchCardTest, ListenersMayEndTheCard) {
  eraser->OnStateChanged = [this](int state) {
    states.push_back(state);
    // The eraser is destroyed from within its own callback. Touches still to come find none, and
    // no strokes stay in the material.
    destroyNow(eraser);
  };
  scratch({{-100, 150}, {0, 150}, {100, 150}});
  EXPECT_THAT(states, ElementsAre(4));
  EXPECT_EQ(count(), 0);
}

TEST_F(ScratchCardTest, MasksAreLentOnce) {
  auto* pool = card->add<ScratchMaskPool>();
  pool->m_ScratchMaskGo = child(root, {1, 1});
  pool->InitPool();
  SceneObject* mask = pool->GetNextAvailableObject(true);
  EXPECT_TRUE(mask->activeSelf());
  EXPECT_EQ(mask->transform().localScale(), Vec3(200, 200, 1));
  mask->transform().setParent(nullptr);
  pool->ReturnObjectToPool(mask);
  // Giving a mask back twice must not enter it twice, or two borrowers would share it. The pool
  // holds 100: this mask, then 99 others, then null.
  pool->ReturnObjectToPool(mask);
  EXPECT_EQ(mask->transform().parent(), &card->transform());
  EXPECT_EQ(pool->GetNextAvailableObject(false), mask);
  EXPECT_FALSE(mask->activeSelf());
  for (int i = 0; i < 99; ++i) EXPECT_NE(pool->GetNextAvailableObject(true), mask);
  EXPECT_EQ(pool->GetNextAvailableObject(true), nullptr);
}

}  // namespace
}  // namespace kvrn
