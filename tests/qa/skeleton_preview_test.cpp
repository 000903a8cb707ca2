// The window in which authors look through skeletons.
#include <gmock/gmock.h>

#include "core/defines.h"
#include "engine/animation/canvas_skeleton.h"
#include "engine/animation/world_skeleton.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/widgets/toggle.h"
#include "fx/parts/effect_parts.h"
#include "qa/gt_skelan_view_mgr.h"
#include "resources/resource_manager.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/lists/better_lists.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// A preview window built by hand, without its files. A test calls open() first, then choose() to
// request an object, arrive() to deliver it and run() to let time pass and collect which
// animations began. The tests settle the requests themselves, so these can be answered late, in
// another order or not at all.
class SkeletonPreviewTest : public testing::Test {
 protected:
  static constexpr float kRow = 50;

  SkeletonPreviewTest() {
    // Takes the place of the real loading: every request leaves its path and an open promise in
    // "loads", so loads[1] belongs to the second object chosen.
    hotfix<& ResourceManager::GetAssetOfKind> = [this](ResourceManager*, const ClassInfo*,
                                                       const std::string& path, const Value&) {
      loads.emplace_back(path, make<PromiseOf<SceneObject>>());
      return Ref<Promise>(loads.back().second);
    };
    // Nothing initialises the manager here, so the mark is set by hand.
    ResourceManager::Instance()->Initialized = true;
    window->add<Canvas>();
    data->bones = {{.name = "root"}};
    data->events = {"walk", "wave", "rest"};
    // Each animation fires an event with its own name at time 0, so the events heard tell which
    // animations began and how often. One round of the three takes 1 + 0.5 + 1 = 2.5 s.
    data->animations = {{.name = "walk", .duration = 1, .events = {{0, "walk"}}},
                        {.name = "wave", .duration = 0.5f, .events = {{0, "wave"}}},
                        {.name = "rest", .duration = 1, .events = {{0, "rest"}}}};
    data->onLoaded();
  }

  template <class T>
  T* part(SceneObject* parent, const std::string& name) {
    return SceneObject::create(name, &parent->transform())->add<T>();
  }
  // Builds a list whose visible part and content have the same height, so height / kRow rows fit:
  // 250 / 50 = 5. The row that serves as template goes out through "item", because the view wants
  // it as well as the list.
  template <class Info>
  BetterListView* list(const std::string& name, Ref<SceneObject>& item, float height) {
    auto* list = part<BetterListView>(window, name);
    list->transform().makeRect().setSize({200, height});
    auto* content = SceneObject::create("Content", &list->transform());
    content->transform().makeRect().setSize({200, height});
    item = SceneObject::create("Row", &list->transform());
    item->transform().makeRect().setSize({200, kRow});
    item->add<Button>();
    auto* info = item->add<Info>();
    info->bg = item->add<Image>();
    info->txName = part<Label>(item, "Text");
    list->parameters.content = content->transform().rect();
    list->parameters.rowTemplate = item->transform().rect();
    return list;
  }
  // So many rows fit into the list of animations.
  void open(int animationsInView = 5) {
    // The view is added first and gets its parts afterwards. That works because no frame passes
    // before the step at the end of open(), by which time everything is in place.
    view = part<GTSkelanViewMgr>(window, "Preview");
    view->skelanFilesData = make<GTSkelanFilesData>();
    view->skelanFilesData->skelanPaths = {"Assets/Bird.prefab", "Assets/Birds/Owl.prefab",
                                          "Assets/Fish.prefab"};
    view->loopSkelanList = list<GTSkelanFileInfo>("Objects", view->skelanItem, kRow * 5);
    view->loopAniList = list<GTSkelanAniInfo>("Animations", view->aniItem, kRow * animationsInView);
    view->selectSkelanName = part<Label>(window, "Name");
    view->selectSkelanPath = part<Label>(window, "Path");
    view->skelanLoading = SceneObject::create("Loading", &window->transform());
    view->skelanLoading->setActive(false);
    view->displayParent = &SceneObject::create("Display", &window->transform())->transform();
    view->options = part<ToggleGroup>(window, "Modes");
    // Both toggles may be off together, which is the third mode: an animation plays once and then
    // stops.
    view->options->allowsNone = true;
    for (const char* name : {"InTurn", "Loop"}) {
      auto* toggle = part<Toggle>(&view->options->object(), name);
      toggle->setGroup(view->options);
    }
    toggle(0)->set(true, false);
    // Lets the view start and fill its lists; before this frame there are no rows to press.
    clock.step(0.1);
  }
  // The index follows the order of creation in open(): 0 is "InTurn", 1 is "Loop".
  Toggle* toggle(int index) {
    return view->options->transform().child(index)->object().get<Toggle>();
  }

