// The sample content, played by touch.
#include <gtest/gtest.h>

#include "cards/card_render_object.h"
#include "cards/card_table.h"
#include "cards/new_card_resource_manager.h"
#include "core/script/lua_host_manager.h"
#include "dlc/dlc_mgr.h"
#include "engine/base/folders.h"
#include "engine/base/settings.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/frame/frame.h"
#include "engine/render/camera.h"
#include "engine/render/particle_system.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene.h"
#include "engine/sound/sound_mixer.h"
#include "engine/sound/sound_source.h"
#include "launch/launch_start.h"
#include "media/sound/new_sound_manager.h"
#include "media/sound/sound_event.h"
#include "platform/stand_in/java_answers.h"
#include "resources/record_res_usage_manager.h"
#include "support/captured_log.h"
#include "support/screen.h"
#include "support/test_clock.h"
#include "support/test_data.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

using namespace engine;

// Starts the sample as a player would, on a screen of the given width and height, and leaves the
// test with the table in play. Tests act through touch() and keys, and read the result from the
// scene, so time has to pass with wait() before a result can be seen.
struct SampleTest : testing::TestWithParam<std::pair<int, int>> {
  CapturedLog log;
  TestClock clock;
  Screen screen{GetParam().first, GetParam().second};

  SampleTest() {
    // Both folders have to be set before startLaunch(), which looks for the content and keeps its
    // files there.
    folders.persistentData = temporaryFolder();
    folders.streamingAssets = buildFolder() + "/sample";
    answerJavaCalls();
    startLaunch();
    // Gives the first card up to 400 * 0.05 = 20 seconds to appear.
    for (int i = 0; i < 400 && !findComponent<CCardRenderObject>(); ++i) wait(0.05);
    // The first card that is seen has its pictures.
    EXPECT_EQ(NewCardResourceManager::Instance()->GetLoadStatus("Default"), LoadStatus::Loaded);
    wait(1);
    EXPECT_TRUE(isLaunched());
    wait(2);
    // The tests look at what is logged after the launch.
    log.take();
  }

  // Whole steps of 0.05 seconds: wait(1) makes 20. A remainder is dropped, so a shorter time than
  // one step does nothing.
  void wait(double seconds) { clock.step(0.05, static_cast<int>(seconds / 0.05)); }
  // The pause lets the game see the touch in a frame of its own and move the card before the next
  // one.
  void touch(TouchPhase phase, Vec2 place) {
    Input::feedTouch(1, phase, place);
    wait(0.3);
  }

  static Transform& part(const std::string& path) {
    // Looked up anew each time. The path has to exist, as the result is used without a check.
    return *findComponent<CardTable>()->transform().find(path);
  }
  static Transform& hand() { return part("Seat/Hand"); }
  static Transform& hud(const char* path) {
    // The window with the id 2 must be loaded, since at() throws otherwise.
    return *UIManager::instance->m_dicLoaded.at(2)->transform().find(path);
  }
  // What plays now.
  static std::string sounds() {
    std::string names;
    for (Component* source : findComponents(classOf<SoundSource>())) {
      auto* sound = static_cast<SoundSource*>(source);
      if (!sound->isPlaying()) continue;
      // Keeps what follows the last slash. Without a slash rfind gives npos, and npos + 1 is 0, so
      // the whole path stays.
      const std::string path = sound->object().get<SoundEvent>()->soundResPath();
      names += path.substr(path.rfind('/') + 1) + " ";
    }
    return names;
  }
  static std::string count() { return hud("Count").object().get<Label>()->text(); }
  // On the left side, which no other card covers.
  static Vec2 placeOf(const Transform& card) {
    return Vec2(Camera::main()->worldToScreen(card.pointToWorld({-0.17f, 0, 0})));
  }
  static float bendOf(const Transform& card) {
    return card.object().get<CCardRenderObject>()->GetBlendSharp(1);
  }
  // Tests the four corners of a card that lies in its x and z plane, 0.23 to each side and 0.32 up
  // and down from its middle. One corner outside is enough for false.
  static bool isOnScreen(const Transform& card) {
    const Rect all{0, 0, float(Device::screenWidth), float(Device::screenHeight)};
    for (Vec2 corner : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)}) {
      Vec3 point = card.pointToWorld(Vec3(corner.x * 0.23f, 0, corner.y * 0.32f));
      if (!all.contains(Vec2(Camera::main()->worldToScreen(point)))) return false;
    }
    return true;
  }
};

