// What the scripts hear of fingers.
#include "cards/card_effect_manager.h"
#include "engine/render/collider.h"
#include "engine/widgets/control.h"
#include "fx/render_object.h"
#include "fx/render_object_tag.h"
#include "ui/controls/drag_and_drop.h"
#include "ui/controls/finger_gesture_handler.h"
#include "ui/controls/newbie_guide.h"
#include "ui/controls/window_fixture.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Heard = std::vector<std::string>;

// A camera that sees 6 x 6 units, and a button in the middle of the screen.
struct TouchesTest : TouchedWindow {
  Ref<Camera> camera = SceneObject::create("Camera")->add<Camera>();
  Ref<FingerGestureHandler> touches = SceneObject::create("Touches")->add<FingerGestureHandler>();
  Ref<SceneObject> button = picture("Button");

  TouchesTest() {
    button->add<Button>();
    camera->orthographic = true;
    camera->orthographicSize = 3;
    touches->m_Camera = camera;
    // Off the UI the canvas has no name, which leaves two spaces in the expected notes. A dash
    // stands for no button.
    hub->InputHandler_OnTouchOnScreen = [this](bool onUi, Vec2, const std::string& canvas,
                                               Object* button) {
      note(onUi ? "down on" : "down", canvas, button ? button->name() : "-");
    };
    hub->InputHandler_OnTapOnScreen = [this](const std::string& canvas, Vec2, Object* button) {
      note("up", canvas, button ? button->name() : "-");
    };
    hub->InputHandler_OnTouchOnObject = [this](const std::string& name) { note("touch", name); };
    hub->InputHandler_OnTapOnObject = [this](const std::string& name) { note("tap", name); };
    hub->InputHandler_OnTouchMoveOnNonUI = [this](float dx, float dy, float, float) {
      note("move", dx, dy);
    };
    CardEffectManager::OnClickExceptMyCardInLua_t = [this] { note("no card"); };
  }

  // A model whose collider is two levels below it, `far` before the camera.
  SceneObject* model(const std::string& name, const std::string& collider, float far) {
    SceneObject* top = SceneObject::create(name);
    // With 100 pixels to a unit and the middle of the screen at 300, x -2 is pixel 100, where the
    // tests tap beside the button.
    top->transform().setPosition({-2, 0, far});
    top->add<CRenderObject>();
    SceneObject* part = SceneObject::create("Part", &top->transform());
    SceneObject::create(collider, &part->transform())->add<BoxCollider>();
    return top;
  }
};

TEST_F(TouchesTest, TellWhereFingersGoDownAndUp) {
  tap({300, 300});
  EXPECT_EQ(take(), (Heard{"down on Window Button", "up Window Button"}));
  tap({100, 300});
  EXPECT_EQ(take(), (Heard{"down  -", "no card", "up  -"}));
  // Trembling is no move.
  touch(TouchPhase::Began, {100, 300});
  // A shift of 9 pixels is still no move. The next place, 29 across and 100 up from the start, is
  // one.
  touch(TouchPhase::Moved, {109, 300});
  EXPECT_FALSE(touches->GetFingerInfo(0)->bHasMoved);
  touch(TouchPhase::Moved, {129, 400});
  EXPECT_EQ(take(), (Heard{"down  -", "move 5 3"}));
  // After a cancelled touch, the finger begins anew.
  touch(TouchPhase::Cancelled, {129, 400});
  // The cancelled touch itself tells nothing, neither an up nor a missed card: the notes below are
  // all from this new tap.
  tap({100, 300});
  EXPECT_EQ(take(), (Heard{"down  -", "no card", "up  -"}));
  // A finger that has gone must leave no entry behind, or the next touch with its number would
  // take over old data.
  EXPECT_TRUE(touches->fingerInfos.empty());
  EXPECT_TRUE(touches->nonFromUITouchFingerId.empty());
}

