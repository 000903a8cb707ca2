// What players see and touch in windows, with the client's own main object and templates.
#include "core/script/lua_host_manager.h"
#include "engine/canvas/image.h"
#include "engine/device/input.h"
#include "engine/render/camera.h"
#include "engine/render/textures/texture.h"
#include "engine/widgets/control.h"
#include "launch/shipped_client_fixture.h"
#include "resources/resource_manager.h"
#include "support/scripted_server.h"
#include "ui/controls/head_comp.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

// Finds widgets on the screen the way a player does: places are worked out through the camera of
// the widgets, then touched or read as pixels.
struct ShippedWindows : ShippedClientTest {
  static SceneObject& window(int32_t id) { return *UIManager::instance->m_dicLoaded.at(id); }
  // Takes the middle of the widget's own rectangle to the world and from there to the screen. The
  // middle of the rectangle is used and not the pivot, which may lie at an edge.
  static Vec2 placeOf(const SceneObject& widget) {
    const RectTransform& rect = *widget.transform().rect();
    return Vec2(UIManager::instance->MainCamera->worldToScreen(
        rect.pointToWorld(Vec3(rect.rectangle().center(), 0))));
  }
  // Reads the one pixel in the widget's middle, so whatever is drawn above the widget there counts
  // as its colour.
  Color32 colorOf(const SceneObject& widget) const {
    const Vec2 place = placeOf(widget);
    return screen.pixel(static_cast<int>(place.x), static_cast<int>(place.y));
  }
  // Makes a square child. Its place is left at the default, so two children of one parent lie on
  // each other until one is moved.
  static SceneObject& add(SceneObject& parent, const char* name, float size) {
    SceneObject* object = SceneObject::create(name, &parent.transform());
    object->transform().makeRect().setSize(Vec2(size));
    return *object;
  }
};

TEST_F(ShippedWindows, TakeTheirTouchesAndShowAllTheirParts) {
  LuaHostManager::DoLuaScript("require('Windows').open('Settings', require 'Settings')");
  clock.step(0.05, 20);
  ASSERT_TRUE(UIManager::IsLoaded(3));
  std::vector<std::string> touched;
  // Notes the name of the canvas for a touch on the widgets, and "the table" for one that went
  // through them.
  LuaNotifyHandler::m_notifyCallback->InputHandler_OnTouchOnScreen =
      [&](bool isOnUI, Vec2, const std::string& canvas, Object*) {
        touched.push_back(isOnUI ? canvas : "the table");
      };
  SceneObject& panel = window(3).transform().find("Panel")->object();
  // A press and its release make one touch: the list below has to hold a single entry, which names
  // the window and not the panel inside it.
  for (TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
    Input::feedTouch(1, phase, placeOf(panel));
    clock.step(0.05);
  }
  EXPECT_EQ(touched, std::vector<std::string>{window(3).name()});

  // With a canvas of its own, a part stays where the player sees it.
  SceneObject& part = add(panel, "New", 100);
  // Pure blue, so that one pixel tells whether the part is still drawn at its place after it got a
  // canvas of its own.
  part.add<Image>()->setColor({0, 0, 1, 1});
  UIManager::AddCanvas(&part, 1);
  clock.step(0.05, 2);
  EXPECT_EQ(colorOf(part), Color32(0, 0, 255, 255));
}

// Authors copy this one, which waits for a view.
TEST_F(ShippedWindows, SettingsComeWhenTheirViewIsMissing) {
  const std::string open = "require('Windows').open('Settings', require 'Settings')";
  const std::string close = "require('Windows').close 'Settings'";
  LuaHostManager::DoLuaScript(open);
  while (!UIManager::IsLoaded(3)) clock.step(0.05);
  // Closing has to cope with a view that arrives afterwards. The steps that follow give it time to
  // arrive, and the log must stay empty.
  LuaHostManager::DoLuaScript(close);  // the view is on its way
  clock.step(0.05, 20);
  EXPECT_THAT(log.take(), testing::IsEmpty());

  // Sends the path of the view to a file that doesn't exist. The load then fails as it would with
  // a broken package, without a change to the content itself.
  ResourceManager::Instance()->RegisterSABRoutePath("assets/windows/cardbacks.prefab",
                                                    "assets/windows/missing.prefab");
  LuaHostManager::DoLuaScript(open);
  clock.step(0.05, 20);
  log.expect("missing.prefab");
  const Transform& panel = *window(3).transform().find("Panel");
  // The window must not wait for its view forever. It shows its panel, and its button still closes
  // it, so the player isn't stuck.
  EXPECT_TRUE(panel.object().isActive());
  panel.find("Done")->object().get<Button>()->press();
  EXPECT_FALSE(UIManager::IsLoaded(3));
}

TEST_F(ShippedWindows, HeadsShowFacesFromTheWeb) {
  ScriptedServer server;
  const Color32 red(255, 0, 0, 255);
  auto face = make<Texture2D>(64, 64);
  // One opaque red all over, so that it doesn't matter which pixel of the face is read.
  face->setPixels(std::vector<Color>(64 * 64, {1, 0, 0, 1}));
  server.answer("GET", "/face", std::string(ByteView(face->encodePng()).text()));

  // As a game's scripts do it.
  int shown = 0;
  LuaNotifyHandler::m_notifyCallback->UpdateHeadImage = [&](Object* object) {
    auto* head = cast<HeadComp>(object);
    // A head without an address keeps the picture it has, and nothing is fetched for it.
    if (head->ImageUrl.empty()) return;
    // A face that couldn't be shown adds 0, so the count grows with successes alone.
    UIManager::ReplaceMainTextureByURL_New(head->ImgHead, head->ImageUrl, "hall", true, false, "",
                                           [&](bool isShown) { shown += isShown; });
  };
  SceneObject& with = add(window(2), "With", 100);
  SceneObject& without = add(window(2), "Without", 100);
  // Moves the second head aside, or both would be read at the same place.
  without.transform().rect()->setAnchoredPosition({200, 0});
  // The second time the row is filled again.
  for (int round = 1; round <= 2; ++round) {
    // The same object gets its head again in the second round. The face has to be shown once more,
    // which the wait for shown == round demands, and the empty head must not take over the red of
    // its neighbour.
    UIManager::Motor_AddHeadComp("hall", &with, 0)->ReplaceHeadImage(0, server.address("/face"));
    UIManager::Motor_AddHeadComp("hall", &without, 0)->ReplaceHeadImage(0, "");
    ASSERT_TRUE(clock.stepUntil([&] { return shown == round; }));
    clock.step(0.05, 2);
    EXPECT_EQ(colorOf(with), red);
    const Color32 nobody = colorOf(without);
    EXPECT_NE(nobody, red);
    // White would be a bare square, where a head without a face should show some picture.
    EXPECT_NE(nobody, Color32(255, 255, 255, 255));
  }

  // They come back by themselves, and without their server.
  server.take();
  screen.forget();
  clock.step(0.05);
  EXPECT_TRUE(clock.stepUntil([&] { return colorOf(with) == red; }));
  EXPECT_TRUE(server.take().empty());
}

}  // namespace
}  // namespace kvrn
