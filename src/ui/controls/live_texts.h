// Texts and pictures that change with time or sound.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Hours, minutes and seconds in texts of their own.
class SimpleCountdownTime final : public Component {
 public:
  static void describe(Class<SimpleCountdownTime>& c) {
    c.name("SimpleCountdownTime").base<Component>();
  }
};

// The dots of a waiting text.
class SimpleTextTyper final : public Component {
 public:
  static void describe(Class<SimpleTextTyper>& c) { c.name("SimpleTextTyper").base<Component>(); }
};

// How loud the player speaks.
class VoiceEnergyImg final : public Component {
 public:
  static void describe(Class<VoiceEnergyImg>& c) { c.name("VoiceEnergyImg").base<Component>(); }
};

}  // namespace kvrn
