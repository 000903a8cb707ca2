// Materials, animators.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeMaterials(Class<UIManager>&) {}

}  // namespace kvrn
