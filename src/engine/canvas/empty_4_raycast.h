// Takes touches without being seen.
#pragma once

#include "engine/canvas/graphic.h"

namespace engine {

class Empty4Raycast final : public Graphic {
 public:
  static void describe(Class<Empty4Raycast>& c) { c.name("Empty4Raycast").base<Graphic>(); }

 protected:
  void populate(MeshBuilder&) override {}
};

}  // namespace engine
