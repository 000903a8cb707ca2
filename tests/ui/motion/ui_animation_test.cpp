/*
 * Checks animations that move one property of a widget from one value to another. A static
 * function named after the property puts a UIAnimation on the widget, Play starts it, and the
 * clock carries it through its delay, its run and its loops. A finished animation removes itself,
 * so a pointer to it is good just until then. The steps are cut to land on the halves, quarters
 * and ends of runs, where the expected values can be worked out by hand.
 */
#include "ui/motion/ui_animation.h"

#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/motion/property_resetter.h"

namespace kvrn {
namespace {

using Type = UIAnimation::Type;

// widget is a Ref, so a test can see that it was destroyed. rect points into it and must not be
// used after that.
struct UIAnimationTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* root = SceneObject::create("Root");
  Ref<SceneObject> widget = SceneObject::create("Widget", &root->transform());
  RectTransform& rect = widget->transform().makeRect();

  UIAnimationTest() { root->add<Canvas>(); }
  float x() const { return rect.anchoredPosition().x; }
};

TEST_F(UIAnimationTest, MovesEachProperty) {
  auto* image = widget->add<Image>();
  auto* group = widget->add<FadeGroup>();
  struct Case {
    // value is read long after the table is built, so it fetches the property anew each time. The
    // functions hold references to locals of the test and are not to outlive it.
    UIAnimation* animation;
    std::function<float()> value;
    float middle, end;
  };
  // With two numbers before the duration the run goes from the first to the second. With one it
  // starts at the present value: the width goes from 100 to 300 and is 200 halfway.
  const Case cases[] = {
      {UIAnimation::PositionX(&rect, 100, 200, 1), [&] { return x(); }, 150, 200},
      {UIAnimation::PositionY(&rect, 50, 1), [&] { return rect.anchoredPosition().y; }, 25, 50},
      {UIAnimation::PositionZ(&rect, 4, 1), [&] { return rect.localPosition().z; }, 2, 4},
      {UIAnimation::ScaleX(&rect, 3, 1), [&] { return rect.localScale().x; }, 2, 3},
      {UIAnimation::ScaleY(&rect, 0, 1), [&] { return rect.localScale().y; }, 0.5f, 0},
      {UIAnimation::RotationZ(&rect, 90, 1), [&] { return rect.localEuler().z; }, 45, 90},
      {UIAnimation::Width(&rect, 300, 1), [&] { return rect.size().x; }, 200, 300},
      {UIAnimation::Height(&rect, 0, 400, 1), [&] { return rect.size().y; }, 200, 400},
      {UIAnimation::Alpha(group, 0, 1), [&] { return group->alpha(); }, 0.5f, 0},
      {UIAnimation::Color(image, kBlack, 1), [&] { return image->color().g; }, 0.5f, 0},
  };
  for (auto& c : cases) c.animation->Play();
  clock.step(0.5);
  for (auto& c : cases) EXPECT_NEAR(c.value(), c.middle, 1e-3) << &c - cases;
  // This makes 1.25 seconds for runs of one second. The values have to stop at their ends and not
  // overshoot.
  clock.step(0.75);
  for (auto& c : cases) EXPECT_NEAR(c.value(), c.end, 1e-3) << &c - cases;
  EXPECT_EQ(widget->get<UIAnimation>(), nullptr);  // all have gone
}

TEST_F(UIAnimationTest, HasAShortFormForEachType) {
  for (const char* type : {"PositionX", "PositionY", "PositionZ", "ScaleX", "ScaleY", "RotationZ",
                           "Width", "Height", "Color", "Alpha", "Bezier"}) {
    // The functions are counted by name through the class information: one form with a start value
    // and one without. A type that lacks either shows up here.
    EXPECT_EQ(classOf<UIAnimation>().overloads(type).size(), 2u) << type;
  }
}

TEST_F(UIAnimationTest, HangsDownOnItsWay) {
  rect.setAnchoredPosition({100, 0});
  UIAnimation* way = UIAnimation::Bezier(&rect, {200, 0, 0}, 1);
  // The middle point hangs 480 below the start and keeps its x.
  EXPECT_EQ(way->bezierCenterPos, Vec3(100, -480, 0));
  way->Play();
  clock.step(0.5);
  // Halfway, a quadratic curve weighs its points 1/4, 1/2 and 1/4: x is 25 + 50 + 50 = 125 and y
  // is half of -480.
  EXPECT_EQ(rect.anchoredPosition(), Vec2(125, -240));
}

TEST_F(UIAnimationTest, LoopsThereAndBack) {
  UIAnimation* move = UIAnimation::PositionX(&rect, 0, 100, 1);
  move->loopType = UIAnimation::LoopType::Reverse;
  move->Play();
  // This step ends exactly on 100. What a step does with time left over at a turn is therefore not
  // tested.
  clock.step(1);
  clock.step(0.25);
  EXPECT_FLOAT_EQ(x(), 75);
  clock.step(0.75);
  clock.step(0.25);
  EXPECT_FLOAT_EQ(x(), 25);
  move->loopType = UIAnimation::LoopType::Repeat;
  // The run under way still goes from 25 to 100. The next one then starts at 0 again, so a quarter
  // later x is 25; there and back would have given 75.
  clock.step(0.75);
  clock.step(0.25);
  EXPECT_FLOAT_EQ(x(), 25);
}

TEST_F(UIAnimationTest, WaitsUnlessItIsStopped) {
  UIAnimation* move = UIAnimation::PositionX(&rect, 10, 20, 1);
  move->id = "in";
  move->startDelay = 1;
  // The start value is applied by Play itself, before the delay of a second is over.
  move->startOnFirstFrame = true;
  move->Play();
  EXPECT_EQ(x(), 10);
  // The stop comes during the delay. Three more seconds would otherwise have brought x to 20.
  UIAnimation::StopAllById(widget, "in");
  clock.step(1, 3);
  EXPECT_EQ(x(), 10);
  // Twice in a row is one run.
  UIAnimation::PlayAllById(widget, "in");
  clock.step(0.5);
  UIAnimation::PlayAllById(widget, "in");
  clock.step(0.75);
  // The second call began the delay afresh, with 0.75 of 1 second gone. Had the first one gone on,
  // 1.25 seconds would have passed and the animation would be playing.
  EXPECT_FALSE(move->IsPlaying());
  clock.step(0.25);
  clock.step(0.5);
  EXPECT_EQ(x(), 15);
}

TEST_F(UIAnimationTest, TellsOfItsEndAndMayBeAskedAgain) {
  int ends = 0;
  UIAnimation* first = UIAnimation::PositionX(&rect, 5, 0);
  // Asking for a type that is already there finds that animation and adds no second one.
  EXPECT_EQ(UIAnimation::GetUIAnimation(widget, Type::PositionX), first);
  first->OnAnimationFinished->add([&](SceneObject* object) {
    EXPECT_EQ(object, widget);
    ++ends;
    UIAnimation* next = UIAnimation::PositionX(&rect, 9, 0);
    // Inside its own callback the first animation counts as finished and must not be handed out
    // again, as it is about to go.
    EXPECT_NE(next, first);
    // The widget is destroyed from within the event of an animation that sits on it. The code that
    // raises the event has to survive that.
    next->OnAnimationFinished->add([&](SceneObject*) { destroy(widget); });
    next->Play();
  });
  first->Play();
  clock.step(0.1);
  EXPECT_EQ(x(), 5);
  // The second run ends in this frame and takes the widget with it, so x() can't be read any more.
  clock.step(0.1);
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(widget);
}

TEST_F(UIAnimationTest, BeginsWhereALayoutHasPutIt) {
  SceneObject* row = SceneObject::create("Row", &root->transform());
  row->transform().makeRect().setSize({400, 100});
  row->add<RowLayout>();
  SceneObject::create("First", &row->transform())->transform().makeRect();
  widget->transform().setParent(&row->transform(), false);
  auto* animation = widget->add<UIAnimation>();
  // The start value is to be read when the animation starts. By then the row must have placed its
  // children.
  animation->playOnStart = animation->useCurrentFrom = true;
  animation->toValue = 1150;
  animation->duration = 1;
  auto* resetter = widget->add<PropertyResetter>();
  resetter->PropertyResetters = {{PropertyResetter::EnumPropertySaveTime::OnStart,
                                  PropertyResetter::EnumPropertySaveType::LocalPosition}};
  clock.step(0.5);
  // The first child is 100 wide, so the centre of the second is at 150. Halfway to 1150 that gives
  // 650; starting from 0, before the layout, would give 575.
  EXPECT_FLOAT_EQ(x(), 650);
  EXPECT_TRUE(resetter->ResetPropertyData(-1));
  // The resetter has to save after the layout, too, and before the animation moves the widget.
  EXPECT_FLOAT_EQ(x(), 150);
}

TEST_F(UIAnimationTest, SwapsTexts) {
  auto* label = widget->add<Label>();
  label->setText("old");
  UIAnimation::SwapText(label, "new", 1);
  clock.step(0.25);
  // Half of the fading out is over, yet the alpha is 0.125 and not 0.5: the fade is not linear,
  // and 0.125 is 0.5 cubed.
  EXPECT_FLOAT_EQ(label->color().a, 0.125f);
  clock.step(0.25);
  // The text changes at half time, when the old one has faded. The rest of the second brings the
  // new one in.
  EXPECT_EQ(label->text(), "new");
  clock.step(0.25);
  clock.step(0.25);
  clock.step(0.25);
  EXPECT_EQ(label->color(), kWhite);
}

TEST_F(UIAnimationTest, SaysWhatItLacks) {
  // The lines are cut short, as a part of the message is enough.
  const std::pair<Type, const char*> cases[] = {
      {Type::Color, "Cannot play Color animation on GameObject Plain: There is no Graphic comp"},
      {Type::Alpha, "Cannot play Alpha animation on GameObject Plain: There is no CanvasGroup"},
      {Type::Width, "Cannot play Width animation on GameObject Plain: There is no RectTransform"},
  };
  for (auto& [type, line] : cases) {
    // The animation is created even where its component is missing. The complaint comes with Play,
    // which must then leave it stopped.
    UIAnimation* animation = UIAnimation::GetUIAnimation(SceneObject::create("Plain"), type);
    animation->Play();
    EXPECT_FALSE(animation->IsPlaying());
    log.expect(line);
  }
}

}  // namespace
}  // namespace kvrn
