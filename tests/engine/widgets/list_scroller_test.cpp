/*
 * Tests a list that makes a few objects for the rows in view and uses them again for others.
 * Noting supplies what the list asks of its user and writes down what is bound and recycled.
 * addList() builds view, content and row template and sets the parameters, which resetCount()
 * needs to fill the list. Tests then scroll, insert, remove or resize, compare the notes from
 * take() and measure places with topOf(). Where rows follow their content, frame() or the clock
 * lets later changes take effect.
 */
#include "engine/widgets/list_scroller.h"
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/input.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

class NotingRow final : public RowHolder {
 public:
  static void describe(Class<NotingRow>& c) { c.name("Test.NotingRow").base<RowHolder>(); }
  // What finds the size of a row rests except while it is measured.
  void markForRebuild() override { root->get<FitToContent>()->setEnabled(true); }
  void unmarkForRebuild() override { root->get<FitToContent>()->setEnabled(false); }
};

// The user's side of a list, for lists and grids alike. Parameters has to be ListParameters or a
// type derived from it, since settings() returns it as that. Tests change the parameters also
// after the list was filled.
template <class Parameters>
class Noting : public ListScroller {
 public:
  Parameters parameters;
  // The cast holds because makeHolder() makes no other kind of row. For an item without a row the
  // result is null.
  NotingRow* holder(int index) const { return static_cast<NotingRow*>(findHolder(index)); }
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
  // The note is written before onBind runs, and nothing of the list is touched afterwards, since
  // onBind may destroy the list.
  void bind(RowHolder* row) final {
    heard.push_back("bind " + std::to_string(row->itemIndex));
    if (onBind) onBind(static_cast<NotingRow*>(row));
  }
  // A new index of -1 means that the row is put away without another item.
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
    list->parameters.content = content->transform().rect();
    list->parameters.rowTemplate = add<Image>(list, "row", {0, 0}, rowSize)->transform().rect();
    return list;
  }
  static Transform& contentOf(const NotingList* list) { return *list->parameters.content; }
  // Where the top of a row stands, seen from that of the view.
  static float topOf(const RowHolder* row) {
    const RectTransform& rect = *row->root->transform().rect();
    // Positions grow upwards, so the sign is turned, and the part of the row above its pivot is
    // taken off. A row of 100 with its pivot in the middle at -150 has its top at 150 - 50 = 100.
    return -rect.anchoredPosition().y - rect.size().y * (1 - rect.pivot().y);
  }
};

TEST_F(ListScrollerTest, AThousandRowsNeedSixObjects) {
  auto* list = addList<NotingList>(canvas);
  list->resetCount(1000);
  EXPECT_THAT(list->take(), ElementsAre("bind 0", "bind 1", "bind 2", "bind 3"));
  EXPECT_EQ(list->contentSize(), 100000);
  EXPECT_EQ(list->normalizedPosition(), 1);
  // Rows 9 to 12 take over the objects of 0 to 3. A row hears of its new item before that is
  // bound.
  list->scrollTo(9);
  EXPECT_THAT(list->take(), ElementsAre("0 to 9", "bind 9", "1 to 10", "bind 10", "2 to 11",
                                        "bind 11", "3 to 12", "bind 12"));
  EXPECT_EQ(topOf(list->holder(9)), 0);
  EXPECT_EQ(list->holder(8), nullptr);

  for (int i = 0; i < 1000; i += 7) list->scrollTo(i, 0.5f, 0.3f);
  // The point at 0.3 of the row stands at 0.5 of the view: 350 * 0.5 - 100 * 0.3 = 145. The last
  // step of 7 below 1000 is 994.
  EXPECT_EQ(topOf(list->holder(994)), 145);
  list->setNormalizedPosition(0);
  EXPECT_EQ(topOf(list->holder(999)), 250);
  // Five rows at most can be seen at once, the first and the last in part, as from 80 to 430.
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
  list->changeCount(CountChange::Insert, 2, 0, true, false);
  // Those in view have only got other numbers.
  EXPECT_THAT(list->take(), IsEmpty());
  EXPECT_EQ(topOf(list->holder(7)), 0);
  list->changeCount(CountChange::Remove, 1, 8, false, false);
  // The row of the removed item is used for the one that moves up into the view. The old 9 and 10
  // were held and just count one less.
  EXPECT_THAT(list->take(), ElementsAre("8 to 10", "bind 10"));
  EXPECT_EQ(list->itemCount(), 11);

  // With true the end of the row stays, so 7 grows up to -50 and 8 keeps its top. With false,
  // below, the start stays, and 9 moves to 100 + 150.
  list->resizeItem(7, 150, true);
  EXPECT_EQ(topOf(list->holder(8)), 100);
  list->resizeItem(8, 150, false);
  EXPECT_EQ(topOf(list->holder(9)), 250);
  list->scrollTo(0);
  list->resizeItem(0, 120, true);
  // At the start of the list the top stays, where growing upwards would give -20.
  EXPECT_EQ(topOf(list->holder(0)), 0);
}

