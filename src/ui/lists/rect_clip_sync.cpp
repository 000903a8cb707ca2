/*
 * Gives the objects below a rectangle materials that know this rectangle and a common alpha
 * factor. SetRectClip puts a RectClipTracker on each object that needs one; the tracker asks the
 * clip for materials, shows them in place of the object's own, and later puts the old ones back
 * and returns the copies. The clip keeps its copies in two stores, one by name with a count of
 * users and one by id, and writes to both when the rectangle moves or the alpha changes.
 */
#include "ui/lists/rect_clip_sync.h"

#include "core/logger.h"
#include "engine/animation/world_skeleton.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/graphic.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/particle_system.h"
#include "engine/render/shader.h"
#include "fx/parts/particle_material_assets.h"
#include "resources/pools/asset_holders.h"
#include "ui/lists/components_below.h"

namespace kvrn {

namespace {

constexpr const char* EMPTY = "empty";
constexpr const char* UIDefaultShader = "UI/Default";
constexpr const char* kOutlineShader = "Zolo/UI/OutlineOpt";

bool isDrawnWith(const Material& material, std::string_view shader) {
  return material.shader() && material.shader()->name() == shader;
}

}  // namespace

// --- RectClipSync ---

RectClipSync::RectClipSync() {
  // Runs after the fields have their initial values, so a replacement finds a complete object.
  if (auto& fix = constructorHotfix<RectClipSync>) fix(this);
}

void RectClipSync::SetRectClip(const Ref<SceneObject>& go) {
  // Here and in the methods below, a hotfix that has been set takes the place of the whole body,
  // and nothing after this line runs.
  if (auto& fix = hotfix<&RectClipSync::SetRectClip>) return fix(this, go);
  // Before the trackers, because they may make their materials at once and prepare copies
  // _clipRect into them.
  track();
  forEachBelow<ParticleSystem>(*go, Search::InactiveToo, [&](ParticleSystem& particles) {
    SetupRectClipTracker(&particles.object(), ClipType::Particle);
  });
  // Masks clip the others.
  forEachBelow<Graphic>(*go, Search::InactiveToo, [&](Graphic& graphic) {
    const Canvas* canvas = graphic.object().getAbove<Canvas>(Search::InactiveToo);
    // The nearest canvas above the graphic has to lie below go itself. A graphic whose nearest
    // canvas is above go gets no tracker.
    if (canvas && go && canvas->transform().isBelow(&go->transform())) {
      SetupRectClipTracker(&graphic.object(), ClipType::Maskable);
    }
  });
  forEachBelow<SkeletonRenderer>(*go, Search::InactiveToo, [&](SkeletonRenderer& skeleton) {
    if (skeleton.object().get<MeshRenderer>()) {
      SetupRectClipTracker(&skeleton.object(), ClipType::Skelan);
    }
  });
}

void RectClipSync::SetupRectClipTracker(const Ref<SceneObject>& owner, ClipType clipType) {
  if (auto& fix = hotfix<&RectClipSync::SetupRectClipTracker>) return fix(this, owner, clipType);
  // An object that already has a tracker keeps it, so SetRectClip can be called again after
  // children were added; SetClipSync first returns the materials of the earlier setup.
  owner->getOrAdd<RectClipTracker>()->SetClipSync(this, clipType);
}

void RectClipSync::DoAlphaChange(float start, float end, float duration) {
  if (auto& fix = hotfix<&RectClipSync::DoAlphaChange>) return fix(this, start, end, duration);
  // Two tweens at once would write different factors to the same materials.
  if (alphaTweener) alphaTweener->kill();
  alphaTweener = tweenValue<float>(start, end, duration, [self = Ref(this)](float alpha) {
    if (self) self->RefreshAlpha(alpha);
  });
}

template <class Write>
void RectClipSync::writeAll(Write&& write) const {
  // Both stores are visited whatever useCache says. A node whose material has been destroyed is
  // passed over here and filled anew by SpawnByCache.
  for (auto& [name, node] : _materialDic) {
    if (node.Instance) write(*node.Instance);
  }
  for (auto& [id, material] : _materialSet) {
    if (material) write(*material);
  }
}

void RectClipSync::RefreshAlpha(float alpha) {
  if (auto& fix = hotfix<&RectClipSync::RefreshAlpha>) return fix(this, alpha);
  // The factor is not kept anywhere: it reaches the materials that exist now, while one made later
  // starts at 1.
  writeAll([&](Material& material) { material.setNumber("_CustomAlphaFactor", alpha); });
}

Vec4 RectClipSync::findRectangle() const {
  const RectTransform* rect = transform().rect();
  if (!rect) return Vec4(0);
  Vec3 corners[4];
  rect->worldCorners(corners);
  // Two opposite corners are enough, the left bottom and the right top, as long as the rectangle
  // isn't rotated.
  return {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
}

void RectClipSync::track() {
  // The new rectangle is stored in any case, but the materials are written only when it differs
  // from the one before, so a clip at rest costs no writes.
  if (std::exchange(_clipRect, findRectangle()) == _clipRect) return;
  writeAll([&](Material& material) { material.setVector("_CustomClipRect", _clipRect); });
}

void RectClipSync::onDestroyed() {
  if (alphaTweener) alphaTweener->kill();
}

// --- Materials ---

bool RectClipSync::PreCheck(Material* material) {
  if (auto& fix = hotfix<&RectClipSync::PreCheck>) return fix(this, material);
  // A null material is refused too, which also covers the empty slots in a tracker's list. A
  // material without a shader passes.
  return material && material->name() != EMPTY && !isDrawnWith(*material, UIDefaultShader);
}

Ref<Material> RectClipSync::SpawnMaterial(const Ref<Material>& asset) {
  if (auto& fix = hotfix<&RectClipSync::SpawnMaterial>) return fix(this, asset);
  // DespawnMaterial chooses by the same flag, so it must not change while materials are in use.
  // Switched off in between, the first tracker to return a shared copy would destroy it for the
  // others; switched on, a direct copy would not be found and would stay in _materialSet.
  return useCache ? SpawnByCache(asset) : SpawnDirect(asset);
}

void RectClipSync::prepare(Material& material) const {
  material.setVector("_CustomClipRect", _clipRect);
  material.setNumber("_CustomAlphaFactor", 1);
  material.setNumber("_UseCustomClipRect", 1);
}

Ref<Material> RectClipSync::SpawnDirect(const Ref<Material>& asset) {
  if (auto& fix = hotfix<&RectClipSync::SpawnDirect>) return fix(this, asset);
  auto material = make<Material>(&*asset);
  // Each call makes a copy of its own, and DespawnMaterialDirect finds it again by this id.
  _materialSet[material->id()] = material;
  prepare(*material);
  return material;
}

Ref<Material> RectClipSync::SpawnByCache(const Ref<Material>& asset) {
  if (auto& fix = hotfix<&RectClipSync::SpawnByCache>) return fix(this, asset);
  // The asset itself is changed and handed out, neither copied nor counted, and
  // DespawnMaterialInCache leaves it alone for that reason.
  if (isDrawnWith(*asset, kOutlineShader)) {
    prepare(*asset);
    return asset;
  }
  // The name alone is the key: a second asset with the same name gets the copy made from the
  // first.
  ClipMatNode& node = _materialDic[asset->name()];
  if (!node.Instance) {
    // The whole node is replaced, so the count starts from 0 again when the former copy has been
    // destroyed. Three spawns of one name then give a count of 3, and the third despawn destroys
    // the copy.
    node = {asset, make<Material>(asset.get())};
    prepare(*node.Instance);
  }
  ++node.refCt;
  return node.Instance;
}

void RectClipSync::DespawnMaterial(Material* instance) {
  if (auto& fix = hotfix<&RectClipSync::DespawnMaterial>) return fix(this, instance);
  // Null ends here, so the clearing up in DespawnMaterialInCache happens only when that method is
  // called directly.
  if (!PreCheck(instance)) return;
  if (useCache)
    DespawnMaterialInCache(instance);
  else
    DespawnMaterialDirect(instance);
}

void RectClipSync::DespawnMaterialDirect(Material* instance) {
  if (auto& fix = hotfix<&RectClipSync::DespawnMaterialDirect>) return fix(this, instance);
  if (instance) _materialSet.erase(instance->id());
  destroy(instance);
}

void RectClipSync::DespawnMaterialInCache(Material* instance) {
  if (auto& fix = hotfix<&RectClipSync::DespawnMaterialInCache>) return fix(this, instance);
  // A call with null returns nothing; it drops the nodes whose copy or asset no longer exists and
  // logs the name of each.
  if (!instance) {
    D::LogError("instance is nil");
    std::erase_if(_materialDic, [](const auto& entry) {
      const bool isBroken = !entry.second.Instance || !entry.second.asset;
      if (isBroken) D::LogError("errorKeys is nil \t" + entry.first);
      return isBroken;
    });
    return;
  }
  if (isDrawnWith(*instance, kOutlineShader)) return;
  for (auto entry = _materialDic.begin(); entry != _materialDic.end(); ++entry) {
    if (entry->second.Instance != instance) continue;
    if (--entry->second.refCt > 0) return;
    // The loop has to end here, since erasing makes the iterator invalid.
    _materialDic.erase(entry);
    return destroy(instance);
  }
}

// --- RectClipTracker ---

RectClipTracker::RectClipTracker() {
  if (auto& fix = constructorHotfix<RectClipTracker>) fix(this);
}

void RectClipTracker::SetClipSync(RectClipSync* clipSync, ClipType clipType) {
  if (auto& fix = hotfix<&RectClipTracker::SetClipSync>) return fix(this, clipSync, clipType);
  // It also needs the old _clipType, by which putBack chooses the component to restore. With a
  // null clip the object is left with its former materials, because init then does nothing.
  CleanupMaterials();  // by the clip that has made them
  _clipSync = clipSync;
  _clipType = clipType;
  init();
}

void RectClipTracker::onCreated() {
  _awaken = true;
  // Setup needs both this call and a clip. Whichever comes second starts it.
  init();
}

void RectClipTracker::onDestroyed() { CleanupMaterials(); }

void RectClipTracker::CleanupMaterials() {
  if (auto& fix = hotfix<&RectClipTracker::CleanupMaterials>) return fix(this);
  // Emptied first, so that a second call, such as the one from onDestroyed, finds nothing to
  // return. The return below also lets putBack rely on materials[0].
  const auto materials = std::exchange(_materials, {});
  if (materials.empty()) return;
  // Before the copies are returned, since that may destroy them while the renderer still shows
  // them.
  putBack(materials);
  // Without the clip, nobody else has them.
  for (auto& material : materials) {
    if (_clipSync) _clipSync->DespawnMaterial(material);
  }
}

// What somebody else has put there meanwhile stays.
void RectClipTracker::putBack(const std::vector<Ref<Material>>& materials) {
  switch (_clipType) {
    case ClipType::Particle: {
      auto* renderer = object().get<ParticleRenderer>();
      auto* before = object().get<ParticelMaterialAssets>();
      if (!renderer || !before) return;
      auto shown = renderer->sharedMaterials();
      // The three lists may differ in length by now, so the shortest sets the limit. If the copies
      // are A and B and the renderer shows A and X, only the first slot gets its asset back and X
      // stays.
      for (size_t i = 0; i < std::min({shown.size(), materials.size(), before->Assets.size()});
           ++i) {
        if (materials[i] && shown[i] == materials[i]) shown[i] = before->Assets[i];
      }
      return renderer->setMaterials(shown);
    }
    case ClipType::Maskable: {
      auto* graphic = object().get<Graphic>();
      auto* before = object().get<MaterialAsset>();
      if (graphic && before && graphic->material() == materials[0]) {
        graphic->setMaterial(before->Asset);
      }
      return;
    }
    case ClipType::Skelan: {
      auto* skeleton = object().get<SkeletonRenderer>();
      auto* renderer = object().get<MeshRenderer>();
      // Nothing was saved for skeletons: their own material is still in their data, and only the
      // replacement has to go.
      if (skeleton && skeleton->data() && renderer && renderer->sharedMaterial() == materials[0]) {
        skeleton->replaceMaterial(skeleton->data()->primaryMaterial(), nullptr);
      }
      return;
    }
  }
}

void RectClipTracker::init() {
  if (!_awaken || !_clipSync) return;
  switch (_clipType) {
    case ClipType::Particle:
      return SetupMaterialInstanceParticle();
    case ClipType::Maskable:
      return SetupMaterialInstanceMaskable();
    case ClipType::Skelan:
      return SetupMaterialInstanceSkelan();
  }
  // Reached only by a number that is none of the three types, as a cast from outside could give.
  throw WrongValue("Invalid clipType: " + std::to_string(static_cast<int32_t>(_clipType)));
}

void RectClipTracker::SetupMaterialInstanceParticle() {
  auto* renderer = object().get<ParticleRenderer>();
  auto* before = object().get<ParticelMaterialAssets>();
  if (renderer && !before) {
    // Saved once and read at each later setup, so that a copy is never made from another copy.
    before = object().add<ParticelMaterialAssets>();
    before->Assets = renderer->sharedMaterials();
  }
  if (!renderer || before->Assets.empty()) return D::LogError("!!! SetupMaterialInstanceParticle");
  auto shown = before->Assets;
  _materials.resize(shown.size());
  for (size_t i = 0; i < shown.size(); ++i) {
    // A slot that fails the check keeps its asset and stays null in _materials, so the indexes of
    // both lists go on matching.
    if (_clipSync->PreCheck(shown[i]))
      shown[i] = _materials[i] = _clipSync->SpawnMaterial(shown[i]);
  }
  renderer->setMaterials(shown);
}

void RectClipTracker::SetupMaterialInstanceMaskable() {
  auto* graphic = object().get<Graphic>();
  if (!graphic) {
    return D::LogError("SetupMaterialInstanceMaskable img.material == null img: null", object());
  }
  auto* before = object().get<MaterialAsset>();
  if (!before) {
    before = object().add<MaterialAsset>();
    before->Asset = graphic->material();
  }
  // The graphic then keeps its material and _materials stays empty, so there is nothing to return
  // later.
  if (!_clipSync->PreCheck(before->Asset)) return;
  _materials = {_clipSync->SpawnMaterial(before->Asset)};
  graphic->setMaterial(_materials[0]);
}

void RectClipTracker::SetupMaterialInstanceSkelan() {
  auto* skeleton = object().get<SkeletonRenderer>();
  if (!skeleton) return D::LogError("!!! SetupMaterialInstanceSkelan skn == null");
  Material* asset = skeleton->data() ? skeleton->data()->primaryMaterial() : nullptr;
  if (!asset) return D::LogError("!!! SetupMaterialInstanceSkelan materialAsset == null");
  if (!_clipSync->PreCheck(asset)) return;
  _materials = {_clipSync->SpawnMaterial(asset)};
  // Only the primary material of the skeleton's data is replaced.
  skeleton->replaceMaterial(asset, _materials[0]);
}

// --- Descriptions ---

static const Enumeration types("ClipType",
                               constants<ClipType::Particle, ClipType::Maskable, ClipType::Skelan>);

void RectClipSync::describe(Class<RectClipSync>& c) {
  c.name("RectClipSync").base<Component>();
  c.field<&RectClipSync::useCache>();
  // These are the same methods that look for a hotfix; one that is added with a hotfix belongs
  // here as well.
  c.methods<&RectClipSync::SetRectClip, &RectClipSync::SetupRectClipTracker,
            &RectClipSync::DoAlphaChange, &RectClipSync::RefreshAlpha, &RectClipSync::PreCheck,
            &RectClipSync::SpawnMaterial, &RectClipSync::SpawnByCache, &RectClipSync::SpawnDirect,
            &RectClipSync::DespawnMaterial, &RectClipSync::DespawnMaterialInCache,
            &RectClipSync::DespawnMaterialDirect>();
  c.state<&RectClipSync::_clipRect, &RectClipSync::_materialSet, &RectClipSync::alphaTweener>();
}

void RectClipTracker::describe(Class<RectClipTracker>& c) {
  c.name("RectClipTracker").base<Component>();
  c.methods<&RectClipTracker::SetClipSync, &RectClipTracker::CleanupMaterials>();
  c.state<&RectClipTracker::_clipSync, &RectClipTracker::_clipType, &RectClipTracker::_awaken,
          &RectClipTracker::_materials>();
}

}  // namespace kvrn
