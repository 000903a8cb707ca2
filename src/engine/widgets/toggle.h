// Buttons that are on or off.
#pragma once

#include "engine/widgets/control.h"

namespace engine {

class ToggleGroup;

class Toggle : public Control {
 public:
  static void describe(Class<Toggle>& c);

  bool isOn() const { return isOn_; }
  // Turning it on turns the others of its group off first.
  void set(bool on, bool notify = true);

  const Ref<UiEvent<bool>> changed = make<UiEvent<bool>>();

  // Seen while the toggle is on.
  Graphic* mark() const { return mark_; }
  void setMark(Graphic* mark);

  ToggleGroup* group() const { return group_; }
  void setGroup(ToggleGroup* group);

  void onPointerClick(PointerEvent* event) override;
  void onSubmit(PointerEvent* event) override;
  void onEnabled() override;

 private:
  void flip();
  void showMark();

  bool isOn_ = false;
  Ref<Graphic> mark_;
  Ref<ToggleGroup> group_;
};

// At most one of its toggles is on.
class ToggleGroup : public Component {
 public:
  static void describe(Class<ToggleGroup>& c);

  // Whether a finger can turn off the one that is on.
  bool allowsNone = false;

  Toggle* current() const;

 private:
  friend class Toggle;
  std::vector<Ref<Toggle>> toggles_;
};

// The tabs of a window.
class TabButton final : public Toggle {
 public:
  static void describe(Class<TabButton>& c) { c.name("TabButton").base<Toggle>(); }
};
class TabButtonGroup final : public ToggleGroup {
 public:
  static void describe(Class<TabButtonGroup>& c) { c.name("TabButtonGroup").base<ToggleGroup>(); }
};

}  // namespace engine
