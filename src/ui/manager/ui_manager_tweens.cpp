// Tweens.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeTweens(Class<UIManager>&) {}

}  // namespace kvrn
