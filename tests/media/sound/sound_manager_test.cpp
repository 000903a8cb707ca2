/*
 * Checks the sound manager from the request for a sound to its end: loading, the two music
 * channels, fades, limits, reuse of players and the clips kept in memory. Requests go through the
 * free or the limited group, load results and ends come back as texts in one list, and volumes are
 * read from the mixer's parameters in decibels. A load needs a step before its result is there,
 * and a test can hold one back to change the order of events.
 */
#include "media/sound/new_sound_manager.h"

#include <gmock/gmock.h>

#include "app/app_client.h"
#include "core/local_data.h"
#include "core/script/lua_host_manager.h"
#include "dlc/dlc_core.h"
#include "engine/base/files.h"
#include "engine/content/load_gate.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"
#include "media/sound/sound_cache_manager.h"
#include "media/sound/sound_event.h"
#include "media/sound/sound_group.h"
#include "resources/bundles_fixture.h"
#include "resources/resource_manager.h"
#include "support/tone.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;

// The first two are sound types, and Play2DSound refuses 3 as a type. kNormal is a priority: a
// sound of priority 0 has to give way before one of 1.
constexpr int kMusic = 1, kSfx = 2, kNormal = 1;

// Clips of a second: "A" and "B" are in one bundle, all others have one each.
struct SoundsTest : Bundles {
  const Ref<SoundMixer> mixer = make<SoundMixer>();
  std::vector<std::string> heard;  // of ends and loads, by the sounds' handles
  NewSoundManager* manager;
  SoundGroup *free, *limited;

  // The clips are packed before the resource manager starts, and the manager gets its mixer groups
  // before any sound is played. The groups are fetched last, from the manager that was just made.
  SoundsTest() {
    DLCCore::setDlcSwitch(false);  // all content is there
    LuaHostManager::CreateLuaEnv();
    CAppClient::Inst = make<CAppClient>();
    CAppClient::Inst->m_LocalData = make<LocalData>();
    const std::string file = temporaryFolder() + "/tone.wav";
    replaceFile(file, tone(1));
    Json list;
    auto add = [&](const std::string& bundle, const std::string& name) {
      list[bundle]["assets"].push_back({{"name", name}, {"file", file}});
    };
    add("both", "assets/a.wav");
    add("both", "assets/b.wav");
    // Twenty-one clips are one more than KeepsTheClipsPlayedLast expects to stay in memory.
    for (int i = 0; i < 21; ++i) add(clip(i) + ".assetbundle", clip(i));
    pack(list, {{{"assets/a.wav", "assets/b.wav"}, "both"}});
    ResourceManager::Instance()->Initialize(true);

    setField(*mixer, "parameters",
             Dict{{"global_volume", 0.f},
                  {"volume", 0.f},
                  {"volume_music0", 0.f},
                  {"volume_music1", 0.f},
                  {"threshold_music1", 0.f}});
    manager = SceneObject::create("Sounds")->add<NewSoundManager>();
    for (const char* group : {"Master", "Music0", "Music1", "Sound"}) {
      auto made = make<MixerGroup>();
      made->mixer = mixer;
      // The fields are reached by name, for example m_Music0AudioMixerGroup. All four groups share
      // the one mixer, so the tests can read every level in one place.
      setField(*manager, std::string("m_") + group + "AudioMixerGroup", made);
    }
    manager->RegLuaGlobalFunctions([this](int32_t handle) { note("end", handle); });
    free = NewSoundManager::freeSoundGroup();
    limited = NewSoundManager::limitSoundGroup();
  }
  // The scene goes first, while the Lua environment still exists.
  ~SoundsTest() override {
    LifeCycle::destroyAll();
    LuaHostManager::DisposeLuaEnv();
  }

  static std::string clip(int number) { return "assets/" + std::to_string(number) + ".wav"; }
  void note(const std::string& what, int handle) {
    heard.push_back(what + " " + std::to_string(handle));
  }
  // Returns what the group returns: the handle if the sound was accepted, otherwise a negative
  // code. The result of the load follows later, through the list.
  int play(SoundGroup* group, int handle, int type, bool loop, const std::string& path,
           int priority = kNormal) {
    auto loaded = [=, this](bool success) { note(success ? "loaded" : "failed", handle); };
    return group->Play2DSound(handle, type, path, priority, loop, loaded, 1);
  }
  static bool isHeard(SoundEvent* sound) { return sound->audioSource()->isPlaying(); }
  std::vector<std::string> news() { return std::exchange(heard, {}); }
};

