/*
 * Fills a carousel with cells cloned from a prefab, selects and scrolls them, and checks what its
 * callbacks report and where the cells' animations stand. The callbacks write into two logs, heard
 * for events and shown for content updates; take() empties the first, so a check sees just what
 * has come since the last one. SelectCell and the callbacks count cells from one, position() and
 * CellItem::index from zero: cell 3 stands at position 2. Animations are read after a frame() has
 * let the state machine act.
 */
#include "ui/lists/carousel_cells.h"

#include "engine/animation/state_machine.h"
#include "engine/canvas/canvas_fixture.h"
#include "engine/widgets/control.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

struct CarouselCellsTest : CanvasTest {
  CarouselCellsTest() {
    view->object().add<CarouselScroller>();
    cell = SceneObject::createTemplate("cell");
    auto* item = cell->add<CellItem>();
    item->_button = cell->add<Button>();
    // Each trigger has a state of the same name, so the state tells which trigger was taken. No
    // transition leads to DefaultMoving: ResetDefaultMoving has to get there without one.
    auto graph = make<StateGraph>();
    graph->parameters = {{"Selected", GraphParameter::Kind::Trigger},
                         {"Moving", GraphParameter::Kind::Trigger},
                         {"UnLock", GraphParameter::Kind::Trigger}};
    graph->layers = {{"Base",
                      {{"DefaultMoving"}, {"Selected"}, {"Moving"}, {"UnLock"}},
                      {{"", "Selected", {{"Selected"}}},
                       {"", "Moving", {{"Moving"}}},
                       {"", "UnLock", {{"UnLock"}}}}}};
    cell->add<StateMachine>()->setGraph(graph);
    view->_cellPrefab = cell;
    auto note = [this](const char* what) {
      return [=, this](int32_t index) { heard.push_back(what + std::to_string(index)); };
    };
    view->onCellClicked = note("tapped ");
    view->onSelectionChanged = note("selected ");
    view->onSelectionClick = note("again ");
    view->onUnLockPlayBegin = note("unlock ");
    view->onUpdateCellContent = [this](SceneObject*, int32_t index) { shown.push_back(index); };
    view->onScrollingEnd = [this] { heard.emplace_back("end"); };
  }
  Names take() { return std::exchange(heard, {}); }
  // Searches below the view, so a cell moved out of it is no longer found; null if no cell has the
  // index.
  CellItem* item(int index) const {
    for (auto* one : view->object().getAllBelow<CellItem>()) {
      if (one->index == index) return one;
    }
    return nullptr;
  }

  ClickScollerView* view = add<ClickScollerView>(canvas, "view", {0, 0}, {500, 100});
  Ref<SceneObject> cell;
  Names heard;
  std::vector<int> shown;
};

TEST_F(CarouselCellsTest, ScriptsSelectCellsCountedFromOne) {
  view->Fill(5);
  EXPECT_THAT(shown, ElementsAre(1, 2, 3));
  view->SelectCell(3, 0);
  EXPECT_THAT(take(), ElementsAre("selected 3", "end"));
  EXPECT_EQ(view->position(), 2);
  // Selecting the chosen cell again still ends a scroll, but reports no selection.
  view->SelectCell(3, 0);
  EXPECT_THAT(take(), ElementsAre("end"));
  // With five cells, 0 and 6 lie just outside the range on either side; both calls must ignore
  // them silently.
  for (int wrong : {0, 6}) view->SelectCell(wrong, 0), view->SelectCellNoTime(wrong);
  EXPECT_THAT(take(), IsEmpty());

  view->SelectCellNoTime(3);
  EXPECT_THAT(take(), ElementsAre("again 3"));
  view->SelectCellNoTime(5);
  EXPECT_THAT(take(), ElementsAre("selected 5"));
  // The selection is reported at once, the end of the scroll later: not yet after 0.2 seconds, but
  // by 0.4.
  clock.step(0.1, 2);
  EXPECT_THAT(take(), IsEmpty());
  clock.step(0.1, 2);
  EXPECT_THAT(take(), ElementsAre("end"));
  EXPECT_EQ(view->position(), 4);

  item(3)->_button->click->raise();
  item(3)->UnLockPlayBegin();
  EXPECT_THAT(take(), ElementsAre("tapped 4", "unlock 4"));
  const Ref<CellItem> left = item(3);
  shown.clear();
  view->Fill(0);
  EXPECT_THAT(shown, IsEmpty());
  EXPECT_EQ(view->GetScroller()->count(), 0);

  // A cell that is still there when its strip has gone.
  left->transform().setParent(&canvas->transform());
  destroy(&view->object());
  frame();
  left->UnLockPlayBegin();
  EXPECT_THAT(take(), IsEmpty());
}

