// Colours and effects of widgets.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeColors(Class<UIManager>&) {}

}  // namespace kvrn
