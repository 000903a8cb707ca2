// A cover that is scratched off with the finger.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class UIEraserTexture : public Component {
 public:
  static void describe(Class<UIEraserTexture>& c) { c.name("UIEraserTexture").base<Component>(); }
};

// Also scratches by itself.
class UIEraserTextureAutoOpt final : public UIEraserTexture {
 public:
  static void describe(Class<UIEraserTextureAutoOpt>& c) {
    c.name("UIEraserTextureAutoOpt").base<UIEraserTexture>();
  }
};

}  // namespace kvrn
