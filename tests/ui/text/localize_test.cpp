/*
 * Switches the language in the local data and checks how fonts, letter shapes and pictures answer.
 * The fixture hooks PatchMgr::GetLocalData, so a write to m_Language is the whole switch; calls
 * such as ApplyFontSetting then bring a component up to date. Hooks on the resource and UI
 * managers record the paths and names that are asked for instead of loading them, and the tests
 * compare these lists. Font routes are registered with Initialize and take effect after
 * InitializeFinish.
 */
#include "ui/text/localize.h"

#include <gmock/gmock.h>

#include "core/local_data.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/image.h"
#include "launch/patch/patch_mgr.h"
#include "resources/resource_manager.h"
#include "support/captured_log.h"
#include "support/fonts.h"
#include "support/test_clock.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/font_route_manager.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

struct LocalizeTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  Ref<LocalData> data = make<LocalData>();
  SceneObject* object = SceneObject::create("Widget");

  LocalizeTest() {
    hotfix<& PatchMgr::GetLocalData> = [this](PatchMgr*) { return data; };
    data->m_Language = "EN";
  }
};

TEST_F(LocalizeTest, FontsAreReplacedInTheirLanguageAndComeBack) {
  std::vector<std::string> loads, released;
  std::vector<Ref<Promise>> promises;
  hotfix<& ResourceManager::GetAssetOfKind> = [&](ResourceManager*, const ClassInfo*,
                                                  const std::string& path, const Value&) {
    loads.push_back(path);
    promises.push_back(make<PromiseOf<Font>>());
    // Left open, so that the test decides when the font arrives.
    return promises.back();
  };
  hotfix<& ResourceManager::DestroyOrCancelAsset> = [&](ResourceManager*, const std::string& path,
                                                        const Value&) { released.push_back(path); };
  auto* label = object->add<Label>();
  const Ref<Font> main = makeFixedFont("Main"), thai = makeFixedFont("Thai");
  label->setFont(main);

  auto& fonts = *FontRouteManager::Instance();
  fonts.Initialize("Fonts/Main.ttf", "TH", "Fonts/Thai.ttf");
  // Main already has its replacement in TH, and a second one is refused. The call after this fails
  // because a path without an ending yields no font name.
  EXPECT_ANY_THROW(fonts.Initialize("Fonts/Main.ttf", "TH", "Fonts/Other.ttf"));
  EXPECT_ANY_THROW(fonts.Initialize("Fonts/Main", "TH", "Fonts/Other.ttf"));
  log.expect("GetFontName invalid fontPath: Fonts/Main");
  auto* localized = object->add<LocalizeFont>();
  data->m_Language = "TH";
  localized->ApplyFontSetting();  // the scripts have more to say
  EXPECT_TRUE(loads.empty());
  fonts.InitializeFinish();
  localized->ApplyFontSetting();
  // The font was asked for by the call before, so this one must not load it again although the
  // promise is still open.
  localized->ApplyFontSetting();
  EXPECT_THAT(loads, ElementsAre("Fonts/Thai.ttf"));
  promises[0].as<PromiseOf<Font>>()->Resolve(thai.get());
  EXPECT_EQ(label->font(), thai);

  auto* copied = copy(object)->get<LocalizeFont>();
  EXPECT_THAT(loads, ElementsAre("Fonts/Thai.ttf", "Fonts/Thai.ttf"));  // each holds it
  // One that gets another font before it is shown keeps that.
  object->setActive(false);
  SceneObject* other = copy(object);
  other->get<Label>()->setFont(makeFixedFont("Title"));
  loads.clear();
  other->setActive(true);
  object->setActive(true);
  // Title has no route, and object still holds its Thai font, so neither asks for one when it is
  // shown.
  EXPECT_TRUE(loads.empty());

  data->m_Language = "EN";
  for (auto* each : {localized, copied}) {
    loads.clear();
    released.clear();
    each->ApplyFontSetting();
    // Nothing is registered for EN, so the way back leads to the main font, and each component
    // releases the one Thai font it held.
    EXPECT_THAT(loads, ElementsAre("Fonts/Main.ttf"));
    EXPECT_THAT(released, ElementsAre("Fonts/Thai.ttf"));
  }
}

TEST_F(LocalizeTest, ChineseLettersFollowTheLanguage) {
  const Ref<Font> font = makeFixedFont();
  std::string changes;
  Font::textureRebuilt.add([&](Font* changed) {
    if (changed == font) changes += data->m_Language + " ";
  });
  for (const char* language : {"EN", "CN", "ZH_T", "JP", "KO", "AR", "CN"}) {
    data->m_Language = language;
    useLetterShapesOfLanguage();
  }
  // The font is rebuilt where the shapes differ from those before. EN and CN share theirs, and AR
  // returns to them after KO, so the last CN changes nothing.
  EXPECT_EQ(changes, "ZH_T JP KO AR ");
}

