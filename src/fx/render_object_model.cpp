// The model of a render object: its loading, and its parts by name.
#include "core/logger.h"
#include "engine/render/renderer.h"
#include "fx/render_object.h"
#include "resources/resource_manager.h"

namespace kvrn {

// The model in use stays until the new asset arrives, since it is replaced in showMain. No path
// changes nothing, and an owner of none keeps the one from before.
void CRenderObject::LoadMain(const std::optional<std::string>& path, const Value& owner) {
  if (!path) return;
  m_Path = *path;
  m_Finished = false;
  if (!owner.isNone()) _owner = owner;
  // Requests are told apart by number because a path can come twice. After loading A, B and A
  // again, the first answer for A has number 1 while request_ is 3, so it is skipped.
  auto loaded = [self = Ref(this), path = *path,
                 request = ++request_](const Ref<SceneObject>& asset) {
    if (self && self->request_ == request) return self->showMain(asset);
    D::LogWarning("CRenderObject::LoadMain skip m_Path: " + (self ? self->m_Path : "") +
                  ", path: " + path);
  };
  ResourceManager::Instance()
      ->GetAsset<SceneObject>(*path, _owner)
      ->OnPromiseEvent(loaded, ResourceManager::Instance()->LogException());
}

// Code that runs during the exchange may start another load, unload the model or destroy this
// object. That is why isCurrent is asked again after each such step, before more is changed.
void CRenderObject::showMain(const Ref<SceneObject>& asset) {
  const uint32_t request = request_;
  auto isCurrent = [&] { return !destroyed() && request_ == request; };
  // Set even if the copy then fails, but IsAllFinished also asks for a model, so a failed load
  // doesn't count as finished.
  m_Finished = true;
  dropMain();
  if (!isCurrent()) return;
  Transform& holder = m_LocalTransform ? m_LocalTransform->transform() : transform();
  const Ref<SceneObject> main = asset ? copy(asset, &holder) : nullptr;
  if (!main) return D::LogError("LoadMainCoroutine Instantiate failed:" + m_Path);
  // The hooks of its parts have run.
  if (!isCurrent()) return destroy(main);
  // An outdated copy has been destroyed before this point, so it never becomes the main object.
  // Clips and bones are set up before the listeners run, as these may play a clip or ask for a
  // slot.
  m_MainObject = main;
  InitAnimation(main, m_Path);
  findBones();
  main->transform().setLocalPosition(Vec3(0));
  main->transform().setLocalRotation(Quat());
  main->transform().setLocalScale(Vec3(1));
  // The copy comes with the layers of its asset. Inactive parts get the layer too, so they have
  // the right one when they are switched on.
  for (Transform* part : main->getAllBelow<Transform>(Search::InactiveToo)) {
    part->object().setLayer(m_Layer);
  }
  addRenderers();
  D::guarded([&] { onMainLoaded(this); });
  // If a listener has started another load, those who wait stay in the list and are told after
  // that one.
  if (isCurrent()) tellAllFinished();
}

void CRenderObject::addRenderers() {
  for (Renderer* renderer : m_MainObject->getAllBelow<Renderer>(Search::InactiveToo)) {
    m_Renderers.emplace_back(renderer);
  }
  if (!m_Renderers.empty()) showParts();
}

void CRenderObject::UnloadMainAndChildren() {
  // Makes the answer of a load under way outdated, so no model appears after the unloading.
  ++request_;
  DestroyAllFX();
  dropMain();
  m_CurAni.reset();
  // Those who waited for the load that was given up are dropped without a call.
  m_onAllLoadFinished.clear();
}

// --- Who waits for it ---

namespace {

// An action that is already there moves to the end: adding a to (a, b) gives (b, a). An empty
// action is not added.
void addOnce(std::vector<CRenderObject::RenderObjectLoadAction>& listeners,
             const CRenderObject::RenderObjectLoadAction& action) {
  std::erase(listeners, action);
  if (action) listeners.push_back(action);
}

}  // namespace

void CRenderObject::AddLoadAllFinishedListener(const RenderObjectLoadAction& action) {
  addOnce(m_onAllLoadFinished, action);
  if (IsAllFinished()) tellAllFinished();
}

void CRenderObject::AddLoadMatFinishedListener(const RenderObjectLoadAction& action) {
  addOnce(m_OnMatLoadFinished, action);
}

// The list is emptied before the calls, so a listener can add others without disturbing the loop,
// and each is called once.
void CRenderObject::tellAllFinished() {
  for (auto& listener : std::exchange(m_onAllLoadFinished, {})) {
    D::guarded([&] { listener(this); });
  }
}

// --- Its parts by name ---

void CRenderObject::findBones() {
  for (Transform* part : m_MainObject->getAllBelow<Transform>(Search::InactiveToo)) {
    // Of several parts with the same name the last one visited stays.
    m_TransformDict[part->name()] = part;
  }
  // Modellers have called them by several names; the first that is there counts.
  static const struct {
    std::vector<const char*> aliases, bones;
  } slots[] = {
      {{"__root__", "Center", "center"}, {"Bip001", "Bip01", "Bone01", "Bone_01", "HBip02"}},
      {{"__waist__"}, {"Bip001 Spine2", "Bip001 Spine1", "Bip01 Spine1", "Bone01", "Bone_01"}},
      {{"head"}, {"Bip001 Head", "Bip01 Head"}},
      {{"weapon01"}, {"Bip001 R Hand", "Bip01 R Hand"}},
      {{"weapon02"}, {"Bip001 L Hand", "Bip01 L Hand"}},
  };
  for (auto& [aliases, bones] : slots) {
    auto bone =
        std::ranges::find_if(bones, [&](auto* name) { return m_TransformDict.count(name); });
    // Without a bone the aliases aren't set here, and GetSlotTransform then searches for a part
    // that is really called so.
    if (bone == bones.end()) continue;
    for (const char* alias : aliases) m_SlotAlias[alias] = *bone;
  }
}

// Never null. The alias goes first: when "Bip001 Head" exists, "head" gives that bone even if a
// part named "head" is there. A part that has gone since leads to the object's own place.
Transform* CRenderObject::GetSlotTransform(const std::optional<std::string>& slot) {
  if (!slot) return &transform();
  auto alias = m_SlotAlias.find(*slot);
  auto found = m_TransformDict.find(alias == m_SlotAlias.end() ? *slot : alias->second);
  return found != m_TransformDict.end() && found->second ? found->second.get() : &transform();
}

Vec3 CRenderObject::GetSlotPosition(const std::optional<std::string>& slot) {
  return GetSlotTransform(slot)->position();
}
Quat CRenderObject::GetSlotRotation(const std::optional<std::string>& slot) {
  return GetSlotTransform(slot)->rotation();
}
// Without a root bone this is the place of the render object below its own parent.
Vec3 CRenderObject::GetAniRootPosition() { return GetSlotTransform("__root__")->localPosition(); }

void CRenderObject::describeModel(Class<CRenderObject>& c) {
  using O = CRenderObject;
  c.methods<&O::LoadMain, &O::UnloadMainAndChildren>();
  c.field<&O::m_MainObject>();
  c.property<&O::MainObject, &O::setMainObject>();
  c.field<&O::m_Renderers>().stored(false);
  c.field<&O::onMainLoaded>().stored(false);
  c.methods<&O::AddLoadAllFinishedListener, &O::AddLoadMatFinishedListener, &O::GetSlotTransform,
            &O::GetSlotPosition, &O::GetSlotRotation, &O::GetAniRootPosition>();
}

}  // namespace kvrn
