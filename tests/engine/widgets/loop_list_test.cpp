/*
 * Exercises a scrolled list that makes rows for the items in view. A fixture puts a list 350 high
 * on a canvas, with rows 100 high unless a test changes them. Filling, refreshing or scrolling the
 * list makes it ask a provider for its items; the provider names a row after its item, and the
 * tests read those names back from the children of the content. The default provider, the pool and
 * the notes of the rows are reached through statics, so they are shared beyond a single list.
 * Scrolling takes effect in the next frame, while a refill shows its rows at once.
 */
#include "engine/widgets/loop_list.h"
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/scene/spawn_pool.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

class NotingProvider final : public RowProvider {
 public:
  static void describe(Class<NotingProvider>& c) {
    c.name("Test.NotingProvider").base<RowProvider>();
  }
  // The row gets its index as its name, which is how rows() later tells the items apart. The
  // callback comes last, when the index is already noted, because it may change or destroy the
  // list in the middle of its fill.
  void provide(Transform* row, int index) override {
    row->object().setName(std::to_string(index));
    asked.push_back(index);
    if (onAsked) onAsked(index);
  }
  std::function<void(int)> onAsked;
  // Empties the notes as it hands them out, so an expectation sees just what was asked since the
  // last call.
  std::vector<int> take() { return std::exchange(asked, {}); }
  std::vector<int> asked;
};

class ReturningRow final : public Component, public RowListener {
 public:
  static void describe(Class<ReturningRow>& c) {
    c.name("Test.ReturningRow").base<Component>().implements<RowListener>();
    // Registered under this name, the method hears the message that is sent by name, besides the
    // call through RowListener.
    c.method<&ReturningRow::cellReturned>("ScrollCellReturn");
  }
  void onRowAppears(int index) override { heard.push_back("appears " + std::to_string(index)); }
  void onRowReturned() override { heard.push_back("returned " + name()); }
  void cellReturned() { heard.push_back("message"); }
  // Shared by the copies made of the template, which a test could not easily reach one by one. The
  // fixture empties it, or notes of an earlier test would remain.
  static inline Names heard;
};

class LoopListTest : public CanvasTest {
 protected:
  LoopListTest() {
    list->content = add<Image>(list, "content", {0, 0}, {200, 0})->transform().rect();
    // With the pivot at its upper edge the content grows downward, and its anchored position tells
    // where its top stands.
    list->content->setPivot({0.5f, 1});
    auto* row = add<Image>(canvas, "row", {0, 0}, {200, 100});
    row->object().add<ReturningRow>();
    // The template itself must not show. The copies in the content are active, as rows() checks.
    row->object().setActive(false);
    list->source.rowTemplate = &row->object();
    LoopList::defaultProvider() = provider;
    ReturningRow::heard.clear();
  }
  // The default provider outlives the test, so it is taken back here.
  ~LoopListTest() override { LoopList::defaultProvider() = nullptr; }

  // Gives the names of the shown rows in order. It also checks on the way that they are active and
  // that there are as many as the half-open range from firstShown to endShown tells.
  Names rows() const {
    Names names;
    for (int i = 0; i < list->content->childCount(); ++i) {
      EXPECT_TRUE(list->content->child(i)->object().isActive());
      names.push_back(list->content->child(i)->name());
    }
    EXPECT_EQ(names.size(), list->endShown - list->firstShown);
    return names;
  }
  // Where the top of the first row stands, seen from that of the view.
  float top() const { return list->view().size().y / 2 - list->content->anchoredPosition().y; }
  // A positive distance moves the content up, toward later items, so top() falls by as much. The
  // frame lets the list exchange its rows.
  void scroll(float distance) {
    list->content->setAnchoredPosition(list->content->anchoredPosition() + Vec2(0, distance));
    frame();
  }

  Ref<LoopList> list = add<LoopList>(canvas, "list", {0, 0}, {200, 350});
  Ref<NotingProvider> provider = make<NotingProvider>();
};

