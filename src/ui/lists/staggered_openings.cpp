/*
 * Brings cells and tabs into view one after another, with routines that wait between the steps.
 * For a strip, PlayAutoDisplayEffect() resets the counters and the content's place; display() then
 * plays cell after cell, lets turnPage() move the content when a page is used up, and closes with
 * end(). Tabs get a routine each, with growing delays. Progress is kept in m_CurrentIndex and
 * opened_, so that onEnabled() can go on where hiding broke off.
 */
#include "ui/lists/staggered_openings.h"

#include "core/logger.h"
#include "engine/animation/state_machine.h"
#include "engine/canvas/child_layout.h"
#include "engine/frame/transform_tweens.h"
#include "engine/widgets/scroll_view.h"
#include "ui/controls/tab_effect_unit.h"

namespace kvrn {

// --- TaskDisplayScrollView ---

void TaskDisplayScrollView::onStarted() {
  if (!scrollRect || !viewPointTransform || !contentTransform || !cellGo) {
    return D::LogError("Please check the param");
  }
  scrollRect->horizontal = scrollRect->vertical = false;
  scrollRect->movement = ScrollMovement::Clamped;
}

void TaskDisplayScrollView::PlayAutoDisplayEffect(const Callback<void()>& callback) {
  m_TotalCount = contentTransform->childCount();
  // turnPage() divides by pageCount, so no run may start with zero.
  if (m_TotalCount == 0 || pageCount <= 0) return;
  stopRoutine(running_);
  // A tween left from an earlier run would pull the content away from the place set below.
  killTweens(*contentTransform);
  if (m_TotalCount > pageCount) {
    // Shows the left end if pivots and anchors are centred: a content of 1000 in a view of 400
    // hides 600 and goes to x = 300.
    const float hidden = contentTransform->size().x - viewPointTransform->size().x;
    contentTransform->setLocalPosition({hidden / 2, contentTransform->localPosition().y, 0});
  }
  m_CurrentDisplayNum = pageCount;
  m_CurrentIndex = 0;
  m_Callback = callback;
  isPlaying_ = true;
  // While inactive only the state is set, and onEnabled() starts the run once the strip is shown.
  if (object().isActive()) onEnabled();
}

// Being hidden has stopped it, and the player can't scroll before its end.
void TaskDisplayScrollView::onEnabled() {
  if (!isPlaying_) return;
  stopRoutine(running_);
  running_ = startRoutine(*this, display(this));
}

static Routine playState(Ref<StateMachine> animator, AniCallBack callback, int32_t index) {
  co_await seconds(animator->state().length);
  callback(index);
}

void TaskDisplayScrollView::AniPlay(const Ref<StateMachine>& animator,
                                    const AniCallBack& aniCallBack, int32_t index) {
  startRoutine(*this, playState(animator, aniCallBack, index));
}

Routine TaskDisplayScrollView::display(Ref<TaskDisplayScrollView> self) {
  for (int32_t i = self->m_CurrentIndex; i < self->m_TotalCount; ++i) {
    // With 7 cells and pages of 3, the page turns before cell 3 and before cell 6;
    // m_CurrentDisplayNum goes from 3 to 6 and then to 7.
    if (i >= self->pageCount && i >= self->m_CurrentDisplayNum) {
      co_await seconds(self->turnPage(i));
    }
    // Set after the turn: a strip hidden during it resumes with the cell before, and since
    // m_CurrentDisplayNum has grown already, the page isn't turned twice.
    self->m_CurrentIndex = i;
    if (i >= self->contentTransform->childCount()) break;
    auto* animator = self->contentTransform->child(i)->object().get<StateMachine>();
    // Without an animator the run is over for good: onEnabled() won't resume it, and end() isn't
    // reached.
    self->isPlaying_ = animator;
    if (!animator) co_return;
    animator->setInt("Play", 1);
    co_await seconds(animator->state().length);
  }
  self->end();
}

// Answers how long it takes.
float TaskDisplayScrollView::turnPage(int32_t index) {
  const bool isLast = index >= pageCount * (m_TotalCount / pageCount);
  const int32_t cells = isLast ? m_TotalCount % pageCount : pageCount;
  m_CurrentDisplayNum += cells;
  auto* row = contentTransform->object().get<RowLayout>();
  const float cell = (row ? row->spacing() : 0) + cellGo->transform().makeRect().size().x;
  const float hidden = contentTransform->size().x - viewPointTransform->size().x;
  const Vec3 place = contentTransform->localPosition();
  // Three cells of 100 with a spacing of 10 take the content 330 to the left, in 0.6 seconds at
  // the default moveCellTime.
  const float x = place.x - cell * static_cast<float>(cells);
  const float time = moveCellTime * static_cast<float>(cells);
  tweenLocalPosition(*contentTransform, {std::max(-hidden, std::min(x, hidden)), place.y, 0}, time);
  return time;
}

void TaskDisplayScrollView::end() {
  isPlaying_ = false;
  if (scrollRect) {
    scrollRect->movement = ScrollMovement::Elastic;
    scrollRect->horizontal = pageCount < m_TotalCount;
  }
  // Emptied before the call, so that a callback that starts a new run keeps the one it sets.
  std::exchange(m_Callback, nullptr)();
}

// --- TestGridEffect and TestListEffect ---

Routine StaggeredTabs::openLater(Ref<StaggeredTabs> self, Ref<QGUITabEffectUnit> unit,
                                 float delay) {
  co_await seconds(delay);
  // Counts a unit that is gone too, because openOthers() uses opened_ as the index to go on from.
  ++self->opened_;
  if (unit) unit->OnTabOpen();
}

void StaggeredTabs::openOthers() {
  stopRoutines(*this);
  float delay = 0;
  // Of five tabs hidden after two, the third opens at once, the fourth after one switchtime and
  // the fifth after two.
  for (size_t i = opened_; i < qguiTabEffectUnits.size(); ++i) {
    startRoutine(*this, openLater(this, qguiTabEffectUnits[i], delay));
    delay += switchtime;
  }
}

void StaggeredTabs::StartOpenAnim() {
  if (!object().isActive()) return;
  qguiTabEffectUnits.clear();
  for (auto* unit : object().getAllBelow<QGUITabEffectUnit>())
    qguiTabEffectUnits.emplace_back(unit);
  for (QGUITabEffectUnit* unit : qguiTabEffectUnits) {
    if (autoScale2Zero) unit->Scale2Zero();
    if (autoAlpha2Zero) unit->Alpha2Zero();
  }
  opened_ = 0;
  openOthers();
}

// --- Descriptions ---

void TaskDisplayScrollView::describe(Class<TaskDisplayScrollView>& c) {
  using Strip = TaskDisplayScrollView;
  c.name("TaskDisplayScrollView").base<Component>();
  c.fields<&Strip::scrollRect, &Strip::viewPointTransform, &Strip::contentTransform, &Strip::cellGo,
           &Strip::moveCellTime, &Strip::pageCount>();
  c.methods<&Strip::PlayAutoDisplayEffect, &Strip::AniPlay>();
}

template <class T>
void StaggeredTabs::describeTabs(Class<T>& c) {
  c.template base<Component>();
  c.template field<&T::Inst>();
  c.template field<&T::switchtime>();
  c.template field<&T::autoScale2Zero>();
  c.template field<&T::autoAlpha2Zero>();
  // StartOpenAnim() gathers the units afresh, so the list needn't be stored.
  c.template field<&T::qguiTabEffectUnits>().stored(false);
  c.template method<&T::StartOpenAnim>();
}

void TestGridEffect::describe(Class<TestGridEffect>& c) { describeTabs(c.name("TestGridEffect")); }
void TestListEffect::describe(Class<TestListEffect>& c) { describeTabs(c.name("TestListEffect")); }

}  // namespace kvrn
