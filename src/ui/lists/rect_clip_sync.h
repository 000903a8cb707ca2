// Clips to a rectangle what no mask reaches: particles, graphics below nested canvases, skeletons.
#pragma once

#include <set>

#include "engine/frame/tween.h"
#include "engine/render/material.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

enum class ClipType : int32_t { Particle, Maskable, Skelan };

// Stands on the rectangle. What it clips is drawn with materials of its own, whose shaders leave
// out what lies outside.
class RectClipSync final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<RectClipSync>& c);
  RectClipSync();

  void SetRectClip(SceneObject* go);  // all below it, inactive ones too
  void SetupRectClipTracker(SceneObject* owner, ClipType clipType);

  void DoAlphaChange(float start, float end, float duration);
  void RefreshAlpha(float alpha);

  bool PreCheck(Material* material);  // whether it can clip
  Ref<Material> SpawnMaterial(Material* asset);
  void DespawnMaterial(Material* instance);

  void onLateUpdate() override;
  void onDestroyed() override;

 private:
  Vec4 findRectangle() const;

  Vec4 _clipRect{0};  // left, bottom, right and top in the world
  std::map<ObjectId, Ref<Material>> _materialSet;
  Ref<Tween> alphaTweener;
};

// On each clipped object. Keeps what belongs to it alone.
class RectClipTracker final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<RectClipTracker>& c);
  RectClipTracker();

  void SetClipSync(RectClipSync* clipSync, ClipType clipType);
  void CleanupMaterials();

  void onCreated() override;
  void onDestroyed() override;

 private:
  void init();
  // A copy for each material that can clip; the others stay out.
  std::vector<Ref<Material>> spawn(const std::vector<Ref<Material>>& assets);

  Ref<RectClipSync> _clipSync;
  ClipType _clipType = ClipType::Particle;
  bool _awaken = false;
  std::vector<Ref<Material>> _materials;
  std::vector<Ref<Material>> particleAssets_;  // what the particles had before
};

}  // namespace kvrn
