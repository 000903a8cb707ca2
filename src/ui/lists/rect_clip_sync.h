// Clips to a rectangle what no mask reaches: particles, graphics below nested canvases, skeletons.
#pragma once

#include <map>

#include "engine/frame/tween.h"
#include "engine/render/material.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

enum class ClipType : int32_t { Particle, Maskable, Skelan };

// A clip material that several objects share.
struct ClipMatNode {
  Ref<Material> asset, Instance;
  int32_t refCt = 0;
};

// Stands on the rectangle. What it clips is drawn with materials of its own, whose shaders leave
// out what lies outside. Those of "UI/Default" can't do that: what is to be clipped needs another.
class RectClipSync final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<RectClipSync>& c);
  RectClipSync();

  // Materials of one name are shared by all that have them, and the outlines of texts are clipped
  // in their own materials.
  static inline bool useCache = false;

  void SetRectClip(const Ref<SceneObject>& go);  // all below it, inactive ones too
  void SetupRectClipTracker(const Ref<SceneObject>& owner, ClipType clipType);

  void DoAlphaChange(float start, float end, float duration);
  void RefreshAlpha(float alpha);

  // --- Materials, for the trackers ---
  bool PreCheck(Material* material);  // whether it can clip
  Ref<Material> SpawnMaterial(const Ref<Material>& asset);
  Ref<Material> SpawnByCache(const Ref<Material>& asset);
  Ref<Material> SpawnDirect(const Ref<Material>& asset);
  void DespawnMaterial(Material* instance);
  void DespawnMaterialInCache(Material* instance);
  void DespawnMaterialDirect(Material* instance);

  void onLateUpdate() override { track(); }
  void onDestroyed() override;

 private:
  void track();
  Vec4 findRectangle() const;
  void prepare(Material& material) const;
  template <class Write>
  void writeAll(Write&& write) const;

  Vec4 _clipRect{0};  // left, bottom, right and top in the world
  std::map<std::string, ClipMatNode> _materialDic;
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
  // The object shows again what it had before.
  void CleanupMaterials();

  void onCreated() override;
  void onDestroyed() override;

 private:
  void init();
  void SetupMaterialInstanceParticle();
  void SetupMaterialInstanceMaskable();
  void SetupMaterialInstanceSkelan();
  void putBack(const std::vector<Ref<Material>>& materials);

  Ref<RectClipSync> _clipSync;
  ClipType _clipType = ClipType::Particle;
  bool _awaken = false;
  std::vector<Ref<Material>> _materials;  // none for those that can't clip
};

}  // namespace kvrn
