// The models among which a player chooses a colour.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class ChooseColorModelClick final : public Component {
 public:
  static void describe(Class<ChooseColorModelClick>& c);

  bool ChoosingColor = false;  // a click is under way: others are ignored

  void PlayClickAnim(int32_t idx);
  void HideEffect() { destroy(&object()); }
};

}  // namespace kvrn
