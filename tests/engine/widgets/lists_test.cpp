/*
 * Tests of two scrolling lists that hold row objects just for the items near the view.
 * ListScroller runs through subclasses that note what is bound and recycled; LoopList has its rows
 * filled by a RowProvider that notes the indices it is asked for. A test fills a list, scrolls or
 * changes it, steps the clock where movement takes time, and compares the notes and the places of
 * the rows. The usual view is 350 high and a row 100, so four rows fill it from the start.
 * ListScroller has normalizedPosition 1 at its start and 0 at its end, LoopList the other way
 * round.
 */
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/input.h"
#include "engine/scene/spawn_pool.h"
#include "engine/widgets/list_scroller.h"
#include "engine/widgets/loop_list.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

// --- ListScroller ---

class NotingRow final : public RowHolder {
 public:
  static void describe(Class<NotingRow>& c) { c.name("Test.NotingRow").base<RowHolder>(); }
  // What finds the size of a row rests except while it is measured.
  void markForRebuild() override { root->get<FitToContent>()->setEnabled(true); }
  void unmarkForRebuild() override { root->get<FitToContent>()->setEnabled(false); }
};

// The parameters are a template argument because a grid needs GridParameters where a list does
// with ListParameters. settings() returns them by reference, so a test can change them in place
// and the next resetCount goes by the new values.
template <class Parameters>
class Noting : public ListScroller {
 public:
  Parameters parameters;
  // The cast holds because makeHolder makes nothing but NotingRow. A null from findHolder stays
  // null, which is how the tests see that an item has no row.
  NotingRow* holder(int index) const { return static_cast<NotingRow*>(findHolder(index)); }
  // Empties the notes as it returns them, so a check sees just what came after the last take().
  Names take() { return std::exchange(heard, {}); }
  Names heard;
  std::function<void(NotingRow*)> onBind;

 protected:
  const ListParameters& settings() const final { return parameters; }
  Ref<RowHolder> makeHolder(int index) final {
    auto row = make<NotingRow>();
    row->initialize(parameters.rowTemplate, parameters.content, index);
    return row;
  }
  // The note is written before onBind runs, since onBind may destroy the list and the notes with
  // it.
  void bind(RowHolder* row) final {
    heard.push_back("bind " + std::to_string(row->itemIndex));
    if (onBind) onBind(static_cast<NotingRow*>(row));
  }
  // The row still has its old itemIndex here, so "0 to 9" comes before "bind 9". A newIndex of -1
  // means that the row is put away without an item.
  void recycle(RowHolder* row, int newIndex) final {
    heard.push_back(std::to_string(row->itemIndex) + " to " + std::to_string(newIndex));
  }
};

class NotingList final : public Noting<ListParameters> {
 public:
  static void describe(Class<NotingList>& c) { c.name("Test.NotingList").base<ListScroller>(); }
};
class NotingGrid final : public Noting<GridParameters> {
 public:
  static void describe(Class<NotingGrid>& c) { c.name("Test.NotingGrid").base<ListScroller>(); }
  const GridParameters* grid() const override { return &parameters; }
};

class ListScrollerTest : public CanvasTest {
 protected:
  // A list with a view of 200 x 350 and rows of 200 x 100.
  template <class List>
  List* addList(Component* parent, Vec2 size = {200, 350}, Vec2 rowSize = {200, 100}) {
    auto* list = add<List>(parent, "list", {0, 0}, size);
    auto* content = add<Image>(list, "content", {0, 0}, size);
    // Content and template must be set before the first resetCount, because makeHolder passes both
    // to the rows it makes.
    list->parameters.content = content->transform().rect();
    list->parameters.rowTemplate = add<Image>(list, "row", {0, 0}, rowSize)->transform().rect();
    return list;
  }
  static Transform& contentOf(const NotingList* list) { return *list->parameters.content; }
  // Where the top of a row stands, seen from that of the view.
  static float topOf(const RowHolder* row) {
    // Heights count upwards and the pivot from the bottom edge, so size * (1 - pivot) leads from
    // the pivot to the top. A row of 100 with its pivot in the middle and placed at -150 has its
    // top at 150 - 50 = 100.
    const RectTransform& rect = *row->root->transform().rect();
    return -rect.anchoredPosition().y - rect.size().y * (1 - rect.pivot().y);
  }
};

