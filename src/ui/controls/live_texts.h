// Texts and pictures that change with time or sound.
#pragma once

#include "engine/frame/tween.h"
#include "engine/scene/scene_object.h"

namespace engine {
class Label;
class Material;
}  // namespace engine

namespace kvrn {

using namespace engine;

// Hours, minutes and seconds in texts of their own.
class SimpleCountdownTime final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<SimpleCountdownTime>& c);
  SimpleCountdownTime();

  Ref<Label> _txtHour, _txtMinute, _txtSecond;

  void SetTextSeconds(int32_t seconds);
  // With two digits at least.
  std::string GetString(int32_t num);
};

// The dots of a waiting text: ".", "..", "...".
class SimpleTextTyper final : public Component {
 public:
  static void describe(Class<SimpleTextTyper>& c);

  // `duration` is that of one step. Without a loop the three dots stay.
  void StartTyperEffect(bool loop, float duration);
  void ResetTicking();  // also empties the text

  void onCreated() override;
  void onUpdate() override;
  void onDisabled() override { ResetTicking(); }

 private:
  static constexpr int c_SIZE = 3;

  Ref<Label> _text;
  bool _ticking = false, _loopCfg = false;
  float _tickingTime = 0, _durationCfg = 0;
};

// How loud the player speaks: the "_Energy" of its image's material.
class VoiceEnergyImg final : public Component {
 public:
  static void describe(Class<VoiceEnergyImg>& c);

  void SetEnergy(float energy, float duration);

  void onCreated() override;

 private:
  Ref<Material> voice;
  Ref<Tween> rising_;
};

}  // namespace kvrn
