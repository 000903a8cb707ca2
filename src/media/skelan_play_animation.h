// Plays animations of a skeleton one after another.
#pragma once

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// The last one goes on for good.
class SkelanPlayAnimation final : public Component {
 public:
  static void describe(Class<SkelanPlayAnimation>& c);

  std::vector<std::string> animationNameLst;

  // For the next start.
  void ModifyAnimationLst(const std::vector<std::string>& animationLst);

  void onStarted() override;
};

}  // namespace kvrn
