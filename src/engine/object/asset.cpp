/*
 * Describes the class by name and base, without fields or methods.
 */
#include "engine/object/asset.h"

namespace engine {

void Asset::describe(Class<Asset>& c) { c.name("Asset").base<Object>(); }

}  // namespace engine
