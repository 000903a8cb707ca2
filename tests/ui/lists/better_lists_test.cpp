/*
 * Drives the lists the way a script and a finger would, and checks what they tell and which sizes
 * and places result. addList hangs callbacks on a list that write to heard; a test then fills,
 * scrolls or drags and compares what take() hands out, which empties heard for the next check. The
 * numbers follow from a view of 350 over rows of 100: four rows are needed to cover it. Some calls
 * work at once and others in the next frame, so it matters where frame() stands between a call and
 * its check.
 */
#include "ui/lists/better_lists.h"

#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/input.h"
#include "engine/script/script_env.h"
#include "engine/widgets/scroll_view.h"
#include "net/http/web_texture_image.h"
#include "resources/resource_manager_asset.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

// A screen of 1000 x 500 pixels: 187.5 of them are one unit of pull.
struct BetterListsTest : CanvasTest {
  // With a view of 200 x 350 and rows of 200 x 100. Everything it tells is noted.
  template <class List>
  List* addList(Component* parent, Vec2 rowSize = {200, 100}) {
    auto* object = SceneObject::create("list", &parent->transform());
    object->transform().makeRect().setSizeDelta({200, 350});
    // Held inactive until its parameters and callbacks are in place, so that it doesn't run half
    // set up. Its notifyCallback must exist already, as it is filled in right here.
    object->setActive(false);
    List* list = object->add<List>();
    list->parameters.content = add<Image>(list, "content", {0, 0}, {200, 350})->transform().rect();
    list->parameters.rowTemplate = add<Image>(list, "row", {0, 0}, rowSize)->transform().rect();
    auto& told = *list->notifyCallback;
    told.UpdateListItem = [this](BetterListItemViewsHolder* view) {
      heard.push_back("fill " + std::to_string(view->GetItemIndex()));
      if (onFill) onFill(view->GetItemIndex());
    };
    told.UpdateGridItem = [this](BetterGridItemViewsHolder* view) {
      heard.push_back("cell " + std::to_string(view->GetItemIndex()));
    };
    told.OnRecycleCallback = [this](SceneObject*, int32_t index) {
      heard.push_back("recycle " + std::to_string(index));
    };
    auto note = [this](const char* what) { return [=, this] { heard.emplace_back(what); }; };
    auto noteWith = [this](const char* what) {
      return [=, this](double value) { heard.push_back(what + toText(std::round(value * 100))); };
    };
    told.OnBeginDragCallback = note("begin");
    told.OnEndDragCallback = note("end");
    told.OnBeginPullDragCallback = note("begin pull");
    told.OnPullDragCallback = noteWith("pull ");
    told.OnEndPullDragCallback = noteWith("let go ");
    told.OnStartCallback = note("start");
    object->setActive(true);
    return list;
  }
  Names take() { return std::exchange(heard, {}); }
  // Where the top of a row stands, seen from that of the view.
  static float topOf(const SceneObject* row) {
    const RectTransform& rect = *row->transform().rect();
    // Positions grow upwards and belong to the pivot: a row of 100 with its pivot in the middle at
    // -150 has its top at 150 - 50 = 100.
    return -rect.anchoredPosition().y - rect.size().y * (1 - rect.pivot().y);
  }
  // index is a place in the view, not the number of an item: 0 is whatever stands at the top now.
  // It counts in rows of 100, so 2.5 finds a row at 250. The answer is null if none stands within
  // 1 of it.
  static SceneObject* rowOf(const ListScroller* list, float index) {
    for (auto* image : list->object().getAllBelow<Image>()) {
      if (image->name() == "row(Clone)" && std::abs(topOf(&image->object()) - 100 * index) < 1) {
        return &image->object();
      }
    }
    return nullptr;
  }
  // A finger over the middle of the list, and back up.
  void drag(Vec2 way, int steps = 1) {
    // Every step gets a frame, and the finger is lifted where it last moved, so the lifting adds
    // no way.
    const Vec2 start(500, 250);
    Input::feedTouch(0, TouchPhase::Began, start);
    frame();
    for (int i = 1; i <= steps; ++i) {
      Input::feedTouch(0, TouchPhase::Moved, start + way * (static_cast<float>(i) / steps));
      frame();
    }
    Input::feedTouch(0, TouchPhase::Ended, start + way);
    frame();
  }
  void enableTouches() {
    canvas->object().add<PointerCaster>();
    add<PointerEvents>(nullptr)->object().add<TouchInput>();
  }
  static std::string toText(double value) { return std::to_string(static_cast<int>(value)); }

  Names heard;
  std::function<void(int)> onFill;
};

