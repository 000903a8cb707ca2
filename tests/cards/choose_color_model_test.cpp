// The models among which a player chooses a colour.
#include "cards/choose_color_model_click.h"

#include "engine/animation/clip.h"
#include "engine/animation/clip_player.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"
#include "fx/render_object.h"
#include "fx/render_object_tag.h"
#include "ui/controls/window_fixture.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Heard = std::vector<std::string>;
using Color = ChooseColorModelClick::ZoloColorIndex;

// Four models side by side in the middle of the screen, 100 pixels from each other.
struct ChooseColorTest : TouchedWindow {
  // The place of a colour in this list is the index that PlayClickAnim takes and the place of its
  // model, so 2 is Green and the third from the left.
  const std::vector<std::string> colors = {"Red", "Yellow", "Green", "Blue"};
  Ref<Camera> camera = SceneObject::create("Camera")->add<Camera>();
  Ref<SceneObject> picker;
  ChooseColorModelClick* models;
  std::vector<SkinnedMeshRenderer*> bodies;

  ChooseColorTest() {
    camera->isMain = true;
    camera->orthographic = true;
    camera->orthographicSize = 3;
    hub->ChooseColorModelFinish = [this] { note("finish"); };
    hub->InputHandler_OnTouchOnObject = [this](const std::string& name) { note("touch", name); };
    hub->InputHandler_OnTapOnObject = [this](const std::string& name) { note("tap", name); };
    show();
  }

  // Builds the picker anew and fills bodies in the order of colors. The constructor uses it once,
  // and ScriptsMayEndIt calls it again for each run, which is why bodies is cleared first.
  void show() {
    bodies.clear();
    picker = SceneObject::create("Picker");
    picker->transform().setPosition({0, 0, 5});
    SceneObject* local = SceneObject::create("LocalTransform", &picker->transform());
    for (const std::string& color : colors) {
      SceneObject* root = SceneObject::create(color + "Root", &local->transform());
      // The body is pushed further down, so the size is still the index of this model: the four
      // stand at x = -1.5, -0.5, 0.5 and 1.5.
      root->transform().setLocalPosition({bodies.size() - 1.5f, 0, 0});
      SceneObject* animated = SceneObject::create("Model", &root->transform());
      auto* player = animated->add<ClipPlayer>();
      // The tests count on these lengths. A click that plays click01 holds the change of colours
      // back for 0.5 s, which is five steps of 0.1 s.
      for (auto& [name, length] : {std::pair("born", 0.3f), {"click01", 0.5f}, {"click02", 0.2f}}) {
        const Ref<Clip> clip = make<Clip>();
        clip->setLength(length);
        player->add(clip, name);
      }
      SceneObject* body = SceneObject::create("body01", &animated->transform());
      bodies.push_back(body->add<SkinnedMeshRenderer>());
      const Ref<Material> look = make<Material>();
      look->setName(color);
      bodies.back()->setMaterial(look);
      SceneObject* part = SceneObject::create("Part_" + color, &body->transform());
      part->add<BoxCollider>();
      part->add<CRenderObjectTag>()->tag = RenderObjectTag::ColourChoice;
    }
    models = picker->add<ChooseColorModelClick>();
    // Gives the component time to start. Until then it has no renderObjects, and a click would
    // find nothing.
    clock.step(0.1, 2);
  }

  // Puts the first letters of the materials' names together, from left to right. "RYGG" means that
  // the fourth model has taken over the look of the third.
  std::string looks() {
    std::string text;
    for (auto* body : bodies) text += body->sharedMaterial()->name()[0];
    return text;
  }
  // The picker is not reset by the tests; the reference equals null once the object it refers to
  // has been destroyed.
  bool isShown() const { return picker != nullptr; }
};