  // Finds a row by the index noted in its info, not by its place among the children, since rows
  // are reused. Gives nullptr if no row shows that index at the moment.
  static SceneObject* row(BetterListView* list, int index) {
    for (auto* button : list->parameters.content->object().getAllBelow<Button>()) {
      auto* file = button->object().get<GTSkelanFileInfo>();
      auto* animation = button->object().get<GTSkelanAniInfo>();
      if ((file ? file->index : animation->index) == index) return &button->object();
    }
    return nullptr;
  }
  // The row must be in view, since row() finds no others; the same holds for play().
  void choose(int index) { row(view->loopSkelanList, index)->get<Button>()->press(); }
  void play(int index) { row(view->loopAniList, index)->get<Button>()->press(); }
  // The numbers of the rows in the colour of the chosen one.
  std::vector<int> marked(BetterListView* list) {
    std::vector<int> rows;
    // Five numbers are enough: no list here is opened with room for more rows.
    for (int i = 0; i < 5; ++i) {
      SceneObject* one = row(list, i);
      if (one && one->get<Image>()->color() == view->selectTabColor) rows.push_back(i);
    }
    return rows;
  }

  // Makes the template that a load delivers. The skeleton sits on a child, so the view has to look
  // for it below the root. All objects share the same data and differ in name, layer and kind of
  // skeleton.
  template <class Skeleton>
  Ref<SceneObject> object(const std::string& name, int layer = layerNumber("UI")) {
    auto made = SceneObject::createTemplate(name);
    made->setLayer(layer);
    auto* skeleton = SceneObject::create("Figure", &made->transform())->add<Skeleton>();
    skeleton->setData(data);
    return made;
  }
  // Shows the object and hears its animations begin, in each loop anew.
  template <class Skeleton>
  void arrive(size_t load, const Ref<SceneObject>& object) {
    // Resolving shows the object at once. The handler is added before the next frame, early enough
    // to hear the event at time 0 of the first animation.
    loads.at(load).second->Resolve(object);
    ASSERT_TRUE(view->selectSkelanGo);
    view->selectSkelanGo->getBelow<Skeleton>()->tracks()->event.add(
        [this](TrackEntry&, const std::string& name) { heard.push_back(name); });
  }
  // Lets 0.25 s pass per frame, returns what began in that time and forgets it, so the next call
  // starts with an empty list.
  std::vector<std::string> run(int frames) {
    clock.step(0.25, frames);
    return std::exchange(heard, {});
  }

  TestClock clock;
  CapturedLog log;
  std::vector<std::pair<std::string, Ref<PromiseOf<SceneObject>>>> loads;
  Ref<SkeletonData> data = make<SkeletonData>();
  std::vector<std::string> heard;
  SceneObject* window = SceneObject::create("Window");
  GTSkelanViewMgr* view = nullptr;
};

TEST_F(SkeletonPreviewTest, ShowsTheObjectThatWasChosenLast) {
  open();
  // The label counts from one and shows the file's name without folder and ending. The path
  // further down loses its leading "Assets/".
  EXPECT_EQ(row(view->loopSkelanList, 1)->getBelow<Label>()->text(), "2.Owl");
  choose(0);
  choose(1);
  EXPECT_EQ(view->selectSkelanName->text(), "Owl");
  EXPECT_EQ(view->selectSkelanPath->text(), "Birds/Owl.prefab");
  EXPECT_THAT(marked(view->loopSkelanList), ElementsAre(1));
  EXPECT_TRUE(view->skelanLoading->isActive());
  // The second request is answered first. When the first answer comes after it, Bird must neither
  // replace Owl nor stay behind as another child of displayParent.
  loads[1].second->Resolve(object<CanvasSkeleton>("Owl"));
  loads[0].second->Resolve(object<CanvasSkeleton>("Bird"));  // late
  ASSERT_TRUE(view->selectSkelanGo);
  EXPECT_EQ(view->selectSkelanGo->name(), "Owl(Clone)");
  EXPECT_FALSE(view->skelanLoading->isActive());
  clock.step(0.1, 3);
  EXPECT_EQ(view->displayParent->childCount(), 1);

  choose(2);
  // These 2 s are longer than any of the animations, so the old one reaches its end while the new
  // load is open. The view has to cope with that.
  clock.step(0.1, 20);  // the old one plays on, but nothing follows
  loads[2].second->Reject(Failure(std::runtime_error("no such file")));
  log.expect("Load skelan failed: Assets/Fish.prefab");
  // A failure takes the loading sign away no more than it brings an object.
  EXPECT_TRUE(view->skelanLoading->isActive());
}

