// Values that move by themselves.
//
//   Ref<Tween> move = tweenLocalPosition(card, place, 0.5f);  // plays from the next tween pass on
//   move->setEase(ease::OutBack);
//   move->onComplete([=] { land(); });
//
// A short form for a further property is one line beside its type:
//   inline Ref<Tween> tweenAlpha(Graphic& graphic, float end, float duration) {
//     return tween<&Graphic::alpha, &Graphic::setAlpha>(graphic, end, duration);
//   }
// Tweens run on game time. One pass moves all that were made before it, in the order of their
// making.
#pragma once

#include "engine/base/curve.h"
#include "engine/frame/ease.h"
#include "engine/object/description.h"

namespace engine {

enum class LoopKind { Restart, BackAndForth, AddUp };

// What a tween does to its object.
class Motion {
 public:
  virtual ~Motion() = default;
  // Reads the value to start from. The delay is over.
  virtual void begin() = 0;
  // Shows the value at a share of the way, 0 to 1 and sometimes beyond. `rounds` ways have been
  // added up before.
  virtual void show(float way, int rounds) = 0;
};

class Tween : public Object {
 public:
  static void describe(Class<Tween>& c);

  // --- Settings ---
  void setDelay(float seconds);                                 // once, before the first round
  void setLoops(int count, LoopKind kind = LoopKind::Restart);  // -1 endless; 0 counts as 1
  void setEase(int number) { ease_ = number; }
  void setCurve(const Curve& curve) { curve_ = curve; }  // in place of the ease, unless empty
  void setAutoKill(bool kill) { autoKill_ = kill; }      // at the end; true unless set
  void setTimeScale(float scale) { timeScale_ = scale; }
  // The tween ends when its target is destroyed.
  void setTarget(Object* target);

  // One function for each moment; a later one takes the place of the earlier. At the end they hear
  // in this order, after the last value has been set.
  void onStart(Callback<void()> function) { onStart_ = std::move(function); }  // after the delay
  void onUpdate(Callback<void()> function) { onUpdate_ = std::move(function); }
  void onComplete(Callback<void()> function) { onComplete_ = std::move(function); }
  void onKill(Callback<void()> function) { onKill_ = std::move(function); }

  // --- Playing ---
  // Without effect once a sequence has taken the tween.

  // One that is paused right after its making waits until it is played or taken.
  void play();
  void pause();
  void playForward();
  void playBackwards();  // to the start, where it pauses
  void rewind();         // to the start of the delay, where it pauses
  // Jumps to the end and tells the tween's own functions, but none inside a sequence. Nothing for
  // an endless one.
  void complete();

  // Ends it for good, where it is or, with `atEnd`, after completing it. Parts of a sequence, too.
  void kill(bool atEnd = false);

  Object* target() const { return target_; }
  bool isAlive() const { return isAlive_; }
  bool isPlaying() const { return isPlaying_; }
  bool isComplete() const { return isAtEnd_; }

 protected:
  friend class Tweens;
  friend class Sequence;
  template <class T, class... A>
  friend Ref<T> make(A&&...);
  Tween(std::unique_ptr<Motion> motion, float duration, Object* target = nullptr);

  // Sums of frame times miss a moment by less than this.
  static constexpr double kHair = 1e-5;

  // Whose functions hear of a step.
  enum class Telling { All, Own, None };
  void tell(const Callback<void()>& function, Telling telling) const;

  bool hasLostTarget() const { return target_.id() && !target_; }
  double end() const;  // of the last round
  // Goes to a moment, counted from the end of the delay, and tells what that brings. A callback may
  // move the tween elsewhere or kill it: then the move that it was told of ends there.
  void moveTo(double position, Telling telling);
  bool isStill(int64_t move) const { return isAlive_ && move_ == move; }
  void tellComplete(Telling telling);
  void returnToStart();
  virtual void forgetStart();  // the next beginning reads it again

  // What a sequence does in its own way.
  virtual void begin() { motion_->begin(); }
  virtual void show(double time, int64_t round, Telling telling);
  virtual void showStart() { motion_->show(wayAt(0), 0); }
  virtual void killParts() {}
  virtual void release();

  float wayAt(float share) const;

  std::unique_ptr<Motion> motion_;
  Ref<Object> target_;
  Curve curve_;
  Callback<void()> onStart_, onUpdate_, onComplete_, onKill_;
  double length_;  // of one round
  double delay_ = 0;
  double position_ = 0;  // since the end of the delay
  int64_t move_ = 0;     // counts them
  int loops_ = 1;
  int ease_ = ease::Default;
  float timeScale_ = 1;
  LoopKind loopKind_ = LoopKind::Restart;
  bool autoKill_ = true;
  bool isAlive_ = true;
  bool isPlaying_ = true;
  bool isBackwards_ = false;
  bool hasPlayed_ = false;
  bool hasBegun_ = false;
  bool isAtEnd_ = false;
  bool owesComplete_ = false;  // it has arrived, and `onComplete` hasn't heard yet
  bool isTaken_ = false;       // by a sequence
};

// Kills every tween that has this target, in sequences, too.
void killTweens(const Object& target);
// Completes every tween and sequence that has been played.
void completeTweens();

// --- Making them ---

// From a to b, and beyond where the ease overshoots. It ends exactly at b.
template <class T>
T between(const T& a, const T& b, float way) {
  return way == 1 ? b : a + (b - a) * way;
}

template <auto Get, auto Set, class Target>
class PropertyMotion final : public Motion {
 public:
  using Value = std::remove_cvref_t<std::invoke_result_t<decltype(Get), Target&>>;
  PropertyMotion(Target& target, Value end) : target_(&target), end_(end) {}
  void begin() override { start_ = std::invoke(Get, *target_); }
  void show(float way, int rounds) override {
    std::invoke(Set, *target_, between(start_, end_, way + rounds));
  }

 private:
  Ref<Target> target_;
  Value start_{}, end_;
};

// Moves a property of an object, given by its getter and setter, from the value found to `end`.
template <auto Get, auto Set, class Target>
Ref<Tween> tween(Target& target, typename PropertyMotion<Get, Set, Target>::Value end,
                 float duration) {
  return make<Tween>(std::make_unique<PropertyMotion<Get, Set, Target>>(target, end), duration,
                     &target);
}

template <class T>
class ValueMotion final : public Motion {
 public:
  ValueMotion(std::function<T()> get, std::function<void(T)> set, T end)
      : get_(std::move(get)), set_(std::move(set)), end_(end) {}
  void begin() override { start_ = get_(); }
  void show(float way, int rounds) override { set_(between(start_, end_, way + rounds)); }

 private:
  std::function<T()> get_;
  std::function<void(T)> set_;
  T start_{}, end_;
};

// Gives the values on the way from `start` to `end` to a function. It has no target of its own.
template <class T>
Ref<Tween> tweenValue(T start, std::type_identity_t<T> end, float duration,
                      std::type_identity_t<std::function<void(T)>> set) {
  return make<Tween>(
      std::make_unique<ValueMotion<T>>([start] { return start; }, std::move(set), end), duration);
}

}  // namespace engine
