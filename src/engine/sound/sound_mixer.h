// Volumes that many sounds share.
#pragma once

#include <map>

#include "engine/object/asset.h"

namespace engine {

class SoundMixer final : public Asset {
 public:
  static void describe(Class<SoundMixer>& c);

  // Named values, mostly volumes in decibels. Unknown names are ignored and read 0.
  float get(const std::string& parameter) const;
  void set(const std::string& parameter, float value);

 private:
  std::map<std::string, float> parameters_;
};

// Groups stand in a tree: what is heard of a sound goes through its group and all above it.
class MixerGroup final : public Asset {
 public:
  static void describe(Class<MixerGroup>& c);

  Ref<SoundMixer> mixer;
  Ref<MixerGroup> parent;
  std::string volume;  // the mixer's parameter that is its volume; "" for none

  // How loud it all makes a sound: 1 for 0 dB.
  float gain() const;
};

}  // namespace engine
