/*
 * Runs pagers, centring helpers, a strip of animated cells and staggered tabs on a test canvas,
 * moving time by hand so that glides and openings end at known steps. The pager test sends content
 * positions in through drags and page calls and reads back both the events and the resting place.
 * Events reach the fixture's list at once, while the content needs clock steps to arrive, so the
 * tests check the two apart. The strip and the tabs are also started twice and hidden halfway,
 * since a run has to replace its forerunner and outlast a closed window.
 */
#include "ui/lists/scroll_helpers.h"

#include "engine/animation/state_machine.h"
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/widgets/scroll_view.h"
#include "ui/controls/tab_effect_unit.h"
#include "ui/lists/staggered_openings.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

struct ScrollHelpersTest : CanvasTest {
  // Three pages of 200 in a view of 200, 20 apart.
  ScrollRectCenter* addPager(ScrollDir direction) {
    // The pager sits on the view's own object and finds its pages below the content. With pages of
    // 200 and gaps of 20, neighbouring pages lie 220 apart, which is where the distances in the
    // test come from.
    auto* view = add<ScrollView>(canvas, "view", {0, 0}, {200, 200});
    auto* content = add<Image>(view, "content", {0, 0}, {200, 200});
    view->content = content->transform().rect();
    const bool isVertical = direction == ScrollDir::Vertical;
    auto* layout = static_cast<LineLayout*>(
        content->object().add(isVertical ? classOf<ColumnLayout>() : classOf<RowLayout>()));
    layout->setSpacing(20);
    for (int i = 0; i < 3; ++i) add<Image>(content, "page", {0, 0}, {200, 200});
    auto* pager = view->object().add<ScrollRectCenter>();
    pager->Dir = direction;
    pager->onValueChanged->add([this](int index) { heard.push_back(std::to_string(index)); });
    pager->onScrollRectCenterDragEnd->add(
        [this](int index) { heard.push_back("end " + std::to_string(index)); });
    return pager;
  }
  // Hands over what was heard and leaves the list empty, so the next expectation sees just the
  // events since this one.
  Names take() { return std::exchange(heard, {}); }

  Names heard;
};

TEST_F(ScrollHelpersTest, ADragTurnsOnePage) {
  for (ScrollDir direction : {ScrollDir::Horizontal, ScrollDir::Vertical}) {
    SCOPED_TRACE(static_cast<int>(direction));
    // The direction doubles as the index into a position: 0 is x and 1 is y.
    const int axis = static_cast<int>(direction);
    // To show the next page, a row moves left, towards negative x, and a column moves up, towards
    // positive y.
    const float on = axis == 0 ? -1 : 1;  // where the content goes for the next page
    auto* pager = addPager(direction);
    Transform& content = *pager->object().get<ScrollView>()->content;
    auto place = [&] { return content.localPosition()[axis]; };
    // A drag here is the begin call, a shift of the content and the end call. The 80 steps of 0.02
    // after it give the pager 1.6 seconds to glide to its page.
    auto drag = [&](float distance) {
      pager->onBeginDrag(nullptr);
      Vec3 position = content.localPosition();
      position[axis] += distance;
      content.setLocalPosition(position);
      pager->onEndDrag(nullptr);
      clock.step(0.02, 80);
    };
    // Before it knows its pages, it leaves them alone.
    pager->GotoPage(1);
    pager->GotoNextPage();
    // Without known pages the drag still reports its end, with index 0, but no change of page.
    drag(30 * on);
    EXPECT_THAT(take(), ElementsAre("end 0"));
    pager->RefreshView();
    // A pull of 900 would cover four strides of 220, yet it turns one page, and the change is
    // heard before the end of the drag.
    drag(900 * on);
    EXPECT_THAT(take(), ElementsAre("1", "end 1"));
    EXPECT_NEAR(place(), 220 * on, 0.1);
    EXPECT_EQ(pager->CurCenterChildItem(), &content.child(1)->object());
    // A drag that moves nothing keeps the page, while 5 units either way are enough to turn it.
    drag(0);
    EXPECT_THAT(take(), ElementsAre("end 1"));
    drag(5 * on);
    EXPECT_THAT(take(), ElementsAre("2", "end 2"));
    drag(-5 * on);
    EXPECT_THAT(take(), ElementsAre("1", "end 1"));
    drag(-5 * on);
    EXPECT_THAT(take(), ElementsAre("0", "end 0"));

    pager->GotoPage(2);
    pager->GotoPage(1);
    // The pages are 0 to 2, so 3 is ignored and the pager stays on page 1.
    pager->GotoPage(3);
    EXPECT_THAT(take(), ElementsAre("2", "1"));
    // From page 1 the first call goes to 2 and the second wraps round to 0. Both are heard before
    // time moves on; the glide then heads for the last target alone.
    pager->GotoNextPage();
    pager->GotoNextPage();
    EXPECT_THAT(take(), ElementsAre("2", "0"));
    clock.step(0.02, 80);
    EXPECT_NEAR(place(), 0, 0.1);

    // On a turned phone, too, the page stands in the middle.
    pager->transform().rect()->setSize({300, 300});
    clock.step(0.02, 80);
    // A page of 200 in a view of 300 leaves 50 on either side, so page 0 rests 50 short of the
    // edge. Nobody turned a page, so nothing is heard.
    EXPECT_NEAR(place(), -50 * on, 0.1);
    EXPECT_THAT(take(), IsEmpty());
    pager->GotoNextPage();
    clock.step(0.02, 80);
    // Page 1 lies one stride of 220 on, less the same margin of 50.
    EXPECT_NEAR(place(), 170 * on, 0.1);
    take();
    // So does one that is to fill the view.
    auto* layout = content.object().get<LineLayout>();
    layout->setControlsWidth(true);
    layout->setControlsHeight(true);
    for (int i = 0; i < 3; ++i) {
      // The minimum makes the pages grow to 400 with the view. The stride is then 400 + 20 = 420
      // and no margin is left, so page 1 rests at 420. No RefreshView is called here: the pager
      // has to notice the new sizes by itself.
      content.child(i)->object().add<LayoutHints>()->setMinimum({400, 400});
    }
    pager->transform().rect()->setSize({400, 400});
    clock.step(0.02, 80);
    EXPECT_NEAR(place(), 420 * on, 0.1);
  }
}

