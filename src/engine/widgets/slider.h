// Bars that show a number, and let a finger choose it.
#pragma once

#include "engine/base/scalars.h"
#include "engine/scene/transform.h"
#include "engine/widgets/control.h"

namespace engine {

class Slider : public Control {
 public:
  static void describe(Class<Slider>& c);

  // Held to the range.
  float value() const { return clamp(value_, minimum_, maximum_); }
  void set(float value, bool notify = true);
  float minimum() const { return minimum_; }
  float maximum() const { return maximum_; }
  void setRange(float minimum, float maximum);
  // 0..1 on the way from minimum to maximum.
  float share() const;

  const Ref<UiEvent<float>> changed = make<UiEvent<float>>();

  // Grows with the value: a filled image by its fill amount, anything else to the right, in the
  // rectangle around it.
  RectTransform* fill() const { return fill_; }
  void setFill(RectTransform* fill);
  // Stands where the fill ends.
  RectTransform* handle() const { return handle_; }
  void setHandle(RectTransform* handle);

  void onEnabled() override;

  // A touch beside the handle takes it there, and it follows the finger.
  void onPointerDown(PointerEvent* event) override;
  void onDrag(PointerEvent* event) override;
  // A bar that only shows leaves drags to the list around it.
  bool handles(PointerKind kind) const override {
    return kind != PointerKind::Drag || isInteractable();
  }

 private:
  void show();
  bool findShare(const PointerEvent* event, float& share) const;

  float value_ = 0, minimum_ = 0, maximum_ = 1;
  Ref<RectTransform> fill_, handle_;
  float grip_ = 0;  // from the middle of the handle to where it was touched, as a share of the bar
};

// Only keeps its numbers.
class ScrollBar : public Control {
 public:
  static void describe(Class<ScrollBar>& c);

  float value = 0;  // 0..1
  float size = 1;   // of the handle, as a part of the bar
  Ref<RectTransform> handle;
  const Ref<UiEvent<float>> changed = make<UiEvent<float>>();
};

}  // namespace engine
