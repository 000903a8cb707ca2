#include <gtest/gtest.h>

#include "engine/render/texture.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/controls/head_comp.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

struct HeadsTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  Ref<SceneObject> row = SceneObject::create("Row");
};

TEST_F(HeadsTest, AreUsedAgainUntilTheyAreDestroyed) {
  HeadCompManager* heads = SceneObject::create("Heads")->add<HeadCompManager>();
  heads->Template = SceneObject::createTemplate("Head");
  HeadComp* head = UIManager::Motor_AddHeadComp("hall", row, 1);
  const std::string owner = head->OwnerId.text();
  EXPECT_EQ(owner.substr(0, 5), "hall_");
  EXPECT_EQ(UIManager::Motor_AddHeadComp("shop", row, 1), head);
  EXPECT_EQ(head->OwnerId.text().substr(0, 5), "shop_");
  EXPECT_EQ(row->transform().childCount(), 1);

  UIManager::DestroyHeadComp(head);
  EXPECT_FALSE(UIManager::Motor_GetHeadComp(row, ""));
  HeadComp* next = UIManager::Motor_AddHeadComp("hall", row, 1);
  EXPECT_NE(next, head);
  clock.step(0.1);
  EXPECT_EQ(UIManager::Motor_GetHeadComp(row, ""), next);
  EXPECT_EQ(row->transform().childCount(), 1);
}

TEST_F(HeadsTest, PicturesComeFromSoManyBytesOnly) {
  Ref<Texture2D> code = make<Texture2D>();
  const Bytes file = make<Texture2D>(4, 2)->encodePng();
  const auto size = static_cast<int32_t>(file.size());
  UIManager::UpdateTexture2DData(code, file, size / 2);  // damaged
  EXPECT_EQ(code->width(), 1);
  UIManager::UpdateTexture2DData(code, file, size * 100);
  EXPECT_EQ(code->width(), 4);
  UIManager::UpdateTexture2DData(code, file, -1);
  log.expect("UpdateTexture2DData: no texture or no data");
}

}  // namespace
}  // namespace kvrn