TEST_F(LoopListTest, MakesTheRowsInView) {
  list->totalCount = 10;
  list->refill();
  // Three and a half rows of 100 fill the 350, so a fourth is needed.
  EXPECT_THAT(provider->take(), ElementsAre(0, 1, 2, 3));
  list->totalCount = 2;
  list->refresh();
  EXPECT_THAT(provider->take(), ElementsAre(0, 1));
  EXPECT_THAT(rows(), ElementsAre("0", "1"));
  // Rows 2 and 3 have lost their items. The call comes before the message, and the row still bears
  // its old name then.
  EXPECT_THAT(ReturningRow::heard, ElementsAre("returned 2", "message", "returned 3", "message"));
  frame();
  EXPECT_THAT(provider->take(), IsEmpty());

  list->totalCount = 10;
  // Item 10 is one past the last. The list goes back as far as it takes to fill the view: four
  // rows are 400 high, 50 more than the view, so top() is -50.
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
  // Without rows there is no place to tell, and the middle is given for it.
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
  // The length is reckoned from the rows seen: 1000 of 100, less the view of 350. The refill
  // before it was not told as a change.
  EXPECT_THAT(heard, ElementsAre(65.f / (100000 - 350)));
  EXPECT_THAT(rows(), ElementsAre("0", "1", "2", "3", "4"));
  for (int i = 0; i < 100; ++i) scroll(90);
  EXPECT_THAT(rows(), ElementsAre("90", "91", "92", "93", "94"));
  // The list has gone 65 + 100 * 90 = 9065 in all. Row 90 begins at 9000, so its top is 65 above
  // that of the view.
  EXPECT_NEAR(top(), 9000 - 9065, 0.01);
  // That is 9090 back, 25 beyond the start; the steps after it let the list spring back to 0.
  for (int i = 0; i < 101; ++i) scroll(-90);
  clock.step(0.02, 100);
  EXPECT_EQ(rows()[0], "0");
  EXPECT_NEAR(top(), 0, 0.01);
  // Rows that leave the view are used again: after thousands of pixels no more than seven exist,
  // shown and idle together.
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
  // The rows go to the pool that both lists share. Both templates are called "row", so a pool that
  // went by names would hand these Images to the other list.
  list->clearRows();
  other->refill();
  EXPECT_EQ(other->content->object().getAllBelow<RawImage>().size(), 4u);

  // Its idle rows go when it has gone, and another list comes.
  destroyNow(&other->object());
  destroyNow(&row->object());
  auto* third = add<RawImage>(canvas, "row", {0, 0}, {200, 100});
  third->object().setActive(false);
  // The new template has the name of the destroyed one but is another object, so idle copies of
  // the old one must not be taken for its own.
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
  // Sets the height of a row by whether its index is odd, so that the place of any item can be
  // computed without asking the list.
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
  // Without springing beyond the ends, the expected place is a plain clamp.
  list->movement = ScrollMovement::Clamped;
  list->totalCount = 60;
  for (const Case& c : {Case{60, 60, 40}, Case{90, 24, 16}, Case{24, 90, 100}}) {
    sizes->now = c;
    column->setSpacing(c.spacing);
    // Two rows with the gap after each: 60 + 60 + 2 * 40 = 200 in the first case.
    const float pair = c.even + c.odd + 2 * c.spacing;
    // Where the first row of all would stand, seen from the top of the view.
    auto start = [&] {
      // Takes the place of the first row shown and goes back by the length of those before it.
      // With firstShown at 5 in the first case these are two pairs and an even row with its gap, 2
      // * 200 + 60 + 40 = 500.
      const RectTransform& row = *list->content->child(0)->rect();
      const float top = list->view().size().y / 2 - list->content->anchoredPosition().y -
                        row.anchoredPosition().y - row.size().y / 2;
      const auto pairs = static_cast<float>(list->firstShown / 2);
      return top - pair * pairs - (list->firstShown % 2 ? c.even + c.spacing : 0);
    };
    list->refill();
    EXPECT_NEAR(start(), 30, 0.01);
    // The 30 pairs count a gap after the last row too, which is not there, so it is added again:
    // 350 - 50 - 6000 + 40 = -5660 in the first case.
    const float end = 350 - 50 - 30 * pair + c.spacing;  // when the last one is in view
    for (float distance : {37.f, -37.f}) {
      // 270 steps of 37 are 9990, more than the longest case can scroll (9050), so both ends are
      // reached.
      for (int i = 0; i < 270; ++i) {
        const float before = start();
        scroll(distance);
        // Exchanging rows at either end must not shift those that stay: from step to step the list
        // moves by the distance, or stops at an end.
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
  // Drops what was asked when the list was shown, so that the next expectations see the refresh
  // alone.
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
  // The refill from 3 was still waiting for the list to be shown; this later one replaces it.
  list->refill(7);
  frame();
  EXPECT_EQ(rows()[0], "7");
}

// As when a window opens by growing.
TEST_F(LoopListTest, FillsWhileItIsShrunkToNothing) {
  canvas->transform().setLocalScale(Vec3(0));
  list->totalCount = 100;
  list->refill(20);
  // A scale of zero cannot be undone by dividing, so the list must not measure its view through
  // it. Neither the rows nor their place may change while the scale grows.
  for (float scale : {0.f, 0.f, 0.5f, 1.f}) {
    canvas->transform().setLocalScale(Vec3(scale));
    frame();
    EXPECT_THAT(rows(), ElementsAre("20", "21", "22", "23"));
    EXPECT_EQ(top(), 0);
  }
}

// A row that is filled changes the list.
TEST_F(LoopListTest, AFillEndsWhenAnotherBegins) {
  struct Case {
    const char* name;
    void (*change)(LoopList&);
    // Compared after the first of the fills; where it is empty, just the general checks below
    // apply.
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
        // From rows 10 to 13 the view now reaches 520 below the top of row 10. Rows 14 and 15 are
        // missing, so two are asked for, and the change comes with the second.
        list.content->setAnchoredPosition(list.content->anchoredPosition() + Vec2(0, 170));
      },
      [](LoopList& list) {
        // The other way, rows 9 and 8 are missing.
        list.content->setAnchoredPosition(list.content->anchoredPosition() - Vec2(0, 170));
      },
  };
  for (const Case& c : changes) {
    for (auto& fill : fills) {
      SCOPED_TRACE(std::string(c.name) + " in fill " + std::to_string(&fill - fills));
      list->totalCount = 50;
      // The change before may have left fewer items or no rows, so each round begins anew, while
      // onAsked is still null.
      list->refill(10);
      int asked = 0;
      provider->onAsked = [&](int) {
        // Just the second asking makes the change. The fill that the change begins asks on, but
        // the count has passed 2, so it does not start itself again.
        if (++asked == 2) c.change(*list);
      };
      fill(*list);
      frame();
      // The callback refers to a local of this round and must go before it does.
      provider->onAsked = nullptr;
      // After "destroy" the list is gone and the test ends, so that change has to stay the last of
      // the table.
      if (!list) return;
      clock.step(0.02, 50);
      const Names names = rows();
      // Without gaps, and the view is full.
      for (size_t i = 0; i < names.size(); ++i) {
        EXPECT_EQ(names[i], std::to_string(list->firstShown + i));
      }
      EXPECT_GE(names.size(), std::min<size_t>(list->totalCount, 4));
      // The other fills are left to the general checks: two of them scroll, which shifts the rows
      // that come into view.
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
    // Idle copies would still have the former size of the template. The rows shown have joined
    // them through clearRows() at the end of the round before.
    list->deletePool();
    for (int count : {4, 37}) {
      list->totalCount = count;
      list->refill(count);
      // Compared exactly: rows of a broken height such as 31.1 add up with rounding errors, which
      // must not show at an end.
      EXPECT_EQ(list->normalizedPosition().y, 1) << size;
      // Rows that fit into the view have no start apart from their end, as with 4 of 87.1, which
      // make 348.4.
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
  list->refill(2);
  // In reverse, the 2 counts from the end: 10 - 2 = 8 is where the shown range ends.
  EXPECT_THAT(rows(), ElementsAre("4", "5", "6", "7"));
  list->totalCount = 2;
  list->refill();
  frame();
  // A short list stands at the lower edge in reverse: 350 - 2 * 100 = 150.
  EXPECT_EQ(top(), 150);
}

TEST_F(LoopListTest, RowsMayStandInAGrid) {
  auto* grid = list->content->object().add<GridLayout>();
  grid->setCellSize({100, 100});
  list->totalCount = 101;
  list->refill(50);
  EXPECT_EQ(list->firstShown, 50);
  // Two cells of 100 stand in a line of 200, and four lines cover the view.
  EXPECT_EQ(list->endShown, 58);
  for (int i = 0; i < 20; ++i) scroll(90);
  // Whole lines come and go; an odd first item would move the others to the wrong column.
  EXPECT_EQ(list->firstShown % 2, 0);
  for (int i = 0; i < 20; ++i) scroll(90);
  EXPECT_EQ(rows().back(), "100");
}

TEST_F(LoopListTest, GridsStandAnotherWidth) {
  list->content->object().add<GridLayout>()->setCellSize({60, 100});
  list->totalCount = 101;
  list->refill(51);
  for (int inLine : {3, 2, 1, 3, 2}) {
    // Axis 0 is the width, so this sets how many cells of 60 stand in a line.
    list->content->setSize(0, static_cast<float>(60 * inLine));
    frame();
    EXPECT_EQ(list->firstShown % inLine, 0);
    EXPECT_EQ((list->endShown - list->firstShown) % inLine, 0);
    // The first item has to begin a line. In threes that is 48 or 51, both within 2 of 50.
    EXPECT_NEAR(list->firstShown, 50, 2);
    EXPECT_EQ(top(), 0);
  }
  list->refillFromEnd();
  for (int inLine : {3, 1, 2}) {
    list->content->setSize(0, static_cast<float>(60 * inLine));
    frame();
    EXPECT_EQ(list->firstShown % inLine, 0);
    EXPECT_EQ(list->normalizedPosition().y, 1);
  }
  // Rows that can stay do so: they may be appearing just then.
  list->refill(0, true);
  ReturningRow::heard.clear();
  list->content->setSize(0, 180);
  frame();
  EXPECT_THAT(ReturningRow::heard, IsEmpty());
  // The eight rows that stood in twos remain, and a ninth completes their third line.
  EXPECT_EQ(list->endShown, 9);
  // A line that was the last one is filled up.
  list->totalCount = 11;
  list->refill();
  EXPECT_EQ(list->endShown, 11);
  list->totalCount = 100;
  frame();
  // The fourth line had two of its three items; the twelfth joins it without a refill.
  EXPECT_EQ(list->endShown, 12);
}

TEST_F(LoopListTest, GridsMayBeScrolledSideways) {
  list->horizontal = true;
  list->vertical = false;
  list->content->setSize({0, 350});
  list->content->setPivot({0, 0.5f});
  list->content->object().add<GridLayout>()->setCellSize({80, 100});
  list->totalCount = 101;
  list->refill();
  for (int i = 0; i < 3; ++i, frame()) {
    // Three cells of 100 fit into the height of 350, and three columns of 80 cover the width of
    // 200.
    EXPECT_EQ(list->endShown, 9);
    EXPECT_EQ(list->content->size(), Vec2(240, 350));
    EXPECT_EQ(list->content->anchoredPosition().x, -100);
  }
  // Three stand in a column.
  const Transform& second = *list->content->child(1);
  EXPECT_EQ(second.localPosition().x, list->content->child(0)->localPosition().x);
  for (int i = 0; i < 10; ++i) {
    list->content->setAnchoredPosition(list->content->anchoredPosition() - Vec2(70, 0));
    frame();
  }
  // The list has moved by 700, so 8 whole columns of 80 have left, with 3 items each.
  EXPECT_EQ(list->firstShown, 24);
  EXPECT_EQ(rows()[0], "24");
}

TEST_F(LoopListTest, MayBeFilledBeforeALayoutGivesItItsSize) {
  auto* page = add<ColumnLayout>(canvas, "page", {0, 0}, {200, 350});
  page->setControlsHeight(true);
  page->setExpandsHeight(true);
  list->transform().rect()->setSize(1, 1000);
  list->transform().setParent(&page->transform(), false);
  list->totalCount = 100;
  list->refill(95);
  // The first round looks before any frame. In a view of 1000 the five rows from 95 on would not
  // do and the list would begin earlier; it must already reckon with the 350 that the page gives
  // it.
  for (int i = 0; i < 3; ++i, frame()) {
    EXPECT_EQ(rows()[0], "95");
    EXPECT_EQ(top(), 0);
  }
}

TEST_F(LoopListTest, StaysAtItsEnd) {
  auto resizeRows = [&](float height) {
    for (int i = 0; i < list->content->childCount(); ++i) {
      list->content->child(i)->rect()->setSize(1, height);
    }
    frame();
  };
  auto resizeView = [&](float height) {
    list->transform().rect()->setSize(1, height);
    frame();
  };
  list->totalCount = 20;
  list->refillFromEnd();
  // The layout around it has settled.
  resizeView(300);
  EXPECT_EQ(list->normalizedPosition().y, 1);
  resizeRows(130);
  EXPECT_EQ(list->normalizedPosition().y, 1);
  resizeView(200);
  EXPECT_EQ(list->normalizedPosition().y, 1);
  resizeView(700);
  EXPECT_EQ(list->normalizedPosition().y, 1);
  // Even at 130 each, five rows make just 650 of the 700, so others must have come in above.
  EXPECT_GE(list->endShown - list->firstShown, 6);
  // Unless it has left it.
  scroll(-10);
  const float before = top();
  resizeView(690);
  // The content keeps its distance from the middle of the view, whose upper edge has come 5
  // nearer.
  EXPECT_NEAR(top(), before - 5, 0.01);

  // One that has become short begins at its start, and stays there.
  list->refillFromEnd();
  list->totalCount = 3;
  list->refresh();
  frame();
  EXPECT_EQ(top(), 0);
  // Three rows of 300 no longer fit into 690, yet the list must not jump to its end.
  resizeRows(300);
  EXPECT_EQ(top(), 0);
  // So does one that comes to fit into its view.
  list->refillFromEnd();
  frame();
  EXPECT_LT(top(), 0);
  resizeView(1000);
  EXPECT_EQ(top(), 0);
}

// As in a chat: each row is as high as its text.
TEST_F(LoopListTest, RowsMayFitTheirContent) {
  // Item 0 has one line, item 1 two and item 2 three, then it begins again; at 20 a line the rows
  // are 20, 40 and 60 high.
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
  // The 100 rows are 33 * 120 + 20 = 3980 high, which leaves 3630 to scroll. 300 steps of 13 are
  // 3900, so the start is passed and the list springs back.
  for (int i = 0; i < 300; ++i) {
    const Transform& content = *list->content;
    float height = 0;
    for (int r = 0; r < content.childCount(); ++r) {
      const int lines = (list->firstShown + r) % 3 + 1;
      // A row that has just come in must already have the height of its new text, or the rows
      // below it would jump a frame later.
      ASSERT_EQ(content.child(r)->rect()->size().y, 20 * lines);
      height += 20 * static_cast<float>(lines);
    }
    ASSERT_EQ(list->content->size().y, height);
    ASSERT_GE(height, 350);
    // Rows that have left the view must be given back, so the content stays little higher than the
    // view.
    ASSERT_LT(height, 350 + 200);
    scroll(-13);
  }
  clock.step(0.02, 100);
  EXPECT_EQ(list->firstShown, 0);
  EXPECT_NEAR(top(), 0, 0.01);
}

}  // namespace
}  // namespace engine
