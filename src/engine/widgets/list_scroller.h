// Lists and grids of which only the rows in view exist. Unlike LoopList (loop_list.h), these know
// where each item lies, so they can jump and glide to any of them; and each row object comes with a
// holder that remembers what its program has found in it.
//
//   class Friends final : public ListScroller {
//     void bind(RowHolder* row) override { nameIn(row)->setText(names[row->itemIndex]); }
//     ...
//   };
#pragma once

#include "engine/canvas/child_layout.h"
#include "engine/canvas/ui_event.h"
#include "engine/widgets/drag_scroller.h"

namespace engine {

struct ListParameters {
  static void describe(Class<ListParameters>& c);

  Ref<RectTransform> content;  // the rows are made below it; it fills the view
  Ref<RectTransform> rowTemplate;
  float itemSize = 0;  // along the list; 0: that of the template
  Padding padding;
  float spacing = 0;
  bool elastic = true;  // can be pulled beyond its ends
  bool snaps = true;    // when there is a ListSnapper on the object
};

struct GridParameters : ListParameters {
  static void describe(Class<GridParameters>& c);

  int cellsInLine = 0;  // 0: as many as there is room for
  float crossSpacing = 0;
};

// A row object and the item that it shows.
class RowHolder : public Object {
 public:
  static void describe(Class<RowHolder>& c);

  Ref<SceneObject> root;
  int itemIndex = -1;
  bool isOutdated = false;  // is to be bound again, whatever its item
  float wantedSize = -1;    // by its content, when it was measured; none while it was hidden

  // Makes the row object, activates it and collects its views.
  void initialize(RectTransform* rowTemplate, RectTransform* parent, int itemIndex);
  // Looks up the parts of the row once, when it has been made.
  virtual void collectViews() {}
  // Before and after a row that fits its content is measured.
  virtual void markForRebuild() {}
  virtual void unmarkForRebuild() {}
};

// Of a grid.
class CellHolder : public RowHolder {
 public:
  static void describe(Class<CellHolder>& c);

  // What can be seen of the cell.
  Ref<RectTransform> views;
  void collectViews() override { views = findViews(); }
  virtual RectTransform* findViews() const;  // the child "Views"
};

// Sits beside a list: after a drag, one of the items comes to rest at a certain place.
class ListSnapper final : public Component {
 public:
  static void describe(Class<ListSnapper>& c);

  // This point of the view meets that point of an item, each 0..1 from the start.
  float viewPoint = 0.5f, itemPoint = 0.5f;
  float seconds = 0.3f;
  float speed = 200;  // units per second; once the list is slower, it snaps

  const Ref<UiEvent<>> started = make<UiEvent<>>();
  const Ref<UiEvent<>> ended = make<UiEvent<>>();  // or cancelled
};

enum class CountChange { Reset, Insert, Remove };

// More don't fit a phone.
constexpr int kMostItems = 4'000'000;

// All of a list that doesn't depend on the kinds of its parameters and holders. Places are measured
// from the start of the list, in units.
class ListScroller : public DragScroller {
 public:
  static void describe(Class<ListScroller>& c);
  ListScroller() { horizontal = false; }

  // Runs when the component starts; may run before, and again.
  void startUp();
  bool isInitialized() const { return isInitialized_; }

  int itemCount() const { return itemCount_; }
  // Binds all rows anew.
  void resetCount(int count, bool holdEndEdge = false, bool keepVelocity = false) {
    changeCount(CountChange::Reset, count, -1, holdEndEdge, keepVelocity);
  }
  // Every change of the number of items comes here. `count` is the new number, or how many come and
  // go at `index`. Either the start or the end of the list stays in place. After a reset, items
  // keep their sizes until they are bound: whoever fills a list anew finds the same place in it.
  virtual void changeCount(CountChange change, int count, int index, bool holdEndEdge,
                           bool keepVelocity);

  // Either edge of the item stays in place. With `correctPosition`, a list at its start stays
  // there, and none ends up beyond its ends.
  void resizeItem(int index, float size, bool holdEndEdge = false, bool recomputeVisibility = true,
                  bool correctPosition = true, bool keepVelocity = false);
  float itemSize(int index) const;

