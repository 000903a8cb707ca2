/*
 * Plays a short film through the widget manager and through the intro, and judges the outcome by
 * rendered pixels, log lines and the number of render targets still taken. VideoTest builds a
 * window and puts the film where the manager looks for it; IntroTest extends it with the picture,
 * buttons and player that the intro needs. The tests drive time by stepping the clock, and much of
 * what they check shows only after a step. TargetPool::takenCount() is one count for everything
 * that plays, so 0 after a teardown means that no target was left behind.
 */
#include <gmock/gmock.h>

#include "app/app_client.h"
#include "core/helpers/utilities.h"
#include "core/time/coroutine_starter.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/settings.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/clip_rect.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "engine/render/textures/sprite.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"
#include "launch/patch/patch_mgr.h"
#include "media/sound/full_screen_video_controller.h"
#include "media/sound/video_intro_manager.h"
#include "media/sound/video_play_manager.h"
#include "platform/native_utility.h"
#include "support/captured_log.h"
#include "support/screen.h"
#include "support/test_clock.h"
#include "support/test_data.h"
#include "ui/controls/key_info.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// The video lasts for 1 s: its upper half is red, then blue.
struct VideoTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  Screen screen{200, 100};
  SceneObject* window = SceneObject::create("window");
  const std::string file = testData("engine/video/red_blue.mp4");

  VideoTest() {
    folders.persistentData = temporaryFolder();
    makeFolder(PatchMgr::MediaPath());
    copyFile(file, PatchMgr::MediaPath() + "film.mp4");
    window->add<Canvas>();
    // Clears the sprite at once and never calls the callback, so no test waits for a sprite to
    // load. Assigning to the same hotfix again replaces this one, as the test of late arrivals
    // does.
    hotfix<& UIManager::Motor_QGUIImageLoadSpriteNew> =
        [](Object* image, const std::string&, const Value&, const Callback<void(bool)>&) {
          static_cast<Image*>(image)->setSprite(nullptr);
        };
  }
  // The body of a destructor runs before the members go, so the objects are destroyed while the
  // log, clock and screen still exist.
  ~VideoTest() override { LifeCycle::destroyAll(); }

  // Hangs a new object below the window, so hiding or destroying the window takes the part with
  // it. A part that has a rect gets the size of the screen, 200 by 100.
  template <class T>
  T* addPart(const std::string& name) {
    SceneObject* part = SceneObject::create(name, &window->transform());
    T* added = part->add<T>();
    if (auto* rect = part->transform().rect()) rect->setSize({200, 100});
    return added;
  }
  // Steps until the pixel in the film's upper half is red, and returns false if that never
  // happens. The limits are loose because decoded colours aren't exact; white fails on green and
  // blue, the film's later blue on red.
  bool becomesRed() {
    return clock.stepUntil([&] {
      const Color32 top = screen.pixel(100, 75);
      return top.r > 200 && top.b < 60 && top.g < 60;
    });
  }
};

TEST_F(VideoTest, PlaysInWidgets) {
  SceneObject::create("starter")->add<CoroutineStarter>();
  auto* manager = SceneObject::create("videos")->add<VideoPlayManager>();
  manager->rtShader = Shader::find("UI/Default");
  auto* image = addPart<Image>("image");
  clock.step(0.1);
  // Whatever is hidden when its video is loaded shows it later.
  window->setActive(false);
  VideoPlayManager::Inst()->LoadVideo(image, "film.mp4", 64, 32);
  window->setActive(true);
  clock.step(0);
  EXPECT_TRUE(clock.stepUntil([&] {
    // The expectation sits inside the condition, so it is checked on every look until playback
    // starts, not just at the end. White has a green of 255, whereas black and red both stay below
    // 60.
    EXPECT_LT(screen.pixel(100, 75).g, 60);  // never white
    return image->object().get<VideoPlayer>()->isPlaying();
  }));
  EXPECT_GT(screen.pixel(100, 75).r, 200);
  Texture* texture = image->mainTexture();
  EXPECT_EQ(texture->width(), 64);
  EXPECT_FALSE(image->object().get<VideoPlayer>()->hasSound);

  auto own = make<Material>(Shader::find("UI/Default"));
  // A second load for the same image keeps the texture it has: the material ends up with the very
  // texture made for 64 by 32, although 10 by 10 is asked for here.
  manager->LoadVideoByMaterial(image, own, "film.mp4", 10, 10);
  EXPECT_TRUE(becomesRed());
  EXPECT_EQ(own->mainTexture(), texture);

  manager->DestroyVideo(&image->object());
  // The component is looked for only after a step, since its removal may wait for the end of the
  // frame.
  clock.step(0.1);
  EXPECT_FALSE(image->object().get<VideoPlayer>());
  EXPECT_EQ(TargetPool::takenCount(), 0);
  // The second load comes while the first player may still be waiting for its removal. It mustn't
  // settle for that one, or the step would leave the image without a player.
  manager->LoadVideo(image, "film.mp4", 10, 10);
  manager->DestroyVideo(&image->object());
  manager->LoadVideo(image, "film.mp4", 10, 10);  // in the same frame
  clock.step(0.1);
  EXPECT_TRUE(image->object().get<VideoPlayer>());
  // Here nobody calls DestroyVideo(), so the dying object itself has to give its target back.
  destroyNow(&image->object());
  EXPECT_EQ(TargetPool::takenCount(), 0);

  // A window that closes before it was shown.
  window->setActive(false);
  manager->LoadVideo(addPart<Image>("hidden"), "film.mp4", 10, 10);
  // The target is taken at loading, even for a widget in a hidden window. It must therefore come
  // back although the part was never active.
  EXPECT_EQ(TargetPool::takenCount(), 1);
  destroyNow(window);
  EXPECT_EQ(TargetPool::takenCount(), 0);
  manager->LoadVideo(nullptr, "film.mp4", 10, 10);
  log.expect("Error: VideoPlayManager: there is no image");
}

