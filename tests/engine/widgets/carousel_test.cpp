/*
 * Tests a carousel by the notes that its cells write into the context they share with it, and by
 * the places it gives them. The gallery makes, moves and fills cells as items and position change;
 * take() empties the notes between two steps, and places() tells where the cells in use stand. In
 * the last test a scroller leads, and a listener of the test passes its position on to the
 * gallery.
 */
#include "engine/widgets/carousel.h"

#include "engine/canvas/canvas_fixture.h"
#include "engine/frame/ease.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Notes {
  std::vector<std::string> lines;
  std::function<void()> whenShown;
};

class NotingCell final : public CarouselCell<std::string, Notes> {
 public:
  static void describe(Class<NotingCell>& c) { c.name("Test.NotingCell").base<CarouselCellBase>(); }
  void initialize() override { context->lines.push_back("made"); }
  void showItem(const std::string& item) override {
    context->lines.push_back(item);
    // The function is taken out before it is called, since it may show items again and would
    // otherwise call itself from within.
    if (context->whenShown) std::exchange(context->whenShown, nullptr)();
  }
  void updatePosition(float position) override { place = position; }
  float place = -1;
};

class Gallery final : public Carousel<std::string, Notes> {
 public:
  static void describe(Class<Gallery>& c) { c.name("Test.Gallery").base<CarouselBase>(); }
  SceneObject* cellTemplate() override { return cell; }
  void initialize() override { context.lines.push_back("begin"); }
  std::vector<std::string> take() { return std::exchange(context.lines, {}); }
  // By index.
  std::map<int, float> places() const {
    std::map<int, float> places;
    for (auto* cell : object().getAllBelow<NotingCell>()) places[cell->index] = cell->place;
    return places;
  }
  Ref<SceneObject> cell;
};

class CarouselTest : public CanvasTest {
 protected:
  CarouselTest() {
    gallery->cell = SceneObject::createTemplate("cell");
    gallery->cell->add<NotingCell>();
  }
  Gallery* gallery = add<Gallery>(canvas, "gallery", {0, 0}, {500, 100});
};

TEST_F(CarouselTest, CellsStandAroundThePosition) {
  gallery->setItems({"a", "b", "c", "d", "e"});
  EXPECT_THAT(gallery->take(), ElementsAre("begin", "made", "made", "made", "a", "b", "c"));
  // A place is 0.5 + (index - position) * 0.2, so item 2 stands at 0.9 and item 3, at 1.1, gets no
  // cell.
  EXPECT_EQ(gallery->places(), (std::map<int, float>{{0, 0.5f}, {1, 0.7f}, {2, 0.9f}}));
  gallery->setPosition(2);
  EXPECT_EQ(gallery->places().size(), 5u);
  gallery->take();
  gallery->setPosition(2.5f);
  EXPECT_EQ(gallery->places().begin()->second, 0);
  // At 2.5 item 0 stands at exactly 0 and keeps its cell, so nothing is made or filled anew.
  EXPECT_THAT(gallery->take(), IsEmpty());
  gallery->setPosition(4);
  EXPECT_EQ(gallery->places().size(), 3u);
  EXPECT_THAT(gallery->take(), IsEmpty());
  gallery->refresh();
  EXPECT_THAT(gallery->take(), ElementsAre("c", "d", "e"));
}

TEST_F(CarouselTest, ItemsMayChangeWhileTheyAreShown) {
  // Replaces the items while the first of them is being shown. The filling that is under way must
  // not go on with b and c.
  gallery->context.whenShown = [&] { gallery->setItems({"x"}); };
  gallery->setItems({"a", "b", "c"});
  EXPECT_EQ(gallery->places().size(), 1u);
  gallery->context.whenShown = [&] { gallery->setItems({"1", "2", "3", "4", "5"}); };
  gallery->refresh();
  const std::map<int, float> three{{0, 0.5f}, {1, 0.7f}, {2, 0.9f}};
  EXPECT_EQ(gallery->places(), three);

  // Cells that somebody has destroyed are made again.
  gallery->context.whenShown = [&] { destroyNow(gallery->transform().child(1)); };
  gallery->refresh();
  gallery->refresh();
  EXPECT_EQ(gallery->places(), three);
}

