// Loads of a kind, copies for the scripts.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeLoads(Class<UIManager>&) {}

}  // namespace kvrn