TEST_F(ListScrollerTest, AThousandRowsNeedSixObjects) {
  auto* list = addList<NotingList>(canvas);
  list->resetCount(1000);
  EXPECT_THAT(list->take(), ElementsAre("bind 0", "bind 1", "bind 2", "bind 3"));
  EXPECT_EQ(list->contentSize(), 100000);
  EXPECT_EQ(list->normalizedPosition(), 1);
  // Item 9 starts at 900, so the view runs from 900 to 1250 and needs items 9 to 12. None of these
  // had a row, so the four old objects are taken over in order.
  list->scrollTo(9);
  EXPECT_THAT(list->take(), ElementsAre("0 to 9", "bind 9", "1 to 10", "bind 10", "2 to 11",
                                        "bind 11", "3 to 12", "bind 12"));
  EXPECT_EQ(topOf(list->holder(9)), 0);
  EXPECT_EQ(list->holder(8), nullptr);

  // The two shares say which points meet: 0.5 of the view is 175, 0.3 of the row is 30, so the top
  // of the row stands at 175 - 30 = 145. The last i below 1000 is 994.
  for (int i = 0; i < 1000; i += 7) list->scrollTo(i, 0.5f, 0.3f);
  EXPECT_EQ(topOf(list->holder(994)), 145);
  list->setNormalizedPosition(0);
  EXPECT_EQ(topOf(list->holder(999)), 250);
  EXPECT_LE(contentOf(list).childCount(), 6);

  // Started again, it goes on as it is. Fewer items hide what is too much.
  list->startUp();
  list->take();
  list->resetCount(2);
  EXPECT_THAT(list->take(), testing::Contains("999 to -1"));
  EXPECT_EQ(topOf(list->holder(1)), 100);
  EXPECT_EQ(contentOf(list).object().getAllBelow<Image>().size(), 3u);
}

TEST_F(ListScrollerTest, ItemsComeGoAndGrow) {
  auto* list = addList<NotingList>(canvas);
  list->resetCount(10);
  list->scrollTo(5);
  list->take();
  // Before this, items 5 to 8 are in view at an offset of 500. Two new items above them move the
  // offset to 700, so the same rows stay where they are and need no new binding.
  list->changeCount(CountChange::Insert, 2, 0, true, false);
  // Those in view have only got other numbers.
  EXPECT_THAT(list->take(), IsEmpty());
  EXPECT_EQ(topOf(list->holder(7)), 0);
  // The object of the removed item 8 is free and serves the item that moves in at the bottom. The
  // old 9 and 10 just become 8 and 9.
  list->changeCount(CountChange::Remove, 1, 8, false, false);
  EXPECT_THAT(list->take(), ElementsAre("8 to 10", "bind 10"));
  EXPECT_EQ(list->itemCount(), 11);

  // With true the row grows upwards: its top goes to -50 and the row below stays at 100. With
  // false, as for item 8 next, it grows downwards and item 9 moves to 100 + 150 = 250.
  list->resizeItem(7, 150, true);
  EXPECT_EQ(topOf(list->holder(8)), 100);
  list->resizeItem(8, 150, false);
  EXPECT_EQ(topOf(list->holder(9)), 250);
  list->scrollTo(0);
  // At the start of the list the top of item 0 stays at 0 even with true, and does not go to -20.
  list->resizeItem(0, 120, true);
  EXPECT_EQ(topOf(list->holder(0)), 0);
}

TEST_F(ListScrollerTest, TakesOtherSpacesWhenItIsFilledAgain) {
  auto* list = addList<NotingList>(canvas);
  list->resetCount(3);
  list->parameters.spacing = 20;
  list->parameters.padding.top = 10;
  // The itemSize takes the place of the 100 of the template, so rows now start 50 + 20 = 70 apart,
  // after the padding of 10.
  list->parameters.itemSize = 50;
  list->resetCount(4);
  EXPECT_EQ(topOf(list->holder(3)), 10 + 3 * 70);
  EXPECT_EQ(list->contentSize(), 10 + 4 * 50 + 3 * 20);
}

TEST_F(ListScrollerTest, HoldsAsManyItemsAsAPhoneCan) {
  auto* list = addList<NotingList>(canvas);
  for (CountChange change : {CountChange::Reset, CountChange::Insert}) {
    // This is the largest int. The Insert comes when the list already holds kMostItems, so a plain
    // sum of ints would overflow; the count must be cut to the limit in both cases, with one
    // message for each.
    list->changeCount(change, 2147483647, 0, false, false);
    EXPECT_EQ(list->itemCount(), kMostItems);
    log.expect("too many for a list");
  }
}

