// Rectangles that find their own size.
#pragma once

#include "engine/canvas/layout_element.h"

namespace engine {

enum class FitMode { Free, Minimum, Preferred };

// Gives its rectangle the size that the elements on its object ask for.
class FitToContent : public Component {
 public:
  static void describe(Class<FitToContent>& c);

  FitMode horizontal() const { return modes_[0]; }
  void setHorizontal(FitMode mode) { change(0, mode); }
  FitMode vertical() const { return modes_[1]; }
  void setVertical(FitMode mode) { change(1, mode); }
  FitMode mode(int axis) const { return modes_[axis]; }

  // A step of the settling, widths first.
  virtual void setOwnSize(int axis);

  void onEnabled() override;
  void onDisabled() override;
  void onSizeChanged() override;

 private:
  void change(int axis, FitMode mode);

  FitMode modes_[2] = {FitMode::Free, FitMode::Free};
};

// The numbers are known to scripts and content.
enum class AspectMode { None, WidthSetsHeight, HeightSetsWidth, FitInParent, EnvelopeParent };

// Keeps the ratio of width to height.
class KeepAspect final : public Component {
 public:
  static void describe(Class<KeepAspect>& c);

  float ratio() const { return ratio_; }
  void setRatio(float ratio);
  AspectMode mode() const { return mode_; }
  void setMode(AspectMode mode);

  void onEnabled() override { apply(); }
  void onSizeChanged() override { apply(); }
  void onParentChanged() override { apply(); }

 private:
  void apply();

  float ratio_ = 1;
  AspectMode mode_ = AspectMode::None;
  bool isApplying_ = false;
};

}  // namespace engine
