// What the scripts dress models with, and animators.
#include "core/logger.h"
#include "engine/animation/state_machine.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/shadow.h"
#include "engine/render/effect_renderers.h"
#include "fx/parts/auto_animator.h"
#include "ui/manager/asset_targets.h"
#include "ui/manager/async_load_tag.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// Gives the renderer of that kind on the object a material, when it is there.
template <class T>
void dress(SceneObject* obj, const std::string& materialPath, const Value& owner) {
  // Without an object nothing is requested, and the caller gets no sign of it.
  if (!obj) return;
  // The load ends later, so the callback holds a Ref, which tests as empty once the object has
  // ended, in place of the raw pointer.
  const Ref<SceneObject> object = obj;
  // Marks this path as the newest one asked for on the object. When two loads overlap, the one
  // asked for first finds itself outdated and can't cover the later material, whichever of them
  // arrives last.
  const LatestRequest request(*obj, materialPath);
  resources()
      .GetAsset<Material>(materialPath, owner)
      ->OnPromiseEvent(
          [=](const Ref<Material>& material) {
            // The renderer is looked up when the material arrives, not when it is asked for, so
            // one that was added or removed in between is handled by what is there now.
            T* renderer = object && request.isLatest() ? object->get<T>() : nullptr;
            if (renderer) renderer->setMaterial(material);
          },
          resources().LogException());
}

// Switches all of a kind on the active objects of a tree.
template <class T>
void switchAll(SceneObject* go, bool enabled) {
  if (!go) return;
  std::vector<Ref<T>> parts;  // hooks of what is switched may end the rest
  for (T* part : go->getAllBelow<T>()) parts.emplace_back(part);
  for (auto& part : parts) {
    // The Ref is tested again right before use, because switching an earlier part may have ended
    // this one.
    if (part) part->setEnabled(enabled);
  }
}

}  // namespace

// --- Renderers ---

void UIManager::LoadMaterialOnParticleRender(ParticleRenderer* renderer,
                                             const std::string& materialPath,
                                             const Callback<void()>& onLoadComplete) {
  // A replacement set for this method takes over the whole call with the same arguments, so none
  // of the checks below run for it. The other methods that begin this way follow the same rule.
  if (auto& fix = hotfix<&UIManager::LoadMaterialOnParticleRender>) {
    return fix(renderer, materialPath, onLoadComplete);
  }
  // On this path onLoadComplete isn't called, nor is it when the load fails: that goes to the log
  // alone.
  if (!renderer) {
    return D::LogErrorFormat("LoadMaterialOnParticleRender error, renderer == null, path:{0}",
                             materialPath);
  }
  const Ref<ParticleRenderer> target = renderer;
  const LatestRequest request(renderer->object(), materialPath);
  resources()
      .GetAsset<Material>(materialPath, LOADMATERIALONPARTICLERENDER_OWNER_NAME)
      ->OnPromiseEvent(
          [=](const Ref<Material>& material) {
            if (target && request.isLatest()) {
              // The object is switched on together with its material, so a renderer that waits on
              // an inactive object shows up here and not before.
              target->object().setActive(true);
              target->setMaterial(material);
              target->setTrailMaterial(material);
            }
            // Runs even when the renderer is gone or a newer request has won. It tells that the
            // load has ended, not that this material is on the renderer.
            onLoadComplete();
          },
          resources().LogException());
}

// Returns the path at once, before the material has arrived, and also when obj is null. The result
// is no proof that anything was put on.
std::string UIManager::LoadMaterialOnMeshRender(SceneObject* obj, const std::string& materialPath,
                                                const Value& ownerId) {
  if (auto& fix = hotfix<&UIManager::LoadMaterialOnMeshRender>) {
    return fix(obj, materialPath, ownerId);
  }
  // The owner id goes along with the asset request; a script that passes none gets the shared
  // default name.
  dress<MeshRenderer>(obj, materialPath,
                      ownerId.isNone() ? LOADMATERIALONMESHRENDERER_OWNER_NAME : ownerId);
  return materialPath;
}

static void LoadMaterialOnSkinnedMeshRender(SceneObject* obj, const std::string& materialPath) {
  dress<SkinnedMeshRenderer>(obj, materialPath, "LoadMaterialOnSkinnedMeshRender");
}

// --- Models with a decal ---

