/*
 * Plays generated tones through sound sources and checks their state, their position and what a
 * listener hears. Time moves when a test steps the clock, so durations are exact and nothing
 * waits. The listener reads the output separately, in stretches of the length asked for, and a
 * stretch is often read and dropped so that a smoothed change is over before the next is measured.
 * The mixer test needs no sound at all: it loads groups from a bundle packed in memory and
 * compares their gains.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "engine/frame/clock.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"
#include "engine/sound/sound_source.h"
#include "support/captured_log.h"
#include "support/listener.h"
#include "support/test_clock.h"
#include "support/test_data.h"
#include "support/tone.h"

namespace engine {
namespace {

class SoundTest : public testing::Test {
 protected:
  // The body of a destructor runs before the members go, so the log and the clock still exist
  // while the scene objects are destroyed.
  ~SoundTest() override { LifeCycle::destroyAll(); }

  // The caller doesn't own the source; it stays with its scene object until the fixture destroys
  // everything.
  static SoundSource* source(double seconds) {
    auto* source = SceneObject::create()->add<SoundSource>();
    source->setClip(SoundClip::fromFile(tone(seconds)));
    return source;
  }

  CapturedLog log;
  TestClock clock;
};

TEST_F(SoundTest, ReadsItsFormats) {
  for (int format : {SF_FORMAT_WAV | SF_FORMAT_PCM_16, SF_FORMAT_WAV | SF_FORMAT_FLOAT,
                     SF_FORMAT_WAV | SF_FORMAT_DOUBLE, SF_FORMAT_OGG | SF_FORMAT_VORBIS}) {
    const Ref<SoundClip> clip = SoundClip::fromFile(tone(1.5, format));
    EXPECT_FLOAT_EQ(clip->length(), 1.5);
    std::vector<int16_t> samples(kToneRate);
    EXPECT_EQ(clip->reader().read(samples.data(), kToneRate), kToneRate);
    // The tone peaks at half of full scale, 16383. The margin of 400 leaves room for formats that
    // don't keep samples exactly.
    EXPECT_NEAR(std::ranges::max(samples), INT16_MAX / 2, 400) << std::hex << format;
  }
  EXPECT_THROW(SoundClip::fromFile(Bytes(100)), std::runtime_error);
  // A file that lacks its last 20 bytes is refused when the clip is made, not when playing reaches
  // the gap.
  Bytes cutOff = tone(1.5, SF_FORMAT_OGG | SF_FORMAT_VORBIS);
  cutOff.resize(cutOff.size() - 20);
  EXPECT_THROW(SoundClip::fromFile(std::move(cutOff)), std::runtime_error);
}

TEST_F(SoundTest, EndsInRealTime) {
  SoundSource* sound = source(1);
  // With a time scale of 0 the game stands still, yet the sound must run on. The engine:: is
  // needed because the fixture's member clock hides the function.
  engine::clock().setTimeScale(0);
  sound->play();
  EXPECT_TRUE(sound->isPlaying());
  clock.step(0.75);
  EXPECT_FLOAT_EQ(sound->position(), 0.75);

  // Neither a pause nor a suspended device is an end.
  sound->pause();
  EXPECT_FALSE(sound->isPlaying());
  // Three seconds pass in the pause and three more while suspended. Either would have ended a clip
  // of one second had it counted; the position stays at 0.75, so 0.25 is left to play.
  clock.step(3);
  sound->resume();
  SoundDevice::suspend(true);
  clock.step(3);
  EXPECT_TRUE(sound->isPlaying());
  SoundDevice::suspend(false);
  EXPECT_FLOAT_EQ(sound->position(), 0.75);
  clock.step(0.25);
  EXPECT_FALSE(sound->isPlaying());

  sound->setLoops(true);
  sound->play();
  // Two full rounds and a quarter: 2.25 - 2 * 1 = 0.25.
  clock.step(2.25);
  EXPECT_TRUE(sound->isPlaying());
  EXPECT_FLOAT_EQ(sound->position(), 0.25);
  sound->object().setActive(false);
  EXPECT_FALSE(sound->isPlaying());
  // The scale was set on the engine's clock, so it is put back for whatever runs next.
  engine::clock().setTimeScale(1);
}

TEST_F(SoundTest, HasNothingToPlayAtTheEndAndInEmptyClips) {
  Listener listener(kToneRate);
  SoundSource* sound = source(1);
  sound->play();
  clock.step(0.1);
  // A position equal to the length is already the end, even for a source that was playing.
  sound->setPosition(sound->clip()->length());
  EXPECT_FALSE(sound->isPlaying());

  // A clip without samples has no valid position to go to, so play and a jump to 1 must both leave
  // the source silent.
  sound->setClip(make<SoundClip>());
  sound->play();
  sound->setPosition(1);
  clock.step(0.1);
  EXPECT_FALSE(sound->isPlaying());
}

TEST_F(SoundTest, KeepsNamedVolumes) {
  Json assets = Json::array();
  for (std::string name : {"Main.mixer", "Master.asset", "Music1.asset", "Effects.asset"}) {
    assets.push_back(
        {{"name", "Assets/Res/Sound/" + name}, {"file", testData("../assets/Res/Sound/" + name)}});
  }
  auto bundles = packBundles({{"a", {{"assets", assets}}}});
  Bundle* bundle = Bundle::open(bundles.at("a"));
  auto* music = bundle->load<MixerGroup>("Assets/Res/Sound/Music1.asset");
  auto* effects = bundle->load<MixerGroup>("Assets/Res/Sound/Effects.asset");
  SoundMixer* mixer = music->mixer;
  ASSERT_TRUE(mixer);
  EXPECT_EQ(mixer, effects->mixer);

  mixer->set("volume_music1", -80);
  EXPECT_EQ(mixer->get("volume_music1"), -80);
  // Volumes are in decibels and the gain is 10^(dB / 20): -80 gives 1e-4. The global -20
  // multiplies that by 0.1 to 1e-5, and is the whole gain of the effects.
  EXPECT_FLOAT_EQ(music->gain(), 1e-4);
  mixer->set("global_volume", -20);
  EXPECT_FLOAT_EQ(music->gain(), 1e-5);
  EXPECT_FLOAT_EQ(effects->gain(), 0.1);

  // Names that the mixer doesn't have are ignored: nothing is stored, get gives 0, and the log
  // stays empty.
  mixer->set("", -3);
  mixer->set("volume_music7", -3);
  EXPECT_EQ(mixer->get(""), 0);
  EXPECT_EQ(mixer->get("volume_music7"), 0);
  EXPECT_THAT(log.take(), testing::IsEmpty());
}

TEST_F(SoundTest, IsHeard) {
  Listener listener(kToneRate);
  SoundSource* sound = source(1);
  sound->setLoops(true);
  sound->play();
  clock.step(0.1);
  const float full = listener.loudness(0.1);
  EXPECT_GT(full, 0.2);

  auto mixer = make<SoundMixer>();
  setField(*mixer, "parameters", Dict{{"volume", -20.f}});
  sound->output = make<MixerGroup>();
  sound->output->mixer = mixer;
  sound->output->volume = "volume";
  // -20 dB is a factor of 0.1, and half of that is 0.05, hence the full / 20 below, with a tenth
  // of it as margin.
  sound->setVolume(0.5);
  clock.step(0.1);
  listener.loudness(0.1);  // the change is smoothed
  // It goes on without a gap where it begins anew.
  for (int i = 0; i < 30; ++i) {
    // Thirty steps of 0.1 are three rounds of the clip, so the place where it begins anew is
    // passed several times.
    clock.step(0.1);
    EXPECT_NEAR(listener.loudness(0.1), full / 20, full / 200);
  }

  sound->isMuted = true;
  clock.step(0.1);
  listener.loudness(0.1);
  EXPECT_EQ(listener.loudness(0.1), 0);

  // One that has come to its end is heard to its end, though the device is behind the clock.
  sound->isMuted = false;
  sound->output = nullptr;
  sound->setVolume(1);
  sound->setLoops(false);
  sound->play();
  // Two steps of 0.5 bring the clock to the end of the clip, so the stop that follows comes too
  // late to cut it off.
  clock.step(0.5, 2);
  sound->stop();
  listener.loudness(0.3);
  EXPECT_GT(listener.loudness(0.1), 0.2);

  sound->play();
  clock.step(0.1);
  // This stop comes in the middle of the clip and does silence it, unlike the one above.
  sound->stop();
  listener.loudness(0.6);
  EXPECT_EQ(listener.loudness(0.1), 0);
}

}  // namespace
}  // namespace engine