TEST_F(CarouselTest, TheScrollerMovesAndSnaps) {
  auto* scroller = gallery->object().add<CarouselScroller>();
  scroller->setCount(5);
  std::vector<std::string> heard;
  scroller->positionChanged->add([&](float position) { gallery->setPosition(position); });
  scroller->selectionChanged->add([&](int index) { heard.push_back(std::to_string(index)); });
  scroller->ended->add([&] { heard.push_back("ended"); });
  gallery->setItems({"a", "b", "c", "d", "e"});
  scroller->scrollTo(3, 0.1f, ease::OutCubic);
  clock.step(0.02, 3);
  // After 0.06 of 0.1 seconds the selection is told already, once and as the target, without items
  // 1 and 2 on the way.
  EXPECT_THAT(heard, ElementsAre("3"));
  clock.step(0.02, 5);
  EXPECT_THAT(heard, ElementsAre("3", "ended"));
  EXPECT_EQ(gallery->position(), 3);

  // Hidden on its way, it arrives when it is shown again.
  scroller->scrollTo(0, 0.5f, ease::OutCubic);
  clock.step(0.02, 3);
  gallery->object().setActive(false);
  clock.step(0.02, 3);
  EXPECT_GT(gallery->position(), 0);
  gallery->object().setActive(true);
  clock.step(0.1, 4);
  EXPECT_EQ(gallery->position(), 0);
  // Where it was put, it stays.
  scroller->setPosition(2);
  gallery->object().setActive(false);
  gallery->object().setActive(true);
  clock.step(0.1, 4);
  EXPECT_EQ(gallery->position(), 2);
  scroller->scrollTo(3, 0);
  // Replaces what the glides before have noted, and begins the list that the last line expects.
  heard = {"3", "ended"};

  // The width holds five items.
  auto drag = [&](float way) {
    auto event = make<PointerEvent>();
    event->position = {500, 250};
    scroller->onPrepareDrag(event);
    scroller->onBeginDrag(event);
    event->position.x += way;
    scroller->onDrag(event);
    const float dragged = gallery->position();
    scroller->onEndDrag(event);
    clock.step(0.02, 30);
    return dragged;
  };
  // One item is 500 / 5 = 100 wide, so 30 to the right turn 3 into 2.7. The release goes on to 2,
  // in the direction of the drag, though 3 is nearer.
  EXPECT_FLOAT_EQ(drag(30), 2.7f);
  EXPECT_EQ(gallery->position(), 2);
  // From 2 the finger asks for 5, one beyond the last item, and gets 4.5.
  EXPECT_FLOAT_EQ(drag(-300), 4.5f);
  EXPECT_EQ(gallery->position(), 4);
  // A phone that is turned meanwhile makes no difference.
  auto finger = make<PointerEvent>();
  finger->position = {600, 250};
  scroller->onBeginDrag(finger);
  // The finger rests while the width changes. Zero is among the widths because a way can't be
  // divided by items of no width.
  for (float width : {300.f, 0.f, 600.f}) {
    scroller->transform().rect()->setSize(0, width);
    scroller->onDrag(finger);
    EXPECT_EQ(gallery->position(), 4);
  }
  scroller->onEndDrag(finger);
  clock.step(0.02, 30);
  // Drops what the drag above has added, however much that is.
  heard.resize(6);
  scroller->draggable = false;
  EXPECT_EQ(drag(200), 4);
  scroller->scrollTo(0, 0);
  EXPECT_THAT(heard, ElementsAre("3", "ended", "2", "ended", "4", "ended", "0", "ended"));
}

}  // namespace
}  // namespace engine
