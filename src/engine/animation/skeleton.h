// A skeleton in its present pose.
#pragma once

#include "engine/animation/skeleton_data.h"

namespace engine {

struct BonePose {
  Vec2 position{0};
  float rotation = 0;
  Vec2 scale{1};
};

class Skeleton final : public Object {
 public:
  static void describe(Class<Skeleton>& c);
  explicit Skeleton(SkeletonData* data);

  SkeletonData* data() const { return data_; }

  float scaleX = 1, scaleY = 1;  // -1 flips it
  const std::string& skin() const { return skin_; }
  // Throws std::invalid_argument for a skin that the data lacks; "" is none.
  void setSkin(const std::string& name);
  void setToSetupPose();

  // As the bones of the data stand.
  std::vector<BonePose> bones;
  // Puts the bones where the animation has them at that time.
  void pose(const SkeletonAnimation& animation, float time);

  // The four corners of each picture, from the back to the front. They go clockwise also where the
  // picture is flipped, so that its front is seen.
  struct Corner {
    Vec2 position, uv;
  };
  const std::vector<Corner>& corners();

 private:
  Ref<SkeletonData> data_;
  std::string skin_;
  std::vector<glm::mat3> places_;  // of the bones, in the space of the skeleton
  std::vector<Corner> corners_;
};

}  // namespace engine