TEST_F(BetterListsTest, HaveTheScriptsFillTheirRows) {
  auto* list = addList<BetterListView>(canvas);
  list->Fill(100);
  EXPECT_THAT(take(), ElementsAre("fill 0", "fill 1", "fill 2", "fill 3"));
  list->Refresh(2);
  // Row 4 is out of view, so refreshing it fills nothing. Once scrolled by one row, the list gives
  // back 0 before it fills 4.
  list->Refresh(4);
  EXPECT_THAT(take(), ElementsAre("fill 2"));
  list->ScrollTo(1, 0, 0);
  EXPECT_THAT(take(), ElementsAre("recycle 0", "fill 4"));

  // Hidden and shown, it tells each place once.
  int places = 0;
  list->notifyCallback->OnScrollPositionChangedCallback = [&](double) { ++places; };
  list->object().setActive(false);
  list->object().setActive(true);
  frame();
  list->setNormalizedPosition(0.5);
  frame();
  EXPECT_EQ(places, 1);
  list->ScrollTo(1, 0, 0);
  take();

  // Rows that nobody sees go in silence.
  rowOf(list, 0)->setActive(false);
  rowOf(list, 1)->transform().setLocalScale(Vec3(0));
  list->Fill(0);
  EXPECT_THAT(take(), ElementsAre("recycle 3", "recycle 4"));
}

// The next player's row doesn't begin with the face of the last.
TEST_F(BetterListsTest, RowsLetTheirWebPicturesGo) {
  auto* list = addList<BetterListView>(canvas);
  list->parameters.rowTemplate->object().add<WebTextureImage>();
  list->Fill(100);
  const std::string face = "file:///face.png";
  rowOf(list, 0)->get<WebTextureImage>()->LoadWebTexture(face, false, false, "", {});
  auto& pictures = ResourceManagerAsset::Instance();
  EXPECT_EQ(pictures.GetReferenceDict()[face].size(), 1u);
  // Row 0 leaves the view here, and with it must go its hold on the picture, which was the only
  // one.
  list->ScrollTo(1, 0, 0);
  EXPECT_EQ(pictures.GetReferenceDict()[face].size(), 0u);
}

TEST_F(BetterListsTest, ScriptsUseThemByTheirNames) {
  auto env = make<ScriptEnv>();
  env->setGlobal("list", addList<BetterListView>(canvas));
  env->run(R"(
    shown = ""
    list.notifyCallback.UpdateListItem = function(view)
      view.Root.name = "row " .. view:GetItemIndex()
      shown = shown .. view:GetItemIndex()
      if view:GetItemIndex() == 3 then error("no") end
    end
    list.notifyCallback.OnScrollPositionChangedCallback = function(place) position = place end
    list:Fill(8))",
           "test");
  log.expect("no");
  frame();
  // The error at row 3 is logged and stops nobody: the other rows still come. Rows 4 to 7 are
  // those in view at the end, from 800 - 350 = 450 on, where the position is 0.
  env->run("arrived = list:SmoothScrollTo(7, 0, 1, 1)", "test");
  frame();
  EXPECT_EQ(env->global("shown"), Value("01234567"));
  EXPECT_EQ(env->global("arrived"), Value(true));
  EXPECT_EQ(env->global("position"), Value(0.0));
}

TEST_F(BetterListsTest, RowsAskForTheirSizes) {
  auto* list = addList<BetterListView>(canvas);
  onFill = [&](int index) {
    if (index != 1) return;
    // Two wishes for one row: the later one counts, and only in the next frame. Then the content
    // is 99 * 100 + 150 = 10050. RequestChangeSize, further down, works at once.
    list->RequestChangeSizeOnUpdateItem(1, 500);
    list->RequestChangeSizeOnUpdateItem(1, 150);
  };
  list->Fill(100);
  EXPECT_EQ(list->itemSize(1), 100);
  frame();
  EXPECT_EQ(list->itemSize(1), 150);
  EXPECT_EQ(list->contentSize(), 10050);
  list->RequestChangeSize(1, 100);
  EXPECT_EQ(list->itemSize(1), 100);

  // What is asked for while rows move has time until the next frame.
  list->ScrollTo(50, 0, 0);
  onFill = [&](int index) { list->RequestChangeSizeOnUpdateItem(index, 50); };
  list->RequestChangeSizeOnUpdateItem(51, 10);
  frame();
  EXPECT_EQ(list->itemSize(51), 10);
  EXPECT_EQ(list->itemSize(53), 100);
  frame();
  // With 51 at 10, rows 50 to 53 cover only 310 of 350, so a neighbour comes into view during the
  // frame, and its wish for 50 waits for the next one. The sum holds whether that was 49 or 54.
  EXPECT_EQ(list->itemSize(49) + list->itemSize(54), 150);
  // Who has left in the meantime gets nothing.
  list->RequestChangeSizeOnUpdateItem(51, 70);
  onFill = nullptr;
  list->ScrollTo(0, 0, 0);
  frame();
  EXPECT_EQ(list->itemSize(51), 10);
}

