/*
 * Builds small trees of widgets below one canvas and checks the sizes, places and names that the
 * layout components make of them. The fixture gives every test a parent of 400 x 300, below which
 * widget() hangs new objects unless told otherwise. Some components work in the frame, so the
 * clock has to be stepped between a change and its check; others answer a direct call at once.
 * Texts have a fixed font of size 10 whose letters are 10 wide, so that widths can be counted: 5
 * letters are 50.
 */
#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "support/captured_log.h"
#include "support/fonts.h"
#include "support/test_clock.h"
#include "ui/layout/authoring_marks.h"
#include "ui/layout/auto_layouts.h"
#include "ui/layout/auto_tree_layout_group.h"
#include "ui/layout/bestfit_ellipsis_text_component.h"
#include "ui/layout/mask_bg_manager.h"
#include "ui/layout/rect_transform_extensions.h"
#include "ui/layout/ui_sorting_order_offset.h"
#include "ui/manager/ui_helpers.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

struct LayoutsTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* root = SceneObject::create("Root");
  SceneObject* parent = nullptr;

  LayoutsTest() {
    root->add<Canvas>();
    parent = widget("Parent", {400, 300}, &root->transform());
  }
  SceneObject* widget(const char* name, Vec2 size, Transform* under = nullptr) {
    SceneObject* object = SceneObject::create(name, under ? under : &parent->transform());
    object->transform().makeRect().setSize(size);
    return object;
  }
  Label* text(SceneObject* object, const char* words) {
    auto* label = object->add<Label>();
    label->setFont(makeFixedFont());
    label->setFontSize(10);
    label->setText(words);
    return label;
  }
};

TEST_F(LayoutsTest, RowsAndColumnsLeaveTheOtherAxisAlone) {
  // The group is 200 x 100, the child 50 x 20. A row starts at the left edge, at -100 + 25 = -75,
  // and a column at the top, at 50 - 10 = 40; the other coordinate stays 0.
  for (bool isRow : {true, false}) {
    SceneObject* group = widget("Group", {200, 100});
    const RectTransform* child = widget("Child", {50, 20}, &group->transform())->transform().rect();
    if (isRow)
      group->add<AutoHorizontalLayoutGroup>();
    else
      group->add<AutoVerticalLayoutGroup>();
    clock.step(0.1);
    const Vec2 place(child->localPosition());
    EXPECT_EQ(place, isRow ? Vec2(-75, 0) : Vec2(0, 40));
  }
}

TEST_F(LayoutsTest, BackgroundsWrapTheirChildren) {
  SceneObject* background = widget("Background", {10, 10});
  const RectTransform& own = *background->transform().rect();
  RectTransform& child = *widget("Child", {100, 50}, &background->transform())->transform().rect();
  child.setAnchoredPosition({80, 0});
  auto* layout = background->add<AutoLayoutBackground>();
  layout->m_Padding = {10, 20, 5, 5};
  const Vec3 before = child.position();
  clock.step(0.1);
  // The child reaches from 30 to 130, but the measure starts at the middle of the background, at
  // 0: 130 + 10 + 20 = 160, and 50 + 5 + 5 = 60. The child must stay where it is though its parent
  // grows around it.
  EXPECT_EQ(own.size(), Vec2(160, 60));  // from the own middle on
  EXPECT_EQ(child.position(), before);
  // A child that grows later changes nothing until ForceCalcOnce.
  child.setSize({200, 50});
  clock.step(0.1);
  EXPECT_EQ(own.size().x, 160);
  layout->ForceCalcOnce();
  EXPECT_GT(own.size().x, 200);

  // Children may have sizes of their own.
  SceneObject* bubble = widget("Bubble", {10, 10});
  SceneObject* words = widget("Words", {400, 20}, &bubble->transform());
  text(words, "12345");
  // The words begin with 400 and shrink to 50. The background has to measure after that, as it
  // does so only once.
  words->add<FitToContent>()->setHorizontal(FitMode::Preferred);
  bubble->add<AutoLayoutBackground>();
  clock.step(0.1);
  EXPECT_EQ(bubble->transform().rect()->size(), Vec2(50, 20));
}

