// What the tests of the screens share.
#pragma once

#include <gmock/gmock.h>

#include "core/global_switch_manager.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/scene/life_cycle.h"
#include "engine/widgets/control.h"
#include "engine/widgets/loop_list.h"
#include "screens/row_dispatcher.h"
#include "support/captured_log.h"
#include "support/event_log.h"
#include "support/test_clock.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

using testing::ElementsAre;
using testing::IsEmpty;

// The scripts note with `note(...)` what they are asked. Sprites and materials are noted in place
// of being loaded.
struct ScreenTest : testing::Test {
  // Members go in reverse order of declaration, so the clock outlasts all the others here.
  TestClock clock;
  CapturedLog log;
  EventLog notes;
  // The static and the fixture both hold the environment. Clearing the static in the destructor
  // therefore doesn't end it: it lasts until the members go, after the destructor's body.
  Ref<LuaEnv> scripts = LuaHostManager::m_LuaEnv = make<LuaEnv>();
  Ref<LuaNotifyHandler> hub = LuaNotifyHandler::m_notifyCallback = make<LuaNotifyHandler>();
  Ref<RowDispatcher> dispatcher = make<RowDispatcher>();
  Ref<SceneObject> window = SceneObject::create("Window");

  ScreenTest() {
    GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_SWITCHER = false;  // heads have tests of their own
    // The callback is not called, so whoever waits for the sprite hears nothing of its end.
    hotfix<& UIManager::Motor_QGUIImageLoadSpriteNew> =
        [this](Object*, const std::string& name, const Value&, const Callback<void(bool)>&) {
          notes.add(name);
        };
    using Load = void (*)(Object*, const std::string&, const Value&);
    // The cast picks the one signature to replace, as a template argument needs a single function.
    hotfix<static_cast<Load>(&UIManager::Motor_QGUIImageLoadUIMaterial)> =
        [this](Object*, const std::string& path, const Value&) { notes.add(path); };
    scripts->setGlobal("noteText", Callback<void(std::string)>([this](const std::string& text) {
                                     notes.add(text);
                                   }).callable());
    // select('#', ...) counts nil arguments too: note('a', nil, 1) gives "a nil 1".
    run(R"(function note(...)
      local texts = {}
      for i = 1, select('#', ...) do texts[i] = tostring((select(i, ...))) end
      noteText(table.concat(texts, ' '))
    end)");
  }
  // The objects go first, while what runs at their end can still reach the hub and the environment
  // through the statics. These are cleared afterwards, so that they don't leak into the next test.
  ~ScreenTest() override {
    LifeCycle::destroyAll();
    LuaNotifyHandler::m_notifyCallback = nullptr;
    LuaHostManager::m_LuaEnv = nullptr;
  }

  std::vector<Value> run(const std::string& code) { return scripts->run(code, "test"); }
  void fill(SceneObject& row, int index) { dispatcher->provide(&row.transform(), index); }

  // A window without rows: the tests fill rows themselves.
  template <class Window, class List>
  Window* open(List list) {
    auto* opened = window->add<Window>();
    opened->*list = window->add<LoopList>();
    return opened;
  }

  // A row of a layout: paths, each with the widget that stands there: "Btn/BtnAdd Button".
  template <class Row>
  SceneObject& makeRow(const std::vector<std::string>& parts) {
    SceneObject* row = SceneObject::create("Row", &window->transform());
    row->add<Image>();
    // "Btn/BtnAdd Button" has its space at 10: the walk takes "Btn" (0 to 3), then "BtnAdd" (4 to
    // 10), and what follows the space names the class. Without a space `end` is the whole length
    // and no widget is added.
    for (const std::string& part : parts) {
      const size_t end = std::min(part.find(' '), part.size());
      Transform* place = &row->transform();
      for (size_t from = 0; from < end;) {
        const size_t to = std::min(part.find('/', from), end);
        const std::string name = part.substr(from, to - from);
        // Parts with a common beginning share its objects, so a parent may be listed before or
        // after its children.
        Transform* next = place->find(name);
        place = next ? next : &SceneObject::create(name, place)->transform();
        from = to + 1;
      }
      if (end < part.size()) place->object().add(ClassInfo::find(part.substr(end + 1)));
    }
    // Added last, so that the places and widgets already stand when the row's own component
    // starts.
    row->add<Row>();
    return *row;
  }
  static SceneObject& at(SceneObject& row, const std::string& path) {
    return row.transform().find(path)->object();
  }
  static std::string text(SceneObject& row, const std::string& path) {
    return at(row, path).get<Label>()->text();
  }
  // Those of the paths that can be seen.
  static std::string shown(SceneObject& row, const std::vector<std::string>& paths) {
    std::string names;
    for (auto& path : paths) {
      if (at(row, path).isActive()) names += (names.empty() ? "" : " ") + path;
    }
    return names;
  }
  static void click(SceneObject& row, const std::string& path) {
    at(row, path).get<Button>()->press();
  }
};

}  // namespace kvrn
