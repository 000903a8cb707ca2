// What the tests of scene objects share.
#pragma once

#include <gtest/gtest.h>

#include "engine/scene/life_cycle.h"
#include "engine/scene/scene.h"
#include "support/captured_log.h"

namespace engine {

// Every test begins and ends without any object.
class SceneTest : public testing::Test {
 protected:
  ~SceneTest() override { LifeCycle::destroyAll(); }

  // The steps of one frame that concern scene objects.
  void frame(double seconds = 0.02) {
    LifeCycle::beginFrame(time_ += seconds);
    LifeCycle::changeScenes();
    LifeCycle::start();
    LifeCycle::fixedStep();
    LifeCycle::update();
    LifeCycle::lateUpdate();
    LifeCycle::destroyDoomed();
  }

  EventLog record;
  CapturedLog log{&record};

 private:
  double time_ = 0;
};

}  // namespace engine
