// Groups of widgets, component switches.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeGroups(Class<UIManager>&) {}

}  // namespace kvrn
