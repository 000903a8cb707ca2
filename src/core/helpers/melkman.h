// The convex hull of points in a plane.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class Melkman : public Object {
 public:
  static void describe(Class<Melkman>& c);

  explicit Melkman(const std::vector<Vec2>& points) : pointArray(points) {}

  // Counter-clockwise; the last point is the first one again. Throws unless there are three points
  // that don't lie on one line.
  std::vector<Vec2> GetTubaoPoint();

 private:
  void sortAroundLowest();

  std::vector<Vec2> pointArray;
};

}  // namespace kvrn