TEST_P(SampleTest, PlaysTheCardThatIsTapped) {
  ASSERT_EQ(hand().childCount(), 7);
  EXPECT_EQ(count(), "7 cards in hand");
  EXPECT_NE(findComponent<PointerEvents>()->object().scene(), &Scene::active())
      << "another scene would hear no touches";
  for (int i = 0; i < 7; ++i) EXPECT_TRUE(isOnScreen(*hand().child(i))) << i;
  EXPECT_TRUE(isOnScreen(*part("Deck").child(0)));

  // One that the finger slides off stays in the hand.
  const Transform& card = *hand().child(2);
  // Kept from before the card rises: the finger stays at this place, and the card is expected to
  // come back to it.
  const Vec2 place = placeOf(card);
  touch(TouchPhase::Began, place);
  EXPECT_GT(placeOf(card).y, place.y + 20);
  EXPECT_GT(bendOf(card), 50);
  // A corner of the screen, away from the card, so that letting go there doesn't play it.
  touch(TouchPhase::Moved, {5, 5});
  touch(TouchPhase::Ended, {5, 5});
  EXPECT_NEAR(placeOf(card).y, place.y, 1);
  EXPECT_EQ(bendOf(card), 0);

  touch(TouchPhase::Began, place);
  touch(TouchPhase::Ended, place);
  wait(0.5);
  // The same card object has moved to another parent, so the reference from above still holds.
  ASSERT_EQ(card.parent(), &part("Middle"));
  EXPECT_TRUE(isOnScreen(card));
  EXPECT_EQ(count(), "6 cards in hand");
  const SceneObject* effect = findObject("Landed(Clone)");
  ASSERT_TRUE(effect);
  EXPECT_TRUE(effect->getBelow<ParticleSystem>()->isPlaying());
  // The music goes on beside the sound of the landing, and nothing else plays.
  EXPECT_EQ(sounds(), "Music.ogg Land.wav ");

  // It comes back when it is touched there.
  touch(TouchPhase::Began, placeOf(card));
  touch(TouchPhase::Ended, placeOf(card));
  EXPECT_EQ(card.parent(), &hand());
  EXPECT_EQ(count(), "7 cards in hand");

  // Windows are drawn by their own camera, so the button's place on the screen comes from that one
  // and not from the camera of the table.
  const Vec2 button(
      UIManager::instance->MainCamera->worldToScreen(hud("Deal").pointToWorld({-20, -20, 0})));
  touch(TouchPhase::Began, button);
  // Fed without touch() and its pause, so that the loop below sees the cards' way back from its
  // first moments.
  Input::feedTouch(1, TouchPhase::Ended, button);
  for (int i = 0; i < 36; ++i) {
    wait(0.05);
    int onDeck = 0;
    for (const auto* returned : part("Deck").object().getAllBelow<CCardRenderObject>()) {
      // Counts a card as lying on the deck when it is less than 0.1 from the deck's origin.
      onDeck += glm::length(returned->transform().localPosition()) < 0.1f;
    }
    EXPECT_LE(onDeck, 3) << "their shadows add up";
  }
  EXPECT_EQ(hand().childCount(), 7);
  EXPECT_EQ(count(), "7 cards in hand");
  EXPECT_EQ(part("Middle").childCount(), 0);

  // The phone is turned.
  Device::screenChanged(GetParam().second, GetParam().first);
  wait(0.5);
  for (int i = 0; i < 7; ++i) EXPECT_TRUE(isOnScreen(*hand().child(i))) << i;
  EXPECT_TRUE(isOnScreen(*part("Deck").child(0)));
}

TEST_P(SampleTest, PraisesWhoeverPlaysAllCards) {
  // The hand closes up after each card, so child 0 is another one each time. The loop ends because
  // each tap plays a card; one that stays would be tapped forever.
  while (hand().childCount() > 0) {
    // At its lower end: the card rises, and the finger stays.
    const Transform& card = *hand().child(0);
    // -0.29 is just inside the card's edge at -0.32.
    const Vec2 place(Camera::main()->worldToScreen(card.pointToWorld({-0.17f, 0, -0.29f})));
    touch(TouchPhase::Began, place);
    touch(TouchPhase::Ended, place);
  }
  wait(0.3);
  EXPECT_EQ(hud("Praise").object().get<FadeGroup>()->alpha(), 1);
  EXPECT_NE(sounds().find("Praise.wav"), std::string::npos);
  // The praise has to fade by itself, without a touch.
  wait(2.5);
  EXPECT_EQ(hud("Praise").object().get<FadeGroup>()->alpha(), 0);
}

