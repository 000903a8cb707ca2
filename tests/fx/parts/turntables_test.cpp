/*
 * Turns a wheel along a curve until it stops on a chosen sector, with two kinds of turntable. The
 * target angle comes from whole rounds less the sector and its offset, and the curve says how much
 * of the way is done. Values of the curve above 1 swing past the target by a few degrees and come
 * back.
 */
#include "fx/parts/turntables.h"

#include <gmock/gmock.h>

#include "engine/script/script_env.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

struct TurntableTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* wheel = SceneObject::create("Wheel");
  // To the end in a second, then half of it too far, and back.
  const Curve curve{{{0, 0, 1, 1}, {1, 1, 1, 0}, {2, 1.5f}, {3, 1}}};

  float angle() const { return wheel->transform().localEuler().z; }
};

TEST_F(TurntableTest, StopsOnItsSectorAndTellsWhoMayTurnItAgain) {
  auto* table = wheel->add<TurntableRotatingAni>();
  table->Target = &wheel->transform();
  table->StartPlay = true;
  clock.step(0.1);
  EXPECT_FALSE(table->IsRotating());  // there is no curve

  table->AniCurveList = {{"Slow", {}}, {"Even", curve}};
  // Curves are listed now, but ActiveName has not been set, and the wheel stays at rest.
  table->Play(false);
  EXPECT_FALSE(table->IsRotating());
  table->ActiveName = "Even";
  table->StopIdx = 3;
  table->StopOffsetAngle = 5;
  table->SetInitAngle(90);
  int ends = 0;
  table->OnRotatingEnd = [&](SceneObject* object) {
    EXPECT_EQ(object, wheel);
    if (++ends == 1) table->Play(false);
  };
  // 1080 - (5 + 2 * 22.5) = 1030 degrees.
  table->Play(false);
  clock.step(0.5);
  // The middle of 90 and -1030 is -470, which reads as 250 after adding 720.
  EXPECT_NEAR(angle(), 250, 0.01f);  // half the way from 90 to -1030
  clock.step(1.5);
  // The curve is at 1.5 here. The 0.5 above 1 is not a share of the 1120 degrees travelled, which
  // would be 560, but adds only 5.
  EXPECT_NEAR(angle(), 45, 0.01f);  // 5 degrees beyond -1030
  clock.step(1.5);
  EXPECT_NEAR(angle(), 50, 0.01f);
  // The first turn is over, but its callback has already begun the second.
  EXPECT_TRUE(table->IsRotating());
  clock.step(5);
  EXPECT_EQ(ends, 2);
  EXPECT_FALSE(table->IsRotating());
}

TEST_F(TurntableTest, CurvesOfTheSecondKindHaveTheirOwnRounds) {
  auto* table = wheel->add<TurntableRotatingAni_V2>();
  table->Target = &wheel->transform();
  auto env = make<ScriptEnv>();
  env->setGlobal("table_", table);
  env->run(R"(
    local item = TurntableRotatingAni_V2.AnimationCurveItem()
    item.Name, item.BasicRotationLaps, item.FreezeBouncingScale = "A", 2, 20
    table_.AniCurveList = {item}
    table_.OnRotatingEnd = function(wheel) ended = wheel.name end
    table_.StopIdx = 2
    table_.UseRandomCurve, table_.StartPlay = true, true)",
           "test");
  // The script leaves the curve out, so it has to be in place before the first step lets StartPlay
  // act.
  table->AniCurveList.at(0).AniCurve = curve;
  clock.step(2);
  EXPECT_TRUE(table->IsRotating());
  EXPECT_EQ(table->ActiveName, "A");
  // That is -707.5, or 12.5 after adding 720. The last 10 are the curve's 0.5 above 1 times the
  // scale of 20.
  EXPECT_NEAR(angle(), 12.5f, 0.01f);  // -(720 - 22.5) - 10
  // Stopping this way puts the wheel back to 0 and does not count as an end, so the script hears
  // nothing.
  table->Stop(true);
  EXPECT_EQ(angle(), 0);
  clock.step(5);
  EXPECT_TRUE(env->run("return ended", "test")[0].isNone());
  table->Play(true);
  clock.step(5);
  EXPECT_EQ(env->run("return ended", "test")[0].text(), "Wheel");
}

}  // namespace
}  // namespace kvrn
