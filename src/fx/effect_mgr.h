// Starts every effect that is seen.
//
//   Ref<IFX> glow = CEffectMgr::Inst()->AddObjectFXByPath("fx/card/glow.prefab", card, 0, 1, 1, -1,
//                                                         nullptr, nullptr);
//   ...
//   glow->Destroy();
//
// The handle is there at once, the effect when it is loaded; one that is loaded arrives inside the
// call. Delays and durations are milliseconds. Layer -1 is the one for effects. None comes back for
// an effect that isn't in the table, and for a missing place.
#pragma once

#include "engine/frame/promise.h"
#include "fx/effect_handle.h"

namespace kvrn {

class CFXInfo;
class CRenderObject;

class CEffectMgr final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<CEffectMgr>& c);
  CEffectMgr();

  static CEffectMgr* Inst();

  using LoadCallback = Callback<void(SceneObject*)>;  // gets the effect's object
  using EndCallback = Callback<void()>;

  // --- The table ---
  Ref<Promise> StartUpNew();                            // reads it
  uint32_t GetEffectInfoId(const std::string& fxpath);  // 0 when unknown
  CFXInfo* GetEffectInfo(uint32_t fxId);
  CFXInfo* GetEffectInfoByPath(const std::string& fxPath);
  void SetEffectImportant(const std::string& fxpath, bool bimportant);
  bool CheckFxPathInit();

  // The object "Effect", which stays when scenes go.
  SceneObject* WorldFxRoot();
  bool DisableAllFX = false;  // nothing starts any more

  // Shows or hides a child of the effect. Before there is an effect, the wish is kept or lost.
  void ChangeIFxChildActive(IFX* ifx, const std::string& childName, bool bActive, bool bKeepCmd);

  // --- Effects that follow a render object ---
  Ref<IFX> AddObjectFX(uint32_t fxId, CRenderObject* ro, uint32_t delay, float scale,
                       float playspeed, int32_t layer, const LoadCallback& completeCb,
                       const EndCallback& endPlayCb);
  Ref<IFX> AddObjectFXByPath(const std::string& fxpath, CRenderObject* ro, uint32_t delay,
                             float scale, float playspeed, int32_t layer,
                             const LoadCallback& completeCb, const EndCallback& endPlayCb);
  Ref<IFX> AddObjectFXByPathIfNotExist(const std::string& fxpath, CRenderObject* ro, uint32_t delay,
                                       float scale, float playspeed, int32_t layer);
  void RemoveObjectFXByPath(const std::string& fxpath, CRenderObject* ro);

  // --- Effects in the world ---
  // Nobody hears of their end.
  Ref<IFX> AddWorldAbsPosistionFX(uint32_t fxId, float x, float y, float z, float rx, float ry,
                                  float rz, float scale, uint32_t delay, float playspeed,
                                  int32_t layer, float flyHeight, float flyDist, float flyDuration,
                                  const LoadCallback& callback, const EndCallback& endPlayCb);
  Ref<IFX> AddWorldAbsPosistionFXByPath(const std::string& fxpath, float x, float y, float z,
                                        float rx, float ry, float rz, float scale, uint32_t delay,
                                        float playspeed, int32_t layer, float flyHeight,
                                        float flyDist, float flyDuration,
                                        const LoadCallback& callback, const EndCallback& endPlayCb);

  // --- Effects on an object ---
  // It has to have a render object. The assets are the owner's.
  Ref<IFX> AddGameObjectFX(uint32_t fxId, SceneObject* targetGo, const Value& ownerId, float x,
                           float y, float z, float dir, float scale, uint32_t delay,
                           float playspeed);
  Ref<IFX> AddGameObjectFXByPath(const std::string& fxpath, SceneObject* targetGo,
                                 const Value& ownerId, float x, float y, float z, float dir,
                                 float scale, uint32_t delay, float playspeed);

  // --- Effects in the UI, below a widget (effect_mgr_ui.cpp) ---
  // Those with an end callback count their time from the moment the effect is there. Duration 0
  // leaves it to the effect; one that doesn't say stays until it is cleared.
  Ref<IFX> AddUIFX(uint32_t fxId, SceneObject* parent, bool add_ui_notexist, uint32_t delay,
                   uint32_t duration, float playspeed, int32_t layer, float scaleX, float scaleY,
                   float scaleZ, bool bInactiveOnLoad, bool setPos);
  Ref<IFX> AddUIFXByPath(const std::string& fxpath, SceneObject* gameobj, bool add_ui_notexist,
                         uint32_t delay, uint32_t duration, float playspeed, int32_t layer,
                         float scaleX, float scaleY, float scaleZ, bool bInactiveOnLoad,
                         bool setPos);
  Ref<IFX> AddUIFXWithCallback(uint32_t fxId, SceneObject* parent, bool add_ui_notexist,
                               uint32_t delay, uint32_t duration, float playspeed, int32_t layer,
                               float scaleX, float scaleY, float scaleZ, bool bInactiveOnLoad,
                               const LoadCallback& completeCb);
  Ref<IFX> AddUIFXByPathWithCallBack(const std::string& fxpath, SceneObject* gameobj,
                                     bool add_ui_notexist, uint32_t delay, uint32_t duration,
                                     float playspeed, int32_t layer, float scaleX, float scaleY,
                                     float scaleZ, bool bInactiveOnLoad,
                                     const LoadCallback& completeCb);
  Ref<IFX> AddUIFX2(uint32_t fxId, SceneObject* parent, uint32_t delay, uint32_t duration,
                    int32_t layer);
  Ref<IFX> AddUIFXByPath2(const std::string& fxpath, SceneObject* gameobj, uint32_t delay,
                          uint32_t duration, int32_t layer);
  Ref<IFX> AddUIFX_EndPlayCb(uint32_t fxId, SceneObject* parent, bool add_ui_notexist,
                             uint32_t duration, float playspeed, int32_t layer, float scaleX,
                             float scaleY, float scaleZ, bool bInactiveOnLoad, bool setPos,
                             const EndCallback& endPlayCb);
  Ref<IFX> AddUIFXByPath_EndPlayCb(const std::string& fxpath, SceneObject* gameobj,
                                   bool add_ui_notexist, uint32_t duration, float playspeed,
                                   int32_t layer, float scaleX, float scaleY, float scaleZ,
                                   bool bInactiveOnLoad, bool setPos, const EndCallback& endPlayCb);
  Ref<IFX> AddUIFXWithCallback_EndPlayCb(uint32_t fxId, SceneObject* parent, bool add_ui_notexist,
                                         uint32_t delay, uint32_t duration, float playspeed,
                                         int32_t layer, float scaleX, float scaleY, float scaleZ,
                                         bool bInactiveOnLoad, const LoadCallback& completeCb,
                                         const EndCallback& endPlayCb);
  Ref<IFX> AddUIFXByPathWithCallBack_EndPlayCb(const std::string& fxpath, SceneObject* gameobj,
                                               bool add_ui_notexist, uint32_t delay,
                                               uint32_t duration, float playspeed, int32_t layer,
                                               float scaleX, float scaleY, float scaleZ,
                                               bool bInactiveOnLoad, const LoadCallback& completeCb,
                                               const EndCallback& endPlayCb);
  void ClearUIFX(SceneObject* parent);  // all that sit on it

 private:
  static void describeUi(Class<CEffectMgr>& c);

  // None when effects are off, and for an unknown number.
  Ref<CFX> newHandle(uint32_t fxId);
  // `init` starts the effect once it is there. The rest happens only when that hasn't ended it.
  template <class T>
  void LoadFX(const Ref<CFX>& fx, const Value& ownerId, std::function<void(T&)> init,
              std::optional<int32_t> layer, const LoadCallback& completeCb);

  struct UiPlay;
  Ref<IFX> addToUi(uint32_t fxId, SceneObject* parent, const UiPlay& play);

  Ref<SceneObject> m_Root;
  std::vector<Ref<CFXInfo>> m_EffectInfo;  // by number, from 1 on
  std::unordered_map<std::string, uint32_t> m_PathToEffectInfoId;
};

}  // namespace kvrn
