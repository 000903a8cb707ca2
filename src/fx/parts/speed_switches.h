// What the scene's speed-up switches, and a box that moves near or far in the same way.
#pragma once

#include "engine/animation/clip_player.h"
#include "engine/animation/state_machine.h"

namespace kvrn {

using namespace engine;

// Heard by the components beside the one that speeds the scene up.
struct ISceneSpeedUp {
  static void describe(Class<ISceneSpeedUp>& c);
  virtual void SpeedFast() = 0;
  virtual void SpeedReset() = 0;

 protected:
  ~ISceneSpeedUp() = default;
};

// Plays a clip, and plays it backwards on reset.
class AnimationSpeepUp final : public Component, public ISceneSpeedUp {
 public:
  static void describe(Class<AnimationSpeepUp>& c);

  Ref<ClipPlayer> Animation;
  std::string ClipName;

  void SpeedFast() override;
  void SpeedReset() override;

 private:
  void play(bool isFast);

  bool _speedUp = false;
};

// State machines that hear of it as a trigger, and others that hear of it as a state.
class QuellAudioSpeedUp final : public Component, public ISceneSpeedUp {
 public:
  static void describe(Class<QuellAudioSpeedUp>& c);

  std::vector<Ref<StateMachine>> animators;

  void SpeedFast() override;
  void SpeedReset() override;
};

class QuellSpeedUp final : public Component, public ISceneSpeedUp {
 public:
  static void describe(Class<QuellSpeedUp>& c);

  std::vector<Ref<StateMachine>> animators;

  void SpeedFast() override;
  void SpeedReset() override;
};

// The box that two players work on together.
class QuellBoxChange final : public Component {
 public:
  static void describe(Class<QuellBoxChange>& c);

  std::vector<Ref<StateMachine>> animators;

  void BoxNear();
  void BoxFar();
};

}  // namespace kvrn
