/*
 * Checks the heads that UIManager puts on a row: their reuse, their requests to the notify
 * handler, and the release of what they loaded. The fixture builds a template with named parts and
 * installs a handler in a static pointer, whose callbacks each test replaces to play the scripts.
 * Adding a head calls them before it returns, and the test answers later with OneLoadSucc. Objects
 * that are destroyed may linger until the clock steps, which several tests use to let an old and a
 * new head overlap. The last tests cover reels, fading and decoded pictures.
 */
#include <gmock/gmock.h>

#include "core/global_switch_manager.h"
#include "core/script/lua_notify_handler.h"
#include "engine/animation/canvas_skeleton.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/render/shader.h"
#include "engine/render/textures/texture.h"
#include "resources/resource_manager.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/controls/head_comp.h"
#include "ui/controls/head_reel.h"
#include "ui/lists/rect_clip_sync.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

struct HeadsTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  Ref<SceneObject> row = SceneObject::create("Row");
  HeadCompManager* heads = SceneObject::create("Heads")->add<HeadCompManager>();
  Ref<LuaNotifyHandler> hub = LuaNotifyHandler::m_notifyCallback = make<LuaNotifyHandler>();

  HeadsTest() {
    heads->Template = SceneObject::createTemplate("Head");
    // Returns the new object so that calls can be nested, as for HeadMedal, which sits one level
    // deeper below Xunzhang.
    auto add = [](SceneObject* parent, const char* name) {
      SceneObject* part = SceneObject::create(name, &parent->transform());
      part->add<Image>();
      return part;
    };
    heads->Template->add<Image>();
    for (const char* name : {"Barrier", "HighLight", "Head_Roll_New", "Comp_DynamicHeadRoot"}) {
      add(heads->Template, name);
    }
    SceneObject* ornaments = add(heads->Template, "OrnamentRoot");
    for (const char* name : {"HeadFrame", "HeadFrameEffect", "VIP", "Master"}) add(ornaments, name);
    add(add(ornaments, "Xunzhang"), "HeadMedal");
  }
  // The callbacks capture locals of a test by reference, so the static pointer must not carry them
  // into the next test.
  ~HeadsTest() override { LuaNotifyHandler::m_notifyCallback = nullptr; }
};

TEST_F(HeadsTest, AreUsedAgainUntilTheyAreDestroyed) {
  HeadComp* head = UIManager::Motor_AddHeadComp("hall", row, 1);
  const std::string owner = head->OwnerId.text();
  EXPECT_EQ(owner.substr(0, 5), "hall_");
  // A row has one head at a time: the second call gives back the same head under the new owner's
  // name. Only the first five characters are compared because more text follows the name in the
  // id.
  EXPECT_EQ(UIManager::Motor_AddHeadComp("shop", row, 1), head);
  EXPECT_EQ(head->OwnerId.text().substr(0, 5), "shop_");
  EXPECT_EQ(row->transform().childCount(), 1);

  UIManager::DestroyHeadComp(head);
  // A destroyed head is no longer found, even before the clock steps, so the next call makes a new
  // one instead of reviving it.
  EXPECT_FALSE(UIManager::Motor_GetHeadComp(row, ""));
  HeadComp* next = UIManager::Motor_AddHeadComp("hall", row, 1);
  EXPECT_NE(next, head);
  clock.step(0.1);
  EXPECT_EQ(UIManager::Motor_GetHeadComp(row, ""), next);
  // After the step the old object is gone and only the new head is left below the row.
  EXPECT_EQ(row->transform().childCount(), 1);
}

TEST_F(HeadsTest, ANewOneKeepsItsClipWhenTheOldOneGoes) {
  SceneObject* list = SceneObject::create("List");
  list->add<Canvas>();
  auto* clip = list->add<RectClipSync>();
  row->transform().setParent(&list->transform());
  row->add<Canvas>();
  const auto material = make<Material>(Ref<Shader>(make<Shader>(R"(/* {"name": "Clipped"} */)")));
  // Runs inside Motor_AddHeadComp: the picture gets its material and is clipped at once, as a
  // script would do it.
  hub->UpdateHeadImage = [&](Object* head) {
    cast<HeadComp>(head)->ImgHead->setMaterial(material);
    clip->SetRectClip(row);
  };
  // The second head is made and clipped while the first still awaits its end, which comes with the
  // clock step below.
  UIManager::Motor_AddHeadComp("hall", row, 1)->DestroySelf();
  const Image* image = UIManager::Motor_AddHeadComp("hall", row, 1)->ImgHead;
  const Ref<Material> clipped = image->material();
  // Clipping puts another material on the picture in place of the shared one. The end of the first
  // head must neither swap nor destroy it.
  EXPECT_NE(clipped, material);
  clock.step(0.1);
  EXPECT_EQ(image->material(), clipped);
  EXPECT_TRUE(clipped);
}

