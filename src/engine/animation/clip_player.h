// Plays clips on an object.
#pragma once

#include "engine/animation/clip_targets.h"
#include "engine/animation/passing.h"
#include "engine/base/event.h"

namespace engine {

class ClipPlayer;

enum class BlendMode { Blend, Add };
enum class Culling { AlwaysAnimate, WhenVisible };

// One clip of a player and how it plays. What is set reads back at once.
class ClipState final : public Object {
 public:
  static void describe(Class<ClipState>& c);

  Clip* clip() const { return clip_; }
  float length() const { return clip_ ? clip_->length() : 0; }
  // Seconds, going on through all passes of a looping clip.
  float time() const { return static_cast<float>(time_); }
  void setTime(float time);
  // Whether it plays.
  bool enabled() const { return enabled_; }
  void setEnabled(bool enabled);

  float speed = 1;
  WrapMode wrapMode = WrapMode::Once;
  int layer = 0;
  BlendMode blendMode = BlendMode::Blend;

 private:
  friend class ClipPlayer;
  template <class T, class... A>
  friend Ref<T> make(A&&...);
  ClipState() = default;

  void setClip(Clip* clip);
  void stop();
  void advance(float seconds);
  void pose(SceneObject& object);
  void sendEvents(SceneObject& object) const;
  ClipTargets& targets(SceneObject& object);
  Passing passing(double to) const;

  Ref<Clip> clip_;
  std::shared_ptr<ClipTargets> targets_;
  double time_ = 0;
  bool enabled_ = false;
  bool starts_ = false;     // what lies at its time has not been passed yet
  bool timeIsSet_ = false;  // by hand, and not played or written since
  uint64_t run_ = 0;        // rises whenever one starts or is stopped; the latest wins in its layer
  float fade_ = 0, faded_ = 0;
  Passing passed_;  // in this step
};

class ClipPlayer final : public Component {
 public:
  static void describe(Class<ClipPlayer>& c);

  // --- Clips, in the order in which they were added ---
  void add(Clip* clip, const std::string& name);  // in place of one of the same name
  int clipCount() const { return static_cast<int>(states_.size()); }
  const std::vector<Ref<ClipState>>& states() const { return states_; }
  ClipState* state(std::string_view name) const;  // none when there is no such clip

  // Starts whenever the object becomes active, unless another clip plays.
  bool playsAutomatically = true;
  Clip* defaultClip() const { return defaultClip_; }
  void setDefaultClip(Clip* clip);  // added under its own name when it isn't there yet

  // For all clips; none until it is set: then each has its own.
  std::optional<WrapMode> wrapMode() const { return wrapMode_; }
  void setWrapMode(std::optional<WrapMode> mode);
  Culling culling = Culling::AlwaysAnimate;

  // --- Playing ---
  // From the clip's time on; ends the others of its layer. On an inactive object it waits until
  // that is active.
  bool play(std::string_view name);  // false when there is no such clip
  bool play();                       // the default one
  bool crossFade(std::string_view name, float seconds);
  void stop();
  void stop(std::string_view name);
  // Writes the pose now, also of a stopped clip whose time was just set.
  void sample();
  // Goes on by that much; the frame does it.
  void step(float seconds);

  void onEnabled() override;
  void onDisabled() override;

 private:
  bool start(ClipState* state, float fade = 0);
  ClipState* stateOf(const Clip* clip) const;

  struct NamedClip {
    static void describe(Class<NamedClip>& c);
    std::string name;
    Ref<Clip> clip;
  };
  std::vector<NamedClip> clips() const;
  void setClips(const std::vector<NamedClip>& clips);

  std::vector<Ref<ClipState>> states_;
  std::vector<Ref<ClipState>> playing_;  // room for the step, in which it lists the winners last
  Ref<Clip> defaultClip_;
  std::optional<WrapMode> wrapMode_;
  bool isStarted_ = false;  // by somebody, while it was inactive
  static const ListenerId renewing_;
};

}  // namespace engine
