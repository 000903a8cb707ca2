/*
 * Plays tweens and callbacks at set moments of one time line. Building keeps the parts sorted and
 * the length up to date, until the sequence begins or is itself taken by another. Then show()
 * plays through the rounds that have passed and on to the asked time, forwards with playTo and
 * backwards with goBackTo. Both keep now_ and next_ in step, the parts before next_ being those
 * that have begun, and set tweens through showPart.
 */
#include "engine/frame/sequence.h"

#include "engine/base/log.h"

namespace engine {

namespace {

// Nobody sees more rounds than that in one step.
constexpr int64_t kRoundsAtOnce = 1000;

}  // namespace

// --- Building ---

void Sequence::append(Tween* tween) {
  // Noted before take() makes length_ grow. After appending tweens of 2 s and 1 s, lastAppended_
  // is 2, and a joined tween starts there too. A refused tween changes nothing.
  const double time = length_;
  if (take(time, tween)) lastAppended_ = time;
}

void Sequence::join(Tween* tween) { take(lastAppended_, tween); }

void Sequence::insert(float time, Tween* tween) { take(time, tween); }

void Sequence::appendPause(float seconds) {
  if (!hasBegun_ && !isTaken_) length_ += std::max(seconds, 0.f);
}

void Sequence::appendCallback(Callback<void()> function) {
  add({length_, length_, nullptr, std::move(function)});
}

void Sequence::insertCallback(float time, Callback<void()> function) {
  add({time, time, nullptr, std::move(function)});
}

bool Sequence::take(double time, Tween* tween) {
  if (!tween || !tween->isAlive_ || tween->isTaken_ || tween == this) return false;
  if (!isAlive_ || hasBegun_ || isTaken_) return false;
  tween->loops_ = std::max(tween->loops_, 1);  // an endless part would never let the others go on
  tween->forgetStart();
  tween->isTaken_ = true;
  time = std::max(time, 0.0);
  // With time 1, a delay of 0.5 and an end() of 2, the part goes from 1 to 3.5.
  add({time, time + tween->delay_ + tween->end(), tween, {}});
  return true;
}

void Sequence::add(Part part) {
  if (!isAlive_ || hasBegun_ || isTaken_) return;
  length_ = std::max(length_, part.end);
  // Goes behind parts of equal time, so these run in the order in which they were added.
  auto after = std::upper_bound(parts_.begin(), parts_.end(), part.time,
                                [](double time, const Part& other) { return time < other.time; });
  parts_.insert(after, std::move(part));
}

void Sequence::killParts() {
  for (auto& part : parts_) {
    if (part.tween) part.tween->kill();
  }
}

void Sequence::release() {
  Tween::release();
  for (auto& part : std::exchange(parts_, {})) {
    if (part.tween) part.tween->release();
  }
}

// --- Moving ---

void Sequence::forgetStart() {
  Tween::forgetStart();
  next_ = 0;
  now_ = 0;
  round_ = 0;
  for (auto& part : parts_) {
    if (part.tween) part.tween->forgetStart();
  }
}

void Sequence::showStart() {
  round_ = 0;
  goBackTo(0);
}

void Sequence::show(double time, int64_t round, Telling telling) {
  if (telling == Telling::Own || isBackwards_) telling = Telling::None;
  const bool returns = loopKind_ == LoopKind::BackAndForth;
  const int64_t move = move_;
  // Skips an even number of rounds, so that back-and-forth keeps its direction: from round 0 to
  // 2505 it skips 1504 and plays 1001.
  round_ += std::max<int64_t>(round - round_ - kRoundsAtOnce, 0) / 2 * 2;
  for (; round_ < round; ++round_) {
    if (returns && round_ % 2 == 1)
      goBackTo(0);
    else
      playTo(length_, telling);
    // Callbacks run during playTo, so a false isStill(move) drops the rest of this call.
    if (!isStill(move)) return;
    if (!returns) goBackTo(0);
  }
  round_ = round;
  if (time >= now_)
    playTo(time, telling);
  else
    goBackTo(time);
}

// From one moment at which something begins or ends to the next, so that every part finds what the
// earlier ones have left.
void Sequence::playTo(double time, Telling telling) {
  const int64_t move = move_;
  for (;;) {
    double moment = time;
    // A part that starts a hair after the target counts as reached, so rounding doesn't put it
    // off.
    if (next_ < parts_.size() && parts_[next_].time < time + kHair) moment = parts_[next_].time;
    for (size_t i = 0; i < next_; ++i) {
      for (double stop : {parts_[i].begin(), parts_[i].end}) {
        if (stop > now_) moment = std::min(moment, stop);
      }
    }
    const double before = std::exchange(now_, moment);
    // With A from 0 to 2 and B from 2 to 3, playing from 0 to 2.5 stops at 0, 2 and 2.5. At 2 A
    // gets its last value before B begins; at 2.5 only B moves, as A's end isn't after 2.
    for (size_t i = 0; i < next_ && isStill(move); ++i) {
      if (parts_[i].end > before) showPart(parts_[i], telling);
    }
    while (isStill(move) && next_ < parts_.size() && parts_[next_].time <= moment) {
      const Part& part = parts_[next_++];
      if (part.tween)
        showPart(part, telling);
      else
        tell(part.function, telling);
    }
    if (!isStill(move) || moment >= time) return;
  }
}

void Sequence::goBackTo(double time) {
  now_ = time;
  // Latest part first, so that where two tweens set the same thing, the earlier one has the last
  // word. Going back to 1 with the parts above returns B to its start and moves A to 1.
  for (size_t i = next_; i-- > 0;) {
    const Part& part = parts_[i];
    const bool isUndone = part.time >= time;
    if (isUndone) next_ = i;
    if (part.tween && (isUndone || part.end > time)) showPart(part, Telling::None, isUndone);
  }
}

void Sequence::showPart(const Part& part, Telling telling, bool atStart) {
  Tween& tween = *part.tween;
  if (!tween.isAlive_) return;
  if (tween.hasLostTarget()) return tween.kill();
  try {
    if (atStart)
      tween.returnToStart();
    else
      tween.moveTo(now_ - part.time - tween.delay_, telling);
  } catch (...) {
    // A part that throws is logged and killed alone; the others play on.
    log::currentException(tween.target_);
    tween.kill();
  }
}

// --- For scripts ---

void Sequence::describe(Class<Sequence>& c) {
  c.name("Sequence").base<Tween>();
  c.constructor<>();
  c.methods<&Sequence::append, &Sequence::join, &Sequence::insert, &Sequence::appendPause,
            &Sequence::appendCallback, &Sequence::insertCallback>();
}

}  // namespace engine
