// Places of effects, small helpers.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeEffects(Class<UIManager>&) {}

}  // namespace kvrn
