// What content puts beside particle systems.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Gathers the particles in one point.
class ParticleConverge final : public Component {
 public:
  static void describe(Class<ParticleConverge>& c) { c.name("ParticleConverge").base<Component>(); }
};

// Tells when they reach their targets.
class ParticleCollisionNotify final : public Component {
 public:
  static void describe(Class<ParticleCollisionNotify>& c) {
    c.name("ParticleCollisionNotify").base<Component>();
  }
};

// Clips them to a scroll view.
class ParticleMask final : public Component {
 public:
  static void describe(Class<ParticleMask>& c) { c.name("ParticleMask").base<Component>(); }
};

}  // namespace kvrn
