#include "core/events.h"

namespace kvrn {

void ResolutionChangeEvent::describe(Class<ResolutionChangeEvent>& c) {
  c.name("ResolutionChangeEvent");
  c.field<&ResolutionChangeEvent::oldWidth>("oldWidth");
  c.field<&ResolutionChangeEvent::oldHeight>("oldHeight");
  c.field<&ResolutionChangeEvent::newWidth>("newWidth");
  c.field<&ResolutionChangeEvent::newHeight>("newHeight");
}

}  // namespace kvrn