TEST_F(ChooseColorTest, TheChosenOnePassesItsLookOn) {
  EXPECT_TRUE(models->renderObjects[0]->m_MainObject->activeSelf());
  EXPECT_EQ(models->renderObjects[2]->GetCurAniName(), "born");
  models->PlayClickAnim(2);
  EXPECT_EQ(models->renderObjects[2]->GetCurAniName(), "click01");
  // The first click has set ChoosingColor, so this one changes nothing: the look passed on below
  // is Green, not Red.
  models->PlayClickAnim(0);  // too late
  clock.step(0.1, 5);
  EXPECT_EQ(looks(), "RYGB");
  // One after another, 0.2 s apart.
  const std::pair<int, const char*> steps[] = {{2, "RYGG"}, {2, "GYGG"}, {2, "GGGG"}, {4, "GGGG"}};
  // The look goes to the right of the chosen one and wraps round: from 2 to 3, then 0, then 1. The
  // last four steps show that the models stay for a while after the last change, and that nothing
  // is told yet.
  for (auto& [frames, expected] : steps) {
    clock.step(0.1, frames);
    EXPECT_EQ(looks(), expected);
    EXPECT_TRUE(isShown());
    EXPECT_THAT(take(), IsEmpty());
  }
  EXPECT_EQ(models->renderObjects[0]->GetCurAniName(), "click02");
  clock.step(0.1, 2);
  // The end comes between 1.5 s and 1.7 s after the click. It is told once, and the picker is gone
  // with it.
  EXPECT_EQ(take(), Heard{"finish"});
  EXPECT_FALSE(isShown());
}

TEST_F(ChooseColorTest, TheDelayMayBeGivenInFrames) {
  // Takes the place of click01's 0.5 s. The six frames are not six steps of this clock, for the
  // change has begun by the fourth.
  models->ChangeColorFrame = 6;
  models->OnModelClick("Part_Blue");
  clock.step(0.1, 2);
  EXPECT_FALSE(models->ChangingColorModel);
  clock.step(0.1, 2);
  EXPECT_TRUE(models->ChangingColorModel);
  EXPECT_FALSE(models->ChoosingColor);
  // Blue is the last one, so its first neighbour is found by wrapping round to Red.
  EXPECT_EQ(looks(), "BYGB");

  // Gives the models their own looks back and also ends the run: two seconds later there is no
  // further change, no finish, and the picker is still there.
  models->ResetChangeColorModelEffect();
  EXPECT_EQ(looks(), "RYGB");
  clock.step(0.1, 20);
  EXPECT_TRUE(isShown());
  EXPECT_THAT(take(), IsEmpty());
}

TEST_F(ChooseColorTest, TheLatestClickCounts) {
  models->PlayClickAnim(0);
  clock.step(0.1, 3);
  // Opens the way for another click, which would otherwise be ignored as long as a choice is under
  // way.
  models->ChoosingColor = false;
  models->PlayClickAnim(1);
  clock.step(0.1, 3);
  // This is 0.6 s after the first click, whose 0.5 s would be over, but only 0.3 s after the
  // second. The second click has to cancel the wait of the first.
  EXPECT_FALSE(models->ChangingColorModel);
  // Makes 1.1 s since the second click: 0.5 s for click01 and three changes 0.2 s apart.
  clock.step(0.1, 8);
  EXPECT_EQ(looks(), "YYYY");
}

TEST_F(ChooseColorTest, GoesWithoutAWordWhenItIsHidden) {
  // Begins with the change itself, without a click animation before it.
  models->PlayChangeColorAnim(Color::Red);
  clock.step(0.1, 2);
  models->HideEffect();
  clock.step(0.1, 20);
  EXPECT_FALSE(isShown());
  EXPECT_THAT(take(), IsEmpty());
}

TEST_F(ChooseColorTest, TellsWhatIsMissing) {
  models->PlayClickAnim(4);
  log.expect("illegal index:4");
  log.expect("renderObject is null! index:4");
  // The choice counts as begun even for an index without a model, so the flag has to be cleared by
  // hand before the next attempt.
  EXPECT_TRUE(models->ChoosingColor);
  models->ChoosingColor = false;
  // Before it has started, it has no models.
  picker->add<ChooseColorModelClick>()->PlayClickAnim(1);
  log.expect("renderObject is null! index:1");
  // A model without a body keeps its look.
  destroyNow(&bodies[1]->object());
  // Red's look goes to 1, 2 and 3 in turn. The missing body at 1 is logged and must not keep the
  // look from reaching 3. looks() can't be used here, as it would read the destroyed body.
  models->PlayChangeColorAnim(Color::Red);
  clock.step(0.1, 8);
  log.expect("SetMaterialTexture");
  EXPECT_EQ(bodies[3]->sharedMaterial()->name(), "Red");
}

