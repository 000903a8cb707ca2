// A window on a screen of 600 x 600 pixels, and fingers that touch it.
#pragma once

#include <gmock/gmock.h>

#include "core/script/lua_notify_handler.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {

using namespace engine;

struct TouchedWindow : testing::Test {
  TestClock clock;
  CapturedLog log;
  // The static outlives a test, so the destructor clears it again; hub keeps the same handler at
  // hand for the tests.
  Ref<LuaNotifyHandler> hub = LuaNotifyHandler::m_notifyCallback = make<LuaNotifyHandler>();
  SceneObject* window = SceneObject::create("Window");
  std::vector<std::string> heard;

  TouchedWindow() {
    Device::screenWidth = Device::screenHeight = 600;
    SceneObject::create("Events")->add<PointerEvents>()->object().add<TouchInput>();
    window->add<Canvas>();
    window->add<PointerCaster>();
    window->setLayer(layerNumber("UI"));
  }
  ~TouchedWindow() override { LuaNotifyHandler::m_notifyCallback = nullptr; }

  // Its middle is seen from the bottom left of the screen.
  SceneObject* picture(const std::string& name, Vec2 place = {300, 300}, Vec2 size = {100, 100}) {
    SceneObject* object = SceneObject::create(name, &window->transform());
    object->setLayer(window->layer());
    RectTransform& rect = object->transform().makeRect();
    // Anchored positions count from the middle of the screen, so (400, 300) becomes (100, 0).
    rect.setAnchoredPosition(place - 300.f);
    rect.setSize(size);
    object->add<Image>();
    return object;
  }

  // Each phase gets a frame of its own, so that Began, Moved and Ended are taken in one by one.
  void touch(TouchPhase phase, Vec2 place, int finger = 0) {
    Input::feedTouch(finger, phase, place);
    clock.step(0.1);
  }
  void tap(Vec2 place) {
    touch(TouchPhase::Began, place);
    touch(TouchPhase::Ended, place);
  }

  template <class... A>
  void note(const A&... words) {
    // Words are joined with blanks, and numbers are written as Value writes them: "first", 30 and
    // -10 become "first 30 -10".
    std::string line;
    ((line += (line.empty() ? "" : " ") + Value(words).toText()), ...);
    heard.push_back(line);
  }
  // Leaves heard empty, so the next check sees only what came since.
  std::vector<std::string> take() { return std::exchange(heard, {}); }
};

}  // namespace kvrn