// Successive pieces alternate between the channels, beginning with volume_music1. A looping piece
// fades in and a stopped one fades out, each within 0.6 s, so two pieces can overlap on different
// channels.
TEST_F(SoundsTest, MusicTakesTurnsOnTwoChannelsAndFades) {
  play(free, 1, kMusic, true, clip(1));
  step();
  EXPECT_THAT(news(), ElementsAre("loaded 1"));
  EXPECT_TRUE(isHeard(free->GetSoundEvent(1)));
  EXPECT_LT(mixer->get("volume_music1"), -15);
  clock.step(0.1, 6);
  EXPECT_EQ(mixer->get("volume_music1"), 0);

  play(free, 2, kMusic, true, clip(2));
  free->StopSound(1);
  step();
  EXPECT_LT(mixer->get("volume_music0"), -15);
  clock.step(0.1, 3);
  // Halfway through its fade the first piece still counts as playing; its end is told only when
  // the fade is over.
  EXPECT_TRUE(free->IsPlaying(1));
  EXPECT_THAT(mixer->get("volume_music1"), FloatNear(-20, 5));
  clock.step(0.1, 3);
  EXPECT_FALSE(free->IsPlaying(1));
  EXPECT_THAT(news(), ElementsAre("loaded 2", "end 1"));
  EXPECT_EQ(mixer->get("volume_music1"), -80);

  // A piece that plays once is there at once, on whatever its channel was left at.
  play(free, 3, kMusic, false, clip(1));
  step();
  EXPECT_EQ(mixer->get("volume_music1"), 0);
  free->SetCompressorThreshold(3, -12);
  EXPECT_EQ(mixer->get("threshold_music1"), -12);

  // With music off it plays on in silence.
  manager->setEnableMusic(false);
  // The piece is accepted, loaded and given its channel even with music off, but it starts paused.
  EXPECT_EQ(play(free, 4, kMusic, true, clip(2)), 4);
  // A level set by hand shows whether the paused piece touches its channel. It must stay at -7
  // until the piece goes on, which then fades in to 0.
  mixer->set("volume_music0", -7);
  step();
  EXPECT_TRUE(free->GetSoundEvent(4)->audioSource()->isPaused());
  EXPECT_EQ(mixer->get("volume_music0"), -7);
  free->PauseSound(4, false);
  clock.step(0.1, 6);
  EXPECT_TRUE(isHeard(free->GetSoundEvent(4)));
  EXPECT_EQ(mixer->get("volume_music0"), 0);
}

TEST_F(SoundsTest, MusicThatFadesOutLeavesItsChannelToTheNext) {
  play(free, 1, kMusic, true, clip(1));
  step();
  free->StopSound(1);
  play(free, 2, kMusic, false, clip(2));
  play(free, 3, kMusic, false, clip(3));  // on the first one's channel
  step();
  clock.step(0.1, 2);
  // Only about 0.2 s have passed, and a fade still runs after 0.3 s in the test above. So it is
  // the third piece, by taking over the channel, that ends the first one early.
  EXPECT_FALSE(free->IsPlaying(1));
  EXPECT_TRUE(free->IsPlaying(3));
  EXPECT_EQ(mixer->get("volume_music1"), 0);

  // What was paused before gets it back.
  play(free, 4, kMusic, true, clip(4));
  play(free, 5, kMusic, true, clip(5));
  step();
  free->PauseSound(5, true);
  clock.step(0.1, 8);
  // The channels alternate, so 6 gets volume_music0 and 7 gets volume_music1, the one that the
  // paused 5 was using. The fade of 7 leaves that channel silent, and 5 has to raise it again when
  // it goes on.
  play(free, 6, kMusic, true, clip(6));
  play(free, 7, kMusic, true, clip(7));
  step();
  free->StopSound(7);
  clock.step(0.1, 8);
  free->PauseSound(5, false);
  clock.step(0.1, 8);
  EXPECT_EQ(mixer->get("volume_music1"), 0);
}

