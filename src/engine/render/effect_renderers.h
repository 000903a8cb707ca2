// Renderers that make their triangles for the camera that looks.
#pragma once

#include <deque>

#include "engine/render/renderer.h"
#include "engine/render/textures/sprite.h"

namespace engine {

// Shows the particles of the system on its object, in slot 0. Slot 1 is the material of their
// trails.
class ParticleRenderer final : public Renderer {
 public:
  static void describe(Class<ParticleRenderer>& c);

  int maskInteraction = 0;  // 0..2; only noted

  Material* trailMaterial() const;
  void setTrailMaterial(Material* material);

  // Shows only what lies inside of the rectangle, which stands in a space of its own; none shows
  // everything.
  void setClip(std::optional<Rect> rectangle, const Mat4& toWorld = Mat4(1));
  // Not drawn at all while it is on.
  bool isCulled = false;
  // While this one is active, it has the particles drawn, and no camera looks for them.
  Ref<Component> host;

  Bounds bounds() const override;
  void collect(const View& view, DrawItems& items) override;
  // What the host draws of it.
  void collectHosted(const View& view, DrawItems& items, float alpha);

 private:
  std::optional<Rect> clip_;
  Mat4 clipToWorld_{1};
  Geometry geometry_;
};

// A ribbon behind a moving object.
class TrailRenderer final : public Renderer {
 public:
  static void describe(Class<TrailRenderer>& c);

  float startWidth = 1, endWidth = 1;
  // How many seconds of the way it shows. 0 empties it.
  float time() const { return time_; }
  void setTime(float seconds);

  void onEnabled() override;
  void onLateUpdate() override;
  Bounds bounds() const override;
  void collect(const View& view, DrawItems& items) override;

 private:
  struct Point {
    Vec3 position;
    float age;
  };
  float time_ = 5;
  std::deque<Point> points_;  // the newest first
  Geometry geometry_;
};

// A sprite in the scene, in its own size.
class SpriteRenderer final : public Renderer {
 public:
  static void describe(Class<SpriteRenderer>& c);

  Ref<Sprite> sprite;
  Color color = kWhite;

  Bounds bounds() const override;
  void collect(const View& view, DrawItems& items) override;

 private:
  Rect rectangle() const;
  Geometry geometry_;
};

}  // namespace engine