TEST_F(TouchesTest, AFailingScriptLosesNoFinger) {
  hub->InputHandler_OnTouchOnScreen = [this](bool, Vec2 place, const std::string&, Object*) {
    note("down", place.x);
    // Asking for the touches again in the middle of a round must not disturb the list that is
    // being gone through. The exception then comes on top.
    InputHelper::GetTouches();
    throw std::runtime_error("broken");
  };
  // Both fingers go down within the same step, so the second is told only if the failure of the
  // first is caught finger by finger. The log gets one entry for each.
  Input::feedTouch(1, TouchPhase::Began, {100, 300});
  Input::feedTouch(2, TouchPhase::Began, {200, 300});
  clock.step(0.1);
  EXPECT_EQ(take(), (Heard{"down 100", "down 200"}));
  log.expect("broken");
  log.expect("broken");
}

TEST_F(TouchesTest, ScriptsMayEndWhatTellsThem) {
  const std::function<void()> meddlings[] = {
      [this] { destroyNow(&touches->object()); },
      [this] { touches->setEnabled(false); },
      [this] { destroyNow(button); },
      [this] { destroyNow(camera); },
      [this] { touches->fingerInfos.clear(); },
      [] { LuaNotifyHandler::m_notifyCallback = nullptr; },
  };
  for (auto& meddle : meddlings) {
    for (bool isDown : {true, false}) {
      // Puts back what the round before has broken. The button is not made anew, so the rounds
      // after its end tap the middle of the screen without it.
      if (!touches) {
        touches = SceneObject::create("Touches")->add<FingerGestureHandler>();
      }
      touches->setEnabled(true);
      if (!camera) camera = SceneObject::create("Eye")->add<Camera>();
      touches->m_Camera = camera;
      LuaNotifyHandler::m_notifyCallback = hub;
      int left = 1;
      // `left` is 1 for the first call that counts and lower from then on, so the meddling happens
      // once a round, on the way down or on the way up.
      auto once = [&](bool now) {
        if (now && left-- == 1) meddle();
      };
      hub->InputHandler_OnTouchOnScreen = [&](bool, Vec2, const std::string&, Object*) {
        once(isDown);
      };
      hub->InputHandler_OnTapOnScreen = [&](const std::string&, Vec2, Object*) { once(!isDown); };
      // The first tap meets the window and sets off the meddling. The second, beside the button,
      // shows that whatever is left can go on.
      tap({300, 300});
      tap({100, 300});
    }
  }
  // These handlers refer to variables of the loop, which are gone by now, and must not be called
  // again.
  hub->InputHandler_OnTouchOnScreen = nullptr;
  hub->InputHandler_OnTapOnScreen = nullptr;
}

TEST_F(TouchesTest, FindThingsByTheirNames) {
  SceneObject* level = SceneObject::create("LevelMode_3");
  // The three things of this test stand one behind the other at pixel 100: the level at 9, the
  // trap at 8 and the card at 7. Each new one is nearer and takes the touch.
  level->transform().setPosition({-2, 0, 9});
  level->add<BoxCollider>();
  tap({100, 300});
  EXPECT_EQ(take(), (Heard{"down  -", "touch LevelMode_3", "tap LevelMode_3", "no card", "up  -"}));

  // The collider carries the name trap1, but the name told is that of the model two levels above
  // it, Spikes.
  SceneObject* trap = model("Spikes", "trap1", 8);
  tap({100, 300});
  EXPECT_EQ(take(), (Heard{"down  -", "touch Spikes", "tap Spikes", "no card", "up  -"}));

  // A card hides what is behind it, and tells nothing.
  SceneObject* card = model("Card", "CardBend", 7);
  tap({100, 300});
  EXPECT_EQ(take(), (Heard{"down  -", "up  -"}));
  // With the card invisible and the trap inactive, the level is what remains at this place.
  card->get<CRenderObject>()->setVisible(false);
  trap->setActive(false);

  // Levels want a single finger.
  touch(TouchPhase::Began, {300, 500}, 1);
  take();
  tap({100, 300});
  EXPECT_EQ(take(), (Heard{"down  -", "up  -"}));
}

