/*
 * Feeds touches to a canvas and checks which objects are hit and which events they hear, in which
 * order. The fixture puts a caster on the canvas and a touch input beside the event system. A test
 * then builds objects, lets note write what they hear into heard, and moves a finger with press,
 * move and lift, which run a frame each. Take empties the record, so a later check sees just what
 * came after the one before. Hits are asked for directly through hitsAt, which involves no finger.
 */
#include "engine/canvas/pointer_events.h"

#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/clip_rect.h"
#include "engine/canvas/fade_group.h"
#include "engine/device/input.h"
#include "engine/render/collider.h"
#include "engine/widgets/control.h"
#include "engine/widgets/event_trigger.h"
#include "engine/widgets/scroll_view.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class PointerEventsTest : public CanvasTest {
 protected:
  PointerEventsTest() {
    canvas->object().add<PointerCaster>();
    events = add<PointerEvents>(nullptr, "EventSystem");
    events->object().add<TouchInput>();
  }

  // Fingers work in pixels seen from the middle of the screen, like the objects of the canvas.
  void touch(TouchPhase phase, Vec2 place, int finger = 0) {
    // Screen pixels count from the lower left corner, and the middle is (500, 250). The frame is
    // part of the call, since a fed touch is handled there; steps that should share a frame must
    // call feedTouch themselves.
    Input::feedTouch(finger, phase, place + Vec2(500, 250));
    frame();
  }
  void press(Vec2 place) { touch(TouchPhase::Began, place); }
  void move(Vec2 place) { touch(TouchPhase::Moved, place); }
  void lift(Vec2 place) { touch(TouchPhase::Ended, place); }

  std::vector<std::string> hitsAt(Vec2 place) {
    std::vector<PointerHit> hits;
    events->castAll(place + Vec2(500, 250), hits);
    std::vector<std::string> names;
    for (const PointerHit& hit : hits) {
      EXPECT_TRUE(hit.isValid());
      names.push_back(hit.object->name());
    }
    return names;
  }

  // Writes down what an object hears.
  void note(Component* component, std::initializer_list<PointerKind> kinds) {
    // Several calls for one object add to the same trigger.
    auto* trigger = component->object().getOrAdd<EventTrigger>();
    for (PointerKind kind : kinds) {
      const auto* names = typeOf<PointerKind>().names;
      const std::string line =
          component->name() + " " + std::string(names->name(static_cast<int>(kind)));
      // The line is captured by value, as the handler outlives this loop. The handler also holds
      // on to the fixture, where it writes into heard.
      trigger->add(kind)->add([this, line](PointerEvent*) { heard.push_back(line); });
    }
  }
  // Leaves an empty record behind.
  std::vector<std::string> take() { return std::exchange(heard, {}); }

  PointerEvents* events;
  std::vector<std::string> heard;
};

TEST_F(PointerEventsTest, FindsTheFrontMostFirst) {
  auto addCanvas = [&](const std::string& layer, int order) {
    auto* made = add<Canvas>(canvas);
    made->setOwnSorting(true);
    made->setSortingLayerName(layer);
    made->setSortingOrder(order);
    return made;
  };
  // Without casters of their own: the one of the outer canvas counts.
  Canvas* dialog = addCanvas("Dialog", 0);
  Canvas* main = addCanvas("MainUI", 10);
  add<Image>(main, "main");
  add<Image>(dialog, "lower");
  Image* upper = add<Image>(dialog, "upper");
  add<Image>(upper, "inside", {30, 0}, {20, 20});
  // Within a canvas the later image lies in front of the earlier one, and a child in front of its
  // parent.
  EXPECT_THAT(hitsAt({0, 0}), ElementsAre("upper", "lower", "main"));
  // The small image reaches from 20 to 40, the others from -50 to 50, so 30 meets all four and 60
  // none.
  EXPECT_THAT(hitsAt({30, 0}), ElementsAre("inside", "upper", "lower", "main"));
  EXPECT_THAT(hitsAt({60, 0}), IsEmpty());

  // Who doesn't want to be hit lets it through.
  auto* group = upper->object().add<FadeGroup>();
  // The group also lets hits through for the child inside it.
  group->setBlocksRaycasts(false);
  EXPECT_THAT(hitsAt({30, 0}), ElementsAre("lower", "main"));
  group->setEnabled(false);
  // In contrast to the group, this concerns the one image alone, and its child is hit again.
  upper->setRaycastTarget(false);
  EXPECT_THAT(hitsAt({30, 0}), ElementsAre("inside", "lower", "main"));
  // An inactive parent takes its child out as well.
  upper->object().setActive(false);
  EXPECT_THAT(hitsAt({30, 0}), ElementsAre("lower", "main"));

  // Outside of a mask.
  auto* clip = add<ClipRect>(dialog, "", {0, 0}, {50, 50});
  add<Image>(clip, "clipped");
  // The clip reaches from -25 to 25, though the image in it is larger: 20 is inside and 30 is
  // outside.
  EXPECT_THAT(hitsAt({20, 0}), ElementsAre("clipped", "lower", "main"));
  EXPECT_THAT(hitsAt({30, 0}), ElementsAre("lower", "main"));
  Image* shape = add<Image>(dialog, "shape", {0, 0}, {50, 50});
  shape->object().add<ShapeMask>();
  Image* masked = add<Image>(shape, "masked");
  EXPECT_THAT(hitsAt({30, 0}), ElementsAre("lower", "main"));
  // Once its image is off, the shape no longer cuts, so the child is hit at 30, beyond the edge of
  // the shape. The shape itself isn't hit either.
  shape->setEnabled(false);
  EXPECT_THAT(hitsAt({30, 0}), ElementsAre("masked", "lower", "main"));
  masked->setEnabled(false);

  // A caster of its own replaces that of the outer canvas even when it is switched off, so the
  // dialog is no longer hit at all.
  dialog->object().add<PointerCaster>()->setEnabled(false);
  EXPECT_THAT(hitsAt({0, 0}), ElementsAre("main"));
  main->setEnabled(false);
  EXPECT_THAT(hitsAt({0, 0}), IsEmpty());
}