TEST_F(ListScrollerTest, EndsWithTheRowThatEndsIt) {
  for (bool isAll : {false, true}) {
    auto* list = addList<NotingList>(canvas);
    Names heard;
    // The names go to a local variable because the list's own notes vanish with it. The list is
    // captured by value, as the callback must not depend on the loop's variable.
    list->onBind = [&, list](NotingRow* row) {
      heard.push_back(std::to_string(row->itemIndex));
      if (row->itemIndex != 1) return;
      // Once with the whole object and once with the component alone, the list goes while it is
      // still filling. No row after 1 may be bound then.
      isAll ? destroyNow(&list->object()) : destroyNow(list);
    };
    list->resetCount(100);
    EXPECT_THAT(heard, ElementsAre("0", "1"));
  }
}

TEST_F(ListScrollerTest, MeasuresRowsThatFitTheirContent) {
  auto* list = addList<NotingList>(canvas);
  auto* fit = list->parameters.rowTemplate->object().add<FitToContent>();
  fit->setVertical(FitMode::Preferred);
  fit->setEnabled(false);
  list->onBind = [](NotingRow* row) {
    // The height depends on the index and is known only after binding, so a row has to be measured
    // after bind and not when it is made. Row 4 then starts at 50 + 60 + 70 + 80 = 260, and row 5
    // would start at 350, just outside the view.
    row->root->getOrAdd<LayoutHints>()->setPreferred({-1, 50 + 10 * row->itemIndex});
  };
  list->resetCount(20);
  // 50, 60, 70, 80 and 90 together fill the view.
  EXPECT_EQ(topOf(list->holder(4)), 260);
  EXPECT_EQ(list->holder(5), nullptr);
}

TEST_F(ListScrollerTest, ReachesItsEndThoughRowsAreLargerThanTheirTemplate) {
  // The rows turn out to be 250 high where the template has 100, so the real end is at 5000 and
  // not at 2000. An end worked out from the template would stop far too early; it has to move on
  // as rows are measured on the way.
  void (*const ways[])(NotingList&) = {
      [](NotingList& list) { list.scrollTo(19, 1, 1); },
      [](NotingList& list) { list.smoothScrollTo(19, 0.1f, 1, 1); },
      [](NotingList& list) { list.setNormalizedPosition(0); },
  };
  for (auto way : ways) {
    auto* list = addList<NotingList>(canvas);
    list->parameters.rowTemplate->object().add<FitToContent>()->setVertical(FitMode::Preferred);
    list->onBind = [](NotingRow* row) {
      row->root->getOrAdd<LayoutHints>()->setPreferred({-1, 250});
    };
    list->resetCount(20);
    way(*list);
    // Ten steps make 0.2 seconds, enough for the glide of 0.1 and for sizes found late.
    clock.step(0.02, 10);
    ASSERT_TRUE(list->holder(19));
    EXPECT_EQ(topOf(list->holder(19)), 350 - 250);
    EXPECT_EQ(list->normalizedPosition(), 0);
  }
}

TEST_F(ListScrollerTest, FilledAgainItStaysWhereItIs) {
  auto* list = addList<NotingList>(canvas);
  list->parameters.rowTemplate->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  list->onBind = [](NotingRow* row) {
    row->root->getOrAdd<LayoutHints>()->setPreferred({-1, 200});
  };
  list->resetCount(100);
  // Passing the items one by one has them measured, so item 19 starts at 19 * 200 = 3800. If the
  // second resetCount kept that offset but went back to 100 for a row, item 38 would stand there
  // instead.
  for (int i = 0; i < 20; ++i) list->scrollTo(i);
  list->take();
  list->resetCount(100);
  EXPECT_THAT(list->take(), testing::Contains("bind 19"));
  EXPECT_EQ(topOf(list->holder(19)), 0);
}

