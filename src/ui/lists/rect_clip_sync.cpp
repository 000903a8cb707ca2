#include "ui/lists/rect_clip_sync.h"

#include "core/logger.h"
#include "engine/animation/world_skeleton.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/graphic.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/particle_system.h"
#include "engine/render/shader.h"
#include "resources/pools/asset_holders.h"

namespace kvrn {

// --- RectClipSync ---

RectClipSync::RectClipSync() {
  if (auto& fix = constructorHotfix<RectClipSync>) fix(this);
}

void RectClipSync::SetRectClip(SceneObject* go) {
  if (auto& fix = hotfix<&RectClipSync::SetRectClip>) return fix(this, go);
  // New materials may show and hide things, so the list comes first.
  std::vector<std::pair<Ref<SceneObject>, ClipType>> clipped;
  for (auto* particles : go->getAllBelow<ParticleSystem>(Search::InactiveToo)) {
    clipped.emplace_back(&particles->object(), ClipType::Particle);
  }
  // Masks clip the others.
  for (auto* graphic : go->getAllBelow<Graphic>(Search::InactiveToo)) {
    const Canvas* canvas = graphic->object().getAbove<Canvas>(Search::InactiveToo);
    if (canvas && canvas->transform().isBelow(&go->transform())) {
      clipped.emplace_back(&graphic->object(), ClipType::Maskable);
    }
  }
  for (auto* skeleton : go->getAllBelow<SkeletonRenderer>(Search::InactiveToo)) {
    if (skeleton->object().get<MeshRenderer>()) {
      clipped.emplace_back(&skeleton->object(), ClipType::Skelan);
    }
  }
  const Ref<RectClipSync> self = this;
  for (auto& [object, type] : clipped) {
    if (self && object) SetupRectClipTracker(object, type);
  }
}

void RectClipSync::SetupRectClipTracker(SceneObject* owner, ClipType clipType) {
  if (auto& fix = hotfix<&RectClipSync::SetupRectClipTracker>) return fix(this, owner, clipType);
  owner->getOrAdd<RectClipTracker>()->SetClipSync(this, clipType);
}

void RectClipSync::DoAlphaChange(float start, float end, float duration) {
  if (auto& fix = hotfix<&RectClipSync::DoAlphaChange>) return fix(this, start, end, duration);
  if (alphaTweener) alphaTweener->kill();
  alphaTweener = tweenValue<float>(start, end, duration, [self = Ref(this)](float alpha) {
    if (self) self->RefreshAlpha(alpha);
  });
}

void RectClipSync::RefreshAlpha(float alpha) {
  if (auto& fix = hotfix<&RectClipSync::RefreshAlpha>) return fix(this, alpha);
  for (auto& [id, material] : _materialSet) {
    if (material) material->setNumber("_CustomAlphaFactor", alpha);
  }
}

bool RectClipSync::PreCheck(Material* material) {
  if (auto& fix = hotfix<&RectClipSync::PreCheck>) return fix(this, material);
  if (!material || material->name() == "empty") return false;
  return !material->shader() || material->shader()->name() != "UI/Default";
}

Ref<Material> RectClipSync::SpawnMaterial(Material* asset) {
  if (auto& fix = hotfix<&RectClipSync::SpawnMaterial>) return fix(this, asset);
  auto material = make<Material>(asset);
  material->setVector("_CustomClipRect", _clipRect);
  material->setNumber("_CustomAlphaFactor", 1);
  material->setNumber("_UseCustomClipRect", 1);
  _materialSet[material->id()] = material;
  return material;
}

void RectClipSync::DespawnMaterial(Material* instance) {
  if (auto& fix = hotfix<&RectClipSync::DespawnMaterial>) return fix(this, instance);
  // Only what was made here may go.
  if (instance && _materialSet.erase(instance->id())) destroy(instance);
}

Vec4 RectClipSync::findRectangle() const {
  const RectTransform* rect = transform().rect();
  if (!rect) return Vec4(0);
  Vec3 corners[4];
  rect->worldCorners(corners);
  return {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
}

void RectClipSync::onLateUpdate() {
  if (std::exchange(_clipRect, findRectangle()) == _clipRect) return;
  for (auto& [id, material] : _materialSet) {
    if (material) material->setVector("_CustomClipRect", _clipRect);
  }
}

void RectClipSync::onDestroyed() {
  if (alphaTweener) alphaTweener->kill();
}

// --- RectClipTracker ---

RectClipTracker::RectClipTracker() {
  if (auto& fix = constructorHotfix<RectClipTracker>) fix(this);
}

void RectClipTracker::SetClipSync(RectClipSync* clipSync, ClipType clipType) {
  if (auto& fix = hotfix<&RectClipTracker::SetClipSync>) return fix(this, clipSync, clipType);
  _clipSync = clipSync;
  _clipType = clipType;
  init();
}

void RectClipTracker::onCreated() {
  _awaken = true;
  init();
}

void RectClipTracker::onDestroyed() { CleanupMaterials(); }

void RectClipTracker::CleanupMaterials() {
  if (auto& fix = hotfix<&RectClipTracker::CleanupMaterials>) return fix(this);
  for (auto& material : std::exchange(_materials, {})) {
    if (_clipSync) _clipSync->DespawnMaterial(material);
  }
}

std::vector<Ref<Material>> RectClipTracker::spawn(const std::vector<Ref<Material>>& assets) {
  std::vector<Ref<Material>> spawned;
  for (auto& asset : assets) {
    spawned.push_back(_clipSync->PreCheck(asset) ? _clipSync->SpawnMaterial(asset) : nullptr);
  }
  return spawned;
}

void RectClipTracker::init() {
  if (!_awaken || !_clipSync) return;
  CleanupMaterials();
  switch (_clipType) {
    case ClipType::Particle: {
      auto* renderer = object().get<ParticleRenderer>();
      if (renderer && particleAssets_.empty()) particleAssets_ = renderer->sharedMaterials();
      if (particleAssets_.empty()) return D::LogError("!!! SetupMaterialInstanceParticle");
      _materials = spawn(particleAssets_);
      return renderer->setMaterials(_materials);
    }
    case ClipType::Maskable: {
      auto* graphic = object().get<Graphic>();
      if (!graphic) return;
      auto* holder = object().get<MaterialAsset>();
      if (!holder) {
        holder = object().add<MaterialAsset>();
        holder->Asset = graphic->material();
      }
      _materials = spawn({holder->Asset});
      if (_materials[0]) graphic->setMaterial(_materials[0]);
      return;
    }
    case ClipType::Skelan: {
      auto* skeleton = object().get<SkeletonRenderer>();
      if (!skeleton) return D::LogError("!!! SetupMaterialInstanceSkelan skn == null");
      Material* asset = skeleton->data() ? skeleton->data()->primaryMaterial() : nullptr;
      if (!asset) return D::LogError("!!! SetupMaterialInstanceSkelan materialAsset == null");
      _materials = spawn({asset});
      if (_materials[0]) skeleton->replaceMaterial(asset, _materials[0]);
      return;
    }
  }
  throw WrongValue("Invalid clipType: " + std::to_string(static_cast<int32_t>(_clipType)));
}

// --- Descriptions ---

namespace {
Enumeration types("ClipType", constants<ClipType::Particle, ClipType::Maskable, ClipType::Skelan>);
}

void RectClipSync::describe(Class<RectClipSync>& c) {
  c.name("RectClipSync").base<Component>();
  c.method<&RectClipSync::SetRectClip>();
  c.method<&RectClipSync::SetupRectClipTracker>();
  c.method<&RectClipSync::DoAlphaChange>();
  c.method<&RectClipSync::RefreshAlpha>();
  c.method<&RectClipSync::PreCheck>();
  c.method<&RectClipSync::SpawnMaterial>();
  c.method<&RectClipSync::DespawnMaterial>();
}

void RectClipTracker::describe(Class<RectClipTracker>& c) {
  c.name("RectClipTracker").base<Component>();
  c.method<&RectClipTracker::SetClipSync>();
  c.method<&RectClipTracker::CleanupMaterials>();
}

}  // namespace kvrn
