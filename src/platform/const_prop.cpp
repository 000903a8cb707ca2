/*
 * Describes the constants of ConstProp by expanding its name lists, so that a constant added to a
 * list is described too.
 */
#include "platform/const_prop.h"

#include "engine/object/description.h"

namespace kvrn {

void ConstProp::describe(Class<ConstProp>& c) {
  c.name("HxPlexaSdk.Motor3d.ConstProp");
#define FIELD(name, ...) c.field<&ConstProp::name>();
  CONST_PROP_NAMES(FIELD)
  CONST_PROP_TEXTS(FIELD)
  CONST_PROP_NUMBERS(FIELD)
#undef FIELD
  c.field<&ConstProp::C_MAX_PRICE>();
}

}  // namespace kvrn
