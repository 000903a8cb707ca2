// The client with the gallery as its game.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "core/script/lua_host_manager.h"
#include "engine/canvas/label.h"
#include "engine/widgets/control.h"
#include "launch/shipped_client_fixture.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// Starts a client on a 480 by 270 screen and drives it as a player would. open() has a script
// bring up a page, place() and part() find what then stands in the scene, press() touches it, and
// await() and expectNoErrors() tell what came of it. The lookups are static and go through
// UIManager::instance, so they need a client that is alive and, for part(), a page that is open.
struct Gallery : RunningClient {
  Gallery() : RunningClient("gallery", 480, 270) {}

  void open(const std::string& page) {
    LuaHostManager::DoLuaScript("OpenPage '" + page + "'");
    clock.step(0.05, 40);
  }
  static SceneObject& place() {
    return UIManager::instance->m_dicLoaded.at(2)->transform().find("Sheet/Place")->object();
  }
  static SceneObject& part(const std::string& path) {
    // Paths start below the page, the place's first child, so its own name is left out.
    return place().transform().child(0)->find(path)->object();
  }
  static void press(const std::string& path) { part(path).get<Button>()->press(); }
  // Nothing covers the list of pages or leaves the screen.
  static void expectPartsInPlace(const std::string& screen) {
    const Rect room = place().transform().rect()->rectangle();
    const Transform& page = *place().transform().child(0);
    for (int i = 0; i < page.childCount(); ++i) {
      const RectTransform* part = page.child(i)->rect();
      if (!part || !part->object().isActive()) continue;
      const Rect area = part->rectangle();
      for (Vec2 corner : {area.min(), area.max()}) {
        // A rectangle is relative to its part, so localPosition() carries the corner into the
        // page's space first.
        const Vec3 point = page.pointToWorld(part->localPosition() + Vec3(corner, 0));
        const Vec2 inPlace(place().transform().pointToLocal(point));
        // A corner is in place if clamping leaves it as it is. One unit more on each side forgives
        // rounding: in a room from 0 to 100, 100.5 passes, while 101.5 becomes 101 and fails.
        EXPECT_TRUE(glm::clamp(inPlace, room.min() - 1.f, room.max() + 1.f) == inPlace)
            << part->object().name() << " on a screen that " << screen;
      }
    }
  }
  // What is to be read on the page, in real time: servers have no other.
  bool await(const std::string& text) {
    // Gives up after 3000 rounds, which is 150 seconds for the client but little more than 15 real
    // ones if frames are quick.
    for (int i = 0; i < 3000; ++i) {
      for (Label* label : place().getAllBelow<Label>()) {
        if (label->text() == text) return true;
      }
      clock.step(0.05);
      usleep(5000);
    }
    return false;
  }
  void expectNoErrors(const std::string& during) {
    for (const std::string& line : log.take()) {
      // Nobody has fetched the package of postcards.
      if (line.find("postcards/assets") != std::string::npos) continue;
      EXPECT_FALSE(line.starts_with("Error") || line.starts_with("Exception"))
          << during << ": " << line;
    }
  }
};

inline std::vector<std::string> pages() {
  std::vector<std::string> names;
  for (auto& script : std::filesystem::directory_iterator(testData("gallery/scripts/share"))) {
    names.push_back(script.path().stem());
  }
  // Directories are listed in no particular order, and the tests should come in the same one
  // everywhere.
  std::sort(names.begin(), names.end());
  return names;
}
}  // namespace kvrn
