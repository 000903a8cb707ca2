// A row that comes to show another item looks like a new row that is filled with it.
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/fade_group.h"
#include "engine/widgets/control.h"
#include "engine/widgets/toggle.h"
#include "support/random_use.h"
#include "support/readings.h"
#include "support/rounds.h"
#include "ui/lists/loop_lists.h"

namespace kvrn {
namespace {

struct SecondUses : CanvasTest {
  // The list places the rows, and scripts fill what is on them.
  SceneObject* addRow() {
    auto* row = add<Image>(canvas, "Row", {0, 0}, {200, 100});
    auto* button = add<Button>(row, "Button");
    button->object().add<Image>();
    button->object().add<FadeGroup>();
    addLabel(button, "Name");
    add<Toggle>(button, "Mark");
    add<Image>(button, "Icon")->object().setActive(false);
    return &row->object();
  }
  static SceneObject* button(SceneObject& row) { return &row.transform().child(0)->object(); }
  void rest() { clock.step(1, 100); }

  // The row that shows the last of the items, after all others.
  SceneObject* show(const RandomUse& filling, const std::vector<int>& items) {
    auto* list = add<QGUILoopListView>(canvas, "List", {0, 0}, {200, 80});
    list->content = add<Image>(list, "Content", {0, 0}, {200, 0})->transform().rect();
    list->source = {addRow(), 1};
    SceneObject* shown = nullptr;
    for (int item : items) {
      list->qGUILoopListViewHelper->InstantiateItemByIndex = [&](int32_t, bool, SceneObject* row) {
        filling.on(*button(*(shown = row)), item);
      };
      list->ClearList();
      rest();
      list->UpdateLoopListItem(1, true, 0, false, 0);
      clock.step(0.1, 3);
    }
    rest();
    return shown;
  }
};

TEST_F(SecondUses, OfRowsLookLikeFirstOnes) {
  for (int seed = 0; seed < rounds(60) && !HasFailure(); ++seed) {
    const RandomUse filling(seed, 1 + seed % 5, [&] { return button(*addRow()); });
    SCOPED_TRACE(filling.text());
    // Some add to what was there before, or to where the row is: scripts don't fill rows with
    // those.
    SceneObject *once = addRow(), *twice = addRow();
    twice->transform().setLocalPosition({50, 20, 0});
    for (int item : {1, 2}) {
      filling.on(*button(*twice), item);
      rest();
    }
    twice->transform().setLocalPosition(once->transform().localPosition());
    filling.on(*button(*once), 2);
    rest();
    if (differences(readAll(*button(*once)), readAll(*button(*twice))).empty()) {
      EXPECT_THAT(differences(readAll(*show(filling, {2})), readAll(*show(filling, {1, 2}))),
                  testing::IsEmpty());
    }
    for (int i = 0; i < canvas->transform().childCount(); ++i) {
      destroy(&canvas->transform().child(i)->object());
    }
    clock.step(0);
    log.take();
  }
}

}  // namespace
}  // namespace kvrn
