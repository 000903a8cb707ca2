/*
 * Moves scene objects along curves, bends their animated places and locks their angles, then
 * checks where they stand after chosen frames. The fixture gives each test a fresh object, and
 * time passes through its clock. Curve points are pairs measured against the way from start to
 * end: the first number goes along it, the second beside it, both as shares of its length.
 */
#include "fx/parts/curve_motion.h"

#include <gtest/gtest.h>

#include "engine/script/script_env.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

struct CurveMotionTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* object = SceneObject::create("Object");

  Vec3 place() const { return object->transform().position(); }
  SceneObject* at(Vec3 position) const {
    SceneObject* point = SceneObject::create("Point");
    point->transform().setPosition(position);
    return point;
  }
};

TEST_F(CurveMotionTest, FliesAlongPointsBesideTheWay) {
  auto* motion = object->add<CustomBezierMove>();
  struct Case {
    Vec3 from, to, middle;  // which is half a way beside
  };
  for (const Case& c : {Case{{0, 0, 0}, {4, 0, 0}, {2, 2, 0}},
                        {{0, 0, 0}, {-4, 0, 0}, {-2, 2, 0}},
                        {{1, 0, 0}, {1, 4, 0}, {-1, 2, 0}},  // straight up has a side, too
                        {{0, 0, 0}, {0, 0, 4}, {0, 0, 2}}}) {
    // Both callbacks hold this by reference, so the steps below have to finish both flights before
    // this round of the loop ends.
    int ends = 0;
    motion->Motor_Bezier(at(c.from), at(c.to), {{0.5f, 0.5f}}, 1, [&] {
      if (++ends == 1)
        motion->Motor_Bezier(at(c.from), at(c.to), {{0, 0}, {1, 0}}, 0, [&] { ++ends; });
    });
    // The flight starts at its first point, not at from: (0.5, 0.5) on a way of 4 gives 2 along
    // and 2 beside. The way along z gets no shift.
    EXPECT_LT(glm::distance(place(), c.middle), 1e-4f) << toText(place());
    clock.step(0.6, 2);
    EXPECT_EQ(place(), c.to);  // the next flight takes no time
    clock.step(0.1);
    EXPECT_EQ(ends, 2);
  }
}

TEST_F(CurveMotionTest, ScriptsGiveThePointsInPairs) {
  auto env = make<ScriptEnv>();
  env->setGlobal("motion", object->add<CustomBezierMove>());
  env->setGlobal("from", at({0, 0, 0}));
  env->setGlobal("to", at({8, 0, 0}));
  env->run("motion:Motor_Bezier(from, to, {{0.25, 0.5}}, 0, function() ended = true end)", "test");
  // 0.25 of 8 along and 0.5 of 8 beside.
  EXPECT_EQ(place(), Vec3(2, 4, 0));
  clock.step(0.1);
  EXPECT_TRUE(valueTo<bool>(env->run("return ended", "test")[0]));
  env->run("assert(not pcall(motion.Motor_Bezier, motion, from, nil, {}, 1, nil))", "test");
  log.expect("there is no object");
}

TEST_F(CurveMotionTest, ABentAnimationStaysWhereItEnds) {
  SceneObject* parent = at({0, 0, 5});
  object->transform().setParent(&parent->transform(), false);
  auto* deform = parent->add<AnimatorPositionDeform>();
  deform->_MoveObeject = &object->transform();
  deform->_StartPosition = {0, 0, 5};
  deform->_EndPosition = {2, 0, 5};
  deform->StartDeform({10, 0, 5}, {10, 4, 5});
  object->transform().setLocalPosition({1, 0, 0});
  // Local (1, 0, 0) is (1, 0, 5) in the world, half the way from _StartPosition to _EndPosition,
  // hence half the way up to y = 4. Repeated frames must not bend the bent place again.
  for (int frame = 0; frame < 3; ++frame) {
    clock.step(0.1);
    EXPECT_LT(glm::distance(place(), {10, 2, 5}), 1e-4f) << toText(place());
  }
  // An animation that moves along x alone.
  const Vec3 shown = object->transform().localPosition();
  // y and z still hold what the bending wrote while x is fresh, so the two must be told apart to
  // reach the end.
  object->transform().setLocalPosition({2, shown.y, shown.z});
  clock.step(0.1);
  EXPECT_LT(glm::distance(place(), {10, 4, 5}), 1e-4f) << toText(place());
  deform->StopDeform();
  object->transform().setLocalPosition({1, 0, 0});
  clock.step(0.1);
  EXPECT_EQ(place(), Vec3(1, 0, 5));
}

TEST_F(CurveMotionTest, LocksAngles) {
  object->add<TweenKitPathRotationLocker>()->LockXRotation = true;
  object->transform().setLocalEuler({30, 40, 0});
  clock.step(0.1);
  EXPECT_LT(glm::distance(object->transform().localEuler(), {0, 40, 0}), 1e-3f);
}

}  // namespace
}  // namespace kvrn
