// A strip of cells that change their look with their place along it; one of them is selected.
//
//   class Gallery final : public Carousel<std::string, GalleryContext> { ... };
//   class Picture final : public CarouselCell<std::string, GalleryContext> { ... };
#pragma once

#include "engine/canvas/ui_event.h"
#include "engine/widgets/drag_scroller.h"

namespace engine {

class Tween;

// Sits beside the carousel and moves it. Positions are counted in items: 1.5 lies between the
// second and the third.
class CarouselScroller final : public Component, public PointerHandler {
 public:
  static void describe(Class<CarouselScroller>& c);

  int count() const { return count_; }
  void setCount(int count) { count_ = std::max(count, 0); }
  bool draggable = true;
  bool horizontal = true;    // otherwise the items follow one another downwards
  float itemsInView = 5;     // a drag over the whole rectangle goes that far
  float snapSeconds = 0.3f;  // the way to the nearest item after a drag

  float position() const { return position_; }
  void setPosition(float position);
  // Selects the item at once, and moves to it; `ease` is one of ease.h. 0 seconds jump.
  void scrollTo(int index, float seconds, int ease = 0);

  const Ref<UiEvent<float>> positionChanged = make<UiEvent<float>>();
  const Ref<UiEvent<int>> selectionChanged = make<UiEvent<int>>();
  const Ref<UiEvent<>> ended = make<UiEvent<>>();  // it has come to rest

  void onPrepareDrag(PointerEvent* event) override;
  void onBeginDrag(PointerEvent* event) override;
  void onDrag(PointerEvent* event) override;
  void onEndDrag(PointerEvent* event) override;
  void onEnabled() override;
  void onDisabled() override;

 private:
  bool findPlace(const PointerEvent* event, Vec2 position, float& place) const;
  void select(int index);
  void stop();

  int count_ = 0, selected_ = -1;
  float position_ = 0;
  bool isOnItsWay_ = false;  // to the selected item, while it is hidden
  bool isDragging_ = false;
  int finger_ = 0;                        // the one that began the drag
  Vec2 fingerPlace_{0};                   // on the screen
  float startPosition_ = 0, wanted_ = 0;  // where the drag began, and where the finger is now
  Ref<Tween> moving_;
};

// What doesn't depend on the kinds of items and context.
class CarouselCellBase : public Component {
 public:
  static void describe(Class<CarouselCellBase>& c);

  int index = -1;

  // Once, when the cell has been made and knows its context.
  virtual void initialize() {}
  // 0..1 along the strip.
  virtual void updatePosition(float position) = 0;
};

class CarouselBase : public Component {
 public:
  static void describe(Class<CarouselBase>& c);

  // A cell stands at `offset` + (its index - current position) x `interval`, and exists while that
  // lies in 0..1.
  float interval = 0.2f, offset = 0.5f;
  Ref<Transform> container;  // of the cells; none: the own object

  virtual SceneObject* cellTemplate() = 0;
  // Runs before the first cells are made.
  virtual void initialize() {}

  float position() const { return position_; }
  virtual void setPosition(float position);
  // Every visible cell shows its item again.
  virtual void refresh() { showCells(true); }

 protected:
  virtual int itemCount() const = 0;
  virtual void prepare(CarouselCellBase& cell) = 0;
  virtual void show(CarouselCellBase& cell) = 0;
  void showCells(bool all);

 private:
  CarouselCellBase* addCell();

  std::vector<Ref<CarouselCellBase>> cells_;
  float position_ = 0;
  bool isInitialized_ = false;
};

template <class Item, class Context>
class CarouselCell : public CarouselCellBase {
 public:
  std::shared_ptr<Context> context;  // of its carousel, which it may outlive
  virtual void showItem(const Item& item) = 0;
};

template <class Item, class Context>
class Carousel : public CarouselBase {
  const std::shared_ptr<Context> shared_ = std::make_shared<Context>();

 public:
  using Cell = CarouselCell<Item, Context>;

  // Shared with all cells.
  Context& context = *shared_;

  const std::vector<Item>& items() const { return items_; }
  virtual void setItems(std::vector<Item> items) {
    items_ = std::move(items);
    refresh();
  }

 protected:
  int itemCount() const final { return static_cast<int>(items_.size()); }
  void prepare(CarouselCellBase& cell) final { static_cast<Cell&>(cell).context = shared_; }
  void show(CarouselCellBase& cell) final { static_cast<Cell&>(cell).showItem(items_[cell.index]); }

 private:
  std::vector<Item> items_;
};

}  // namespace engine