TEST_F(VideoTest, OfAWidgetLeavesNothingThatArrivesLater) {
  SceneObject::create("starter")->add<CoroutineStarter>();
  std::function<void()> emptyArrives;
  // Stands for a slow loader: it only stores what would happen on arrival, and the test decides
  // when that is. The stored step sets a sprite only if its request is still the latest one for
  // this object and name.
  hotfix<& UIManager::Motor_QGUIImageLoadSpriteNew> =
      [&](Object* object, const std::string& name, const Value&, const Callback<void(bool)>&) {
        auto* image = static_cast<Image*>(object);
        emptyArrives = [image, request = LatestRequest(image->object(), name)] {
          if (request.isLatest()) image->setSprite(make<Sprite>());
        };
      };
  auto* image = addPart<Image>("image");
  auto* manager = SceneObject::create("videos")->add<VideoPlayManager>();
  manager->LoadVideoByMaterial(image, make<Material>(), "film.mp4", 10, 10);
  manager->DestroyVideo(&image->object());
  const Ref<Sprite> own = make<Sprite>();
  image->setSprite(own);
  // Calling an empty std::function throws, so this also proves that the load asked for a sprite.
  // By now the request must be outdated, or the late sprite would replace the image's own.
  emptyArrives();
  EXPECT_EQ(image->sprite(), own);
}

TEST_F(VideoTest, OfAWidgetIsNeverWhite) {
  SceneObject::create("starter")->add<CoroutineStarter>();
  auto* manager = SceneObject::create("videos")->add<VideoPlayManager>();
  manager->rtShader = Shader::find("UI/Default");
  auto* list = addPart<Image>("list");
  // The list behind the image is black, so a green value above 60 can't come from the background.
  list->setColor({0, 0, 0, 1});
  list->object().add<ClipRect>();
  auto* image = addPart<Image>("image");
  image->transform().setParent(&list->transform());
  clock.step(0.1);
  VideoPlayManager::Inst()->LoadVideo(image, "film.mp4", 64, 32);
  clock.step(0);
  EXPECT_TRUE(clock.stepUntil([&] {
    EXPECT_LT(screen.pixel(100, 75).g, 60);  // never white
    return image->object().get<VideoPlayer>()->isPlaying();
  }));
}

// Runs the intro of a new device, and hears what the client reports of it.
struct IntroTest : VideoTest {
  // The base class is built before these members, so addPart() already finds the window.
  RawImage* picture = addPart<RawImage>("picture");
  Button *skip = addPart<Button>("skip"), *tips = addPart<Button>("tips");
  VideoIntroManager* intro = VideoIntroManager::Instance();
  FullScreenVideoController* player = nullptr;

  IntroTest() {
    hotfix<& Utilities::IsEvtq> = [] { return false; };
    player = SceneObject::create("player")->add<FullScreenVideoController>();
    // The picture starts hidden, so red can appear on the screen only if ShowIntro() activates it.
    picture->object().setActive(false);
  }
  RoutineHandle show(const std::string& path) {
    return startRoutine(*player,
                        intro->ShowIntro(&picture->object(), picture, path, 64, 32, skip, tips));
  }
  // Returns the reports logged since the last call, because take() also empties the log. The
  // searched text with its closing space is 22 characters long, so what remains is the JSON alone.
  std::vector<std::string> reports() {
    std::vector<std::string> found;
    for (const std::string& line : log.take()) {
      const size_t at = line.find("client_app_play_video ");
      if (at != line.npos) found.push_back(line.substr(at + 22));
    }
    return found;
  }
};

