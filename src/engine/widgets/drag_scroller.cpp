#include "engine/widgets/drag_scroller.h"

#include "engine/base/scalars.h"
#include "engine/canvas/screen_space.h"
#include "engine/frame/clock.h"

namespace engine {

namespace {

constexpr float kSlowest = 1;  // units per second; below that, it rests

// How far the content goes when it is pulled beyond its end: never more than the view is long.
float stretch(float pull, float viewSize) {
  if (viewSize <= 0) return 0;
  return std::copysign((1 - 1 / (std::abs(pull) * 0.55f / viewSize + 1)) * viewSize, pull);
}

}  // namespace

// --- The finger ---

bool DragScroller::findPlace(const PointerEvent* event, Vec2& place) const {
  return event && event->button == PointerButton::Left && isActive() &&
         screenToLocalPoint(view(), event->position, event->pressCamera, place);
}

void DragScroller::onPrepareDrag(PointerEvent*) { velocity = Vec2(0); }

void DragScroller::onBeginDrag(PointerEvent* event) {
  if (isDragging_ && event && event->pointerId != finger_) return;
  Vec2 place;
  if (!findPlace(event, place)) return;
  isDragging_ = true;
  finger_ = event->pointerId;
  position_ = event->position;
  way_ = dragged_ = draggedBefore_ = Vec2(0);
}

void DragScroller::onDrag(PointerEvent* event) {
  Vec2 before, place;
  if (!isDragging_ || !findPlace(event, place) || event->pointerId != finger_) return;
  // Its way counts, seen from the view as it is now. That may have moved below it: a window opens,
  // a keyboard closes, the phone is turned.
  screenToLocalPoint(view(), std::exchange(position_, event->position), event->pressCamera, before);
  way_ += place - before;
  Vec2 wanted = way_ * Vec2(horizontal, vertical);
  if (movement != ScrollMovement::Free) {
    const Vec2 excess = excessAfter(wanted - dragged_) * Vec2(horizontal, vertical);
    wanted -= excess;
    if (movement == ScrollMovement::Elastic) {
      const Vec2 size = view().size();
      wanted += Vec2(stretch(excess.x, size.x), stretch(excess.y, size.y));
    }
  }
  const Vec2 distance = wanted - std::exchange(dragged_, wanted);
  if (distance != Vec2(0)) moveBy(distance);
}

void DragScroller::onEndDrag(PointerEvent* event) {
  if (event && (event->button != PointerButton::Left || event->pointerId != finger_)) return;
  isDragging_ = false;
}

void DragScroller::onDisabled() {
  isDragging_ = false;
  velocity = Vec2(0);
}

// --- By itself ---

void DragScroller::onLateUpdate() {
  const float seconds = clock().unscaledFrameTime();
  if (seconds <= 0) return;
  if (isDragging_) {
    const Vec2 now = (dragged_ - std::exchange(draggedBefore_, dragged_)) / seconds;
    velocity = inertia ? glm::mix(velocity, now, clamp01(seconds * 10)) : Vec2(0);
    return;
  }
  const Vec2 excess = movement == ScrollMovement::Free ? Vec2(0) : excessAfter(Vec2(0));
  if (excess == Vec2(0) && velocity == Vec2(0)) return;
  const Vec2 distance{moveOn(0, excess.x, seconds), moveOn(1, excess.y, seconds)};
  if (distance != Vec2(0)) moveBy(distance);
}

// How far it moves along an axis in this frame.
float DragScroller::moveOn(int axis, float excess, float seconds) {
  float& speed = velocity[axis];
  if (excess != 0 && movement == ScrollMovement::Clamped) return -excess;
  if (excess != 0) {
    // A spring that comes to rest without swinging.
    const float stiffness = 2 / std::max(elasticity, 0.001f);
    const float pull = speed + stiffness * excess, fading = std::exp(-stiffness * seconds);
    const float left = (excess + pull * seconds) * fading;
    speed = (speed - stiffness * pull * seconds) * fading;
    if (std::abs(speed) >= kSlowest || std::abs(left) >= 0.5f) return left - excess;
    speed = 0;
    return -excess;
  }
  speed *= inertia ? std::pow(deceleration, seconds) : 0;
  if (std::abs(speed) < kSlowest) speed = 0;
  float distance = speed * seconds;
  if (movement == ScrollMovement::Clamped && distance != 0) {
    Vec2 by{0};
    by[axis] = distance;
    const float beyond = excessAfter(by)[axis];
    if (beyond != 0) speed = 0;
    distance -= beyond;
  }
  return distance;
}

void DragScroller::describe(Class<DragScroller>& c) {
  c.name("DragScroller").base<Component>().implements<PointerHandler>().needs<RectTransform>();
  c.fields<&DragScroller::horizontal, &DragScroller::vertical, &DragScroller::movement,
           &DragScroller::elasticity, &DragScroller::inertia, &DragScroller::deceleration,
           &DragScroller::viewport>();
  c.field<&DragScroller::velocity>().stored(false);
}

static const Enumeration movements(
    "ScrollMovement",
    constants<ScrollMovement::Free, ScrollMovement::Elastic, ScrollMovement::Clamped>);

}  // namespace engine
