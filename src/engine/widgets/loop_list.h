// A long list of which only the rows in view exist. They are laid out by the layout of the content,
// so they may differ in size, or stand in a grid.
#pragma once

#include "engine/canvas/child_layout.h"
#include "engine/canvas/ui_event.h"
#include "engine/widgets/drag_scroller.h"

namespace engine {

class SpawnPool;

// Where rows come from. Lists with the same template share their idle rows.
struct RowSource {
  static void describe(Class<RowSource>& c);

  Ref<SceneObject> rowTemplate;
  int poolSize = 5;  // made ahead, when the first row is needed
};

// Fills rows with what they are to show.
class RowProvider : public Object {
 public:
  static void describe(Class<RowProvider>& c);
  virtual void provide(Transform* row, int index) = 0;
};

// An interface of components on rows.
class RowListener {
 public:
  static void describe(Class<RowListener>& c);
  // The row is new in a list that wants its rows to appear one after another.
  virtual void onRowAppears(int) {}
  // The row goes back to the pool.
  virtual void onRowReturned() {}

 protected:
  ~RowListener() = default;
};

// Scrolls up and down unless only `horizontal` is on. Whoever fills a row, or hears of its return,
// may fill, refresh or clear the list: what the list was doing ends there.
class LoopList : public DragScroller {
 public:
  static void describe(Class<LoopList>& c);
  LoopList() { horizontal = false; }

  // All its children are rows. Without a layout it gets one that stacks them.
  Ref<RectTransform> content;
  RowSource source;
  bool reverse = false;  // begins at its end
  // None: the one of all lists.
  Ref<RowProvider> provider;
  static Ref<RowProvider>& defaultProvider();

  // After a change: `refresh` or `refill`.
  int totalCount = 0;
  // The rows that exist: from the first one up to, but without, the last number.
  int firstShown = 0, endShown = 0;

  // How far it is scrolled: 0 at its start, 1 when its end is in view, more when it is pulled
  // beyond; 0.5 without rows. Only the axis of the list counts. Rows that don't exist are reckoned
  // to be as large as the others.
  Vec2 normalizedPosition() const;
  // Told in each frame in which that has changed.
  const Ref<UiEvent<Vec2>> changed = make<UiEvent<Vec2>>();

  // Fills the shown rows again, from the first one on, and returns those that are too many. A
  // hidden list does it once it is shown: searches find nothing in hidden rows.
  void refresh();
  // The same, and makes the missing ones before it returns.
  void forceRefresh();

  // Returns all rows and makes new ones, the first at the start of the view; near the end of the
  // list, the last full page. A horizontal list begins at `x`. A hidden list makes them once it is
  // shown: only then can they be measured.
  void refill(int start = 0, bool animate = false, float x = 0);
  // The last row, or one `offset` before it, is at the end of the view.
  void refillFromEnd(int offset = 0, bool animate = false);

  void returnRow(Transform* row);
  // Returns all, and leaves the list without items.
  void clearRows();
  // Destroys the idle rows of its template.
  void deletePool();
  void deleteList();

  // Keeps the idle rows below its object; none before the first row.
  static SpawnPool* pool();

  void onLateUpdate() override;

 protected:
  // A row has been taken from the pool, or is to show another item.
  virtual void fillRow(Transform& row, int index, bool isTaken);

  void moveBy(Vec2 distance) override;
  Vec2 excessAfter(Vec2 distance) const override;

 private:
  // A stretch along the list, measured from the start of the view.
  struct Span {
    float start, end;
    float length() const { return end - start; }
  };
  int axis() const { return vertical ? 1 : 0; }
  float viewLength() const { return view().size()[axis()]; }
  Span shownSpan() const;  // of the rows that exist, from the first one's edge to the last one's
  Span wholeSpan() const;  // of all with their padding, as far as one can tell
  Span pageSpan() const;   // of those that exist, with the padding at the ends of the list
  Padding padding() const;
  void shift(float distance);
  int cellsInLine() const;  // 1 without a grid
  void layOut();

  void prepareContent();
  // Puts a row into the content; at which end is the caller's business. None when there is no
  // template.
  RectTransform* makeRow(int index, bool animate);
  bool returnRows();
  bool addAtEnd(bool animate);
  bool addAtStart(bool animate);
  void removeLines();
  void fillAnew();
  void fillView();
  std::optional<float> surplusAtEnd() const;
  void stayAtEnd();

  // Whether what began with that number may go on.
  bool goesOn(int fill) const { return fill == fill_ && content; }

  int fill_ = 0;                       // counts what fills, refreshes and clears the list
  std::function<void()> waiting_;      // what the hidden list is to do
  int cellsInLine_ = 1;                // when the rows were laid out
  std::optional<float> surplusAtEnd_;  // in the last frame
  std::optional<Vec2> toldPosition_;
};

}  // namespace engine
