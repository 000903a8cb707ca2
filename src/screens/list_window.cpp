/*
 * Refreshes, refills and clears the long lists of windows, and tells when one is at its end.
 */
#include "screens/list_window.h"

#include "core/helpers/extensions.h"

namespace kvrn {

void showRows(const Ref<LoopList>& list, size_t count, bool bNeedRefill, int32_t offset,
              bool animate) {
  // Set before the refresh, which goes by it. `list` must not be null here.
  list->totalCount = static_cast<int>(count);
  list->refresh();
  if (bNeedRefill && list) list->refill(offset, animate);
}

void refreshRows(const Ref<LoopList>& list) {
  if (list && list->object().isActive()) list->refresh();
}

void clearRows(const Ref<LoopList>& list) {
  if (list && list->object().isActive()) list->clearRows();
}

bool isAtBottom(const Ref<LoopList>& list, SceneObject& window) {
  return list->normalizedPosition().y >= 1 && Extensions::FilterLoopRectBottom(&window);
}

}  // namespace kvrn
