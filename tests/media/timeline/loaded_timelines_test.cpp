// Timelines from the content, and the clips that act on named objects.
#include <gmock/gmock.h>

#include "core/script/lua_notify_handler.h"
#include "core/time/coroutine_starter.h"
#include "media/timeline/object_clips.h"
#include "media/timeline/timeline_load_manager.h"
#include "resources/resource_manager.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Replaces the loading of assets with promises that a test settles by hand, so it decides when, in
// which order and whether a timeline arrives.
struct LoadedTimelines : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* stage = SceneObject::create("Stage");
  // Keeps the latest promise for each path; asking for the same path again replaces it.
  std::map<std::string, Ref<PromiseOf<TimelineScriptObject>>> loads;
  // held lists the paths that were asked for and not yet released, which makes a leaked asset
  // visible.
  std::vector<std::string> held, heard;

  LoadedTimelines() {
    hotfix<& ResourceManager::GetAssetOfKind> = [this](ResourceManager*, const ClassInfo*,
                                                       const std::string& path, const Value&) {
      held.push_back(path);
      loads[path] = make<PromiseOf<TimelineScriptObject>>();
      return Ref<Promise>(loads[path]);
    };
    hotfix<& ResourceManager::DestroyOrCancelAssetIgnoreError> =
        [this](ResourceManager*, const std::string& path, const Value&) { std::erase(held, path); };
  }
  Callback<void()> hear(const std::string& what) {
    return [this, what] { heard.push_back(what); };
  }
  // Settles the promise with a timeline of 1 s. The path must have been asked for before, because
  // at() throws otherwise.
  void arrive(const std::string& path, Director::WrapMode mode = Director::WrapMode::None) {
    auto asset = make<TimelineScriptObject>();
    asset->m_Playable = make<Timeline>();
    asset->m_Playable->setDuration(1);
    asset->m_WrapMode = mode;
    loads.at(path)->Resolve(asset);
  }
  void load(const std::string& path) {
    TimelineLoadManager::LoadPlayableDirector("owner", stage, path, hear(path + " loaded"),
                                              hear(path + " ended"), hear(path + " began"),
                                              hear("replaced"));
  }
};

TEST_F(LoadedTimelines, TellTheirEndOnce) {
  stage->add<Director>();
  for (auto mode : {Director::WrapMode::None, Director::WrapMode::Hold, Director::WrapMode::Loop}) {
    heard.clear();
    load("a");
    arrive("a", mode);
    // 3.2 s carry the looping timeline past its end three times, yet the end may be told only
    // once.
    for (int i = 0; i < 8; ++i) clock.step(0.4);
    EXPECT_THAT(heard, testing::Contains("a ended").Times(1));
    TimelineLoadManager::ClearTimeline(stage, false);
  }
}

TEST_F(LoadedTimelines, TakeTheObjectOverFromEachOther) {
  load("a");
  arrive("a");
  clock.step(0.1);
  load("b");
  // Taking over releases the asset of a at once, before b has arrived. The one replaced hears
  // "replaced" and never "ended".
  EXPECT_THAT(held, ElementsAre("b"));
  EXPECT_THAT(heard, ElementsAre("a loaded", "a began", "replaced"));
  heard.clear();
  load("c");  // before b has come
  // The promise of b is settled after c took its place. The late arrival must start nothing and
  // tell nobody.
  arrive("b");
  clock.step(0.1);
  EXPECT_THAT(heard, ElementsAre("replaced"));
  TimelineLoadManager::ClearTimeline(stage, true);
  // The same holds for a load that was cleared: c arrives, but the stage stays idle.
  arrive("c");
  clock.step(2, 3);
  EXPECT_THAT(heard, ElementsAre("replaced"));
  EXPECT_FALSE(TimelineLoadManager::IsPlaying(stage));
}

TEST_F(LoadedTimelines, InTimelinesShowTheirTargetAgain) {
  stage->add<CoroutineStarter>();
  CoroutineStarter::Instance();
  SceneObject* target = SceneObject::create("Target");
  auto clip = make<PlayTimelineAsset>();
  clip->m_Path = "inner";
  clip->m_Target.object = target;
  auto track = make<Track>();
  track->clips = {{.duration = 1, .asset = clip}};
  auto timeline = make<Timeline>();
  timeline->tracks = {track};
  auto* director = stage->add<Director>();
  // The target is hidden while its inner timeline loads. It must come back when the load fails
  // too, or a lost asset would leave it invisible for good.
  for (bool arrives : {true, false}) {
    director->play(timeline);
    clock.step(0.1);
    EXPECT_FALSE(target->isActive());
    if (arrives) {
      arrive("inner");
    } else {
      loads["inner"]->Reject(Failure(std::runtime_error("lost")));
      log.expect("lost");
    }
    clock.step(0.1);
    EXPECT_TRUE(target->isActive());
  }
}