TEST_F(BetterListsTest, SizesGoWithWhatTheRowsHaveShown) {
  auto* list = addList<BetterListView>(canvas);
  // Every fifth row asks for 250 whenever it is filled. Once a refill brings no such wish, the row
  // falls back to 100; a size set from outside, like the 180 below, outlasts scrolling away and
  // back.
  onFill = [&](int index) {
    if (index % 5 == 0) list->RequestChangeSizeOnUpdateItem(index, 250);
  };
  list->Fill(100);
  frame();
  list->ScrollTo(20, 0, 0);
  frame();
  list->ScrollTo(20, 0, 0.5f);
  EXPECT_EQ(list->itemSize(20), 250);
  // The same titles again: nothing moves.
  const double place = list->normalizedPosition();
  list->Fill(100);
  frame();
  EXPECT_EQ(list->itemSize(20), 250);
  EXPECT_EQ(list->normalizedPosition(), place);
  // Other rows, of which one is opened by a touch, and stays open when it comes back.
  onFill = nullptr;
  list->Fill(100);
  frame();
  EXPECT_EQ(list->itemSize(20), 100);
  list->RequestChangeSize(21, 180);
  for (int index : {60, 20}) list->ScrollTo(index, 0, 0);
  EXPECT_EQ(list->itemSize(21), 180);

  // At its end, it stays there.
  for (int index = 0; index < 100; ++index) list->RequestChangeSize(index, 250);
  list->ScrollTo(99, 1, 1);
  list->Fill(100);
  EXPECT_EQ(list->normalizedPosition(), 0);
  // The Fill has brought the rows back to 100, so the last one begins at 350 - 100 = 250, which is
  // place 2.5.
  ASSERT_TRUE(rowOf(list, 2.5f));
}

TEST_F(BetterListsTest, TellWhenTheyArePulledBeyondTheirEnds) {
  struct Case {
    const char* name;
    int items, scrolledTo;
    Vec2 way;
    bool fromEnd;
    Names expected;
  };
  // 75 of 187.5 pixels are 0.4, reached in two steps of 0.2. Pulls at the end count as negative,
  // and only if _AllowPullFromEnd is set. In the middle, a pull begins but has no length to tell.
  // Two rows fill 200 of 350, so the short list can be pulled from its end without scrolling.
  const Case cases[] = {
      {"down at the start",
       50,
       0,
       {0, -75},
       true,
       {"begin", "begin pull", "pull 20", "pull 40", "end", "let go 40"}},
      {"up at the end",
       50,
       49,
       {0, 75},
       true,
       {"begin", "begin pull", "pull -20", "pull -40", "end", "let go -40"}},
      {"up at the end, which nobody wants", 50, 49, {0, 75}, false, {"begin", "end"}},
      {"in the middle", 50, 25, {0, -75}, true, {"begin", "begin pull", "end"}},
      {"a short list",
       2,
       0,
       {0, 75},
       true,
       {"begin", "begin pull", "pull -20", "pull -40", "end", "let go -40"}},
  };
  enableTouches();
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    auto* list = addList<BetterListView>(canvas);
    list->inertia = false;
    list->Fill(c.items);
    if (c.scrolledTo) list->ScrollTo(c.scrolledTo, 0, 0);
    list->pullToRefreshComponent->_AllowPullFromEnd = c.fromEnd;
    list->notifyCallback->UpdateListItem = nullptr;
    list->notifyCallback->OnRecycleCallback = nullptr;
    take();
    drag(c.way, 2);
    EXPECT_EQ(take(), c.expected);
    // The next list stands at the same place and must get the touches alone.
    destroy(&list->object());
    frame();
  }
}

TEST_F(BetterListsTest, ADragAcrossTheListIsNoneOfIts) {
  enableTouches();
  auto* around = add<ScrollView>(canvas, "around", {0, 0}, {400, 400});
  // The content is wider than its view, so around can be moved sideways, and the first drag is
  // left to it. The direction decides: the second one, straight down, is for the list.
  around->content = add<Image>(around, "content", {0, 0}, {1000, 400})->transform().rect();
  auto* list = addList<BetterListView>(around->content);
  list->Fill(50);
  take();
  drag({-60, 5}, 2);
  EXPECT_THAT(take(), IsEmpty());
  drag({0, -75}, 2);
  EXPECT_THAT(take(), testing::Contains("begin pull"));
}

