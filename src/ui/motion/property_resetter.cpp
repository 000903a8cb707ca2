#include "ui/motion/property_resetter.h"

namespace kvrn {

void PropertyResetter::describe(Class<PropertyResetter>& c) {
  c.name("PropertyResetter").base<Component>();
  c.field<&PropertyResetter::GroupName>();
}

}  // namespace kvrn
