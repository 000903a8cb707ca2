// Sounds for tests.
#pragma once

#include <sndfile.h>

#include "engine/base/bytes.h"

constexpr int kToneRate = 8000;

// A file that holds a tone of that many seconds, at half of the full loudness.
engine::Bytes tone(double seconds, int format = SF_FORMAT_WAV | SF_FORMAT_PCM_16);
