/*
 * Adds up what the components of an object say about its size, and settles marked layouts.
 * markLayoutDirty climbs to the outermost layout that a change can reach and queues it in `dirty`;
 * settleLayouts takes the queue and runs one Settling for each root, outer ones first. A Settling
 * gathers its components once, then for the width and after that for the height computes inputs
 * from the bottom up and sets sizes from the top down. rebuildNow does the same at once for one
 * rectangle, without the queue.
 */
#include "engine/canvas/layout_element.h"

#include "engine/base/log.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"

namespace engine {

// --- Sizes ---

LayoutSize layoutSize(const RectTransform& rectangle, int axis) {
  // The axis indexes vectors further on, and scripts can pass any number through the functions in
  // describe.
  if (axis != 0 && axis != 1) throw std::out_of_range("a rectangle has no such axis");
  // The sizes start at 0, so an element that answers -1 never wins the maximum below. The hints
  // start at -1, which leaves the sizes alone.
  LayoutSize size, hints{-1, -1, -1};
  for (Component* component : rectangle.object().components()) {
    if (!component || !component->isActive()) continue;
    auto* element = cast<LayoutElement>(component);
    if (!element) continue;
    const LayoutSize said{element->minimumSize(axis), element->preferredSize(axis),
                          element->flexibleSize(axis)};
    if (cast<LayoutHints>(component)) {
      hints = said;
    } else {
      size.minimum = std::max(size.minimum, said.minimum);
      size.preferred = std::max(size.preferred, said.preferred);
      size.flexible = std::max(size.flexible, said.flexible);
    }
  }
  // Only what the hints do say replaces the maximum. With a label that prefers 80 and hints of
  // minimum 60 and preferred 50, the preferred size becomes 50 here and is then raised to 60 by
  // the minimum.
  if (hints.minimum >= 0) size.minimum = hints.minimum;
  if (hints.preferred >= 0) size.preferred = hints.preferred;
  if (hints.flexible >= 0) size.flexible = hints.flexible;
  size.preferred = std::max(size.preferred, size.minimum);
  return size;
}

void LayoutHints::setIgnored(bool ignored) {
  if (std::exchange(ignored_, ignored) != ignored) markLayoutDirty(transform());
}
void LayoutHints::change(Vec2& field, Vec2 size) {
  if (std::exchange(field, size) != size) markLayoutDirty(transform());
}
// Hints count only while active, since layoutSize skips inactive components, so switching them
// either way changes the size of the object.
void LayoutHints::onEnabled() { markLayoutDirty(transform()); }
void LayoutHints::onDisabled() { markLayoutDirty(transform()); }

// --- Settling ---

namespace {

// Roots that wait for settleLayouts. One may be in here several times, and those that are gone by
// then are passed over.
std::vector<Ref<Transform>> dirty;

// Whether an active layout on the parent places this one.
bool isLaidOut(const Transform& place) {
  auto* layout = place.parent() ? place.parent()->object().get<ChildLayout>() : nullptr;
  return layout && layout->isActive();
}

// A part of the tree, from the top down.
class Settling {
 public:
  // Layouts further down, below objects that have none, hear of new sizes and settle by
  // themselves, unless `all` is to be settled now.
  Settling(Transform& root, bool all) : outer_(current) {
    // parts_ keeps the order of the tree, which run needs; sorted_ has the same components by
    // address for the binary search in has.
    add(root, all);
    sorted_ = parts_;
    std::sort(sorted_.begin(), sorted_.end());
    current = this;
  }
  // A handler may call rebuildNow in the middle of a run, so these nest. The outer one has to
  // become current again when the inner one ends.
  ~Settling() { current = outer_; }

  // The innermost one that runs.
  static inline const Settling* current = nullptr;
  bool has(const Component& component) const {
    return std::binary_search(sorted_.begin(), sorted_.end(), &component) ||
           (outer_ && outer_->has(component));
  }

  void run() {
    // Heights may depend on widths, as with wrapped text, so everything is done for axis 0 before
    // axis 1 begins.
    for (int axis = 0; axis < 2; ++axis) {
      // Parents stand before their children in parts_, so walking it backwards has the children's
      // inputs ready when a parent computes its own.
      for (size_t i = parts_.size(); i-- > 0;) {
        Component* part = parts_[i];
        if (auto* element = cast<LayoutElement>(part))
          call(part, [&] { element->computeInputs(axis); });
        else if (auto* fit = cast<FitToContent>(part))  // the layout above may go by its size
          call(part, [&] { fit->setOwnSize(axis); });
      }
      // Forwards, a parent sizes its children before they size theirs.
      for (Component* part : parts_) {
        if (auto* fit = cast<FitToContent>(part))
          call(part, [&] { fit->setOwnSize(axis); });
        else if (auto* layout = cast<ChildLayout>(part))
          call(part, [&] { layout->setChildren(axis); });
      }
    }
  }

