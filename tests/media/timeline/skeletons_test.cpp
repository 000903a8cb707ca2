#include <gmock/gmock.h>

#include "engine/animation/canvas_skeleton.h"
#include "engine/animation/world_skeleton.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/fade_group.h"
#include "media/timeline/skelan_manager.h"
#include "media/timeline/skeleton_parts.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

struct Skeletons : testing::Test {
  TestClock clock;
  CapturedLog log;
  std::vector<std::string> heard;
  Ref<SkeletonData> data = make<SkeletonData>();

  Skeletons() {
    data->bones = {{.name = "root"}};
    data->events = {"step"};
    data->skins = {"red"};
    data->animations = {{.name = "walk", .duration = 1, .events = {{0.5f, "step"}}},
                        {.name = "wave", .duration = 0.5f}};
    data->onLoaded();
  }
  SceneObject* inScene() {
    SceneObject* root = SceneObject::create("Root");
    auto* part = SceneObject::create("Figure", &root->transform())->add<WorldSkeleton>();
    part->setData(data);
    return root;
  }
  SceneObject* onCanvas() {
    SceneObject* root = SceneObject::create("Window");
    root->add<Canvas>();
    SceneObject* figure = SceneObject::create("Figure", &root->transform());
    figure->add<CanvasSkeleton>()->setData(data);
    return root;
  }
  Callback<void()> hear(const char* what) {
    return [this, what] { heard.emplace_back(what); };
  }
  void run(double seconds) {
    for (int i = 0; i < seconds * 10; ++i) clock.step(0.1);
  }
};

TEST_F(Skeletons, CallBackAtTheEnd) {
  for (SceneObject* root : {inScene(), onCanvas()}) {
    heard.clear();
    SkelanManager::Play(root, "walk", hear("end"), false, 0);
    run(3);
    EXPECT_THAT(heard, ElementsAre("end"));
    SkelanManager::PlayAnimationWithCallback(root, "wave", 0, true, hear("loop"), 0);
    run(1.2);
    EXPECT_THAT(heard, ElementsAre("end", "loop", "loop"));
    SkelanManager::Play(root, "wave", hear("never"), true, 0);
    run(1);
    EXPECT_EQ(heard.size(), 3u);
  }
  SkelanManager::Play(onCanvas(), "unknown", {}, false, 0);
}

TEST_F(Skeletons, HearOfEventsInTheirOwnPlayOnly) {
  SceneObject* root = inScene();
  auto play = [&] {
    SkelanManager::PlayAnimationWithEventCallback(root, "walk", "step", 0, false, hear("step"),
                                                  hear("end"), 0);
  };
  play();
  run(0.2);
  SkelanManager::Play(root, "walk", {}, false, 0);  // takes its place
  run(2);
  EXPECT_THAT(heard, testing::IsEmpty());
  play();
  run(2);
  EXPECT_THAT(heard, ElementsAre("step", "end"));
  heard.clear();
  SkelanManager::AddAnimationsWithCallback(&root->transform().child(0)->object(), "wave,wave,walk",
                                           0, false, hear("all"), 0);
  run(1.8);
  EXPECT_THAT(heard, testing::IsEmpty());
  run(1);
  EXPECT_THAT(heard, ElementsAre("all"));
}

TEST_F(Skeletons, TellHowLongTheirAnimationsAre) {
  for (SceneObject* root : {inScene(), onCanvas()}) {
    EXPECT_EQ(SkelanManager::GetDuration(root, "wave"), 0.5f);
    EXPECT_EQ(SkelanManager::GetCurrentAniTime(root, ""), 1);
    EXPECT_EQ(SkelanManager::GetDuration(root, "fly"), 0);
    log.expect("dont Find Animation fly");
  }
}

TEST_F(Skeletons, FadeWithTheWindow) {
  SceneObject* root = onCanvas();
  SceneObject* figure = &root->transform().child(0)->object();
  SkeletonInheritedAlphaFitter::TryAddSkeletonInheritedAlphaFitterComp(figure);
  auto* group = root->add<FadeGroup>();
  group->setAlpha(0.6f);
  run(0.3);
  EXPECT_FLOAT_EQ(figure->get<CanvasSkeleton>()->color().a, 0.3f);
  group->setAlpha(1);
  run(0.1);
  EXPECT_EQ(figure->get<CanvasSkeleton>()->color(), kWhite);
}

}  // namespace
}  // namespace kvrn