TEST_F(ScrollHelpersTest, ViewsAreCentredOnAPlace) {
  auto* view = add<ScrollView>(canvas, "view", {0, 0}, {100, 100});
  auto* content = add<Image>(view, "content", {0, 0}, {300, 300})->transform().rect();
  // Anchors and pivot in the top left corner let the content hang from there; places are counted
  // from its left and top edges.
  content->setAnchorMin({0, 1});
  content->setAnchorMax({0, 1});
  content->setPivot({0, 1});
  view->content = content;
  using Extension = ScrollRectExtention;
  // Content of 300 in a view of 100 can scroll by 200, and a place is centred when the view starts
  // 50 before it. For 150 that is 100 / 200 = 0.5. For 20 and 290 the shares would be -0.15 and
  // 1.2, so they stop at 0 and 1.
  for (auto [position, share] :
       {std::pair{20.f, 0.f}, {150.f, 0.5f}, {200.f, 0.75f}, {290.f, 1.f}}) {
    Extension::ExtCenterPositionHorizontal(view, position);
    Extension::ExtCenterPositionVertical(view, position);
    EXPECT_FLOAT_EQ(view->normalizedPosition(0), share);
    // The vertical share counts from the bottom, while the place counts from the top.
    EXPECT_FLOAT_EQ(view->normalizedPosition(1), 1 - share);
    EXPECT_FLOAT_EQ(Extension::ExtGetMiddlePositionHorizontal(view), 50 + share * 200);
    EXPECT_FLOAT_EQ(Extension::ExtGetMiddlePositionVertical(view), 50 + share * 200);
  }
  Extension::ExtCenterPositionVertical(view, NAN);
  log.expect("ExtSetPositionVertical invalid position: ");
  // Content smaller than its view has no way to scroll, so the share stays 0 instead of coming
  // from a negative range.
  content->setSize({50, 50});
  Extension::ExtCenterPositionHorizontal(view, 40);
  EXPECT_EQ(view->normalizedPosition(0), 0);

  // A script fills it and goes to a row in one go.
  content->object().add<ColumnLayout>();
  content->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  for (int i = 0; i < 5; ++i) add<Image>(content);
  // No frame passes between adding the rows and this call, so the call itself has to settle the
  // layout first. The share of 0.5 needs the new height of 500: (250 - 50) / (500 - 100).
  Extension::ExtCenterPositionVertical(view, 250);
  EXPECT_EQ(view->normalizedPosition(1), 0.5f);
}

// --- Staggered openings ---

