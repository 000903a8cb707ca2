// An effect that is shown inside the UI.
#pragma once

#include "fx/effect_kinds.h"

namespace kvrn {

// Sits on a widget, beside others of its kind, and holds the loaded effect below it. It goes when
// the effect has ended.
class CUIFx final : public CBaseFX {
 public:
  static void describe(Class<CUIFx>& c);

  using LoadCallback = Callback<void(SceneObject*)>;

  // Duration 0 leaves it to the effect.
  void Init(IFX* fx, uint64_t start, uint64_t duration, float playspeed,
            const Callback<void()>& endPlayCb);
  void BeginPlay();  // its time counts from `start` on

  // They differ in what they set; the rest stays as it is. The same path again only moves the
  // effect that is there.
  void LoadFx(const std::string& path, int32_t layer, float scaleX, float scaleY, float scaleZ,
              bool bInactiveOnLoad, bool setPos);
  void LoadFxNew(const std::string& path, int32_t layer, float scaleX, float scaleY, float scaleZ,
                 bool bInactiveOnLoad, bool setPos, const LoadCallback& completeCb);
  void LoadFxWithCallback(const std::string& path, int32_t layer, float scaleX, float scaleY,
                          float scaleZ, bool bInactiveOnLoad, const LoadCallback& completeCb);
  void LoadFxWithRotate(const std::string& path, Vec3 rotate, const LoadCallback& completeCb);

  // Each acts at once, or when the effect arrives.
  void SetShaderFloatParam(const std::string& paramName, float paramValue, bool recursive);
  void SetPositionParam(float x, float y, float z);  // NaN keeps what there is
  void SetRectPosParam(Vec2 sizeDelta, Vec2 anchoredPos);
  void SetVisible(bool bVisible);
  bool IsVisible();
  void PauseAnimator(bool isPause);

  // Only of an effect that is there.
  void PauseParticleSystem(bool isPause);
  void OnRenderQueueChanged(int32_t nStart, int32_t nCount);

  void Reset();
  void Unload() override;
  SceneObject* effectObject() const override { return m_FXPrefab; }

  void onCreated() override;
  void onReleased() override;

 private:
  struct ShaderFloatParam {
    std::string paramName;
    float paramValue;
    bool recursive;
    void applyTo(SceneObject& effect) const;
  };
  struct PositionParam {
    Vec3 position{std::numeric_limits<float>::quiet_NaN()};
    void applyTo(SceneObject& effect) const;
  };
  struct RectPosParam {
    Vec2 sizeDelta{0}, anchoredPos{0};
    void applyTo(SceneObject& effect) const;
  };

  void set(int32_t layer, float scaleX, float scaleY, float scaleZ, bool bInactiveOnLoad);
  bool isThere(const std::string& path);
  void OnLoadFinishNew(const Ref<SceneObject>& effect);
  void place(bool setPos);
  void begin();  // each time the effect becomes active
  void applyRequests();
  void dropEffect();  // or the request for it

  void at(uint64_t time, void (CUIFx::*then)());
  void play();
  void end();

  EffectSource m_LastFx;        // of the current load
  int64_t m_loadGuid = 0;       // its number, 0 without one
  Ref<SceneObject> m_FXPrefab;  // the loaded effect
  int32_t m_layer = -1;
  Vec3 m_fScale{1}, m_Rotate{0};
  bool m_FXSetPos = true;  // a little in front of the widget
  bool m_bInactiveOnLoad = false;
  std::vector<Ref<CEffect>> m_Effects;
  bool m_Inited = false;  // they have begun
  struct Watcher;
  Ref<Component> watcher_;  // on the effect
  LoadCallback m_LoadCompleteCb;
  Ref<IFX> m_FX;
  uint64_t m_StartTime = 0;
  CTickMgr::Action cancelTimer_;

  std::vector<ShaderFloatParam> m_ShaderFloatParams;
  std::optional<PositionParam> m_PositionParam;
  std::optional<RectPosParam> m_RectPosParam;
  std::optional<bool> m_PauseAnimator;  // asked of an effect that wasn't active
};

}  // namespace kvrn
