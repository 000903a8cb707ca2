// A panel whose content is told anew in every frame, for tools that nobody but testers opens:
//
//   place = panel->show(place, [&] {
//     panel->label("Gold: " + std::to_string(gold));
//     if (panel->button("More")) gold += 100;
//   });
//
// It stands above all canvases. What doesn't fit into it is reached by scrolling.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/color.h"
#include "engine/base/geometry.h"
#include "engine/canvas/pointer_event.h"

namespace engine {

class Label;
class TextInput;

struct PanelStyle {
  int fontSize = 16;
  Color color = kWhite;
  float padding = 6;  // around the text of buttons and fields
};

// All lengths are in pixels.
class ImmediatePanel final : public Component, public PointerHandler {
 public:
  static void describe(Class<ImmediatePanel>& c);

  // In a rectangle of the screen, seen from the upper left corner. Answers where the player has
  // dragged it to.
  Rect show(Rect place, const std::function<void()>& content);

  // --- Only inside of `show` ---
  // The uppermost part of the panel, by which it is dragged.
  void grip(float height);
  // What `content` adds stands side by side; everything else has a row of its own.
  void row(const std::function<void()>& content);
  void label(const std::string& text, const PanelStyle& style = {});
  // True once after it has been pressed. Buttons are known by their texts. Without a size it is as
  // large as its text needs.
  bool button(const std::string& text, const PanelStyle& style = {}, Vec2 size = Vec2(0));
  // Answers what is written in it now.
  std::string textField(const std::string& text, const PanelStyle& style, Vec2 size);

  void onCreated() override;
  void onDrag(PointerEvent* event) override;

 private:
  // Controls and rows are kept from one time to the next, and only shown as far as they are needed.
  template <class T>
  struct Kept {
    std::vector<T> all;
    size_t used = 0;
  };
  struct Part {
    Ref<SceneObject> object;
    Ref<Label> text;
    Ref<TextInput> input;
    std::string known;  // what the content knows to be written there
  };

  Part& take(Kept<Part>& parts, Part (ImmediatePanel::*make)());
  Part makeLabel();
  Part makeButton();
  Part makeField();
  Part makeBox(const char* name, Color color);
  void openRow();

  Ref<SceneObject> view_, content_, grip_;
  Kept<Ref<SceneObject>> rows_;
  Kept<Part> labels_, buttons_, fields_;
  bool isInRow_ = false;
  int placeInRow_ = 0;

  Vec2 dragged_{0};                     // since it was shown
  std::optional<std::string> pressed_;  // the button, since it was shown
  std::optional<std::string> heard_;    // the one that its content hears of
};

}  // namespace engine
