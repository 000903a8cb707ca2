/*
 * Switches a state on and off and keeps a group to one toggle that is on. Clicks and submits go
 * through flip(), which asks whether the change is allowed; set() from code doesn't ask. set()
 * stores the state, turns off the others in the group, shows the mark and raises changed.
 */
#include "engine/widgets/toggle.h"

#include "engine/canvas/graphic.h"

namespace engine {

void Toggle::set(bool on, bool notify) {
  if (std::exchange(isOn_, on) == on) return;
  if (on && group_) {
    // A copy, because listeners of changed may move toggles in or out of the group during the
    // loop.
    const auto others = group_->toggles_;
    for (Toggle* other : others) {
      if (other && other != this) other->set(false, notify);
    }
  }
  showMark();
  if (notify) changed->raise(on);
}

void Toggle::flip() {
  if (!isActive() || !isInteractable()) return;
  if (isOn_ && group_ && !group_->allowsNone) return;
  set(!isOn_);
}

void Toggle::onPointerClick(PointerEvent* event) {
  if (isPrimary(event)) flip();
}
void Toggle::onSubmit(PointerEvent*) { flip(); }

void Toggle::onEnabled() {
  Control::onEnabled();
  showMark();
}

void Toggle::setMark(Graphic* mark) {
  mark_ = mark;
  showMark();
}

void Toggle::showMark() {
  // The mark is hidden by its alpha and its object stays active.
  if (mark_) mark_->drawSlot().setTint({1, 1, 1, isOn_ ? 1.f : 0.f});
}

void Toggle::setGroup(ToggleGroup* group) {
  if (group_) std::erase(group_->toggles_, Ref(this));
  group_ = group;
  if (!group) return;
  // Joins as off and is then turned on again, so that set() turns off the one already on. None of
  // them raises changed here.
  const bool wasOn = std::exchange(isOn_, false);
  std::erase(group->toggles_, nullptr);
  group->toggles_.emplace_back(this);
  if (wasOn) set(true, false);
}

Toggle* ToggleGroup::current() const {
  for (Toggle* toggle : toggles_) {
    if (toggle && toggle->isOn()) return toggle;
  }
  return nullptr;
}

void Toggle::describe(Class<Toggle>& c) {
  c.name("Toggle").base<Control>();
  c.property<&Toggle::isOn, [](Toggle& toggle, bool on) { toggle.set(on); }>("isOn").stored();
  c.property<&Toggle::mark, &Toggle::setMark>().stored();
  c.property<&Toggle::group, &Toggle::setGroup>().stored();
  c.method<&Toggle::set>().defaults({true});
  describeEvent<&Toggle::changed>(c, "changed", "changedListeners");
}

void ToggleGroup::describe(Class<ToggleGroup>& c) {
  c.name("ToggleGroup").base<Component>();
  c.field<&ToggleGroup::allowsNone>();
  c.property<&ToggleGroup::current>();
}

}  // namespace engine
