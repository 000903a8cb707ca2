// Moves along paths and curves.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describePaths(Class<UIManager>&) {}

}  // namespace kvrn
