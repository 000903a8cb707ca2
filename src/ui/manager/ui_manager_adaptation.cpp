// The reference size of the canvases.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeAdaptation(Class<UIManager>&) {}

}  // namespace kvrn
