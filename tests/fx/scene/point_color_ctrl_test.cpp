/*
 * Checks a map whose points have a colour and an unlock progress, both held as arrays and sent to
 * a material. Scripts change single entries and choose whether to send them at once. An unlock
 * animation leads one point through its list of parts and then calls back with the point's number.
 */
#include "fx/scene/point_color_ctrl.h"

#include <gmock/gmock.h>

#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/script/script_env.h"
#include "support/captured_log.h"
#include "support/scripts.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

struct PointColors : testing::Test {
  CapturedLog log;
  TestClock clock;
  Ref<ScriptEnv> env = make<ScriptEnv>();
  Ref<Material> material = make<Material>();
  PointColorCtrl* points;

  PointColors() {
    SceneObject* map = SceneObject::create("Map");
    map->add<Image>()->setMaterial(material);
    points = map->add<PointColorCtrl>();
    env->setGlobal("map", points);
    run("done = ''; function finish(point) done = done .. point end");
  }
  Value run(const char* script) { return runScript(script, env); }
  float progress(int point) const { return material->numbers("_UnlockProgressArray").at(point); }
};

TEST_F(PointColors, ReachTheMaterialWhenAsked) {
  EXPECT_THAT(material->vectors("_ColorArray"),
              testing::AllOf(testing::SizeIs(32), testing::Each(Vec4(1))));
  // With false the change waits, so the material still shows white. Index 32 is one past the last
  // and is ignored.
  run("map:SetColorIndex(3, Color(1, 0, 0, 1), false); map:SetColorIndex(32, Color(), false)");
  EXPECT_EQ(material->vectors("_ColorArray")[3], Vec4(1));
  // The index is ignored, but true still sends the whole array, including the red that was
  // waiting.
  run("map:SetColorIndex(-1, Color(), true)");
  EXPECT_EQ(material->vectors("_ColorArray")[3], Vec4(1, 0, 0, 1));
  run("map:SetUnlockProgressAtIndex(31, 0.5, true)");
  EXPECT_EQ(progress(31), 0.5f);
}

TEST_F(PointColors, UnlockPartAfterPart) {
  run(R"(
    local Part, Way = PointColorCtrl.PointColorItemRect, PointColorCtrl.PointColorItemRectList
    map.ItemRectList = {Way(2, {Part(0, 0.2), Part(0.5, 0.7)}), Way(4, {})}
    map:StartPlayUnlockAni(3, 1, finish)
    map:StartPlayUnlockAni(99, 1, finish))");
  // Neither 3 nor 99 has an entry in the list, so nothing begins.
  EXPECT_FALSE(points->IsUnlocking);
  run(R"(map:StartPlayUnlockAni(2, 1, function(point)
    finish(point)
    map:StartPlayUnlockAni(4, 1, finish)  -- without parts
    map:StartPlayUnlockAni(2, 1, finish)
  end))");
  std::vector<float> seen;
  for (int i = 0; i < 4; ++i) {
    clock.step(0.125);
    seen.push_back(progress(2));
  }
  // Progress grows by 1 a second. 0.25 would be past the first part's end at 0.2, so it jumps to
  // 0.5; 0.75 would be past 0.7, which ends the run, and the callback starts again at 0.
  EXPECT_THAT(seen, testing::ElementsAre(0.125f, 0.5f, 0.625f, 0));
  // Point 4 has no parts and ends at once, while the second run of 2 is still going.
  EXPECT_EQ(run("return done").text(), "24");
  EXPECT_TRUE(points->IsUnlocking);
  clock.step(0.125, 4);
  // A finished point rests at 1.1, beyond all its parts.
  EXPECT_EQ(progress(2), 1.1f);
  EXPECT_EQ(run("return done").text(), "242");
  EXPECT_FALSE(points->IsUnlocking);
}

}  // namespace
}  // namespace kvrn