TEST_P(SampleTest, HasSettings) {
  // Taps the middle of a widget in the given window, moved by aside. The shift is added in the
  // widget's own coordinates, so it fits whatever size the screen has.
  auto tap = [&](int window, const char* path, Vec2 aside = {}) {
    const Transform& widget = *UIManager::instance->m_dicLoaded.at(window)->transform().find(path);
    const Vec2 middle = widget.rect()->rectangle().center() + aside;
    const Vec2 place(
        UIManager::instance->MainCamera->worldToScreen(widget.pointToWorld(Vec3(middle, 0))));
    touch(TouchPhase::Began, place);
    touch(TouchPhase::Ended, place);
  };
  // Closed on its way, the window doesn't come.
  LuaHostManager::DoLuaScript(
      "local Windows = require 'Windows'\n"
      "Windows.open('Settings', require 'Settings')\n"
      "Windows.close 'Settings'");
  // Long enough for a window that was still loading to appear in spite of its closing.
  wait(0.5);
  EXPECT_FALSE(UIManager::IsLoaded(3));
  tap(2, "Settings");
  ASSERT_TRUE(UIManager::IsLoaded(3));
  tap(3, "Panel/Volume");
  auto* sound = NewSoundManager::Inst.get();
  // A tap on the middle of the slider must reach the mixer itself, not just the picture of the
  // slider.
  EXPECT_LT(sound->SoundMixerGroup()->mixer->get("global_volume"), -3);
  const char* list = "Panel/CardBacks/CardBacks(Clone)/List";
  // 143 above the middle of the list lies its first row, and 142 below it the last one that is
  // seen.
  tap(3, list, {0, 143});
  EXPECT_EQ(CardTable::bgPath, "custom_card_pile_1");
  EXPECT_EQ(CCardRenderObject::bgPath, "custom_card_back_face_1");
  // The last row fetches a content package, which brings two more.
  tap(3, list, {0, -142});
  // The package counts once it has been checked as valid, which takes an unknown number of steps.
  ASSERT_TRUE(
      clock.stepUntil([] { return DLCMgr::CheckValid("backs") == DLC_CheckValid_Result::Valid; }));
  wait(0.5);
  // The same place as before, but the list has grown by now: the tap chooses back 4 instead of
  // starting a download.
  tap(3, list, {0, -142});
  EXPECT_EQ(CCardRenderObject::bgPath, "custom_card_back_face_4");
  wait(0.5);
  // Covers everything since the launch, including the window that was closed early and the
  // download.
  for (const std::string& line : log.take()) {
    EXPECT_FALSE(line.starts_with("Error") || line.starts_with("Exception")) << line;
  }
  tap(3, "Panel/Done");
  EXPECT_FALSE(UIManager::IsLoaded(3));

  // The phone's back button closes them, too, and then leaves the game.
  auto goBack = [&] {
    Input::feedKey(Key::Escape, true);
    Input::feedKey(Key::Escape, false);
    wait(0.1);
  };
  tap(2, "Settings");
  ASSERT_TRUE(UIManager::IsLoaded(3));
  goBack();
  EXPECT_FALSE(UIManager::IsLoaded(3));
  // One press must do one thing: the first closes the window and may not leave the game as well.
  EXPECT_FALSE(FrameLoop::quitting());
  goBack();
  EXPECT_TRUE(FrameLoop::quitting());

  // The next start knows them.
  LuaHostManager::DoLuaScript(
      "function Kept() package.loaded.Saved = nil; return require('Saved').back end");
  // Removing the module from package.loaded makes require run it again, so the answer comes from
  // what was saved and not from memory.
  EXPECT_EQ(LuaHostManager::Ask("Kept").number(), 4);
}

TEST_P(SampleTest, ShowsTestersTheirPanel) {
  Input::feedKey(Key::F2, true);
  wait(0.3);
  const SceneObject* panel = findObject("QAPanel");
  ASSERT_TRUE(panel);
  EXPECT_TRUE(panel->isActive());
  // Four fingers held down at the same time close the panel, which has no need of a key then.
  for (int finger = 0; finger < 4; ++finger) Input::feedTouch(finger, TouchPhase::Began, {5, 5});
  wait(0.3);
  EXPECT_FALSE(panel->isActive());
}

INSTANTIATE_TEST_SUITE_P(Screens, SampleTest,
                         testing::Values(std::pair(960, 540),    // a monitor
                                         std::pair(1200, 540),   // a phone
                                         std::pair(720, 540),    // a tablet
                                         std::pair(540, 720),    // which is held upright
                                         std::pair(540, 540),    // a phone that unfolds
                                         std::pair(540, 960)));  // like this phone

// Needs no launch: the records are used directly, with just the folders set.
TEST(Sample, RecordsWhichBundlesAreUsed) {
  CapturedLog log;
  folders.persistentData = temporaryFolder();
  folders.streamingAssets = buildFolder() + "/sample";
  auto* records = RecordResUsageManager::Instance();
  records->Init();
  records->RecordResourceUsage("assets/res/start.assetbundle");
  // Losing the focus is what writes the records into the settings, as a phone may end a program in
  // the background without a further word.
  records->onFocus(false);
  EXPECT_TRUE(settings().has("RecordResUsagePrefsKey"));
}

}  // namespace
}  // namespace kvrn
