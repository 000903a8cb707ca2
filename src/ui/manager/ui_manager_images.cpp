// Assets in images.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeImages(Class<UIManager>&) {}

}  // namespace kvrn
