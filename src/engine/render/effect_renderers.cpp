/*
 * Builds the triangles of particles, trails and sprites each time a view collects them, since
 * particle squares and ribbons turn towards the eye. Every collect empties the renderer's own
 * geometry, fills it quad by quad through addQuad and hands it to addItem, which adds one draw
 * item pointing to it. There is one geometry for each renderer, so the next collect overwrites
 * what the last item shows.
 */
#include "engine/render/effect_renderers.h"

#include "engine/frame/clock.h"
#include "engine/render/particle_system.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// See-through things without a material of their own.
Material* defaultMaterial() {
  static const Ref<Material> material = make<Material>(Shader::find("UI/Default"));
  return material;
}

// Corners go round the quad from the one at uv.min(), then along v, then along u. The indices
// start at the vertices already there: the second quad has first = 4 and gets 4, 5, 6, 6, 7, 4.
void addQuad(Geometry& geometry, const Vec3 (&corners)[4], const Rect& uv, Color32 color) {
  auto first = static_cast<uint32_t>(geometry.vertices.size());
  const Vec2 uvs[] = {uv.min(), {uv.x, uv.max().y}, uv.max(), {uv.max().x, uv.y}};
  for (int i = 0; i < 4; ++i) geometry.vertices.push_back({corners[i], color, uvs[i]});
  for (int corner : {0, 1, 2, 2, 3, 0}) geometry.indices.push_back(first + corner);
}

void addItem(DrawItem item, Geometry& geometry, DrawItems& items) {
  // Nothing to show means no item, so callers needn't check for missing particles or too short
  // trails.
  if (geometry.indices.empty()) return;
  geometry.changed();
  if (!item.material) item.material = defaultMaterial();
  item.geometry = &geometry;
  item.indexCount = static_cast<uint32_t>(geometry.indices.size());
  items.push_back(item);
}

// The vectors keep their memory for the next fill. Normals and further uvs stay empty anyway, as
// addQuad adds none.
void clear(Geometry& geometry) {
  geometry.vertices.clear();
  geometry.indices.clear();
}

}  // namespace

// --- Particles ---

Material* ParticleRenderer::trailMaterial() const {
  return sharedMaterials().size() > 1 ? sharedMaterials()[1].get() : nullptr;
}

void ParticleRenderer::setTrailMaterial(Material* material) {
  auto materials = sharedMaterials();
  // Slot 0 may stay empty here. It has to exist so that the trail's material lands in slot 1.
  if (materials.size() < 2) materials.resize(2);
  materials[1] = material;
  setMaterials(std::move(materials));
}

void ParticleRenderer::setClip(std::optional<Rect> rectangle, const Mat4& toWorld) {
  clip_ = rectangle;
  // collectHosted uses this matrix even without a clip, so an old one would displace the
  // particles.
  clipToWorld_ = rectangle ? toWorld : Mat4(1);
}

Bounds ParticleRenderer::bounds() const {
  auto* system = object().get<ParticleSystem>();
  if (!system || system->particles().empty())
    return Bounds::fromCenter(transform().position(), Vec3(0));
  // Inside out, so that the first particle sets both ends. The return above keeps this box from
  // getting out when there are no particles.
  Bounds bounds{Vec3(INFINITY), Vec3(-INFINITY)};
  for (auto& particle : system->particles()) {
    // A square turned by 45 degrees is 1.414 times its side across, so 1.5 covers any turn.
    bounds.encapsulate(Bounds::fromCenter(particle.position, Vec3(1.5f * particle.size)));
  }
  return system->inWorldSpace ? bounds : transformed(bounds, transform().toWorld());
}

void ParticleRenderer::collect(const View& view, DrawItems& items) {
  if (!host || !host->isActive()) collectHosted(view, items, 1);
}

void ParticleRenderer::collectHosted(const View& view, DrawItems& items, float alpha) {
  auto* system = object().get<ParticleSystem>();
  if (!system || isCulled) return;
  clear(geometry_);
  // Particles in world space ignore the object's place and scale. For others a mirrored object has
  // a negative scale, hence the abs.
  const Mat4 toWorld = system->inWorldSpace ? Mat4(1) : transform().toWorld();
  const float scale = system->inWorldSpace ? 1 : std::abs(transform().worldScale().x);
  for (auto& particle : system->particles()) {
    // The share of its life that has passed: age 1 of 4 seconds gives 0.25. A curve without keys
    // is skipped and changes nothing.
    float life = particle.age / particle.lifetime;
    Color color = particle.color;
    color.a *= alpha;
    float size = particle.size * scale;
    if (!system->alphaOverLife.keys().empty()) color.a *= system->alphaOverLife.evaluate(life);
    if (!system->sizeOverLife.keys().empty()) size *= system->sizeOverLife.evaluate(life);
    // Half the width and height of a square that faces the camera, turned.
    float turn = glm::radians(particle.rotation);
    // Without rotation x points right and y up; at 90 degrees x points up and y left.
    Vec3 x = (view.right() * std::cos(turn) + view.up() * std::sin(turn)) * (size / 2);
    Vec3 y = (view.up() * std::cos(turn) - view.right() * std::sin(turn)) * (size / 2);
    Vec3 at = transformPoint(toWorld, particle.position);
    addQuad(geometry_, {at - x - y, at - x + y, at + x + y, at + x - y}, {0, 0, 1, 1},
            toColor32(color));
  }
  DrawItem item = this->item();
  // The triangles are in the world; clipping needs them in its own space.
  if (clip_) {
    // item.toWorld undoes this inverse, so the triangles stay where they are while the clip
    // applies in their space.
    const Mat4 toClip = glm::inverse(clipToWorld_);
    for (auto& vertex : geometry_.vertices)
      vertex.position = transformPoint(toClip, vertex.position);
  }
  item.toWorld = clipToWorld_;
  item.clip = clip_;
  addItem(item, geometry_, items);
}