TEST_F(ListScrollerTest, GlidesAndSnaps) {
  auto* list = addList<NotingList>(canvas);
  list->resetCount(100);
  Names heard;
  // Returning true lets the glide go on. A share of 1 is noted to show that it comes once, and
  // before the callback for the end.
  auto progress = [&](float share) {
    if (share >= 1) heard.push_back("arrived");
    return true;
  };
  EXPECT_TRUE(list->smoothScrollTo(20, 0.1f, 0, 0, progress, [&] { heard.push_back("done"); }));
  // While a glide is under way another one is refused, and the first goes on to item 20.
  EXPECT_FALSE(list->smoothScrollTo(30, 0.1f));
  clock.step(0.02, 3);
  EXPECT_EQ(list->holder(0), nullptr);
  clock.step(0.02, 3);
  EXPECT_THAT(heard, ElementsAre("arrived", "done"));
  EXPECT_EQ(topOf(list->holder(20)), 0);
  // The callback returns false, which ends this glide in its first frame. That is why the next
  // call is accepted; its duration of 0 brings the list back to item 20 for the drag.
  EXPECT_TRUE(list->smoothScrollTo(30, 1, 0, 0, [](float) { return false; }));
  frame();
  EXPECT_TRUE(list->smoothScrollTo(20, 0));
  frame();

  // A drag by 30 ends with an item in the middle.
  auto* snapper = list->object().add<ListSnapper>();
  snapper->started->add([&] { heard.push_back("snap"); });
  snapper->ended->add([&] { heard.push_back("snapped"); });
  heard.clear();
  // With inertia the list would run on after the drag, and the item in the middle could be another
  // one.
  list->inertia = false;
  auto event = make<PointerEvent>();
  event->position = event->pressPosition = {500, 250};
  list->onBeginDrag(event);
  event->position.y += 30;
  list->onDrag(event);
  list->onEndDrag(event);
  clock.step(0.02, 30);
  EXPECT_THAT(heard, ElementsAre("snap", "snapped"));
  // The drag moves the offset from 2000 to 2030, so the middle of the view is at 2205, within item
  // 22. Its own middle goes to 175, hence its top to 125.
  EXPECT_FLOAT_EQ(topOf(list->holder(22)), 125);
}

TEST_F(ListScrollerTest, GridsFillTheirLines) {
  auto* grid = addList<NotingGrid>(canvas, {200, 350}, {60, 100});
  // Three cells of 60 and two gaps of 10 fill the width of 200, so 11 cells make four lines, or
  // 400. Cell 5 is the third in the second line: its middle is at 2 * 70 + 30 = 170 across and 150
  // down.
  grid->parameters.crossSpacing = 10;
  grid->resetCount(11);
  EXPECT_EQ(grid->take().size(), 11u);
  EXPECT_EQ(grid->contentSize(), 400);
  const RectTransform& cell = *grid->holder(5)->root->transform().rect();
  EXPECT_EQ(cell.anchoredPosition(), Vec2(170, -150));
  grid->scrollTo(10);
  // Item 10 is in the line that starts at 300, but the content ends at 400 and the offset cannot
  // pass 50, so its top is at 250.
  EXPECT_EQ(topOf(grid->holder(10)), 250);
}

TEST_F(ListScrollerTest, AListInARowLeavesOtherDragsToTheOuterOne) {
  canvas->object().add<PointerCaster>();
  add<PointerEvents>(nullptr)->object().add<TouchInput>();
  auto* outer = addList<NotingList>(canvas);
  outer->resetCount(10);
  // The inner one scrolls sideways.
  auto* inner = addList<NotingList>(&outer->holder(1)->root->transform(), {200, 100}, {80, 100});
  inner->horizontal = true;
  inner->vertical = false;
  inner->resetCount(10);
  auto drag = [&](Vec2 way) {
    const Vec2 start(500, 275);
    Input::feedTouch(0, TouchPhase::Began, start);
    frame();
    // The first half of the way starts the drag and does not scroll; only the second half counts.
    // Of 40 that leaves 20, in a range of 10 * 80 - 200 = 600 for the inner list and 10 * 100 -
    // 350 = 650 for the outer one.
    for (float share : {0.5f, 1.f}) {
      Input::feedTouch(0, TouchPhase::Moved, start + way * share);
      frame();
    }
    Input::feedTouch(0, TouchPhase::Ended, start + way);
    frame();
  };
  for (NotingList* list : {outer, inner}) list->inertia = false;
  drag({-40, 6});
  EXPECT_FLOAT_EQ(static_cast<float>(inner->normalizedPosition()), 20 / 600.f);
  EXPECT_EQ(outer->normalizedPosition(), 1);
  drag({-6, 40});
  EXPECT_FLOAT_EQ(static_cast<float>(inner->normalizedPosition()), 20 / 600.f);
  EXPECT_FLOAT_EQ(static_cast<float>(outer->normalizedPosition()), 1 - 20 / 650.f);
}