TEST_F(LocalizeTest, ScriptsAskTheInstanceForTheNamesOfFonts) {
  Ref<LuaEnv> env = LuaHostManager::CreateLuaEnv();
  // Scripts read Instance as a field, without the call that C++ needs.
  env->run("name = FontRouteManager.Instance:GetFontName('Fonts/Main.ttf')", "test");
  EXPECT_EQ(env->global("name").text(), "Main");
  LuaHostManager::DisposeLuaEnv();
}

TEST_F(LocalizeTest, ForcedFontsFollowTheirOwnReplacement) {
  std::vector<std::string> held;
  hotfix<& ResourceManager::GetAssetOfKind> = [&](ResourceManager*, const ClassInfo*,
                                                  const std::string& path, const Value&) {
    held.push_back(path);
    return Ref<Promise>(make<PromiseOf<Font>>());
  };
  // Paths go in when they are asked for and out when they are released, so held shows what is in
  // use at the moment.
  hotfix<& ResourceManager::DestroyOrCancelAsset> = [&](ResourceManager*, const std::string& path,
                                                        const Value&) { std::erase(held, path); };
  auto* label = object->add<Label>();
  label->setFont(makeFixedFont("Old"));
  auto& fonts = *FontRouteManager::Instance();
  fonts.Initialize("Fonts/A.ttf", "KO", "Fonts/A_KO.ttf");
  fonts.Initialize("Fonts/B.ttf", "JP", "Fonts/B_JP.ttf");
  fonts.InitializeFinish();
  auto* localized = object->add<LocalizeFont>();
  data->m_Language = "KO";
  for (int i = 0; i < 2; ++i) {
    localized->ForceChangeFont("A");
    EXPECT_THAT(held, ElementsAre("Fonts/A_KO.ttf"));
  }
  localized->ForceChangeFont("B");
  // B has a replacement in JP but not in KO, so its main font is taken, and the one for A is let
  // go.
  EXPECT_THAT(held, ElementsAre("Fonts/B.ttf"));
  data->m_Language = "JP";
  localized->ApplyFontSetting();
  EXPECT_THAT(held, ElementsAre("Fonts/B_JP.ttf"));
  destroy(object);
  clock.step(0.1);
  EXPECT_TRUE(held.empty());

  // One that is never shown holds none.
  SceneObject* hidden = SceneObject::create("Hidden");
  hidden->setActive(false);
  hidden->add<Label>();
  localized = hidden->add<LocalizeFont>();
  localized->ForceChangeFont("A");
  localized->ApplyFontSetting();
  EXPECT_TRUE(held.empty());
  hidden->setActive(true);
  // The forced name has waited until now. The language is still JP, for which A has no route, so A
  // itself is loaded.
  EXPECT_THAT(held, ElementsAre("Fonts/A.ttf"));
}

TEST_F(LocalizeTest, PicturesAreAskedForOnceInEachLanguage) {
  Ref<LuaEnv> env = LuaHostManager::CreateLuaEnv();
  // The name of a picture is put together from table, language and key, as in LanguageImage, EN
  // and logo. While owner is nil, the second function returns nil, and the window has no owner.
  env->run(
      "function g_GetLocalizeDesignData(t, language, key) return t .. language .. key end "
      "function g_GetWndOwnerIdFunc(window) return owner and owner .. window end",
      "test");
  std::vector<std::string> sprites;
  hotfix<& UIManager::Motor_QGUIImageLoadSpriteNew> =
      [&](Object*, const std::string& name, const Value& owner, const Callback<void(bool)>&) {
        sprites.push_back(name + " for " + owner.text());
      };
  object->add<Image>();
  auto* localized = object->add<LocalizeImage>();
  localized->LocalizeKey = "logo";
  localized->WndName = "hall";
  localized->ApplayLanguageSetting();
  log.expect("LocalizeImage: nobody owns the pictures of hall");
  env->run("owner = 'owner of '", "test");
  // The call that failed for want of an owner must not count as done for EN, so this one asks. The
  // next finds nothing changed and doesn't.
  localized->ApplayLanguageSetting();
  localized->ApplayLanguageSetting();
  data->m_Language = "TH";
  localized->ApplayLanguageSetting();
  EXPECT_THAT(sprites, ElementsAre("LanguageImageENlogo for owner of hall",
                                   "LanguageImageTHlogo for owner of hall"));
  LuaHostManager::DisposeLuaEnv();
}

}  // namespace
}  // namespace kvrn
