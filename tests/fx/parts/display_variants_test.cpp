/*
 * Holds sprite loads back and settles them by hand, to check when the shared manager counts every
 * variant as finished. Copies of the template start one load each, and a success, a failure or the
 * loss of the object ends the wait for it.
 */
#include "fx/parts/display_variants.h"

#include <gmock/gmock.h>

#include "core/app_global_define.h"
#include "engine/render/textures/sprite.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/manager/held_loads.h"

namespace kvrn {
namespace {

TEST(DisplayVariants, LoadWhatTheirRegionShows) {
  CapturedLog log;
  TestClock clock;
  HeldLoads loads;
  AppGlobalDefine::regionName = "north";
  auto source = SceneObject::createTemplate("Sign");
  source->add<Image>();
  source->add<ImageSpriteVariant>()->_variantDataList = {
      {"North", "other"}, {"north", "sign.png"}, {"north", "second"}};
  auto* sign = copy(source.get());
  auto* late = copy(source.get());
  auto* plain = SceneObject::create("Plain", nullptr, {&classOf<RenderMaterialVariant>()});
  EXPECT_TRUE(plain->get<RenderMaterialVariant>()->IsFinish());

  auto* manager = DisplayVariantManager::Instance();
  EXPECT_FALSE(manager->IsAllFinish());
  auto sprite = make<Sprite>();
  // Two entries match "north", yet each copy asks once; the template and the plain object ask for
  // nothing.
  ASSERT_EQ(loads.all.size(), 2u);
  loads.all[0].promise->Resolve(sprite);
  EXPECT_EQ(sign->get<Image>()->sprite(), sprite.get());
  EXPECT_FALSE(manager->IsAllFinish());
  // Nobody waits for one that fails, or is gone.
  auto* third = copy(source.get());
  loads.all[2].promise->Reject(Failure(std::runtime_error("no file")));
  log.expect("no file");
  EXPECT_FALSE(manager->IsAllFinish());
  destroy(late);
  clock.step(0);
  // The destroyed copy was the last one waited for, although its load is still open.
  EXPECT_TRUE(manager->IsAllFinish());
  EXPECT_THAT(loads.released, testing::SizeIs(1));
  // This answer comes for the destroyed copy and must reach no other image.
  loads.all[1].promise->Resolve(sprite);
  EXPECT_FALSE(third->get<Image>()->sprite());
  AppGlobalDefine::regionName = "";
}

}  // namespace
}  // namespace kvrn
