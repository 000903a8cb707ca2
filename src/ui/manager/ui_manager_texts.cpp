// Language, texts, time.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeTexts(Class<UIManager>&) {}

}  // namespace kvrn
