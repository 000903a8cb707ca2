// Bars that show a number.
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
  // Stands where the fill ends. It can't be dragged.
  RectTransform* handle() const { return handle_; }
  void setHandle(RectTransform* handle);

  void onEnabled() override;

 private:
  void show();

  float value_ = 0, minimum_ = 0, maximum_ = 1;
  Ref<RectTransform> fill_, handle_;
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