TEST_F(SkeletonPreviewTest, PlaysInTurnOverAndOverOrOnce) {
  open();
  choose(0);
  arrive<CanvasSkeleton>(0, object<CanvasSkeleton>("Bird"));
  // 11 frames are 2.75 s. The round of 2.5 s is over by then, so "walk" begins a second time and
  // its row is marked again.
  EXPECT_THAT(run(11), ElementsAre("walk", "wave", "rest", "walk"));
  EXPECT_THAT(marked(view->loopAniList), ElementsAre(0));
  toggle(1)->set(true);
  // In 2.5 s an animation of 1 s begins at 0, 1 and 2 s. Switching the mode starts it afresh,
  // otherwise the first "walk" wouldn't be heard.
  EXPECT_THAT(run(10), ElementsAre("walk", "walk", "walk")) << "begins anew, and stays";
  toggle(1)->set(false);
  play(1);
  // "wave" lasts 0.5 s. With both toggles off nothing follows it in the remaining 2 s, and its row
  // stays marked.
  EXPECT_THAT(run(10), ElementsAre("wave")) << "once";
  EXPECT_THAT(marked(view->loopAniList), ElementsAre(1));
  toggle(0)->set(true);
  // The mode goes on from the animation chosen last, not from the top: 1 s holds "wave" from its
  // start and the beginning of "rest".
  EXPECT_THAT(run(4), ElementsAre("wave", "rest"));
}

TEST_F(SkeletonPreviewTest, StopsWhereTheListEnds) {
  // With room for two rows "rest" has none, and the turn ends after "wave" instead of beginning
  // again, even though 5 s pass.
  open(2);
  choose(0);
  arrive<CanvasSkeleton>(0, object<CanvasSkeleton>("Bird"));
  EXPECT_THAT(run(20), ElementsAre("walk", "wave"));
}

// Rows are used again for other objects, which are of another size.
TEST_F(SkeletonPreviewTest, ShowsWhatIsMadeForTheSceneLarger) {
  open();
  for (int i = 0; i < 3; ++i) {
    // The kinds alternate: scene, canvas, scene. So whatever the view sets up for one kind must
    // not linger when the other follows.
    const bool isInScene = i != 1;
    choose(i);
    if (isInScene)
      arrive<WorldSkeleton>(i, object<WorldSkeleton>("Fish", LayerDefine::Default));
    else
      arrive<CanvasSkeleton>(i, object<CanvasSkeleton>("Bird"));
    // 1.25 s reach past "walk" into "wave". That the turn begins at "walk" shows that a new object
    // starts from the first animation.
    EXPECT_THAT(run(5), ElementsAre("walk", "wave"));
    const SceneObject& shown = *view->selectSkelanGo;
    EXPECT_EQ(shown.transform().localPosition(), Vec3(0));
    // A skeleton made for the scene is 100 times larger here, while one made for a canvas keeps
    // its size.
    EXPECT_EQ(shown.transform().localScale(), Vec3(isInScene ? 100 : 1));
    // Both kinds end in the same layer, although the templates come in Default and in UI.
    EXPECT_EQ(shown.layer(), LayerDefine::UIFX);
    EXPECT_EQ(shown.get<FXComponentLaunch>() != nullptr, isInScene);
    const Canvas* canvas = shown.get<Canvas>();
    ASSERT_EQ(canvas != nullptr, isInScene);
    // The object for the canvas has no Canvas of its own; 110 then stands in for its order, so the
    // check says something only about the scene kind.
    EXPECT_EQ(canvas ? canvas->sortingOrder() : 110, 110);
  }
  // The lists hang below the window, not below the view, so they outlive it. Their rows must go
  // with the view nevertheless.
  destroy(&view->object());
  clock.step(0.1, 2);
  EXPECT_EQ(row(window->transform().find("Objects")->object().get<BetterListView>(), 0), nullptr);
}

// Here the view has neither files nor lists nor labels, and two frames must pass without it
// reaching for them.
TEST_F(SkeletonPreviewTest, RestsWithoutItsParts) {
  part<GTSkelanViewMgr>(window, "Preview");
  clock.step(0.1, 2);
}

}  // namespace
}  // namespace kvrn