void UIManager::Motor_LoadMaterialOnMeshRender(SceneObject* root, SceneObject* go,
                                               const std::string& materialPath,
                                               const std::string& mainTexturePath,
                                               const std::string& secTexturePath,
                                               const std::string& decalCol, float power,
                                               Vec4 repeatAndOffset, const Value& owner) {
  if (auto& fix = hotfix<&UIManager::Motor_LoadMaterialOnMeshRender>) {
    return fix(root, go, materialPath, mainTexturePath, secTexturePath, decalCol, power,
               repeatAndOffset, owner);
  }
  // The renderer on go is what gets dressed, while root is passed on for its load counter.
  const Ref<Renderer> target = go ? go->get<Renderer>() : nullptr;
  if (!target) return;
  const Ref<SceneObject> model = root;
  const LatestRequest request(*go, materialPath);
  resources()
      .GetAsset<Material>(materialPath, owner)
      ->OnPromiseEvent(
          [=](const Ref<Material>& source) {
            if (!target || !request.isLatest()) {
              return D::LogWarning("Motor_LoadMaterialOnMeshRender skip " + request.latest() + " " +
                                   materialPath);
            }
            // The loaded material is an asset that others may use too. The textures, color and
            // numbers below go into a copy with the same shader and properties, so the asset stays
            // as it was.
            const Ref<Material> own = make<Material>(source->shader());
            own->copyPropertiesFrom(*source);
            // The parts share this one copy, inactive ones included, so a texture that arrives
            // later reaches them through a single change to it.
            for (auto* part : target->object().getAllBelow<Renderer>(Search::InactiveToo)) {
              part->setMaterial(own);
            }
            // Both calls report to the counter on model, one step each, so a single model with its
            // decal takes up two steps of the number given to AddAsyncLoadTag.
            DoSetSecTextureNew(model, own, mainTexturePath, "_MainTex", "", 1, Vec4(0), owner);
            DoSetSecTextureNew(model, own, secTexturePath, "_DecalTex", decalCol, power,
                               repeatAndOffset, owner);
          },
          resources().LogException());
}

void UIManager::DoSetSecTextureNew(SceneObject* root, Material* mat, const std::string& texturePath,
                                   const std::string& prop, const std::string& col, float power,
                                   Vec4 repeatAndOffset, const Value& owner) {
  if (auto& fix = hotfix<&UIManager::DoSetSecTextureNew>) {
    return fix(root, mat, texturePath, prop, col, power, repeatAndOffset, owner);
  }
  if (!root) return;
  // The counter has to be on root before this call, so AddAsyncLoadTag comes first. Without it the
  // callback below returns before it sets the texture.
  const Ref<CAsyncLoadTag> counter = root->get<CAsyncLoadTag>();
  // A missing path, material or shader property still counts as a finished load. Otherwise whoever
  // waits for the number in ReadyLoadCount would wait for a texture that was never asked for.
  if (texturePath.empty() || !mat || !mat->has(prop)) {
    if (counter) counter->countOne();
    return;
  }
  const Ref<Material> material = mat;
  resources()
      .GetAsset<Texture>(texturePath, owner)
      ->OnPromiseEvent(
          [=](const Ref<Texture>& texture) {
            if (!material || !counter) return;
            material->setTexture(prop, texture);
            counter->countOne();
            // A call without a color is done once the texture is set; what follows is for the
            // decal.
            if (col.empty()) return;
            if (material->has("_DecalColor")) {
              // A color text that can't be parsed gives white.
              material->setColor("_DecalColor", parseColor(col).value_or(kWhite));
            }
            // Tiling and offset depend on this property too, not just the power. The vector holds
            // the scale in x and y and the offset in z and w: (2, 2, 0.5, 0) repeats the texture
            // twice both ways and shifts it by 0.5 along x.
            if (material->has("_LightPower")) {
              material->setNumber("_LightPower", power);
              material->setTextureScale(prop, Vec2(repeatAndOffset.x, repeatAndOffset.y));
              material->setTextureOffset(prop, Vec2(repeatAndOffset.z, repeatAndOffset.w));
            }
          },
          [=](const Failure& failure) {
            // Takes the place of the plain log handler so that a failed load is logged and counted
            // as well, and one bad texture doesn't hold up the rest.
            resources().LogException()(failure);
            if (counter) counter->countOne();
          });
}

void UIManager::AddAsyncLoadTag(SceneObject* root, int32_t count) {
  if (auto& fix = hotfix<&UIManager::AddAsyncLoadTag>) return fix(root, count);
  // A tag that is already there is used again and its number replaced, not added to: 2 and then 3
  // leaves 3.
  if (root) root->getOrAdd<CAsyncLoadTag>()->ReadyLoadCount = count;
}

// Of the child "ModelNode".
static void Motor_SetTextureByGameObjectName(SceneObject* go, const std::string& mainTexturePath,
                                             const Value& owner) {
  if (!go || mainTexturePath.empty()) return;
  SceneObject* node = UIManager::Motor_FindGameObjectInChildrenByName(go, "ModelNode");
  const Ref<Renderer> renderer = node ? node->get<Renderer>() : nullptr;
  const Ref<Material> material = renderer ? renderer->ownMaterial() : nullptr;
  if (!material || !material->has("_MainTex")) return;
  // The request is noted on go, not on the "ModelNode" child that carries the renderer.
  const LatestRequest request(*go, mainTexturePath);
  resources()
      .GetAsset<Texture>(mainTexturePath, owner)
      ->OnPromiseEvent(
          [=](const Ref<Texture>& texture) {
            // It may have another material by now.
            Material* current = renderer && request.isLatest() ? renderer->ownMaterial() : nullptr;
            if (current) current->setMainTexture(texture);
          },
          resources().LogException());
}