TEST_F(ListScrollerTest, TakesOtherSpacesWhenItIsFilledAgain) {
  auto* list = addList<NotingList>(canvas);
  list->resetCount(3);
  list->parameters.spacing = 20;
  list->parameters.padding.top = 10;
  list->parameters.itemSize = 50;
  list->resetCount(4);
  EXPECT_EQ(topOf(list->holder(3)), 10 + 3 * 70);
  EXPECT_EQ(list->contentSize(), 10 + 4 * 50 + 3 * 20);
}

TEST_F(ListScrollerTest, HoldsAsManyItemsAsAPhoneCan) {
  auto* list = addList<NotingList>(canvas);
  for (CountChange change : {CountChange::Reset, CountChange::Insert}) {
    // The second time the list is at its limit already, and adding the largest int to that would
    // overflow.
    list->changeCount(change, 2147483647, 0, false, false);
    EXPECT_EQ(list->itemCount(), kMostItems);
    log.expect("too many for a list");
  }
}

TEST_F(ListScrollerTest, EndsWithTheRowThatEndsIt) {
  for (bool isAll : {false, true}) {
    auto* list = addList<NotingList>(canvas);
    Names heard;
    list->onBind = [&, list](NotingRow* row) {
      heard.push_back(std::to_string(row->itemIndex));
      if (row->itemIndex != 1) return;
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
  // At rest in the template, it is switched on by NotingRow for the time of measuring.
  fit->setEnabled(false);
  list->onBind = [](NotingRow* row) {
    row->root->getOrAdd<LayoutHints>()->setPreferred({-1, 50 + 10 * row->itemIndex});
  };
  list->resetCount(20);
  // 50, 60, 70, 80 and 90 together fill the view.
  EXPECT_EQ(topOf(list->holder(4)), 260);
  // The tops are 0, 50, 110, 180 and 260, and 260 + 90 is exactly 350, so row 5 would begin where
  // the view ends.
  EXPECT_EQ(list->holder(5), nullptr);
}

// By the template's 100 the list seems to end at 2000, but rows of 250 put the end further down,
// which shows when they are filled. Each of the three ways has to correct its target meanwhile.
TEST_F(ListScrollerTest, ReachesItsEndThoughRowsAreLargerThanTheirTemplate) {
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
    clock.step(0.02, 10);
    ASSERT_TRUE(list->holder(19));
    EXPECT_EQ(topOf(list->holder(19)), 350 - 250);
    EXPECT_EQ(list->normalizedPosition(), 0);
  }
}

TEST_F(ListScrollerTest, RowsFollowTheirContent) {
  auto* list = addList<NotingList>(canvas);
  list->parameters.rowTemplate->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  float height = 150;
  auto fill = [&](NotingRow* row) {
    row->root->getOrAdd<LayoutHints>()->setPreferred({-1, height});
  };
  list->onBind = fill;
  // Hidden rows can't be measured.
  list->object().setActive(false);
  list->resetCount(20);
  list->scrollTo(19, 1, 1);
  list->object().setActive(true);
  frame();
  // The end was reached while the rows couldn't be measured, and has to be held when they turn out
  // to be 150 high.
  EXPECT_EQ(topOf(list->holder(19)), 350 - 150);
  EXPECT_EQ(topOf(list->holder(18)), 350 - 300);

  // As when their texts get another font.
  height = 170;
  for (int i : {17, 18, 19}) fill(list->holder(i));
  frame();
  EXPECT_EQ(topOf(list->holder(19)), 350 - 170);
  EXPECT_EQ(topOf(list->holder(18)), 350 - 340);

  // One more at the end, which is held.
  list->changeCount(CountChange::Insert, 1, 20, true, false);
  EXPECT_EQ(topOf(list->holder(20)), 350 - 170);
  // A keyboard takes a part of the view.
  list->transform().rect()->setSize(1, 250);
  frame();
  EXPECT_EQ(topOf(list->holder(20)), 250 - 170);

  // A finger has flung it to its end.
  list->parameters.elastic = false;
  list->scrollTo(10);
  // 50000 a second are 1000 in a step of 0.02, so the end is reached within the five steps, and
  // without elasticity the list has to stop right there.
  list->velocity = {0, 50000};
  clock.step(0.02, 5);
  EXPECT_EQ(topOf(list->holder(20)), 250 - 170);
  height = 200;
  for (int i : {19, 20}) fill(list->holder(i));
  frame();
  EXPECT_EQ(topOf(list->holder(20)), 250 - 200);
  // What a script makes larger may grow out of the view.
  list->resizeItem(20, 260);
  frame();
  EXPECT_EQ(topOf(list->holder(20)), 250 - 200);
}

// As when a message of a chat is edited.
TEST_F(ListScrollerTest, RowsFollowTheLayoutsInThem) {
  auto* list = addList<NotingList>(canvas);
  SceneObject& row = list->parameters.rowTemplate->object();
  row.add<ColumnLayout>()->setControlsHeight(true);
  row.add<FitToContent>()->setVertical(FitMode::Preferred);
  add<LayoutHints>(row.get<Image>(), "text")->setPreferred({-1, 40});
  list->resetCount(20);
  EXPECT_EQ(topOf(list->holder(2)), 80);
  auto& text = *list->holder(1)->root->transform().child(0);
  // Nobody tells the list. The change has to climb from the text to its row, and then move the
  // rows below: 40 + 70 = 110.
  text.object().get<LayoutHints>()->setPreferred({-1, 70});
  frame();
  EXPECT_EQ(text.rect()->size().y, 70);
  EXPECT_EQ(topOf(list->holder(2)), 110);
}

TEST_F(ListScrollerTest, FilledAgainItStaysWhereItIs) {
  auto* list = addList<NotingList>(canvas);
  list->parameters.rowTemplate->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  list->onBind = [](NotingRow* row) {
    row->root->getOrAdd<LayoutHints>()->setPreferred({-1, 200});
  };
  list->resetCount(100);
  for (int i = 0; i < 20; ++i) list->scrollTo(i);
  list->take();
  list->resetCount(100);
  EXPECT_THAT(list->take(), testing::Contains("bind 19"));
  // The place is kept by item. The distance alone, 19 * 200 = 3800, would meet row 38 if heights
  // began again at the template's 100.
  EXPECT_EQ(topOf(list->holder(19)), 0);
}

TEST_F(ListScrollerTest, GlidesAndSnaps) {
  auto* list = addList<NotingList>(canvas);
  list->resetCount(100);
  Names heard;
  auto progress = [&](float share) {
    if (share >= 1) heard.push_back("arrived");
    return true;
  };
  EXPECT_TRUE(list->smoothScrollTo(20, 0.1f, 0, 0, progress, [&] { heard.push_back("done"); }));
  // A glide is under way, so another is refused and the first goes on.
  EXPECT_FALSE(list->smoothScrollTo(30, 0.1f));
  clock.step(0.02, 3);
  EXPECT_EQ(list->holder(0), nullptr);
  clock.step(0.02, 3);
  EXPECT_THAT(heard, ElementsAre("arrived", "done"));
  EXPECT_EQ(topOf(list->holder(20)), 0);
  // False from the progress function ends the glide in the next frame, which is why the one after
  // it may start.
  EXPECT_TRUE(list->smoothScrollTo(30, 1, 0, 0, [](float) { return false; }));
  frame();
  EXPECT_TRUE(list->smoothScrollTo(20, 0));
  frame();

  // A drag by 30 ends with an item in the middle.
  auto* snapper = list->object().add<ListSnapper>();
  snapper->started->add([&] { heard.push_back("snap"); });
  snapper->ended->add([&] { heard.push_back("snapped"); });
  heard.clear();
  list->inertia = false;
  auto event = make<PointerEvent>();
  event->position = event->pressPosition = {500, 250};
  list->onBeginDrag(event);
  event->position.y += 30;
  list->onDrag(event);
  list->onEndDrag(event);
  clock.step(0.02, 30);
  EXPECT_THAT(heard, ElementsAre("snap", "snapped"));
  // The drag moves the view from 2000 to 2030, with its middle at 2205, in row 22. That row is
  // centred: 175 - 50 = 125.
  EXPECT_FLOAT_EQ(topOf(list->holder(22)), 125);
}

TEST_F(ListScrollerTest, GridsFillTheirLines) {
  auto* grid = addList<NotingGrid>(canvas, {200, 350}, {60, 100});
  // Three cells of 60 with two gaps of 10 fill the 200. Eleven items need four lines, and the last
  // of them begins at 300, still in view.
  grid->parameters.crossSpacing = 10;
  grid->resetCount(11);
  EXPECT_EQ(grid->take().size(), 11u);
  EXPECT_EQ(grid->contentSize(), 400);
  const RectTransform& cell = *grid->holder(5)->root->transform().rect();
  EXPECT_EQ(cell.anchoredPosition(), Vec2(170, -150));
  grid->scrollTo(10);
  EXPECT_EQ(topOf(grid->holder(10)), 250);
}

TEST_F(ListScrollerTest, GridsStandAnotherWidth) {
  auto* grid = addList<NotingGrid>(canvas, {200, 350}, {60, 100});
  grid->resetCount(999);
  grid->scrollTo(998, 1, 1);
  for (int inLine : {1, 3, 2}) {
    grid->parameters.content->setSize(0, static_cast<float>(60 * inLine));
    frame();
    EXPECT_EQ(grid->contentSize(), (999 + inLine - 1) / inLine * 100);
    ASSERT_TRUE(grid->holder(998));
    EXPECT_EQ(topOf(grid->holder(998)), 250);
  }
  // Wherever a finger has left it.
  grid->scrollTo(600);
  grid->velocity = {0, 500};
  frame();
  EXPECT_LT(topOf(grid->holder(600)), 0);
  grid->velocity = {0, 0};
  grid->parameters.content->setSize(0, 180);
  frame();
  // Item 600 is the first of its line with two in a line as with three. The part that had moved
  // out of the view is taken back.
  EXPECT_EQ(topOf(grid->holder(600)), 0);
}

TEST_F(ListScrollerTest, CellsMayChangeTheirGridWhileTheyAreFilled) {
  using Step = std::pair<const char*, void (*)(NotingGrid&)>;
  const Step changes[] = {
      {"narrower", [](NotingGrid& grid) { grid.parameters.content->setSize(0, 60); }},
      {"wider", [](NotingGrid& grid) { grid.parameters.content->setSize(0, 300); }},
      {"narrower and fewer",
       [](NotingGrid& grid) {
         grid.parameters.content->setSize(0, 60);
         grid.resetCount(7);
       }},
      {"empty", [](NotingGrid& grid) { grid.resetCount(0); }},
      {"insert",
       [](NotingGrid& grid) { grid.changeCount(CountChange::Insert, 50, 0, true, false); }},
      {"remove",
       [](NotingGrid& grid) { grid.changeCount(CountChange::Remove, 90, 5, true, false); }},
      {"resize", [](NotingGrid& grid) { grid.resizeItem(grid.itemCount() - 1, 150, true); }},
      {"scroll", [](NotingGrid& grid) { grid.scrollTo(grid.itemCount() - 1, 1, 1); }},
      {"destroy a cell",
       [](NotingGrid& grid) { destroyNow(&grid.parameters.content->child(0)->object()); }},
  };
  const Step fills[] = {
      {"reset", [](NotingGrid& grid) { grid.resetCount(100); }},
      {"scroll", [](NotingGrid& grid) { grid.scrollTo(99, 1, 1); }},
      {"turn", [](NotingGrid& grid) { grid.parameters.content->setSize(0, 120); }},
  };
  for (auto& [changeName, change] : changes) {
    for (auto& [fillName, fill] : fills) {
      SCOPED_TRACE(std::string(changeName) + " in " + fillName);
      auto* grid = addList<NotingGrid>(canvas, {200, 350}, {60, 100});
      grid->resetCount(100);
      grid->scrollTo(30);
      int bound = 0;
      grid->onBind = [&](NotingRow*) {
        // Just once, at the second cell of a fill: the change may bind cells itself and would
        // start again from within.
        if (++bound == 2) change(*grid);
      };
      fill(*grid);
      clock.step(0.02, 2);
      // The view is full, and no two cells share a place.
      std::set<std::pair<float, float>> places;
      // The content's own Image is among them, so an empty grid still has one place.
      const auto cells = grid->parameters.content->object().getAllBelow<Image>();
      for (Image* cell : cells) {
        const Vec2 place = cell->transform().rect()->anchoredPosition();
        places.emplace(place.x, place.y);
      }
      EXPECT_EQ(places.size(), cells.size());
      const int inLine = static_cast<int>(grid->parameters.content->size().x) / 60;
      EXPECT_GT(places.size(), std::min(2 * inLine, grid->itemCount()));
      destroyNow(&grid->object());
    }
  }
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
    // The first half makes the touch a drag and the second moves the list, which leaves 20 of the
    // 40.
    for (float share : {0.5f, 1.f}) {
      Input::feedTouch(0, TouchPhase::Moved, start + way * share);
      frame();
    }
    Input::feedTouch(0, TouchPhase::Ended, start + way);
    frame();
  };
  for (NotingList* list : {outer, inner}) list->inertia = false;
  drag({-40, 6});
  // Ten cells of 80 in a view of 200 can move by 600. The 6 upwards don't move the outer list.
  EXPECT_FLOAT_EQ(static_cast<float>(inner->normalizedPosition()), 20 / 600.f);
  EXPECT_EQ(outer->normalizedPosition(), 1);
  drag({-6, 40});
  EXPECT_FLOAT_EQ(static_cast<float>(inner->normalizedPosition()), 20 / 600.f);
  // The outer list can move by 1000 - 350 = 650, and its position falls from 1 at the top.
  EXPECT_FLOAT_EQ(static_cast<float>(outer->normalizedPosition()), 1 - 20 / 650.f);
}

}  // namespace
}  // namespace engine
