/*
 * Runs the tween methods of UIManager from Lua and compares the moved values at chosen moments.
 * TestClock is the only source of time, so the expected numbers follow from start, end, duration
 * and the seconds stepped. The scripts know the objects as `root` and `box` and count callbacks in
 * `heard`. Besides plain tweens the tests cover sequences, camera shakes, paths, curves and arcs,
 * and what happens when a target is missing.
 */
#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/frame/sequence.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/script/script_env.h"
#include "fx/scene/main_camera.h"
#include "support/captured_log.h"
#include "support/scripts.h"
#include "support/test_clock.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

// A script that moves `box`, which has a rectangle below another one.
struct TweensTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  Ref<ScriptEnv> env = make<ScriptEnv>();
  SceneObject* root = SceneObject::create("Root");
  SceneObject* box = SceneObject::create("Box", &root->transform());

  TweensTest() {
    // Both objects get rectangles, so that the tweens of anchored positions have something to
    // move.
    root->transform().makeRect();
    box->transform().makeRect();
    env->setGlobal("root", root);
    env->setGlobal("box", box);
    run("UIManager = Kvrn.UI.UIManager; heard = 0; function hear() heard = heard + 1 end");
  }
  Value run(const std::string& code) { return runScript(code, env); }
};

TEST_F(TweensTest, GoFromTheirStartWithinTheirSettings) {
  // Pairs a call with the value it is meant to change, so that one loop can check all of them.
  struct Case {
    const char* call;
    std::function<Vec3(SceneObject&)> value;
  };
  const Case cases[] = {
      {"Motor_TweenKitMove(box, a, b, 1, nil, 1, 1, true, true)",
       [](auto& o) { return o.transform().localPosition(); }},
      {"Motor_TweenKitMoveWorldPosition(box.transform, a, b, 1, nil, 1, 1, true, true)",
       [](auto& o) { return o.transform().position(); }},
      {"Motor_RectTweenKitMove(box, a, b, 1, nil, 1, 1, true, true)",
       [](auto& o) { return o.transform().rect()->anchoredPosition3D(); }},
      {"Motor_TweenKitScale(box, a, b, 1, nil, 1, 1, true, true)",
       [](auto& o) { return o.transform().localScale(); }},
      {"Motor_TweenKitScale(box, a, b, 1, hear, 0, nil, 1, 1, true, true)",
       [](auto& o) { return o.transform().localScale(); }},
      {"Motor_TweenKitLocalRotWithDelay(box, a, b, 1, 0, 0, 1, 1, true, true)",
       [](auto& o) { return o.transform().localEuler(); }},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.call);
    run(std::string("a, b = Vector3(4, 4, 4), Vector3(8, 8, 8); UIManager.") + c.call);
    // No time has passed yet: the start value must be applied by the call itself. The second scale
    // tween shows this best, as the one before it left the scale at 8.
    EXPECT_NEAR(c.value(*box).x, 4, 1e-3);
    clock.step(0.5);
    EXPECT_NEAR(c.value(*box).x, 6, 0.05);
    // 1.1 seconds in all, past the end, where the value must stay at 8.
    clock.step(0.6);
    EXPECT_NEAR(c.value(*box).x, 8, 1e-3);
  }
  // Only one of the calls passes `hear`, and it is called once.
  EXPECT_EQ(run("return heard").integer(), 1);
}

TEST_F(TweensTest, WaitForDelaysAndForBeingPlayed) {
  run("UIManager.Motor_TweenKitMoveWithDelay(box, Vector3(1, 0, 0), Vector3(3, 0, 0), 1, 2, nil, "
      "1, 1, true, true)");
  clock.step(1.9);
  // The delay of 2 seconds is not over, but the box already stands at the start value.
  EXPECT_EQ(box->transform().localPosition().x, 1);
  clock.step(0.6);
  // 2.5 seconds less the delay is half of the duration: midway from 1 to 3.
  EXPECT_NEAR(box->transform().localPosition().x, 2, 1e-3);
  clock.step(1);
  // The last argument, false, leaves the tween unplayed, so two seconds change nothing and the box
  // stays at 3.
  run("waiting = UIManager.Motor_TweenKitMove(box, 7, 0, 0, 1, hear, 0, nil, 1, 1, true, false)");
  clock.step(2);
  EXPECT_EQ(box->transform().localPosition().x, 3);
  // Killing with true completes the tween first: the box jumps to 7 and the callback runs, though
  // the tween was never played.
  run("UIManager.Motor_KillTweener(waiting, true)");
  EXPECT_EQ(box->transform().localPosition().x, 7);
  EXPECT_EQ(run("return heard").integer(), 1);
}

