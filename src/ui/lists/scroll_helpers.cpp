/*
 * Moves scroll views to chosen places and reports their drags. ScrollRectCenter works from a table
 * of content positions that RefreshView fills; until then it can't glide. A drag notes the child
 * and the place it started from, its end picks a neighbour, and onUpdate carries the content there
 * frame by frame. The static functions of ScrollRectExtention keep no state and convert between a
 * position along the content and the view's scroll, and ScrollViewDragDetect passes on where a
 * drag ended.
 */
#include "ui/lists/scroll_helpers.h"

#include "core/logger.h"
#include "engine/base/scalars.h"
#include "engine/canvas/child_layout.h"
#include "engine/frame/clock.h"
#include "engine/widgets/scroll_view.h"

namespace kvrn {

// --- ScrollRectCenter ---

void ScrollRectCenter::onCreated() {
  _scrollView = object().get<ScrollView>();
  if (!_scrollView) return D::LogError("ScrollRect is null");
  _content = _scrollView->content;
  // With the first or last child in the middle, the content may leave a gap at the edge of the
  // view. A movement that holds the content at its edges would work against the glide.
  _scrollView->movement = ScrollMovement::Free;
}

void ScrollRectCenter::RefreshView() {
  if (!_content) return;
  settleLayouts();  // the pages may just have been filled
  const int along = axis();
  auto* layout = _content->object().get<ChildLayout>();
  auto* grid = cast<GridLayout>(layout);
  // A line layout has to run the way the view scrolls, while a grid serves both ways.
  auto* line = along == 1 ? static_cast<LineLayout*>(cast<ColumnLayout>(layout))
                          : static_cast<LineLayout*>(cast<RowLayout>(layout));
  if (!layout) D::LogError("LayoutGroup component is null");
  if (!grid && !line) {
    return D::LogError(along == 1 ? "Vertical ScrollView is using HorizontalLayoutGroup"
                                  : "Horizontal ScrollView is using VerticalLayoutGroup");
  }
  auto sizeOf = [&](int child) {
    const RectTransform* rect = _content->child(child)->rect();
    return grid ? grid->cellSize()[along] : rect ? rect->sizeDelta()[along] : 0;
  };
  const float spacing = grid ? grid->spacing()[along] : line->spacing();
  viewLength_ = viewLength();
  // The content moves to the left and up.
  const float sign = along == 1 ? 1 : -1;
  float position = 0;
  for (int i = 0; i < childCount(); ++i) {
    const float half = sizeOf(i) / 2;
    // Distance from the middle of the view to the middle of the child, with the content at 0. For
    // a view of 1000 and children of 800 with a spacing of 20 it is -100, then -100 + 20 + 400 +
    // 400 = 720. Sideways the content therefore goes to 100 and -720.
    position += i == 0 ? half - viewLength_ / 2 : spacing + half + sizeOf(i - 1) / 2;
    // Appended, so the table has to be empty when RefreshView starts; onUpdate clears it before
    // calling again.
    _childrenPos.push_back(sign * position);
  }
}

float ScrollRectCenter::viewLength() const {
  return transform().rect() ? transform().rect()->size()[axis()] : 0;
}

float ScrollRectCenter::place() const { return _content ? _content->localPosition()[axis()] : 0; }

void ScrollRectCenter::glideTo(int32_t index) {
  // The index has to lie within the table; the callers check or clamp it.
  _targetPos = _childrenPos[index];
  _curCenterChildIndex = index;
  _isCentering = true;
  // What is left of the player's swing would otherwise pull against the glide.
  if (_scrollView) _scrollView->velocity = Vec2(0);
}

void ScrollRectCenter::onUpdate() {
  if (!_content) return;
  if (!_childrenPos.empty() && viewLength() != viewLength_) {
    // The phone has been turned, and the pages lie elsewhere.
    _childrenPos.clear();
    RefreshView();
    const int32_t index = _curCenterChildIndex;
    // The index is -1 during a drag, and then nothing glides until the finger lets go.
    if (index >= 0 && index < static_cast<int32_t>(_childrenPos.size())) glideTo(index);
  }
  if (!_isCentering) return;
  Vec3 position = _content->localPosition();
  float& along = position[axis()];
  // At a speed of 10 a frame of 0.02 seconds covers a fifth of what is left. The clamp stops a
  // frame longer than 0.1 seconds from overshooting the target.
  along = std::lerp(along, _targetPos, clamp01(MoveToCenterSpeed * engine::clock().frameTime()));
  _isCentering = std::abs(along - _targetPos) >= 0.01f;
  _content->setLocalPosition(position);
}

void ScrollRectCenter::onBeginDrag(PointerEvent*) {
  // A second finger changes nothing.
  if (_curCenterChildIndex >= 0) _lastCenterChildIndex = _curCenterChildIndex;
  _lastCenterPos = place();
  _isCentering = false;
  _curCenterChildIndex = -1;
  onScrollRectCenterDragBegin->raise(-1);
}

// However far the content was dragged, it is one child further at most.
int32_t ScrollRectCenter::closestChild() const {
  // Made negative for a move towards later children in both directions. From child 2, a content
  // dragged from -720 to -900 gives -180 and so child 3; without any movement child 2 comes back.
  const float way = (place() - _lastCenterPos) * (axis() == 1 ? -1.f : 1.f);
  int32_t index = way < 0 ? _lastCenterChildIndex + 1 : way > 0 ? _lastCenterChildIndex - 1 : -1;
  if (index < 0 || index >= childCount()) index = _lastCenterChildIndex;
  // The table must not be empty here, as onEndDrag makes sure. The clamp also catches a last index
  // of -1 and children added after RefreshView.
  return std::clamp(index, 0, static_cast<int32_t>(_childrenPos.size()) - 1);
}

void ScrollRectCenter::onEndDrag(PointerEvent*) {
  const int32_t before = _lastCenterChildIndex;
  if (_childrenPos.empty())
    _curCenterChildIndex = before;
  else
    glideTo(closestChild());
  // The index is already set when the listeners are called, so they can read the new page, and the
  // change is told before the end of the drag.
  const int32_t now = _curCenterChildIndex;
  if (now != before) onValueChanged->raise(now);
  onScrollRectCenterDragEnd->raise(now);
}

void ScrollRectCenter::GotoPage(int32_t idx) {
  if (idx < 0 || idx >= childCount() || idx >= static_cast<int32_t>(_childrenPos.size())) return;
  // At the start the last index is -1, so GotoPage(0) is told to the listeners although 0 is
  // already the current one.
  const bool isNew = idx != _lastCenterChildIndex || idx != _curCenterChildIndex;
  glideTo(idx);
  if (isNew) onValueChanged->raise(idx);
}

void ScrollRectCenter::GotoNextPage() {
  // During a drag the current index is -1, which leads to the first page.
  const int32_t next = _curCenterChildIndex + 1 < childCount() ? _curCenterChildIndex + 1 : 0;
  if (next >= static_cast<int32_t>(_childrenPos.size())) return;
  _lastCenterChildIndex = _curCenterChildIndex;
  glideTo(next);
  if (next != _lastCenterChildIndex) onValueChanged->raise(next);
}

SceneObject* ScrollRectCenter::CurCenterChildItem() const {
  const int32_t index = _curCenterChildIndex;
  return index >= 0 && index < childCount() ? &_content->child(index)->object() : nullptr;
}

// --- ScrollRectExtention ---

static void centerPosition(ScrollView& view, int axis, float position, const char* name) {
  settleLayouts();  // the view may just have been filled
  const float seen = view.view().size()[axis];
  const float hidden = (view.content ? view.content->size()[axis] : 0) - seen;
  const float start = position - seen / 2;
  // Stays 0 when the content fits into the view or the position lies in its first half view. For a
  // content of 2000, a view of 500 and a position of 550, 1500 are hidden, the view starts at 300
  // and the share is 0.2; vertically that becomes 0.8, since 1 is the top there.
  float share = 0;  // from the left or the top
  if (hidden > 0 && start > 0) {
    share = std::min(start / hidden, 1.f);
  } else if (hidden > 0 && std::isnan(position)) {
    // NaN fails every comparison, so it ends up here and leaves the view where it is.
    return D::LogErrorFormat("ExtSetPosition{0} invalid position: {1}", name, position);
  }
  view.setNormalizedPosition(axis, axis == 1 ? 1 - share : share);
}

void ScrollRectExtention::ExtCenterPositionHorizontal(const Ref<ScrollView>& scrollRect,
                                                      float position) {
  centerPosition(*scrollRect, 0, position, "Horizontal");
}

void ScrollRectExtention::ExtCenterPositionVertical(const Ref<ScrollView>& scrollRect,
                                                    float position) {
  centerPosition(*scrollRect, 1, position, "Vertical");
}

float ScrollRectExtention::ExtGetMiddlePositionHorizontal(const Ref<ScrollView>& scrollRect) {
  // The reverse of centring: a content moved 300 to the left in a view of 500 gives 250 + 300 =
  // 550. Unlike there, the view must have a content.
  return scrollRect->view().size().x / 2 - scrollRect->content->anchoredPosition().x;
}

float ScrollRectExtention::ExtGetMiddlePositionVertical(const Ref<ScrollView>& scrollRect) {
  // Added here, because the content moves up as the view goes down.
  return scrollRect->view().size().y / 2 + scrollRect->content->anchoredPosition().y;
}

// --- ScrollViewDragDetect ---

// The scroll view on the object hears of the drag by itself.
void ScrollViewDragDetect::onEndDrag(PointerEvent* event) {
  if (event) onDragEndEvent->raise(event->position);
}

// --- Descriptions ---

static const Enumeration directions("ScrollDir",
                                    constants<ScrollDir::Horizontal, ScrollDir::Vertical>);

void ScrollRectCenter::describe(Class<ScrollRectCenter>& c) {
  using Pager = ScrollRectCenter;
  c.name("Kvrn.UI.ScrollRectCenter").base<Component>().implements<PointerHandler>();
  c.fields<&Pager::Dir, &Pager::MoveToCenterSpeed>();
  c.methods<&Pager::RefreshView, &Pager::GotoPage, &Pager::GotoNextPage,
            &Pager::GetCurCenterChildIndex>();
  c.property<&Pager::CurCenterChildItem>();
  describeEvent<&Pager::onValueChanged>(c, "onValueChanged", "valueListeners");
  describeEvent<&Pager::onScrollRectCenterDragBegin>(c, "onScrollRectCenterDragBegin",
                                                     "dragBeginListeners");
  describeEvent<&Pager::onScrollRectCenterDragEnd>(c, "onScrollRectCenterDragEnd",
                                                   "dragEndListeners");
}

void ScrollRectExtention::describe(Class<ScrollRectExtention>& c) {
  c.name("ScrollRectExtention");
  c.methods<&ScrollRectExtention::ExtCenterPositionHorizontal,
            &ScrollRectExtention::ExtCenterPositionVertical,
            &ScrollRectExtention::ExtGetMiddlePositionHorizontal,
            &ScrollRectExtention::ExtGetMiddlePositionVertical>();
}

void ScrollViewDragDetect::describe(Class<ScrollViewDragDetect>& c) {
  c.name("ScrollViewDragDetect").base<Component>().implements<PointerHandler>();
  describeEvent<&ScrollViewDragDetect::onDragEndEvent>(c, "onDragEndEvent", "dragEndListeners");
}

}  // namespace kvrn
