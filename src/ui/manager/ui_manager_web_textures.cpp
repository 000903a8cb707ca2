// Pictures from the web and of cards.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeWebTextures(Class<UIManager>&) {}

}  // namespace kvrn