TEST_F(TweensTest, ACurveWinsOverTheEase) {
  // A curve that is 0 throughout keeps the box at its start; with an ease it would have moved by
  // half time.
  const Curve flat = Curve::straight(0, 0, 1, 0);
  env->setGlobal("flat", toValue(typeOf<Curve>(), &flat));
  run("UIManager.Motor_TweenKitMove(box, Vector3(1, 0, 0), Vector3(3, 0, 0), 1, flat, 1, 1, true, "
      "true)");
  clock.step(0.5);
  EXPECT_EQ(box->transform().localPosition().x, 1);
}

TEST_F(TweensTest, ReportMissingTargets) {
  struct Case {
    const char *call, *line;
  };
  const Case cases[] = {
      {"Motor_TweenKitScaleWithDelay(nil, a, a, 1, 0, nil, 1, 1, true, true)",
       "Motor_TweenKitMove: Can't find GameObject"},
      {"Motor_RectTweenKitMove(plain, a, a, 1, nil, 1, 1, true, true)",
       "Motor_RectTweenKitMove: Can't find RectTransform"},
      {"Motor_TweenKitRotateAdd(nil, a, 1, 1, 1, true, true)",
       "Motor_TweenKitRotateAdd: Can't find GameObject"},
      {"Motor_TweenKitAlpha(box, 0, 1, 1, 0)", "Motor_TweenKitColor: Can't find Graphic"},
      {"Motor_TweenKitFade(nil, 0, 1, 1, nil, 1, 1, 0, true, true)",
       "Motor_TweenKitColor: obj == null"},
      {"Motor_TweenKitFadeWithDelay(box, 0, 1, 1, 0, 1, 1, true, true)",
       "Motor_TweenKitFadeWithDelay: Can't find CanvasGroup"},
      {"Motor_TweenKitText(box, 'a', 1)", "Motor_TweenKitColor: Can't find Text"},
  };
  // "Plain" has no rectangle. The box has one, but no graphic, text or fade group.
  env->setGlobal("plain", SceneObject::create("Plain"));
  run("a = Vector3(1, 1, 1)");
  for (const Case& c : cases) {
    // A missing target gives no tween, so scripts get nil back along with the line in the log.
    EXPECT_TRUE(run(std::string("return UIManager.") + c.call).isNone());
    log.expect(c.line);
  }
  // These two throw as well as log: one has no object, the other is given a transform where a
  // scene object is expected.
  EXPECT_ANY_THROW(
      run("UIManager.Motor_TweenKitRotation(nil, a, 1, nil, 0, nil, 1, 1, true, true)"));
  log.expect("there is no object");
  EXPECT_ANY_THROW(
      run("UIManager.Motor_TweenKitFade(box.transform, 0, 1, 1, nil, 1, 1, 0, true, true)"));
  log.expect("a scene object was expected");
}

TEST_F(TweensTest, FadeWhatTheObjectShows) {
  root->add<Canvas>();
  auto* image = box->add<Image>();
  image->setColor({1, 0.5f, 0, 1});
  auto* group = root->add<FadeGroup>();
  run("UIManager.Motor_TweenKitFade(box, 0, 1, 1, nil, 1, 1, 0, true, true)");
  run("UIManager.Motor_TweenKitFadeWithDelay(root, 0, 1, 1, 0, 1, 1, true, true)");
  // Only the alpha is set to the start value; the other channels keep the image's colour.
  EXPECT_EQ(image->color(), Color(1, 0.5f, 0, 0));
  clock.step(0.25);
  EXPECT_NEAR(image->color().a, 0.25, 1e-3);
  EXPECT_NEAR(group->alpha(), 0.25, 1e-3);
  clock.step(1);
  run("UIManager.Motor_TweenKitFade(box, 0, 1, 1, nil, 1, 2, 1, true, true)");  // and back
  // One second up and a quarter of the way back: 1 - 0.25 = 0.75.
  clock.step(1.25);
  EXPECT_NEAR(image->color().a, 0.75, 1e-3);
  clock.step(1);
  run("UIManager.Motor_TweenKitColor(box, Color(0, 0, 0, 1), Color(1, 1, 1, 1), 1, hear, 0, nil, "
      "1, 1, true, true)");
  clock.step(0.5);
  EXPECT_NEAR(image->color().r, 0.5, 1e-3);
}