TEST_F(PointerEventsTest, FindsTheSceneBehindTheCanvases) {
  auto* camera = add<Camera>(nullptr, "Camera");
  camera->object().add<SceneCaster>();
  // The farther box is made first, so the order of the hits can't come from the order in which
  // they were made.
  for (float distance : {20, 10}) {
    auto* box = add<BoxCollider>(nullptr, "at " + std::to_string(static_cast<int>(distance)));
    box->transform().setPosition({0, 0, distance});
  }
  Image* image = add<Image>(canvas, "image");
  EXPECT_THAT(hitsAt({0, 0}), ElementsAre("image", "at 10", "at 20"));

  canvas->setMode(CanvasMode::Camera);
  canvas->setCamera(camera);
  canvas->setPlaneDistance(50);
  frame();
  std::vector<PointerHit> hits;
  // The canvas now lies at 50, behind both boxes, and is still expected before them: hits on
  // canvases come ahead of those in the scene.
  events->castAll({500, 250}, hits);
  ASSERT_EQ(hits.size(), 3u);
  EXPECT_EQ(hits[0].object, &image->object());
  EXPECT_EQ(hits[0].camera(), camera);
  // The distance is counted from the near plane, not from the camera itself.
  EXPECT_NEAR(hits[0].distance, 50 - camera->nearPlane, 0.01);
  EXPECT_NEAR(hits[0].worldPosition.z, 50, 0.01);
  EXPECT_EQ(hits[1].camera(), camera);
  // The box is 1 deep around its place at 10, so the ray meets its front at 9.5.
  EXPECT_NEAR(hits[1].worldPosition.z, 9.5, 0.01);

  // Canvases in the world are hit as they are seen, wherever they are in the tree.
  for (float distance : {30, 70}) {
    auto* sign = add<Canvas>(nullptr, "sign");
    sign->setMode(CanvasMode::World);
    sign->setCamera(camera);
    sign->transform().setPosition({0, 0, distance});
    sign->object().add<PointerCaster>();
    add<Image>(sign, "sign at " + std::to_string(static_cast<int>(distance)));
  }
  frame();
  // Canvases are sorted by their distance among each other, 30 before 50 before 70, and the boxes
  // follow after them although they are nearer.
  EXPECT_THAT(hitsAt({0, 0}), ElementsAre("sign at 30", "image", "sign at 70", "at 10", "at 20"));
}

// Of a button in a scroll view.
TEST_F(PointerEventsTest, AFingerClicksOrDrags) {
  using enum PointerKind;
  auto* view = add<ScrollView>(canvas, "view", {0, 0}, {200, 200});
  auto* content = add<Image>(view, "content", {0, 0}, {200, 400});
  view->content = content->transform().rect();
  auto* image = add<Image>(content, "button");
  auto* button = image->object().add<Button>();
  int clicks = 0;
  button->click->add([&] { ++clicks; });
  // The view hears the drags and the button the clicks, so the record shows which of the two a
  // touch went to.
  note(view, {BeginDrag, Drag, EndDrag, Drop});
  note(button, {Enter, Exit, Down, Up, Click});

  press({0, 0});
  EXPECT_EQ(button->state(), ControlState::Pressed);
  EXPECT_TRUE(events->isOverUi(0));
  // Finger 1 has not touched anything.
  EXPECT_FALSE(events->isOverUi(1));
  // A way of 4 is too short for a drag and still ends in a click.
  move({0, 4});
  lift({0, 4});
  EXPECT_THAT(take(), ElementsAre("button Enter", "button Down", "button Up", "button Click",
                                  "button Exit"));
  EXPECT_EQ(clicks, 1);
  EXPECT_FALSE(events->isOverUi(0));

  press({0, 0});
  move({0, 12});
  lift({0, 12});
  // A way of 12 is a drag. The button hears Up as soon as the view takes the drag over, before the
  // finger is lifted, and so no click follows.
  EXPECT_THAT(take(), ElementsAre("button Enter", "button Down", "view BeginDrag", "button Up",
                                  "view Drag", "view Drop", "view EndDrag", "button Exit"));
  EXPECT_EQ(clicks, 1);

  // So quick that the whole way lies in one frame.
  press({0, 0});
  // 30 above the middle, and fed without a frame. The lift adds its own touch and then runs the
  // one frame that handles both. The way must still count as a drag, so clicks stays at 1.
  Input::feedTouch(0, TouchPhase::Moved, {500, 280});
  lift({0, 40});
  EXPECT_EQ(clicks, 1);
  EXPECT_THAT(take(), testing::Contains("view BeginDrag"));
}

