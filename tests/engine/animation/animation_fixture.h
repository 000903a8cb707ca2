// What the tests of moving things share.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/animation/clip.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene.h"
#include "support/captured_log.h"
#include "support/event_log.h"
#include "support/test_clock.h"

namespace engine {

inline EventLog& happened() {
  static EventLog record;
  return record;
}

// Takes the events of clips, holds values that clips drive, and moves its object in late updates.
class Puppet final : public Component {
 public:
  static void describe(Class<Puppet>& c) {
    c.name("Puppet").base<Component>();
    c.field<&Puppet::size>();
    c.field<&Puppet::isLit>();
    c.field<&Puppet::tint>();
    c.method<&Puppet::note>();
    c.method<&Puppet::act>();
  }

  int size = 0;
  bool isLit = false;
  Color tint;
  Vec3 push{0};
  std::function<void()> action;

  void note(const std::string& text) { happened().add(text); }
  void act() { action(); }
  void onLateUpdate() override {
    if (push != Vec3(0)) transform().setLocalPosition(transform().localPosition() + push);
  }
};

class AnimationTest : public testing::Test {
 protected:
  AnimationTest() { happened().take(); }
  ~AnimationTest() override { LifeCycle::destroyAll(); }

  // Moves x from 0 to its length, one unit a second.
  static Ref<Clip> moving(float length, const std::string& name = "move") {
    auto clip = make<Clip>();
    clip->setName(name);
    clip->add({"", "Transform", "localPosition.x", Curve::straight(0, 0, length, length)});
    return clip;
  }

  static float x(const Component* component) { return component->transform().localPosition().x; }

  CapturedLog log;
  TestClock clock;
};

}  // namespace engine
