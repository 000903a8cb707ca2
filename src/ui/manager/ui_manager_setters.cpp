// Texts, places and values of widgets.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeSetters(Class<UIManager>&) {}

}  // namespace kvrn
