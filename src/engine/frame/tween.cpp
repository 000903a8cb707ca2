/*
 * Moves tweens once in each pass and shows their values through their motions. Tweens keeps them
 * in order and by target; its pass turns frame time into a position, moveTo turns that into a
 * round and a time within it, and show turns these into a way for the motion. Callbacks may make,
 * move or kill tweens in the midst of this. Therefore kill only marks a tween, the list is swept
 * after the walk, and a counter of moves ends one that another has overtaken.
 */
#include "engine/frame/tween.h"

#include <limits>

#include "engine/base/log.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/frame/transform_tweens.h"
#include "engine/scene/renewal.h"

namespace engine {

namespace {

// Stands in for the motion once a target has been renewed: the tween still runs out its time and
// tells its callbacks, but touches nothing.
struct Stillness final : Motion {
  void begin() override {}
  void show(float, int) override {}
};

}  // namespace

// All that live, in the order of their making. Sequences keep those that they have taken.
class Tweens {
 public:
  static void add(Tween* tween) {
    all.emplace_back(tween);
    noteTarget(*tween);
  }

  static void noteTarget(Tween& tween) {
    // One without a target has the id 0 and stays out of this index, so killing by target can't
    // reach it.
    if (tween.target_.id()) ofTargets[tween.target_.id()].emplace_back(&tween);
  }
  static void forgetTarget(Tween& tween) {
    auto found = ofTargets.find(tween.target_.id());
    if (found == ofTargets.end()) return;
    std::erase(found->second, Ref<Tween>(&tween));
    if (found->second.empty()) ofTargets.erase(found);
  }

  static void detach(const Object& target) {
    auto found = ofTargets.find(target.id());
    if (found == ofTargets.end()) return;
    for (auto& tween : found->second) {
      if (tween)
        detached.push_back({tween, std::exchange(tween->motion_, std::make_unique<Stillness>())});
    }
  }

  static void pass() {
    for (auto& [tween, motion] : std::exchange(detached, {})) {
      // Nobody waits for the end of an endless one, and each use may leave another.
      if (tween && tween->loops_ < 0) tween->kill();
    }
    const double now = clock().preciseTime();
    const double frameTime = now - std::exchange(lastPass, now);
    forEach([frameTime](Tween& tween) { move(tween, frameTime); });
    if (std::exchange(anyGone, false)) removeGone();
  }

  static void kill(const Object& target) {
    auto found = ofTargets.find(target.id());
    if (found == ofTargets.end()) return;
    const auto own = found->second;  // who hears of an end may make others
    for (auto& tween : own) {
      if (tween) tween->kill();
    }
  }

  static void complete() {
    forEach([](Tween& tween) {
      // One paused right after its making has neither flag, so it goes on waiting.
      if (tween.isPlaying_ || tween.hasPlayed_) guarded(tween.target_, [&] { tween.complete(); });
    });
  }

  static inline bool anyGone = false;  // killed or taken

 private:
  // Those made meanwhile are left out.
  template <class F>
  static void forEach(F visit) {
    // The count is taken beforehand, and an index is used because a callback may make a tween and
    // so move the list in memory.
    for (size_t i = 0, count = all.size(); i < count; ++i) {
      if (all[i] && all[i]->isAlive_ && !all[i]->isTaken_) visit(*all[i]);
    }
  }

  static void move(Tween& tween, double frameTime) {
    // Comes before the question whether it plays, so that paused ones end with their target too.
    if (tween.hasLostTarget()) return tween.kill();
    if (!tween.isPlaying_) return;
    tween.hasPlayed_ = true;
    double step = frameTime * tween.timeScale_;
    double position = tween.position_ + (tween.isBackwards_ ? -step : step);
    if (tween.isBackwards_ && position <= 0) {
      position = 0;
      tween.isPlaying_ = false;
    }
    try {
      tween.moveTo(position, Tween::Telling::All);
    } catch (...) {
      log::currentException(tween.target_);
      return tween.kill();
    }
    // Asked only after the callbacks: one that has rewound the tween has cleared isAtEnd_, and the
    // tween lives on.
    if (tween.isAtEnd_ && !tween.isBackwards_) {
      tween.isPlaying_ = false;
      if (tween.autoKill_) tween.kill();
    }
  }

  static void removeGone() {
    // What a tween holds may make further ones when it goes.
    std::vector<Ref<Tween>> gone;
    size_t kept = 0;
    for (auto& tween : all) {
      if (!tween) continue;
      // Swapping forward keeps the order of making and leaves only empty entries behind for the
      // resize to drop.
      if (tween->isAlive_ && !tween->isTaken_)
        std::swap(all[kept++], tween);
      else
        gone.push_back(std::move(tween));
    }
    all.resize(kept);
    for (auto& tween : gone) {
      // A taken one merely leaves this list. Its sequence still needs its motion and callbacks.
      if (!tween->isTaken_) tween->release();
    }
  }

