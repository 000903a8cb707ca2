#include "engine/animation/skeleton_player.h"

#include "engine/base/log.h"

namespace engine {

void SkeletonPlayer::setData(SkeletonData* data) {
  data_ = data;
  skeleton_ = nullptr;
  tracks_ = nullptr;
}

void SkeletonPlayer::build() const {
  if (skeleton_ || !data_) return;
  skeleton_ = make<Skeleton>(data_);
  tracks_ = make<SkeletonTracks>(skeleton_);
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

void SkeletonPlayer::advance(float seconds) {
  if (SkeletonTracks* playing = tracks()) playing->advance(seconds);
}

}  // namespace engine
