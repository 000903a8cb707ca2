// Keeps windows in order when the screen has another shape than the one they were made for.
#pragma once

#include "core/events.h"
#include "engine/base/event.h"
#include "engine/base/geometry.h"
#include "engine/scene/component.h"

namespace engine {
class RectTransform;
}

namespace kvrn {

// Fits its rectangle into the part of the screen that windows may use. The parent fills the screen.
class TransformAdapterForX final : public Component {
 public:
  static void describe(Class<TransformAdapterForX>& c);

  Rect GetSafeArea();
  void UpdateSafeArea(Rect safeArea);
  void UpdateSizeToSafeArea(Rect safeArea, Vec2 screenSize);
  void OnResulotionChange(const ResolutionChangeEvent& e);
  void AssertOnAwake(RectTransform*) {}

  void onEnabled() override;
  void onDisabled() override;

 private:
  Callback<void(const ResolutionChangeEvent&)> listener_;
  Rect _lastSafeArea;  // as they were applied
  Vec2 _lastScreenSize{0};
  static const ListenerId renewing_;
};

// Notices that the size of the screen has changed, and tells: first the UI manager, then the
// listeners of the event, then the scripts. Stands on an object that stays.
class ScreenResolutionDetecter final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<ScreenResolutionDetecter>& c);
  ScreenResolutionDetecter();

  void FixUIOverlap();
  void OnScreenResolutionChange(int32_t oldWidth, int32_t oldHeight, int32_t newWidth,
                                int32_t newHeight);

  void onCreated() override;
  void onUpdate() override;

 private:
  int32_t _lastWidth = 0, _lastHeight = 0;
};

// Lets a background that is larger than usual screens cover the unusual ones as well.
class BigBackgroundAdapter final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<BigBackgroundAdapter>& c);
  BigBackgroundAdapter();

  // The size of backgrounds that aren't rectangles.
  static inline float GoReferenceWidth = 2340, GoReferenceHeight = 1420;

  void DoFitScreen();
  void OnResolutionChange(const ResolutionChangeEvent& e);

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;

 private:
  Callback<void(const ResolutionChangeEvent&)> listener_;
  float _rectWidthOriginal = 0, _rectHeightOriginal = 0;
};

}  // namespace kvrn
