// A window whose widgets can be asked for the meshes and materials that are drawn.
#pragma once

#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/device/device.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/fonts.h"
#include "support/shaders.h"
#include "support/test_clock.h"

namespace kvrn {

using namespace engine;

// Each test gets its own window, clock and log. Widgets are children of the window, so they draw
// on its canvas, and their meshes are there to read after a clock step.
struct Effects : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* window = SceneObject::create("Window");
  Ref<Font> font = makeFixedFont();

  // The screen size is shared by the whole program and a test may change it, so it is set anew
  // here.
  Effects() {
    Device::screenWidth = 1920;
    Device::screenHeight = 1080;
    openShaders();
    window->add<Canvas>();
  }
  template <class T>
  T* widget(const std::string& name = "Widget", Vec2 size = {100, 50}) {
    // The rect and its size come before the component, which finds them in place when it is added.
    SceneObject* object = SceneObject::create(name, &window->transform());
    object->transform().makeRect().setSize(size);
    return object->add<T>();
  }
  Label* text(const std::string& content) {
    auto* label = widget<Label>();
    label->setFont(font);
    label->setFontSize(10);
    label->setText(content);
    return label;
  }
  // This refers to the live mesh: copy it to compare it with a later one.
  static const std::vector<Vertex>& drawn(const Graphic* graphic) {
    return graphic->drawSlot().mesh().vertices;
  }
};

}  // namespace kvrn
