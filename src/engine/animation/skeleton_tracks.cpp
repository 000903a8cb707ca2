/*
 * Plays animations on numbered tracks and brings them together in one skeleton. Each track has a
 * current entry and a queue behind it. A step first carries the tracks forward from one moment
 * that counts to the next, telling events on the way; only then are they posed in order, so that a
 * higher track overrides the values it has curves for. Handlers may change the tracks while they
 * are told, so the code looks a track up anew and checks that its entry is still the current one.
 */
#include "engine/animation/skeleton_tracks.h"

#include <limits>

#include "engine/base/log.h"

namespace engine {

namespace {

constexpr double kNever = std::numeric_limits<double>::infinity();

}  // namespace

// --- What stands on the tracks ---

SkeletonTracks::Track& SkeletonTracks::trackAt(int index) {
  if (index < 0 || index > 99) throw std::invalid_argument("there is no such track");
  // Growing may move the tracks in memory, so a Track& must not be kept across a call to a
  // handler.
  if (index >= std::ssize(tracks_)) tracks_.resize(index + 1);
  return tracks_[index];
}

Ref<TrackEntry> SkeletonTracks::entry(const std::string& animation, bool loops) const {
  SkeletonData* data = skeleton_->data();
  auto made = make<TrackEntry>();
  // A plain pointer into the data: its list of animations must not change while the entry is in
  // use.
  made->animation_ = data ? data->animation(animation) : nullptr;
  if (!made->animation_) throw std::invalid_argument("there is no animation \"" + animation + "\"");
  made->setName(animation);
  made->loops_ = loops;
  return made;
}

void SkeletonTracks::start(int track, Ref<TrackEntry> entry) {
  if (entry && entry->mix_ > 0) entry->from_ = skeleton_->bones;
  // Exchanged before `ended` is told, so that a handler finds the new entry in place and may
  // replace it in turn.
  const Ref<TrackEntry> old = std::exchange(tracks_[track].current, entry);
  if (old) guarded(this, [&] { old->ended(*old); });
}

TrackEntry* SkeletonTracks::set(int track, const std::string& animation, bool loops) {
  // Made first, so that an unknown animation throws before the track is touched.
  Ref<TrackEntry> made = entry(animation, loops);
  made->mix_ = defaultMix;
  // Emptied before start() tells `ended`, so that what a handler adds then stays in the queue.
  trackAt(track).next.clear();
  start(track, made);
  return made;
}

TrackEntry* SkeletonTracks::add(int track, const std::string& animation, bool loops, float delay) {
  Ref<TrackEntry> made = entry(animation, loops);
  made->mix_ = defaultMix;
  Track& on = trackAt(track);
  if (!on.current) on.current = make<TrackEntry>();  // only waits
  const TrackEntry& before = on.next.empty() ? *on.current : *on.next.back();
  const double duration = before.animation_ ? before.animation_->duration : 0;
  const int passes = before.loops_ ? before.passes_ + 1 : 1;
  // Behind a loop of 2 s with 3 completed passes, a delay of 0.5 gives 4 * 2 + 0.5 = 8.5; behind
  // the same animation played once, 2.5. A loop that still waits in the queue has no passes yet,
  // so it gets one. A negative delay counts as 0.
  made->startsAt_ = passes * duration + std::max(delay, 0.f);
  on.next.push_back(made);
  return made;
}

void SkeletonTracks::clear(int track) {
  trackAt(track).next.clear();
  start(track, nullptr);
}

void SkeletonTracks::clear() {
  for (int i = 0; i < std::ssize(tracks_); ++i) clear(i);
}

void SkeletonTracks::setEmpty(float mix) {
  for (int i = 0; i < std::ssize(tracks_); ++i) {
    auto made = make<TrackEntry>();
    // Having no animation, this entry has no pass that ends: it sets all bones back in each step
    // until another entry takes its place.
    made->toSetupPose_ = true;
    made->mix_ = mix;
    tracks_[i].next.clear();
    start(i, made);
  }
}

// --- Going on ---

void SkeletonTracks::advance(float seconds) {
  if (!skeleton_->data()) return;
  for (int i = 0; i < std::ssize(tracks_); ++i) advance(i, seconds);
  for (size_t i = 0; i < tracks_.size(); ++i) {
    if (tracks_[i].current) pose(*tracks_[i].current);
  }
}

void SkeletonTracks::stop() {
  // The list keeps its length, so a running step can still look up its track; it finds no current
  // entry there and returns.
  for (Track& track : tracks_) track = {};
}

// It holds its last pose.
bool TrackEntry::isOver() const { return passes_ > 0 && (!loops_ || animation_->duration <= 0); }

// An animation without length is over after one pass even if it loops. Otherwise its end would
// come again and again at time 0, and advance() would never use up its step.
double TrackEntry::nextPassEnd() const {
  return !animation_ || isOver() ? kNever : (passes_ + 1.0) * animation_->duration;
}

// From one moment that counts to the next: the end of a pass, the start of the next animation, the
// end of the step. Whoever is told may put another animation on the track, which begins with the
// next step.
void SkeletonTracks::advance(int track, double left) {
  while (const Ref<TrackEntry> entry = tracks_[track].current) {
    auto isCurrent = [&] { return tracks_[track].current == entry; };
    const auto& next = tracks_[track].next;
    // A start that has already gone by counts as now: if the entry is at 5 s and the next one was
    // due at 2.5, it gives way at once.
    const double nextStart = next.empty() ? kNever : std::max(next[0]->startsAt_, entry->time_);
    const double passEnd = entry->nextPassEnd();
    // A loop of 2 s that is at 1.5 with 1 s left goes to 2, completes its pass, and goes on to 2.5
    // in the next round.
    const double to = std::min({entry->time_ + left, nextStart, passEnd});
    left -= to - entry->time_;

    tellEvents(track, *entry, to);
    if (!isCurrent()) return;
    // `to` is one of the three values compared above, so == tells which moment has come. Events at
    // the very end of the pass have been told by now, before `completed`.
    if (to == passEnd) {
      ++entry->passes_;
      entry->passStarts_ = true;
      guarded(this, [&] { entry->completed(*entry); });
      guarded(this, [&] { completed(*entry); });
      if (!isCurrent()) return;
    }
    // Asks the track again, since a handler may have emptied the queue. What is left of the step
    // goes to the new entry: due in 0.1 s with 0.25 s left, it gets 0.15.
    if (to == nextStart && !tracks_[track].next.empty()) {
      const Ref<TrackEntry> following = tracks_[track].next.front();
      tracks_[track].next.erase(tracks_[track].next.begin());
      start(track, following);
    } else if (left <= 0) {
      return;
    }
  }
}

void SkeletonTracks::tellEvents(int track, TrackEntry& entry, double to) {
  // The time moves on even for an entry that only waits or is over, because the start of the next
  // one and the mix depend on it.
  const double from = std::exchange(entry.time_, to);
  if (!entry.animation_ || entry.isOver() || to == from) return;
  // Taken only after the return for a step of no length, which would otherwise use up the flag and
  // lose the events at the start of the pass.
  const bool starts = std::exchange(entry.passStarts_, false);
  const double passStart = entry.passes_ * static_cast<double>(entry.animation_->duration);
  for (auto& event : entry.animation_->events) {
    const double moment = passStart + event.time;
    // An event exactly at `from` was told by the step that ended there, unless a pass begins: in
    // the second pass of a 2 s loop, an event at 0 lies at 2 and is told because of `starts`.
    if (moment > to || moment < from || (moment == from && !starts)) continue;
    guarded(this, [&] { this->event(entry, event.name); });
    if (tracks_[track].current != &entry) return;
  }
}

void SkeletonTracks::pose(const TrackEntry& entry) {
  auto& bones = skeleton_->bones;
  if (entry.toSetupPose_) {
    skeleton_->setToSetupPose();
  } else if (entry.animation_) {
    const float duration = entry.animation_->duration;
    // A loop of 2 s at time 5 has 2 passes behind it and shows its moment 1. Without looping
    // nothing is taken off, and the limit below holds the last pose.
    const double passed = entry.loops_ ? entry.passes_ * static_cast<double>(duration) : 0;
    const double time = std::min<double>(entry.time_ - passed, duration);
    skeleton_->pose(*entry.animation_, static_cast<float>(time));
  }
  // Past the mix the pose stands as it is. A snapshot with another number of bones can't be
  // matched by index and is left out.
  if (entry.time_ >= entry.mix_ || entry.from_.size() != bones.size()) return;
  const float share = static_cast<float>(entry.time_) / entry.mix_;
  for (size_t i = 0; i < bones.size(); ++i) {
    const BonePose& from = entry.from_[i];
    BonePose& bone = bones[i];
    bone.position = glm::mix(from.position, bone.position, share);
    bone.scale = glm::mix(from.scale, bone.scale, share);
    // The short way round.
    const float turn = std::remainder(bone.rotation - from.rotation, 360.f);
    // From 350 to 10 degrees the turn is 20, not -340, so half of the mix gives 360.
    bone.rotation = from.rotation + turn * share;
  }
}

void TrackEntry::describe(Class<TrackEntry>& c) {
  c.name("TrackEntry").base<Object>();
  c.property<&TrackEntry::loops>();
  c.property<&TrackEntry::time>();
}

void SkeletonTracks::describe(Class<SkeletonTracks>& c) {
  c.name("SkeletonTracks").base<Object>();
  c.field<&SkeletonTracks::defaultMix>();
  c.methods<&SkeletonTracks::set, &SkeletonTracks::add>();
  c.method<overload<void(int)>(&SkeletonTracks::clear)>();
  c.method<overload<void()>(&SkeletonTracks::clear)>();
  c.method<&SkeletonTracks::setEmpty>();
}

}  // namespace engine