TEST_F(LayoutsTest, BackgroundsWrapTextsThatShrink) {
  // At scale 0 all points of the window fall together in the world, so the sizes have to come from
  // local measures.
  parent->transform().setLocalScale(Vec3(0));  // its window opens by growing
  SceneObject* bubble = widget("Bubble", {10, 10});
  bubble->add<AutoLayoutBackground>();
  SceneObject* words = widget("Words", {400, 20}, &bubble->transform());
  text(words, "12345");
  words->add<AutoShrunkTextWidth>();
  clock.step(0.1, 3);
  EXPECT_EQ(words->transform().rect()->size(), Vec2(52, 20));
  EXPECT_EQ(bubble->transform().rect()->size(), Vec2(52, 20));
}

TEST_F(LayoutsTest, SizesFollowTheContent) {
  SceneObject* box = widget("Box", {10, 10});
  // The child spans 0 to 100, so the width is 100; its height of 50 is raised to the least, 90.
  box->add<AutoCalcSizeDelta>()->MinSize = {0, 90};
  widget("Child", {100, 50}, &box->transform())->transform().setLocalPosition({50, 0, 0});

  SceneObject* line = widget("Line", {100, 20});
  Label* label = text(line, "12345");
  auto* shrunk = line->add<AutoShrunkTextWidth>();
  clock.step(0.1);
  EXPECT_EQ(box->transform().rect()->size(), Vec2(100, 90));
  EXPECT_EQ(line->transform().rect()->size(), Vec2(52, 20));
  // Neither an empty text nor one of 130, wider than the 100 the line began with, changes the
  // width of 50 + 2.
  for (const char* same : {"", "1234567890123"}) {
    label->setText(same);
    shrunk->Motor_ForceShrunk();
    EXPECT_EQ(line->transform().rect()->size(), Vec2(52, 20)) << same;
  }
}

TEST_F(LayoutsTest, TextsShrinkFromTheSizeThatTheyHaveInTheirWindow) {
  SceneObject* view = widget("View", {0, 0});
  SceneObject* words = widget("Words", {0, 20}, &view->transform());
  RectTransform& rect = *words->transform().rect();
  rect.setAnchorMin({0, 0.5f});
  rect.setAnchorMax({1, 0.5f});
  text(words, "12345");
  words->add<AutoShrunkTextWidth>();
  // The words stretch with the view, which is 0 wide when the component is added. Their full width
  // can be read only later: taken at once, it would be 0 and no text would fit.
  view->transform().rect()->setSize({100, 20});
  clock.step(0.1);
  EXPECT_EQ(rect.size(), Vec2(52, 20));

  // The copy starts with a width of 52. It has to go by the 100 of the view, or the 80 + 2 of the
  // longer text would find no room.
  SceneObject* row = copy(words, &view->transform());
  row->get<Label>()->setText("12345678");
  clock.step(0.1);
  EXPECT_EQ(row->transform().rect()->size(), Vec2(82, 20)) << "copied from a shrunk one";
}

TEST_F(LayoutsTest, FittersHoldSizesWithinBounds) {
  SceneObject* line = widget("Line", {100, 20});
  Label* label = text(line, "12345");
  auto* fitter = line->add<QGUIContentSizeFitterExt>();
  fitter->setHorizontal(FitMode::Preferred);
  // The text wants 50 and gets the least, 70; later it wants 140 and gets the most, 90. The bounds
  // of 0 for the height don't matter, as only the width is fitted.
  fitter->m_UseClamp = true;
  fitter->m_Min = {70, 0};
  fitter->m_Max = {90, 0};
  auto* immediate = line->add<QGUIContentSizeFitterImmediate>();
  EXPECT_EQ(immediate->GetPreferredSize().x, 50);
  EXPECT_EQ(line->transform().rect()->size(), Vec2(70, 20));
  label->setText("12345678901234");
  clock.step(0.1);
  EXPECT_EQ(line->transform().rect()->size(), Vec2(90, 20));

  SceneObject* item = widget("Item", {100, 20});
  auto* hints = item->add<LayoutHints>();
  auto* range = item->add<MinMaxLayoutElementSize>();
  range->_maxWidth = 150;
  // A preferred width is set only from 150 on, the limit included, and taken back, as -1, once the
  // item is narrower again.
  for (auto [width, preferred] : {std::pair{149, -1}, {150, 150}, {100, -1}}) {
    item->transform().rect()->setSize({width, 20});
    EXPECT_EQ(hints->preferred().x, preferred);
  }
}

