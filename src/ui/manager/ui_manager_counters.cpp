// Number counters, coordinates, pointer hits.
#include "ui/manager/ui_manager.h"

namespace kvrn {

void UIManager::describeCounters(Class<UIManager>&) {}

}  // namespace kvrn