TEST_F(PointerEventsTest, DropsOnWhatLiesUnderTheFinger) {
  using enum PointerKind;
  Image* card = add<Image>(canvas, "card", {-100, 0});
  Image* place = add<Image>(canvas, "place", {100, 0});
  Image* picture = add<Image>(place, "picture");
  note(card, {BeginDrag, Drag, EndDrag});
  note(place, {Drop, Enter, Exit});
  note(picture, {Enter, Exit});
  press({-100, 0});
  move({100, 0});
  lift({100, 0});
  // Enter and Exit go to the picture and then to its parent. The picture has no handler for the
  // drop, so that goes up to the place, before the card hears the end of its drag.
  EXPECT_THAT(take(), ElementsAre("picture Enter", "place Enter", "card BeginDrag", "card Drag",
                                  "place Drop", "card EndDrag", "picture Exit", "place Exit"));

  // A cancelled touch clicks and drops nothing.
  press({-100, 0});
  move({100, 0});
  touch(TouchPhase::Cancelled, {100, 0});
  EXPECT_THAT(take(), testing::Not(testing::Contains("place Drop")));
}

TEST_F(PointerEventsTest, HandlersMaySwitchTheTouchesOff) {
  using enum PointerKind;
  Image* image = add<Image>(canvas, "image");
  auto* touches = events->object().get<TouchInput>();
  for (PointerKind kind : {Enter, Down, Drag, Up}) {
    auto* trigger = image->object().add<EventTrigger>();
    // The input is switched off in the middle of handling its own event, once for each of these
    // kinds. Whatever the handler interrupts, no event for the finger may be left.
    trigger->add(kind)->add([&](PointerEvent*) { touches->setEnabled(false); });
    press({0, 0});
    lift({20, 0});
    EXPECT_EQ(touches->event(0), nullptr);
    // The trigger goes before the input comes back, so that it can't switch it off again in the
    // next round.
    destroyNow(trigger);
    touches->setEnabled(true);
  }
}

TEST_F(PointerEventsTest, ATriggerLeavesOtherKindsToThoseAbove) {
  using enum PointerKind;
  Image* outer = add<Image>(canvas, "outer");
  Image* inner = add<Image>(outer, "inner");
  note(outer, {Click, Drag});
  note(inner, {Click});
  auto event = make<PointerEvent>();
  // Returns the object that handled the event. The inner one has a trigger, but none for Drag, so
  // the search goes on to its parent.
  EXPECT_EQ(executeUp(&inner->object(), Drag, event), &outer->object());
  EXPECT_EQ(executeUp(&inner->object(), Click, event), &inner->object());
  // Without the way up, the inner object is asked alone and has nothing for Drag.
  EXPECT_FALSE(execute(&inner->object(), Drag, event));
  EXPECT_EQ(executeUp(&inner->object(), Scroll, event), nullptr);
  EXPECT_THAT(take(), ElementsAre("outer Drag", "inner Click"));

  auto* trigger = inner->object().get<EventTrigger>();
  // The trigger stays on the object, now without an entry for Click, and so no longer holds the
  // click back from the parent.
  trigger->remove(trigger->entries[0].event);
  EXPECT_EQ(executeUp(&inner->object(), Click, event), &outer->object());
}

TEST_F(PointerEventsTest, KnowsWhatIsSelected) {
  using enum PointerKind;
  Image* first = add<Image>(canvas, "first", {-100, 0});
  Image* second = add<Image>(canvas, "second", {100, 0});
  for (Image* image : {first, second}) note(image, {Select, Deselect});
  events->select(&first->object());
  // Selecting the same object again is silent: the record below has a single Select for it.
  events->select(&first->object());
  events->select(&second->object());
  EXPECT_THAT(take(), ElementsAre("first Select", "first Deselect", "second Select"));
  EXPECT_EQ(events->selected(), &second->object());

  // The images reach up to 50, so this touch hits nothing, and that clears the selection.
  press({0, 200});
  EXPECT_EQ(events->selected(), nullptr);
  EXPECT_THAT(take(), ElementsAre("second Deselect"));

  EXPECT_EQ(PointerEvents::current(), events);
  events->setEnabled(false);
  EXPECT_EQ(PointerEvents::current(), nullptr);
  // A frame without a current event system has to pass as well.
  frame();
}

}  // namespace
}  // namespace engine
