/*
 * Draws an animated skeleton as quads within a canvas. While enabled it takes part in the frames;
 * advance moves the player and marks the vertices, and populate later builds them from the posed
 * corners.
 */
#include "engine/animation/canvas_skeleton.h"

#include "engine/scene/renewal.h"

namespace engine {

void CanvasSkeleton::setData(SkeletonData* data) {
  player_.setData(data);
  // New data may bring another texture as well as other corners, so marking the vertices wouldn't
  // do.
  markAllDirty();
}

// Sets the same data once more, so that the player takes up its renewed content.
static const ListenerId renewing =
    onRenewed<CanvasSkeleton>([](CanvasSkeleton& skeleton) { skeleton.setData(skeleton.data()); });

void CanvasSkeleton::onEnabled() {
  Graphic::onEnabled();
  joinFrames(*this);
}

void CanvasSkeleton::onDisabled() {
  leaveFrames(*this);
  Graphic::onDisabled();
}

void CanvasSkeleton::advance(float seconds) {
  // Nothing is marked here, so a frozen skeleton keeps its vertices without being rebuilt.
  if (isFrozen || !data()) return;
  player_.advance(seconds);
  markVerticesDirty();
}

Texture* CanvasSkeleton::mainTexture() const {
  const Material* atlas = data() ? data()->primaryMaterial() : nullptr;
  Texture* texture = atlas ? atlas->mainTexture() : nullptr;
  return texture ? texture : Graphic::mainTexture();
}

void CanvasSkeleton::populate(MeshBuilder& builder) {
  Skeleton* posed = skeleton();
  if (!posed) return;
  auto& corners = posed->corners();
  // Four corners in a row make one quad: 8 corners give quads from 0 and 4. Their number has to be
  // a multiple of four, as only the first of each group is checked.
  for (size_t i = 0; i < corners.size(); i += 4) {
    UiVertex quad[4];
    for (int corner = 0; corner < 4; ++corner) {
      quad[corner].position = Vec3(corners[i + corner].position, 0);
      quad[corner].color = toColor32(color());
      quad[corner].uv0 = corners[i + corner].uv;
    }
    builder.addQuad(quad);
  }
}

void CanvasSkeleton::describe(Class<CanvasSkeleton>& c) {
  c.name("CanvasSkeleton").base<Graphic>();
  c.property<&CanvasSkeleton::startingAnimation, &CanvasSkeleton::setStartingAnimation>().stored();
  c.property<&CanvasSkeleton::startingLoops, &CanvasSkeleton::setStartingLoops>().stored();
  c.property<&CanvasSkeleton::initialSkin, &CanvasSkeleton::setInitialSkin>().stored();
  c.property<&CanvasSkeleton::data, &CanvasSkeleton::setData>().stored();
  c.field<&CanvasSkeleton::isFrozen>();
  c.property<&CanvasSkeleton::skeleton>();
  c.property<&CanvasSkeleton::tracks>();
  c.method<&CanvasSkeleton::advance>();
}

}  // namespace engine
