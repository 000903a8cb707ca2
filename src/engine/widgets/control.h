// Widgets that answer to fingers.
#pragma once

#include "engine/base/color.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/pointer_event.h"
#include "engine/canvas/ui_event.h"

namespace engine {

class Graphic;
class Tween;

enum class ControlState { Normal, Highlighted, Pressed, Selected, Disabled };
enum class Transition { None, Tint };

struct TintColors {
  static void describe(Class<TintColors>& c);

  Color normal = kWhite;
  Color highlighted{0.96f, 0.96f, 0.96f, 1};
  Color pressed{0.78f, 0.78f, 0.78f, 1};
  Color selected{0.96f, 0.96f, 0.96f, 1};
  Color disabled{0.78f, 0.78f, 0.78f, 0.5f};
  float seconds = 0.1f;  // from one to the next

  Color of(ControlState state) const;
};

// Pressing a control selects it.
class Control : public Component, public PointerHandler, public FadeGroup::Listener {
 public:
  static void describe(Class<Control>& c);

  bool interactable() const { return interactable_; }
  void setInteractable(bool interactable);
  // Together with the groups at and above it.
  bool isInteractable() const;

  ControlState state() const { return state_; }
  // Shows a state; runs whenever the control becomes active, and at every change of its state.
  virtual void showState(ControlState state, bool instant);

  // Shows the states: the one set here, or else the graphic on the object.
  Graphic* targetGraphic() const;
  void setTargetGraphic(Graphic* graphic);
  Transition transition() const { return transition_; }
  void setTransition(Transition transition);
  // They multiply the graphic while it is drawn; its own colour stays.
  const TintColors& tints() const { return tints_; }
  void setTints(const TintColors& tints);

  void onPointerEnter(PointerEvent* event) override;
  void onPointerExit(PointerEvent* event) override;
  void onPointerDown(PointerEvent* event) override;
  void onPointerUp(PointerEvent* event) override;
  void onSelect(PointerEvent* event) override;
  void onDeselect(PointerEvent* event) override;
  void onGroupChanged() override { updateState(); }

  void onEnabled() override;
  void onDisabled() override;
  void onParentChanged() override { updateState(); }

 protected:
  // Code that raises no event counts as the primary button.
  static bool isPrimary(const PointerEvent* event) {
    return !event || event->button == PointerButton::Left;
  }

 private:
  ControlState findState() const;
  void updateState(bool always = false);
  void tint(Color color, bool instant);

  bool interactable_ = true;
  bool isHovered_ = false, isPressed_ = false, isSelected_ = false;
  ControlState state_ = ControlState::Normal;
  Transition transition_ = Transition::Tint;
  TintColors tints_;
  Ref<Graphic> targetGraphic_;
  Ref<Tween> tinting_;
};

class Button : public Control {
 public:
  static void describe(Class<Button>& c);

  const Ref<UiEvent<>> click = make<UiEvent<>>();

  // Raises the click, when the button is active and interactable.
  virtual void press();

  void onPointerClick(PointerEvent* event) override;
  void onSubmit(PointerEvent* event) override;
};

}  // namespace engine
