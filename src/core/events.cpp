/*
 * Describes the resolution notice to the object system, with the old and new sizes as its fields.
 */
#include "core/events.h"

namespace kvrn {

void ResolutionChangeEvent::describe(Class<ResolutionChangeEvent>& c) {
  c.name("ResolutionChangeEvent");
  c.fields<&ResolutionChangeEvent::oldWidth, &ResolutionChangeEvent::oldHeight,
           &ResolutionChangeEvent::newWidth, &ResolutionChangeEvent::newHeight>();
}

}  // namespace kvrn
