/*
 * Shows a long list or grid with just the rows that are in view, and reuses those that leave it.
 * Every line has a start and a size, and `position_` says how far the list is scrolled. Whatever
 * changes the count or the place ends in `showRows`, which finds the lines in view, binds and
 * measures their rows and repeats this while sizes change, then places them. `place_` keeps a
 * wanted place as a function, so that it can be worked out again when sizes turn out different.
 * `startUp` has to succeed before anything is shown, and `onLateUpdate` drives the rest in each
 * frame.
 */
#include "engine/widgets/list_scroller.h"

#include "engine/base/log.h"
#include "engine/base/scalars.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/frame/clock.h"

namespace engine {

// --- Holders ---

void RowHolder::initialize(RectTransform* rowTemplate, RectTransform* parent, int index) {
  root = copy(rowTemplate ? &rowTemplate->object() : nullptr, parent);
  itemIndex = index;
  // The template was switched off in `startUp`, and so its copy has to be switched on.
  root->setActive(true);
  collectViews();
}

// Null without a root, without a child of that name, or when the child has no rectangle.
RectTransform* CellHolder::findViews() const {
  Transform* found = root ? root->transform().find("Views") : nullptr;
  return found ? found->rect() : nullptr;
}

// --- Start ---

void ListScroller::startUp() {
  const ListParameters& set = settings();
  // Without content or template nothing is marked as done, so a later call tries again.
  if (isInitialized_ || !set.content || !set.rowTemplate) return;
  isInitialized_ = true;
  // The rows are placed in the content, which stays where it is.
  const int along = axis();
  // Along the scrolled axis the content is stretched over its whole parent, without offset. Across
  // it, it keeps its own anchors and size.
  Vec2 min = set.content->anchorMin(), max = set.content->anchorMax();
  min[along] = 0;
  max[along] = 1;
  set.content->setAnchorMin(min);
  set.content->setAnchorMax(max);
  Vec2 delta = set.content->sizeDelta(), place = set.content->anchoredPosition();
  delta[along] = place[along] = 0;
  set.content->setSizeDelta(delta);
  set.content->setAnchoredPosition(place);
  set.rowTemplate->object().setActive(false);
}

// --- Where the items lie ---

int ListScroller::cellsInLine() const {
  const GridParameters* set = grid();
  if (!set) return 1;
  // Without content or template nothing can be measured, and the last number stays.
  if (!set->content || !set->rowTemplate) return cellsInLine_;
  if (set->cellsInLine > 0) return set->cellsInLine;
  const int across = 1 - axis();
  const float cell = set->rowTemplate->size()[across] + set->crossSpacing;
  // One spacing is added because the last cell needs none after it. Cells of 100 with a spacing of
  // 10 in a room of 320 give 330 / 110, which is 3.
  const float room = set->content->size()[across] - set->padding.along(across) + set->crossSpacing;
  // The small addition keeps a rounding error from costing a cell that just fits. A line holds at
  // least one, even if it is too narrow.
  return cell > 0 ? std::max(1, static_cast<int>((room + 0.001f) / cell)) : 1;
}

// A grid that has become wider or narrower takes another number of items into its lines, and goes
// on showing those that it has shown.
void ListScroller::fitLines() {
  const int cells = cellsInLine();
  if (std::exchange(cellsInLine_, cells) == cells) return;
  // Rounds up, so that 10 items in lines of 3 make 4 lines. The known sizes are dropped, since
  // each line now holds other items.
  lines_.assign((itemCount_ + cellsInLine_ - 1) / cellsInLine_, {0, templateSize(), resets_});
  placeLines(0);
  // Brings the first item that was in view back to the start of the view. At the very start the
  // position stays as it is.
  if (firstNeeded_ > 0) position_ = positionFor(firstNeeded_, 0, 0);
}

float ListScroller::templateSize() const {
  const ListParameters& set = settings();
  return set.itemSize > 0 ? set.itemSize : set.rowTemplate->size()[axis()];
}

double ListScroller::contentSize() const {
  const Padding& padding = settings().padding;
  if (lines_.empty()) return padding.along(axis());
  // The end of the last line already counts the padding before it, so that is taken off again.
  // With padding of 10 and 20 and a last line that ends at 510, the content is 530 long.
  return lines_.back().end() + padding.along(axis()) - padding.before(axis());
}

// From the first one whose place may have changed.
void ListScroller::placeLines(size_t from) {
  const ListParameters& set = settings();
  const std::pair edgeAndSpacing(set.padding.before(axis()), set.spacing);
  // When the padding or the spacing has changed since the last time, every line moves, not just
  // those from the given one.
  if (std::exchange(edgeAndSpacing_, edgeAndSpacing) != edgeAndSpacing) from = 0;
  // `from` may equal the number of lines: then nothing moves, but the change is still noted below.
  double start = from == 0 ? set.padding.before(axis()) : lines_[from - 1].end() + set.spacing;
  for (size_t i = from; i < lines_.size(); ++i) {
    lines_[i].start = start;
    start = lines_[i].end() + set.spacing;
  }
  // Tells a running `showRows` that the range it has worked out no longer holds.
  linesChanged_ = true;
}

void ListScroller::resizeLine(int line, float size) {
  lines_[line].size = size;
  // Marks the size as valid since the last reset, so `measure` takes it instead of the template's.
  lines_[line].reset = resets_;
  placeLines(line);
}

// For somebody who wants a row to keep its size from before a reset: without the mark, `measure`
// goes back to the template's.
void ListScroller::keepSize(int index) {
  if (index >= 0 && index < itemCount_) lines_[index / cellsInLine_].reset = resets_;
}

float ListScroller::itemSize(int index) const {
  return index >= 0 && index < itemCount_ ? lines_[index / cellsInLine_].size : 0;
}

double ListScroller::positionFor(int index, float viewPoint, float itemPoint) const {
  if (itemCount_ == 0) return 0;
  const Line& line = lines_[std::min(index, itemCount_ - 1) / cellsInLine_];
  // The point of the item and the point of the view are brought together. A line at 1000 of size
  // 100, with both points at 0.5 and a view of 400, gives 1000 + 50 - 200 = 850.
  const double place = line.start + line.size * itemPoint - viewLength() * viewPoint;
  return std::clamp(place, 0., lastPosition());
}

// --- How many there are, and how large ---

void ListScroller::changeCount(CountChange change, int count, int index, bool holdEndEdge,
                               bool keepVelocity) {
  startUp();
  if (!isInitialized_) return;
  // A wanted place is settled first, because the position is shifted below and has to be the
  // current one.
  takePlace();
  count = std::max(count, 0);
  index = std::clamp(index, 0, itemCount_);
  // An insertion adds to the items already there, while a reset starts from none.
  const int room = kMostItems - (change == CountChange::Insert ? itemCount_ : 0);
  if (change != CountChange::Remove && count > room) {
    log::error(std::to_string(count) + " more items are too many for a list", this);
    count = room;
  }
  const double before = contentSize();
  // Taken before the count changes: true when the last item was among those in view.
  const bool holdsShownEnd = holdEndEdge && endNeeded_ == itemCount_;
  const Line line{0, templateSize(), resets_};
  // In a grid the existing lines keep their sizes, and lines are added or dropped at the end
  // alone.
  size_t firstMoved = lines_.size();
  switch (change) {
    case CountChange::Reset:
      itemCount_ = count;
      // Sizes from before count as guesses from now on. The lines keep them until their rows are
      // measured again.
      ++resets_;
      for (RowHolder* holder : shown_) holder->isOutdated = true;
      break;
    case CountChange::Insert:
      itemCount_ += count;
      if (cellsInLine_ == 1) {
        lines_.insert(lines_.begin() + index, count, line);
        firstMoved = index;
      }
      // Rows behind the place stay bound and just get a new number: with 2 items inserted at 3,
      // the row of item 4 becomes that of item 6.
      for (RowHolder* holder : shown_) {
        if (holder->itemIndex >= index) holder->itemIndex += count;
      }
      break;
    case CountChange::Remove:
      // No more can go than there are from the index on.
      count = std::min(count, itemCount_ - index);
      itemCount_ -= count;
      if (cellsInLine_ == 1) {
        lines_.erase(lines_.begin() + index, lines_.begin() + index + count);
        firstMoved = index;
      }
      // With 3 items removed at 2, the row of item 6 becomes that of item 3, and the rows of 2 to
      // 4 are outdated.
      for (RowHolder* holder : shown_) {
        if (holder->itemIndex >= index + count)
          holder->itemIndex -= count;
        else
          holder->isOutdated |= holder->itemIndex >= index;
      }
      break;
  }
  // Cuts or fills up the lines for the new count. After a change in a plain list they already fit,
  // and only a reset or a grid needs it.
  lines_.resize((itemCount_ + cellsInLine_ - 1) / cellsInLine_, line);
  placeLines(std::min(firstMoved, lines_.size()));

  // The distance to the end stays the same when the position moves by as much as the content has
  // grown.
  if (holdEndEdge) position_ += contentSize() - before;
  if (!keepVelocity) velocity = Vec2(0);
  endGlide();
  // Rows that turn out smaller may bring the end into view, and larger ones don't push it out.
  if (holdsShownEnd) {
    // Remembers how much is hidden beyond the view, not the position, and so holds the end while
    // the rows are measured.
    showAt([this, hidden = lastPosition() - position_] {
      return std::clamp(lastPosition() - hidden, 0., lastPosition());
    });
  } else {
    showAt([this] { return std::clamp(position_, 0., lastPosition()); });
  }
}

void ListScroller::resizeItem(int index, float size, bool holdEndEdge, bool recomputeVisibility,
                              bool correctPosition, bool keepVelocity) {
  if (index < 0 || index >= itemCount_) return;
  const int line = index / cellsInLine_;
  const double by = static_cast<double>(size) - lines_[line].size;
  // At the very start the list stays there instead of following the end.
  const bool staysAtStart = correctPosition && position_ <= 0;
  // An older wanted place would undo the shift below. While rows are being bound it stays, since
  // the walk is still on its way to it.
  if (!isShowing_) place_ = nullptr;
  resizeLine(line, size);
  if (holdEndEdge && !staysAtStart) position_ += by;
  if (correctPosition && !isDragging()) position_ = std::clamp(position_, 0., lastPosition());
  if (!keepVelocity) velocity = Vec2(0);
  // Called from a row that is being bound, `showRows` returns at once. The running walk begins
  // again by itself, because `resizeLine` has noted the change.
  if (recomputeVisibility)
    showRows();
  else
    placeRows();
}

// --- Rows ---

RowHolder* ListScroller::findHolder(int index) const {
  // Outdated rows are passed over, which is what makes `bindRows` bind their items again.
  for (RowHolder* holder : shown_) {
    if (holder->itemIndex == index && !holder->isOutdated && holder->root) return holder;
  }
  return nullptr;
}

// The function is asked again in every round and frame until another place is set or the list is
// moved, so it must work from the current sizes.
void ListScroller::showAt(std::function<double()> place) {
  place_ = std::move(place);
  linesChanged_ = true;  // when somebody who binds a row asks for it, the walk begins anew
  showRows();
}

void ListScroller::takePlace() {
  // The place is worked out from the lines, so these have to be right first.
  fitLines();
  if (place_) position_ = place_();
}

void ListScroller::showRows() {
  // Whoever binds a row may call back into the list. Such a call ends here, and the outer walk
  // takes up what it has changed.
  if (!isInitialized_ || isShowing_ || destroyed()) return;
  isShowing_ = true;
  guarded(object(), [&] {
    // Rows that fit their content may turn out larger or smaller, and make room for others.
    int rounds = 0;
    do {
      takePlace();
      linesChanged_ = false;
      const auto first = std::ranges::upper_bound(lines_, position_, {}, &Line::end);
      const auto last =
          std::ranges::lower_bound(first, lines_.end(), position_ + viewLength(), {}, &Line::end);
      firstNeeded_ = static_cast<int>(first - lines_.begin()) * cellsInLine_;
      // The last line may be incomplete, and there may be none that reaches the end of the view,
      // so the count is the limit.
      endNeeded_ = std::min(static_cast<int>(last - lines_.begin() + 1) * cellsInLine_, itemCount_);
      bindRows();
    } while (linesChanged_ && !destroyed() && ++rounds < 100);
  });
  isShowing_ = false;
  if (!destroyed()) placeRows();
}

bool ListScroller::isNeeded(const RowHolder& holder) const {
  return !holder.isOutdated && holder.itemIndex >= firstNeeded_ && holder.itemIndex < endNeeded_;
}

void ListScroller::bindRows() {
  std::erase_if(shown_, [](const Ref<RowHolder>& holder) { return !holder->root; });
  for (int index = firstNeeded_; index < endNeeded_; ++index) {
    if (findHolder(index)) continue;
    // This reference of its own keeps the holder while foreign code runs in `bind`.
    const Ref<RowHolder> holder = takeHolder(index);
    if (!holder || destroyed()) return;
    guarded(holder->root, [&] { bind(holder); });
    if (destroyed()) return;
    measure(*holder);
    // The range may be another one now. The rows bound so far are found again in the next round
    // and not bound twice.
    if (linesChanged_) return;
  }
  // Who is left over is hidden.
  for (size_t i = 0; i < shown_.size();) {
    const Ref<RowHolder> holder = shown_[i];
    if (isNeeded(*holder)) {
      ++i;
      continue;
    }
    // An index of -1 says that the row goes to no other item.
    guarded(holder->root, [&] { recycle(holder, -1); });
    shown_.erase(shown_.begin() + i);
    if (!holder->root) continue;  // who heard of it has destroyed the row
    idle_.push_back(holder);
    holder->root->setActive(false);
  }
  // Reused rows are appended or keep their old slot, so the order has to be restored.
  std::sort(shown_.begin(), shown_.end(),
            [](const auto& a, const auto& b) { return a->itemIndex < b->itemIndex; });
}

// One that went out of view, one that is hidden, or a new one; none when it can't be made.
Ref<RowHolder> ListScroller::takeHolder(int index) {
  Ref<RowHolder> holder;
  // Rows out of view come first, since they are already active and need no switching on and off.
  const auto found = std::find_if(shown_.begin(), shown_.end(),
                                  [&](const auto& shown) { return !isNeeded(*shown); });
  if (found != shown_.end()) {
    holder = *found;
    // The holder still has its old index here, and the new one is passed along.
    guarded(holder->root, [&] { recycle(holder, index); });
  } else {
    while (!holder && !idle_.empty()) {
      // Hidden rows whose objects have been destroyed meanwhile are dropped on the way.
      if (idle_.back()->root) holder = idle_.back();
      idle_.pop_back();
    }
    if (holder)
      holder->root->setActive(true);
    else
      guarded(object(), [&] { holder = makeHolder(index); });
    if (!holder || !holder->root) return nullptr;
    shown_.push_back(holder);
  }
  holder->itemIndex = index;
  holder->isOutdated = false;
  return holder;
}

// What the content of a row asks for, when the row fits it; -1 when not, and on a hidden row, where
// nothing can be measured.
float ListScroller::wantedSize(const RowHolder& holder) const {
  // In a grid the cells of a line share one size, so a single cell isn't asked.
  auto* fit = holder.root && !grid() ? holder.root->get<FitToContent>() : nullptr;
  if (!fit || fit->mode(axis()) == FitMode::Free || !holder.root->isActive()) return -1;
  const LayoutSize size = layoutSize(*holder.root->transform().rect(), axis());
  return fit->mode(axis()) == FitMode::Minimum ? size.minimum : size.preferred;
}

// One that was just bound, or whose content has changed: it is as large as its content, or as
// somebody wants it since the last reset, or as the template.
void ListScroller::measure(RowHolder& holder) {
  const int index = holder.itemIndex, line = index / cellsInLine_;
  // Binding may have shortened the list.
  if (index >= itemCount_) return;
  float size = lines_[line].reset == resets_ ? lines_[line].size : templateSize();
  holder.wantedSize = wantedSize(holder);
  if (holder.wantedSize >= 0) {
    // The row is laid out at once, because its new size is read right after it.
    holder.markForRebuild();
    rebuildNow(*holder.root->transform().rect());
    size = holder.root->transform().rect()->size()[axis()];
    holder.unmarkForRebuild();
    // Asked again after the layout, since another size may change what the content wants.
    // `measureChanged` compares with this value.
    holder.wantedSize = wantedSize(holder);
  }
  lines_[line].reset = resets_;
  // When a line that starts before the position grows by 40, the position grows by 40 too, and the
  // lines after it stay where they are on the screen.
  const double by = static_cast<double>(size) - lines_[line].size;
  // Differences this small would just cause another round.
  if (std::abs(by) < 0.01) return;
  // What comes in at the start doesn't push the others away.
  if (lines_[line].start < position_) position_ += by;
  resizeLine(line, size);
}

// As when a text is edited, or gets its font or another width.
void ListScroller::measureChanged() {
  settleLayouts();
  for (size_t i = 0; i < shown_.size(); ++i) {
    const Ref<RowHolder> holder = shown_[i];
    // Rows that want the same as when they were last measured are left alone.
    if (std::abs(wantedSize(*holder) - holder->wantedSize) >= 0.01f) measure(*holder);
  }
}

void ListScroller::placeRows() {
  const int along = axis(), across = 1 - along;
  for (RowHolder* holder : shown_) {
    // Rows can be outdated here, when the walk was broken off or was not asked for.
    if (!holder->root || holder->itemIndex >= itemCount_) continue;
    RectTransform& rect = holder->root->transform().makeRect();
    const Line& line = lines_[holder->itemIndex / cellsInLine_];
    rect.setSize(along, line.size);
    // The difference is taken in double and only then made a float, so rows far down a long list
    // don't lose their fractions.
    placeFromEdge(rect, along, static_cast<float>(line.start - position_));
    if (const GridParameters* set = grid()) {
      const float step = rect.size()[across] + set->crossSpacing;
      placeFromEdge(rect, across,
                    set->padding.before(across) +
                        step * static_cast<float>(holder->itemIndex % cellsInLine_));
    }
  }
}

// --- Scrolling ---

double ListScroller::normalizedPosition() const {
  const double last = lastPosition();
  // A list that fits into its view has no way to go, so the view's length serves as the measure,
  // and at least 1 to avoid dividing by zero.
  const double share = position_ / (last > 0 ? last : std::max(viewLength(), 1.f));
  // Vertical lists count from the bottom, with 1 at the top: 200 of 800 scrolled gives 0.75.
  return axis() == 1 ? 1 - share : share;
}

void ListScroller::setNormalizedPosition(double position) {
  endGlide();
  velocity = Vec2(0);
  const double share = axis() == 1 ? 1 - position : position;
  // Kept as a share, so it still fits when rows turn out larger or smaller.
  showAt([=, this] { return share * lastPosition(); });
}

void ListScroller::scrollTo(int index, float viewPoint, float itemPoint) {
  if (index < 0 || index >= itemCount_) return;
  endGlide();
  velocity = Vec2(0);
  showAt([=, this] { return positionFor(index, viewPoint, itemPoint); });
}

// Just notes the glide, and `onLateUpdate` moves it on. Answers false for an index outside of the
// list, or when another glide is under way and must not be replaced.
bool ListScroller::smoothScrollTo(int index, float seconds, float viewPoint, float itemPoint,
                                  Callback<bool(float)> progress, Callback<void()> done,
                                  bool overrides) {
  if (index < 0 || index >= itemCount_ || (glide_ && !overrides)) return false;
  endGlide();
  velocity = Vec2(0);
  glide_ = {index, viewPoint, itemPoint, position_, seconds, 0, progress, done, nullptr};
  // The number tells a glide from one that has taken its place during a callback.
  ++glides_;
  return true;
}

void ListScroller::glideOn(float seconds) {
  // Rows that are bound and those who are told may start another one.
  auto goesOn = [this, glide = glides_] { return glide_ && glides_ == glide; };
  glide_->passed += seconds;
  // A glide without duration arrives at its first step.
  const float share = glide_->seconds > 0 ? clamp01(glide_->passed / glide_->seconds) : 1;
  // The start is fixed but the goal is worked out anew, since the sizes of lines on the way become
  // known as they are bound.
  showAt([=, this, index = glide_->index, viewPoint = glide_->viewPoint,
          itemPoint = glide_->itemPoint, from = glide_->from] {
    return from + (positionFor(index, viewPoint, itemPoint) - from) * smoothStep(0, 1, share);
  });
  if (!goesOn()) return;
  bool isWanted = true;
  // A copy, because the callback may end the glide that owns it.
  const auto progress = glide_->progress;
  guarded(object(), [&] { isWanted = !progress || progress(share); });
  // When `progress` answers false the glide ends early, and `done` isn't called.
  if (!goesOn() || (isWanted && share < 1)) return;
  const auto done = glide_->done;
  // Ended before `done` is told, so that this may start the next one.
  endGlide();
  if (isWanted) guarded(object(), [&] { done(); });
}

void ListScroller::endGlide() {
  if (!glide_) return;
  // Set for glides that come from snapping. The glide is cleared before the event is raised, so a
  // listener may begin another.
  const Ref<ListSnapper> snapper = glide_->snapper;
  glide_.reset();
  if (snapper) snapper->ended->raise();
}

void ListScroller::snap() {
  // Waits until the drag is over, the list has become slow enough and nothing is pulled beyond an
  // end. `maySnap_` is set by a drag and used up here, so a drag leads to one snap at most.
  auto* snapper = object().get<ListSnapper>();
  if (!maySnap_ || isDragging() || !snapper || !snapper->isActive() || !settings().snaps ||
      itemCount_ == 0 || std::abs(velocity[axis()]) > snapper->speed ||
      excessAfter(Vec2(0)) != Vec2(0)) {
    return;
  }
  maySnap_ = false;
  // The item whose point is the nearest.
  const double place = position_ + viewLength() * snapper->viewPoint;
  auto distance = [&](int line) {
    return std::abs(lines_[line].start + lines_[line].size * snapper->itemPoint - place);
  };
  const auto end = std::ranges::upper_bound(lines_, place, {}, &Line::end);
  const int lines = static_cast<int>(lines_.size());
  int nearest = std::min(static_cast<int>(end - lines_.begin()), lines - 1);
  for (int line : {nearest - 1, nearest + 1}) {
    if (line >= 0 && line < lines && distance(line) < distance(nearest)) nearest = line;
  }
  snapper->started->raise();
  // By now the item may be gone, or the list hidden.
  if (isActive() && smoothScrollTo(nearest * cellsInLine_, snapper->seconds, snapper->viewPoint,
                                   snapper->itemPoint, {}, {}, true)) {
    glide_->snapper = snapper;
  } else {
    // No glide will raise it later, so whoever heard of the start hears of the end here.
    snapper->ended->raise();
  }
}

void ListScroller::moveBy(Vec2 distance) {
  // A wanted place would pull the list back in the next frame.
  place_ = nullptr;
  // Content follows the pointer: moving up or to the left goes on in the list.
  position_ += axis() == 1 ? distance.y : -distance.x;
}

// How far the list would lie beyond an end after this move, in the directions of the pointer, and
// zero within the ends. At the top of a vertical list a move of -30 gives (0, -30).
Vec2 ListScroller::excessAfter(Vec2 distance) const {
  const double position = position_ + (axis() == 1 ? distance.y : -distance.x);
  const auto beyond = static_cast<float>(position - std::clamp(position, 0., lastPosition()));
  return axis() == 1 ? Vec2(0, beyond) : Vec2(-beyond, 0);
}

// The switch may be turned in the middle of a drag.
void ListScroller::takeMovement() {
  movement = settings().elastic ? ScrollMovement::Elastic : ScrollMovement::Clamped;
}

void ListScroller::onPrepareDrag(PointerEvent* event) {
  endGlide();
  DragScroller::onPrepareDrag(event);
}

void ListScroller::onBeginDrag(PointerEvent* event) {
  endGlide();
  maySnap_ = true;
  // Without an event there is no way to compare, and the drag stays with this list.
  const Vec2 way = event ? glm::abs(event->position - event->pressPosition) : Vec2(0);
  const int across = 1 - axis();
  // A drag that goes mostly across is given to the nearest active scroller above that moves in
  // that direction. If there is none, this list takes it.
  if (way[across] > way[axis()]) {
    for (Transform* t = transform().parent(); t; t = t->parent()) {
      auto* outer = t->object().get<DragScroller>();
      if (!outer || !outer->isActive() || !(across == 1 ? outer->vertical : outer->horizontal)) {
        continue;
      }
      event->dragTarget = &outer->object();
      // The outer scroller wasn't the target until now, so it gets both steps that come before a
      // drag.
      execute(event->dragTarget, PointerKind::PrepareDrag, event);
      execute(event->dragTarget, PointerKind::BeginDrag, event);
      return;
    }
  }
  DragScroller::onBeginDrag(event);
}

void ListScroller::onDrag(PointerEvent* event) {
  takeMovement();
  DragScroller::onDrag(event);
}

void ListScroller::onDisabled() {
  endGlide();
  DragScroller::onDisabled();
}

void ListScroller::onLateUpdate() {
  if (!isInitialized_) return;
  // The rows may have got another content, and the view another size.
  measureChanged();
  takePlace();
  takeMovement();
  snap();
  if (glide_)
    glideOn(clock().unscaledFrameTime());
  else
    DragScroller::onLateUpdate();
  // The position may have moved since the rows were last shown.
  showRows();
  if (!isActive()) return;  // whoever fills a row may end the list
  // Whoever has scrolled to the end goes on seeing it.
  if (!place_ && position_ > 0 && std::abs(position_ - lastPosition()) < 0.01) {
    // Holds the end when rows grow or the view changes its size, until the list is moved or gets
    // another place. A list at 0 isn't held, so a short one goes on showing its start when it
    // grows.
    place_ = [this] { return lastPosition(); };
  }
  const double position = normalizedPosition();
  // The first frame just notes the position, and later ones raise the event when it has changed.
  const auto told = std::exchange(toldPosition_, position);
  if (told && *told != position) positionChanged->raise(position);
}

// --- Descriptions ---

void ListParameters::describe(Class<ListParameters>& c) {
  c.name("ListParameters");
  c.fields<&ListParameters::content, &ListParameters::rowTemplate, &ListParameters::itemSize,
           &ListParameters::padding, &ListParameters::spacing, &ListParameters::elastic,
           &ListParameters::snaps>();
}

void GridParameters::describe(Class<GridParameters>& c) {
  c.name("GridParameters").base<ListParameters>();
  c.fields<&GridParameters::cellsInLine, &GridParameters::crossSpacing>();
}

void RowHolder::describe(Class<RowHolder>& c) {
  c.name("RowHolder").base<Object>();
  c.fields<&RowHolder::root, &RowHolder::itemIndex>();
}

void CellHolder::describe(Class<CellHolder>& c) {
  c.name("CellHolder").base<RowHolder>();
  c.field<&CellHolder::views>();
}

void ListSnapper::describe(Class<ListSnapper>& c) {
  c.name("ListSnapper").base<Component>();
  c.fields<&ListSnapper::viewPoint, &ListSnapper::itemPoint, &ListSnapper::seconds,
           &ListSnapper::speed>();
  describeEvent<&ListSnapper::started>(c, "started", "startedListeners");
  describeEvent<&ListSnapper::ended>(c, "ended", "endedListeners");
}

void ListScroller::describe(Class<ListScroller>& c) {
  c.name("ListScroller").base<DragScroller>();
  c.property<&ListScroller::isInitialized>();
  c.property<&ListScroller::itemCount>();
  c.property<&ListScroller::contentSize>();
  c.property<&ListScroller::normalizedPosition, &ListScroller::setNormalizedPosition>();
  // The defaults stand for the last parameters, so `resizeItem` can be called with an index and a
  // size alone.
  c.method<&ListScroller::resetCount>().defaults({false, false});
  c.method<&ListScroller::resizeItem>().defaults({false, true, true, false});
  c.method<&ListScroller::itemSize>();
  c.method<&ListScroller::scrollTo>().defaults({0, 0});
  c.method<&ListScroller::smoothScrollTo>().defaults({0, 0, {}, {}, false});
  c.property<[](const ListScroller& list) { return list.positionChanged.get(); }>(
      "positionChanged");
}

static const Enumeration changes(
    "CountChange", constants<CountChange::Reset, CountChange::Insert, CountChange::Remove>);

}  // namespace engine