TEST_F(TweensTest, TypeTextsAgainAndAgain) {
  root->add<Canvas>();
  auto* label = box->add<Label>();
  env->setGlobal("label", label);
  // Ease 1 is set so that letters appear evenly: after half the time two of four are there. The
  // bold tags are not counted as letters, and the closing one is kept around the partial text.
  run("typing = UIManager.Motor_TweenKitText(label, '<b>abcd</b>', 1); typing:setEase(1)");
  // The second round shows that the typing starts over by itself.
  for (int round = 0; round < 2; ++round) {
    clock.step(0.5);
    EXPECT_EQ(label->text(), "<b>ab</b>");
    clock.step(0.5);
  }
}

TEST_F(TweensTest, TellNumbersOnTheirWay) {
  // A round is counted when the number falls below the one before. Three rounds have two such
  // falls between them.
  run("top, rounds = 0, 0; UIManager.Motor_TweenKitLieaner01(0, 1, 3, "
      "function(t) if t < top then rounds = rounds + 1 end; top = t end, hear)");
  // 13 steps of 0.25 are 3.25 seconds, just past three rounds. The end callback runs once, not
  // after each round.
  clock.step(0.25, 13);
  EXPECT_EQ(run("return rounds").integer(), 2);
  EXPECT_EQ(run("return top").number(), 1);
  EXPECT_EQ(run("return heard").integer(), 1);
  // There is no function to tell the numbers to; the tween must still run past its end without an
  // error.
  run("UIManager.Motor_TweenKitFloat2(nil, 0, 1, 1, nil, 1, 1, true, true)");
  clock.step(2);
}

TEST_F(TweensTest, SequencesPlayTheirPartsInTurn) {
  // The second move is appended, so it begins at 1 second from where the first one ended. The
  // callback at 1.2 falls into the second move, and the one given at creation belongs to the end.
  run(R"(
    local function move(x) return UIManager.Motor_TweenKitLocalMove(box.transform, Vector3(x, 0, 0), 1) end
    sequence = UIManager.Motor_CreateSequence(hear)
    UIManager.Motor_Append2Sequence(sequence, move(2))
    UIManager.Motor_Append2Sequence(sequence, move(0))
    UIManager.Motor_InsertCallBack2Sequence(sequence, 1.2, hear))");
  clock.step(1);
  EXPECT_EQ(box->transform().localPosition().x, 2);
  clock.step(0.5);
  // Half of the second move, from 2 back to 0.
  EXPECT_EQ(box->transform().localPosition().x, 1);
  EXPECT_EQ(run("return heard").integer(), 1);
  // Killing with true completes the sequence: the box reaches 0 and the end callback brings the
  // count to 2. Nil is ignored.
  run("UIManager.Motor_KillSequence(sequence, true); UIManager.Motor_KillSequence(nil, true)");
  EXPECT_EQ(box->transform().localPosition().x, 0);
  EXPECT_EQ(run("return heard").integer(), 2);
}

TEST_F(TweensTest, ShakesLeaveTheCameraWhereItWas) {
  SceneObject* camera = SceneObject::create("Camera");
  camera->add<Camera>();
  camera->add<CMainCamera>();
  camera->transform().setPosition({1, 2, 3});
  // One that never ends, one that begins a further one at its end, and the last.
  run("function shake(then_) local s = UIManager.Motor_TweenKitShakeCarmera(1, 2, 2, 2, 10, 0); "
      "if then_ then s:onComplete(then_) end; return s end");
  // Loops of -1 never end on their own, so this shake must be stopped by a later one.
  run("shake():setLoops(-1)");
  clock.step(0.15);
  EXPECT_NE(camera->transform().position(), Vec3(1, 2, 3));
  run("shake(shake)");
  clock.step(0.15);
  run("shake()");
  clock.step(0.15);
  clock.step(2);
  // Each new shake starts while the camera is displaced. If one took the displaced position for
  // its rest, the camera would not come back to exactly (1, 2, 3).
  EXPECT_EQ(camera->transform().position(), Vec3(1, 2, 3));
}

