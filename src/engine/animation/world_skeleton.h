// Skeletons that are seen in the scene, drawn by the renderer on their object.
#pragma once

#include <map>

#include "engine/animation/skeleton_player.h"
#include "engine/render/renderer.h"

namespace engine {

class SkeletonRenderer : public Component, public SkeletonUser {
 public:
  static void describe(Class<SkeletonRenderer>& c);

  SkeletonData* data() const { return player_.data(); }
  void setData(SkeletonData* data) { player_.setData(data); }
  Skeleton* skeleton() const { return player_.skeleton(); }

  // Draws with the replacement wherever the data asks for the source; none brings the source back.
  void replaceMaterial(Material* source, Material* replacement);

  Event<> meshRebuilt;  // after each step

  void onEnabled() override;
  void onDisabled() override;

 protected:
  void rebuildMesh();

  SkeletonPlayer player_;

 private:
  void useMaterial();

  Ref<Mesh> mesh_;
  std::map<ObjectId, Ref<Material>> replacements_;  // by their sources
  static const ListenerId renewing_;
};

// Plays animations on tracks.
class WorldSkeleton final : public SkeletonRenderer {
 public:
  static void describe(Class<WorldSkeleton>& c);

  // Played when data is assigned; a new name alone changes nothing.
  const std::string& animation() const { return player_.animation; }
  void setAnimation(const std::string& name) { player_.animation = name; }
  bool loops() const { return player_.loops; }
  void setLoops(bool loops) { player_.loops = loops; }

  SkeletonTracks* tracks() const { return player_.tracks(); }  // none without data

  void advance(float seconds) override;
};

// Follows the state machine on its object: each clip stands for the animation of its name.
class AnimatorSkeleton final : public SkeletonRenderer {
 public:
  static void describe(Class<AnimatorSkeleton>& c);

  void update() { advance(0); }
  void advance(float seconds) override;
};

}  // namespace engine
