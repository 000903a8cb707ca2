// Tweens, pauses and callbacks on one time line.
#pragma once

#include "engine/frame/tween.h"

namespace engine {

// Plays like a tween, without an ease. Its parts run in time order, each ending exactly at its last
// value, however long the frames are. Parts are added before it starts; a missing or dead tween,
// and one that another sequence has taken, is ignored. Played backwards, callbacks are not called.
class Sequence final : public Tween {
 public:
  static void describe(Class<Sequence>& c);

  void append(Tween* tween);
  void join(Tween* tween);  // begins together with the one appended before
  void insert(float time, Tween* tween);
  void appendPause(float seconds);
  void appendCallback(Callback<void()> function);
  void insertCallback(float time, Callback<void()> function);

 private:
  template <class T, class... A>
  friend Ref<T> make(A&&...);
  Sequence() : Tween(nullptr, 0) {}

  struct Part {
    double time;
    double end;
    Ref<Tween> tween;  // or
    Callback<void()> function;

    double begin() const { return tween ? time + tween->delay_ : time; }
  };
  bool take(double time, Tween* tween);
  void add(Part part);
  void playTo(double time, Telling telling);
  void goBackTo(double time);
  void showPart(const Part& part, Telling telling, bool atStart = false);

  void begin() override {}
  void show(double time, int64_t round, Telling telling) override;
  void showStart() override;
  void forgetStart() override;
  void killParts() override;
  void release() override;

  std::vector<Part> parts_;  // in time order
  size_t next_ = 0;          // the first part that has not begun
  double now_ = 0;           // in the round
  int64_t round_ = 0;
  double lastAppended_ = 0;
};

}  // namespace engine