// --- Trails ---

void TrailRenderer::setTime(float seconds) {
  time_ = seconds;
  // Points at or beyond time_ are dropped in onLateUpdate too, so with a time of 0 none are left
  // for collect to divide by it.
  if (seconds <= 0) points_.clear();
}

void TrailRenderer::onEnabled() {
  Renderer::onEnabled();
  // Otherwise a ribbon would stretch from where the object was disabled to where it is now.
  points_.clear();
}

void TrailRenderer::onLateUpdate() {
  for (auto& point : points_) point.age += clock().frameTime();
  Vec3 position = transform().position();
  // Only a move adds a point, so the ribbon of a resting object runs out. It comes after the
  // ageing, so the new point starts at 0; the oldest are at the back and leave from there.
  if (points_.empty() || points_.front().position != position) points_.push_front({position, 0});
  while (!points_.empty() && points_.back().age >= time_) points_.pop_back();
}

Bounds TrailRenderer::bounds() const {
  Bounds bounds = Bounds::fromCenter(transform().position(), Vec3(0));
  for (auto& point : points_) {
    bounds.encapsulate(Bounds::fromCenter(point.position, Vec3(std::max(startWidth, endWidth))));
  }
  return bounds;
}

void TrailRenderer::collect(const View& view, DrawItems& items) {
  clear(geometry_);
  // Half the width at a point, square to the way past it and to the line of sight. Neighbouring
  // pieces share it, so that there are no gaps in bends.
  auto half = [&](size_t i) {
    // From the older neighbour to the newer one; at either end the point itself stands in for the
    // missing neighbour.
    const Vec3 way = points_[i == 0 ? 0 : i - 1].position -
                     points_[std::min(i + 1, points_.size() - 1)].position;
    // With a time of 5, widths 1 and 0 and an age of 2.5, the ribbon is 0.5 wide here.
    const float width = glm::mix(startWidth, endWidth, points_[i].age / time_);
    return normalized(glm::cross(way, points_[i].position - view.eye)) * (width / 2);
  };
  // Written as i + 1 < size, as size() - 1 would wrap round for an empty trail.
  for (size_t i = 0; i + 1 < points_.size(); ++i) {
    const Point &near = points_[i], &far = points_[i + 1];
    const Vec3 a = half(i), b = half(i + 1);
    const float start = near.age / time_, end = far.age / time_;
    addQuad(geometry_, {near.position - a, near.position + a, far.position + b, far.position - b},
            {start, 0, end - start, 1}, {255, 255, 255, 255});
  }
  DrawItem item = this->item();
  // The points are already in the world, so the object's own matrix must not move them again.
  item.toWorld = Mat4(1);
  addItem(item, geometry_, items);
}

// --- Sprites ---

Rect SpriteRenderer::rectangle() const {
  if (!sprite) return {};
  // 200 x 100 pixels at 100 per unit with the pivot (0.5, 0) give {-1, 0, 2, 1}: the pivot lies at
  // the object's origin.
  Vec2 size = sprite->rectangle.size() / sprite->pixelsPerUnit;
  return {-sprite->pivot.x * size.x, -sprite->pivot.y * size.y, size.x, size.y};
}

Bounds SpriteRenderer::bounds() const {
  Rect r = rectangle();
  return transformed(Bounds{Vec3(r.min(), 0), Vec3(r.max(), 0)}, transform().toWorld());
}

void SpriteRenderer::collect(const View&, DrawItems& items) {
  Texture* texture = sprite ? sprite->texture.get() : nullptr;
  if (!texture) return;
  clear(geometry_);
  Rect r = rectangle(), part = sprite->rectangle;
  Vec2 size(texture->width(), texture->height());
  // The sprite's pixels become shares of the texture: 64 to 128 of 256 gives 0.25 to 0.5.
  addQuad(geometry_, {Vec3(r.min(), 0), {r.x, r.max().y, 0}, Vec3(r.max(), 0), {r.max().x, r.y, 0}},
          Rect::fromCorners(part.min() / size, part.max() / size), toColor32(color));
  DrawItem item = this->item();
  item.texture = texture;
  addItem(item, geometry_, items);
}

// --- Description ---

void ParticleRenderer::describe(Class<ParticleRenderer>& c) {
  c.name("ParticleRenderer").base<Renderer>();
  c.field<&ParticleRenderer::maskInteraction>();
  c.property<&ParticleRenderer::trailMaterial, &ParticleRenderer::setTrailMaterial>();
}
void TrailRenderer::describe(Class<TrailRenderer>& c) {
  c.name("TrailRenderer").base<Renderer>();
  c.fields<&TrailRenderer::startWidth, &TrailRenderer::endWidth>();
  c.property<&TrailRenderer::time, &TrailRenderer::setTime>().stored();
}
void SpriteRenderer::describe(Class<SpriteRenderer>& c) {
  c.name("SpriteRenderer").base<Renderer>();
  c.fields<&SpriteRenderer::sprite, &SpriteRenderer::color>();
}

}  // namespace engine
