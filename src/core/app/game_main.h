// The component that stands for the whole client.
#pragma once

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class GameMain : public Component {
 public:
  static void describe(Class<GameMain>& c);

  static inline Ref<GameMain> Inst;

  void onCreated() override { Inst = this; }
};

}  // namespace kvrn
