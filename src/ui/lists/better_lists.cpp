/*
 * Makes rows and cells for a scroller and lets scripts fill them: the scroller asks for a holder,
 * binds it to an item and later recycles it, and the overrides here pass these steps on to
 * notifyCallback. Lists and grids share one base for drags, pull-to-refresh and recycling. Many
 * script-facing methods first look for a hotfix, which replaces the whole body when it is set.
 * Sizes asked for while rows are filled wait in a map until the late update, because the list must
 * not change in the middle of a fill. Listeners added when a list is enabled are taken away when
 * it is disabled.
 */
#include "ui/lists/better_lists.h"

#include "engine/canvas/fit_to_content.h"
#include "net/http/web_texture_image.h"
#include "ui/lists/components_below.h"

namespace kvrn {

using Helper = QGUILoopListViewHelper;

// --- Rows ---

void MutableBetterListItemViewsHolder::collectViews() {
  // The fitter has to be looked up first, because unmarkForRebuild does nothing while
  // ContentSizeFitter is null. A row without a fitter keeps null here, and both mark methods then
  // leave it alone.
  ContentSizeFitter = root->get<FitToContent>();
  unmarkForRebuild();
}

void MutableBetterListItemViewsHolder::markForRebuild() {
  if (ContentSizeFitter) ContentSizeFitter->setEnabled(true);
}

void MutableBetterListItemViewsHolder::unmarkForRebuild() {
  if (ContentSizeFitter) ContentSizeFitter->setEnabled(false);
}

void NestedListItemViewsHolder::collectViews() {
  MutableBetterListItemViewsHolder::collectViews();
  // A first try at finding the inner list; NestedListScrollView::bind tries again after each fill.
  UpdateViews(itemIndex);
}

void NestedListItemViewsHolder::UpdateViews(int32_t) {
  // Once the list is found the path is not walked again. Without a root or without that child the
  // field stays null, and a later call can still succeed.
  if (ChildListBrask || !root) return;
  Transform* child = root->transform().find("Bg/ShieldListRoot/ShieldList/ScrollView");
  if (child) ChildListBrask = child->object().get<NestedListScrollViewChildList>();
}

// What CellHolder finds comes first; the ScalePivot child is used only when that is null. The
// result can still be null, when there is no root or no such child.
RectTransform* BetterGridItemViewsHolder::findViews() const {
  if (RectTransform* views = CellHolder::findViews()) return views;
  Transform* pivot = root ? root->transform().find("ScalePivot") : nullptr;
  return pivot ? pivot->rect() : nullptr;
}

// --- What lists and grids have in common ---

void ScriptedList::onCreated() {
  pullToRefreshComponent = object().getOrAdd<BetterScrollViewRefreshComponent>();
  // The refresh component gets the same notifyCallback object as the rows, so the script hears of
  // both in one place.
  pullToRefreshComponent->Attach(&transform(), notifyCallback);
  startUp();
}

void ScriptedList::onBeginDrag(PointerEvent* event) {
  // Taken before the base call, which may hand the drag to another object; comparing afterwards
  // shows whether that happened.
  const Ref<SceneObject> target = event ? event->dragTarget : nullptr;
  ListScroller::onBeginDrag(event);
  // A drag across the list belongs to the one around it now: its end will not be heard here.
  if (event && event->dragTarget != target) return;
  if (pullToRefreshComponent) pullToRefreshComponent->OnBeginDrag(event);
}

void ScriptedList::onDrag(PointerEvent* event) {
  ListScroller::onDrag(event);
  if (pullToRefreshComponent) pullToRefreshComponent->OnDrag(event);
}

void ScriptedList::onEndDrag(PointerEvent* event) {
  ListScroller::onEndDrag(event);
  if (pullToRefreshComponent) pullToRefreshComponent->OnEndDrag(event);
}

// Those who fill rows may have ended the list by then.
void ScriptedList::tellLateUpdate() {
  if (isActive()) notifyCallback->tell<&Helper::OnLateUpdateCallback>();
}

// Works only on a row that can be seen: a missing or inactive root, or a scale of almost nothing,
// gives false before anything is touched. A scale of (0, 0, 0) has length 0 and stops here, while
// (1, 1, 1) has about 1.73 and goes on.
bool ScriptedList::recycleViews(const RowHolder& holder) {
  const Ref<SceneObject> row = holder.root;
  if (!row || !row->activeSelf()) return false;
  if (glm::length(row->transform().localScale()) < 1e-5f) return false;
  // Images are cleaned before the script is told, so an image it sets in OnRecycleCallback is not
  // wiped again.
  forEachBelow<WebTextureImage>(*row, Search::ActiveOnly,
                                [](WebTextureImage& image) { image.CleanMaterialAndImage(); });
  notifyCallback->tell<&Helper::OnRecycleCallback>(row.get(), holder.itemIndex);
  return true;
}

// --- AbstractBetterListView ---

AbstractBetterListView::AbstractBetterListView() {
  // Runs while only this base part exists. Members of derived lists, such as OnItemsUpdated, are
  // not built yet, and virtual calls do not reach their overrides.
  if (auto& fix = constructorHotfix<AbstractBetterListView>) fix(this);
}

void AbstractBetterListView::Fill(int32_t count) {
  if (auto& fix = hotfix<&AbstractBetterListView::Fill>) return fix(this, count);
  resetCount(count);
}

void AbstractBetterListView::Refresh(int32_t itemIndex) {
  if (auto& fix = hotfix<&AbstractBetterListView::Refresh>) return fix(this, itemIndex);
  // No holder means the item is out of view, and nothing is done. The cast holds because
  // makeHolder is final here and returns what CreateViewsHolder gives. The script is told
  // directly, without passing through bind or UpdateViewsHolder.
  auto* holder = static_cast<BetterListItemViewsHolder*>(findHolder(itemIndex));
  if (holder) notifyCallback->tell<&Helper::UpdateListItem>(holder);
}

void AbstractBetterListView::ScrollTo(int32_t itemIndex, float normalizedOffsetFromViewportStart,
                                      float normalizedPositionOfItemPivotToUse) {
  if (auto& fix = hotfix<&AbstractBetterListView::ScrollTo>) {
    return fix(this, itemIndex, normalizedOffsetFromViewportStart,
               normalizedPositionOfItemPivotToUse);
  }
  // With 0.5 for both values the middle of the item is asked to meet the middle of the view: an
  // item 100 long in a view of 400 would start at 0.5 * 400 - 0.5 * 100 = 150.
  scrollTo(itemIndex, normalizedOffsetFromViewportStart, normalizedPositionOfItemPivotToUse);
}

bool AbstractBetterListView::SmoothScrollTo(int32_t itemIndex, float duration,
                                            float normalizedOffsetFromViewportStart,
                                            float normalizedPositionOfItemPivotToUse,
                                            const Callback<bool(float)>& onProgress,
                                            const Callback<void()>& onDone,
                                            bool overrideCurrentScrollingAnimation) {
  if (auto& fix = hotfix<&AbstractBetterListView::SmoothScrollTo>) {
    return fix(this, itemIndex, duration, normalizedOffsetFromViewportStart,
               normalizedPositionOfItemPivotToUse, onProgress, onDone,
               overrideCurrentScrollingAnimation);
  }
  return smoothScrollTo(itemIndex, duration, normalizedOffsetFromViewportStart,
                        normalizedPositionOfItemPivotToUse, onProgress, onDone,
                        overrideCurrentScrollingAnimation);
}

void AbstractBetterListView::RequestChangeSize(int32_t itemIndex, float size) {
  if (auto& fix = hotfix<&AbstractBetterListView::RequestChangeSize>) {
    return fix(this, itemIndex, size);
  }
  // Resizes within the call, whereas the next method leaves the resize to onLateUpdate.
  resizeItem(itemIndex, size, true);
}

void AbstractBetterListView::RequestChangeSizeOnUpdateItem(int32_t itemIndex, float size) {
  if (auto& fix = hotfix<&AbstractBetterListView::RequestChangeSizeOnUpdateItem>) {
    return fix(this, itemIndex, size);
  }
  // One entry per item, so the last request wins: 120 and then 90 for item 3 leaves 90.
  _changeSizeRequest[itemIndex] = size;
  keepSize(itemIndex);
}

Ref<BetterListItemViewsHolder> AbstractBetterListView::CreateViewsHolder(int32_t itemIndex) {
  if (auto& fix = hotfix<&AbstractBetterListView::CreateViewsHolder>) return fix(this, itemIndex);
  // Derived lists choose the kind of row by overriding newHolder; the rest of the setup is the
  // same for them all.
  auto holder = newHolder();
  holder->initialize(parameters.rowTemplate, parameters.content, itemIndex);
  return holder;
}

void AbstractBetterListView::UpdateViewsHolder(
    const Ref<BetterListItemViewsHolder>& newOrRecycled) {
  if (auto& fix = hotfix<&AbstractBetterListView::UpdateViewsHolder>) {
    return fix(this, newOrRecycled);
  }
  notifyCallback->tell<&Helper::UpdateListItem>(newOrRecycled.get());
}

void AbstractBetterListView::OnBeforeRecycleOrDisableViewsHolder(
    const Ref<BetterListItemViewsHolder>& inRecycleBinOrVisible, int32_t newItemIndex) {
  if (auto& fix = hotfix<&AbstractBetterListView::OnBeforeRecycleOrDisableViewsHolder>) {
    return fix(this, inRecycleBinOrVisible, newItemIndex);
  }
  // The index is read before recycleViews runs script code, so the erase below does not depend on
  // what that code does to the holder. If item 5 has a size of 200 waiting and its visible row is
  // recycled first, the request is dropped and onLateUpdate does not resize it. When recycleViews
  // returns false the request stays.
  const int32_t index = inRecycleBinOrVisible->itemIndex;
  if (recycleViews(*inRecycleBinOrVisible)) _changeSizeRequest.erase(index);
}

void AbstractBetterListView::bind(RowHolder* holder) {
  // Goes through UpdateViewsHolder instead of telling the script itself, so that a hotfix there
  // also covers binding.
  UpdateViewsHolder(static_cast<BetterListItemViewsHolder*>(holder));
}

void AbstractBetterListView::recycle(RowHolder* holder, int newIndex) {
  OnBeforeRecycleOrDisableViewsHolder(static_cast<BetterListItemViewsHolder*>(holder), newIndex);
}

Ref<BetterListItemViewsHolder> AbstractBetterListView::newHolder() const {
  return make<BetterListItemViewsHolder>();
}

void AbstractBetterListView::tellPositions() {
  // The id is kept for onDisabled. The listener holds a bare this and is added at each enabling,
  // so without the removal a list enabled twice would report each position twice.
  positions_ = positionChanged->add([this](double position) {
    notifyCallback->tell<&Helper::OnScrollPositionChangedCallback>(position);
  });
}

void AbstractBetterListView::tellSnapping() {
  // Looked up until found, then kept. A list without a snapper adds no listeners here, and
  // onDisabled relies on the same null to skip their removal.
  if (!snapper_) snapper_ = object().get<ListSnapper>();
  if (!snapper_) return;
  snapStarted_ = snapper_->started->add(
      [this] { notifyCallback->tell<&Helper::OnSnappingStartedCallback>(); });
  snapEnded_ =
      snapper_->ended->add([this] { notifyCallback->tell<&Helper::OnSnappingEndedOrCancelled>(); });
}

void AbstractBetterListView::onDisabled() {
  ScriptedList::onDisabled();
  // Comes before the snapper check, because positions are also listened to in lists that have no
  // snapper.
  positionChanged->remove(positions_);
  if (!snapper_) return;
  snapper_->started->remove(snapStarted_);
  snapper_->ended->remove(snapEnded_);
}

void AbstractBetterListView::onLateUpdate() {
  ScriptedList::onLateUpdate();
  // Rows may have been filled in the base call, and the script that fills them can have switched
  // the list off.
  if (!isActive()) return;
  // What rows ask for while they are filled again has time until the next frame.
  for (auto [index, size] : std::exchange(_changeSizeRequest, {})) {
    // The loop walks a map already moved out of _changeSizeRequest, which is empty by now. A row
    // filled by this call can therefore file a new request without disturbing the loop. The map is
    // ordered by index, so requests for 7, 2 and 5 are carried out as 2, 5, 7.
    resizeItem(index, size, true, true, true, true);
  }
}

// --- BetterListView and NestedListScrollViewChildList ---

void BetterListView::onEnabled() {
  tellSnapping();
  tellPositions();
}

void BetterListView::onLateUpdate() {
  AbstractBetterListView::onLateUpdate();
  // Told last, so the script finds the sizes it asked for already passed to resizeItem.
  tellLateUpdate();
}

void NestedListScrollViewChildList::onEnabled() {
  tellSnapping();
  tellPositions();
}

void NestedListScrollViewChildList::onStarted() {
  startUp();
  // Told after startUp, so what the script does in OnStartCallback meets a list that has been
  // started up.
  notifyCallback->tell<&Helper::OnStartCallback>();
}

// --- MutableBetterListView and NestedListScrollView ---

void ElasticListView::Fill(int32_t count) {
  // Elasticity is off from a refill until a drag or a script turns it on again.
  SetElasticMovement(false);
  AbstractBetterListView::Fill(count);
}

void ElasticListView::ChangeItemsCount(CountChange changeMode, int32_t itemsCount,
                                       int32_t indexIfInsertingOrRemoving,
                                       bool contentPanelEndEdgeStationary, bool keepVelocity) {
  // Takes the virtual way, so a change made by a script also raises OnItemsUpdated.
  changeCount(changeMode, itemsCount, indexIfInsertingOrRemoving, contentPanelEndEdgeStationary,
              keepVelocity);
}

void ElasticListView::changeCount(CountChange change, int count, int index, bool holdEndEdge,
                                  bool keepVelocity) {
  AbstractBetterListView::changeCount(change, count, index, holdEndEdge, keepVelocity);
  // Changing the count can fill rows, and the script doing so may destroy the list; the event must
  // not be raised on it then. Raised after the base call, it finds the change made.
  if (!destroyed()) OnItemsUpdated->raise();
}

void ElasticListView::SetElasticMovementByScrollDirection(PointerEvent* eventData) {
  // A null event, a sideways movement or a cleared flag leaves the elasticity as it was.
  if (!eventData || !DisableBottomPullElasticity || eventData->delta.y == 0) return;
  // A delta.y of -4 turns elasticity on, for the pull beyond the start; 4 turns it off, so the end
  // does not give way.
  SetElasticMovement(eventData->delta.y < 0);
}

void ElasticListView::onBeginDrag(PointerEvent* event) {
  if (DisableBottomPullElasticity)
    SetElasticMovementByScrollDirection(event);
  else
    SetElasticMovement(true);
  // Called after the elasticity is set, so the base handles this event with the new setting.
  AbstractBetterListView::onBeginDrag(event);
}

void ElasticListView::onDrag(PointerEvent* event) {
  // Decided again with each movement, so a drag that turns round also changes the elasticity. With
  // the flag cleared this does nothing, and the true set in onBeginDrag lasts.
  SetElasticMovementByScrollDirection(event);
  AbstractBetterListView::onDrag(event);
}

void ElasticListView::onLateUpdate() {
  AbstractBetterListView::onLateUpdate();
  tellLateUpdate();
}

Ref<BetterListItemViewsHolder> MutableBetterListView::newHolder() const {
  return make<MutableBetterListItemViewsHolder>();
}

Ref<BetterListItemViewsHolder> NestedListScrollView::newHolder() const {
  return make<NestedListItemViewsHolder>();
}

void NestedListScrollView::bind(RowHolder* holder) {
  ElasticListView::bind(holder);
  // The script has just filled the row and may have brought the inner list with it, so the search
  // comes after the base call. The cast is checked because a hotfix of CreateViewsHolder may
  // supply another kind of holder.
  if (auto* nested = cast<NestedListItemViewsHolder>(holder))
    nested->UpdateViews(holder->itemIndex);
}

void ListViewPositionValue::onLateUpdate() {
  // Written in each late update, so while this component runs its position overrides what a drag
  // did. The list is looked up once, at creation; without one nothing happens.
  if (list_) list_->setNormalizedPosition(position);
}

// --- BetterGridView ---

BetterGridView::BetterGridView() {
  // The class is final, so the fix sees a grid with all its members built.
  if (auto& fix = constructorHotfix<BetterGridView>) fix(this);
}

void BetterGridView::Fill(int32_t count) {
  if (auto& fix = hotfix<&BetterGridView::Fill>) return fix(this, count);
  resetCount(count);
}

void BetterGridView::Refresh(int32_t itemIndex) {
  if (auto& fix = hotfix<&BetterGridView::Refresh>) return fix(this, itemIndex);
  // The lookup goes through GetHolder, so a hotfix of that method also decides what is refreshed.
  if (auto* cell = GetHolder(itemIndex)) notifyCallback->tell<&Helper::UpdateGridItem>(cell);
}

BetterGridItemViewsHolder* BetterGridView::GetHolder(int32_t idx) {
  if (auto& fix = hotfix<&BetterGridView::GetHolder>) return fix(this, idx);
  // The cast relies on makeHolder below, which makes no other kind of holder.
  return static_cast<BetterGridItemViewsHolder*>(findHolder(idx));
}

void BetterGridView::GridScrollTo(int32_t itemIndex, float normalizedOffsetFromViewportStart,
                                  float normalizedPositionOfItemPivotToUse) {
  if (auto& fix = hotfix<&BetterGridView::GridScrollTo>) {
    return fix(this, itemIndex, normalizedOffsetFromViewportStart,
               normalizedPositionOfItemPivotToUse);
  }
  scrollTo(itemIndex, normalizedOffsetFromViewportStart, normalizedPositionOfItemPivotToUse);
}

bool BetterGridView::GridSmoothScrollTo(int32_t itemIndex, float duration,
                                        float normalizedOffsetFromViewportStart,
                                        float normalizedPositionOfItemPivotToUse,
                                        const Callback<bool(float)>& onProgress,
                                        const Callback<void()>& onDone,
                                        bool overrideCurrentScrollingAnimation) {
  if (auto& fix = hotfix<&BetterGridView::GridSmoothScrollTo>) {
    return fix(this, itemIndex, duration, normalizedOffsetFromViewportStart,
               normalizedPositionOfItemPivotToUse, onProgress, onDone,
               overrideCurrentScrollingAnimation);
  }
  return smoothScrollTo(itemIndex, duration, normalizedOffsetFromViewportStart,
                        normalizedPositionOfItemPivotToUse, onProgress, onDone,
                        overrideCurrentScrollingAnimation);
}

Ref<RowHolder> BetterGridView::makeHolder(int index) {
  auto holder = make<BetterGridItemViewsHolder>();
  holder->initialize(parameters.rowTemplate, parameters.content, index);
  return holder;
}

void BetterGridView::bind(RowHolder* holder) {
  notifyCallback->tell<&Helper::UpdateGridItem>(static_cast<BetterGridItemViewsHolder*>(holder));
}

// The result is not needed: unlike a list, a grid has no waiting size requests to drop.
void BetterGridView::recycle(RowHolder* holder, int) { recycleViews(*holder); }

void BetterGridView::onLateUpdate() {
  ScriptedList::onLateUpdate();
  tellLateUpdate();
}

// --- Descriptions ---

void BetterListItemViewsHolder::describe(Class<BetterListItemViewsHolder>& c) {
  c.name("BetterListItemViewsHolder").base<RowHolder>();
  c.method<&BetterListItemViewsHolder::GetItemIndex>();
  c.property<&BetterListItemViewsHolder::Root>();
}

void MutableBetterListItemViewsHolder::describe(Class<MutableBetterListItemViewsHolder>& c) {
  c.name("MutableBetterListItemViewsHolder").base<BetterListItemViewsHolder>();
  c.field<&MutableBetterListItemViewsHolder::ContentSizeFitter>();
}

void NestedListItemViewsHolder::describe(Class<NestedListItemViewsHolder>& c) {
  c.name("NestedListItemViewsHolder").base<MutableBetterListItemViewsHolder>();
  c.field<&NestedListItemViewsHolder::ChildListBrask>();
  c.method<&NestedListItemViewsHolder::UpdateViews>();
}

void BetterGridItemViewsHolder::describe(Class<BetterGridItemViewsHolder>& c) {
  c.name("BetterGridItemViewsHolder").base<CellHolder>();
  c.method<&BetterGridItemViewsHolder::GetItemIndex>();
  c.property<&BetterGridItemViewsHolder::Root>();
}

void AbstractBetterListView::describe(Class<AbstractBetterListView>& c) {
  using List = AbstractBetterListView;
  // ScriptedList has no description of its own, so its fields are listed here and again for the
  // grid, and the base named is ListScroller.
  c.name("AbstractBetterListView").base<ListScroller>();
  c.field<&List::parameters>();
  // This field and the next are filled at run time, by the member initializer and by onCreated, so
  // neither is stored.
  c.field<&List::notifyCallback>().stored(false);
  c.field<&List::pullToRefreshComponent>().stored(false);
  c.methods<&List::Fill, &List::Refresh>();
  // The defaults belong to the last parameters: a script may call ScrollTo(12) and gets 0 for both
  // the offset and the pivot.
  c.method<&List::ScrollTo>().defaults({0, 0});
  c.method<&List::SmoothScrollTo>().defaults({0, 0, {}, {}, false});
  c.methods<&List::RequestChangeSize, &List::RequestChangeSizeOnUpdateItem,
            &List::CreateViewsHolder, &List::UpdateViewsHolder,
            &List::OnBeforeRecycleOrDisableViewsHolder>();
  c.state<&AbstractBetterListView::_changeSizeRequest>();
}

void BetterListView::describe(Class<BetterListView>& c) {
  c.name("BetterListView").base<AbstractBetterListView>();
}

void NestedListScrollViewChildList::describe(Class<NestedListScrollViewChildList>& c) {
  c.name("NestedListScrollViewChildList").base<AbstractBetterListView>();
}

// Shared by the two final classes, since ElasticListView is not described itself. The caller sets
// the name first; the members are taken through T so that they are registered for the class being
// described.
template <class T>
void ElasticListView::describeElastic(Class<T>& c) {
  c.template base<AbstractBetterListView>();
  c.template field<&T::DisableBottomPullElasticity>();
  c.template method<&T::ChangeItemsCount>();
  c.template method<&T::SetElasticMovement>();
  c.template method<&T::SetElasticMovementByScrollDirection>();
  describeEvent<&T::OnItemsUpdated>(c, "OnItemsUpdated", "itemsListeners");
}

void MutableBetterListView::describe(Class<MutableBetterListView>& c) {
  describeElastic(c.name("MutableBetterListView"));
}

void NestedListScrollView::describe(Class<NestedListScrollView>& c) {
  describeElastic(c.name("NestedListScrollView"));
}

void ListViewPositionValue::describe(Class<ListViewPositionValue>& c) {
  c.name("ListViewPositionValue").base<Component>();
  c.field<&ListViewPositionValue::position>();
}

void BetterGridView::describe(Class<BetterGridView>& c) {
  using Grid = BetterGridView;
  c.name("BetterGridView").base<ListScroller>();
  c.field<&Grid::parameters>();
  c.field<&Grid::notifyCallback>().stored(false);
  c.field<&Grid::pullToRefreshComponent>().stored(false);
  c.methods<&Grid::Fill, &Grid::Refresh, &Grid::GetHolder>();
  c.method<&Grid::GridScrollTo>().defaults({0, 0});
  // Five defaults for seven parameters: the index and the duration must be given.
  c.method<&Grid::GridSmoothScrollTo>().defaults({0, 0, {}, {}, false});
}

}  // namespace kvrn