TEST_F(TouchesTest, TheFrontMostCanvasCountsAsItIsDrawn) {
  // A part without a sorting of its own is drawn with its window, whatever it was given.
  SceneObject* popup = SceneObject::create("Popup");
  popup->setLayer(window->layer());
  auto* canvas = popup->add<Canvas>();
  canvas->setSortingOrder(5);
  popup->add<PointerCaster>();
  SceneObject* part = SceneObject::create("Part", &popup->transform());
  part->setLayer(window->layer());
  auto* nested = part->add<Canvas>();
  part->add<Image>();
  // The value is kept although it does not count yet: the order read back is the popup's 5, and
  // the -9 comes out once the copy sorts for itself.
  nested->setSortingOrder(-9);
  EXPECT_EQ(nested->sortingOrder(), 5);
  tap({300, 300});
  // The popup with its order of 5 lies over the window's button, so no button is named. The canvas
  // told is the nearest one, the part's own, not the popup's.
  EXPECT_EQ(take(), (Heard{"down on Part -", "up Part -"}));
  Ref<SceneObject> copied = copy(part, &popup->transform());
  copied->get<Canvas>()->setOwnSorting(true);
  EXPECT_EQ(copied->get<Canvas>()->sortingOrder(), -9);
}

TEST_F(TouchesTest, EndAllDragsWithTheLastFinger) {
  SceneObject::create("Drags")->add<DragEndDetectManager>();
  hub->OnDragEndDetect_Action = [this] { note("end"); };
  // The other handlers are taken off so that nothing but the end of the drags is noted.
  hub->InputHandler_OnTouchOnScreen = nullptr;
  hub->InputHandler_OnTapOnScreen = nullptr;
  touch(TouchPhase::Began, {300, 300}, 1);
  touch(TouchPhase::Began, {310, 300}, 2);
  touch(TouchPhase::Ended, {300, 300}, 1);
  // One finger is still down, so even two further steps bring no end.
  clock.step(0.1, 2);
  EXPECT_THAT(take(), IsEmpty());
  touch(TouchPhase::Ended, {310, 300}, 2);
  // Three steps leave time for a second note, but the end is told just once.
  clock.step(0.1, 3);
  EXPECT_EQ(take(), Heard{"end"});
}

// --- Holes of the guide ---

struct GuideTest : TouchedWindow {
  SceneObject* button = picture("Button", {200, 300});
  NewbieGuideEmptyRaycast* guide;

  GuideTest() {
    button->add<Button>()->click->add([this] { note("click"); });
    SceneObject* cover = picture("Guide", {300, 300}, {600, 600});
    // The picture must go at once, since the guide added next is to decide alone which places are
    // hit.
    destroyNow(cover->get<Image>());
    guide = cover->add<NewbieGuideEmptyRaycast>();
    // On an overlay, a unit of the world is a pixel.
    guide->SetHollowedInfoAtIndex(0, {2, 2}, {200, 300, 100, 100});
    // An index of 4 is passed over. Were this huge hole open, the tests below would find places
    // inside a hole where they expect none.
    guide->SetHollowedInfoAtIndex(4, {2, 2}, {0, 0, 9999, 9999});
  }
};

