/*
 * Walks the active windows below the UI root, notes each image's asset, path and screen rectangle,
 * and hands the result as JSON to AutoQATestInfo, with a file name for the picture. The windows
 * pass through a chain: GetActiveGoList reads the tree, FindActiveGoList sorts by height and
 * CullGameHallWnd takes out the hall. CollectImageInfo takes the list at that point, so covered
 * windows are reported too. GetVisiblePanel goes one step further and drops those.
 */
#include "qa/image_info_gather_manager.h"

#include "engine/base/date_time.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/screen_space.h"
#include "engine/device/device.h"
#include "engine/object/described_json.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/textures/sprite.h"
#include "engine/scene/rect_bounds.h"
#include "qa/auto_qa_test_info.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- What is written, in this order ---

struct ImageData {
  static void describe(Class<ImageData>& c);

  std::string path;           // the name of the asset
  std::string hierarchyPath;  // below the window
  int32_t imageType = 0;      // of ImageInfoGatherManager, as a number
  Vec2 size{0};               // of the asset, in pixels
  Vec4 screenRect{0};         // left, bottom, right, top
};

struct Images {
  static void describe(Class<Images>& c);

  std::string prefabName;
  std::vector<ImageData> list;
};

struct WindowImages {
  static void describe(Class<WindowImages>& c);

  std::vector<Images> list;
};

// --- One image ---

namespace {

// The names of the objects between them, `top` left out.
std::string CollectHierarchyPath(const Transform& top, const Transform& place) {
  std::string path;
  // Climbs from the image to the window and puts each name in front: an "Icon" in a "Panel" gives
  // "Panel/Icon". An image on the window itself gives "".
  for (const Transform* t = &place; t && t != &top; t = t->parent()) {
    path = path.empty() ? t->name() : t->name() + "/" + path;
  }
  return path;
}

// The rectangle counts as if its pivot were in its middle.
Vec4 GetScreenRect(const Transform& place) {
  // An image of 100 by 50 at (200, 100) with a scale of 1 reaches from (150, 75) to (250, 125)
  // before the camera maps these corners to the screen.
  const Vec2 size = place.rect()->size() * Vec2(place.worldScale());
  const Vec2 corner = Vec2(place.position()) - size / 2.f;
  const Camera* camera = UIManager::instance->MainCamera;
  const Vec2 min = worldToScreenPoint(Vec3(corner, 0), camera);
  const Vec2 max = worldToScreenPoint(Vec3(corner + size, 0), camera);
  return {min.x, min.y, max.x, max.y};
}

// None when there is nothing but the default material and the white texture.
const Texture* materialTexture(const Graphic& image) {
  const Material* material = image.material();
  const Texture* texture =
      material == Graphic::defaultMaterial() ? nullptr : material->mainTexture();
  return texture == whiteTexture() ? nullptr : texture;
}

template <class T>
void collect(const SceneObject& window, std::vector<ImageData>& list) {
  using enum ImageInfoGatherManager::ImageType;
  // The type needs its namespace here, because "using enum" makes the bare RawImage and Image mean
  // the enumerators.
  constexpr bool isRaw = std::is_same_v<T, engine::RawImage>;
  for (const T* image : window.getAllBelow<T>()) {
    ImageData data;
    const Asset* asset = nullptr;
    // Decided at compile time, so T needs only the accessor of its own branch, texture() or
    // sprite().
    if constexpr (isRaw) {
      if (const Texture* texture = image->texture()) {
        asset = texture;
        data.size = Vec2(texture->width(), texture->height());
      }
    } else if (const Sprite* sprite = image->sprite()) {
      asset = sprite;
      data.size = sprite->rectangle.size();
    }
    // The image's own asset wins over that of its material. With the latter, size stays 0, as only
    // the branches above set it.
    if (!asset) asset = materialTexture(*image);
    if (!asset) continue;
    data.path = asset->name();
    data.hierarchyPath = CollectHierarchyPath(window.transform(), image->transform());
    data.imageType = static_cast<int32_t>(isRaw ? RawImage : Image);
    data.screenRect = GetScreenRect(image->transform());
    list.push_back(std::move(data));
  }
}

Images imagesOf(const SceneObject& window) {
  Images images;
  // "ShopWnd.temp(Clone)" becomes "ShopWnd".
  images.prefabName = replaceAll(replaceAll(window.name(), ".temp", ""), "(Clone)", "");
  // The raw images follow all the others, so the list doesn't show the order in which they are
  // drawn.
  collect<Image>(window, images.list);
  collect<RawImage>(window, images.list);
  return images;
}

}  // namespace

void ImageInfoGatherManager::CollectImageInfo(const OnCollected& action) {
  WindowImages images;
  for (const SceneObject* window : GetVisiblePanelWithoutGameHall()) {
    images.list.push_back(imagesOf(*window));
  }
  // The name is exact to the second, so calls within the same second share it.
  AutoQATestInfo::capture(DateTime::localNow().text("yyyyMMddHHmmss") + ".png",
                          jsonText(toJson(images)), action);
}

