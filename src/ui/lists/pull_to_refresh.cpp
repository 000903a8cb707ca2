/*
 * Turns the drags of a list into pull messages for a QGUILoopListViewHelper. Attach has to come
 * first, since it finds the list, the view's rectangle and the handler that the drag methods use.
 * OnBeginDrag then fixes the direction of the pull, OnDrag moves the state between waiting and
 * pulling as the list reaches or leaves that end, and OnEndDrag reports the pull or drops the
 * state. The plain drag callbacks go out whatever the state is.
 */
#include "ui/lists/pull_to_refresh.h"

#include "engine/device/device.h"

namespace kvrn {

using Helper = QGUILoopListViewHelper;

void BetterScrollViewRefreshComponent::Attach(Transform* scrollTransform, Helper* _notifyHandler) {
  notifyHandler = _notifyHandler;
  _RT = scrollTransform ? scrollTransform->rect() : nullptr;
  // A screen of 1080 by 1920 gives 1500, so with _PullAmountNormalized at 0.25 a drag of 375
  // pixels counts as 1. Turning the screen leaves the sum as it is.
  _ResolvedAVGScreenSize = static_cast<float>(Device::screenWidth + Device::screenHeight) * 0.5f;
  list_ = object().get<ListScroller>();
}

bool BetterScrollViewRefreshComponent::isSideways() const { return !list_->vertical; }

// Above 0 at the start of the list, below at its end.
double BetterScrollViewRefreshComponent::pullOf(const PointerEvent* event) const {
  if (!event || !list_) return 0;
  const Vec2 way = event->position - event->pressPosition;
  const float unit = _PullAmountNormalized * _ResolvedAVGScreenSize;
  // The lower bound keeps the division defined when _PullAmountNormalized is 0.
  return (isSideways() ? way.x : -way.y) / std::max(unit, 1.f);
}

static int signOf(double amount) { return amount > 0 ? 1 : amount < 0 ? -1 : 0; }

bool BetterScrollViewRefreshComponent::isAtTarget() const {
  const double position = list_->normalizedPosition();
  // Turned round sideways, so that 1 is the start of the list and 0 its end in both directions.
  // With a sign of 0 neither end counts.
  const double place = isSideways() ? 1 - position : position;
  return _CurrentDragSign < 0 ? place <= 0 : _CurrentDragSign > 0 && place >= 1;
}

// A list that fits into its view can be pulled wherever it is.
bool BetterScrollViewRefreshComponent::mayPull() const {
  const double room = _RT ? _RT->size()[isSideways() ? 0 : 1] : 0;
  return list_->contentSize() <= room || isAtTarget();
}

void BetterScrollViewRefreshComponent::OnBeginDrag(PointerEvent* eventData) {
  notifyHandler->tell<&Helper::OnBeginDragCallback>();
  if (_State != State::NONE || !list_ || !list_->isInitialized()) return;
  const double amount = pullOf(eventData);
  if (amount < 0 && !_AllowPullFromEnd) return;
  _CurrentDragSign = signOf(amount);
  _State = State::DRAGGING_WAITING_FOR_PULL;
  notifyHandler->tell<&Helper::OnBeginPullDragCallback>();
}

void BetterScrollViewRefreshComponent::OnDrag(PointerEvent* eventData) {
  notifyHandler->tell<&Helper::OnDragCallback>();
  if (_State == State::NONE || !list_) return;
  _State = mayPull() ? State::PULLING_WAITING_FOR_RELEASE : State::DRAGGING_WAITING_FOR_PULL;
  if (_State != State::PULLING_WAITING_FOR_RELEASE) return;
  const double amount = pullOf(eventData);
  // A finger that has gone back past the point where it pressed gives the other sign, and nothing
  // is sent.
  if (signOf(amount) == _CurrentDragSign) notifyHandler->tell<&Helper::OnPullDragCallback>(amount);
}

// A pull that is let go leaves its state: the next drag goes on as a pull into the same direction.
void BetterScrollViewRefreshComponent::OnEndDrag(PointerEvent* eventData) {
  notifyHandler->tell<&Helper::OnEndDragCallback>();
  if (!list_ || !list_->isInitialized()) return;
  const double amount = pullOf(eventData);
  // The place is asked for again, since the list may have moved after the last OnDrag.
  if (_State == State::PULLING_WAITING_FOR_RELEASE && isActive() && mayPull() &&
      signOf(amount) == _CurrentDragSign) {
    notifyHandler->tell<&Helper::OnEndPullDragCallback>(amount);
  } else {
    _State = State::NONE;
  }
}

namespace {
using State = BetterScrollViewRefreshComponent::State;
static const Enumeration states(
    "BetterScrollViewRefreshComponent.State",
    constants<State::NONE, State::DRAGGING_WAITING_FOR_PULL, State::PULLING_WAITING_FOR_RELEASE>);
}  // namespace

void BetterScrollViewRefreshComponent::describe(Class<BetterScrollViewRefreshComponent>& c) {
  using T = BetterScrollViewRefreshComponent;
  c.name("BetterScrollViewRefreshComponent").base<Component>();
  c.field<&T::notifyHandler>().stored(false);
  c.field<&T::_State>().stored(false);
  c.field<&T::_PullAmountNormalized>();
  c.field<&T::_ResolvedAVGScreenSize>().stored(false);
  c.field<&T::_RT>().stored(false);
  c.field<&T::_CurrentDragSign>().stored(false);
  c.field<&T::_AllowPullFromEnd>();
  c.method<&T::Attach>();
  c.property<&T::ScrollRectProxy>();
  c.methods<&T::OnBeginDrag, &T::OnDrag, &T::OnEndDrag>();
}

}  // namespace kvrn