TEST_F(LoadedTimelines, MoveWhatTheyName) {
  auto object = [&](const char* name, Vec3 place) {
    SceneObject* made = SceneObject::create(name);
    made->transform().setPosition(place);
    return made;
  };
  SceneObject* ball = object("Ball", {});
  SceneObject* runner = object("Runner", {});
  SceneObject* goal = object("Goal", {0, 10, 0});
  auto bezier = make<BezierMoveAsset4>();
  bezier->points[0].object = object("1", {0, 0, 0});
  // The missing point is left out and the curve runs through the other three. Halfway that gives
  // 0.25 * (0, 0) + 0.5 * (4, 8) + 0.25 * (8, 0) = (4, 4), as expected below.
  bezier->points[2].object = object("3", {4, 8, 0});  // nothing stands for the second one
  bezier->points[3].object = object("4", {8, 0, 0});
  bezier->m_TargetObject.object = ball;
  auto run = make<TranMoveAsset>();
  run->m_MyObject.object = runner;
  run->m_FromObject.object = object("Start", {0, 0, 0});
  run->m_ToObject.object = goal;
  auto event = make<EventTriggerAsset>();
  event->EventName = "bell";
  auto track = make<Track>();
  track->clips = {{.duration = 1, .asset = bezier},
                  {.duration = 1, .asset = run},
                  {.duration = 1, .asset = event}};
  auto timeline = make<Timeline>();
  timeline->tracks = {track};
  LuaNotifyHandler::m_notifyCallback = make<LuaNotifyHandler>();
  LuaNotifyHandler::m_notifyCallback->TimelinePlayableEvent_OnTriggerEvent =
      [this](const std::string& name, bool starts, Object*) {
        heard.push_back(name + (starts ? " on" : " off"));
      };
  auto* director = stage->add<Director>();
  director->play(timeline);
  // The first step only begins the timeline at 0, so the 0.5 after it lands exactly in the middle.
  clock.step(0.1);
  clock.step(0.5);
  EXPECT_EQ(ball->transform().position(), Vec3(4, 4, 0));
  EXPECT_EQ(runner->transform().position(), Vec3(0, 5, 0));
  // Going back within the clip may neither switch the event off nor switch it on a second time.
  director->setTime(0.2);  // a jump is no end
  clock.step(0.1);
  EXPECT_THAT(heard, ElementsAre("bell on"));
  // The goal is moved during the run, and the runner has to end at its new place, 20, so the
  // target isn't fixed at the start.
  goal->transform().setPosition({0, 20, 0});
  clock.step(0.5, 3);
  EXPECT_EQ(ball->transform().position(), Vec3(8, 0, 0));
  EXPECT_EQ(runner->transform().position(), Vec3(0, 20, 0));
  EXPECT_THAT(heard, ElementsAre("bell on", "bell off"));
  // The callback is static and captures this fixture, so it has to go before the fixture does.
  LuaNotifyHandler::m_notifyCallback = nullptr;
}