TEST_F(BetterListsTest, RowsAsLargeAsTheirContentPullOnlyAtTheStart) {
  auto* list = addList<MutableBetterListView>(canvas);
  list->parameters.rowTemplate->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  int updates = 0;
  list->OnItemsUpdated->add([&] { ++updates; });
  list->notifyCallback->UpdateListItem = [](BetterListItemViewsHolder* view) {
    auto* fit = static_cast<MutableBetterListItemViewsHolder*>(view)->ContentSizeFitter.get();
    EXPECT_FALSE(fit->enabled());
    view->Root()->getOrAdd<LayoutHints>()->setPreferred({-1, 70 + 10 * view->GetItemIndex()});
  };
  list->Fill(20);
  // Sizes are right when Fill returns, without a frame: 70 + 10 * 2 = 90. OnItemsUpdated comes
  // once for the Fill, not for each row.
  EXPECT_EQ(updates, 1);
  EXPECT_EQ(list->itemSize(2), 90);
  EXPECT_FALSE(list->parameters.elastic);
  auto event = make<PointerEvent>();
  // A finger going down, -1, makes the list elastic, one going up makes it stiff, and one standing
  // still, 0, keeps what was.
  for (auto [way, elastic] : {std::pair{-1, true}, {0, true}, {1, false}, {0, false}}) {
    event->delta = {0, way};
    list->onDrag(event);
    EXPECT_EQ(list->parameters.elastic, elastic);
  }
  // With this off, the beginning of a drag makes the list elastic again, though it was stiff
  // before.
  list->DisableBottomPullElasticity = false;
  list->onBeginDrag(event);
  EXPECT_TRUE(list->parameters.elastic);

  auto* position = list->object().add<ListViewPositionValue>();
  position->position = 0.5f;
  frame();
  EXPECT_EQ(list->normalizedPosition(), 0.5);
}

TEST_F(BetterListsTest, RowsMayBeLists) {
  auto* list = addList<NestedListScrollView>(canvas);
  Transform* place = list->parameters.rowTemplate;
  for (const char* name : {"Bg", "ShieldListRoot", "ShieldList", "ScrollView"}) {
    place = &SceneObject::create(name, place)->transform();
    place->makeRect();
  }
  auto* child = place->object().add<NestedListScrollViewChildList>();
  child->parameters.content = add<Image>(child, "content")->transform().rect();
  child->parameters.rowTemplate = add<Image>(child, "cell", {}, {10, 10})->transform().rect();
  int cells = 0;
  list->notifyCallback->UpdateListItem = [&](BetterListItemViewsHolder* view) {
    auto* inner = static_cast<NestedListItemViewsHolder*>(view)->ChildListBrask.get();
    ASSERT_TRUE(inner);
    // Each row has a child list of its own, so the callback has to be set for each. Rows 0 to 2
    // get 1, 2 and 3 cells, small enough to be shown at once.
    inner->notifyCallback->UpdateListItem = [&](BetterListItemViewsHolder*) { ++cells; };
    inner->Fill(view->GetItemIndex() + 1);
  };
  list->Fill(3);
  EXPECT_EQ(cells, 1 + 2 + 3);
  frame();
}

TEST_F(BetterListsTest, GridsHaveCells) {
  // Two cells of 100 fit into a width of 200, and 4 lines cover 350: 8 of the 9 cells are shown,
  // and the last has no holder until it is scrolled to.
  auto* grid = addList<BetterGridView>(canvas, {100, 100});
  add<Image>(grid->parameters.rowTemplate, "ScalePivot");
  grid->Fill(9);
  EXPECT_EQ(take().size(), 8u);
  EXPECT_EQ(grid->GetHolder(3)->views->name(), "ScalePivot");
  EXPECT_EQ(grid->GetHolder(8), nullptr);
  grid->Refresh(3);
  EXPECT_THAT(take(), ElementsAre("cell 3"));
  grid->GridScrollTo(8, 0, 0);
  EXPECT_TRUE(grid->GetHolder(8));
  EXPECT_THAT(take(), testing::Contains("cell 8"));
}

