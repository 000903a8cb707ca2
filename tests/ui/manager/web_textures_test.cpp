/*
 * Drives the manager's image calls against a scripted web server and checks which picture ends up
 * on a widget when answers come late, fail or overtake each other. The fixture's show() sends a
 * request and notes its outcome in reports, and waitForReport() steps the clock until one is
 * there. Fallback materials come through HeldLoads, so a test decides when they arrive. The card
 * tests build on the same fixture but catch the texture requests and answer them in an order of
 * their own.
 */
#include <gmock/gmock.h>

#include "cards/new_card_resource_manager.h"
#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "held_loads.h"
#include "net/http/web_texture_image.h"
#include "support/captured_log.h"
#include "support/scripted_server.h"
#include "support/test_clock.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

struct WebTexturesTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  HeldLoads loads;
  ScriptedServer server;
  UIManager* manager = SceneObject::create("UIManager")->add<UIManager>();
  Image* image = makeImage();
  std::vector<std::string> reports;

  static Image* makeImage() {
    auto* image = SceneObject::create("Picture")->add<Image>();
    image->setMaterial(make<Material>());
    return image;
  }
  // The size is the mark by which a test knows its picture again: a width of 5 has to come from
  // png(5).
  static std::string png(int size) {
    return std::string(ByteView(make<Texture2D>(size, size)->encodePng()).text());
  }
  void show(const std::string& path, const std::string& defaultPath = "") {
    UIManager::Motor_QGUIImageLoadUIMaterialByURL(
        image, server.address(path), defaultPath, "hall", [=, this](const Ref<Texture>& texture) {
          reports.push_back(path + (texture ? " is there" : " is not"));
        });
  }
  void waitForReport() {
    ASSERT_TRUE(clock.stepUntil([&] { return !reports.empty(); }));
  }
};

TEST_F(WebTexturesTest, ShowTheAddressThatWasAskedForLast) {
  // The true holds this answer back until release(), so the older request is still open when the
  // newer one is done.
  server.answer("GET", "/old", ScriptedServer::Answer{200, png(3), {}, true});
  server.answer("GET", "/new", png(5));
  show("/old");
  show("/new");
  waitForReport();
  server.release();
  // Gives the released answer time to come in; checked at once, the missing second report would
  // prove nothing.
  clock.step(0.1, 20);
  EXPECT_THAT(reports, ElementsAre("/new is there"));
  EXPECT_EQ(image->mainTexture()->width(), 5);

  // The one before is nobody's.
  const Ref<Texture> shown = image->mainTexture();
  server.answer("GET", "/next", png(7));
  reports.clear();
  show("/next");
  waitForReport();
  clock.step(0.1);
  EXPECT_TRUE(!shown);
  EXPECT_EQ(image->mainTexture()->width(), 7);
}

TEST_F(WebTexturesTest, ShowInImagesWithoutAMaterialOfTheirOwn) {
  server.answer("GET", "/face", png(5));
  auto* plain = SceneObject::create("Plain")->add<Image>();
  UIManager::Motor_QGUIImageLoadUIMaterialByURL(
      plain, server.address("/face"), "", "hall",
      [&](const Ref<Texture>&) { reports.emplace_back("own"); });
  waitForReport();
  EXPECT_EQ(plain->mainTexture()->width(), 5);

  auto* other = SceneObject::create("Other")->add<Image>();
  UIManager::ReplaceMainTextureByURL_New(other, server.address("/face"), "hall", false, false, "",
                                         [&](bool) { reports.emplace_back("shared"); });
  ASSERT_TRUE(clock.stepUntil([&] { return reports.size() == 2; }));
  EXPECT_EQ(other->mainTexture()->width(), 5);
  // The picture mustn't be written into the default material, or other images without their own
  // would show it too.
  EXPECT_FALSE(Graphic::defaultMaterial()->texture("_MainTex"));
}

TEST_F(WebTexturesTest, FallBackToAMaterial) {
  show("/none", "fallback");
  waitForReport();
  log.take();
  EXPECT_THAT(reports, ElementsAre("/none is not"));
  Ref<Material> fallback = make<Material>();
  loads.of("fallback").Resolve(fallback);
  EXPECT_EQ(image->material(), fallback);
}

