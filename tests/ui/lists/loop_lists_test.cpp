/*
 * Tries two kinds of lists whose rows are cloned from a template: one that takes its rows from a
 * pool and has a callback fill them, and one to which rows are added singly by scripts or C++. For
 * the first, the filler and the hub's recycle callback write into one log, so that the order of
 * filling and recycling can be checked, and take() empties it between steps. For the second, the
 * list is a global of the script environment, and what scripts do to it is checked from C++.
 */
#include "ui/lists/loop_lists.h"
#include "support/scripts.h"

#include "core/script/lua_notify_handler.h"
#include "engine/canvas/canvas_fixture.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/label.h"
#include "engine/scene/spawn_pool.h"
#include "engine/script/script_env.h"
#include "ui/lists/list_views.h"
#include "ui/text/localize.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

struct LoopListsTest : CanvasTest {
  LoopListsTest() {
    // A window of 350 takes four rows of 100. With its pivot at the top, the content grows
    // downwards.
    list->content = add<Image>(list, "content", {0, 0}, {200, 0})->transform().rect();
    list->content->setPivot({0.5f, 1});
    row->object().add<FadeGroup>();
    row->object().setActive(false);
    list->source.rowTemplate = &row->object();
    fillRows();
    LuaNotifyHandler::m_notifyCallback = hub;
    hub->OnRecycleLoopScrollRectItem = [this](int32_t kind, Object*) {
      heard.push_back("recycle " + std::to_string(kind));
    };
  }
  // m_notifyCallback is static, while the hub's callback writes into this fixture and must not be
  // reached after it.
  ~LoopListsTest() override { LuaNotifyHandler::m_notifyCallback = nullptr; }

  void fillRows() {
    list->qGUILoopListViewHelper->InstantiateItemByIndex = [this](int32_t index, bool isNew,
                                                                  SceneObject* object) {
      heard.push_back((isNew ? "new " : "fill ") + std::to_string(index));
      // The hub is given this number when the row is recycled, hence the "recycle 7" in the tests.
      object->get<ScrollID>()->templateType = 7;
    };
  }
  Names take() { return std::exchange(heard, {}); }

  Ref<LuaNotifyHandler> hub = make<LuaNotifyHandler>();
  QGUILoopListView* list = add<QGUILoopListView>(canvas, "list", {0, 0}, {200, 350});
  Image* row = add<Image>(canvas, "row", {0, 0}, {200, 100});
  Names heard;
};

TEST_F(LoopListsTest, TheScriptsFillTheRows) {
  list->UpdateLoopListItem(50, true, 0, false, 0);
  EXPECT_THAT(take(), ElementsAre("new 0", "new 1", "new 2", "new 3"));
  EXPECT_EQ(list->GetItemTypeStart(), 0);
  // The end is exclusive: rows 0 to 3 are there.
  EXPECT_EQ(list->GetItemTypeEnd(), 4);
  SceneObject* third = list->GetItemGoByIndex(2);
  ASSERT_TRUE(third);
  EXPECT_EQ(list->OpGetItemGoByIndex(2), third);
  EXPECT_EQ(list->OpGetItemGoByIndex(9), nullptr);

  list->UpdateLoopListItem(2, false, 0, false, 0);
  // Two of the four rows are filled again and two go to the pool. Those live on with the id -1,
  // but are no longer found by their index.
  EXPECT_THAT(take(), ElementsAre("fill 0", "fill 1", "recycle 7", "recycle 7"));
  EXPECT_EQ(list->GetItemGoByIndex(2), nullptr);
  EXPECT_EQ(third->get<ScrollID>()->id, -1);
  // Rows that wait follow the player's language, too.
  third->add<Label>();
  third->add<LocalizeText>()->LocalizeKey = "title";
  hub->LocalizeText_GetLocalizeDesignData = [](const std::string&, const std::string&,
                                               const std::string&) { return std::string("Titel"); };
  runScript("Kvrn.UI.UIManager.ApplyLanguageChange()", make<ScriptEnv>());
  EXPECT_EQ(third->get<Label>()->text(), "Titel");
  // Starting from 5, the end of five rows, the list fills upwards until the window is full, so row
  // 0 isn't needed. The four objects made at first are used again, hence "fill" and not "new".
  list->UpdateLoopListItem(5, true, 5, false, 0);
  EXPECT_THAT(take(),
              ElementsAre("recycle 7", "recycle 7", "fill 4", "fill 3", "fill 2", "fill 1"));

  list->ClearList();
  EXPECT_EQ(take().size(), 4u);
  EXPECT_EQ(list->totalCount, 0);
  // Cleared rows still wait in the pool; DeleteList removes them from there as well.
  list->DeleteList();
  frame();
  EXPECT_EQ(LoopList::pool()->transform().childCount(), 0);
}

