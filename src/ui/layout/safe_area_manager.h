// The part of the screen that windows may use.
#pragma once

#include "engine/base/geometry.h"
#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class SafeAreaManager final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<SafeAreaManager>& c);
  SafeAreaManager();

  static SafeAreaManager* Instance();

  // In pixels, as high as the screen. Both sides keep the distance that the wider cut-out needs.
  Rect GetSafeArea();

 private:
  Rect FixSafeAreaTopBottom(Rect safeArea);
};

}  // namespace kvrn