TEST_F(GuideTest, HolesAreRound) {
  // The hole is a circle of radius 1 about the origin. 0.7 squared twice is 0.98 and lies inside,
  // 0.71 squared twice is 1.0082 and does not, and the rim itself, at 1, 0, is outside.
  guide->SetHollowedInfoAtIndex(0, {2, 2}, {0, 0, 2, 2});
  struct {
    Vec2 place;
    bool isInside;
  } cases[] = {{{0.7f, 0.7f}, true}, {{0.71f, 0.71f}, false}, {{1, 0}, false}, {{0, 0}, true}};
  for (auto& [place, isInside] : cases) {
    // By default the guide is hit everywhere but in the hole, so touches there fall through.
    // Passing through turns this round: the guide takes the touches in the hole to hand them on.
    // Swallowing makes it take them all.
    EXPECT_EQ(guide->hitTest(place, nullptr), !isInside) << place.x;
    guide->PassThroughToNextUI = true;
    EXPECT_EQ(guide->hitTest(place, nullptr), isInside) << place.x;
    guide->SwallowClickEvent = true;
    EXPECT_TRUE(guide->hitTest(place, nullptr));
    guide->PassThroughToNextUI = guide->SwallowClickEvent = false;
  }
  guide->SetHollowedInfoAtIndex(1, {24, 24}, {9, 0, 2, 2});
  // The origin lies in hole 0 but not in hole 1 around 9, 0, and that is enough for the guide to
  // block it.
  EXPECT_TRUE(guide->hitTest({0, 0}, nullptr)) << "only in one of two";
  // The rectangle still covers the origin, but with 1 and 0.5 this hole counts as closed, and so
  // does the other with its zeros.
  guide->SetHollowedInfoAtIndex(0, {1, 0.5f}, {0, 0, 2, 2});
  guide->SetHollowedInfoAtIndex(1, {0, 0}, {});
  EXPECT_TRUE(guide->hitTest({0, 0}, nullptr)) << "none is open";
}

TEST_F(GuideTest, TouchesReachWhatLiesInTheHoles) {
  for (bool passes : {false, true}) {
    guide->PassThroughToNextUI = passes;
    tap({200, 300});
    // Whether the touch falls through the hole or is handed on by the guide, the button gets one
    // click, not two.
    EXPECT_EQ(take(), Heard{"click"}) << passes;
  }
  guide->PassThroughToNextUI = false;
  guide->SetHollowedInfoAtIndex(0, {2, 2}, {400, 300, 100, 100});
  // The hole has moved to x 350 to 450, so the button at 200 is covered.
  tap({200, 300});
  EXPECT_THAT(take(), IsEmpty());
}

// The next step's guide shows before the last one has gone.
TEST_F(GuideTest, TwoOfThemReachWhatLiesBelowBoth) {
  guide->PassThroughToNextUI = true;
  // The copy has the same hole in the same place, so the upper guide has to hand the touch past
  // the lower one, and the button must still hear it only once.
  copy(&guide->object(), guide->transform().parent());
  tap({200, 300});
  EXPECT_EQ(take(), Heard{"click"});
}

TEST_F(GuideTest, WhatAPressHasHiddenStaysHidden) {
  guide->PassThroughToNextUI = true;
  button->get<Button>()->click->add([this] { note("again"); });
  touch(TouchPhase::Began, {200, 300});
  // From press to release the guide remembers whom it handed the touch to. If that one is hidden
  // in between, the release must neither click it nor show it again.
  EXPECT_EQ(guide->mNextUIGo, button);
  button->setActive(false);
  touch(TouchPhase::Ended, {200, 300});
  EXPECT_FALSE(button->activeSelf());
  EXPECT_THAT(take(), IsEmpty());
}

TEST_F(GuideTest, TellsOfCardsInTheHoles) {
  auto* camera = SceneObject::create("Camera")->add<Camera>();
  camera->object().add<SceneCaster>();
  camera->orthographic = true;
  camera->orthographicSize = 3;
  SceneObject* card = SceneObject::create("Card");
  SceneObject* part = SceneObject::create("Part", &card->transform());
  SceneObject* face = SceneObject::create("Face", &part->transform());
  // At 100 pixels to a unit, x -1 is pixel 200, in the middle of the hole.
  card->transform().setPosition({-1, 0, 5});
  face->add<BoxCollider>();
  face->add<CRenderObjectTag>()->tag = RenderObjectTag::ColourChoice;
  hub->InputHandler_OnTouchOnObject = [this](const std::string& name) { note("touch", name); };
  hub->InputHandler_OnPointerClickObject = [this](const std::string& name) { note("click", name); };
  guide->PassThroughToNextUI = true;
  // With the button out of the way, the hole shows only the card. The tag sits on the face, two
  // levels down, yet the name told is the card's.
  button->setActive(false);
  tap({200, 300});
  EXPECT_EQ(take(), (Heard{"touch Card", "click Card"}));
}

}  // namespace
}  // namespace kvrn
