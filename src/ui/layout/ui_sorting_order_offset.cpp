/*
 * Gives a canvas the sorting layer of the canvas above and that one's order plus an offset, at the
 * start and whenever RefreshSortingOrder is called.
 */
#include "ui/layout/ui_sorting_order_offset.h"

#include "engine/canvas/canvas.h"

namespace kvrn {

void UISortingOrderOffset::RefreshSortingOrder() {
  // Searched for only while none is known.
  if (!above_) above_ = object().getAbove<Canvas>(Search::InactiveToo, false);
  auto* own = object().get<Canvas>();
  if (!above_ || !own || !own->ownSorting()) return;
  own->setSortingLayer(above_->sortingLayer());
  // Order 100 above and an offset of -5 give 95.
  own->setSortingOrder(above_->sortingOrder() + m_SortingOderrOffset);
}

void UISortingOrderOffset::describe(Class<UISortingOrderOffset>& c) {
  c.name("Kvrn.UI.UISortingOrderOffset").base<Component>();
  c.field<&UISortingOrderOffset::m_SortingOderrOffset>();
  c.method<&UISortingOrderOffset::RefreshSortingOrder>();
}

}  // namespace kvrn