TEST_F(HeadsTest, FitTheirObjectAndAskForEachPart) {
  row->transform().makeRect().setSize({94, 90});
  std::string asked;
  using Hub = LuaNotifyHandler;
  // Each callback adds its letter, so the string shows both which parts were asked for and in what
  // order.
  for (auto [field, part] : {std::pair(&Hub::UpdateHeadMedal, 'm'),
                             {&Hub::UpdateHeadImage, 'h'},
                             {&Hub::UpdateVip, 'v'},
                             {&Hub::UpdateHeadFrame, 'f'},
                             {&Hub::UpdateHeadFrameEffect, 'e'},
                             {&Hub::UpdateTitleInfo, 't'}}) {
    (*hub).*field = [&asked, part = part](Object*) {
      asked += part;
      // The letter is added before the throw. The f, e and t that follow in "mhvfet" show that one
      // failing callback is logged and does not stop the rest.
      if (part == 'v') throw std::runtime_error("no badge");
    };
  }
  HeadComp* head = UIManager::Motor_AddHeadComp("hall", row, 0);
  log.expect("no badge");
  EXPECT_EQ(asked, "mhvfet");
  EXPECT_EQ(head->VisiableInMask.kind(), ValueKind::Int32) << "0 is true for the scripts";
  // The picture takes the size of the row, while the frame is fitted by its scale.
  EXPECT_EQ(head->ImgHead->transform().rect()->size(), Vec2(94, 90));
  EXPECT_EQ(head->ImgHeadFrame->transform().localScale(), Vec3(0.5f));
  EXPECT_EQ(head->Barrier->transform().rect()->size(), Vec2(100));
  EXPECT_FALSE(head->DynamicHeadRoot->activeSelf());

  // With the medal switched off and no callback for the badge, m and v drop out of the order and
  // "hfet" remains.
  GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_MEDAL_SWITCHER = false;
  hub->UpdateVip = nullptr;
  asked = "";
  int loaded = 0;
  head->LoadWithCallback(0, 0, "", 5, 1, 0, 0, 8, [&] { ++loaded; });
  EXPECT_EQ(asked, "hfet");
  // Parts 5 and 1 have to report before the callback runs, in whatever order. The others, whose
  // numbers are 0 or whose badge is hidden, are not waited for.
  head->OneLoadSucc(5);
  EXPECT_EQ(loaded, 0);
  head->OneLoadSucc(1);
  EXPECT_EQ(loaded, 1);
}

TEST_F(HeadsTest, AskWithWhatTheyWereGiven) {
  HeadComp* head = UIManager::Motor_AddHeadComp("hall", row, 1);
  std::string given;
  hub->UpdateHeadImage = [&](Object*) {
    given =
        formatText("{0} {1} {2} {3} {4} {5} {6} {7}",
                   {head->MedalId, head->HeadImage, head->ImageUrl, head->VipLevel,
                    head->VipHideFlag, head->HeadFrameId, head->HeadFrameEffectId, head->TitleId});
  };
  // The values differ from each other, so two arguments stored in each other's fields would show
  // in the text.
  head->LoadWithCallback(1, 2, "three", 4, 0, 5, 6, 7, {});
  EXPECT_EQ(given, "1 2 three 4 0 5 6 7");
}

TEST_F(HeadsTest, ScriptsMayEndTheHeadThatAsksThem) {
  // Each of these pulls something away while the head is still asking for its parts. The test has
  // no expectations of its own: it passes if nothing crashes or throws.
  const std::function<void(HeadComp*)> meddlings[] = {
      [](HeadComp* head) { destroyNow(&head->object()); },
      [](HeadComp* head) { head->DestroySelf(); },
      [](HeadComp* head) { destroyNow(head->ImgHead->object().transform().parent()); },
      [](HeadComp* head) { destroyNow(&head->ImgHead->object()); },
      [](HeadComp* head) { head->SetOwnerId("other"); },
      [](HeadComp* head) { head->InitComponent(); },
  };
  for (auto& meddle : meddlings) {
    Ref<SceneObject> place = SceneObject::create("Row");
    int asked = 0;
    hub->UpdateHeadImage = [&](Object* head) {
      // Only the first request meddles. Later ones, such as those of LoadWithCallback, must find
      // the head as the meddling left it.
      if (++asked == 1) meddle(cast<HeadComp>(head));
    };
    // The Ref turns false once the head is destroyed, so it is tested before each use, also
    // between two parts.
    Ref<HeadComp> head = UIManager::Motor_AddHeadComp("hall", place, 1);
    // The callback destroys the row from within OneLoadSucc, so the head can vanish in the middle
    // of the loop below.
    if (head) head->LoadWithCallback(1, 1, "", 1, 0, 1, 1, 1, [&] { destroyNow(place); });
    for (int part = 0; part < 6 && head; ++part) head->OneLoadSucc(part);
    clock.step(0.1);
    if (place) destroyNow(place);
  }
}

