/*
 * Checks how themed views put names together from theme, postfix and skin suffix, and what they do
 * with them: set a text key or ask for an asset. Loads are held back rather than carried out, so
 * the test can read their paths and settle one itself. The suffix comes from a script function, so
 * the first names need the script environment, while the last ones are made after it is gone and
 * carry no suffix.
 */
#include <gmock/gmock.h>

#include "core/script/lua_host_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/controls/theme_view_auto_builder.h"
#include "ui/manager/held_loads.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/localize.h"

namespace kvrn {
namespace {

TEST(ThemeViewTest, NamesFollowThemeAndSkin) {
  TestClock clock;
  CapturedLog log;
  HeldLoads loads;
  SceneObject::create("UIManager")->add<UIManager>();
  SceneObject* root = SceneObject::create("Root");
  root->add<Canvas>();
  auto add = [&](ThemeViewType type, const char* postfix) {
    auto* view = SceneObject::create("View", &root->transform())->add<ThemeViewAutoBuilder>();
    view->ViewType = type;
    view->Postfix = postfix;
    view->ResParentPath = "Common";
    view->OpenSkinConditionalSuffix = true;
    return view;
  };
  auto* text = add(ThemeViewType::TextLocalize, "title");
  text->object().add<Label>();
  auto* localized = text->object().add<LocalizeText>();
  auto* picture = add(ThemeViewType::FullPathImageSprite, "bg.png");
  picture->object().add<Image>();
  auto* effect = add(ThemeViewType::ImageMaterial, "glow");
  auto* glow = effect->object().add<Image>();
  // Without a postfix there is nothing to load, so three image views ask for only two paths.
  add(ThemeViewType::ImageMaterial, "")->object().add<Image>();
  effect->object().setActive(false);  // these follow as well

  LuaHostManager::CreateLuaEnv();
  LuaHostManager::m_LuaEnv->run(
      "function GetSkinConditionalSuffix(nothing) return nothing == nil and '_vip' end", "test");
  ThemeViewAutoBuilder::UpdateAllView(root, "winter", "hall", "");
  EXPECT_EQ(localized->LocalizeKey, "winter_title_vip");
  std::vector<std::string> paths;
  for (auto& load : loads.all) paths.push_back(load.path);
  EXPECT_THAT(paths, testing::ElementsAre("Assets/Res/UI/Common/winter_bg_vip.png",
                                          "Assets/Res/UI/Common/Material/winter_glow_vip.mat"));
  // The image is off while its material is on the way, and comes back even when the load fails.
  EXPECT_FALSE(glow->enabled());
  loads.of(paths[1]).Reject(Failure(std::runtime_error("no glow")));
  log.expect("no glow");
  EXPECT_TRUE(glow->enabled());

  // Asking what to load changes nothing.
  for (int i = 0; i < 2; ++i) {
    // The suffix goes before the extension. Were the answer written back into Postfix, the second
    // round would give bg_vip_vip.
    EXPECT_EQ(picture->GetPreloadPathFullPathSprite("summer"),
              "Assets/Res/UI/Common/summer_bg_vip.png");
  }
  LuaHostManager::DisposeLuaEnv();
  // A name given in full is taken as it is. The theme is remembered even so: the next call passes
  // only a postfix and gets winter_name.
  text->UpdateView("winter", "hall", "autumn_title");
  EXPECT_EQ(localized->LocalizeKey, "autumn_title");
  text->ChangePostFix("name", "hall");
  EXPECT_EQ(localized->LocalizeKey, "winter_name");
}

}  // namespace
}  // namespace kvrn
