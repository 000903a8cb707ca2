#include "ui/lists/loop_list_view_helper.h"

#include "ui/lists/better_lists.h"

namespace kvrn {

void QGUILoopListViewHelper::describe(Class<QGUILoopListViewHelper>& c) {
  using Helper = QGUILoopListViewHelper;
  c.name("QGUILoopListViewHelper").base<Object>().constructor<>();
  c.field<&Helper::InstantiateItemByIndex>();
  c.field<&Helper::UpdateListItem>();
  c.field<&Helper::UpdateGridItem>();
  c.field<&Helper::OnBeginDragCallback>();
  c.field<&Helper::OnDragCallback>();
  c.field<&Helper::OnStartCallback>();
  c.field<&Helper::OnLateUpdateCallback>();
  c.field<&Helper::OnEndDragCallback>();
  c.field<&Helper::OnBeginPullDragCallback>();
  c.field<&Helper::OnPullDragCallback>();
  c.field<&Helper::OnEndPullDragCallback>();
  c.field<&Helper::OnRecycleCallback>();
  c.field<&Helper::OnNewItemShowCallback>();
  c.field<&Helper::OnSnappingStartedCallback>();
  c.field<&Helper::OnSnappingEndedOrCancelled>();
  c.field<&Helper::OnScrollPositionChangedCallback>();
}

}  // namespace kvrn
