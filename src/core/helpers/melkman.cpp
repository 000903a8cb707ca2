#include "core/helpers/melkman.h"

namespace kvrn {

namespace {

constexpr double kSame = 0.000001;  // angles and distances that differ by less are equal

// Above 0 when b lies left of the way from o through a, 0 on its line.
double isLeft(Vec2 o, Vec2 a, Vec2 b) {
  double cross =
      static_cast<double>(a.x - o.x) * (b.y - a.y) - static_cast<double>(a.y - o.y) * (b.x - a.x);
  return std::nearbyint(cross * 1e8) / 1e8;
}

}  // namespace

void Melkman::sortAroundLowest() {
  const Vec2 lowest = *std::min_element(pointArray.begin(), pointArray.end(),
                                        [](Vec2 a, Vec2 b) { return a.y < b.y; });
  struct Ray {
    double angle, distance;
    Vec2 point;
  };
  std::vector<Ray> rays;
  for (Vec2 point : pointArray) {
    double x = point.x - lowest.x, distance = std::hypot(x, point.y - lowest.y);
    rays.push_back({distance > 0 ? std::acos(x / distance) : 0, distance, point});
  }
  std::stable_sort(rays.begin(), rays.end(),
                   [](const Ray& a, const Ray& b) { return a.angle < b.angle; });
  // Those in one direction by their distance.
  for (auto first = rays.begin(); first != rays.end();) {
    auto last = first + 1;
    while (last != rays.end() && last->angle - first->angle < kSame) ++last;
    std::stable_sort(first, last,
                     [](const Ray& a, const Ray& b) { return a.distance < b.distance; });
    first = last;
  }
  for (size_t i = 0; i < rays.size(); ++i) pointArray[i] = rays[i].point;
}

std::vector<Vec2> Melkman::GetTubaoPoint() {
  const auto& p = pointArray;
  const int n = static_cast<int>(p.size());
  if (n < 3) throw std::invalid_argument("a hull needs three points");
  sortAroundLowest();

  // A queue with two ends, begun in its middle with the first triangle. Of the points on its first
  // edge the farthest counts.
  std::vector<int> queue(2 * n);
  int second = 1, next = 2;
  while (next < n && isLeft(p[0], p[second], p[next]) == 0) second = next++;
  if (next == n) throw std::invalid_argument("the points lie on one line");
  int bottom = n - 1, top = n + 2;
  queue[n] = 0;
  queue[n + 1] = second;
  queue[bottom] = queue[top] = next;
  if (isLeft(p[0], p[second], p[next]) < 0) std::swap(queue[n], queue[n + 1]);

  for (int i = next + 1; i < n; ++i) {
    auto leftOfTop = [&] { return isLeft(p[queue[top - 1]], p[queue[top]], p[i]); };
    auto leftOfBottom = [&] { return isLeft(p[queue[bottom]], p[queue[bottom + 1]], p[i]); };
    if (leftOfTop() > 0 && leftOfBottom() > 0) continue;  // inside
    while (top - bottom > 1 && leftOfTop() <= 0) --top;
    queue[++top] = i;
    while (top - bottom > 1 && leftOfBottom() <= 0) ++bottom;
    queue[--bottom] = i;
  }

  std::vector<Vec2> hull;
  for (int i = bottom; i <= top; ++i) hull.push_back(p[queue[i]]);
  return hull;
}

void Melkman::describe(Class<Melkman>& c) {
  c.name("Melkman").base<Object>();
  c.constructor<const std::vector<Vec2>&>();
  c.method<&Melkman::GetTubaoPoint>();
}

}  // namespace kvrn