TEST_F(SoundsTest, RefusesWhatItCannotPlay) {
  // Refused music must not use up a turn, so the channel is compared before and after the
  // refusals.
  const std::string channel = manager->MusicVolumeString();
  play(free, 1, kSfx, true, clip(1));
  EXPECT_EQ(play(free, 2, 3, true, clip(1)), -2);
  log.expect("SoundGroup:Play2DSound error, wrong soundType!");
  EXPECT_EQ(play(free, 2, kMusic, true, ""), -3);
  EXPECT_EQ(play(free, 1, kMusic, true, clip(2)), -3);
  log.expect("Error: SoundGroup:Play2DSound error, handle 1 still plays");
  EXPECT_EQ(manager->MusicVolumeString(), channel);
  manager->setEnableEventSound(false);
  EXPECT_EQ(free->PlayOneShot2DSound(2, clip(1), kNormal, {}, 1), -1);

  free->PauseSound(5, true);
  log.expect("Error: PauseSound not found 5");
  free->MuteSound(5, true);
  log.expect("Error: MuteSound not found 5");
  free->SetCompressorThreshold(5, 0);
  log.expect("Error: SetCompressorThreshold not found 5");
  // Handle 1 does play, but as an effect, and has no threshold parameter to set. This is a
  // different error from that of an unknown handle.
  free->SetCompressorThreshold(1, 0);
  log.expect("Error: SetCompressorThreshold m_CompressorThresholdStr == null");
  // Stopping an unknown handle is no error, in contrast to the three calls above, so no message is
  // expected.
  free->StopSound(5);

  EXPECT_FALSE(SoundEvent::CreateTemplate(nullptr));
  log.expect("Error: SoundEvent: there is no object");
  // A request of this size must be turned down before players are made, which the number of
  // children confirms.
  manager->GrowEventCache(1'000'000'000);
  log.expect("Error: NewSoundManager: 1000000000 more players are too many");
  EXPECT_LT(manager->transform().childCount(), 2000);
}

TEST_F(SoundsTest, SoundsThatPlayOnceEndThemselvesUnlessPaused) {
  play(free, 1, kSfx, false, clip(1));
  step();
  SoundEvent* player = free->GetSoundEvent(1);
  free->MuteSound(1, true);
  free->PauseSound(1, true);
  // These 3 s exceed the clip's one second but must not count, as the sound is paused. After it
  // goes on it still plays at 0.8 s and has ended at 1.1 s.
  clock.step(0.5, 6);
  free->PauseSound(1, false);
  clock.step(0.1, 8);
  EXPECT_TRUE(free->IsPlaying(1));
  clock.step(0.1, 3);
  EXPECT_FALSE(free->IsPlaying(1));
  EXPECT_THAT(news(), ElementsAre("loaded 1", "end 1"));
  EXPECT_FALSE(player->object().isActive());

  free->PlayOneShot2DSound(1, clip(1), kNormal, {}, 0.25f);
  EXPECT_EQ(free->GetSoundEvent(1)->audioSource()->volume(), 0.25f);

  // The next sound that gets the player is heard.
  SoundEvent* next = nullptr;
  // Ended players are used again. The loop starts sounds until the one that was muted comes round,
  // and its mute must be gone by then.
  for (int i = 2; next != player; ++i) {
    play(free, i, kSfx, false, clip(1));
    next = free->GetSoundEvent(i);
  }
  EXPECT_FALSE(player->audioSource()->isMuted);
}

TEST_F(SoundsTest, AFullGroupDropsTheOldestOfTheLeastImportant) {
  struct Case {
    std::vector<int> playing;  // their priorities; the first one has the handle 0
    int priority;
    int ended;  // -1 for none
  };
  const std::vector<int> equal(11, 1);
  const std::vector<int> mixed{1, 0, 0, 1, 1, 1, 1, 1, 1, 1, 1};
  // With eleven equal sounds the oldest, 0, makes room for an equal one, but none does for a
  // newcomer of priority 0. In the mixed list 1 is the oldest of priority 0 and goes in both
  // cases, as equal priority is enough. Ten sounds leave a place free, so nothing ends.
  for (const Case& each : {Case{equal, 1, 0}, Case{equal, 0, -1}, Case{mixed, 1, 1},
                           Case{mixed, 0, 1}, Case{std::vector<int>(10, 1), 1, -1}}) {
    std::vector<int> ended;
    const int count = static_cast<int>(each.playing.size());
    for (int i = 0; i < count; ++i) {
      play(limited, i, kSfx, true, clip(1), each.playing[i]);
      // The same handles are used in both groups at once: each group keeps its own, and what the
      // limited one drops must go on in the free one.
      play(free, i, kSfx, true, clip(1), each.playing[i]);
    }
    step();
    play(limited, 100, kSfx, true, clip(1), each.priority);
    for (int i = 0; i < count; ++i) {
      if (!limited->IsPlaying(i)) ended.push_back(i);
      EXPECT_TRUE(free->IsPlaying(i));
      free->StopSound(i);
      limited->StopSound(i);
    }
    limited->StopSound(100);
    EXPECT_EQ(ended, each.ended < 0 ? std::vector<int>() : std::vector{each.ended});
  }

  // Music that fades out has made room: one for one.
  for (int i = 0; i < 13; ++i) {
    play(limited, i, kMusic, true, clip(1));
    step();
  }
  // Pushed-out music counts as playing until its fade is over, so the check waits 0.6 s. Of 13
  // pieces, two must then have ended.
  clock.step(0.1, 6);
  int playing = 0;
  for (int i = 0; i < 13; ++i) playing += limited->IsPlaying(i);
  EXPECT_EQ(playing, 11);
}

TEST_F(SoundsTest, LoadsActForTheirOwnSoundOnly) {
  LoadGate::hold("1.wav");
  play(free, 1, kSfx, true, clip(1));
  SoundEvent* player = free->GetSoundEvent(1);
  // The sound ends while its load is still under way, and its player is free for others at once.
  free->StopSound(1);
  EXPECT_FALSE(free->IsPlaying(1));
  EXPECT_FALSE(player->object().isActive());
  // All others are taken first, then the same player again.
  for (int i = 2; free->GetSoundEvent(i - 1) != player; ++i) play(free, i, kSfx, true, clip(2));
  step();
  news();
  LoadGate::release("1.wav");
  step();
  // The late load still reports to the one who asked for it, but the player now belongs to another
  // sound and must keep that sound's clip.
  EXPECT_THAT(news(), ElementsAre("loaded 1"));
  EXPECT_EQ(player->soundResPath(), clip(2));

  // Paused before it is there.
  play(free, 50, kMusic, false, clip(3));
  // The pause has to outlast the load: when the clip arrives, the sound is ready but must not
  // start.
  free->PauseSound(50, true);
  step();
  EXPECT_TRUE(free->GetSoundEvent(50)->audioSource()->isPaused());

  play(free, 51, kSfx, true, "assets/none.wav");
  step();
  log.expect(
      "Error: SoundManager Play2DSound load audio clip failed, res path is: assets/none.wav");
  EXPECT_FALSE(free->IsPlaying(51));
  // A sound whose load failed reports the failure and no end.
  EXPECT_THAT(news(), ElementsAre("loaded 50", "failed 51"));
}

// Both clips are in one bundle. Ending "B" gives up its hold on the bundle while "A" is still
// being loaded from it, and that load must complete nevertheless.
TEST_F(SoundsTest, AnEndingSoundDoesNotCancelAnothersLoad) {
  LoadGate::hold("a.wav");
  play(free, 1, kSfx, true, "assets/a.wav");
  play(free, 2, kSfx, true, "assets/b.wav");
  step();
  EXPECT_THAT(news(), ElementsAre("loaded 2"));
  free->StopSound(2);
  LoadGate::release("a.wav");
  step();
  EXPECT_THAT(news(), ElementsAre("end 2", "loaded 1"));
  free->StopSound(1);
  // These sounds loop, and their clips are let go as soon as they stop; clips of sounds that play
  // once are kept for a while, as KeepsTheClipsPlayedLast shows.
  EXPECT_TRUE(ResourceManager::Instance()->GetReferenceDict().empty());
}

// The fade lowers a level of the mixer and not of the single sound. It therefore has to return to
// 0 however the fade ends: by itself, through StopSound, or when the manager's object is switched
// off.
TEST_F(SoundsTest, AGroupsFadeGivesTheEffectsTheirVolumeBack) {
  auto start = [&] {
    play(free, 1, kSfx, true, clip(1));
    step();
    free->StopSoundWithFade(1, 0.5);
    clock.step(0.1, 2);
    EXPECT_THAT(mixer->get("volume"), FloatNear(-7, 4));
  };
  start();
  // Together with the 0.2 s in start() this makes 0.6 s, past the fade of 0.5 s.
  clock.step(0.1, 4);
  EXPECT_FALSE(free->IsPlaying(1));
  EXPECT_EQ(mixer->get("volume"), 0);
  start();
  free->StopSound(1);  // cuts it short
  EXPECT_FALSE(free->IsPlaying(1));
  EXPECT_EQ(mixer->get("volume"), 0);
  start();
  manager->object().setActive(false);
  EXPECT_EQ(mixer->get("volume"), 0);
  manager->object().setActive(true);
  free->StopSoundWithFade(1, 0);
  EXPECT_FALSE(free->IsPlaying(1));
}

// What a script may do when it hears of a sound's end.
TEST_F(SoundsTest, ListenersMayDoAnything) {
  // Each action runs inside the call that reports the end. The one that destroys the manager has
  // to be the last, because the others need it.
  const std::vector<std::function<void()>> actions{
      [&] { free->StopSound(1); },
      [&] { free->StopSound(1), play(free, 1, kSfx, true, clip(2)); },
      [&] { play(limited, 1, kSfx, true, clip(2)); },
      [&] { manager->RegLuaGlobalFunctions({}); },
      [&] { throw std::runtime_error("mistake"); },
      [&] { destroy(&manager->object()); },
  };
  for (auto& action : actions) {
    bool acted = false;
    play(free, 1, kSfx, true, clip(1));
    step();
    // Registered anew in each round, since one of the actions removes the listener while it runs.
    manager->RegLuaGlobalFunctions([&](int32_t) {
      // Acts on the first end only. An action may itself stop a sound and so call the listener
      // again, which must not repeat it.
      if (!std::exchange(acted, true)) action();
    });
    free->StopSound(1);
    // The flag is set as soon as StopSound returns, so the end is reported within that call. An
    // exception from the listener does not get through to here; it ends up in the log.
    EXPECT_TRUE(acted);
    // Clears away what an action may have started under the same handle, here and in the limited
    // group, before the next round uses the handle again.
    free->StopSound(1);
    EXPECT_FALSE(free->IsPlaying(1));
    limited->StopSound(1);
    step();
  }
  log.expect("mistake");
}

TEST_F(SoundsTest, KeepsTheClipsPlayedLast) {
  auto isHeld = [](int number) {
    return ResourceManager::Instance()->GetReferenceDict().count(clip(number) + ".assetbundle");
  };
  for (int i = 0; i < 20; ++i) play(free, i, kSfx, false, clip(i));
  // Playing 0 again makes 1 the clip that was played longest ago. When 20 comes as the
  // twenty-first clip, 1 is the one to go.
  play(free, 100, kSfx, false, clip(0));
  play(free, 101, kSfx, false, clip(20));
  // After 1.5 s all sounds of one second have ended, so whatever is still held is held by the
  // cache.
  clock.step(0.1, 15);
  EXPECT_TRUE(isHeld(0));
  EXPECT_FALSE(isHeld(1));
  EXPECT_TRUE(isHeld(20));
  SoundCacheManager::Instance()->Clear();
  step();
  EXPECT_TRUE(ResourceManager::Instance()->GetReferenceDict().empty());
}

TEST_F(SoundsTest, AsksTheScriptsForEventsByName) {
  // As long as no handler is registered, playing by name yields -1 and stopping does nothing.
  EXPECT_EQ(manager->Motor_PlayerSound("deal"), -1);
  manager->Motor_StopSound(7);
  auto hub = make<LuaNotifyHandler>();
  LuaNotifyHandler::m_notifyCallback = hub;
  hub->NewSoundManager_PlaySound = [&](const std::string& name) {
    heard.push_back(name);
    return 7;
  };
  hub->NewSoundManager_StopSound = [&](int32_t handle) { note("stop", handle); };
  EXPECT_EQ(manager->Motor_PlayerSound("deal"), 7);
  manager->Motor_StopSound(7);
  EXPECT_THAT(news(), ElementsAre("deal", "stop 7"));

  // Decibels are 20 * log10(volume), so 0.5 gives -6.02. Zero has no logarithm and becomes -80,
  // and 2 is limited to full volume, 0 dB, instead of about 6.
  for (auto [volume, decibels] : {std::pair{0.f, -80.f}, {0.5f, -6.02f}, {2.f, 0.f}}) {
    manager->Motor_SetGlobalVolume(volume);
    EXPECT_THAT(mixer->get("global_volume"), FloatNear(decibels, 0.01));
  }
}

}  // namespace
}  // namespace kvrn
