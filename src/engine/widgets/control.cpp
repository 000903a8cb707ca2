#include "engine/widgets/control.h"

#include "engine/canvas/graphic.h"
#include "engine/canvas/pointer_events.h"
#include "engine/frame/tween.h"

namespace engine {

Color TintColors::of(ControlState state) const {
  switch (state) {
    case ControlState::Normal:
      return normal;
    case ControlState::Highlighted:
      return highlighted;
    case ControlState::Pressed:
      return pressed;
    case ControlState::Selected:
      return selected;
    case ControlState::Disabled:
      return disabled;
  }
  return normal;
}

// --- States ---

void Control::setInteractable(bool interactable) {
  interactable_ = interactable;
  updateState();
}

bool Control::isInteractable() const {
  return interactable_ && FadeGroup::at(transform()).interactable;
}

ControlState Control::findState() const {
  if (!isInteractable()) return ControlState::Disabled;
  if (isPressed_) return ControlState::Pressed;
  if (isSelected_) return ControlState::Selected;
  return isHovered_ ? ControlState::Highlighted : ControlState::Normal;
}

void Control::updateState(bool always) {
  if (!isActive()) return;
  const ControlState state = findState();
  if (std::exchange(state_, state) != state || always) showState(state, always);
}

void Control::onEnabled() {
  PointerEvents* events = PointerEvents::current();
  isSelected_ = events && events->selected() == &object();
  updateState(true);
}

void Control::onDisabled() {
  isHovered_ = isPressed_ = isSelected_ = false;
  if (transition_ == Transition::Tint) tint(kWhite, true);
}

void Control::onPointerEnter(PointerEvent*) {
  isHovered_ = true;
  updateState();
}
void Control::onPointerExit(PointerEvent*) {
  isHovered_ = false;
  updateState();
}
void Control::onPointerDown(PointerEvent* event) {
  if (!isPrimary(event)) return;
  isPressed_ = true;
  PointerEvents* events = PointerEvents::current();
  if (events && isInteractable()) events->select(&object(), event);
  updateState();
}
void Control::onPointerUp(PointerEvent* event) {
  if (!isPrimary(event)) return;
  isPressed_ = false;
  updateState();
}
void Control::onSelect(PointerEvent*) {
  isSelected_ = true;
  updateState();
}
void Control::onDeselect(PointerEvent*) {
  isSelected_ = false;
  updateState();
}

// --- Look ---

Graphic* Control::targetGraphic() const {
  return targetGraphic_ ? targetGraphic_.get() : object().get<Graphic>();
}

void Control::setTargetGraphic(Graphic* graphic) {
  targetGraphic_ = graphic;
  updateState(true);
}
void Control::setTransition(Transition transition) {
  if (transition_ == Transition::Tint) tint(kWhite, true);
  transition_ = transition;
  updateState(true);
}
void Control::setTints(const TintColors& tints) {
  tints_ = tints;
  updateState(true);
}

void Control::showState(ControlState state, bool instant) {
  if (transition_ == Transition::Tint) tint(tints_.of(state), instant);
}

void Control::tint(Color color, bool instant) {
  if (tinting_) tinting_->kill();
  Graphic* graphic = targetGraphic();
  if (!graphic) return;
  const Ref<DrawSlot> slot = &graphic->drawSlot();
  if (instant || tints_.seconds <= 0) return slot->setTint(color);
  tinting_ =
      tweenValue<Color>(slot->tint(), color, tints_.seconds, [slot](Color c) { slot->setTint(c); });
  tinting_->setTarget(slot);
}

// --- Button ---

void Button::press() {
  if (isActive() && isInteractable()) click->raise();
}

void Button::onPointerClick(PointerEvent* event) {
  if (isPrimary(event)) press();
}
void Button::onSubmit(PointerEvent*) { press(); }

// --- Descriptions ---

void TintColors::describe(Class<TintColors>& c) {
  c.name("TintColors");
  c.constructor<>();
  c.fields<&TintColors::normal, &TintColors::highlighted, &TintColors::pressed,
           &TintColors::selected, &TintColors::disabled, &TintColors::seconds>();
}

void Control::describe(Class<Control>& c) {
  c.name("Control").base<Component>();
  c.implements<PointerHandler>().implements<FadeGroup::Listener>();
  c.property<&Control::interactable, &Control::setInteractable>().stored();
  c.property<&Control::isInteractable>();
  c.property<&Control::state>();
  c.property<&Control::targetGraphic, &Control::setTargetGraphic>().stored();
  c.property<&Control::transition, &Control::setTransition>().stored();
  c.property<&Control::tints, &Control::setTints>().stored();
}

void Button::describe(Class<Button>& c) {
  c.name("Button").base<Control>();
  describeEvent<&Button::click>(c, "click", "clickListeners");
  c.method<&Button::press>();
}

static const Enumeration states(
    "ControlState",
    constants<ControlState::Normal, ControlState::Highlighted, ControlState::Pressed,
              ControlState::Selected, ControlState::Disabled>);
static const Enumeration transitions("Transition", constants<Transition::None, Transition::Tint>);

}  // namespace engine
