/*
 * Keeps a list of rows that are copied from templates or handed in, and fades rows in one after
 * the other. New rows go to the end of m_ItemList, whose order gives the indexes; with `animate`,
 * the row's ItemAnimatorControllerBase, if it has one, is started with that index. The animators
 * turn the index into a delay and run tweens on the row's FadeGroup, which they look up when
 * created. The list's methods for the scripts first look for a hotfix; if one is set, it runs in
 * place of the body.
 */
#include "ui/lists/list_views.h"

#include "engine/canvas/fade_group.h"
#include "engine/frame/transform_tweens.h"

namespace kvrn {

// --- QGUIListView ---

QGUIListView::QGUIListView() {
  if (auto& fix = constructorHotfix<QGUIListView>) fix(this);
}

static void animateRow(SceneObject& row, int32_t index) {
  if (auto* animation = row.get<ItemAnimatorControllerBase>()) animation->StartAnimator(index);
}

SceneObject* QGUIListView::AddItemFromTemplate(InOut<int32_t> idx, bool animate) {
  if (auto& fix = hotfix<&QGUIListView::AddItemFromTemplate>) return fix(this, idx, animate);
  return AddItemFromTemplate2(m_ItemTemplate, idx, animate);
}

SceneObject* QGUIListView::AddItemFromTemplate2(const Ref<SceneObject>& itemTemplate,
                                                InOut<int32_t> idx, bool animate) {
  if (auto& fix = hotfix<&QGUIListView::AddItemFromTemplate2>) {
    return fix(this, itemTemplate, idx, animate);
  }
  const std::string name = itemTemplate->name();
  Ref<SceneObject> row;
  // Here the copy is made right below the list and AddItem isn't called, so neither its check for
  // a rectangle nor its reset of scale and position applies.
  if (AddItemFromTemplateOpt) {
    row = copy(itemTemplate, &transform());
    row->setActive(true);
    idx.value = GetItemCount();
    m_ItemList.push_back(row);
    if (animate) animateRow(*row, idx.value);
  } else {
    row = adoptCopy(itemTemplate, idx.value, animate);
  }
  // The fourth row of a template "Row" is named "Row3". Names aren't renewed: if one of three rows
  // is removed, the next new one ends in 2 again, so they needn't be unique.
  row->setName(name + std::to_string(idx.value));
  return row;
}

SceneObject* QGUIListView::AddItemFromTemplateDefaultShow(InOut<int32_t> idx, bool animate,
                                                          bool bDefaultShow) {
  if (auto& fix = hotfix<&QGUIListView::AddItemFromTemplateDefaultShow>) {
    return fix(this, idx, animate, bDefaultShow);
  }
  const Ref<SceneObject> row = adoptCopy(m_ItemTemplate, idx.value, animate);
  // Hidden only now, because AddItem sets the row active and starts its animation.
  if (!bDefaultShow) row->setActive(false);
  row->setName(m_ItemTemplate->name() + std::to_string(idx.value));
  return row;
}

SceneObject* QGUIListView::AddItemFromAdded(InOut<int32_t> idx, bool animate) {
  if (auto& fix = hotfix<&QGUIListView::AddItemFromAdded>) return fix(this, idx, animate);
  return adoptCopy(m_ItemAdded, idx.value, animate);
}

SceneObject* QGUIListView::adoptCopy(const Ref<SceneObject>& source, int32_t& idx, bool animate) {
  idx = -1;
  const Ref<SceneObject> row = copy(&*source);
  idx = AddItem(row, animate);
  return row;
}

int32_t QGUIListView::AddItem(SceneObject* newItem, bool animate) {
  if (auto& fix = hotfix<&QGUIListView::AddItem>) return fix(this, newItem, animate);
  if (!newItem || !newItem->transform().rect()) return -1;
  const Ref<SceneObject> row = newItem;
  Transform& place = row->transform();
  place.setParent(&transform());
  place.setLocalScale(Vec3(1));
  place.setLocalPosition(Vec3(0));
  row->setActive(true);
  const int32_t index = GetItemCount();
  m_ItemList.push_back(row);
  // Setting the row active can run code that destroys it, so it is tested again.
  if (animate && row) animateRow(*row, index);
  return index;
}

void QGUIListView::RemoveItem(SceneObject* item) {
  if (auto& fix = hotfix<&QGUIListView::RemoveItem>) return fix(this, item);
  if (!item) return;
  // Rows after it now have an index one lower. An object with a rectangle is destroyed even if it
  // wasn't in the list.
  std::erase(m_ItemList, item);
  if (item->transform().rect()) destroy(item);
}

void QGUIListView::ClearList() {
  if (auto& fix = hotfix<&QGUIListView::ClearList>) return fix(this);
  // The list is emptied before the loop, so code that runs while a row is hidden or destroyed
  // finds it empty and can add rows without disturbing the loop.
  for (const auto& row : std::exchange(m_ItemList, {})) {
    if (row) row->setActive(false);
    destroy(row);
  }
}

ScriptTable QGUIListView::RemoveAllItem() {
  if (auto& fix = hotfix<&QGUIListView::RemoveAllItem>) return fix(this);
  // From the last child down, since each move takes a child away and would shift the indexes after
  // it. The children become siblings of the list.
  for (int i = transform().childCount() - 1; i >= 0; --i) {
    transform().child(i)->setParent(transform().parent());
  }
  const ScriptTable rows = GetItemListGameObject();
  for (const auto& row : std::exchange(m_ItemList, {})) {
    if (row) row->setActive(false);
  }
  return rows;
}

ScriptTable QGUIListView::GetItemListGameObject() {
  if (auto& fix = hotfix<&QGUIListView::GetItemListGameObject>) return fix(this);
  ScriptTable rows = ScriptTable::create();
  // The keys begin at 0 too, so Lua's ipairs, which begins at 1, would leave out the first row.
  for (int32_t i = 0; i < GetItemCount(); ++i) rows.set(i, m_ItemList[i].get());
  return rows;
}

SceneObject* QGUIListView::GetItemByIdx(int32_t idx) {
  if (auto& fix = hotfix<&QGUIListView::GetItemByIdx>) return fix(this, idx);
  return idx >= 0 && idx < GetItemCount() ? m_ItemList[idx].get() : nullptr;
}

int32_t QGUIListView::GetItemCount() {
  if (auto& fix = hotfix<&QGUIListView::GetItemCount>) return fix(this);
  return static_cast<int32_t>(m_ItemList.size());
}

void QGUIListView::RefreshAnimator() {
  if (auto& fix = hotfix<&QGUIListView::RefreshAnimator>) return fix(this);
  // Works on a copy, in case an animation that starts changes the list.
  const auto rows = m_ItemList;
  for (size_t i = 0; i < rows.size(); ++i) {
    auto* animation = rows[i] ? rows[i]->get<ItemAnimatorControllerBase>() : nullptr;
    if (!animation) return;
    animation->StartAnimator(static_cast<int32_t>(i));
  }
}

void QGUIListView::SetAnchoredPosition(Vec2 pos) {
  if (auto& fix = hotfix<&QGUIListView::SetAnchoredPosition>) return fix(this, pos);
  if (RectTransform* rect = transform().rect()) rect->setAnchoredPosition(pos);
}

void QGUIListView::SetAnchoredPositionWithDelta(Vec2 delta) {
  if (auto& fix = hotfix<&QGUIListView::SetAnchoredPositionWithDelta>) return fix(this, delta);
  if (RectTransform* rect = transform().rect()) {
    rect->setAnchoredPosition(rect->anchoredPosition() + delta);
  }
}

// --- How rows appear ---

void ItemAnimatorControllerBase::StartAnimator(int32_t) {
  // A kind of animation that doesn't override this fails at its first start instead of silently
  // doing nothing.
  throw std::logic_error("ItemAnimatorControllerBase::StartAnimator");
}

static void stopTween(Ref<Tween>& tween) {
  if (tween) tween->kill();
  tween = nullptr;
}

static Ref<Tween> startTween(Ref<Tween> tween, float delay, int ease) {
  tween->setDelay(delay);
  tween->setEase(ease);
  return tween;
}

static Ref<Tween> fadeIn(FadeGroup& group, int32_t milliseconds, float delay, int ease) {
  // Invisible from now on, not only once the delay is over.
  group.setAlpha(0);
  return startTween(tween<&FadeGroup::alpha, &FadeGroup::setAlpha>(
                        group, 1, static_cast<float>(milliseconds) / 1000),
                    delay, ease);
}

void ItemAnimatorControllerVertical::StartAnimator(int32_t animatorIndex) {
  if (!m_CanvasGroup) return;
  m_AnimatorIndex = animatorIndex;
  // Comes before the check of the index, as an earlier fade would go on changing the alpha that is
  // set there.
  stopTween(m_AnimatorTweener);
  if (animatorIndex > MaxAnimatorIndex) return m_CanvasGroup->setAlpha(1);
  // With the defaults, index 3 gives (0 + 3 * 100) / 1000 = 0.3 seconds. Row 5 starts at 0.5 s and
  // is fully there at 0.817 s, while row 6 shows at once. The product is a double, so large
  // settings can't overflow it, and a negative delay becomes 0.
  const double delay = (StartDelay + static_cast<double>(animatorIndex) * DelayPerItem) / 1000;
  m_AnimatorTweener =
      fadeIn(*m_CanvasGroup, AnimatorTime, static_cast<float>(std::max(delay, 0.)), ease::Linear);
}

void ItemAnimatorControllerVertical::onCreated() { m_CanvasGroup = object().get<FadeGroup>(); }

void ItemAnimatorControllerVertical::onDestroyed() {
  // Without the group, a start that comes after this does nothing.
  m_CanvasGroup = nullptr;
  stopTween(m_AnimatorTweener);
}

float QGUIListItemAnimatorController::delay() const {
  if (m_CustomDelay) return m_CustomDelayTime;
  // Whole division: with 3 rows to a group and the default times, rows 0 to 2 wait 33 ms and rows
  // 3 to 5 wait 133 ms. A size of 0 puts all rows into group 0 instead of dividing by it.
  const int32_t group = AnimatorGroupNum == 0 ? 0 : m_AnimatorIndex / AnimatorGroupNum;
  const double milliseconds = static_cast<double>(group) * DelayPerItem + StartDelay;
  return static_cast<float>(std::max(milliseconds / 1000, 0.));
}

void QGUIListItemAnimatorController::stop() {
  stopTween(m_AlphaAnimatorTweener);
  stopTween(m_MoveAnimatorTweener);
}

void QGUIListItemAnimatorController::StartAnimator(int32_t animatorIndex) {
  if (!m_CanvasGroup) return;
  // delay() reads this, so it has to be set before the tweens are made.
  m_AnimatorIndex = animatorIndex;
  stop();
  if (animatorIndex > MaxAnimatorIndex) {
    m_CanvasGroup->setAlpha(1);
    // A slide that was stopped halfway must not leave the content out of place.
    if (ContentPanel) ContentPanel->transform().setLocalPosition(ContentPanelStartPos);
    return;
  }
  m_AlphaAnimatorTweener = fadeIn(*m_CanvasGroup, AnimatorTime, delay(), ease::InOutSine);
  if (!ContentPanel || AnimatorMoveChange <= 0) return;
  Transform& content = ContentPanel->transform();
  // With its rest at y 0 and a way of 10, the content starts at -10 and climbs to 0 in 0.25 s,
  // after the same delay as the fade.
  content.setLocalPosition(ContentPanelStartPos - Vec3(0, AnimatorMoveChange, 0));
  m_MoveAnimatorTweener = startTween(
      tweenLocalPosition(content, ContentPanelStartPos, static_cast<float>(AnimatorTime) / 1000),
      delay(), ease::InOutSine);
}

// Counts from the next start on; a running tween keeps its delay. MaxAnimatorIndex still decides
// whether the row is animated at all.
void QGUIListItemAnimatorController::SetCustomDelayTime(float delayTime) {
  m_CustomDelay = true;
  m_CustomDelayTime = delayTime;
}

void QGUIListItemAnimatorController::onCreated() { m_CanvasGroup = object().get<FadeGroup>(); }

void QGUIListItemAnimatorController::onDestroyed() {
  m_CanvasGroup = nullptr;
  stop();
}

// --- Descriptions ---

void QGUIListView::describe(Class<QGUIListView>& c) {
  c.name("QGUIListView").base<Component>();
  c.fields<&QGUIListView::m_ItemTemplate, &QGUIListView::m_ItemAdded>();
  c.field<&QGUIListView::m_ItemList>().stored(false);
  c.field<&QGUIListView::AddItemFromTemplateOpt>();
  c.methods<&QGUIListView::AddItemFromTemplate, &QGUIListView::AddItemFromTemplate2,
            &QGUIListView::AddItemFromTemplateDefaultShow, &QGUIListView::AddItemFromAdded,
            &QGUIListView::AddItem, &QGUIListView::RemoveItem, &QGUIListView::ClearList,
            &QGUIListView::RemoveAllItem, &QGUIListView::GetItemListGameObject,
            &QGUIListView::GetItemByIdx, &QGUIListView::GetItemCount,
            &QGUIListView::RefreshAnimator, &QGUIListView::SetAnchoredPosition,
            &QGUIListView::SetAnchoredPositionWithDelta>();
}

void ItemAnimatorControllerBase::describe(Class<ItemAnimatorControllerBase>& c) {
  c.name("ItemAnimatorControllerBase").base<Component>().implements<RowListener>();
  c.method<&ItemAnimatorControllerBase::StartAnimator>();
}

void ItemAnimatorControllerVertical::describe(Class<ItemAnimatorControllerVertical>& c) {
  c.name("ItemAnimatorControllerVertical").base<ItemAnimatorControllerBase>();
  // These are static, so a change made through one row holds for all of them.
  c.fields<&ItemAnimatorControllerVertical::MaxAnimatorIndex,
           &ItemAnimatorControllerVertical::StartDelay,
           &ItemAnimatorControllerVertical::DelayPerItem,
           &ItemAnimatorControllerVertical::AnimatorTime>();
}

void QGUIListItemAnimatorController::describe(Class<QGUIListItemAnimatorController>& c) {
  using Row = QGUIListItemAnimatorController;
  c.name("QGUIListItemAnimatorController").base<ItemAnimatorControllerBase>();
  c.fields<&Row::MaxAnimatorIndex, &Row::StartDelay, &Row::DelayPerItem, &Row::AnimatorTime,
           &Row::AnimatorGroupNum, &Row::AnimatorMoveChange, &Row::ContentPanel,
           &Row::ContentPanelStartPos>();
  c.methods<&Row::SetCustomDelayTime, &Row::ResetCustomDelayTime>();
}

}  // namespace kvrn
