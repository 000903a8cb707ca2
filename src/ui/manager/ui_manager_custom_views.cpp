// Model views of the scripts' making.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeCustomViews(Class<UIManager>&) {}

}  // namespace kvrn