TEST_F(LoopListsTest, AnotherTemplateMakesTheRowsToCome) {
  auto* other = add<Image>(canvas, "other", {0, 0}, {200, 200});
  list->ModifyPrefab(nullptr);
  list->ModifyPrefab(&other->object());
  list->ModifyPrefabName("another");
  // Two rows of 200 cover the window of 350.
  list->UpdateLoopListItem(50, true, 0, false, 0);
  EXPECT_THAT(take(), ElementsAre("new 0", "new 1"));
  EXPECT_EQ(list->content->child(0)->name(), "another(Clone)");
  list->ResetContentPos();
  EXPECT_EQ(list->content->localPosition(), Vec3(0));
}

TEST_F(LoopListsTest, WithoutAFillerItComplainsOnce) {
  list->qGUILoopListViewHelper->InstantiateItemByIndex = nullptr;
  list->UpdateLoopListItem(50, true, 0, false, 0);
  log.expect("InstantiateItemByIndex");
  // Four rows are missing their filler, but expect() has taken one message and no other may be
  // left.
  EXPECT_THAT(log.take(), IsEmpty());
}

TEST_F(LoopListsTest, RowsAppearOneAfterAnother) {
  row->object().add<ItemAnimatorControllerVertical>();
  // The fourth argument turns the animation on. After 0.16 seconds rows 0 and 1 have begun to show
  // and row 3 hasn't; 0.6 seconds later row 3 is fully visible.
  list->UpdateLoopListItem(50, true, 0, true, 0);
  auto alpha = [&](int index) { return list->GetItemGoByIndex(index)->get<FadeGroup>()->alpha(); };
  EXPECT_EQ(alpha(0), 0);
  clock.step(0.02, 8);
  EXPECT_GT(alpha(0), 0.4f);
  EXPECT_GT(alpha(1), 0);
  EXPECT_EQ(alpha(3), 0);
  clock.step(0.02, 30);
  EXPECT_EQ(alpha(3), 1);
}

TEST_F(LoopListsTest, ReleasedBeyondItsEndItRefreshes) {
  auto* refresh = list->object().add<LoopScrollRectBottomRefresh>();
  refresh->onRefreshAction->add([&] { heard.emplace_back("refresh"); });
  list->UpdateLoopListItem(50, true, 50, false, 0);
  frame();
  // Drops what the filling has logged. Resting at the end must not count as a pull.
  take();
  frame();
  EXPECT_THAT(take(), IsEmpty());
  // Each round pulls the content 40 past its end and then waits two seconds. One refresh has to
  // come, not one for each frame, and the second round shows that the list is ready for another.
  for (int pulls = 1; pulls < 3; ++pulls) {
    list->content->setAnchoredPosition(list->content->anchoredPosition() + Vec2(0, 40));
    clock.step(0.02, 100);
    EXPECT_THAT(take(), ElementsAre("refresh"));
  }
}

// --- QGUIListView ---

struct ListViewTest : CanvasTest {
  ListViewTest() {
    row->transform().setLocalScale(Vec3(2));
    row->object().setActive(false);
    list->m_ItemTemplate = &row->object();
    env->setGlobal("list", list);
  }
  Value run(const std::string& code) { return runScript(code, env); }

  QGUIListView* list = add<QGUIListView>(canvas, "list");
  Image* row = add<Image>(list, "row", {30, 0});
  Ref<ScriptEnv> env = make<ScriptEnv>();
};