// --- LoopList ---

class NotingProvider final : public RowProvider {
 public:
  static void describe(Class<NotingProvider>& c) {
    c.name("Test.NotingProvider").base<RowProvider>();
  }
  // The row gets its index as its name, which is how rows() can tell what a row shows. The
  // callback comes last, as it may change the list in the middle of a fill.
  void provide(Transform* row, int index) override {
    row->object().setName(std::to_string(index));
    asked.push_back(index);
    if (onAsked) onAsked(index);
  }
  std::function<void(int)> onAsked;
  std::vector<int> take() { return std::exchange(asked, {}); }
  std::vector<int> asked;
};

class ReturningRow final : public Component, public RowListener {
 public:
  static void describe(Class<ReturningRow>& c) {
    c.name("Test.ReturningRow").base<Component>().implements<RowListener>();
    // The method is registered under a name, so a returned row can be told by message as well as
    // through RowListener. The interface is called first, then the message.
    c.method<&ReturningRow::cellReturned>("ScrollCellReturn");
  }
  void onRowAppears(int index) override { heard.push_back("appears " + std::to_string(index)); }
  void onRowReturned() override { heard.push_back("returned " + name()); }
  void cellReturned() { heard.push_back("message"); }
  // Shared by all rows, because the list makes copies of the template that the test has no
  // pointers to. The fixture clears it.
  static inline Names heard;
};

class LoopListTest : public CanvasTest {
 protected:
  LoopListTest() {
    list->content = add<Image>(list, "content", {0, 0}, {200, 0})->transform().rect();
    list->content->setPivot({0.5f, 1});
    auto* row = add<Image>(canvas, "row", {0, 0}, {200, 100});
    row->object().add<ReturningRow>();
    row->object().setActive(false);
    list->source.rowTemplate = &row->object();
    LoopList::defaultProvider() = provider;
    ReturningRow::heard.clear();
  }
  // The default provider is static and would otherwise reach into the next test.
  ~LoopListTest() override { LoopList::defaultProvider() = nullptr; }

  Names rows() const {
    Names names;
    for (int i = 0; i < list->content->childCount(); ++i) {
      EXPECT_TRUE(list->content->child(i)->object().isActive());
      names.push_back(list->content->child(i)->name());
    }
    // endShown is one past the last item shown, so the difference is the number of rows.
    EXPECT_EQ(names.size(), list->endShown - list->firstShown);
    return names;
  }
  // Where the top of the first row stands, seen from that of the view.
  float top() const { return list->view().size().y / 2 - list->content->anchoredPosition().y; }
  // The list shifts its content when rows go or come at the front: after 9065 of scrolling its top
  // is at -65, not -9065. So the distance is added to where the content stands now.
  void scroll(float distance) {
    list->content->setAnchoredPosition(list->content->anchoredPosition() + Vec2(0, distance));
    frame();
  }

  // Both members are made before the body of the constructor runs, which relies on them. As a Ref,
  // list turns false once its object is destroyed.
  Ref<LoopList> list = add<LoopList>(canvas, "list", {0, 0}, {200, 350});
  Ref<NotingProvider> provider = make<NotingProvider>();
};

TEST_F(LoopListTest, MakesTheRowsInView) {
  list->totalCount = 10;
  list->refill();
  EXPECT_THAT(provider->take(), ElementsAre(0, 1, 2, 3));
  list->totalCount = 2;
  list->refresh();
  EXPECT_THAT(provider->take(), ElementsAre(0, 1));
  EXPECT_THAT(rows(), ElementsAre("0", "1"));
  EXPECT_THAT(ReturningRow::heard, ElementsAre("returned 2", "message", "returned 3", "message"));
  frame();
  EXPECT_THAT(provider->take(), IsEmpty());

  list->totalCount = 10;
  // An index past the last item shows the end: ten rows make 1000, the offset stops at 650, and
  // row 6 starts 50 above the view.
  list->refill(10);
  EXPECT_THAT(rows(), ElementsAre("6", "7", "8", "9"));
  EXPECT_EQ(top(), -50);
  EXPECT_EQ(list->normalizedPosition().y, 1);
  // Five were made ahead, and no more were needed.
  EXPECT_EQ(LoopList::pool()->transform().childCount(), 1);

  // More rows come while the end is in view.
  list->totalCount = 11;
  scroll(50);
  EXPECT_THAT(rows(), testing::Contains("10"));
  list->clearRows();
  EXPECT_THAT(rows(), IsEmpty());
  EXPECT_EQ(list->normalizedPosition().y, 0.5f);
  frame();
  EXPECT_THAT(rows(), IsEmpty());
  list->deletePool();
  frame();
  EXPECT_EQ(LoopList::pool()->transform().childCount(), 0);
}

