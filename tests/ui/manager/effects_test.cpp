/*
 * Calls the manager's static helpers on small object trees and checks the result at once, without
 * letting a frame pass.
 */
#include <gtest/gtest.h>

#include "engine/canvas/child_layout.h"
#include "fx/parts/effect_parts.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

struct EffectsTest : testing::Test {
  TestClock clock;
  CapturedLog log;
};

TEST_F(EffectsTest, HearWhereTheyGoWhileTheyAreHidden) {
  SceneObject* effect = SceneObject::create("Effect");
  UIManager::Motor_SetFxMovePosition(effect, Vec3(1), Vec3(2));
  log.expect("Motor_SetFxMovePosition fXMoveComponent is null");
  // The component sits on a child that is switched off, so the search has to go below the effect
  // and include inactive objects.
  auto* part = SceneObject::create("Part", &effect->transform())->add<FXMoveComponent>();
  part->object().setActive(false);
  UIManager::Motor_SetFxMovePosition(effect, Vec3(1), Vec3(2));
  EXPECT_EQ(part->endPos, Vec3(2));

  auto* launch = part->object().add<FXComponentLaunch>();
  UIManager::Motor_FxPlay(effect);
  // Playing switches the hidden part on. The launch component is found where it is, and none is
  // added to the effect itself.
  EXPECT_TRUE(launch->isActive());
  EXPECT_FALSE(effect->get<FXComponentLaunch>());
}

TEST_F(EffectsTest, LayoutsSettleAtOnce) {
  SceneObject* column = SceneObject::create("Column");
  auto add = [](SceneObject* parent, float height) {
    SceneObject* child = SceneObject::create("Child", &parent->transform());
    child->transform().makeRect().setSizeDelta({10, height});
    return child;
  };
  column->add<ColumnLayout>();
  add(column, 30);
  SceneObject* second = add(column, 40);
  UIManager::Motor_RefreshLayoutGroupsImmediateAndRecursive(column);
  const float before = second->transform().localPosition().y;
  column->transform().child(0)->rect()->setSizeDelta({10, 50});
  UIManager::Motor_RefreshLayoutGroupsImmediateAndRecursive(column);
  // The first child grows from 30 to 50, so the second moves down by 20; y points up, hence the
  // minus.
  EXPECT_EQ(second->transform().localPosition().y, before - 20);
}

}  // namespace
}  // namespace kvrn
