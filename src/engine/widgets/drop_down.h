// Chooses one of several options from a list that opens.
#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/render/textures/sprite.h"
#include "engine/widgets/control.h"

namespace engine {

class Toggle;

struct DropDownOption {
  static void describe(Class<DropDownOption>& c);

  std::string text;
  Ref<Sprite> picture;
};

// On each row of the open list.
class DropDownItem final : public Component {
 public:
  static void describe(Class<DropDownItem>& c);

  Ref<Label> label;
  Ref<Image> picture;
  Ref<Toggle> toggle;
};

// The template of the list is an inactive object with a scroll view, whose content holds one item:
// an object with a toggle. Open, the list is the child "Dropdown List", with one active item for
// each option; a touch beside it closes it.
class DropDown : public Control {
 public:
  static void describe(Class<DropDown>& c);

  const std::vector<DropDownOption>& options() const { return options_; }
  void setOptions(std::vector<DropDownOption> options);
  void clearOptions() { setOptions({}); }
  void addOptions(const std::vector<DropDownOption>& options);

  // The place of the chosen option.
  int value() const { return value_; }
  void set(int value, bool notify = true);
  const Ref<UiEvent<int>> changed = make<UiEvent<int>>();

  // Shows the chosen option on the widget itself.
  void refresh();
  Label* label() const { return label_; }
  void setLabel(Label* label);
  Image* picture() const { return picture_; }
  void setPicture(Image* picture);

  Ref<RectTransform> listTemplate;
  // Inside of the template; only needed where an item has several.
  Ref<Label> itemLabel;
  Ref<Image> itemPicture;

  void open();
  void close();

  void onPointerClick(PointerEvent* event) override;
  void onSubmit(PointerEvent* event) override;
  void onCancel(PointerEvent* event) override;
  void onEnabled() override;
  void onDisabled() override;

  // --- Steps of the opening ---
  // In this order; the items are made between them.

  // Copies the template.
  virtual SceneObject* buildList(SceneObject* listTemplate);
  // Makes what takes the touches beside the list, below the root canvas.
  virtual SceneObject* buildBlocker(Canvas* root);

 private:
  void prepareTemplate() const;
  void addItems();
  void fitList();

  std::vector<DropDownOption> options_;
  int value_ = 0;
  Ref<Label> label_;
  Ref<Image> picture_;
  Ref<SceneObject> list_, blocker_;
};

}  // namespace engine
