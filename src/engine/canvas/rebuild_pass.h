// Brings everything on canvases up to date, once in a frame.
#pragma once

#include <vector>

#include "engine/object/ref.h"

namespace engine {

class Graphic;

class RebuildPass {
 public:
  // The graphic is built in the next round.
  static void add(Graphic& graphic);

  // Layouts, clip rectangles, materials and meshes, "mesh rebuilt" notices; and again, as long as
  // something is dirty. Called from inside, it does nothing.
  static void run();

 private:
  static void runRounds();
  static bool round();

  static std::vector<Ref<Graphic>> dirty_, building_;
  static bool isRunning_;
};

}  // namespace engine