  // The point `itemPoint` of the item meets the point `viewPoint` of the view, each 0..1.
  virtual void scrollTo(int index, float viewPoint = 0, float itemPoint = 0);
  // The same over some time. `progress` is told how far it is, 0..1, and stops it with false. False
  // when there is no such item, or when it is gliding already and shall not be overridden.
  virtual bool smoothScrollTo(int index, float seconds, float viewPoint = 0, float itemPoint = 0,
                              Callback<bool(float)> progress = {}, Callback<void()> done = {},
                              bool overrides = false);

  double contentSize() const;
  // Vertical: 1 at the start, 0 at the end. Horizontal: the other way round. Beyond that while it
  // is pulled.
  double normalizedPosition() const;
  void setNormalizedPosition(double position);
  // Told in each frame in which the list has moved.
  const Ref<UiEvent<double>> positionChanged = make<UiEvent<double>>();

  void onStarted() override { startUp(); }
  void onDisabled() override;
  void onLateUpdate() override;
  // Leaves a drag across the list to the one around it.
  void onBeginDrag(PointerEvent* event) override;
  void onPrepareDrag(PointerEvent* event) override;
  void onDrag(PointerEvent* event) override;

 protected:
  virtual const ListParameters& settings() const = 0;
  virtual const GridParameters* grid() const { return nullptr; }
  virtual Ref<RowHolder> makeHolder(int index) = 0;
  virtual void bind(RowHolder* holder) = 0;
  virtual void recycle(RowHolder* holder, int newIndex) = 0;

  // None when the item has no row.
  RowHolder* findHolder(int index) const;
  // The item that is being bound keeps its size, since somebody is about to give it one.
  void keepSize(int index);
  int axis() const { return vertical ? 1 : 0; }

  void moveBy(Vec2 distance) override;
  Vec2 excessAfter(Vec2 distance) const override;

 private:
  struct Glide {
    int index;
    float viewPoint, itemPoint;
    double from;
    float seconds, passed;
    Callback<bool(float)> progress;
    Callback<void()> done;
    Ref<ListSnapper> snapper;
  };

  // Of one item, or of several in a grid.
  struct Line {
    double start;
    float size;
    int reset;  // to which the size belongs, see resets_
    double end() const { return start + size; }
  };
  int cellsInLine() const;
  void fitLines();
  void takePlace();
  float templateSize() const;
  void placeLines(size_t from);
  void resizeLine(int line, float size);

  float viewLength() const { return view().size()[axis()]; }
  double lastPosition() const { return std::max(contentSize() - viewLength(), 0.); }
  double positionFor(int index, float viewPoint, float itemPoint) const;

  // Shows what is at a place that is reckoned anew whenever rows turn out larger or smaller, until
  // the list moves.
  void showAt(std::function<double()> place);
  void showRows();
  void bindRows();
  bool isNeeded(const RowHolder& holder) const;
  Ref<RowHolder> takeHolder(int index);
  float wantedSize(const RowHolder& holder) const;
  void measure(RowHolder& holder);
  void measureChanged();
  void placeRows();

  void takeMovement();
  void glideOn(float seconds);
  void endGlide();
  void snap();

  bool isInitialized_ = false;
  int itemCount_ = 0;
  int cellsInLine_ = 1;  // for which the lines were made
  std::vector<Line> lines_;
  std::pair<float, float> edgeAndSpacing_;  // with which they were placed
  int resets_ = 0;
  double position_ = 0;            // of the start of the view
  std::function<double()> place_;  // where that is
  std::optional<double> toldPosition_;

  std::vector<Ref<RowHolder>> shown_, idle_;
  int firstNeeded_ = 0, endNeeded_ = 0;  // the items in view
  bool isShowing_ = false;
  bool linesChanged_ = false;

  std::optional<Glide> glide_;
  int glides_ = 0;        // counts them
  bool maySnap_ = false;  // since a drag has ended
};

}  // namespace engine
