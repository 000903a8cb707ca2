#include "engine/widgets/loop_list.h"

#include "engine/base/log.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/scene/rect_bounds.h"
#include "engine/scene/spawn_pool.h"

namespace engine {

// --- Rows and their pool ---

namespace {
Ref<SpawnPool> rowPool;
}

SpawnPool* LoopList::pool() { return rowPool; }

static SpawnPool& neededPool() {
  if (!rowPool) {
    // What is below an inactive object sleeps, and so does the pool: it keeps all rows.
    SceneObject* object = SceneObject::create("RowPool");
    object->setActive(false);
    object->surviveSceneChanges();
    rowPool = object->add<SpawnPool>();
  }
  return *rowPool;
}

// Its number, since authors call most templates "Item" or "Row".
static std::string keyOf(const SceneObject& rowTemplate) {
  return std::to_string(rowTemplate.id());
}

// The idle rows of lists that have gone.
static void forgetUnused(SpawnPool& pool) {
  std::vector<std::string> unused;
  for (auto& rows : pool.subPools()) {
    if (!rows->source && !rows->isInUse()) unused.push_back(rows->key);
  }
  for (auto& key : unused) pool.destroySubPool(key);
}

static SceneObject* takeRow(const RowSource& source) {
  const Ref<SceneObject> rowTemplate = source.rowTemplate;
  if (!rowTemplate) return nullptr;
  SpawnPool& pool = neededPool();
  const std::string key = keyOf(*rowTemplate);
  SubPool* rows = pool.find(key);
  if (!rows) {
    forgetUnused(pool);
    rows = &pool.create(*rowTemplate, key);
    for (int i = 0; i < source.poolSize; ++i) {
      rows->idle.emplace_back(copy(rowTemplate, &pool.transform()));
    }
  }
  std::erase(rows->out, nullptr);  // went with their lists
  return pool.spawn(key);
}

void LoopList::fillRow(Transform& row, int index, bool) {
  if (RowProvider* filler = provider ? provider : defaultProvider()) filler->provide(&row, index);
}

RectTransform* LoopList::makeRow(int index, bool animate) {
  const Ref<SceneObject> row = takeRow(source);
  if (!row || !content) return nullptr;
  RectTransform& rect = row->transform().makeRect();
  rect.setParent(content, false);
  guarded(row, [&] { fillRow(rect, index, true); });
  if (animate && row) {
    for (RowListener* listener : row->getAll<RowListener>()) {
      guarded(row, [&] { listener->onRowAppears(index); });
    }
  }
  return row ? &rect : nullptr;
}

void LoopList::returnRow(Transform* row) {
  if (!row) return;
  const Ref<SceneObject> object = &row->object();
  const Transform* place = row->parent();
  for (RowListener* listener : object->getAll<RowListener>()) {
    guarded(object, [&] { listener->onRowReturned(); });
  }
  if (object) object->message("ScrollCellReturn");
  // Those who have heard it may have returned or destroyed the row themselves.
  if (!object || row->parent() != place) return;
  if (!neededPool().despawn(object)) destroyNow(object);
}

// Begins something new. False when that has ended already.
bool LoopList::returnRows() {
  const int fill = ++fill_;
  waiting_ = nullptr;
  surplusAtEnd_.reset();
  while (goesOn(fill) && content->childCount() > 0) {
    returnRow(content->child(content->childCount() - 1));
  }
  if (!goesOn(fill)) return false;
  endShown = firstShown;
  return true;
}

Ref<RowProvider>& LoopList::defaultProvider() {
  static Ref<RowProvider> provider;
  return provider;
}

// --- Where they lie ---

Padding LoopList::padding() const {
  auto* layout = content->object().get<ChildLayout>();
  return layout ? layout->padding() : Padding();
}

LoopList::Span LoopList::shownSpan() const {
  const Rect seen = view().rectangle(), whole = content->rectangle();
  const Padding edge = padding();
  const Rect own = Rect::fromCorners(whole.min() + Vec2(edge.left, edge.bottom),
                                     whole.max() - Vec2(edge.right, edge.top));
  const Bounds box =
      transformed(Bounds{Vec3(own.min(), 0), Vec3(own.max(), 0)}, matrixBetween(*content, view()));
  return axis() == 1 ? Span{seen.max().y - box.max.y, seen.max().y - box.min.y}
                     : Span{box.min.x - seen.x, box.max.x - seen.x};
}

LoopList::Span LoopList::wholeSpan() const {
  Span span = shownSpan();
  const int shown = endShown - firstShown;
  const float each = shown > 0 ? span.length() / static_cast<float>(shown) : 0;
  const Padding edge = padding();
  span.start -= each * static_cast<float>(firstShown) + edge.before(axis());
  span.end += each * static_cast<float>(std::max(totalCount - endShown, 0)) + edge.along(axis()) -
              edge.before(axis());
  return span;
}

LoopList::Span LoopList::pageSpan() const {
  const Span rows = shownSpan(), whole = wholeSpan();
  return {firstShown > 0 ? rows.start : whole.start, endShown < totalCount ? rows.end : whole.end};
}

void LoopList::shift(float distance) {
  Vec2 by{0};
  by[axis()] = axis() == 1 ? -distance : distance;
  content->setAnchoredPosition(content->anchoredPosition() + by);
}

int LoopList::cellsInLine() const {
  auto* grid = content->object().get<GridLayout>();
  return grid ? grid->cellsInLine() : 1;
}

void LoopList::layOut() {
  rebuildNow(*content);
  cellsInLine_ = cellsInLine();
}

// The content has to be as long as its rows are together, and the view as long as it will be.
void LoopList::prepareContent() {
  SceneObject& object = content->object();
  if (!object.get<ChildLayout>()) {
    object.add(axis() == 1 ? classOf<ColumnLayout>() : classOf<RowLayout>());
  }
  auto* fit = object.getOrAdd<FitToContent>();
  if (axis() == 1)
    fit->setVertical(FitMode::Preferred);
  else
    fit->setHorizontal(FitMode::Preferred);
  settleLayouts();  // one may give a new view its size
}

// --- Filling ---

// Makes the next line of rows; those that are there stay where they are. False when nothing came,
// or nothing that can be seen.
bool LoopList::addAtEnd(bool animate) {
  if (endShown >= totalCount) return false;
  const int fill = fill_;
  const Span before = shownSpan();
  do {
    if (!makeRow(endShown, animate) || !goesOn(fill)) return false;
    ++endShown;
  } while (endShown < totalCount && (endShown - firstShown) % cellsInLine_ != 0);
  layOut();
  shift(before.start - shownSpan().start);
  return shownSpan().length() > before.length();
}

bool LoopList::addAtStart(bool animate) {
  if (firstShown <= 0) return false;
  const int fill = fill_;
  const Span before = shownSpan();
  for (int i = cellsInLine_; i > 0 && firstShown > 0; --i) {
    RectTransform* row = makeRow(firstShown - 1, animate);
    if (!row || !goesOn(fill)) return false;
    row->setSiblingIndex(0);
    --firstShown;
  }
  layOut();
  shift(before.end - shownSpan().end);
  return shownSpan().length() > before.length();
}

// Returns the lines that lie well outside of the view: what is left has to reach beyond its edge,
// or they would be made again at once.
void LoopList::removeLines() {
  const float unit = glm::length(Vec3(matrixBetween(*content, view())[axis()]));
  auto* line = content->object().get<LineLayout>();
  auto* grid = content->object().get<GridLayout>();
  const float gap = line ? line->spacing() : grid ? grid->spacing()[axis()] : 0;
  // How far beyond the edge of the view the list has to go before that row may leave.
  auto reach = [&](int row) {
    return (1.5f * content->child(row)->rect()->size()[axis()] + gap) * unit;
  };
  const int cells = cellsInLine_, fill = fill_;
  while (endShown - firstShown > cells) {
    const Span span = shownSpan();
    if (span.start < -reach(0)) {
      for (int i = 0; i < cells; ++i) {
        returnRow(content->child(0));
        if (!goesOn(fill)) return;
      }
      firstShown += cells;
      layOut();
      shift(span.end - shownSpan().end);
    } else if (span.end > viewLength() + reach(content->childCount() - 1)) {
      const int last = (endShown - firstShown - 1) % cells + 1;
      for (int i = 0; i < last; ++i) {
        returnRow(content->child(content->childCount() - 1));
        if (!goesOn(fill)) return;
      }
      endShown -= last;
      layOut();
      shift(span.start - shownSpan().start);
    } else {
      break;
    }
  }
}

// Begins with the rows that it has, if any, or stays at its end.
void LoopList::fillAnew() {
  if (surplusAtEnd_) return refillFromEnd();
  refill(!reverse ? firstShown : firstShown == endShown ? 0 : totalCount - endShown);
}

void LoopList::fillView() {
  const int shown = endShown - firstShown;
  // Somebody may have destroyed rows.
  if (shown == 0 || content->childCount() < shown) return fillAnew();
  // In a grid that has become wider or narrower, other items begin and end the lines.
  if (firstShown % cellsInLine_ != 0) return fillAnew();
  const int fill = fill_;
  bool isNew = true;
  while (isNew) {
    const Span span = shownSpan();
    const bool isCut = (endShown - firstShown) % cellsInLine_ != 0;
    isNew = ((isCut || span.end < viewLength()) && addAtEnd(false)) ||
            (goesOn(fill) && span.start > 0 && addAtStart(false));
    if (!goesOn(fill)) return;
    removeLines();
    if (!goesOn(fill)) return;
  }
}

void LoopList::refill(int start, bool animate, float x) {
  if (!content) return;
  if (reverse) return refillFromEnd(start, animate);
  if (!returnRows()) return;
  if (!object().isActive()) {
    waiting_ = [=, this] { refill(start, animate, x); };
    return;
  }
  prepareContent();
  velocity = Vec2(0);
  layOut();
  start = std::clamp(start, 0, std::max(totalCount, 0));
  firstShown = endShown = start - start % cellsInLine_;
  const float begin = axis() == 0 ? x : 0;
  shift(begin - pageSpan().start);
  const int fill = fill_;
  auto isShort = [&] { return goesOn(fill) && shownSpan().length() < viewLength(); };
  while (isShort() && addAtEnd(animate)) continue;
  bool isLastPage = false;
  while (isShort() && addAtStart(animate)) isLastPage = true;
  if (!goesOn(fill)) return;
  const Span span = pageSpan();
  shift(isLastPage && span.length() > viewLength() ? viewLength() - span.end : begin - span.start);
  surplusAtEnd_ = surplusAtEnd();
}

void LoopList::refillFromEnd(int offset, bool animate) {
  if (!content || !returnRows()) return;
  if (!object().isActive()) {
    waiting_ = [=, this] { refillFromEnd(offset, animate); };
    return;
  }
  prepareContent();
  velocity = Vec2(0);
  layOut();
  // In a grid, lines are counted from the start.
  firstShown = endShown = std::clamp(totalCount - offset, 0, std::max(totalCount, 0));
  const int surplus = endShown % cellsInLine_;
  shift(viewLength() - pageSpan().end);
  const int fill = fill_;
  if (surplus > 0) {
    firstShown = endShown = endShown - surplus;
    addAtEnd(animate);
  }
  auto isShort = [&] { return goesOn(fill) && shownSpan().length() < viewLength(); };
  while (isShort() && addAtStart(animate)) continue;
  while (isShort() && addAtEnd(animate)) continue;
  if (!goesOn(fill)) return;
  const Span span = pageSpan();
  shift(span.length() > viewLength() || reverse ? viewLength() - span.end : -span.start);
  surplusAtEnd_ = surplusAtEnd();
}

void LoopList::refresh() {
  if (!content) return;
  if (!object().isActive()) {
    if (!waiting_) waiting_ = [this] { refresh(); };
    return;
  }
  const int fill = ++fill_;
  endShown = firstShown;
  for (int i = 0; goesOn(fill) && i < content->childCount();) {
    Transform& row = *content->child(i);
    if (endShown >= totalCount) {
      returnRow(&row);
      continue;
    }
    guarded(row, [&] { fillRow(row, endShown, false); });
    if (!goesOn(fill)) return;
    ++endShown;
    if (i >= content->childCount() || content->child(i) != &row) return fillAnew();
    ++i;
  }
}

void LoopList::forceRefresh() {
  refresh();
  if (content && totalCount > 0 && object().isActive()) fillView();
}

void LoopList::clearRows() {
  totalCount = firstShown = endShown = 0;
  if (content) returnRows();
}

void LoopList::deletePool() {
  SubPool* rows =
      rowPool && source.rowTemplate ? rowPool->find(keyOf(*source.rowTemplate)) : nullptr;
  if (!rows) return;
  for (SceneObject* row : rows->idle) destroy(row);
  rows->idle.clear();
}

void LoopList::deleteList() {
  clearRows();
  deletePool();
}

// --- Moving ---

void LoopList::moveBy(Vec2 distance) {
  if (content) content->setAnchoredPosition(content->anchoredPosition() + distance);
}

Vec2 LoopList::excessAfter(Vec2 distance) const {
  Vec2 excess{0};
  if (!content) return excess;
  const float by = axis() == 1 ? -distance.y : distance.x;
  const Span span = wholeSpan();
  const float start = span.start + by, end = span.end + by - viewLength();
  const bool isShort = span.length() < viewLength();
  float beyond = start > 0 ? start : end < 0 ? end : 0;
  if (isShort) beyond = reverse ? end : start;
  excess[axis()] = axis() == 1 ? -beyond : beyond;
  return excess;
}

Vec2 LoopList::normalizedPosition() const {
  Vec2 position{0};
  float& along = position[axis()];
  if (!content || endShown == firstShown) {
    along = 0.5f;
    return position;
  }
  const Span span = wholeSpan();
  const float hidden = span.length() - viewLength(), beyondEnd = span.end - viewLength();
  // Where rows are added up, a hair is no distance.
  auto isNone = [](float distance) { return std::abs(distance) < 0.01f; };
  if (hidden > 0) {
    along = isNone(beyondEnd) ? 1 : isNone(span.start) ? 0 : -span.start / hidden;
  } else {
    // Of a short list, the end is always in view.
    const float pulled = reverse ? beyondEnd : span.start;
    along = isNone(pulled) ? 1 : 1 - pulled / std::max(viewLength(), 1.f);
  }
  return position;
}

// By how much the rows are longer than the view, of a list that is at its end and not at its start.
std::optional<float> LoopList::surplusAtEnd() const {
  if (!content) return {};
  const Span span = pageSpan();
  const bool isAtStart = firstShown == 0 && span.start > -0.01f;
  const bool isAtEnd = endShown == totalCount && std::abs(span.end - viewLength()) < 0.01f;
  if (isAtStart || !isAtEnd) return {};
  return span.length() - viewLength();
}

// A text that is edited and a phone that is turned don't push the last rows out of view.
void LoopList::stayAtEnd() {
  if (!surplusAtEnd_ || endShown < totalCount) return;
  const Span span = pageSpan();
  if (std::abs(span.length() - viewLength() - *surplusAtEnd_) < 0.01f) return;
  const float toEnd = viewLength() - span.end;
  shift(firstShown == 0 && !reverse ? std::min(toEnd, -span.start) : toEnd);
}

void LoopList::onLateUpdate() {
  if (!content) return;
  settleLayouts();  // of rows whose texts have changed
  if (cellsInLine_ != cellsInLine()) layOut();
  stayAtEnd();
  DragScroller::onLateUpdate();
  if (waiting_) std::exchange(waiting_, nullptr)();
  if (totalCount > 0) fillView();
  surplusAtEnd_ = surplusAtEnd();
  const Vec2 position = normalizedPosition();
  const auto told = std::exchange(toldPosition_, position);
  if (told && *told != position) changed->raise(position);
}

void RowSource::describe(Class<RowSource>& c) {
  c.name("RowSource");
  c.constructor<>();
  c.fields<&RowSource::rowTemplate, &RowSource::poolSize>();
}

void RowProvider::describe(Class<RowProvider>& c) { c.name("RowProvider").base<Object>(); }
void RowListener::describe(Class<RowListener>& c) { c.name("RowListener"); }

void LoopList::describe(Class<LoopList>& c) {
  c.name("LoopList").base<DragScroller>();
  c.fields<&LoopList::content, &LoopList::source, &LoopList::reverse, &LoopList::totalCount>();
  c.field<&LoopList::firstShown>().stored(false);
  c.field<&LoopList::endShown>().stored(false);
  c.property<&LoopList::normalizedPosition>();
  c.methods<&LoopList::refresh, &LoopList::forceRefresh>();
  c.method<&LoopList::refill>().defaults({0, false, 0});
  c.method<&LoopList::refillFromEnd>().defaults({0, false});
  c.methods<&LoopList::returnRow, &LoopList::clearRows, &LoopList::deletePool,
            &LoopList::deleteList>();
  describeEvent<&LoopList::changed>(c, "changed", "changedListeners");
}

}  // namespace engine