  static inline auto& all = *new std::vector<Ref<Tween>>;  // never freed: the program may end first
  // Those that have not been released, in sequences, too.
  static inline auto& ofTargets = *new std::unordered_map<ObjectId, std::vector<Ref<Tween>>>;
  // Those whose target was renewed since the last pass, and their motions: one may be at work.
  static inline auto& detached = *new std::vector<std::pair<Ref<Tween>, std::unique_ptr<Motion>>>;
  static inline double lastPass = 0;
};

namespace {
const FrameStep tweenStep(Phase::Tweens, &Tweens::pass);
const ListenerId watching = renewed.add([](std::span<Object* const> parts) {
  for (const Object* part : parts) Tweens::detach(*part);
});
}  // namespace

// --- Settings ---

Tween::Tween(std::unique_ptr<Motion> motion, float duration, Object* target)
    : motion_(std::move(motion)), target_(target), length_(std::max(duration, 0.f)) {
  // Has to follow the setting of target_, which the index reads.
  Tweens::add(this);
}

void Tween::setDelay(float seconds) {
  if (isTaken_) return;
  delay_ = std::max(seconds, 0.f);
  // A delay of 0.5 puts the position at -0.5, and play counts up from there. Once begun, a new
  // delay counts only from the next return to the start.
  if (!hasBegun_) position_ = -delay_;
}

void Tween::setLoops(int count, LoopKind kind) {
  if (isTaken_) return;
  loops_ = count == 0 ? 1 : std::max(count, -1);
  loopKind_ = kind;
}

// --- Playing ---

void Tween::play() {
  if (!isAlive_ || isTaken_ || (isAtEnd_ && !isBackwards_)) return;
  isPlaying_ = hasPlayed_ = true;
}

void Tween::pause() {
  if (!isTaken_) isPlaying_ = false;
}

void Tween::playForward() {
  if (isTaken_) return;
  isBackwards_ = false;
  play();
}

void Tween::playBackwards() {
  if (isTaken_) return;
  isBackwards_ = true;
  play();
}

void Tween::rewind() {
  if (!isAlive_ || isTaken_ || hasLostTarget()) return;
  isPlaying_ = isBackwards_ = false;
  returnToStart();
}

void Tween::complete() {
  if (!isAlive_ || isTaken_ || loops_ < 0 || hasLostTarget()) return;
  // An onUpdate at the last moment may call this before onComplete has heard. The debt is then
  // paid here, and moveTo finds none left.
  if (isAtEnd_) return tellComplete(Telling::Own);
  hasPlayed_ = true;
  isPlaying_ = isBackwards_ = false;
  moveTo(end(), Telling::Own);
  // A callback may have moved it away from the end again; then it isn't killed.
  if (isAtEnd_ && autoKill_) kill();
}

void Tween::kill(bool atEnd) {
  if (atEnd) complete();
  // Only the first call gets past this, so onKill hears once, even if a callback or the completion
  // above has killed it already.
  if (!std::exchange(isAlive_, false)) return;
  isPlaying_ = false;
  // The motion stays until the sweep at the end of a pass, since this call may come from within
  // its show.
  Tweens::anyGone = true;
  killParts();
  tell(onKill_, Telling::All);
}

void Tween::setTarget(Object* target) {
  // Must come first, as the index is searched by the id of the old target.
  Tweens::forgetTarget(*this);
  target_ = target;
  if (isAlive_) Tweens::noteTarget(*this);
}

void Tween::release() {
  Tweens::forgetTarget(*this);
  motion_ = nullptr;
  onStart_ = onUpdate_ = onComplete_ = onKill_ = nullptr;
}

void killTweens(const Object& target) { Tweens::kill(target); }

void completeTweens() { Tweens::complete(); }

// --- Moving ---

double Tween::end() const {
  // No position reaches infinity, so an endless tween is never at its end and loops_ - 1 isn't
  // used as its round.
  return loops_ < 0 ? std::numeric_limits<double>::infinity() : length_ * loops_;
}

void Tween::tell(const Callback<void()>& function, Telling telling) const {
  if (function && telling != Telling::None) guarded(target_, function);
}

void Tween::tellComplete(Telling telling) {
  // Cleared before the call, so a callback that comes back here isn't told again.
  if (std::exchange(owesComplete_, false)) tell(onComplete_, telling);
}

void Tween::moveTo(double position, Telling telling) {
  // Any callback or setter below may start another move. The counter then differs, isStill fails,
  // and this older move stops before it overwrites the newer state.
  const int64_t move = ++move_;
  const double end = this->end();
  if (position > end - kHair)
    position = end;
  else if (std::abs(position) < kHair)
    position = 0;
  position_ = position;
  // Still in the delay: the start value isn't read, and nobody is told.
  if (position < 0) return;

  if (!std::exchange(hasBegun_, true)) {
    begin();
    tell(onStart_, telling);
    if (!isStill(move)) return;
  }

  // The last moment belongs to the last round. Endless rounds without length are one.
  int64_t round = position == end ? loops_ - 1 : 0;
  // With a length of 0.5 and two loops, 0.7 is round 1 at time 0.2. The end at 1.0 would divide to
  // a round 2 at time 0, so it stays in round 1 at time 0.5.
  if (position < end && length_ > kHair) round = static_cast<int64_t>(position / length_);
  double time = std::min(position - static_cast<double>(round) * length_, length_);
  // Odd rounds run from the end to the start, so an even number of loops finishes where it began.
  if (loopKind_ == LoopKind::BackAndForth && round % 2 == 1) time = length_ - time;
  show(time, round, telling);
  if (!isStill(move)) return;

  const bool wasAtEnd = std::exchange(isAtEnd_, position == end);
  // Arriving makes the debt and leaving cancels it. Moving to the end again while there adds no
  // new one.
  owesComplete_ = isAtEnd_ && (owesComplete_ || !wasAtEnd);
  tell(onUpdate_, telling);
  if (isStill(move)) tellComplete(telling);
}

void Tween::returnToStart() {
  // Ends a move that is still under way, such as one whose callback asked for this.
  ++move_;
  position_ = -delay_;
  isAtEnd_ = owesComplete_ = false;
  // hasBegun_ stays set, so the next run keeps the old start value and onStart isn't told again;
  // forgetStart clears it for a fresh reading.
  if (hasBegun_) showStart();
}

void Tween::forgetStart() {
  position_ = -delay_;
  hasBegun_ = isAtEnd_ = owesComplete_ = false;
}

void Tween::show(double time, int64_t round, Telling) {
  // Without length there is no share to divide out, so the motion goes straight to its end.
  float share = length_ > 0 ? static_cast<float>(time / length_) : 1;
  // Halfway through the third round of an added-up tween from 0 to 10, the motion gets 0.5 and 2
  // and shows 25.
  motion_->show(wayAt(share), loopKind_ == LoopKind::AddUp ? static_cast<int>(round) : 0);
}

float Tween::wayAt(float share) const {
  return curve_.keys().empty() ? eased(ease_, share) : curve_.evaluate(share);
}

// --- For scripts ---

void Tween::describe(Class<Tween>& c) {
  c.name("Tween").base<Object>();
  c.method<&Tween::setDelay>();
  // The default 0 is LoopKind::Restart.
  c.method<&Tween::setLoops>().defaults({0});
  c.methods<&Tween::setEase, &Tween::setCurve, &Tween::setAutoKill, &Tween::setTimeScale,
            &Tween::setTarget, &Tween::onStart, &Tween::onUpdate, &Tween::onComplete,
            &Tween::onKill, &Tween::play, &Tween::pause, &Tween::playForward, &Tween::playBackwards,
            &Tween::rewind, &Tween::complete>();
  c.method<&Tween::kill>().defaults({false});
  c.property<&Tween::isAlive>();
  c.property<&Tween::isPlaying>();
  c.property<&Tween::isComplete>();

  c.function<[](const Ref<Transform>& transform, Vec3 end, float seconds) {
    return tweenLocalPosition(*transform, end, seconds);
  }>("localPosition");
  // Scripts can't choose a mode here, so each angle takes the shorter way.
  c.function<[](const Ref<Transform>& transform, Vec3 degrees, float seconds) {
    return tweenLocalRotation(*transform, degrees, seconds);
  }>("localRotation");
  c.function<[](const Ref<Transform>& transform, Vec3 end, float seconds) {
    return tweenScale(*transform, end, seconds);
  }>("scale");
  // The tween has no target, so killAllOf finds it only after setTarget has given it one.
  c.function<[](float start, float end, float seconds, const Callback<void(float)>& set) {
    return tweenValue<float>(start, end, seconds, set);
  }>("value");
  c.function<[](const Ref<Object>& target) { killTweens(*target); }>("killAllOf");
}

}  // namespace engine
