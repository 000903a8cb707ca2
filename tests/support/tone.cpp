/*
 * Writes a sine to a temporary file with libsndfile and returns the file's bytes, so the caller
 * gets a real encoded sound in the format asked for.
 */
#include "support/tone.h"

#include <cmath>
#include <numbers>
#include <vector>

#include "engine/base/files.h"
#include "support/test_data.h"

engine::Bytes tone(double seconds, int format) {
  const std::string path = temporaryFolder() + "/tone";
  SF_INFO info{.samplerate = kToneRate, .channels = 1, .format = format};
  SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
  std::vector<float> samples(std::llround(seconds * kToneRate));
  for (size_t i = 0; i < samples.size(); ++i) {
    // 400 Hz at 8000 samples a second makes 20 samples per wave.
    samples[i] = 0.5f * std::sin(2 * std::numbers::pi_v<float> * 400 * i / kToneRate);
  }
  sf_writef_float(file, samples.data(), std::ssize(samples));
  sf_close(file);
  return engine::readBytes(path);
}
