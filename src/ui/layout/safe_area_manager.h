// The part of the screen that windows may use.
#pragma once

#include "engine/base/geometry.h"
#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// What the scripts say about a device: false leaves it to the device itself. In pixels from the
// bottom left.
using IsSafaAreaDelegate =
    Callback<bool(InOut<float> x, InOut<float> y, InOut<float> width, InOut<float> height)>;

class SafeAreaManager final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<SafeAreaManager>& c);
  SafeAreaManager();

  static SafeAreaManager* Instance();

  void SetupSafeAreaDelegate(const IsSafaAreaDelegate& luaDelegate);

  // In pixels, as high as the screen. Both sides keep the distance that the wider cut-out needs.
  Rect GetSafeArea();
  // Something is cut out of a side.
  bool IsNotchDevice();

  // The corners of an area as shares of the screen.
  Vec2 GetAnchorMin(Rect safeArea, Vec2 screenSize);
  Vec2 GetAnchorMax(Rect safeArea, Vec2 screenSize);
  // What is left free, in pixels: left and right, bottom and top.
  Vec2 GetHorizontalOffsetPixel();
  Vec2 GetVerticalOffsetPixel();

 private:
  Rect GetSafeAreaDefault();
  Rect GetScreenSafeArea();
  Rect FixSafeAreaTopBottom(Rect safeArea);

  IsSafaAreaDelegate _isSafaAreaDelegate;
};

}  // namespace kvrn