TEST_F(LayoutsTest, TreesSpreadBelowTheirRoot) {
  SceneObject* content = widget("Content", {100, 1000});
  auto* tree = content->add<AutoTreeLayoutGroup>();
  tree->TemplateGo = widget("Node", {248, 154}, &root->transform());
  auto piece = [&](Vec2 size) { return widget("Piece", size, &root->transform()); };
  tree->Dot1 = piece({10, 4})->add<Image>();
  tree->Dot4 = piece({6, 6});
  using Node = AutoTreeLayoutGroup::NodeData;
  auto node = [](int32_t id) {
    auto made = make<Node>();
    made->Index = made->Id = id;
    return made;
  };
  // Whatever the order in which they are hung up.
  const Ref<Node> data = node(1);
  for (int id : {2, 5}) {
    const Ref<Node> child = node(id);
    data->AddChild(child);
    for (int k = 1; k <= 2; ++k) child->AddChild(node(id + k));
    // data is the parent of child already, so this would close a ring; it is refused with a
    // message, and the tree stays as it was.
    child->AddChild(data);
    log.expect("node 1 would come to lie below itself");
  }
  tree->SetTreeData(data);
  tree->Refresh();
  std::vector<Vec2> places;
  for (int i = 1; i <= 7; ++i) {
    places.push_back(
        content->transform().find("Item" + std::to_string(i))->rect()->anchoredPosition());
  }
  // The four leaves stand 293 apart, 248 of template and 45 between, and each parent over the
  // middle of its children: (-439.5 - 146.5) / 2 = -293. A level lies 194 below the last, 154 +
  // 40.
  EXPECT_THAT(places,
              ElementsAre(Vec2(0, 0), Vec2(-293, -194), Vec2(-439.5, -388), Vec2(-146.5, -388),
                          Vec2(293, -194), Vec2(146.5, -388), Vec2(439.5, -388)));
  // 3 bars, 6 lines down, a cap for the first child of each.
  EXPECT_EQ(content->transform().childCount(), 7 + 9 + 3);
  // What is cleared is gone by the next frame. The nodes in data keep their children, so the same
  // tree can be set again below.
  tree->ClearUIAndData();
  clock.step(0.1);
  EXPECT_EQ(content->transform().childCount(), 0);

  tree->Dot1->transform().rect()->setSize({0, 4});
  tree->SetTreeData(data);
  tree->Refresh();
  EXPECT_EQ(content->transform().childCount(), 7);  // lines of nothing
}

TEST_F(LayoutsTest, AnchorsAndPivotsByName) {
  RectTransform& rect = *parent->transform().rect();
  RectTransformExtensions::SetAnchor(&rect, AnchorPresets::HorStretchTop);
  RectTransformExtensions::SetPivot(&rect, PivotPresets::MiddleRight);
  for (int unknown : {-1, 16}) {
    RectTransformExtensions::SetAnchor(&rect, static_cast<AnchorPresets>(unknown));
    RectTransformExtensions::SetPivot(&rect, static_cast<PivotPresets>(unknown));
  }
  EXPECT_EQ(rect.anchorMin(), Vec2(0, 1));
  EXPECT_EQ(rect.anchorMax(), Vec2(1, 1));
  EXPECT_EQ(rect.pivot(), Vec2(1, 0.5));
}

TEST_F(LayoutsTest, WorldScalesWhateverIsAbove) {
  Transform& child = widget("Child", {10, 10})->transform();
  // Each axis gets 1 / above, so 4 gives 0.25. Nothing can undo a scale of 0, and the own one
  // becomes 0 instead of infinite. The last case shows that a child left at 0 finds its way back
  // to 1.
  for (auto [above, own] : {std::pair{Vec3(2), Vec3(0.5)},
                            {Vec3(0), Vec3(0)},
                            {Vec3(1, 0, 4), Vec3(1, 0, 0.25)},
                            {Vec3(1), Vec3(1)}}) {
    parent->transform().setLocalScale(above);
    UIHelper::SetWorldScale(&child, Vec3(1));
    EXPECT_EQ(child.localScale(), own);
  }
}

TEST_F(LayoutsTest, CanvasesKeepTheirDistance) {
  root->get<Canvas>()->setSortingOrder(40);
  auto* canvas = parent->add<Canvas>();
  auto* offset = parent->add<UISortingOrderOffset>();
  offset->m_SortingOderrOffset = 3;
  // The 7 doesn't show: as a part of the window, the canvas answers with the 40 of the root, and
  // with a sorting of its own it gets 40 + 3.
  canvas->setSortingOrder(7);
  offset->RefreshSortingOrder();
  EXPECT_EQ(canvas->sortingOrder(), 40) << "a part of the window";
  canvas->setOwnSorting(true);
  clock.step(0.1);
  EXPECT_EQ(canvas->sortingOrder(), 43);
}