TEST_F(LoadedTimelines, MoveCardsWhoseWindowAndHandMove) {
  auto object = [](const char* name, SceneObject* parent, Vec3 place) {
    SceneObject* made = SceneObject::create(name, &parent->transform());
    made->transform().setLocalPosition(place);
    return made;
  };
  const Ref<SceneObject> window = SceneObject::create("Window");
  SceneObject* hand = object("Hand", window, {5, 0, 0});
  SceneObject *card = object("Card", hand, {}), *other = object("Card", hand, {});
  auto move = make<BezierMoveAsset3>();
  // The points stand at 0, 4 and 8 inside the window, so halfway along the curve is 4, the same as
  // on the straight way of the other card.
  for (int i = 0; i < 3; ++i) move->points[i].object = object("Point", window, {4.f * i, 0, 0});
  move->m_TargetObject.object = card;
  auto run = make<TranMoveAsset>();
  run->m_MyObject.object = other;
  run->m_FromObject = move->points[0];
  run->m_ToObject = move->points[2];
  auto track = make<Track>();
  track->clips = {{.duration = 1, .asset = move}, {.duration = 1, .asset = run}};
  auto timeline = make<Timeline>();
  timeline->tracks = {track};
  auto expectCardsAt = [&](float x) {
    EXPECT_EQ(card->transform().position(), Vec3(x, 0, 0));
    EXPECT_EQ(other->transform().position(), Vec3(x, 0, 0));
  };
  auto* director = stage->add<Director>();
  // At scale 0 all world positions in the window coincide and can't be turned back into local
  // ones. A way worked out from them at the start would be lost.
  window->transform().setLocalScale(Vec3(0));  // it opens by growing
  director->play(timeline);
  clock.step(0.1);
  window->transform().setLocalScale(Vec3(2));
  // Moving the hand must not carry the cards along, although they are its children: halfway is 4
  // in the window, which its scale of 2 makes 8 in the world.
  hand->transform().setLocalPosition({50, 0, 0});
  clock.step(0.5);
  expectCardsAt(8);

  window->transform().setLocalScale(Vec3(0));  // it closes by shrinking, and opens again
  // The timeline ends while the scale is 0. The cards must still hold a usable local place then,
  // so that reopening shows them at 8 * 2 = 16.
  clock.step(0.5, 2);
  EXPECT_FALSE(director->isPlaying());
  window->transform().setLocalScale(Vec3(2));
  expectCardsAt(16);

  director->play(timeline);
  clock.step(0.1);
  clock.step(0.5);
  // The cards leave the window before it is destroyed together with the points of their way. The
  // running clips must then leave them where they are, at 8.
  for (SceneObject* taken : {card, other}) taken->transform().setParent(nullptr);
  destroyNow(window);
  clock.step(0.1);
  expectCardsAt(8);
}

TEST_F(LoadedTimelines, MoveCardsWithoutAWayToTheMiddleOfTheWorld) {
  SceneObject* hand = SceneObject::create("Hand");
  hand->transform().setLocalPosition({5, 0, 0});
  SceneObject* card = SceneObject::create("Card", &hand->transform());
  auto move = make<BezierMoveAsset3>();
  move->m_TargetObject.object = card;
  auto track = make<Track>();
  track->clips = {{.duration = 1, .asset = move}};
  auto timeline = make<Timeline>();
  timeline->tracks = {track};
  stage->add<Director>()->play(timeline);
  clock.step(0.1);
  // Without points the card goes to the world's origin. Had it merely stayed in its hand, it would
  // be at 5.
  EXPECT_EQ(card->transform().position(), Vec3(0));
}

// The seat is being turned over, and the timeline ends when it is seen from the side.
TEST_F(LoadedTimelines, PutCardsIntoSeatsThatAreTurnedOver) {
  SceneObject* table = SceneObject::create("Table");
  SceneObject* seat = SceneObject::create("Seat", &table->transform());
  SceneObject* hand = SceneObject::create("Hand", &seat->transform());
  SceneObject* card = SceneObject::create("Card", &hand->transform());
  SceneObject* place = SceneObject::create("Place", &table->transform());
  place->transform().setLocalPosition({100, 50, 0});
  for (SceneObject* turned : {seat, hand}) turned->transform().setLocalEuler({0, 0, 20});
  auto run = make<TranMoveAsset>();
  run->m_MyObject.object = card;
  run->m_FromObject.object = SceneObject::create("Deck", &table->transform());
  run->m_ToObject.object = place;
  auto track = make<Track>();
  track->clips = {{.duration = 1, .asset = run}};
  auto timeline = make<Timeline>();
  timeline->tracks = {track};
  stage->add<Director>()->play(timeline);
  clock.step(0.1);
  // With an x scale of 0 the seat's transform has no inverse, and the run ends in just this state,
  // as 1.8 s outlast the clip of 1 s.
  seat->transform().setLocalScale({0, 1, 1});
  clock.step(0.6, 3);
  // The place is about 112 away from the table's origin. Dividing by a scale near 0 would give a
  // far larger local position, and a NaN would fail the comparison too.
  EXPECT_LT(glm::length(card->transform().localPosition()), 200);
}

}  // namespace
}  // namespace kvrn