TEST_F(LoopListTest, RowsFollowTheScrolling) {
  std::vector<float> heard;
  list->changed->add([&](Vec2 place) { heard.push_back(place.y); });
  list->totalCount = 1000;
  list->refill();
  frame();
  scroll(65);
  EXPECT_THAT(heard, ElementsAre(65.f / (100000 - 350)));
  EXPECT_THAT(rows(), ElementsAre("0", "1", "2", "3", "4"));
  for (int i = 0; i < 100; ++i) scroll(90);
  EXPECT_THAT(rows(), ElementsAre("90", "91", "92", "93", "94"));
  EXPECT_NEAR(top(), 9000 - 9065, 0.01);
  // One step more than on the way down, so the list ends 9090 - 9065 = 25 before its start. The
  // two seconds after it let the list come back to 0.
  for (int i = 0; i < 101; ++i) scroll(-90);
  clock.step(0.02, 100);
  EXPECT_EQ(rows()[0], "0");
  EXPECT_NEAR(top(), 0, 0.01);
  EXPECT_LE(LoopList::pool()->transform().childCount() + rows().size(), 7u);
}

TEST_F(LoopListTest, RowsAreCopiesOfItsOwnTemplate) {
  list->totalCount = 10;
  list->refill();
  auto* other = add<LoopList>(canvas, "list", {0, 0}, {200, 350});
  other->content = add<Image>(other, "content", {0, 0}, {200, 0})->transform().rect();
  auto* row = add<RawImage>(canvas, "row", {0, 0}, {200, 100});
  row->object().setActive(false);
  other->source.rowTemplate = &row->object();
  other->totalCount = 10;
  // This leaves idle copies of the first template in the pool. Both templates are called "row", so
  // rows must be told apart by the template itself, not by its name, or the second list would get
  // an Image.
  list->clearRows();
  other->refill();
  EXPECT_EQ(other->content->object().getAllBelow<RawImage>().size(), 4u);

  // Its idle rows go when it has gone, and another list comes.
  destroyNow(&other->object());
  destroyNow(&row->object());
  auto* third = add<RawImage>(canvas, "row", {0, 0}, {200, 100});
  third->object().setActive(false);
  list->source = {&third->object(), 0};
  list->totalCount = 10;
  list->refill();
  frame();
  EXPECT_EQ(LoopList::pool()->object().getAllBelow<RawImage>(Search::InactiveToo).size(), 0u);
}

// Small rows between large ones, gaps nearly as large as the rows, and room around all of them.
TEST_F(LoopListTest, RowsCoverTheViewWhateverTheirSizes) {
  struct Case {
    float even, odd, spacing;
  };
  struct Sizes final : RowProvider {
    static void describe(Class<Sizes>& c) { c.name("Test.Sizes").base<RowProvider>(); }
    void provide(Transform* row, int index) override {
      row->rect()->setSize({200, index % 2 ? now.odd : now.even});
    }
    Case now;
  };
  auto sizes = make<Sizes>();
  list->provider = sizes;
  auto* column = list->content->object().add<ColumnLayout>();
  column->setPadding({0, 0, 30, 50});
  list->movement = ScrollMovement::Clamped;
  list->totalCount = 60;
  for (const Case& c : {Case{60, 60, 40}, Case{90, 24, 16}, Case{24, 90, 100}}) {
    sizes->now = c;
    column->setSpacing(c.spacing);
    const float pair = c.even + c.odd + 2 * c.spacing;
    // Where the first row of all would stand, seen from the top of the view.
    auto start = [&] {
      const RectTransform& row = *list->content->child(0)->rect();
      const float top = list->view().size().y / 2 - list->content->anchoredPosition().y -
                        row.anchoredPosition().y - row.size().y / 2;
      const auto pairs = static_cast<float>(list->firstShown / 2);
      // Goes back over the rows before the first one shown. With 60, 60 and a gap of 40, a
      // firstShown of 5 means two pairs of 200 and then one even row with its gap, 500 in all.
      return top - pair * pairs - (list->firstShown % 2 ? c.even + c.spacing : 0);
    };
    list->refill();
    EXPECT_NEAR(start(), 30, 0.01);
    // Sixty rows are 30 pairs, but no gap follows the last row, so one spacing is given back. For
    // the first case this is 300 - 6000 + 40 = -5660.
    const float end = 350 - 50 - 30 * pair + c.spacing;  // when the last one is in view
    for (float distance : {37.f, -37.f}) {
      // 270 steps of 37 make 9990, more than the longest way of 9050, so each case runs against
      // both ends and the clamp is tested there too.
      for (int i = 0; i < 270; ++i) {
        const float before = start();
        scroll(distance);
        ASSERT_NEAR(start(), std::clamp(before - distance, end, 30.f), 0.1) << i;
      }
    }
  }
}

