/*
 * Builds small trees of layouts under a canvas and checks where the children end up. A test sets
 * sizes, hints and modes, lets the layout run through rebuildNow or a frame, and then compares
 * placeOf or the size of a rectangle with numbers worked out by hand. Later changes are made on
 * the same tree, so the order of the steps within a test matters. The test of the aspect reads its
 * sizes without either call, since they follow at once.
 */
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/fit_to_content.h"

namespace engine {
namespace {

using testing::ElementsAre;

class LayoutTest : public CanvasTest {
 protected:
  // Left, top, width and height of a child, seen from the left top of its parent.
  static Vec4 placeOf(const Component* child) {
    // Local y grows upwards, so the top left corner takes the largest y, and the distance from the
    // top is the parent's top minus the child's. The rectangle of the child is shifted by its
    // localPosition first, which brings both into the same coordinates.
    const RectTransform& rect = *child->transform().rect();
    const Rect own = rect.rectangle(), parent = rect.parent()->rect()->rectangle();
    const Vec2 corner = Vec2(rect.localPosition()) + Vec2(own.x, own.max().y);
    return {corner.x - parent.x, parent.max().y - corner.y, own.width, own.height};
  }
  Image* addBox(Component* parent, Vec2 size) { return add<Image>(parent, "", {0, 0}, size); }
};

TEST_F(LayoutTest, AColumnFitsItsChildren) {
  auto* column = add<ColumnLayout>(canvas, "", {0, 0}, {300, 10});
  column->setSpacing(10);
  column->setPadding({5, 5, 5, 5});
  auto* fit = column->object().add<FitToContent>();
  fit->setVertical(FitMode::Preferred);
  std::vector<Image*> boxes;
  for (float height : {100, 50, 50}) boxes.push_back(addBox(column, {80, height}));
  int told = 0;
  struct Told final : Component {
    static void describe(Class<Told>& c) { c.name("Test.Told").base<Component>(); }
    void onSizeChanged() override { ++*count; }
    int* count = nullptr;
  };
  // onSizeChanged writes through count without a check, so the pointer has to be set before a
  // rebuild changes the size.
  column->object().add<Told>()->count = &told;

  rebuildNow(*column->transform().rect());
  // Heights of 100 + 50 + 50, two gaps of 10 and a padding of 5 above and below make 230. The
  // width stays, as the fit is set for the vertical alone.
  EXPECT_EQ(column->transform().rect()->size(), Vec2(300, 230));
  EXPECT_EQ(told, 1);
  // From the top: 5 of padding, 100 of the first box and a gap of 10.
  EXPECT_EQ(placeOf(boxes[1]), Vec4(5, 115, 80, 50));
  boxes[2]->object().setActive(false);
  rebuildNow(*column->transform().rect());
  // A hidden box takes its gap with it: 230 - 50 - 10.
  EXPECT_EQ(column->transform().rect()->size().y, 170);

  // Without being asked: in the next frame.
  boxes[2]->object().setActive(true);
  frame();
  EXPECT_EQ(column->transform().rect()->size().y, 230);
  auto* hints = boxes[0]->object().add<LayoutHints>();
  hints->setIgnored(true);
  frame();
  // An ignored child stays active but isn't counted: 50 + 50, one gap of 10 and 10 of padding.
  EXPECT_EQ(column->transform().rect()->size().y, 120);
}

TEST_F(LayoutTest, ARowSharesItsRoom) {
  auto* row = add<RowLayout>(canvas, "", {0, 0}, {400, 100});
  row->setControlsWidth(true);
  row->setControlsHeight(true);
  row->setChildAlignment(TextAnchor::MiddleCenter);
  std::vector<LayoutHints*> hints;
  for (int i = 0; i < 3; ++i) {
    hints.push_back(addBox(row, {10, 10})->object().add<LayoutHints>());
    hints[i]->setMinimum({20, 10});
    hints[i]->setPreferred({100, 50});
  }
  hints[2]->setFlexible({1, 1});
  frame();
  // The preferred widths take 300 of 400. The remaining 100 go to the one flexible child, which
  // also fills the height; the others keep 50 and stand 25 below the top.
  EXPECT_EQ(placeOf(hints[0]), Vec4(0, 25, 100, 50));
  EXPECT_EQ(placeOf(hints[2]), Vec4(200, 0, 200, 100));
  // Too narrow: all give way alike.
  row->transform().rect()->setSize({180, 100});
  frame();
  // 180 lies halfway between the minimum widths, 60 in sum, and the preferred ones, 300 in sum. So
  // a child gets halfway from 20 to 100, which is 60.
  EXPECT_EQ(placeOf(hints[1]), Vec4(60, 25, 60, 50));
  // None flexible: the rest stays free, and they stand in the middle.
  hints[2]->setFlexible({0, 0});
  row->transform().rect()->setSize({400, 100});
  frame();
  EXPECT_EQ(placeOf(hints[0]), Vec4(50, 25, 100, 50));
  // Sizes of their own.
  row->setControlsWidth(false);
  row->setControlsHeight(false);
  row->setExpandsWidth(true);
  for (LayoutHints* child : hints) child->transform().rect()->setSize({40, 20});
  row->transform().rect()->setSize({300, 100});
  frame();
  // Expanding splits 300 into three slots of 100, and a child of 40 x 20 stands in the middle of
  // its slot: 100 + 30 from the left, 40 from the top.
  EXPECT_EQ(placeOf(hints[1]), Vec4(130, 40, 40, 20));
}

TEST_F(LayoutTest, GridsWrapAndTextsGrow) {
  auto* column = add<ColumnLayout>(canvas, "", {0, 0}, {210, 0});
  column->setControlsWidth(true);
  column->setControlsHeight(true);
  column->setExpandsWidth(true);
  column->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  Label* label = addLabel(column, "ab cd ef gh ij", 20);
  auto* grid = add<GridLayout>(column);
  grid->setCellSize({60, 30});
  grid->setSpacing({10, 5});
  std::vector<Image*> cells;
  for (int i = 0; i < 5; ++i) cells.push_back(addBox(grid, {1, 1}));
  frame();
  // Two lines of text, and two of cells.
  EXPECT_EQ(placeOf(label), Vec4(0, 0, 210, 40));
  // Three cells and two gaps take 200 of the 210, so the fifth cell is the second one of the
  // second row. Two rows of 30 and a gap of 5 make 65.
  EXPECT_EQ(placeOf(grid), Vec4(0, 40, 210, 65));
  EXPECT_EQ(placeOf(cells[4]), Vec4(70, 35, 60, 30));
  EXPECT_EQ(column->transform().rect()->size().y, 105);
  label->setText("ab");
  frame();
  EXPECT_EQ(column->transform().rect()->size().y, 85);
}

// The outer layout leaves their size to the children, which find it themselves.
TEST_F(LayoutTest, PlacesChildrenThatFitTheirContent) {
  auto* column = add<ColumnLayout>(canvas, "", {0, 0}, {300, 10});
  column->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  std::vector<Label*> texts;
  for (const char* text : {"a", "b\nb", "c"}) {
    texts.push_back(addLabel(column, text));
    texts.back()->object().add<FitToContent>()->setVertical(FitMode::Preferred);
  }
  rebuildNow(*column->transform().rect());
  EXPECT_EQ(placeOf(texts[2]), Vec4(0, 60, 100, 20));
  EXPECT_EQ(column->transform().rect()->size().y, 80);
  texts[0]->setText("a\na\na");
  frame();
  EXPECT_EQ(placeOf(texts[2]), Vec4(0, 100, 100, 20));
  EXPECT_EQ(column->transform().rect()->size().y, 120);
}

TEST_F(LayoutTest, WhateverStartsHasItsPlace) {
  // Static, because a local class can't use the automatic variables of the function around it.
  static std::vector<float> places;
  struct Page : Component {
    static void describe(Class<Page>& c) {
      c.name("Test.Page").base<Component>().needs<RectTransform>();
    }
    void onStarted() override {
      places.push_back(placeOf(this).x);
      // The first page adds a second one while it starts itself. The check of the size keeps that
      // one from adding a third.
      if (places.size() == 1) SceneObject::create("", transform().parent())->add<Page>();
    }
  };
  auto* row = add<RowLayout>(canvas, "", {0, 0}, {400, 100});
  addBox(row, {100, 100});
  add<Page>(row);
  frame();
  EXPECT_THAT(places, ElementsAre(100, 200));
}

TEST_F(LayoutTest, KeepsTheAspect) {
  auto* parent = add<Image>(canvas, "", {0, 0}, {400, 100});
  auto* keeper = add<KeepAspect>(parent);
  keeper->setRatio(2);
  auto sizeIn = [&](AspectMode mode) {
    keeper->setMode(mode);
    return keeper->transform().rect()->size();
  };
  EXPECT_EQ(sizeIn(AspectMode::FitInParent), Vec2(200, 100));
  EXPECT_EQ(sizeIn(AspectMode::EnvelopeParent), Vec2(400, 200));
  parent->transform().rect()->setSize({400, 400});
  // The parent's new size counts without a frame: a height of 400 asks for a width of 800 at a
  // ratio of 2, which covers the parent.
  EXPECT_EQ(keeper->transform().rect()->size(), Vec2(800, 400));
  EXPECT_EQ(static_cast<int>(AspectMode::EnvelopeParent), 4);
}

}  // namespace
}  // namespace engine
