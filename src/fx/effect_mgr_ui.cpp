// Effects in the UI: the ways to add one differ in what they can say, and in whether they ask the
// switch for such loads.
#include "core/defines.h"
#include "core/logger.h"
#include "fx/effect_mgr.h"
#include "fx/effect_table.h"
#include "fx/ui_fx.h"

namespace kvrn {

// What the Add methods hand to addToUi. Each names only what its caller can say, and the defaults
// stand for the rest. Designated initializers must follow the order of the fields, so moving a
// field here means changing the calls below.
struct CEffectMgr::UiPlay {
  uint32_t delay = 0, duration = 0;
  float playspeed = 1;
  // -1 becomes LayerDefine::UIFX in addToUi, not the 3-D layer that LoadFX takes for it.
  int32_t layer = -1;
  Vec3 scale{1};
  bool bInactiveOnLoad = false;
  // Ways without such a parameter get true, except AddUIFX2, which turns it off.
  bool setPos = true;
  LoadCallback completeCb;
  EndCallback endPlayCb;
  bool playsWhenLoaded = false;  // its time counts from then on
};

namespace {

// AddUIFX, AddUIFX_EndPlayCb and the two ByPathWithCallBack methods ask this before they do
// anything else. Others are covered only when they go through one of these, as AddUIFXByPath does.
bool mayLoad() { return GlobalSwitchManager::TURN_ON_MODULE_FX_LOAD_SWITCHER; }

// Logs an unknown path and still returns 0, which newHandle then refuses, so the caller ends up
// with none.
uint32_t idOrError(CEffectMgr& effects, const std::string& path) {
  const uint32_t fxId = effects.GetEffectInfoId(path);
  if (fxId == 0) D::LogErrorFormat("can't find fx prefab:{0}", path);
  return fxId;
}

}  // namespace

// Puts a new CUIFx on the parent for each call and lets it load the effect. Unlike LoadFX, which
// gets its component with the loaded template, this one has the component first, so the handle is
// bound to it before the asset is there. None comes back without a parent, with effects off, for
// an unknown number, or when the component can't be added.
Ref<IFX> CEffectMgr::addToUi(uint32_t fxId, SceneObject* parent, const UiPlay& play) {
  const Ref<CFX> fx = parent ? newHandle(fxId) : nullptr;
  const Ref<CUIFx> ui = fx ? parent->add<CUIFx>() : nullptr;
  if (!ui) return nullptr;
  fx->m_FX = ui;
  // Init comes before the load, because a loaded asset arrives inside LoadFxNew and the callback
  // may call BeginPlay at once. The start time counts from this call, whatever the load takes.
  ui->Init(fx, CTickMgr::Now() + play.delay, play.duration, play.playspeed, play.endPlayCb);
  LoadCallback loaded = play.completeCb;
  // With this flag the time begins after the load. A duration of 2000 and a load of 300 end about
  // 2300 after the call; without the flag, the loading time is part of the 2000.
  if (play.playsWhenLoaded) {
    loaded = [ui, completeCb = play.completeCb](SceneObject* effect) {
      // The caller's callback goes first, so it can still prepare the effect before the time runs.
      // It may also end the effect, which is why `ui` is asked again before BeginPlay.
      D::guarded([&] { completeCb(effect); });
      if (ui) ui->BeginPlay();
    };
  }
  ui->LoadFxNew(GetEffectInfo(fxId)->Path, play.layer == -1 ? LayerDefine::UIFX : play.layer,
                play.scale.x, play.scale.y, play.scale.z, play.bInactiveOnLoad, play.setPos,
                loaded);
  // LoadFxNew may have run the callback already, and that may have removed the component. When
  // playsWhenLoaded is set, BeginPlay belongs to the callback above and must not be called here
  // too.
  if (ui && !play.playsWhenLoaded) ui->BeginPlay();
  return fx;
}

Ref<IFX> CEffectMgr::AddUIFX(uint32_t fxId, SceneObject* parent, bool add_ui_notexist,
                             uint32_t delay, uint32_t duration, float playspeed, int32_t layer,
                             float scaleX, float scaleY, float scaleZ, bool bInactiveOnLoad,
                             bool setPos) {
  if (auto& fix = hotfix<&CEffectMgr::AddUIFX>) {
    return fix(this, fxId, parent, add_ui_notexist, delay, duration, playspeed, layer, scaleX,
               scaleY, scaleZ, bInactiveOnLoad, setPos);
  }
  // With the switch off the caller gets none, just as for an unknown effect.
  if (!mayLoad()) return nullptr;
  return addToUi(fxId, parent,
                 {.delay = delay,
                  .duration = duration,
                  .playspeed = playspeed,
                  .layer = layer,
                  .scale = {scaleX, scaleY, scaleZ},
                  .bInactiveOnLoad = bInactiveOnLoad,
                  .setPos = setPos});
}

// An unknown path becomes number 0 and ends in none without a log entry; AddUIFXByPathWithCallBack
// does log it.
Ref<IFX> CEffectMgr::AddUIFXByPath(const std::string& fxpath, SceneObject* gameobj,
                                   bool add_ui_notexist, uint32_t delay, uint32_t duration,
                                   float playspeed, int32_t layer, float scaleX, float scaleY,
                                   float scaleZ, bool bInactiveOnLoad, bool setPos) {
  if (auto& fix = hotfix<&CEffectMgr::AddUIFXByPath>) {
    return fix(this, fxpath, gameobj, add_ui_notexist, delay, duration, playspeed, layer, scaleX,
               scaleY, scaleZ, bInactiveOnLoad, setPos);
  }
  return AddUIFX(GetEffectInfoId(fxpath), gameobj, add_ui_notexist, delay, duration, playspeed,
                 layer, scaleX, scaleY, scaleZ, bInactiveOnLoad, setPos);
}

// Doesn't ask the switch itself; AddUIFXByPathWithCallBack does that before it comes here. The
// time runs from the call, so part of the duration may be over when `completeCb` gets the object.
Ref<IFX> CEffectMgr::AddUIFXWithCallback(uint32_t fxId, SceneObject* parent, bool add_ui_notexist,
                                         uint32_t delay, uint32_t duration, float playspeed,
                                         int32_t layer, float scaleX, float scaleY, float scaleZ,
                                         bool bInactiveOnLoad, const LoadCallback& completeCb) {
  if (auto& fix = hotfix<&CEffectMgr::AddUIFXWithCallback>) {
    return fix(this, fxId, parent, add_ui_notexist, delay, duration, playspeed, layer, scaleX,
               scaleY, scaleZ, bInactiveOnLoad, completeCb);
  }
  return addToUi(fxId, parent,
                 {.delay = delay,
                  .duration = duration,
                  .playspeed = playspeed,
                  .layer = layer,
                  .scale = {scaleX, scaleY, scaleZ},
                  .bInactiveOnLoad = bInactiveOnLoad,
                  .completeCb = completeCb});
}

Ref<IFX> CEffectMgr::AddUIFXByPathWithCallBack(const std::string& fxpath, SceneObject* gameobj,
                                               bool add_ui_notexist, uint32_t delay,
                                               uint32_t duration, float playspeed, int32_t layer,
                                               float scaleX, float scaleY, float scaleZ,
                                               bool bInactiveOnLoad,
                                               const LoadCallback& completeCb) {
  if (auto& fix = hotfix<&CEffectMgr::AddUIFXByPathWithCallBack>) {
    return fix(this, fxpath, gameobj, add_ui_notexist, delay, duration, playspeed, layer, scaleX,
               scaleY, scaleZ, bInactiveOnLoad, completeCb);
  }
  // The switch is asked before the path is looked up, so while it is off, a wrong path isn't
  // logged.
  if (!mayLoad()) return nullptr;
  return AddUIFXWithCallback(idOrError(*this, fxpath), gameobj, add_ui_notexist, delay, duration,
                             playspeed, layer, scaleX, scaleY, scaleZ, bInactiveOnLoad, completeCb);
}

// The short form: speed 1, scale 1 and no callbacks. It is the only way here that always leaves
// setPos off, and it doesn't ask the switch.
Ref<IFX> CEffectMgr::AddUIFX2(uint32_t fxId, SceneObject* parent, uint32_t delay, uint32_t duration,
                              int32_t layer) {
  if (auto& fix = hotfix<&CEffectMgr::AddUIFX2>) {
    return fix(this, fxId, parent, delay, duration, layer);
  }
  return addToUi(fxId, parent,
                 {.delay = delay, .duration = duration, .layer = layer, .setPos = false});
}

// Goes through AddUIFX2, so the switch isn't asked on this way either. An unknown path gives none
// without a log entry.
Ref<IFX> CEffectMgr::AddUIFXByPath2(const std::string& fxpath, SceneObject* gameobj, uint32_t delay,
                                    uint32_t duration, int32_t layer) {
  if (auto& fix = hotfix<&CEffectMgr::AddUIFXByPath2>) {
    return fix(this, fxpath, gameobj, delay, duration, layer);
  }
  return AddUIFX2(GetEffectInfoId(fxpath), gameobj, delay, duration, layer);
}

// Has no delay to offer, so the start time is that of the call, but BeginPlay waits for the load.
// A caller that hears of the end thus gets the whole duration with the effect there.
Ref<IFX> CEffectMgr::AddUIFX_EndPlayCb(uint32_t fxId, SceneObject* parent, bool add_ui_notexist,
                                       uint32_t duration, float playspeed, int32_t layer,
                                       float scaleX, float scaleY, float scaleZ,
                                       bool bInactiveOnLoad, bool setPos,
                                       const EndCallback& endPlayCb) {
  if (auto& fix = hotfix<&CEffectMgr::AddUIFX_EndPlayCb>) {
    return fix(this, fxId, parent, add_ui_notexist, duration, playspeed, layer, scaleX, scaleY,
               scaleZ, bInactiveOnLoad, setPos, endPlayCb);
  }
  if (!mayLoad()) return nullptr;
  return addToUi(fxId, parent,
                 {.duration = duration,
                  .playspeed = playspeed,
                  .layer = layer,
                  .scale = {scaleX, scaleY, scaleZ},
                  .bInactiveOnLoad = bInactiveOnLoad,
                  .setPos = setPos,
                  .endPlayCb = endPlayCb,
                  .playsWhenLoaded = true});
}

// Only finds the number; the switch is asked in AddUIFX_EndPlayCb.
Ref<IFX> CEffectMgr::AddUIFXByPath_EndPlayCb(const std::string& fxpath, SceneObject* gameobj,
                                             bool add_ui_notexist, uint32_t duration,
                                             float playspeed, int32_t layer, float scaleX,
                                             float scaleY, float scaleZ, bool bInactiveOnLoad,
                                             bool setPos, const EndCallback& endPlayCb) {
  if (auto& fix = hotfix<&CEffectMgr::AddUIFXByPath_EndPlayCb>) {
    return fix(this, fxpath, gameobj, add_ui_notexist, duration, playspeed, layer, scaleX, scaleY,
               scaleZ, bInactiveOnLoad, setPos, endPlayCb);
  }
  return AddUIFX_EndPlayCb(GetEffectInfoId(fxpath), gameobj, add_ui_notexist, duration, playspeed,
                           layer, scaleX, scaleY, scaleZ, bInactiveOnLoad, setPos, endPlayCb);
}

// The two callbacks come in a fixed order: `completeCb` with the loaded object, then BeginPlay,
// and `endPlayCb` when the time is over. The switch isn't asked here, so a call by number gets
// past it.
Ref<IFX> CEffectMgr::AddUIFXWithCallback_EndPlayCb(
    uint32_t fxId, SceneObject* parent, bool add_ui_notexist, uint32_t delay, uint32_t duration,
    float playspeed, int32_t layer, float scaleX, float scaleY, float scaleZ, bool bInactiveOnLoad,
    const LoadCallback& completeCb, const EndCallback& endPlayCb) {
  if (auto& fix = hotfix<&CEffectMgr::AddUIFXWithCallback_EndPlayCb>) {
    return fix(this, fxId, parent, add_ui_notexist, delay, duration, playspeed, layer, scaleX,
               scaleY, scaleZ, bInactiveOnLoad, completeCb, endPlayCb);
  }
  return addToUi(fxId, parent,
                 {.delay = delay,
                  .duration = duration,
                  .playspeed = playspeed,
                  .layer = layer,
                  .scale = {scaleX, scaleY, scaleZ},
                  .bInactiveOnLoad = bInactiveOnLoad,
                  .completeCb = completeCb,
                  .endPlayCb = endPlayCb,
                  .playsWhenLoaded = true});
}

Ref<IFX> CEffectMgr::AddUIFXByPathWithCallBack_EndPlayCb(
    const std::string& fxpath, SceneObject* gameobj, bool add_ui_notexist, uint32_t delay,
    uint32_t duration, float playspeed, int32_t layer, float scaleX, float scaleY, float scaleZ,
    bool bInactiveOnLoad, const LoadCallback& completeCb, const EndCallback& endPlayCb) {
  if (auto& fix = hotfix<&CEffectMgr::AddUIFXByPathWithCallBack_EndPlayCb>) {
    return fix(this, fxpath, gameobj, add_ui_notexist, delay, duration, playspeed, layer, scaleX,
               scaleY, scaleZ, bInactiveOnLoad, completeCb, endPlayCb);
  }
  // Must be asked here, as AddUIFXWithCallback_EndPlayCb doesn't do it.
  if (!mayLoad()) return nullptr;
  return AddUIFXWithCallback_EndPlayCb(idOrError(*this, fxpath), gameobj, add_ui_notexist, delay,
                                       duration, playspeed, layer, scaleX, scaleY, scaleZ,
                                       bInactiveOnLoad, completeCb, endPlayCb);
}

void CEffectMgr::ClearUIFX(SceneObject* parent) {
  if (auto& fix = hotfix<&CEffectMgr::ClearUIFX>) return fix(this, parent);
  if (!parent) return;
  // The list is taken before the first Unload, so the loop doesn't walk over components that
  // change under it. Effects that are added meanwhile aren't in it and stay.
  std::vector<Ref<CUIFx>> effects;  // their end may bring others
  for (CUIFx* effect : parent->getAll<CUIFx>()) effects.emplace_back(effect);
  for (auto& effect : effects) {
    // Unloading one effect may take another with it; its reference is empty then and is passed
    // over.
    if (effect) effect->Unload();
  }
}

// Called by `describe`, which lists the other methods. A new way to add a UI effect has to be
// entered here.
void CEffectMgr::describeUi(Class<CEffectMgr>& c) {
  using M = CEffectMgr;
  c.methods<&M::AddUIFX, &M::AddUIFXByPath, &M::AddUIFXWithCallback, &M::AddUIFXByPathWithCallBack,
            &M::AddUIFX2, &M::AddUIFXByPath2, &M::AddUIFX_EndPlayCb, &M::AddUIFXByPath_EndPlayCb,
            &M::AddUIFXWithCallback_EndPlayCb, &M::AddUIFXByPathWithCallBack_EndPlayCb,
            &M::ClearUIFX>();
}

}  // namespace kvrn
