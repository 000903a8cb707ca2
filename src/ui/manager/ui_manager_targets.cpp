// What the scripts' cameras draw to.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeTargets(Class<UIManager>&) {}

}  // namespace kvrn
