// A panel whose content is told anew whenever it is shown, for tools that nobody but testers opens:
//
//   panel.show([&] {
//     panel.label("Gold: " + std::to_string(gold));
//     if (panel.button("More")) gold += 100;
//   });
//
// Nothing is drawn. Who wants to use the panel reads its controls, presses one and shows it again.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/color.h"
#include "engine/base/vectors.h"

namespace engine {

struct PanelStyle {
  int fontSize = 16;
  Color color = kWhite;
  int padding = 0;
  bool wraps = false;
};

class ImmediatePanel {
 public:
  enum class Kind { Label, Button, TextField };
  struct Control {
    Kind kind;
    std::string text;
    PanelStyle style;
    Vec2 size{0};  // 0: as large as the text needs
  };

  void show(const std::function<void()>& content);

  // --- Only inside of `show` ---
  void label(const std::string& text, const PanelStyle& style = {});
  // True when it has been pressed.
  bool button(const std::string& text, const PanelStyle& style = {}, Vec2 size = Vec2(0));
  // Answers what is written in it now.
  std::string textField(const std::string& text, const PanelStyle& style = {}, Vec2 size = Vec2(0));

  // --- For the one who uses the panel ---
  // As it was shown last.
  const std::vector<Control>& controls() const { return controls_; }
  // Takes effect when the panel is shown the next time.
  void press(const std::string& button) { pressed_ = button; }
  void write(int control, const std::string& text) { written_ = {control, text}; }

 private:
  void add(Kind kind, const std::string& text, const PanelStyle& style, Vec2 size);

  std::vector<Control> controls_;
  std::string pressed_;
  std::pair<int, std::string> written_{-1, ""};
};

}  // namespace engine