TEST_F(ScrollHelpersTest, AStripPlaysItsCellsAndTurnsItsPages) {
  auto graph = make<StateGraph>();
  graph->parameters = {{"Play", GraphParameter::Kind::Int}};
  graph->layers = {{"Base", {{"Idle"}}}};  // lasts for a second
  auto* strip = add<TaskDisplayScrollView>(canvas, "strip", {0, 0}, {300, 100});
  strip->scrollRect = strip->object().add<ScrollView>();
  strip->viewPointTransform = strip->transform().rect();
  auto* content = add<Image>(strip, "content", {0, 0}, {700, 100});
  strip->contentTransform = content->transform().rect();
  std::vector<StateMachine*> cells;
  for (int i = 0; i < 7; ++i) {
    cells.push_back(add<StateMachine>(content, "cell"));
    cells.back()->setGraph(graph);
  }
  strip->cellGo = &cells[0]->object();
  frame();
  EXPECT_FALSE(strip->scrollRect->horizontal);
  // A cell counts as played once its Play parameter is no longer 0.
  auto played = [&] {
    return std::count_if(cells.begin(), cells.end(),
                         [](auto* cell) { return cell->getInt("Play"); });
  };
  auto place = [&] { return content->transform().localPosition().x; };

  // The second start takes the place of the first; the callback may start a third.
  int ended = 0;
  strip->PlayAutoDisplayEffect([&] { ++ended; });
  clock.step(0.1, 5);
  strip->PlayAutoDisplayEffect([&] {
    ++ended;
    strip->PlayAutoDisplayEffect([&] { ended += 10; });
  });
  // The start puts the content at its beginning: (700 - 300) / 2 = 200 brings the left edges of
  // content and view together.
  EXPECT_EQ(place(), 200);
  clock.step(0.1, 28);
  EXPECT_EQ(played(), 3);
  EXPECT_EQ(place(), 200);
  clock.step(0.1, 11);
  EXPECT_EQ(played(), 4);
  // The fourth cell lies outside the first view of three, so the strip turns by a view's width of
  // 300, from 200 to -100.
  EXPECT_NEAR(place(), -100, 0.1);
  clock.step(0.1, 35);
  EXPECT_EQ(played(), 7);
  // Another full turn would lead to -400, but the content ends at -200, where the right edges
  // meet.
  EXPECT_NEAR(place(), -200, 0.1);
  clock.step(0.1, 10);
  // Just the second callback has run; the one it replaced would have made this 2. The third run,
  // started inside the callback, adds its 10 later.
  EXPECT_EQ(ended, 1);
  EXPECT_TRUE(strip->scrollRect->horizontal);
  clock.step(0.1, 90);
  EXPECT_EQ(ended, 11);

  // It goes on after its window was hidden.
  strip->PlayAutoDisplayEffect([&] { ended = 0; });
  // The 45 steps before hiding and the 50 after showing make up one run together. The 90 steps
  // while hidden don't count towards it.
  clock.step(0.1, 45);
  strip->object().setActive(false);
  clock.step(0.1, 90);
  strip->object().setActive(true);
  EXPECT_EQ(ended, 11);
  clock.step(0.1, 50);
  EXPECT_EQ(ended, 0);
}

TEST_F(ScrollHelpersTest, TabsOpenOneAfterAnother) {
  auto* tabs = add<TestGridEffect>(canvas);
  EXPECT_EQ(TestGridEffect::Inst, tabs);
  tabs->switchtime = 0.1f;
  auto clip = make<Clip>();
  // The clip holds the pivot's scale at 1, so a tab whose clip has begun reads 1 and one still
  // waiting reads 0.
  clip->add({"ScalePivot", "Transform", "localScale.x", Curve::straight(0, 1, 1, 1)});
  tabs->autoScale2Zero = true;
  for (int i = 0; i < 3; ++i) {
    auto* tab = add<Image>(tabs);
    add<Image>(tab, "ScalePivot");
    // The tab is off while its unit is added, so OpenAnim is set before the unit first becomes
    // active.
    tab->object().setActive(false);
    tab->object().add<QGUITabEffectUnit>()->OpenAnim = clip;
    tab->object().setActive(true);
  }
  auto scales = [&] {
    std::vector<float> scales;
    for (int i = 0; i < 3; ++i) {
      scales.push_back(std::round(tabs->transform().child(i)->child(0)->localScale().x));
    }
    return scales;
  };
  // The second call begins anew.
  for (int i = 0; i < 2; ++i) {
    tabs->StartOpenAnim();
    EXPECT_THAT(scales(), ElementsAre(0, 0, 0));
    // Two steps make 0.08 seconds, less than the switchtime of 0.1, so the second tab is still
    // waiting.
    clock.step(0.04, 2);
    EXPECT_THAT(scales(), ElementsAre(1, 0, 0));
  }
  tabs->object().setActive(false);
  frame();
  tabs->object().setActive(true);
  clock.step(0.04, 5);
  EXPECT_THAT(scales(), ElementsAre(1, 1, 1)) << "the others open when they are shown again";
  tabs->object().setActive(false);
  // Started while hidden, the call leaves the scales as they are instead of setting them to zero.
  tabs->StartOpenAnim();
  EXPECT_THAT(scales(), ElementsAre(1, 1, 1));
}

}  // namespace
}  // namespace kvrn