TEST_F(LoopListTest, AHiddenListFillsWhenItIsShown) {
  list->object().setActive(false);
  list->totalCount = 1000;
  list->refill(3);
  EXPECT_THAT(provider->take(), IsEmpty());
  list->object().setActive(true);
  frame();
  EXPECT_THAT(rows(), ElementsAre("3", "4", "5", "6"));

  // Filled again while it is hidden, it shows the new items.
  list->object().setActive(false);
  provider->take();
  list->refresh();
  EXPECT_THAT(provider->take(), IsEmpty());
  list->object().setActive(true);
  frame();
  EXPECT_THAT(provider->take(), ElementsAre(3, 4, 5, 6));
  // What is asked of it then takes the place of what it was to do.
  list->object().setActive(false);
  list->refill(3);
  list->object().setActive(true);
  // This comes before the frame in which the waiting refill(3) would have been done.
  list->refill(7);
  frame();
  EXPECT_EQ(rows()[0], "7");
}

// A row that is filled changes the list.
TEST_F(LoopListTest, AFillEndsWhenAnotherBegins) {
  struct Case {
    const char* name;
    void (*change)(LoopList&);
    Names expected;
  };
  const Case changes[] = {
      {"refill", [](LoopList& list) { list.refill(20); }, {"20", "21", "22", "23"}},
      {"refill from the end",
       [](LoopList& list) { list.refillFromEnd(); },
       {"46", "47", "48", "49"}},
      {"refresh", [](LoopList& list) { list.refresh(); }, {"10", "11", "12", "13"}},
      {"fewer", [](LoopList& list) { list.totalCount = 2, list.refresh(); }, {"0", "1"}},
      {"clear", [](LoopList& list) { list.clearRows(); }, {}},
      {"destroy rows", [](LoopList& list) { destroyNow(&list.content->child(0)->object()); }, {}},
      {"destroy", [](LoopList& list) { destroy(&list.object()); }, {}},
  };
  void (*const fills[])(LoopList&) = {
      [](LoopList& list) { list.refill(10); },
      [](LoopList& list) { list.refresh(); },
      [](LoopList& list) {
        // With rows 10 to 13 in view, 170 uncovers two more rows at either end. Fewer would not
        // do, as the change waits for the second row asked for.
        list.content->setAnchoredPosition(list.content->anchoredPosition() + Vec2(0, 170));
      },
      [](LoopList& list) {
        list.content->setAnchoredPosition(list.content->anchoredPosition() - Vec2(0, 170));
      },
  };
  for (const Case& c : changes) {
    for (auto& fill : fills) {
      SCOPED_TRACE(std::string(c.name) + " in fill " + std::to_string(&fill - fills));
      // Set again for each fill, since the change before may have left another count or no rows.
      list->totalCount = 50;
      list->refill(10);
      int asked = 0;
      provider->onAsked = [&](int) {
        // The count goes on while the change itself asks for rows, so the change happens once and
        // does not call itself.
        if (++asked == 2) c.change(*list);
      };
      fill(*list);
      frame();
      provider->onAsked = nullptr;
      // The case that destroys the list must stand last, because the test ends here.
      if (!list) return;
      clock.step(0.02, 50);
      const Names names = rows();
      // Without gaps, and the view is full.
      for (size_t i = 0; i < names.size(); ++i) {
        EXPECT_EQ(names[i], std::to_string(list->firstShown + i));
      }
      EXPECT_GE(names.size(), std::min<size_t>(list->totalCount, 4));
      if (&fill == fills && !c.expected.empty()) {
        EXPECT_THAT(names, testing::ElementsAreArray(c.expected));
      }
    }
  }
}

