/*
 * Fills the rows of a loop list through the helper's callback, finds rows by index, and raises an
 * event when the list is pulled past its end and comes back. fillRow stamps a taken row with its
 * index in a ScrollID, GetItemGoByIndex searches by that stamp, and ResetID wipes it before it
 * notifies the scripts. LoopScrollRectBottomRefresh only watches the position of the LoopList on
 * its own object.
 */
#include "ui/lists/loop_lists.h"

#include "core/script/lua_notify_handler.h"
#include "ui/controls/head_comp.h"
#include "ui/lists/components_below.h"

namespace kvrn {

// --- QGUILoopListView ---

void QGUILoopListView::fillRow(Transform& row, int index, bool isTaken) {
  bool isInited = false;
  if (isTaken) {
    auto* id = row.object().get<ScrollID>();
    // A row without a ScrollID is new; one that is used again still has it. The index is written
    // before the callback runs, so the scripts can already find the row by it.
    isInited = !id;
    if (!id) id = row.object().add<ScrollID>();
    id->id = index;
  }
  const auto& fill = qGUILoopListViewHelper->InstantiateItemByIndex;
  if (fill) return fill(index, isInited, &row.object());
  if (!std::exchange(isReported_, true)) {
    D::LogError("InstantiateItemByIndex is not set: nobody fills the rows of " + name(), this);
  }
}

void QGUILoopListView::UpdateLoopListItem(int32_t CurCount, bool bNeedRefill, int32_t offset,
                                          bool animate, float initX) {
  // Set first, so that both ways find the new count. The other arguments matter to a refill alone.
  totalCount = CurCount;
  if (bNeedRefill)
    refill(offset, animate, initX);
  else
    refresh();
}

SceneObject* QGUILoopListView::GetItemGoByIndex(int32_t index) {
  SceneObject* row = nullptr;
  forEachBelow<ScrollID>(object(), Search::ActiveOnly, [&](ScrollID& id) {
    if (!row && id.id == index) row = &id.object();
  });
  return row;
}

SceneObject* QGUILoopListView::OpGetItemGoByIndex(int32_t index) {
  // Spares the search for what is out of view: with rows 4 to 9 shown, 3 and 10 answer null at
  // once, while 9 is still searched for.
  return index < firstShown || index > endShown ? nullptr : GetItemGoByIndex(index);
}

void QGUILoopListView::ModifyPrefab(const Ref<SceneObject>& obj) {
  if (obj) source.rowTemplate = obj;
}

void QGUILoopListView::ModifyPrefabName(const std::string& name) {
  if (source.rowTemplate) source.rowTemplate->setName(name);
}

void QGUILoopListView::ResetContentPos() {
  if (content) content->setLocalPosition(Vec3(0));
}

void QGUILoopListView::ResetContentPosY() {
  if (content) content->setLocalPosition({content->localPosition().x, 0, 0});
}

// --- ScrollID ---

void ScrollID::ResetID() {
  // From here on, a search for the old index no longer finds this row.
  id = -1;
  forEachBelow<HeadComp>(object(), Search::InactiveToo,
                         [](HeadComp& head) { head.ResetResources(); });
  notify<&LuaNotifyHandler::OnRecycleLoopScrollRectItem>(templateType, &object());
}

// --- LoopScrollRectBottomRefresh ---

LoopScrollRectBottomRefresh::LoopScrollRectBottomRefresh() {
  if (auto& fix = constructorHotfix<LoopScrollRectBottomRefresh>) fix(this);
}

void LoopScrollRectBottomRefresh::onCreated() { _loopScrollRect = object().get<LoopList>(); }

void LoopScrollRectBottomRefresh::onUpdate() {
  if (!_loopScrollRect) return;
  const float position = _loopScrollRect->normalizedPosition().y;
  const float previous = std::exchange(_previousPos, position);
  // Moving on beyond 1 arms it, turning back fires it. With a BOTTOM_OFFSET of 0.1, the positions
  // 1, 1.05, 1.02 arm at 1.05 and fire at 1.02; going on to 1 does nothing, as the flag is down. A
  // step back that lands below 0.9 doesn't fire and leaves the flag up.
  if (position > previous && position > 1) {
    _leavedBottom = true;
  } else if (position < previous && position >= 1 - BOTTOM_OFFSET && _leavedBottom) {
    _leavedBottom = false;
    onRefreshAction->raise();
  }
}

// --- Descriptions ---

void QGUILoopListView::describe(Class<QGUILoopListView>& c) {
  using List = QGUILoopListView;
  c.name("QGUILoopListView").base<LoopList>();
  c.field<&List::qGUILoopListViewHelper>().stored(false);
  c.methods<&List::UpdateLoopListItem, &List::ClearList, &List::DeleteList, &List::GetItemGoByIndex,
            &List::OpGetItemGoByIndex, &List::GetItemTypeStart, &List::GetItemTypeEnd,
            &List::ModifyPrefab, &List::ModifyPrefabName, &List::ResetContentPos,
            &List::ResetContentPosY>();
}

void ScrollID::describe(Class<ScrollID>& c) {
  c.name("ScrollID").base<Component>().implements<RowListener>();
  c.field<&ScrollID::id>().stored(false);
  c.field<&ScrollID::templateType>();
  c.method<&ScrollID::ResetID>();
}

void LoopScrollRectBottomRefresh::describe(Class<LoopScrollRectBottomRefresh>& c) {
  c.name("LoopScrollRectBottomRefresh").base<Component>();
  c.field<&LoopScrollRectBottomRefresh::BOTTOM_OFFSET>();
  describeEvent<&LoopScrollRectBottomRefresh::onRefreshAction>(c, "onRefreshAction",
                                                               "refreshListeners");
  c.state<&LoopScrollRectBottomRefresh::_loopScrollRect, &LoopScrollRectBottomRefresh::_previousPos,
          &LoopScrollRectBottomRefresh::_leavedBottom>();
}

}  // namespace kvrn
