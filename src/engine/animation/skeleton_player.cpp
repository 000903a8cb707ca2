/*
 * Moves the joined skeleton components on by the frame time and gives each player its skeleton and
 * tracks on demand. The getters build the pair at the first request and keep it. setData() drops
 * it, so that the next request builds another from the new data.
 */
#include "engine/animation/skeleton_player.h"

#include "engine/base/log.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/scene/hook_list.h"

namespace engine {

namespace {

HookList users;

const FrameStep moveSkeletons(Phase::Skeletons, [] {
  const float seconds = clock().frameTime();
  users.run([&](Component& user) {
    guarded(user, [&] { dynamic_cast<SkeletonUser&>(user).advance(seconds); });
  });
});

}  // namespace

void SkeletonUser::joinFrames(Component& user) { users.add(user); }
void SkeletonUser::leaveFrames(Component& user) { users.remove(user); }

void SkeletonPlayer::setData(SkeletonData* data) {
  // Ends a step that may still be running on the old tracks, as when a handler calls this.
  if (tracks_) tracks_->stop();
  data_ = data;
  skeleton_ = nullptr;
  tracks_ = nullptr;
}

void SkeletonPlayer::build() const {
  if (skeleton_ || !data_) return;
  skeleton_ = make<Skeleton>(data_);
  tracks_ = make<SkeletonTracks>(skeleton_);
  // The skin comes first: if the data lacks it, setSkin() throws and the animation is not started.
  guarded(data_, [&] {
    skeleton_->setSkin(skin);
    if (!animation.empty()) tracks_->set(0, animation, loops);
  });
}

Skeleton* SkeletonPlayer::skeleton() const {
  build();
  return data_ ? skeleton_.get() : nullptr;
}

SkeletonTracks* SkeletonPlayer::tracks() const {
  build();
  return data_ ? tracks_.get() : nullptr;
}

// The local Ref keeps the tracks alive until their step returns, even if setData() drops them
// meanwhile.
void SkeletonPlayer::advance(float seconds) {
  // What it tells may bring other data.
  if (const Ref<SkeletonTracks> playing = tracks()) playing->advance(seconds);
}

}  // namespace engine
