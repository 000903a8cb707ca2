/*
 * Keeps named decibel values and turns them into a loudness factor. A group looks up its own
 * parameter in its mixer, climbs through its parents adding up decibels, and converts the sum once
 * at the end. Nothing is cached, so a changed value counts at the next call of gain.
 */
#include "engine/sound/sound_mixer.h"

#include "engine/content/asset_kind.h"

namespace engine {

float SoundMixer::get(const std::string& parameter) const {
  auto found = parameters_.find(parameter);
  return found == parameters_.end() ? 0 : found->second;
}

void SoundMixer::set(const std::string& parameter, float value) {
  auto found = parameters_.find(parameter);
  if (found != parameters_.end()) found->second = value;
}

float MixerGroup::gain() const {
  float decibels = 0;
  int level = 0;
  // Stops after 32 groups, so that parents forming a ring can't hang it.
  for (const MixerGroup* group = this; group && level < 32; group = group->parent, ++level) {
    if (group->mixer) decibels += group->mixer->get(group->volume);
  }
  // Adding decibels multiplies factors: -14 here and -6 in the parent make -20, thus 0.1.
  return std::pow(10.f, decibels / 20);
}

namespace {

const bool known = AssetKind::add({.kind = &classOf<SoundMixer>, .extensions = {"mixer"}});

}  // namespace

void SoundMixer::describe(Class<SoundMixer>& c) {
  c.name("SoundMixer").base<Asset>();
  c.field<&SoundMixer::parameters_>("parameters");
  c.methods<&SoundMixer::get, &SoundMixer::set>();
}

void MixerGroup::describe(Class<MixerGroup>& c) {
  c.name("MixerGroup").base<Asset>();
  c.fields<&MixerGroup::mixer, &MixerGroup::parent, &MixerGroup::volume>();
}

}  // namespace engine
