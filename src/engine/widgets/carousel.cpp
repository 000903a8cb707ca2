/*
 * Moves a strip of items by finger or by command, and shows the items around a position in cells
 * that are used again. Both halves measure positions in items, so that 1.5 lies halfway between
 * items 1 and 2. The scroller turns drags and tweens into positions and raises events; the
 * carousel turns a position into the range of visible items and gives each a cell by its index.
 */
#include "engine/widgets/carousel.h"

#include "engine/base/log.h"
#include "engine/canvas/screen_space.h"
#include "engine/frame/tween.h"

namespace engine {

// --- Scroller ---

void CarouselScroller::setPosition(float position) {
  // Stored before the event is raised, so that listeners read the new value; an equal one raises
  // nothing.
  if (std::exchange(position_, position) != position) positionChanged->raise(position);
}

void CarouselScroller::select(int index) {
  if (std::exchange(selected_, index) != index) selectionChanged->raise(index);
}

void CarouselScroller::scrollTo(int index, float seconds, int ease) {
  stop();
  // The selection changes at the start of the way, `ended` comes at its end. The index isn't
  // limited here; onEndDrag() does that for its own.
  select(index);
  const auto end = static_cast<float>(index);
  if (seconds <= 0) {
    setPosition(end);
    return ended->raise();
  }
  moving_ = tweenValue<float>(position_, end, seconds, [this](float place) { setPosition(place); });
  moving_->setTarget(this);
  moving_->setEase(ease);
  moving_->onComplete([this] { ended->raise(); });
}

void CarouselScroller::stop() {
  if (moving_) moving_->kill();
  moving_ = nullptr;
}

// In items, along the strip as it is now.
bool CarouselScroller::findPlace(const PointerEvent* event, Vec2 position, float& place) const {
  Vec2 point;
  const RectTransform* rect = transform().rect();
  if (event->button != PointerButton::Left || !rect ||
      !screenToLocalPoint(*rect, position, event->pressCamera, point)) {
    return false;
  }
  const float length = rect->size()[horizontal ? 0 : 1];
  if (length <= 0) return false;
  // With 3 items in view on a strip 300 long, a finger that moves 100 to the left raises the place
  // by 1. Callers use only differences between places.
  place = (horizontal ? -point.x : point.y) / length * itemsInView;
  return true;
}

void CarouselScroller::onPrepareDrag(PointerEvent*) {
  if (draggable) stop();
}

void CarouselScroller::onBeginDrag(PointerEvent* event) {
  // A second finger doesn't take over a drag that is under way.
  if (isDragging_ && event && event->pointerId != finger_) return;
  float place;
  isDragging_ = draggable && event && findPlace(event, event->position, place);
  startPosition_ = wanted_ = position_;
  if (!isDragging_) return;
  finger_ = event->pointerId;
  fingerPlace_ = event->position;
}

void CarouselScroller::onDrag(PointerEvent* event) {
  // Both points are converted with the strip's present size, so that a change of size between two
  // events doesn't make it jump.
  float before, place;
  if (!isDragging_ || !event || event->pointerId != finger_ ||
      !findPlace(event, fingerPlace_, before) || !findPlace(event, event->position, place)) {
    return;
  }
  fingerPlace_ = event->position;
  // Keeps the full way, while the position gets half of what lies beyond the ends. With 5 items, a
  // wanted 5 is held at 4 and shown at 4.5.
  wanted_ += place - before;
  // Beyond its ends it follows half as far.
  const float held = std::clamp(wanted_, 0.f, static_cast<float>(std::max(count_ - 1, 0)));
  setPosition((wanted_ + held) / 2);
}

void CarouselScroller::onEndDrag(PointerEvent* event) {
  if (event && event->pointerId != finger_) return;
  // Without items there is nothing to scroll to, and the clamp below would have its limits
  // reversed.
  if (!std::exchange(isDragging_, false) || count_ == 0) return;
  // A short drag is enough for the next item.
  constexpr float kEnough = 0.2f;
  // From 2, a drag to 2.3 still rounds to 2 but is long enough, so it goes on to 3; one to 2.15
  // falls back to 2.
  const float way = position_ - startPosition_;
  float index = std::round(position_);
  if (std::abs(way) > kEnough && index == std::round(startPosition_)) {
    index += std::copysign(1.f, way);
  }
  scrollTo(std::clamp(static_cast<int>(index), 0, count_ - 1), snapSeconds, ease::OutCubic);
}

// A strip that was moving when it was hidden goes the rest of its way.
void CarouselScroller::onEnabled() {
  if (std::exchange(isOnItsWay_, false)) scrollTo(selected_, snapSeconds, ease::OutCubic);
}

void CarouselScroller::onDisabled() {
  // Asked before stop() drops the tween. A drag cut short between two items counts as well, and
  // returns to the selected one.
  const bool isMoving = moving_ && moving_->isAlive();
  isOnItsWay_ = selected_ >= 0 && (isMoving || position_ != std::round(position_));
  isDragging_ = false;
  stop();
}

// --- Cells ---

void CarouselBase::setPosition(float position) {
  position_ = position;
  showCells(false);
}

CarouselCellBase* CarouselBase::addCell() {
  SceneObject* made = copy(cellTemplate(), container ? container.get() : &transform());
  auto* cell = made->get<CarouselCellBase>();
  if (!cell) throw std::logic_error("the template of a carousel has no cell");
  cells_.emplace_back(cell);
  prepare(*cell);
  cell->initialize();
  return cell;
}

void CarouselBase::showCells(bool all) {
  if (!std::exchange(isInitialized_, true)) initialize();
  // The cells behind a lost one move up, so items no longer match their cells and all are shown
  // anew.
  if (std::erase(cells_, nullptr) > 0) all = true;  // somebody has destroyed some
  const float step = std::max(interval, 0.01f);
  // With interval 0.4, offset 0.5 and position 3, these are 2 and 4: the items that lie at 0.1,
  // 0.5 and 0.9 of the view.
  const int first = std::max(static_cast<int>(std::ceil(position_ - offset / step)), 0);
  const int last = static_cast<int>(std::floor(position_ + (1 - offset) / step));
  const size_t before = cells_.size();
  while (static_cast<int>(cells_.size()) < std::min(last + 1, itemCount()) - first) addCell();
  all |= cells_.size() != before;

  // While it moves, an item keeps its cell. What is shown there may change the items.
  auto isShown = [&](int index) { return index >= first && index <= last && index < itemCount(); };
  // There are at least as many cells as visible items, so no two of these share one. The
  // conditions are asked again each time, because show() may remove items or cells.
  for (int index = first; isShown(index) && !cells_.empty(); ++index) {
    const Ref<CarouselCellBase> place = cells_[index % cells_.size()];
    if (!place) continue;
    CarouselCellBase& cell = *place;
    // Asked before the cell is switched on, since a hidden cell must be filled again even for the
    // same item.
    const bool isNew = std::exchange(cell.index, index) != index || !cell.object().activeSelf();
    cell.object().setActive(true);
    guarded(cell, [&] {
      if (all || isNew) show(cell);
      cell.updatePosition(offset + (static_cast<float>(index) - position_) * step);
    });
  }
  for (size_t i = 0; i < cells_.size(); ++i) {
    CarouselCellBase* cell = cells_[i];
    // The second test finds leftovers after growth: item 3 sits in cell 1 of 2 but in cell 0 of 3,
    // and the old cell would show it twice.
    if (cell && !(isShown(cell->index) && cell->index % cells_.size() == i)) {
      cell->object().setActive(false);
    }
  }
}

// --- Descriptions ---

void CarouselScroller::describe(Class<CarouselScroller>& c) {
  c.name("CarouselScroller").base<Component>().implements<PointerHandler>().needs<RectTransform>();
  c.property<&CarouselScroller::count, &CarouselScroller::setCount>();
  c.fields<&CarouselScroller::draggable, &CarouselScroller::horizontal,
           &CarouselScroller::itemsInView, &CarouselScroller::snapSeconds>();
  c.property<&CarouselScroller::position, &CarouselScroller::setPosition>();
  c.method<&CarouselScroller::scrollTo>().defaults({ease::Default});
  describeEvent<&CarouselScroller::positionChanged>(c, "positionChanged", "positionListeners");
  describeEvent<&CarouselScroller::selectionChanged>(c, "selectionChanged", "selectionListeners");
  describeEvent<&CarouselScroller::ended>(c, "ended", "endedListeners");
}

void CarouselCellBase::describe(Class<CarouselCellBase>& c) {
  c.name("CarouselCell").base<Component>();
  c.field<&CarouselCellBase::index>().stored(false);
}

void CarouselBase::describe(Class<CarouselBase>& c) {
  c.name("Carousel").base<Component>();
  c.fields<&CarouselBase::interval, &CarouselBase::offset, &CarouselBase::container>();
  c.property<&CarouselBase::position, &CarouselBase::setPosition>();
  c.method<&CarouselBase::refresh>();
}

}  // namespace engine
