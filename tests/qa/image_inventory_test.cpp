#include <gtest/gtest.h>

#include "core/time/coroutine_starter.h"
#include "engine/base/date_time.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/device/device.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/textures/sprite.h"
#include "qa/image_info_gather_manager.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "support/test_data.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

class ImageInventoryTest : public testing::Test {
 protected:
  ImageInventoryTest() {
    folders.persistentData = temporaryFolder();
    Device::screenWidth = 1024, Device::screenHeight = 512;
    SceneObject::create("Runner")->add<CoroutineStarter>();
    auto* camera = SceneObject::create("Camera")->add<Camera>();
    camera->orthographic = true;
    camera->orthographicSize = 256;  // a unit is a pixel
    SceneObject::create("UIManager")->add<UIManager>()->MainCamera = camera;
    root->add<Canvas>()->setMode(CanvasMode::World);
    root->transform().setPosition(Vec3(0));
  }

  SceneObject* window(const std::string& name, const std::string& layer = "MainUI", int order = 0) {
    SceneObject* window = SceneObject::create(name, &root->transform());
    auto* canvas = window->add<Canvas>();
    canvas->setOwnSorting(true);
    canvas->setSortingLayerName(layer);
    canvas->setSortingOrder(order);
    window->transform().makeRect();
    return window;
  }

  template <class T>
  T* image(SceneObject* parent, const std::string& name, Vec2 place = Vec2(0),
           Vec2 size = Vec2(100)) {
    SceneObject* object = SceneObject::create(name, &parent->transform());
    RectTransform& rect = object->transform().makeRect();
    rect.setAnchoredPosition(place);
    rect.setSize(size);
    return object->add<T>();
  }

  std::string collect() {
    std::string json;
    ImageInfoGatherManager::Instance()->CollectImageInfo(
        [&](const std::string& path, const std::string& found) {
          EXPECT_TRUE(fileExists(path));
          picture = path;
          json = found;
        });
    EXPECT_EQ(json, "") << "before the picture is there";
    clock.step(0.1, 4);
    return json;
  }
  // The windows alone, in their order.
  std::string names() {
    std::string all;
    for (auto& window : ImageInfoGatherManager::Instance()->GetVisiblePanelWithoutGameHall()) {
      all += (all.empty() ? "" : " ") + window->name();
    }
    return all;
  }

  TestClock clock;
  CapturedLog log;
  SceneObject* root = SceneObject::create("CommonUIRoot");
  std::string picture;
};

TEST_F(ImageInventoryTest, ListsWhatIsSeenAndWhere) {
  SceneObject* shop = window("Shop.temp(Clone)");
  auto sprite = make<Sprite>(make<Texture2D>(64, 64), Rect{0, 0, 32, 16});
  sprite->setName("Coin");
  auto texture = make<Texture2D>(256, 128);
  texture->setName("Banner");
  auto material = make<Material>();
  material->setMainTexture(texture);

  auto* panel = image<Image>(shop, "Panel", {50, 0}, {200, 100});  // shows nothing of its own
  panel->transform().setLocalScale({2, 1, 1});
  image<Image>(&panel->object(), "Icon", {10, 0}, {20, 10})->setSprite(sprite);
  image<RawImage>(shop, "Picture")->setTexture(texture);
  image<Image>(shop, "Shaded")->setMaterial(material);
  image<Image>(shop, "Hidden")->setSprite(sprite);
  shop->transform().find("Hidden")->object().setActive(false);
  shop->add<RawImage>()->setTexture(texture);
  image<Image>(window("Bare", "BG"), "White");

  EXPECT_EQ(collect(),
            R"({"list":[{"prefabName":"Shop","list":[)"
            R"({"path":"Coin","hierarchyPath":"Panel/Icon","imageType":0,"size":{"x":32,"y":16},)"
            R"("screenRect":{"x":562,"y":251,"z":602,"w":261}},)"
            R"({"path":"Banner","hierarchyPath":"Shaded","imageType":0,"size":{"x":0,"y":0},)"
            R"("screenRect":{"x":462,"y":206,"z":562,"w":306}},)"
            R"({"path":"Banner","hierarchyPath":"","imageType":1,"size":{"x":256,"y":128},)"
            R"("screenRect":{"x":462,"y":206,"z":562,"w":306}},)"
            R"({"path":"Banner","hierarchyPath":"Picture","imageType":1,"size":{"x":256,"y":128},)"
            R"("screenRect":{"x":462,"y":206,"z":562,"w":306}}]},)"
            R"({"prefabName":"Bare","list":[]}]})");
  EXPECT_EQ(picture, folders.persistentData + "/20240301120000.png");
}

// Two inventories within one second share the name of the file.
TEST_F(ImageInventoryTest, WaitsForItsOwnPicture) {
  window("Shop");
  DateTime now = DateTime::utcNow();
  replaceFile(folders.persistentData + "/" + now.text("yyyyMMddHHmmss") + ".png",
              ByteView("old", 3));
  clock.setWallClock(now);
  EXPECT_NE(collect(), "");
  EXPECT_EQ(readBytes(picture)[0], 0x89) << "a PNG";
}

TEST_F(ImageInventoryTest, SortsWindowsFromTheTopmostDown) {
  window("GameHallWnd(Clone)");
  EXPECT_EQ(names(), "GameHallWnd(Clone)") << "the hall alone stays";
  window("Tip", "Dialog");
  window("Shop", "MainUI", 10);
  window("Bag", "MainUI", 10);
  window("Closed", "Top")->setActive(false);
  EXPECT_EQ(names(), "Tip Bag Shop");
}

TEST_F(ImageInventoryTest, LeavesOutWhatIsCovered) {
  window("Below");
  window("Small", "Dialog")->transform().rect()->setSize({300, 100});
  window("Whole", "Top")->transform().rect()->setSize({1024, 512});
  const auto visible = ImageInfoGatherManager::Instance()->GetVisiblePanel();
  ASSERT_EQ(visible.size(), 1);
  EXPECT_EQ(visible[0]->name(), "Whole");
}

TEST_F(ImageInventoryTest, FailsForWhatIsNoWindow) {
  auto* manager = ImageInfoGatherManager::Instance();
  auto none = [](const std::string&, const std::string&) { FAIL(); };
  SceneObject* odd = window("Odd");
  odd->get<Canvas>()->setSortingLayer(99);
  EXPECT_THROW(manager->CollectImageInfo(none), std::exception);
  destroy(odd);
  SceneObject::create("NoCanvas", &root->transform());
  clock.step(0.1);
  EXPECT_THROW(manager->CollectImageInfo(none), std::exception);
  root->setActive(false);
  EXPECT_THROW(manager->CollectImageInfo(none), std::exception);
  clock.step(0.1, 4);
}

}  // namespace
}  // namespace kvrn
