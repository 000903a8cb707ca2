/*
 * Runs a callback that lists the controls anew and answers it from the press and the text noted
 * beforehand.
 */
#include "engine/canvas/immediate_panel.h"

namespace engine {

void ImmediatePanel::show(const std::function<void()>& content) {
  controls_.clear();
  content();
  // Forgotten only after the content has run, so each input counts for one showing, even if no
  // control took it.
  pressed_.clear();
  written_.first = -1;
}

void ImmediatePanel::add(Kind kind, const std::string& text, const PanelStyle& style, Vec2 size) {
  controls_.push_back({kind, text, style, size});
}

void ImmediatePanel::label(const std::string& text, const PanelStyle& style) {
  add(Kind::Label, text, style, Vec2(0));
}

bool ImmediatePanel::button(const std::string& text, const PanelStyle& style, Vec2 size) {
  add(Kind::Button, text, style, size);
  // An empty `pressed_` means no press, so a button without text can't match it.
  return !text.empty() && text == pressed_;
}

std::string ImmediatePanel::textField(const std::string& text, const PanelStyle& style, Vec2 size) {
  // Taken before `add`, the size is the index this field is about to get.
  const bool isWritten = written_.first == static_cast<int>(controls_.size());
  add(Kind::TextField, isWritten ? written_.second : text, style, size);
  return controls_.back().text;
}

}  // namespace engine
