#include "core/events.h"

namespace kvrn {

void ResolutionChangeEvent::describe(Class<ResolutionChangeEvent>& c) {
  c.name("ResolutionChangeEvent");
  c.field<&ResolutionChangeEvent::oldWidth>();
  c.field<&ResolutionChangeEvent::oldHeight>();
  c.field<&ResolutionChangeEvent::newWidth>();
  c.field<&ResolutionChangeEvent::newHeight>();
}

}  // namespace kvrn