TEST_F(HeadsTest, GiveBackWhatTheirOwnersHaveLoaded) {
  std::vector<std::string> released;
  hotfix<& ResourceManager::DestroyOrCancelAllAsset> = [&](ResourceManager*, const Value& owner) {
    released.push_back(owner.text());
  };
  heads->MaterialPlayerHead = make<Material>();
  Ref<HeadComp> head = UIManager::Motor_AddHeadComp("hall", row, 1);
  const std::string first = head->OwnerId.text();
  // The name is "hall" again, yet the id changes. The old id is released once and in full, and the
  // picture goes back to the manager's material.
  head->SetOwnerId("hall");
  EXPECT_EQ(released, std::vector{first});
  EXPECT_NE(head->OwnerId.text(), first);
  EXPECT_EQ(head->ImgHead->material(), heads->MaterialPlayerHead);

  // In a hidden tab nothing hears of its end.
  SceneObject* tab = SceneObject::create("Tab");
  // The tab is inactive before the head is added, so its release has to come without the usual
  // notice and is looked for after a clock step.
  tab->setActive(false);
  Ref<HeadComp> hidden = SceneObject::create("Row", &tab->transform())->add<HeadComp>();
  hidden->SetOwnerId("tab");
  const std::string second = hidden->OwnerId.text();
  released.clear();
  // Otherwise this reference would still hold the head when the tab goes.
  hidden = nullptr;
  destroyNow(tab);
  clock.step(0.1);
  EXPECT_EQ(released, std::vector{second});

  // An exception during the release is logged and must not escape from the clock step.
  hotfix<& ResourceManager::DestroyOrCancelAllAsset> = [](ResourceManager*, const Value&) {
    throw std::runtime_error("a bad fix");
  };
  destroy(row);
  clock.step(0.1);
  log.expect("a bad fix");
}

TEST_F(HeadsTest, ReelsKeepAMaterialForEachPicture) {
  auto* reel = row->add<ZoloHeadScrollCtrl>();
  auto* image = row->add<Image>();
  // The empty entry must be skipped.
  reel->ClearImageList = {image, nullptr};
  reel->SlowFininalImage = image;
  reel->TemplMaterial = make<Material>();
  auto source = make<Material>();
  source->setNumber("_Blur", 3);
  // The picture's material takes over the values of the source, such as _Blur 3, and gets a mask
  // factor of 0. Stopping sets the factor to 1 on the same material and accepts a missing texture.
  reel->SetClearImageMaterial(source, true);
  Material* own = image->material();
  EXPECT_EQ(own->number("_Blur"), 3);
  EXPECT_EQ(own->number("_AlphaTexMaskFactor"), 0);
  reel->SetStopTexture(nullptr, false);
  EXPECT_EQ(image->material(), own);
  EXPECT_EQ(own->number("_AlphaTexMaskFactor"), 1);
  EXPECT_FALSE(reel->IsScrolling());
}

TEST_F(HeadsTest, AnimatedOnesFadeWithTheirPanels) {
  GlobalSwitchManager::TURN_ON_SKELAN_UPGRADE = false;
  SceneObject* panel = SceneObject::create("Panel");
  for (SceneObject* object : {panel, row.get()}) object->add<FadeGroup>()->setAlpha(0.5f);
  auto* skeleton = row->add<CanvasSkeleton>();
  row->add<AutoChangeDynamicHeadAlpha>();
  clock.step(0.1);
  // The row's alpha counts twice, 0.5 * 0.5 = 0.25, and a panel above it once more: 0.25 * 0.5 =
  // 0.125.
  EXPECT_EQ(skeleton->color().a, 0.25f);
  row->transform().setParent(&panel->transform());
  clock.step(0.1);
  EXPECT_EQ(skeleton->color().a, 0.125f);
  panel->get<FadeGroup>()->setAlpha(1);
  row->get<FadeGroup>()->setAlpha(1);
  clock.step(0.1);
  // The colour is worked out afresh each time; multiplying the last one would leave it at 0.125.
  EXPECT_EQ(skeleton->color(), kWhite);
}

TEST_F(HeadsTest, PicturesComeFromSoManyBytesOnly) {
  Ref<Texture2D> code = make<Texture2D>();
  const Bytes file = make<Texture2D>(4, 2)->encodePng();
  const auto size = static_cast<int32_t>(file.size());
  // Half of the file cannot be decoded, and the texture keeps its width of 1.
  UIManager::UpdateTexture2DData(code, file, size / 2);  // damaged
  EXPECT_EQ(code->width(), 1);
  // A size beyond the end is cut to the bytes that are there, so the 4 by 2 picture loads. A
  // negative size counts as no data.
  UIManager::UpdateTexture2DData(code, file, size * 100);
  EXPECT_EQ(code->width(), 4);
  UIManager::UpdateTexture2DData(code, file, -1);
  log.expect("UpdateTexture2DData: no texture or no data");
}

}  // namespace
}  // namespace kvrn
