// A text that the player writes.
#pragma once

#include "engine/widgets/control.h"

namespace engine {

class Image;
class Label;

// Takes what the keyboard writes while it is selected.
class TextInput : public Control {
 public:
  static void describe(Class<TextInput>& c);

  const std::string& text() const { return text_; }
  void setText(const std::string& text, bool notify = true);
  // Shows it.
  Label* label() const { return label_; }
  void setLabel(Label* label);

  const Ref<UiEvent<std::string>> changed = make<UiEvent<std::string>>();
  const Ref<UiEvent<std::string>> endEdit = make<UiEvent<std::string>>();

  // Asked for each 16-bit unit that is written: given the text so far, the place of the unit in it
  // and the unit, it answers the one to take, or 0 for none. Half a character is never taken.
  using CharacterCheck = Callback<char16_t(const std::string&, int, char16_t)>;
  CharacterCheck characterCheck;

  // As the keyboard does it, at the end of the text.
  void write(const std::string& text);
  void eraseLast();

  void onSelect(PointerEvent* event) override;
  void onDeselect(PointerEvent* event) override;
  void onUpdateSelected(PointerEvent* event) override;
  void onLateUpdate() override;
  void onDisabled() override;

 private:
  void stopEdit();
  bool fits(const std::string& text) const;
  void showEnd();
  void placeCaret();

  std::string text_;
  Ref<Label> label_;
  Ref<Image> caret_;      // made when it is needed
  size_t shownFrom_ = 0;  // while it is edited and too long, in 16-bit units
  bool isEdited_ = false;
  float editedSince_ = 0;
};

}  // namespace engine
