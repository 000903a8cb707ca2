// The materials that particles began with, before others took their place.
#pragma once

#include "engine/render/material.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class ParticelMaterialAssets final : public Component {
 public:
  static void describe(Class<ParticelMaterialAssets>& c);

  std::vector<Ref<Material>> Assets;
};

}  // namespace kvrn