// --- Windows ---

ImageInfoGatherManager::Windows ImageInfoGatherManager::GetActiveGoList() const {
  const SceneObject* root = findObject(UI_ROOT_NAME);
  if (!root) throw std::runtime_error(std::string("there is no ") + UI_ROOT_NAME);
  Windows windows;
  // Only direct children of the root count as windows.
  for (int i = 0; i < root->transform().childCount(); ++i) {
    SceneObject& window = root->transform().child(i)->object();
    if (window.isActive()) windows.emplace_back(&window);
  }
  return windows;
}

ImageInfoGatherManager::Windows ImageInfoGatherManager::FindActiveGoList() const {
  struct Placed {
    // Compared from left to right: layer, order within it, place among the siblings. So (1, 0, 2)
    // lies above (0, 500, 7). Siblings differ in the last number, so no two windows tie.
    std::tuple<int32_t, int, int> height;
    Ref<SceneObject> window;
  };
  std::vector<Placed> placed;
  for (auto& window : GetActiveGoList()) {
    const auto* canvas = window->get<Canvas>();
    if (!canvas) throw std::runtime_error(window->name() + " has no canvas");
    if (canvas->sortingLayerName().empty()) {
      throw std::runtime_error(window->name() + " is on no known sorting layer");
    }
    placed.push_back(
        {{canvas->sortingLayer(), canvas->sortingOrder(), window->transform().siblingIndex()},
         window});
  }
  // Descending, so the topmost window comes first. GetVisiblePanel depends on this.
  std::ranges::sort(placed, std::greater(), &Placed::height);
  Windows windows;
  for (auto& entry : placed) windows.push_back(entry.window);
  return windows;
}

void ImageInfoGatherManager::CullGameHallWnd(Windows& windows) {
  // A lone window stays even if it is the hall. Among several, each one with "gamehallwnd" in its
  // name goes, in upper or lower case.
  if (windows.size() == 1) return;
  std::erase_if(windows, [](const Ref<SceneObject>& window) {
    return lowerInvariant(window->name()).find("gamehallwnd") != std::string::npos;
  });
}

ImageInfoGatherManager::Windows ImageInfoGatherManager::GetVisiblePanelWithoutGameHall() const {
  Windows windows = FindActiveGoList();
  CullGameHallWnd(windows);
  return windows;
}

ImageInfoGatherManager::Windows ImageInfoGatherManager::GetVisiblePanel() const {
  const Vec3 screen(Device::screenWidth, Device::screenHeight, 0);
  // One box that grows around the windows passed so far. A window is visible as soon as one of its
  // corners lies outside it.
  Bounds covered{};
  Windows visible;
  for (auto& window : GetVisiblePanelWithoutGameHall()) {
    Bounds box = rectBounds(window->transform(), window->transform());
    // Moves the origin from the middle to the corner of the screen: at 1920 by 1080, a box from
    // (-960, -540) to (960, 540) then reaches from (0, 0) to (1920, 1080).
    box.min += screen / 2.f;
    box.max += screen / 2.f;
    auto isCovered = [&](float x, float y, float z) {
      // What sticks out beyond the screen doesn't make a window visible: an x of -100 is tested as
      // 0.
      return covered.contains({std::clamp(x, 0.f, screen.x), std::clamp(y, 0.f, screen.y), z});
    };
    const auto& [min, max] = box;
    if (!isCovered(min.x, min.y, min.z) || !isCovered(max.x, max.y, max.z) ||
        !isCovered(min.x, max.y, min.z) || !isCovered(max.x, min.y, max.z)) {
      visible.push_back(window);
    }
    // Comes after the test, or each window would cover itself.
    covered.encapsulate(box);
  }
  return visible;
}

// --- Descriptions ---

void ImageData::describe(Class<ImageData>& c) {
  c.name("Kvrn.Test.ImageData");
  c.fields<&ImageData::path, &ImageData::hierarchyPath, &ImageData::imageType, &ImageData::size,
           &ImageData::screenRect>();
}

void Images::describe(Class<Images>& c) {
  c.name("Kvrn.Test.Images");
  c.fields<&Images::prefabName, &Images::list>();
}

void WindowImages::describe(Class<WindowImages>& c) {
  c.name("Kvrn.Test.WindowImages");
  c.field<&WindowImages::list>();
}

void ImageInfoGatherManager::describe(Class<ImageInfoGatherManager>& c) {
  using M = ImageInfoGatherManager;
  c.name("Kvrn.Test.ImageInfoGatherManager").base<Object>();
  c.property<&M::Instance>();
  c.methods<&M::CollectImageInfo, &M::GetActiveGoList, &M::GetVisiblePanelWithoutGameHall,
            &M::GetVisiblePanel>();
}

}  // namespace kvrn
