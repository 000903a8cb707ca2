// Scene objects and UI effects.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeObjects(Class<UIManager>&) {}

}  // namespace kvrn
