/*
 * Keeps the table of effects and starts those that play in the 3-D world. StartUpNew has to have
 * read the table first: it gives each row a number, and a number that isn't in the table starts
 * nothing. An Add method makes a handle with newHandle, packs its own arguments into an init
 * function and leaves the rest to LoadFX, which fetches the template, hangs it below WorldFxRoot,
 * binds it to the handle and then runs init. Where a method begins with a hotfix line, a
 * replacement that is set gets the arguments and the rest of the body is skipped.
 */
#include "fx/effect_mgr.h"

#include "core/defines.h"
#include "core/helpers/extensions.h"
#include "core/helpers/utility.h"
#include "core/logger.h"
#include "core/singleton.h"
#include "fx/effect_kinds.h"
#include "fx/effect_table.h"
#include "fx/render_object.h"
#include "resources/resource_exceptions.h"
#include "resources/resource_manager.h"

namespace kvrn {

namespace {

// Owner of the assets that AddObjectFX and AddWorldAbsPosistionFX load. The table has the manager
// itself as its owner, and AddGameObjectFX takes one from its caller.
constexpr const char* kOwner = "CEffectMgr";
constexpr const char* kTable = "Assets/Res/Fx/GlobalFxData.asset";

}  // namespace

CEffectMgr::CEffectMgr() {
  if (auto& fix = constructorHotfix<CEffectMgr>) fix(this);
}

CEffectMgr* CEffectMgr::Inst() {
  if (auto& fix = hotfix<&CEffectMgr::Inst>) return fix();
  return Singleton<CEffectMgr>::Instance();
}

// Made on first use, so LoadFX can rely on it even when StartUpNew hasn't run.
SceneObject* CEffectMgr::WorldFxRoot() {
  if (auto& fix = hotfix<&CEffectMgr::WorldFxRoot>) return fix(this);
  if (!m_Root) {
    m_Root = SceneObject::create("Effect");
    m_Root->surviveSceneChanges();
  }
  return m_Root;
}

// --- The table ---

Ref<Promise> CEffectMgr::StartUpNew() {
  // Both containers are emptied before the load begins. Until the promise resolves, paths give 0
  // and no effect can be started, also when the table is read a second time.
  if (auto& fix = hotfix<&CEffectMgr::StartUpNew>) return fix(this);
  WorldFxRoot();
  m_EffectInfo.clear();
  m_PathToEffectInfoId.clear();
  D::Log("Begin load Global fx info data!");
  const Value owner = this;
  auto read = make<Promise>();
  ResourceManager::Instance()
      ->GetAsset<CGlobalFxInfo>(kTable, owner)
      ->OnPromiseEvent(
          [=, this](const Ref<CGlobalFxInfo>& table) {
            if (!table) return read->Reject(std::runtime_error("there is no effect table"));
            D::Log("End load Global fx info data success!");
            for (const CSerializeFXInfo& row : table->m_FxInfos) {
              constexpr float slowest = 0.1f, usual = 30;
              // A speed of 0.1 or less counts as not given: 0 and 0.1 both become 30, while 0.5
              // stays 0.5.
              const float speed = row.Speed > slowest ? row.Speed : usual;
              m_EffectInfo.push_back(make<CFXInfo>(row.Path, false, row.Type, row.KeyFrame,
                                                   row.SufferKeyFrame, speed));
              // The size after the push is the number of the row: the first row gets 1 and sits at
              // index 0, which leaves 0 free for "unknown". The path is stored as it stands in the
              // table, and GetEffectInfoId searches in lower case, so the rows must have
              // lower-case paths. When a path comes twice, the later row wins here, and the
              // earlier one can be reached by its number only.
              m_PathToEffectInfoId[row.Path] = static_cast<uint32_t>(m_EffectInfo.size());
            }
            // The rows have been copied into CFXInfo objects by now, so the asset can go before
            // anybody hears that the table is ready.
            ResourceManager::Instance()->DestroyOrCancelAsset(kTable, owner);
            read->Resolve();
          },
          [=](const Failure& failure) {
            D::LogError("End load Global fx info data failed!");
            // A cancelled load isn't given back here; other failures are, under the same owner
            // that asked. The promise is rejected in both cases.
            if (!failure.as<ResourceCancelException>()) {
              ResourceManager::Instance()->DestroyOrCancelAsset(kTable, owner);
            }
            read->Reject(failure);
          });
  return read;
}

// The search ignores the case of `fxpath`, as it is lowered first. The 0 for an unknown path can
// be passed on as it is: GetEffectInfo and newHandle answer it with none.
uint32_t CEffectMgr::GetEffectInfoId(const std::string& fxpath) {
  if (auto& fix = hotfix<&CEffectMgr::GetEffectInfoId>) return fix(this, fxpath);
  auto found = m_PathToEffectInfoId.find(Utility::GetLower(fxpath));
  return found == m_PathToEffectInfoId.end() ? 0 : found->second;
}

// Numbers run from 1 to the size of the table, so with 3 rows 3 gives index 2, while 0 and 4 give
// none. The pointer is borrowed from m_EffectInfo, which StartUpNew clears; don't keep it across
// that.
CFXInfo* CEffectMgr::GetEffectInfo(uint32_t fxId) {
  if (auto& fix = hotfix<&CEffectMgr::GetEffectInfo>) return fix(this, fxId);
  return fxId > 0 && fxId <= m_EffectInfo.size() ? m_EffectInfo[fxId - 1].get() : nullptr;
}

CFXInfo* CEffectMgr::GetEffectInfoByPath(const std::string& fxPath) {
  if (auto& fix = hotfix<&CEffectMgr::GetEffectInfoByPath>) return fix(this, fxPath);
  return GetEffectInfo(GetEffectInfoId(fxPath));
}

// The flag sits on the row of the table, not on one handle. Reading the table again makes new
// rows, and what was set here is gone with the old ones. An unknown path is ignored.
void CEffectMgr::SetEffectImportant(const std::string& fxpath, bool bimportant) {
  if (auto& fix = hotfix<&CEffectMgr::SetEffectImportant>) return fix(this, fxpath, bimportant);
  auto found = m_PathToEffectInfoId.find(fxpath);  // in lower case already
  CFXInfo* info = found == m_PathToEffectInfoId.end() ? nullptr : GetEffectInfo(found->second);
  if (info) info->IsImportant = bimportant;
}

// True as soon as one row has been read, and false again while StartUpNew reads anew. An empty
// table looks like one that was never read.
bool CEffectMgr::CheckFxPathInit() {
  if (auto& fix = hotfix<&CEffectMgr::CheckFxPathInit>) return fix(this);
  return !m_PathToEffectInfoId.empty();
}

// --- What all effects have in common ---

void CEffectMgr::ChangeIFxChildActive(IFX* ifx, const std::string& childName, bool bActive,
                                      bool bKeepCmd) {
  if (auto& fix = hotfix<&CEffectMgr::ChangeIFxChildActive>) {
    return fix(this, ifx, childName, bActive, bKeepCmd);
  }
  if (!ifx) return;
  // With an object there, the child changes at once, and a name that isn't found is passed over.
  // Without one, a kept wish waits in the handle until LoadFX calls ApplyChildActiveCmd.
  if (SceneObject* effect = ifx->gameObject()) {
    Transform* child = effect->transform().find(childName);
    if (child) child->object().setActive(bActive);
  } else if (bKeepCmd) {
    ifx->SetChildActiveCmd(childName, bActive);
  }
}

// The Add methods come through here before they load, so the switch and the table are checked in
// one place. LoadFX relies on that: it uses the row of m_FxId without asking whether there is one.
Ref<CFX> CEffectMgr::newHandle(uint32_t fxId) {
  if (DisableAllFX || !GetEffectInfo(fxId)) return nullptr;
  auto fx = make<CFX>();
  fx->m_FxId = fxId;
  return fx;
}

// Binds a loaded template to its handle. `T` is the kind of effect that the root of the template
// must have. A layer that isn't given leaves the layers of the object alone, which is not the same
// as -1.
template <class T>
void CEffectMgr::LoadFX(const Ref<CFX>& fx, const Value& ownerId, std::function<void(T&)> init,
                        std::optional<int32_t> layer, const LoadCallback& completeCb) {
  // Has to be set before `start` is built, since the lambda takes its own copy of the source. With
  // that copy it can return the object even when the handle has ended.
  fx->m_Source = {GetEffectInfo(fx->m_FxId)->Path, ownerId};
  auto start = [=, this, source = fx->m_Source](const Ref<SceneObject>& object) {
    // The handle may have been destroyed while the asset was loading. Nobody wants the object
    // then, so it goes straight back.
    if (fx->isDestroyed()) return source.giveBack(object);
    const Ref<T> effect = object ? object->get<T>() : nullptr;
    // Either no object came or its root has no `T`; both are logged as a type that doesn't match.
    // The handle ends, so that its holder doesn't wait for an effect that won't come.
    if (!effect) {
      D::LogErrorFormat("特效：{0} 上的特效类型与预期的不匹配, type: {1}", source.m_Path,
                        classOf<T>().fullName());
      source.giveBack(object);
      return fx->Destroy();
    }
    object->transform().setParent(&WorldFxRoot()->transform());
    // Asked again because moving the object below the root can end the effect; the reference is
    // then empty although it was filled above.
    if (!effect) {
      source.giveBack(object);
      return fx->Destroy();
    }
    // The binding comes before `init`, because the checks below compare against it to see whether
    // this play is still the current one.
    fx->m_FX = effect;
    init(*effect);
    // Each of these may end the effect, and its object may play another one by now.
    auto plays = [&] { return effect && fx->m_FX == effect; };
    if (layer && plays()) {
      // -1 stands for the layer of 3-D effects here; another number is used as it is.
      Extensions::SetLayerRecursively(object, *layer == -1 ? LayerDefine::Effect_3D : *layer);
    }
    // Wishes for children are carried out before the callback, so the caller sees the object with
    // them applied.
    if (plays()) fx->ApplyChildActiveCmd();
    if (plays()) completeCb(object);
  };
  // For an asset that is loaded already, `start` runs inside this call. An Add method may
  // therefore return a handle whose effect already plays or has already ended.
  fx->m_Source.load([=](const Ref<SceneObject>& object) { D::guarded([&] { start(object); }); },
                    [=](const Failure& failure) {
                      ResourceManager::Instance()->LogException()(failure);
                      fx->Destroy();
                    });
}

// --- On render objects ---

Ref<IFX> CEffectMgr::AddObjectFX(uint32_t fxId, CRenderObject* ro, uint32_t delay, float scale,
                                 float playspeed, int32_t layer, const LoadCallback& completeCb,
                                 const EndCallback& endPlayCb) {
  if (auto& fix = hotfix<&CEffectMgr::AddObjectFX>) {
    return fix(this, fxId, ro, delay, scale, playspeed, layer, completeCb, endPlayCb);
  }
  const Ref<CFX> fx = ro ? newHandle(fxId) : nullptr;
  if (!fx) return nullptr;
  fx->m_ROList = {ro};
  // The handle takes over the visibility of the render object now, before anything is loaded, so
  // an effect on a hidden object doesn't begin as a visible one.
  fx->setVisible(ro->Visible());
  ro->RefFX(fx);
  // The start time is fixed at the call, so loading uses up the delay. Called at 1000 with a delay
  // of 500, the effect is due at 1500: a load of 200 leaves 300 to wait, and after one of 800 it
  // plays at once.
  auto init = [=, ro = Ref(ro), start = CTickMgr::Now() + delay](CObjectFX& effect) {
    effect.Init(fx, ro, start, scale, playspeed, endPlayCb);
  };
  LoadFX<CObjectFX>(fx, kOwner, init, layer, completeCb);
  return fx;
}

Ref<IFX> CEffectMgr::AddObjectFXByPath(const std::string& fxpath, CRenderObject* ro, uint32_t delay,
                                       float scale, float playspeed, int32_t layer,
                                       const LoadCallback& completeCb,
                                       const EndCallback& endPlayCb) {
  if (auto& fix = hotfix<&CEffectMgr::AddObjectFXByPath>) {
    return fix(this, fxpath, ro, delay, scale, playspeed, layer, completeCb, endPlayCb);
  }
  return AddObjectFX(GetEffectInfoId(fxpath), ro, delay, scale, playspeed, layer, completeCb,
                     endPlayCb);
}

// None can mean that the effect is there already, that `ro` is missing or that nothing could be
// started; the caller can't tell these apart.
Ref<IFX> CEffectMgr::AddObjectFXByPathIfNotExist(const std::string& fxpath, CRenderObject* ro,
                                                 uint32_t delay, float scale, float playspeed,
                                                 int32_t layer) {
  if (auto& fix = hotfix<&CEffectMgr::AddObjectFXByPathIfNotExist>) {
    return fix(this, fxpath, ro, delay, scale, playspeed, layer);
  }
  const uint32_t fxId = GetEffectInfoId(fxpath);
  if (!ro || ro->IsFXExists(fxId)) return nullptr;
  return AddObjectFX(fxId, ro, delay, scale, playspeed, layer, {}, {});
}

void CEffectMgr::RemoveObjectFXByPath(const std::string& fxpath, CRenderObject* ro) {
  if (auto& fix = hotfix<&CEffectMgr::RemoveObjectFXByPath>) return fix(this, fxpath, ro);
  const uint32_t fxId = GetEffectInfoId(fxpath);
  // An unknown path ends here, so RemoveFXById isn't asked to remove number 0.
  if (ro && fxId != 0) ro->RemoveFXById(fxId);
}

// --- In the world ---

Ref<IFX> CEffectMgr::AddWorldAbsPosistionFX(uint32_t fxId, float x, float y, float z, float rx,
                                            float ry, float rz, float scale, uint32_t delay,
                                            float playspeed, int32_t layer, float flyHeight,
                                            float flyDist, float flyDuration,
                                            const LoadCallback& callback,
                                            const EndCallback& endPlayCb) {
  if (auto& fix = hotfix<&CEffectMgr::AddWorldAbsPosistionFX>) {
    return fix(this, fxId, x, y, z, rx, ry, rz, scale, delay, playspeed, layer, flyHeight, flyDist,
               flyDuration, callback, endPlayCb);
  }
  const Ref<CFX> fx = newHandle(fxId);
  if (!fx) return nullptr;
  auto init = [=, start = CTickMgr::Now() + delay](CWorldPositionFX& effect) {
    // Rotation and scale are set before Init, since Init may start the play at once. The position
    // goes through Init instead, which also gets the values for the flight.
    effect.transform().setLocalEuler({rx, ry, rz});
    effect.transform().setLocalScale(Vec3(scale));
    effect.Init(fx, {x, y, z}, start, playspeed, flyHeight, flyDist, flyDuration, {});
  };
  LoadFX<CWorldPositionFX>(fx, kOwner, init, layer, callback);
  return fx;
}

Ref<IFX> CEffectMgr::AddWorldAbsPosistionFXByPath(const std::string& fxpath, float x, float y,
                                                  float z, float rx, float ry, float rz,
                                                  float scale, uint32_t delay, float playspeed,
                                                  int32_t layer, float flyHeight, float flyDist,
                                                  float flyDuration, const LoadCallback& callback,
                                                  const EndCallback& endPlayCb) {
  if (auto& fix = hotfix<&CEffectMgr::AddWorldAbsPosistionFXByPath>) {
    return fix(this, fxpath, x, y, z, rx, ry, rz, scale, delay, playspeed, layer, flyHeight,
               flyDist, flyDuration, callback, endPlayCb);
  }
  return AddWorldAbsPosistionFX(GetEffectInfoId(fxpath), x, y, z, rx, ry, rz, scale, delay,
                                playspeed, layer, flyHeight, flyDist, flyDuration, callback,
                                endPlayCb);
}

// --- On other objects ---

Ref<IFX> CEffectMgr::AddGameObjectFX(uint32_t fxId, SceneObject* targetGo, const Value& ownerId,
                                     float x, float y, float z, float dir, float scale,
                                     uint32_t delay, float playspeed) {
  if (auto& fix = hotfix<&CEffectMgr::AddGameObjectFX>) {
    return fix(this, fxId, targetGo, ownerId, x, y, z, dir, scale, delay, playspeed);
  }
  const Ref<CFX> fx = newHandle(fxId);
  if (!fx) return nullptr;
  // The target is held as a reference and asked again after the load, as it may be gone by then. A
  // null `targetGo` takes the same way: the caller gets a handle, and it is destroyed when the
  // asset arrives.
  auto init = [=, target = Ref(targetGo), start = CTickMgr::Now() + delay](CObjectFX& effect) {
    if (!target) return fx->Destroy();
    effect.placePosition = {x, y, z};
    effect.placeScale = Vec3(scale);
    // The scale has gone into placeScale, so Init gets 1; passing it here as well would apply it
    // twice. Both place values must be set before Init, which may play at once.
    effect.Init(fx, target->get<CRenderObject>(), start, 1, playspeed, {});
  };
  // No layer is given, so the object keeps the layers of its template. The asset is loaded for the
  // caller's owner, not for kOwner.
  LoadFX<CObjectFX>(fx, ownerId, init, {}, {});
  return fx;
}

Ref<IFX> CEffectMgr::AddGameObjectFXByPath(const std::string& fxpath, SceneObject* targetGo,
                                           const Value& ownerId, float x, float y, float z,
                                           float dir, float scale, uint32_t delay,
                                           float playspeed) {
  if (auto& fix = hotfix<&CEffectMgr::AddGameObjectFXByPath>) {
    return fix(this, fxpath, targetGo, ownerId, x, y, z, dir, scale, delay, playspeed);
  }
  return AddGameObjectFX(GetEffectInfoId(fxpath), targetGo, ownerId, x, y, z, dir, scale, delay,
                         playspeed);
}

void CEffectMgr::describe(Class<CEffectMgr>& c) {
  using M = CEffectMgr;
  c.name("Kvrn.Engine.CEffectMgr").base<Object>();
  c.property<&M::Inst>();
  c.property<&M::WorldFxRoot>();
  c.field<&M::DisableAllFX>();
  c.methods<&M::StartUpNew, &M::GetEffectInfoId, &M::GetEffectInfo, &M::GetEffectInfoByPath,
            &M::SetEffectImportant, &M::CheckFxPathInit, &M::ChangeIFxChildActive, &M::AddObjectFX,
            &M::AddObjectFXByPath, &M::AddObjectFXByPathIfNotExist, &M::RemoveObjectFXByPath,
            &M::AddWorldAbsPosistionFX, &M::AddWorldAbsPosistionFXByPath, &M::AddGameObjectFX,
            &M::AddGameObjectFXByPath>();
  // The methods for the UI are listed next to their code, in effect_mgr_ui.cpp; a new one belongs
  // there.
  describeUi(c);
  c.state<&CEffectMgr::m_EffectInfo, &CEffectMgr::m_PathToEffectInfoId>();
}

}  // namespace kvrn