TEST_F(TweensTest, PathsReadAsManyPointsAsTold) {
  // The 2 after the table is the number of points to use, so (9, 9, 9) is never visited. Both
  // stretches have length 1, which puts the box on the first point at half time.
  run("UIManager.Motor_DoPathWorldMoveWithDelay(box, Vector3(1, 0, 0), {Vector3(2, 0, 0), "
      "Vector3(3, 0, 0), Vector3(9, 9, 9)}, 2, 1, 0, nil, 1, 1, true, true, 0)");
  EXPECT_EQ(box->transform().position(), Vec3(1, 0, 0));
  clock.step(0.5);
  EXPECT_EQ(box->transform().position(), Vec3(2, 0, 0));
  clock.step(1);
  EXPECT_EQ(box->transform().position(), Vec3(3, 0, 0));
}

TEST_F(TweensTest, FollowTheCurveOfTheirObject) {
  // The path is a child of the moved object, and the method finds it there.
  auto* path = SceneObject::create("Path", &box->transform())->add<UICurvePath>();
  path->sampleNum = 4;
  path->duration = 2;
  path->ease = 1;
  path->scaleCurve = Curve::straight(0, 1, 1, 3);
  SceneObject* target = SceneObject::create("Target");
  env->setGlobal("target", target);
  target->transform().setPosition({8, 4, 5});
  box->transform().setPosition({0, 0, 0});
  // The duration is passed as -1, so the path's own 2 seconds apply and one second is half way.
  const std::string move =
      "return UIManager.Motor_TweenKitMoveWithCurve(box, target, -1, hear, true, 0, nil, 0, 1, "
      "true, true, true)";
  // Without a path curve there is no tween, only a line in the log.
  EXPECT_TRUE(run(move).isNone());
  log.expect("UICurvePath.curve == null: Path");

  path->pathCurve = Curve::straight();
  // Called directly, the calculation throws when the target or the path is missing.
  EXPECT_THROW(UIManager::CalCurvePath(box, nullptr, path), MissingObject);
  EXPECT_THROW(UIManager::CalCurvePath(box, box, nullptr), MissingObject);
  run(move);
  clock.step(1);
  EXPECT_NEAR(box->transform().position().x, 4, 1e-3);
  EXPECT_NEAR(box->transform().position().y, 2, 1e-3);
  // The scale curve runs from 1 to 3, so it is 2 in the middle.
  EXPECT_NEAR(box->transform().localScale().x, 2, 1e-3);
  clock.step(1);
  // The target's z of 5 is not taken over, and the scale ends at 1 again, not at the 3 with which
  // its curve ends.
  EXPECT_EQ(box->transform().position(), Vec3(8, 4, 0));
  EXPECT_EQ(box->transform().localScale(), Vec3(1));
  EXPECT_EQ(run("return heard").integer(), 1);
}

TEST_F(TweensTest, ArcsBulgeAwayFromTheMiddle) {
  SceneObject* target = SceneObject::create("Target", &root->transform());
  env->setGlobal("target", target);
  target->transform().makeRect().setLocalPosition({0, 100, 0});
  box->transform().setLocalPosition({100, 0, 0});
  run("UIManager.Motor_AddBezierTweenerByGo(root, box, target, 1, 1, nil)");
  clock.step(0.5);
  // A quadratic Bezier curve at half time is a quarter of both ends plus half of the control
  // point. The ends give 25; the control point lies 100 outwards from the middle of the line, at
  // 50 + 70.71 = 120.71 on both axes. That makes 25 + 60.36 = 85.36, where a straight line would
  // pass 50.
  const float middle = 25 + (50 + 100 * std::sqrt(0.5f)) / 2;
  EXPECT_NEAR(box->transform().localPosition().x, middle, 1e-2);
  EXPECT_NEAR(box->transform().localPosition().y, middle, 1e-2);
  clock.step(1);
  EXPECT_EQ(box->transform().localPosition(), Vec3(0, 100, 0));
}

}  // namespace
}  // namespace kvrn