 private:
  // Adds the active components of a place, then goes down. Unless `all` is set, it stops below an
  // object without an active ChildLayout; a FitToContent alone adds its object but not the
  // children.
  void add(Transform& place, bool all) {
    const SceneObject& object = place.object();
    if (!object.isActive()) return;
    bool isLayout = false;
    const size_t first = parts_.size();
    for (Component* component : object.components()) {
      if (!component || !component->isActive()) continue;
      const bool isFit = cast<FitToContent>(component);
      isLayout |= cast<ChildLayout>(component) != nullptr;
      // Being first in its object also puts it last in the backward walk, after the other
      // components there have computed their inputs.
      if (isFit)  // children are placed in the size that it gives
        parts_.insert(parts_.begin() + first, component);
      else if (cast<LayoutElement>(component))
        parts_.push_back(component);
    }
    if (!isLayout && !all) return;
    for (int i = 0; i < place.childCount(); ++i) add(*place.child(i), all);
  }

  // What was destroyed on the way is left alone.
  template <class Body>
  static void call(Component* part, Body body) {
    // Asked right before each call, because an earlier call may have switched the component off.
    if (part->isActive()) guarded(part, body);
  }

  const Settling* outer_;
  std::vector<Component*> parts_, sorted_;
};

}  // namespace

// A change in a label inside a row inside a column, both with active layouts, queues the column,
// as each layout may size the one below it.
void markLayoutDirty(Transform& place) {
  Transform* root = &place;
  while (isLaidOut(*root)) root = root->parent();
  // A cheap check for the common case of one place marked several times in a row. Other repeats
  // are removed in settleLayouts.
  if (!dirty.empty() && dirty.back() == root) return;
  const SceneObject& object = root->object();
  if (object.get<ChildLayout>() || object.get<FitToContent>()) dirty.emplace_back(root);
}

bool settleLayouts() {
  if (dirty.empty()) return false;
  // Taken out first, so that marks made while settling go to a fresh list and wait for the next
  // call.
  auto roots = std::exchange(dirty, {});
  // The outer ones first, each once.
  auto depthOf = [](const Transform* place) {
    int depth = 0;
    while ((place = place->parent())) ++depth;
    return depth;
  };
  std::vector<std::pair<int, Transform*>> sorted;
  for (Transform* root : roots) {
    if (root) sorted.emplace_back(depthOf(root), root);
  }
  // Equal depths are ordered by id, which puts repeats of a root side by side for std::unique.
  std::sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) {
    return std::pair(a.first, a.second->id()) < std::pair(b.first, b.second->id());
  });
  sorted.erase(std::unique(sorted.begin(), sorted.end()), sorted.end());
  for (auto [depth, root] : sorted) {
    // Settling an earlier root may have destroyed this one.
    if (!root->destroyed()) Settling(*root, false).run();
  }
  return true;
}

const ListenerId settlesBeforeStarts = LifeCycle::starting.add([] { settleLayouts(); });

bool isSettling(const Component& component) {
  return Settling::current && Settling::current->has(component);
}

// Marks in `dirty` stay, so a marked root below or above is still settled by the next
// settleLayouts.
void rebuildNow(RectTransform& rectangle) { Settling(rectangle, true).run(); }

void placeFromEdge(RectTransform& rectangle, int axis, float distance) {
  // Both anchors at the left or top edge, and the size as it is.
  const float edge = axis == 0 ? 0 : 1, size = rectangle.size()[axis];
  // Only the given axis is changed in these copies; the other keeps its anchors and position.
  Vec2 min = rectangle.anchorMin(), max = rectangle.anchorMax();
  if (min[axis] != edge || max[axis] != edge) {
    min[axis] = max[axis] = edge;
    rectangle.setAnchorMin(min);
    rectangle.setAnchorMax(max);
    // The size was read before the anchors moved and is set again after them, so that moving them
    // doesn't change it.
    rectangle.setSize(axis, size);
  }
  Vec2 position = rectangle.anchoredPosition();
  const float pivot = rectangle.pivot()[axis];
  // The position is that of the pivot, and y points up. With distance 10, size 100 and pivot 0.5,
  // it is 60 from the left edge, or -60 from the top one.
  position[axis] = axis == 0 ? distance + size * pivot : -distance - size * (1 - pivot);
  rectangle.setAnchoredPosition(position);
}

void LayoutElement::describe(Class<LayoutElement>& c) {
  c.name("LayoutElement");
  // No rectangle gives 0, but a wrong axis still throws in layoutSize.
  c.function<[](RectTransform* rectangle, int axis) {
    return rectangle ? layoutSize(*rectangle, axis).minimum : 0;
  }>("minimumSizeOf");
  c.function<[](RectTransform* rectangle, int axis) {
    return rectangle ? layoutSize(*rectangle, axis).preferred : 0;
  }>("preferredSizeOf");
  c.function<[](RectTransform* rectangle) {
    if (rectangle) rebuildNow(*rectangle);
  }>("rebuildNow");
}

void LayoutHints::describe(Class<LayoutHints>& c) {
  c.name("LayoutHints").base<Component>().implements<LayoutElement>();
  c.property<&LayoutHints::ignored, &LayoutHints::setIgnored>().stored();
  c.property<&LayoutHints::minimum, &LayoutHints::setMinimum>().stored();
  c.property<&LayoutHints::preferred, &LayoutHints::setPreferred>().stored();
  c.property<&LayoutHints::flexible, &LayoutHints::setFlexible>().stored();
}

}  // namespace engine