SceneObject* UIManager::Motor_FindGameObjectInChildrenByName(SceneObject* go,
                                                             const std::string& goName) {
  if (auto& fix = hotfix<&UIManager::Motor_FindGameObjectInChildrenByName>) return fix(go, goName);
  if (!go) return nullptr;
  // Takes the first object whose name matches exactly, inactive ones included. With several of the
  // same name, the order of the search decides.
  for (auto* place : go->getAllBelow<Transform>(Search::InactiveToo)) {
    if (place->object().name() == goName) return &place->object();
  }
  return nullptr;
}

// --- Animators ---

void UIManager::Motor_LoadAnimator(Object* o, const std::string& path, const Value& owner,
                                   const Callback<void(bool)>& completeCb) {
  if (auto& fix = hotfix<&UIManager::Motor_LoadAnimator>) return fix(o, path, owner, completeCb);
  auto* object = cast<SceneObject>(o);
  // A scene object without a state machine is given one. When o is a state machine itself, it is
  // used as it is.
  const Ref<StateMachine> animator =
      object ? object->getOrAdd<StateMachine>() : cast<StateMachine>(o);
  if (!animator) return D::LogError("Can't find Animator,Path: " + path);
  const LatestRequest request(animator->object(), path);
  resources()
      .GetAsset<SceneObject>(path, owner)
      ->OnPromiseEvent(
          [=](const Ref<SceneObject>& asset) {
            // The loaded object is never put in the scene; it just lends its graph to the
            // animator.
            auto* source = asset ? asset->get<StateMachine>() : nullptr;
            // An outdated request is told apart first. If the animator itself has ended, the next
            // branch reports it with the message about the prefab.
            if (animator && !request.isLatest()) {
              D::LogError("Motor_LoadAnimator skip " + request.latest() + " != " + path);
            } else if (!source || !animator) {
              D::LogError("Can't find Animator Component in AssetPrefab,Path: " + path);
            } else if (!source->graph()) {
              D::LogError("Can't find runtimeAnimatorController in AssetPrefab,Path: " + path);
            } else {
              animator->setGraph(source->graph());
              // Returning here keeps the false below for the failed branches, so once the asset
              // has arrived completeCb runs exactly once.
              return completeCb(true);
            }
            completeCb(false);
          },
          resources().LogException());
}

static void Motor_ClearAnimatorEvents(Object* o) {
  auto* animator = targetOf<StateMachine>(o);
  auto* events = animator ? animator->object().get<AutoAnimator>() : nullptr;
  // The graph is taken off only where an AutoAnimator sits beside the state machine; otherwise the
  // animator keeps it.
  if (!events) return;
  events->ClearEvents();
  animator->setGraph(nullptr);
}

static bool Motor_CheckAnimatorPlaying(Object* go, int32_t layer) {
  auto* animator = targetOf<StateMachine>(go);
  if (!animator) {
    // The word in the message tells the two cases apart: "go" when nothing was passed, "ani" when
    // it has no state machine.
    D::LogErrorFormat("Motor_CheckAnimatorPlaying error, {0} is null", go ? "ani" : "go");
    return false;
  }
  // Exactly 1 still counts as playing: 0.5 and 1 give true, 1.2 gives false.
  return animator->state(layer).normalizedTime <= 1;
}

// Switches the state machines on as well as off, as bEnable says; their graphs stay in place.
static void Motor_ClearAllAnimator(SceneObject* go, bool bEnable) {
  switchAll<StateMachine>(go, bEnable);
}

static void Motor_ClearAllShadow(SceneObject* go) { switchAll<Shadow>(go, false); }

static void Motor_LoadCanvasGroup(Object* o, float alpha) {
  auto* object = cast<SceneObject>(o);
  // As with Motor_LoadAnimator, a scene object gets the component when it lacks one, and a group
  // passed directly is used as it is.
  auto* group = object ? object->getOrAdd<FadeGroup>() : cast<FadeGroup>(o);
  if (group) group->setAlpha(alpha);
}

void UIManager::describeMaterials(Class<UIManager>& c) {
  // File-local functions are listed beside the members of the class. A new function for the
  // scripts has to be added here too.
  c.methods<&UIManager::LoadMaterialOnParticleRender, &UIManager::LoadMaterialOnMeshRender,
            &LoadMaterialOnSkinnedMeshRender, &UIManager::Motor_LoadMaterialOnMeshRender,
            &UIManager::DoSetSecTextureNew, &UIManager::AddAsyncLoadTag,
            &Motor_SetTextureByGameObjectName, &UIManager::Motor_FindGameObjectInChildrenByName,
            &UIManager::Motor_LoadAnimator, &Motor_ClearAnimatorEvents, &Motor_CheckAnimatorPlaying,
            &Motor_ClearAllAnimator, &Motor_ClearAllShadow, &Motor_LoadCanvasGroup>();
}

}  // namespace kvrn
