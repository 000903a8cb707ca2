// Sorting layers, orders and clipping.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeLayers(Class<UIManager>&) {}

}  // namespace kvrn
