// Parts of effects that have a time or a place of their own, which the scripts may set.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Moves from one place to another.
class FXMoveComponent final : public Component {
 public:
  static void describe(Class<FXMoveComponent>& c) {
    c.name("FXMoveComponent").base<Component>();
    c.field<&FXMoveComponent::startPos>();
    c.field<&FXMoveComponent::endPos>();
  }
  Vec3 startPos{0}, endPos{0};
};

// Turns from the one place to the other.
class FXLookAtComponent final : public Component {
 public:
  static void describe(Class<FXLookAtComponent>& c) {
    c.name("FXLookAtComponent").base<Component>();
    c.field<&FXLookAtComponent::basePos>();
    c.field<&FXLookAtComponent::targetPos>();
  }
  Vec3 basePos{0}, targetPos{0};
};

// Leaves marks around a place.
class FXRandomHitComponent final : public Component {
 public:
  static void describe(Class<FXRandomHitComponent>& c) {
    c.name("FXRandomHitComponent").base<Component>();
    c.field<&FXRandomHitComponent::targetPos>();
  }
  Vec3 targetPos{0};
};

// Shows its object later.
class FXDelayActiveComponent final : public Component {
 public:
  static void describe(Class<FXDelayActiveComponent>& c) {
    c.name("FXDelayActiveComponent").base<Component>();
    c.field<&FXDelayActiveComponent::delay>();
  }
  float delay = 0;  // seconds
};

// Lets renderers fade with the widgets around them.
class FXAlphaComponent final : public Component {
 public:
  static void describe(Class<FXAlphaComponent>& c) {
    c.name("FXAlphaComponent").base<Component>();
    c.field<&FXAlphaComponent::syncFrameCount>();
  }
  float syncFrameCount = 30;
};

// Starts the effect that its object is.
class FXComponentLaunch final : public Component {
 public:
  static void describe(Class<FXComponentLaunch>& c) {
    c.name("FXComponentLaunch").base<Component>();
    c.method<&FXComponentLaunch::PlayFX>();
  }
  void PlayFX() { object().setActive(true); }
};

}  // namespace kvrn