// Whatever the scripts do to a list when it tells them something.
TEST_F(BetterListsTest, StandWhatTheScriptsDo) {
  using Helper = QGUILoopListViewHelper;
  // What a callback does to the list while the list is telling it something. Where leavesList is
  // true, the list must be usable afterwards and is filled once more; otherwise it is enough to
  // get through.
  struct Deed {
    void (*act)(BetterListView&);
    bool leavesList;  // which goes on then
  };
  auto destroyRows = [](BetterListView& list) {
    for (auto* row : list.parameters.content->object().getAllBelow<Image>()) {
      if (row->name() == "row(Clone)") destroyNow(&row->object());
    }
  };
  const Deed deeds[] = {
      {[](BetterListView& list) { destroy(&list.object()); }, false},
      {[](BetterListView& list) { destroyNow(&list.object()); }, false},
      {[](BetterListView& list) { destroyNow(list.parameters.content); }, false},
      {[](BetterListView& list) { destroyNow(list.parameters.rowTemplate); }, false},
      {[](BetterListView& list) { list.notifyCallback = nullptr; }, false},
      {[](BetterListView& list) { list.object().setActive(false); }, true},
      {[](BetterListView& list) { list.Fill(0); }, true},
      {[](BetterListView& list) { list.Fill(2); }, true},
      {[](BetterListView& list) { list.ScrollTo(30, 0, 0); }, true},
      {[](BetterListView& list) { list.SmoothScrollTo(40, 1, 0, 0, {}, {}, true); }, true},
      {[](BetterListView& list) { destroyNow(list.pullToRefreshComponent); }, true},
      {[](BetterListView& list) { destroyNow(list.object().get<ListSnapper>()); }, true},
      {destroyRows, true},
  };
  using Set = void (*)(Helper&, std::function<void()>);
  // Each hook puts the same function behind another callback and drops the arguments, so that
  // every deed can be tried at every one.
  const Set hooks[] = {
      [](Helper& helper, auto told) { helper.UpdateListItem = [=](auto*) { told(); }; },
      [](Helper& helper, auto told) { helper.OnRecycleCallback = [=](auto*, int) { told(); }; },
      [](Helper& helper, auto told) { helper.OnBeginDragCallback = told; },
      [](Helper& helper, auto told) { helper.OnDragCallback = told; },
      [](Helper& helper, auto told) { helper.OnEndDragCallback = told; },
      [](Helper& helper, auto told) { helper.OnBeginPullDragCallback = told; },
      [](Helper& helper, auto told) { helper.OnPullDragCallback = [=](double) { told(); }; },
      [](Helper& helper, auto told) { helper.OnSnappingStartedCallback = told; },
      [](Helper& helper, auto told) { helper.OnSnappingEndedOrCancelled = told; },
      [](Helper& helper, auto told) { helper.OnLateUpdateCallback = told; },
      [](Helper& helper, auto told) {
        helper.OnScrollPositionChangedCallback = [=](double) { told(); };
      },
  };
  enableTouches();
  for (size_t hook = 0; hook < std::size(hooks); ++hook) {
    for (size_t deed = 0; deed < std::size(deeds); ++deed) {
      SCOPED_TRACE(toText(hook) + ", " + toText(deed));
      // The list may be gone after a deed, so this Ref is asked below whether it still holds one.
      Ref<BetterListView> list = addList<BetterListView>(canvas);
      list->object().add<ListSnapper>();
      list->object().setActive(false);
      list->object().setActive(true);
      list->Fill(50);
      int told = 0;
      hooks[hook](*list->notifyCallback, [&, list] {
        // Updates and recycling, the first two hooks, act on their second call, in the midst of a
        // run of rows; the others act on the first and again on the second.
        if (++told == 2 || (told == 1 && hook > 1)) deeds[deed].act(*list);
      });
      // Together, these moves have to reach every hook: a refill, a pull at the start, frames in
      // which to settle, and a drag the other way that scrolls. told shows that the hook was
      // called.
      list->Fill(60);
      drag({0, -40}, 2);
      clock.step(0.1, 8);
      drag({0, 90}, 2);
      clock.step(0.1, 8);
      EXPECT_GT(told, 0);
      if (deeds[deed].leavesList) {
        ASSERT_TRUE(list);
        // A new helper comes without the hook, so the deed isn't done again while the list is
        // tried. Three rows take 300 of 350, so all of them are filled, once each.
        list->notifyCallback = make<Helper>();
        int filled = 0;
        list->notifyCallback->UpdateListItem = [&](auto*) { ++filled; };
        list->object().setActive(true);
        list->Fill(3);
        EXPECT_EQ(filled, 3);
      }
      if (list) destroy(&list->object());
      frame();
      log.take();  // without callbacks or templates, the list complains
    }
  }
}

}  // namespace
}  // namespace kvrn
