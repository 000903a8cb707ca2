/*
 * Describes the helper to the engine, so that scripts can create one and set the callbacks that
 * lists call through tell.
 */
#include "ui/lists/loop_list_view_helper.h"

#include "ui/lists/better_lists.h"

namespace kvrn {

void QGUILoopListViewHelper::describe(Class<QGUILoopListViewHelper>& c) {
  using Helper = QGUILoopListViewHelper;
  c.name("QGUILoopListViewHelper").base<Object>().constructor<>();
  // A callback added to the class has to be named here as well for the scripts to reach it.
  c.fields<&Helper::InstantiateItemByIndex, &Helper::UpdateListItem, &Helper::UpdateGridItem,
           &Helper::OnBeginDragCallback, &Helper::OnDragCallback, &Helper::OnStartCallback,
           &Helper::OnLateUpdateCallback, &Helper::OnEndDragCallback,
           &Helper::OnBeginPullDragCallback, &Helper::OnPullDragCallback,
           &Helper::OnEndPullDragCallback, &Helper::OnRecycleCallback,
           &Helper::OnNewItemShowCallback, &Helper::OnSnappingStartedCallback,
           &Helper::OnSnappingEndedOrCancelled, &Helper::OnScrollPositionChangedCallback>();
}

}  // namespace kvrn