TEST_F(CarouselCellsTest, TheirLookFollowsTheirPlace) {
  view->Fill(5);
  CellItem* first = item(0);
  first->SetupTriggerAction("Selected", "Moving");
  auto* machine = first->object().get<StateMachine>();
  // Runs a frame before it looks, so that a trigger set just before has been taken. The machine
  // gives its state as a hash, which is compared with that of each known name.
  auto state = [&] {
    frame();
    for (const char* name : {"DefaultMoving", "Selected", "Moving", "UnLock"}) {
      if (machine->state().nameHash == nameHash(name)) return std::string(name);
    }
    return std::string();
  };
  EXPECT_EQ(state(), "DefaultMoving");
  // A cell's place is the time of its animation: 0.5 when it is the current one, and 0.2 less or
  // more for each place before or after that. Cell 0 is thus at 0.3 for position 1 and at 0.1 for
  // position 2.
  EXPECT_NEAR(machine->state().normalizedTime, 0.5, 0.05);
  first->TriggerSelected(false);
  EXPECT_EQ(state(), "Selected");
  // A selected cell ignores the unlock; after ResetDefaultMoving below, the same call works.
  first->TriggerUnLock();
  EXPECT_EQ(state(), "Selected");
  view->setPosition(1);
  EXPECT_EQ(state(), "Moving");
  EXPECT_NEAR(machine->state().normalizedTime, 0.3, 0.05) << "after a jump it isn't told again";
  view->setPosition(2);
  EXPECT_EQ(state(), "Moving");
  EXPECT_NEAR(machine->state().normalizedTime, 0.1, 0.05);
  first->ResetDefaultMoving();
  EXPECT_EQ(state(), "DefaultMoving");
  first->TriggerUnLock();
  EXPECT_EQ(state(), "UnLock");
}

TEST_F(CarouselCellsTest, TheyStandInTheirPlacesWheneverTheyAreShown) {
  SceneObject& window = view->object();
  auto places = [&] {
    frame();
    std::vector<float> places;
    for (int i = 0; i < 3; ++i) {
      places.push_back(item(i)->object().get<StateMachine>()->state().normalizedTime);
    }
    return places;
  };
  const auto inPlace = ElementsAre(testing::FloatNear(0.3f, 0.05f), testing::FloatNear(0.5f, 0.05f),
                                   testing::FloatNear(0.7f, 0.05f));
  window.setActive(false);
  view->Fill(5);
  // Position 1 puts cells 0, 1 and 2 at 0.3, 0.5 and 0.7. The tolerance of 0.05 is far below the
  // step of 0.2, so no cell can pass for its neighbour.
  view->SelectCell(2, 0);
  window.setActive(true);
  EXPECT_THAT(places(), inPlace) << "filled while it was hidden";
  window.setActive(false);
  frame();
  window.setActive(true);
  EXPECT_THAT(places(), inPlace) << "shown again";

  item(1)->SetupTriggerAction("Selected", "Moving");
  item(1)->TriggerSelected(false);
  frame();
  // Hidden and shown without a move, a selected cell keeps its state. Moved while it is hidden, it
  // starts again from DefaultMoving.
  window.setActive(false);
  window.setActive(true);
  frame();
  auto* machine = item(1)->object().get<StateMachine>();
  EXPECT_EQ(machine->state().nameHash, nameHash("Selected"));
  window.setActive(false);
  view->setPosition(2);
  window.setActive(true);
  frame();
  EXPECT_EQ(machine->state().nameHash, nameHash("DefaultMoving")) << "the strip has moved";
}

TEST_F(CarouselCellsTest, AMysteryHidesTheNextPicture) {
  cell->get<CellItem>()->_mysteryMaterial = make<Material>();
  view->Fill(1);
  auto picture = make<Texture2D>(1, 1), next = make<Texture2D>(1, 1);
  auto shown = make<Material>(), newMaterial = make<Material>();
  shown->setTexture("_MainTex", picture);
  newMaterial->setTexture("_MainTex", next);
  auto* image = add<Image>(canvas);
  image->setMaterial(shown);
  // The image gets a new material, with the old picture as _MainTex and the next as _UnderTex, and
  // the one it had stays unchanged. The image lies outside the view and outlives it, so the end of
  // the material shows that it goes with the cell.
  item(0)->SetupMysteryMaterial(image, newMaterial);
  const Ref<Material> mystery = image->material();
  EXPECT_EQ(mystery->texture("_MainTex"), picture);
  EXPECT_EQ(mystery->texture("_UnderTex"), next);
  EXPECT_EQ(shown->texture("_UnderTex"), nullptr);
  destroy(&view->object());
  frame();
  EXPECT_FALSE(mystery);
}

}  // namespace
}  // namespace kvrn
