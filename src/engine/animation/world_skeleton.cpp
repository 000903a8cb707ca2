/*
 * Draws posed skeletons as ordinary meshes. In each `advance` the subclasses bring the skeleton to
 * its pose, one with its own player and the other from the object's `StateMachine`, and then call
 * `rebuildMesh`. That writes the corners into a mesh that is reused and sees to the material.
 */
#include "engine/animation/world_skeleton.h"

#include "engine/animation/state_machine.h"
#include "engine/base/log.h"
#include "engine/scene/renewal.h"

namespace engine {

void SkeletonRenderer::onEnabled() { joinFrames(*this); }
void SkeletonRenderer::onDisabled() { leaveFrames(*this); }

const ListenerId SkeletonRenderer::renewing_ =
    onRenewed<SkeletonRenderer>([](SkeletonRenderer& skeleton) {
      // Cleared before the data is set again, so that replacements from earlier use don't carry
      // over.
      skeleton.replacements_.clear();
      skeleton.setData(skeleton.data());
    });

void SkeletonRenderer::replaceMaterial(Material* source, Material* replacement) {
  if (!source) return;
  // Kept by the id of the source, so it applies whenever the data's primary material is that one.
  // A null replacement brings the source back.
  replacements_[source->id()] = replacement;
  useMaterial();
}

void SkeletonRenderer::useMaterial() {
  auto* renderer = object().get<MeshRenderer>();
  Material* source = data() ? data()->primaryMaterial() : nullptr;
  if (!renderer || !source) return;
  auto found = replacements_.find(source->id());
  const bool isReplaced = found != replacements_.end() && found->second;
  Material* material = isReplaced ? found->second.get() : source;
  // Set only when it differs, as this runs with every rebuild of the mesh.
  if (renderer->sharedMaterial() != material) renderer->setMaterial(material);
}

void SkeletonRenderer::rebuildMesh() {
  Skeleton* posed = skeleton();
  auto* holder = object().get<MeshHolder>();
  if (!posed || !holder) return;

  if (!mesh_) mesh_ = make<Mesh>();
  holder->mesh = mesh_;
  Triangles& triangles = mesh_->geometry;
  triangles.vertices.clear();
  for (auto& corner : posed->corners()) {
    triangles.vertices.push_back({Vec3(corner.position, 0), {255, 255, 255, 255}, corner.uv});
  }
  triangles.indices.clear();
  // The corners come in fours, each group a quad of two triangles. The second quad gets the
  // indices 4, 5, 6, 6, 7, 4.
  for (uint32_t i = 0; i < triangles.vertices.size(); i += 4) {
    for (uint32_t corner : {0, 1, 2, 2, 3, 0}) triangles.indices.push_back(i + corner);
  }
  mesh_->parts.assign(1, {0, static_cast<uint32_t>(triangles.indices.size())});
  mesh_->changed();

  useMaterial();
  guarded(this, [&] { meshRebuilt(); });
}

void WorldSkeleton::advance(float seconds) {
  player_.advance(seconds);
  rebuildMesh();
}

// Ignores the seconds because the machine keeps the time. If it plays nothing that the skeleton
// has an animation for, the last pose stays and the mesh is still rebuilt.
void AnimatorSkeleton::advance(float) {
  auto* machine = object().get<StateMachine>();
  Skeleton* posed = skeleton();
  if (machine && posed) {
    for (Clip* clip : machine->clips()) {
      const SkeletonAnimation* animation = posed->data()->animation(clip->name());
      if (!animation) continue;
      const StateInfo state = machine->state();
      // A looping state at 2.25 passes shows 0.25, which is 0.5 seconds into an animation of 2
      // seconds. Others are held at 1, since the machine ends them slightly above it.
      const float passes =
          state.loops ? std::fmod(state.normalizedTime, 1.f) : std::min(state.normalizedTime, 1.f);
      // Parts that the animation doesn't move would otherwise keep what an earlier one left there.
      posed->setToSetupPose();
      posed->pose(*animation, passes * animation->duration);
    }
  }
  rebuildMesh();
}

void SkeletonRenderer::describe(Class<SkeletonRenderer>& c) {
  c.name("SkeletonRenderer").base<Component>().needs<MeshRenderer>();
  c.property<&SkeletonRenderer::data, &SkeletonRenderer::setData>().stored();
  c.property<&SkeletonRenderer::skeleton>();
  c.methods<&SkeletonRenderer::replaceMaterial, &SkeletonRenderer::advance>();
}

void WorldSkeleton::describe(Class<WorldSkeleton>& c) {
  c.name("WorldSkeleton").base<SkeletonRenderer>();
  c.property<&WorldSkeleton::animation, &WorldSkeleton::setAnimation>().stored();
  c.property<&WorldSkeleton::loops, &WorldSkeleton::setLoops>().stored();
  c.property<&WorldSkeleton::tracks>();
}

void AnimatorSkeleton::describe(Class<AnimatorSkeleton>& c) {
  c.name("AnimatorSkeleton").base<SkeletonRenderer>();
  c.method<&AnimatorSkeleton::update>();
}

}  // namespace engine
