// What a clip drives below one object: found by name once, then written directly.
#pragma once

#include "engine/animation/animated_value.h"
#include "engine/animation/clip.h"
#include "engine/scene/scene_object.h"

namespace engine {

class ClipTargets {
 public:
  // A curve without a target is left out, with one warning for all players of the clip.
  ClipTargets(const Clip& clip, SceneObject& root);

  // False when something that it drives is missing, or the clip has got more curves.
  bool isUpToDate() const;

  // Writes the values that the clip has at that time. With a share below 1 they lie between those
  // of the last `keepPose` and the clip's. A target that can't be written is logged and given up.
  void pose(float time, float share = 1);
  void keepPose();

 private:
  enum class Turn { None, Angles, Rotation };
  struct Target {
    AnimatedValue value;
    Turn turn;
    int begin, end;        // its channels
    bool isWhole = false;  // nothing of the old value stays
    bool isGivenUp = false;
  };
  struct Channel {
    int curve;
    int offset;  // in the value
    const TypeInfo* type;
    float kept = 0;
  };

  void add(int curve, Object& object, std::string_view field);
  float kept(const Clip& clip, const Target& target, const Channel& channel, float time) const;
  void write(const Clip& clip, const Target& target, float time, float share);

  Ref<const Clip> clip_;
  size_t curveCount_;
  bool isComplete_ = true;
  std::vector<Target> targets_;
  std::vector<Channel> channels_;
};

}  // namespace engine
