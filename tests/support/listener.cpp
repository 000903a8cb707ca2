/*
 * Opens a loopback device of OpenAL, which renders into memory on demand, and gives it to the
 * engine's SoundDevice. Sound moves on as loudness() draws samples from it, so the test decides
 * how much time passes.
 */
#include "support/listener.h"

#include <AL/alc.h>
#include <AL/alext.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/sound/sound_device.h"

namespace {

template <class F>
F function(const char* name) {
  // These functions belong to an extension, so their addresses are asked for by name at run time.
  return reinterpret_cast<F>(alcGetProcAddress(nullptr, name));
}

}  // namespace

Listener::Listener(int rate)
    : rate_(rate),
      device_(function<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT")(nullptr)) {
  // Pairs of a name and a value, ended by 0. With one channel of floats a frame is one sample,
  // which lets loudness() pass the size of its vector as the number of frames.
  const int attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                            ALC_MONO_SOFT,
                            ALC_FORMAT_TYPE_SOFT,
                            ALC_FLOAT_SOFT,
                            ALC_FREQUENCY,
                            rate,
                            0};
  EXPECT_TRUE(engine::SoundDevice::open(device_, attributes));
}

Listener::~Listener() { engine::SoundDevice::close(); }

float Listener::loudness(double seconds) {
  // Half a second at a rate of 8000 makes 4000 samples.
  std::vector<float> samples(std::llround(seconds * rate_));
  function<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT")(device_, samples.data(),
                                                           static_cast<int>(samples.size()));
  float loudest = 0;
  for (float sample : samples) loudest = std::max(loudest, std::abs(sample));
  return loudest;
}