TEST_F(ListViewTest, ScriptsAddRowsAndTakeThemBack) {
  // Lua gets the row and its index as two results, where C++ passes the index by reference. This
  // call keeps the template's scale of 2; the DefaultShow one resets scale and position, and its
  // last argument leaves the row hidden.
  run("first, index = list:AddItemFromTemplate(0, false)");
  run("second, index = list:AddItemFromTemplateDefaultShow(0, false, false)");
  EXPECT_EQ(env->global("index"), Value(1));
  SceneObject* first = list->GetItemByIdx(0);
  EXPECT_EQ(first->name(), "row0");
  EXPECT_EQ(first->transform().localScale(), Vec3(2));
  EXPECT_TRUE(first->isActive());
  SceneObject* second = list->GetItemByIdx(1);
  EXPECT_EQ(second->name(), "row1");
  EXPECT_EQ(second->transform().localScale(), Vec3(1));
  EXPECT_EQ(second->transform().localPosition(), Vec3(0));
  EXPECT_FALSE(second->activeSelf());
  EXPECT_EQ(list->GetItemByIdx(2), nullptr);
  // Neither null nor a bare object becomes a row, and -1 stands for the index.
  EXPECT_EQ(list->AddItem(nullptr, true), -1);
  EXPECT_EQ(list->AddItem(SceneObject::create(), true), -1);

  // The template leaves, too.
  run("rows = list:RemoveAllItem()");
  // The array counts from zero in Lua, too. Its rows are hidden but alive, and the script adds
  // them again below.
  EXPECT_EQ(run("return rows[0] == first and rows[1] == second"), Value(true));
  EXPECT_EQ(list->GetItemCount(), 0);
  EXPECT_EQ(list->transform().childCount(), 0);
  EXPECT_FALSE(first->activeSelf());

  run("list:AddItem(first, false) list:AddItem(second, false) list:RemoveItem(first)");
  list->ClearList();
  EXPECT_EQ(list->GetItemCount(), 0);
  // RemoveItem and ClearList destroy their rows, unlike RemoveAllItem. The Refs are taken while
  // the rows exist, as plain pointers couldn't tell that they have gone.
  const Ref<SceneObject> gone[] = {first, second};
  frame();
  EXPECT_FALSE(gone[0] || gone[1]);
}

TEST_F(ListViewTest, RowsFadeAndSlideIn) {
  // Rows begin in groups of AnimatorGroupNum: 0 / 3 and 2 / 3 are group 0, which begins at 0.033,
  // and 5 / 3 is group 1, 0.1 later at 0.133. A custom delay of 0.5 replaces that. Row 9 is beyond
  // the MaxAnimatorIndex of 8 and shows at once; its -1 is raised to 0 for the comparison.
  struct Case {
    int index;
    float custom;
    float expected;  // when it begins
  };
  row->object().add<FadeGroup>();
  auto* animation = row->object().add<QGUIListItemAnimatorController>();
  animation->MaxAnimatorIndex = 8;
  animation->AnimatorGroupNum = 3;
  auto* panel = add<Image>(row, "panel");
  animation->ContentPanel = &panel->object();
  for (const Case& c :
       {Case{0, 0, 0.033f}, {2, 0, 0.033f}, {5, 0, 0.133f}, {5, 0.5f, 0.5f}, {9, 0, -1}}) {
    SCOPED_TRACE(c.index);
    int32_t index = 0;
    SceneObject* object = list->AddItemFromTemplate(index, false);
    auto* made = object->get<QGUIListItemAnimatorController>();
    if (c.custom > 0) made->SetCustomDelayTime(c.custom);
    made->StartAnimator(c.index);
    // Stays -1 if nothing shows within 0.7 seconds, which fails the check, as the expected times
    // are at least 0.
    float begun = -1;
    for (float time = 0; time < 0.7f && begun < 0; time += 0.01f) {
      if (object->get<FadeGroup>()->alpha() > 0) begun = time;
      clock.step(0.01);
    }
    EXPECT_NEAR(begun, std::max(c.expected, 0.f), 0.03);
    clock.step(0.01, 30);
    EXPECT_EQ(object->get<FadeGroup>()->alpha(), 1);
    EXPECT_EQ(made->ContentPanel->transform().localPosition().y, 0);
  }
}

}  // namespace
}  // namespace kvrn
