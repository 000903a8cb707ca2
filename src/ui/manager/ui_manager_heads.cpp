// Player heads, toggles and others.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeHeads(Class<UIManager>&) {}

}  // namespace kvrn
