/*
 * Describes the waitable base type; derived classes answer its readiness property.
 */
#include "engine/object/waitable.h"

namespace engine {

void Waitable::describe(Class<Waitable>& c) {
  c.name("Waitable").base<Object>();
  c.property<&Waitable::isReady>();
}

}  // namespace engine
