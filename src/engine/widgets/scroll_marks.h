// Components that layouts carry and scripts find by their kind. They do nothing here.
#pragma once

#include "engine/scene/component.h"

namespace engine {

class PullToRefreshBehaviour final : public Component {
 public:
  static void describe(Class<PullToRefreshBehaviour>& c);
};

class CircularScrollView final : public Component {
 public:
  static void describe(Class<CircularScrollView>& c);
};

}  // namespace engine
