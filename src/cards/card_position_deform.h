// Bends the recorded way of a card to where it has to go.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class CardPositionDeform final : public Component {
 public:
  static void describe(Class<CardPositionDeform>& c) {
    c.name("CardPositionDeform").base<Component>();
  }
};

}  // namespace kvrn
