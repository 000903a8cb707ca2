/*
 * Makes scene objects for the game's render types, and manages their place, layer, visibility and
 * effects until they are given back. CreateRenderObject copies the template of a registered kind,
 * from the pool if the kind says so, or else builds a plain object from an empty template. A
 * render object holds a main object, renderers and a table of effects; setVisible reaches the last
 * two. Destroy lets go of all these and returns the object to the pool or destroys it, so no
 * caller may use it afterwards.
 */
#include "fx/render_object.h"

#include "engine/render/renderer.h"
#include "fx/client_objects.h"
#include "fx/effect_mgr.h"
#include "fx/scene/main_camera.h"
#include "resources/pools/render_object_pool_manager.h"
#include "resources/pools/resource_mgr.h"

namespace kvrn {

namespace {

void resetPlace(Transform& transform) {
  transform.setLocalPosition(Vec3(0));
  transform.setLocalRotation(Quat());
  transform.setLocalScale(Vec3(1));
}

// A resource wait that is over from the start, for templates that are already in memory.
struct ReadyResource final : WaitForResourceLoad {
  static void describe(Class<ReadyResource>& c) {
    c.name("Kvrn.Engine.CRenderObject.ReadyResource").base<WaitForResourceLoad>();
  }
  using WaitForResourceLoad::WaitForResourceLoad;
  bool IsReady() override { return true; }
};

// The one holder is refilled at each request, so a template assigned later is picked up, and
// earlier callers see the change too.
WaitForResourceLoad* update(const Ref<ReadyResource>& holder, SceneObject* resource) {
  holder->Resource = resource;
  return holder;
}

// With all its parts on the layer of its template's root.
CRenderObject* makeCopy(const RenderObjectKind& kind) {
  const Ref<SceneObject> source = *kind.source;
  if (!source) return nullptr;
  SceneObject* object =
      kind.isPooled ? RenderObjectPoolManager::Instance().Spawn(*source) : copy(source.get());
  auto* made = object ? cast<CRenderObject>(object->get(kind.component())) : nullptr;
  if (!made) return nullptr;
  resetPlace(object->transform());
  made->setLayer(source->layer());
  return made;
}

std::vector<RenderObjectKind>& kinds() {
  // Made on first use and never freed, so kinds can be added during static initialisation,
  // whatever the order of the source files.
  static auto& all = *new std::vector<RenderObjectKind>;
  return all;
}

void giveBack(SceneObject* object) {
  auto& pool = RenderObjectPoolManager::Instance();
  if (pool.IsPoolInstance(object)) {
    pool.Despawn(object);
  } else {
    CResourceMgr::Inst().Destroy(object);
  }
}

}  // namespace

// --- Making ---

bool RenderObjectKind::add(std::initializer_list<RenderObjectKind> added) {
  for (const RenderObjectKind& kind : added) kinds().push_back(kind);
  return true;
}

const std::vector<RenderObjectKind>& RenderObjectKind::all() { return kinds(); }

// The first entry of a type wins. The pointer leads into the vector, so it's good only until the
// next add.
const RenderObjectKind* RenderObjectKind::find(EnumROType type) {
  const auto found = std::ranges::find(kinds(), type, &RenderObjectKind::type);
  return found == kinds().end() ? nullptr : &*found;
}

WaitForResourceLoad* CRenderObject::CRenderObjectResource() {
  static const auto& empty = *new Ref<SceneObject>([] {
    Ref<SceneObject> source = SceneObject::createTemplate("RenderObject");
    source->add<CRenderObject>();
    return source;
  }());
  static const auto& holder =
      *new Ref<ReadyResource>(make<ReadyResource>("__CRenderObjectResource__"));
  return update(holder, empty);
}

WaitForResourceLoad* CRenderObject::CCardROResource() {
  static const auto& holder = *new Ref<ReadyResource>(make<ReadyResource>("__CCardROResource__"));
  return update(holder, CCardROResourceNew);
}

WaitForResourceLoad* CRenderObject::CCardActionROResource() {
  static const auto& holder =
      *new Ref<ReadyResource>(make<ReadyResource>("__CCardActionROResource__"));
  return update(holder, CCardActionROResourceNew);
}

bool CRenderObject::IsROTypeValid(EnumROType type) {
  const RenderObjectKind* kind = RenderObjectKind::find(type);
  // An unregistered type is valid too, as CreateRenderObject builds it from the empty template; a
  // kind with a path needs its source to be there.
  return !kind || !kind->path || *kind->source;
}

CRenderObject* CRenderObject::CreateRenderObject(EnumROType type, SceneObject* parent,
                                                 const std::string& name, const Value&) {
  // A registered kind gets neither name nor parent here; those are left to the caller.
  if (const RenderObjectKind* kind = RenderObjectKind::find(type)) return makeCopy(*kind);
  const Ref<SceneObject> object = CResourceMgr::Inst().Instantiate(*CRenderObjectResource(), true);
  if (!object) return nullptr;
  object->setName(name);
  auto* result = object->get<CRenderObject>();
  // Without a given parent, the client root offers one by type; if that is missing too, setParent
  // leaves the object where it is.
  if (!parent && CClientObjectRoot::Inst) {
    const CClientObjectRoot& root = *CClientObjectRoot::Inst;
    Transform* place = type == EnumROType::eGameHallMode ? root.HallCardRoot : root.TempObjRoot;
    if (place) parent = &place->object();
  }
  result->setParent(parent);
  result->m_LocalTransform = SceneObject::create("LocalTransform", &object->transform());
  result->setLayer(object->layer());
  return result;
}

// The order matters: effects go first, then the renderers are switched on again while the list
// still has them, since a pooled main object could otherwise come back hidden. The object itself
// is given back last, because it may no longer exist after that.
void CRenderObject::Destroy() {
  ++request_;
  EngineObjectId = 0;
  DestroyAllFX();
  setVisible(true);
  dropMain();
  m_CurAni.reset();
  onMainLoaded = {};
  m_onAllLoadFinished.clear();
  m_OnMatLoadFinished.clear();
  m_Layer = 0;
  giveBack(&object());
}

void CRenderObject::dropMain() {
  // The member and the lists are emptied before the main object goes back, so none of them points
  // to something that the pool may hand out again.
  const Ref<SceneObject> main = std::exchange(m_MainObject, nullptr);
  m_Renderers.clear();
  m_SlotAlias.clear();
  m_TransformDict.clear();
  if (main) giveBack(main);
}

// --- Places ---

void CRenderObject::setParent(SceneObject* parent) {
  // Null keeps the present parent and only resets the place, while SetParentOnly passes null on.
  if (parent) transform().setParent(&parent->transform(), false);
  resetPlace(transform());
}

void CRenderObject::SetParentOnly(SceneObject* parent) {
  transform().setParent(parent ? &parent->transform() : nullptr);
}

void CRenderObject::ClearLocalTransform() {
  if (m_LocalTransform) resetPlace(m_LocalTransform->transform());
}

void CRenderObject::LocalTranslate(float x, float y, float z) {
  if (m_LocalTransform) m_LocalTransform->transform().setLocalPosition({x, y, z});
}

Vec3 CRenderObject::GetScreenPos() {
  Camera* camera = CMainCamera::Main();
  return camera ? camera->worldToScreen(transform().position()) : Vec3(0);
}

// --- What is seen ---

void CRenderObject::setLayer(int32_t layer) {
  // An unchanged layer ends here, so parts added since the last change keep their own.
  if (std::exchange(m_Layer, layer) == layer) return;
  for (auto* part : object().getAllBelow<Transform>(Search::InactiveToo)) {
    part->object().setLayer(layer);
  }
}

void CRenderObject::setVisible(bool visible) {
  if (std::exchange(m_visible, visible) != visible) showParts();
}

void CRenderObject::showParts() {
  // Both loops run over copies, so a call that changes the lists can't break them.
  for (auto& renderer : std::vector(m_Renderers)) {
    if (renderer) renderer->setEnabled(m_visible);
  }
  for (auto& fx : std::vector(m_FXTable)) fx->setVisible(m_visible);
}

// This is the object's active flag, which SetNeedRender sets; setVisible switches renderers and
// effects instead.
bool CRenderObject::IsVisible() { return object().activeSelf(); }
void CRenderObject::SetNeedRender(bool b) { object().setActive(b); }

// --- Effects ---

bool CRenderObject::isHeld(const IFX* fx) const {
  return std::ranges::any_of(m_FXTable, [&](auto& held) { return held == fx; });
}

void CRenderObject::RefFX(IFX* fx) {
  // An effect enters the table once at most, or DestroyAllFX would destroy it twice.
  if (fx && !isHeld(fx)) m_FXTable.emplace_back(fx);
}

void CRenderObject::UnRefFX(IFX* fx) {
  std::erase_if(m_FXTable, [&](auto& held) { return held == fx; });
}

bool CRenderObject::IsFXExists(uint32_t fxId) {
  return std::ranges::any_of(m_FXTable, [&](auto& fx) { return fx->GetFxId() == fxId; });
}

void CRenderObject::RemoveFX(IFX* key) {
  // Keeps the effect alive: the table may have the last reference, and UnRefFX drops it before
  // Destroy is called. An effect that isn't held is left alone.
  const Ref<IFX> fx = key;
  if (!fx || !isHeld(fx)) return;
  UnRefFX(fx);
  fx->Destroy();
}

void CRenderObject::RemoveFXById(uint32_t fxId) {
  // RemoveFX erases from the table, so the loop needs a copy. Every effect with the id goes.
  for (auto& fx : std::vector(m_FXTable)) {
    if (fx->GetFxId() == fxId) RemoveFX(fx);
  }
}

void CRenderObject::DestroyAllFX() {
  // The table is emptied before the first Destroy, so an effect that calls UnRefFX meanwhile
  // doesn't disturb the loop.
  for (auto& fx : std::exchange(m_FXTable, {})) fx->Destroy();
  if (Ref shadow = std::exchange(m_ShadowFX, nullptr)) shadow->Destroy();
}

void CRenderObject::SetShadowType(bool bShow, const std::string& fxPath) {
  if (!bShow) return RemoveFX(std::exchange(m_ShadowFX, nullptr));
  // A shadow that is there stays, even if fxPath differs.
  if (m_ShadowFX) return;
  m_ShadowFX = CEffectMgr::Inst()->AddObjectFXByPath(fxPath, this, 0, 1, 1, m_Layer, {}, {});
}

// --- Description ---

static const Enumeration types(
    "Kvrn.Engine.EnumROType",
    constants<EnumROType::eCard, EnumROType::eCardAction, EnumROType::eChangeColorModel,
              EnumROType::eGameHallMode, EnumROType::ePlayerModel, EnumROType::eLuckWheel,
              EnumROType::eTreasureBox, EnumROType::eCalcScore, EnumROType::eEarthFx,
              EnumROType::eEffect3D, EnumROType::eTrapModel, EnumROType::eColourReboundModel,
              EnumROType::eCustomModel, EnumROType::eTornado, EnumROType::eBlackHole>);

void CRenderObject::describe(Class<CRenderObject>& c) {
  using O = CRenderObject;
  c.name("Kvrn.Engine.CRenderObject").base<Component>();
  c.methods<&O::CreateRenderObject, &O::IsROTypeValid>();
  c.fields<&O::CCardROResourceNew, &O::CCardActionROResourceNew, &O::AssetTornado,
           &O::AssetBlackHole>();
  c.property<&O::CRenderObjectResource>();
  c.property<&O::CCardROResource>();
  c.property<&O::CCardActionROResource>();
  c.method<&O::Destroy>();

  c.field<&O::m_LocalTransform>();
  c.field<&O::m_LocalTransform>("LocalTransform").stored(false);
  c.field<&O::FxSuffix>();
  c.field<&O::EngineObjectId>().stored(false);
  c.methods<&O::ClearLocalTransform, &O::LocalTranslate, &O::SetPosition, &O::SetScale>();
  // Position, Rotation and Scale are all relative to the parent.
  c.property<[](const O& o) { return o.transform().localPosition(); },
             [](O& o, Vec3 position) { o.transform().setLocalPosition(position); }>("Position");
  c.property<[](const O& o) { return o.transform().localEuler(); },
             [](O& o, Vec3 degrees) { o.transform().setLocalEuler(degrees); }>("Rotation");
  // Reads y alone but writes all three axes: a scale of (1, 2, 3) reads as 2, and writing it back
  // gives (2, 2, 2).
  c.property<[](const O& o) { return o.transform().localScale().y; },
             [](O& o, float scale) { o.transform().setLocalScale(Vec3(scale)); }>("Scale");
  c.property<[](const O& o) { return o.transform().parent(); }, &O::setParent>("Parent");
  c.methods<&O::SetParentOnly, &O::GetScreenPos>();

  c.property<&O::Visible, &O::setVisible>();
  c.methods<&O::IsVisible, &O::SetNeedRender>();
  c.property<&O::Layer, &O::setLayer>();

  c.methods<&O::RefFX, &O::UnRefFX, &O::IsFXExists, &O::RemoveFX, &O::RemoveFXById,
            &O::DestroyAllFX, &O::SetShadowType>();

  describeModel(c);
  describeClips(c);
  describeMaterials(c);
}

}  // namespace kvrn
