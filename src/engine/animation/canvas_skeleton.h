// Skeletons on a canvas.
#pragma once

#include "engine/animation/skeleton_player.h"
#include "engine/canvas/graphic.h"

namespace engine {

class CanvasSkeleton final : public Graphic, public SkeletonUser {
 public:
  static void describe(Class<CanvasSkeleton>& c);

  SkeletonData* data() const { return player_.data(); }
  void setData(SkeletonData* data);

  // What new data begins with; changing these alone changes nothing.
  const std::string& startingAnimation() const { return player_.animation; }
  void setStartingAnimation(const std::string& name) { player_.animation = name; }
  bool startingLoops() const { return player_.loops; }
  void setStartingLoops(bool loops) { player_.loops = loops; }
  const std::string& initialSkin() const { return player_.skin; }
  void setInitialSkin(const std::string& name) { player_.skin = name; }

  bool isFrozen = false;  // it doesn't go on

  // None without data.
  Skeleton* skeleton() const { return player_.skeleton(); }
  SkeletonTracks* tracks() const { return player_.tracks(); }

  void advance(float seconds) override;  // unless it is frozen

  // That of the atlas.
  Texture* mainTexture() const override;
  void onEnabled() override;
  void onDisabled() override;

 protected:
  void populate(MeshBuilder& builder) override;

 private:
  SkeletonPlayer player_;
};

}  // namespace engine
