// Parts that bring objects back to where they were, or take them along.
#include <gmock/gmock.h>

#include "engine/canvas/fade_group.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/motion/designed_state.h"
#include "ui/motion/property_resetter.h"
#include "ui/motion/random_rotate.h"
#include "ui/motion/ui_attach_model.h"

namespace kvrn {
namespace {

// Members are built from top to bottom, so the clock and the log exist before the object is
// created. place is a reference into object and has to stay declared after it.
struct FollowersTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* object = SceneObject::create("Widget");
  Transform& place = object->transform();
};

// An entry names a value and the moment it is saved. The test reaches the four moments one after
// another and changes the values in between, so that a value saved at the wrong time would show.
TEST_F(FollowersTest, ValuesAreSavedAtTheirTime) {
  using R = PropertyResetter;
  using Time = R::EnumPropertySaveTime;
  using Type = R::EnumPropertySaveType;
  auto* resetter = object->add<R>();
  resetter->PropertyResetters = {{Time::OnEnable, Type::Position},
                                 {Time::OnDisable, Type::LocalScale},
                                 {Time::OnStart, Type::LocalEularAngle},
                                 {Time::OnCustom, Type::CanvasGroupAlpha}};
  // With -1 the resetter goes through its whole list and answers true if every entry could be
  // restored. Here nothing has been started or disabled yet, and no alpha was saved.
  EXPECT_FALSE(resetter->ResetPropertyData(-1));
  // This first frame lets the OnStart entry save a rotation of zero. The turn to 90 degrees must
  // come after it.
  clock.step(0.1);
  place.setLocalEuler({0, 0, 90});
  EXPECT_TRUE(resetter->ResetPropertyData(static_cast<int>(Type::LocalEularAngle)));
  EXPECT_EQ(place.localEuler(), Vec3(0));
  place.setPosition({1, 2, 3});
  place.setLocalScale(Vec3(2));
  // Disabling saves the scale of 2 and enabling saves the position (1, 2, 3), so both have to be
  // set before this pair of calls.
  object->setActive(false);
  object->setActive(true);
  place.setPosition(Vec3(0));
  place.setLocalScale(Vec3(1));
  EXPECT_FALSE(resetter->ResetPropertyData(-1));  // there is no group, but the others come back
  EXPECT_EQ(place.position(), Vec3(1, 2, 3));
  EXPECT_EQ(place.localScale(), Vec3(2));
  // Saving reports failure as well when the object has no group to read the alpha from.
  EXPECT_FALSE(resetter->SaveDefaultPropertyData({Time::OnCustom, Type::CanvasGroupAlpha}));
  object->add<FadeGroup>()->setAlpha(0.5f);
  // OnCustom entries wait for a call like this one. It takes 0.5, which the reset below brings
  // back in place of 1; with that the list is complete and the answer turns true.
  resetter->SaveAllCustomDefaultData();
  object->get<FadeGroup>()->setAlpha(1);
  EXPECT_TRUE(resetter->ResetPropertyData(-1));
  EXPECT_EQ(object->get<FadeGroup>()->alpha(), 0.5f);
}

TEST_F(FollowersTest, ObjectsFollowOthersAndTheirDesign) {
  SceneObject* with = SceneObject::create("With");
  SceneObject* without = SceneObject::create("Without");
  auto* follower = object->add<PropertyFollower>();
  using Type = PropertyFollower::EnumPropertyFollowerType;
  // The first target is to be active when the object is, the second when it is not. The empty
  // third entry has no target and has to be passed over.
  follower->PropertyFollowerItems = {
      {Type::Active, &with->transform()}, {Type::Anti_Active, &without->transform()}, {}};
  object->setActive(false);
  EXPECT_FALSE(with->activeSelf());
  EXPECT_TRUE(without->activeSelf());
  object->setActive(true);
  EXPECT_TRUE(with->activeSelf());
  EXPECT_FALSE(without->activeSelf());

  auto* design = object->add<DefaultPropertyReset>();
  // The follower has just switched this object off, while its design says active. The entry
  // without an object must do no harm.
  design->PropertyItems = {{without, true}, {nullptr, true}};
  design->ResetToDefault();
  EXPECT_FALSE(without->activeSelf());
  // PropertyTypes chooses what is reset. Before it is set, the same call leaves the object
  // inactive.
  design->PropertyTypes = DefaultPropertyReset::PropertyType::ActiveSelf;
  design->ResetToDefault();
  EXPECT_TRUE(without->activeSelf());
}

TEST_F(FollowersTest, PlacesComeBackWithTheirFlags) {
  place.setLocalPosition({5, 0, 0});
  // The place to come back to is (5, 0, 0), where the object stands when the component is added.
  // No frame passes before it is moved away.
  auto* reset = object->add<ResetOnDisable>();
  // With this flag off, the scale of 3 outlives the disabling, while the position still returns.
  reset->_resetScale = false;
  place.setLocalPosition({9, 9, 9});
  place.setLocalScale(Vec3(3));
  object->setActive(false);
  EXPECT_EQ(place.localPosition(), Vec3(5, 0, 0));
  EXPECT_EQ(place.localScale(), Vec3(3));
}

TEST_F(FollowersTest, WidgetsComeBackToTheirEdge) {
  RectTransform& window = place.makeRect();
  window.setSize({100, 100});
  SceneObject* corner = SceneObject::create("Corner", &window);
  RectTransform& rect = corner->transform().makeRect();
  // Both anchors sit in the upper right corner. In the window of 100 by 100 the widget is
  // therefore at 50 - 10 = 40 on both axes.
  rect.setAnchorMin(Vec2(1));
  rect.setAnchorMax(Vec2(1));
  rect.setAnchoredPosition({-10, -10});
  corner->add<ResetOnDisable>();
  auto* resetter = corner->add<PropertyResetter>();
  using R = PropertyResetter;
  resetter->PropertyResetters = {
      {R::EnumPropertySaveTime::OnCustom, R::EnumPropertySaveType::LocalPosition}};
  resetter->SaveAllCustomDefaultData();
  window.setSize({300, 200});  // when its own window has taken it in
  corner->setActive(false);
  // What returns is the distance to the edge, not the old local position of (40, 40): 300 / 2 - 10
  // = 140 and 200 / 2 - 10 = 90.
  EXPECT_EQ(rect.localPosition(), Vec3(140, 90, 0));
  // Moved away once more, so that the second component has to do the same by itself, though its
  // entry is called LocalPosition.
  rect.setLocalPosition(Vec3(0));
  resetter->ResetPropertyData(-1);
  EXPECT_EQ(rect.localPosition(), Vec3(140, 90, 0));
}

TEST_F(FollowersTest, LabelsStayBesideTheirModel) {
  SceneObject* model = SceneObject::create("Model");
  // Nothing here hands this child to the component, which has to find it below its own object.
  SceneObject* numbers = SceneObject::create("NumLst", &place);
  auto* attach = object->add<UIAttachModel>();
  attach->m_TargetObject = model;
  attach->m_NumOffset2 = {2, 1, 0};
  place.setLocalScale(Vec3(3));
  model->transform().setPosition({10, 0, 0});
  model->transform().setEuler({0, 90, 0});
  clock.step(0.1);
  EXPECT_EQ(place.position(), Vec3(10, 0, 0));
  // The offset grows with the label's scale but does not turn with the model: 10 + 2 * 3 = 16 and
  // 1 * 3 = 3. The distance leaves room for rounding.
  EXPECT_LT(glm::distance(numbers->transform().position(), Vec3(16, 3, 0)), 1e-4);
  // The label outlives its model. Two more frames must pass without a target.
  destroy(model);
  clock.step(0.1, 2);
}

TEST_F(FollowersTest, WhirlsAndComesToRest) {
  auto* spinner = object->add<RandomRotate>();
  clock.step(0.1);
  clock.step(0.5, 5);  // more than one turn of a second
  // The speed is random, so the angle is checked within 20 degrees to either side.
  EXPECT_NEAR(place.euler().y, 75, 20);
  spinner->Rotate();
  // Rotate shrinks the object at once, before a frame has passed. The five steps after it are
  // enough to bring it back to full size.
  EXPECT_EQ(place.localScale(), Vec3(0.7f));
  clock.step(0.5, 5);
  EXPECT_EQ(place.localScale(), Vec3(1));
  spinner->StopRotate();
  // Taken after the stop, so whatever StopRotate itself does to the angle is not judged, just that
  // nothing turns afterwards.
  const Quat rest = place.rotation();
  clock.step(0.5, 2);
  EXPECT_EQ(place.rotation(), rest);
}

}  // namespace
}  // namespace kvrn
