// Finding widgets.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeFinders(Class<UIManager>&) {}

}  // namespace kvrn
