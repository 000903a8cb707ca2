// Functions on events of widgets.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeCallbacks(Class<UIManager>&) {}

}  // namespace kvrn