TEST_F(ChooseColorTest, TheTapThatBringsThemIsNoneOfTheirs) {
  int taps = 0;
  hub->InputHandler_OnTapOnScreen = [&](const std::string&, Vec2, Object*) {
    // A new component that heard the tap it was made in would call this handler again and make yet
    // another one. The limit of five keeps such a failure from running on without end.
    if (++taps < 5) SceneObject::create("Others")->add<ChooseColorModelClick>();
  };
  tap({100, 100});
  EXPECT_EQ(taps, 1);
}

TEST_F(ChooseColorTest, TellsWhichOneIsTouched) {
  tap({250, 300});
  EXPECT_EQ(take(), (Heard{"touch Part_Yellow", "tap Part_Yellow"}));
  // Others don't hide them, but a model without its tag does.
  SceneObject* other = SceneObject::create("Table");
  // Stands at the x of the yellow model but at z = 2 instead of 5, so the same touch meets it
  // first.
  other->transform().setPosition({-0.5f, 0, 2});
  other->add<BoxCollider>();
  tap({250, 300});
  EXPECT_EQ(take(), (Heard{"touch Part_Yellow", "tap Part_Yellow"}));
  // Nothing but the name changes, and that alone turns the box from one that is passed over into
  // one that stops the touch.
  other->setName("Plain_Red");
  tap({250, 300});
  EXPECT_THAT(take(), IsEmpty());
  other->setActive(false);

  // A finger may slip a little and still tap: 8 pixels are allowed, 12 are too many. The touch
  // itself is told in both cases, as it comes before the movement.
  const std::pair<float, Heard> moves[] = {{8, {"touch Part_Yellow", "tap Part_Yellow"}},
                                           {12, {"touch Part_Yellow"}}};
  for (auto& [way, expected] : moves) {
    touch(TouchPhase::Began, {250, 300});
    touch(TouchPhase::Moved, {250 + way, 300});
    touch(TouchPhase::Ended, {250 + way, 300});
    EXPECT_EQ(take(), expected) << way;
  }
  // After a cancelled touch, the finger begins anew.
  touch(TouchPhase::Began, {250, 300});
  touch(TouchPhase::Moved, {290, 300});
  touch(TouchPhase::Cancelled, {290, 300});
  // Drops what the cancelled touch has told, so that the next check sees the new tap alone.
  take();
  tap({250, 300});
  EXPECT_EQ(take(), (Heard{"touch Part_Yellow", "tap Part_Yellow"}));

  picture("Cover");
  tap({270, 300});
  EXPECT_THAT(take(), IsEmpty());
}

// Runs each of the five meddlings at three moments: on the touch, on the tap and at the finish.
// There are no expectations, as the test passes when none of the fifteen runs crashes.
TEST_F(ChooseColorTest, ScriptsMayEndIt) {
  const std::function<void()> meddlings[] = {
      [this] { destroyNow(picker); },
      [this] { models->HideEffect(); },
      [this] { models->renderObjects.clear(); },
      [this] { destroyNow(camera); },
      [] { LuaNotifyHandler::m_notifyCallback = nullptr; },
  };
  for (auto& meddle : meddlings) {
    for (int when = 0; when < 3; ++when) {
      // The meddlings may have taken away the callback, the camera or the picker, so each run
      // begins by putting them back.
      LuaNotifyHandler::m_notifyCallback = hub;
      if (!camera) {
        camera = SceneObject::create("Camera")->add<Camera>();
        camera->isMain = true;
      }
      if (isShown()) destroyNow(picker);
      show();
      hub->InputHandler_OnTouchOnObject = [&](const std::string&) {
        if (when == 0) meddle();
      };
      hub->InputHandler_OnTapOnObject = [&](const std::string&) {
        if (when == 1) meddle();
      };
      hub->ChooseColorModelFinish = [&] {
        if (when == 2) meddle();
      };
      tap({250, 300});
      // The script may already have removed the picker or emptied its list. Where it has not, this
      // leads on to the finish, for which 1.5 s are enough.
      if (isShown() && models->renderObjects.size() == 4) models->PlayChangeColorAnim(Color::Green);
      clock.step(0.1, 15);
    }
  }
  // These handlers refer to variables of the loops, which no longer exist.
  hub->InputHandler_OnTouchOnObject = hub->InputHandler_OnTapOnObject = nullptr;
  hub->ChooseColorModelFinish = nullptr;
}

}  // namespace
}  // namespace kvrn
