// Making and setting up widgets.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeWidgets(Class<UIManager>&) {}

}  // namespace kvrn