TEST_F(WebTexturesTest, FallBackOnlyWhileNothingNewerIsWanted) {
  image->object().add<WebTextureImage>();
  auto load = [&] {
    UIManager::LoadWebTextureByURL_New(image, server.address("/none"), "fallback", "hall", false,
                                       false, "", [&](bool isShown, bool isFallback) {
                                         reports.push_back(isShown || isFallback ? "yes" : "no");
                                       });
  };
  load();
  // Asked for while the address is still being tried. When that fails, the fallback is no longer
  // wanted, so "newer" stays the one load and the answer is "no".
  UIManager::Motor_QGUIImageLoadUIMaterial(image, "newer", "hall");
  waitForReport();
  EXPECT_THAT(reports, ElementsAre("no"));
  EXPECT_EQ(loads.all.size(), 1u);

  load();
  // This time the web request is the newest, so its failure asks for the fallback as the second
  // load. The "yes" comes after that has resolved.
  ASSERT_TRUE(clock.stepUntil([&] { return loads.all.size() == 2; }));
  log.take();
  loads.of("fallback").Resolve(make<Material>());
  EXPECT_THAT(reports, ElementsAre("no", "yes"));
}

TEST_F(WebTexturesTest, SharedOnesOutliveTheirWidgets) {
  server.answer("GET", "/shared", png(3));
  auto* widget = SceneObject::create("Banner")->add<RawImage>();
  Ref<Texture> shared;
  UIManager::LoadWebTextureByURL(server.address("/shared"), "hall", false,
                                 [&](bool, const Ref<Texture>& texture) { shared = texture; });
  ASSERT_TRUE(clock.stepUntil([&] { return shared != nullptr; }));
  UIManager::Motor_QGUIRawImageSetTexture(widget, shared);
  // Letting go through the widget leaves a shared texture alive; DestroyWebTexture with its
  // address and owner ends it.
  UIManager::Motor_DestroyWebTexture(widget);
  clock.step(0.1);
  EXPECT_TRUE(shared);
  UIManager::DestroyWebTexture(server.address("/shared"), "hall");
  clock.step(0.1);
  EXPECT_FALSE(shared);
}

// Cards whose textures the test hands over.
struct CardTexturesTest : WebTexturesTest {
  using Answer = Callback<void(const std::string&, const Ref<Texture>&)>;
  std::vector<std::pair<std::string, Answer>> asked;

  CardTexturesTest() {
    SceneObject::create("Cards")->add<NewCardResourceManager>();
    hotfix<& NewCardResourceManager::GetTextureAsync> =
        [this](NewCardResourceManager*, const std::string&, const std::string& guid,
               const Answer& answer) { asked.emplace_back(guid, answer); };
  }
  void answer(size_t index, const Ref<Texture>& texture) {
    asked[index].second(asked[index].first, texture);
  }
};

TEST_F(CardTexturesTest, EachImageTakesItsNewestCard) {
  Image* other = makeImage();
  UIManager::UpdateMat4Card(image, "red", "1");
  UIManager::UpdateMat4Card(other, "blue", "2");
  UIManager::UpdateMat4Card(other, "green", "3");
  std::vector<Ref<Texture>> textures;
  for (size_t i = 0; i < 6; ++i) textures.emplace_back(make<Texture2D>());
  // Each card asks for a background and then a decoration: 0 and 1 are red, 2 and 3 blue, 4 and 5
  // green. Answered backwards, blue's two come after green's and have to be dropped.
  for (size_t i : {5, 4, 3, 2, 1, 0}) answer(i, textures[i]);
  EXPECT_EQ(image->material()->texture("_BackGroundTex"), textures[0]);
  EXPECT_EQ(image->material()->texture("_DecoTex1"), textures[1]);
  EXPECT_EQ(other->material()->texture("_BackGroundTex"), textures[4]);
}

TEST_F(CardTexturesTest, AnOldCardDoesntComeBack) {
  auto* front = SceneObject::create("Front")->add<RawImage>();
  auto* content = SceneObject::create("Content")->add<RawImage>();
  UIManager::UpdateCardTexture(front, content, "red", "1", "");
  UIManager::UpdateCardTexture(front, content, "blue", "2", "#ff0000");
  Ref<Texture> older = make<Texture2D>(), newer = make<Texture2D>();
  // 0 and 1 belong to the red card, 2 and 3 to the blue. One red texture arrives before the blue
  // pair and gets replaced; the other arrives last and has to be ignored.
  for (size_t i : {0, 2, 3, 1}) answer(i, i < 2 ? older : newer);
  EXPECT_EQ(front->texture(), newer);
  EXPECT_EQ(content->texture(), newer);
  EXPECT_EQ(content->color(), Color(1, 0, 0, 1));
}

}  // namespace
}  // namespace kvrn
