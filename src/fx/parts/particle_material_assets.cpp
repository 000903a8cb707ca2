/*
 * Registers the component and its list of materials by name for the engine.
 */
#include "fx/parts/particle_material_assets.h"

namespace kvrn {

void ParticelMaterialAssets::describe(Class<ParticelMaterialAssets>& c) {
  c.name("ParticelMaterialAssets").base<Component>();
  c.field<&ParticelMaterialAssets::Assets>();
}

}  // namespace kvrn