TEST_F(IntroTest, ComesOnceAndCanBeSkipped) {
  EXPECT_TRUE(intro->NeedPlayIntro());
  const RoutineHandle running = show(file);
  // The intro counts as played from its start, not its end, so breaking it off doesn't bring it
  // back.
  EXPECT_FALSE(intro->NeedPlayIntro());
  EXPECT_EQ(Device::sleepTimeout, -1);
  EXPECT_TRUE(becomesRed());
  EXPECT_THAT(reports(), ElementsAre(R"({"path":"red_blue.mp4","action":"Begin","time":"0",)"
                                     R"("type":"OpenScene"})"));

  player->onFocus(false);
  EXPECT_TRUE(player->IsPaused());
  EXPECT_THAT(reports(), ElementsAre(R"({"path":"red_blue.mp4","action":"OnPause","time":"0",)"
                                     R"("event_type":"OpenScene"})"));
  // 32 steps of 0.1 s are 3.2 s, far more than the film's 1 s. A paused intro must outlast them.
  clock.step(0.1, 32);
  EXPECT_FALSE(running->ended());

  tips->click->raise();
  EXPECT_TRUE(skip->object().isActive());
  skip->click->raise();
  // The click is acted on when the routine next runs, and a step without any time is enough for
  // that.
  clock.step(0);
  EXPECT_TRUE(running->ended());
  EXPECT_FALSE(picture->object().isActive());
  EXPECT_FALSE(player->Valid);
  EXPECT_EQ(TargetPool::takenCount(), 0);
  // The time of 4 is longer than the whole film, so it counts the pause too and isn't the position
  // in the film.
  EXPECT_THAT(reports(), ElementsAre(R"({"path":"red_blue.mp4","action":"End","time":"4",)"
                                     R"("type":"OpenScene","skipVideo":"True"})"));
  EXPECT_TRUE(show(file)->ended());
  EXPECT_THAT(reports(), ElementsAre());
}

TEST_F(IntroTest, EndsWithTheVideoOrWithoutOne) {
  for (const std::string& path : {file, std::string("/nowhere/film.mp4")}) {
    // Without this the second pass would find the intro already played, and the routine would end
    // at once with no reports.
    settings().remove(VideoIntroManager::KEY_LAST_PLAY_INTRO_VERSION);
    const RoutineHandle running = show(path);
    EXPECT_TRUE(clock.stepUntil([&] { return player->IsPlaying() || running->ended(); }));
    // 1.2 s outlast the film of 1 s. A missing file must end the routine as well, and it too
    // yields two reports.
    clock.step(0.1, 12);
    EXPECT_TRUE(running->ended());
    EXPECT_EQ(reports().size(), 2u);
  }
  // Whoever ends the routine ends the video.
  settings().remove(VideoIntroManager::KEY_LAST_PLAY_INTRO_VERSION);
  const RoutineHandle running = show(file);
  EXPECT_TRUE(player->Valid);
  stopRoutine(running);
  EXPECT_FALSE(player->Valid);
}

// What scripts make of the player's methods and fields.
TEST_F(IntroTest, ThePlayerLeavesTheVideoAloneWhenItGoes) {
  auto* video = player->object().get<VideoPlayer>();
  int finished = 0;
  // Clears Valid right after starting, as a script could. Cleaning up mustn't depend on that
  // field, or the second begin() would leave the first handler attached and the end would be
  // counted twice.
  auto begin = [&] {
    player->Initialize(
        picture, file, 64, 32, {}, [&](bool) { ++finished; }, "");
    player->Play();
    player->Valid = false;
  };
  begin();
  begin();
  EXPECT_EQ(video->endReached.size(), 1u);
  EXPECT_TRUE(clock.stepUntil([&] { return player->IsPlaying(); }));
  clock.step(0.1, 12);
  EXPECT_EQ(finished, 1);

  const RoutineHandle running = show(file);
  // With DestroyVideo() throwing, both stopping the routine and destroying the player log the
  // error. The handlers must be detached all the same, since they would otherwise call into a
  // player that is gone.
  hotfix<& FullScreenVideoController::DestroyVideo> = [](FullScreenVideoController*) {
    throw std::runtime_error("a bad fix");
  };
  stopRoutine(running);
  log.expect("a bad fix");
  // Only the controller is destroyed here, not its object, so the video beside it can still be
  // examined.
  destroyNow(player);
  log.expect("a bad fix");
  EXPECT_TRUE(video->started.empty() && video->failed.empty() && video->endReached.empty());
}

// The setting is the same for all four cases, so the answers differ by id and language alone. "a7"
// passes and "a8" doesn't, while "7a" shows that the 7 counts by its place and not by merely
// occurring.
TEST_F(IntroTest, HasAnotherRule) {
  settings().set("KEY_IS_LOCAL_DATA_EMPTY", 1);
  struct Case {
    const char* uuid;
    const char* language;
    bool needed;
  };
  for (auto [uuid, language, needed] :
       {Case{"a7", "EN", true}, {"a8", "EN", false}, {"7a", "EN", false}, {"a0", "FR", false}}) {
    hotfix<& Utilities::GetSystemLanguage> = [=] { return language; };
    hotfix<& NativeUtility::LoadUUIDFromLocal> = [=] { return uuid; };
    // Drops the id held from the case before, so that the replaced loader is asked again.
    CAppClient::ClearLocalUUID();
    Value answer;
    callMethod(*intro, "NeedPlayIntroOverSea", {}, &answer);
    EXPECT_EQ(answer, Value(needed)) << uuid << language;
  }
}

}  // namespace
}  // namespace kvrn
