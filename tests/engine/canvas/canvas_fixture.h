// What the tests of canvases share.
#pragma once

#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/draw_list.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/device/device.h"
#include "engine/render/textures/sprite.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/fonts.h"
#include "support/test_clock.h"

namespace engine {

// A canvas on a screen of 1000 x 500 pixels.
class CanvasTest : public testing::Test {
 protected:
  CanvasTest() {
    Device::screenWidth = 1000;
    Device::screenHeight = 500;
    canvas = add<Canvas>(nullptr, "Canvas");
  }
  ~CanvasTest() override { LifeCycle::destroyAll(); }

  // An object with that component, its centre at a place seen from that of its parent.
  template <class T>
  T* add(Component* parent, const std::string& name = "", Vec2 place = {0, 0},
         Vec2 size = {100, 100}) {
    auto* object = SceneObject::create(name, parent ? &parent->transform() : nullptr);
    T* component = object->add<T>();
    if (parent) {
      object->transform().makeRect().setSizeDelta(size);
      object->transform().rect()->setAnchoredPosition(place);
    }
    return component;
  }
  Label* addLabel(Component* parent, const std::string& text, int size = 20) {
    Label* label = add<Label>(parent, text);
    label->setFont(font);
    label->setFontSize(size);
    label->setText(text);
    return label;
  }
  void frame() { clock.step(0.02); }

  TestClock clock;
  EventLog record;
  CapturedLog log{&record};
  Canvas* canvas;
  Ref<Font> font = makeFixedFont();
};

// A picture of a rounded box with a bright edge, 32 x 32, with borders of 12.
inline Ref<Sprite> makePanelSprite() {
  auto texture = make<Texture2D>(32, 32);
  std::vector<Color> pixels;
  for (int y = 0; y < 32; ++y) {
    for (int x = 0; x < 32; ++x) {
      const Vec2 out = glm::abs(Vec2(x, y) - 15.5f) - 5.5f;
      const float distance =
          glm::length(glm::max(out, Vec2(0)));  // from the inner box; 10 at the edge
      const float edge = glm::clamp(10.5f - distance, 0.f, 1.f);
      const float shade = distance > 8 ? 1 : 0.55f + 0.01f * static_cast<float>(y);
      pixels.push_back({shade, shade, shade, edge});
    }
  }
  texture->setPixels(pixels);
  texture->apply();
  texture->wrap = TextureWrap::Clamp;
  return make<Sprite>(texture, Rect{0, 0, 32, 32}, Vec2(0.5f), 100.f, Vec4(12));
}

}  // namespace engine
