// Models in images.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeModelViews(Class<UIManager>&) {}

}  // namespace kvrn