TEST_F(LoopListTest, RowsAppearWhenTheListIsFilledSo) {
  list->totalCount = 3;
  list->refill(0, true);
  EXPECT_THAT(ReturningRow::heard, ElementsAre("appears 0", "appears 1", "appears 2"));
}

TEST_F(LoopListTest, AtItsEndsItSaysSo) {
  auto* row = list->source.rowTemplate->transform().rect();
  for (int size = 31; size < 90; ++size) {
    row->setSize({200, static_cast<float>(size) + 0.1f});
    // Idle rows are copies with the size of the round before, so they have to go. The clearRows at
    // the end of a round brings the rows in use back to the pool for this.
    list->deletePool();
    for (int count : {4, 37}) {
      list->totalCount = count;
      list->refill(count);
      // Sizes such as 31.1 have no exact float, and their sums carry rounding errors. The ends
      // must still give exactly 1 and 0.
      EXPECT_EQ(list->normalizedPosition().y, 1) << size;
      // Four rows of up to 87 fit in the view, so start and end are the same place and just one of
      // them is checked.
      if (count * size < 350) continue;
      list->refill();
      EXPECT_EQ(list->normalizedPosition().y, 0) << size;
    }
    list->clearRows();
  }
}

TEST_F(LoopListTest, FillsFromTheEnd) {
  list->totalCount = 10;
  list->refillFromEnd();
  EXPECT_THAT(rows(), ElementsAre("6", "7", "8", "9"));
  EXPECT_EQ(top(), -50);
  list->reverse = true;
  // In reverse the index counts from the end: 2 leaves out items 9 and 8, so 7 is the last one in
  // view.
  list->refill(2);
  EXPECT_THAT(rows(), ElementsAre("4", "5", "6", "7"));
  list->totalCount = 2;
  list->refill();
  frame();
  // Two rows of 100 stand at the bottom of the view in reverse, which leaves 150 above them.
  EXPECT_EQ(top(), 150);
}

TEST_F(LoopListTest, RowsMayStandInAGrid) {
  auto* grid = list->content->object().add<GridLayout>();
  grid->setCellSize({100, 100});
  list->totalCount = 101;
  list->refill(50);
  EXPECT_EQ(list->firstShown, 50);
  // Two cells fit across, so the four lines in view hold eight items. Items must come and go by
  // whole lines, or those left would change columns; hence firstShown stays even.
  EXPECT_EQ(list->endShown, 58);
  for (int i = 0; i < 20; ++i) scroll(90);
  EXPECT_EQ(list->firstShown % 2, 0);
  for (int i = 0; i < 20; ++i) scroll(90);
  EXPECT_EQ(rows().back(), "100");
}

// As in a chat: each row is as high as its text.
TEST_F(LoopListTest, RowsMayFitTheirContent) {
  struct Message final : RowProvider {
    static void describe(Class<Message>& c) { c.name("Test.Message").base<RowProvider>(); }
    void provide(Transform* row, int index) override {
      std::string text = std::to_string(index);
      for (int i = 0; i < index % 3; ++i) text += "\nx";
      row->object().get<Label>()->setText(text);
    }
  };
  list->provider = make<Message>();
  Label* row = addLabel(canvas, "message");
  row->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  row->object().setActive(false);
  list->source.rowTemplate = &row->object();
  list->totalCount = 100;
  list->refillFromEnd();
  // The first round checks the rows straight after the fill, with no frame between, so the fill
  // itself must have measured them. The 100 messages are 199 lines or 3980 high, and 300 steps of
  // 13 make 3900, which is enough to pass the start.
  for (int i = 0; i < 300; ++i) {
    const Transform& content = *list->content;
    float height = 0;
    for (int r = 0; r < content.childCount(); ++r) {
      const int lines = (list->firstShown + r) % 3 + 1;
      ASSERT_EQ(content.child(r)->rect()->size().y, 20 * lines);
      height += 20 * static_cast<float>(lines);
    }
    ASSERT_EQ(list->content->size().y, height);
    ASSERT_GE(height, 350);
    ASSERT_LT(height, 350 + 200);
    scroll(-13);
  }
  clock.step(0.02, 100);
  EXPECT_EQ(list->firstShown, 0);
  EXPECT_NEAR(top(), 0, 0.01);
}

}  // namespace
}  // namespace engine