TEST_F(LayoutsTest, TextsThatWouldBeTooSmallAreLeftOut) {
  // Ten letters of size 10 need 100. In 90 they would have to shrink, which the least size of 2
  // allows, but the component shows dots instead.
  for (auto [room, shown] : {std::pair{100, "1234567890"}, {90, "..."}}) {
    Label* label = text(widget("Line", {room, 12}), "");
    label->setBestFit(true);
    label->setMinSize(2);
    label->object().add<BestfitEllipsisTextComponent>();
    const Ref<Font> font = label->font();
    label->setFont(nullptr);  // it often comes later
    label->setText("1234567890");
    label->setFont(font);
    clock.step(0.1);
    EXPECT_EQ(label->text(), shown);
  }
}

TEST_F(LayoutsTest, TextsThatGetTheirRoomFromALayoutAreThere) {
  auto* column = parent->add<ColumnLayout>();
  column->setControlsWidth(true);
  column->setControlsHeight(true);
  column->setExpandsWidth(true);
  column->setExpandsHeight(true);
  parent->transform().rect()->setSize({100, 12});
  // The label is 0 x 0 until the layout gives it 100 x 12 in the frame. Judged before that, the
  // text would be cut to dots.
  Label* label = text(widget("Line", {0, 0}), "");
  label->setBestFit(true);
  label->setMinSize(2);
  label->object().add<BestfitEllipsisTextComponent>();
  label->setText("1234567890");
  clock.step(0.1);
  EXPECT_EQ(label->text(), "1234567890");
}

TEST_F(LayoutsTest, BackgroundsBehindWindowsAreUsedAgain) {
  auto* manager = root->add<MaskBgManager>();
  EXPECT_EQ(MaskBgManager::Instance(), manager);
  manager->_CommonUIRoot = parent->transform().rect();
  manager->_MaskBgWnd = widget("Mask", {10, 10}, &root->transform());
  manager->_MaskBgWnd->add<Canvas>();
  SceneObject *a = manager->RentMaskBgWnd(), *b = manager->RentMaskBgWnd();
  manager->ReturnMaskBgWnd(a);
  manager->ReturnMaskBgWnd(b);
  manager->ReturnMaskBgWnd(b);
  EXPECT_FALSE(b->get<Canvas>()->enabled());
  EXPECT_EQ(manager->RentMaskBgWnd(), b);
  EXPECT_TRUE(b->get<Canvas>()->enabled());
  // a is destroyed while it waits to be rented; it must be passed over, not handed out.
  destroy(a);
  EXPECT_NE(manager->RentMaskBgWnd(), a);
}

TEST_F(LayoutsTest, MarksHaveNamesOfTheirOwn) {
  auto* marks = parent->add<UIPropertyItems>();
  SceneObject* top = widget("Top", {1, 1});
  SceneObject* first = widget("Close", {1, 1}, &top->transform());
  SceneObject* second = widget("Close", {1, 1});
  marks->AddItem(second, EnumUIProperty::Button);
  // second took the plain name first, so this one gets a number. Marking it as a button again
  // finds the same mark, so four calls leave three. The kind is part of the name, and the image
  // needs no number.
  EXPECT_EQ(marks->AddItem(first, EnumUIProperty::Button).UIResName, "m_UIBtn_Close1");
  EXPECT_EQ(marks->AddItem(first, EnumUIProperty::Button).UIResPath, "Top/Close");
  EXPECT_EQ(marks->AddItem(first, EnumUIProperty::Image).UIResName, "m_UIImg_Close");
  EXPECT_EQ(marks->propList.size(), 3);
  EXPECT_FALSE(marks->CheckPropertyDuplicateName());
  second->transform().setParent(&top->transform());
  marks->Refresh(parent, top);
  EXPECT_EQ(marks->propList[0].UIResPath, "Top/Close");
  EXPECT_TRUE(marks->RemoveSigleMark(first, EnumUIProperty::Image));
  EXPECT_FALSE(marks->RemoveSigleMark(first, EnumUIProperty::Image));
  marks->propList[0].UIResName = marks->propList[1].UIResName;
  EXPECT_TRUE(marks->CheckPropertyDuplicateName());
  EXPECT_EQ(marks->DuplicateName, "m_UIBtn_Close1");
  // Nothing lies below first, and no mark is left; with top, which has both below it, they were
  // kept.
  marks->Refresh(parent, first);
  EXPECT_TRUE(marks->propList.empty());
}

}  // namespace
}  // namespace kvrn
