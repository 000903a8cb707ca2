// What moves an effect and knows when it ends: there is a class for each kind of place. Every
// effect template has one of them on its root. Effects of the UI: ui_fx.h.
#pragma once

#include "core/time/tick_mgr.h"
#include "fx/effect_handle.h"

namespace kvrn {

class CEffect;

class CBaseFX : public Component {
 public:
  static void describe(Class<CBaseFX>& c);

  virtual void Unload() = 0;
  virtual uint32_t GetEndFxId() { return 0; }

  float m_PlaySpeed = 1, m_Scale = 1;        // for its elements
  std::string m_KeyFrame, m_SufferKeyFrame;  // for the effect table
  Callback<void()> m_EndPlayCb;              // hears when its time is over
  uint64_t m_Duration = 0;                   // milliseconds; 0 leaves it to the template
  void Reset();
  void OnEndPlay();
  double GetDuration() { return static_cast<double>(GetDurationMs()) / 1000; }  // seconds
  uint64_t GetDurationMs();

  // Whether its object follows the handle's visibility by now.
  bool isShown() const { return isShown_; }

  virtual SceneObject* effectObject() const { return &object(); }  // the root of its template

 protected:
  bool isShown_ = true;
};

// What the kinds of the 3-D scene have in common. Their objects come from a pool and play again and
// again: what one play has set up ends with it, and what follows a callback asks whether the play
// is still the same one.
class PlacedFX : public CBaseFX {
 public:
  static void describe(Class<PlacedFX>& c);

  // Ends the play in favour of the next one. Sounds that end by themselves may ring out.
  virtual void stop();
  void Unload() override;

  void onReleased() override;  // with its parent: the handle ends, too

 protected:
  // Plays when the timer wheel reaches `start`, or at once.
  void init(IFX* fx, uint64_t start, float playspeed, const Callback<void()>& endPlayCb);
  virtual void play() = 0;
  bool isPlayOf(const Ref<IFX>& fx) const { return m_FX == fx; }
  // Finds the elements and how long the longest of them lasts; once for each object.
  void measure();
  // Answers how many unimportant elements it has applied.
  int32_t apply(bool onlyImportant);
  void endAfter(double seconds);
  void wait(double milliseconds, void (PlacedFX::*then)());
  virtual void unloadElements(void (CEffect::*end)());
  void end();

  Ref<IFX> m_FX;  // none while nobody plays it
  CTickMgr::Action m_UnregTickHandle;
  bool m_Inited = false;
  bool m_IsLoop = false;
  double m_MaxDuration = 0;  // seconds at speed 1
  std::vector<Ref<CEffect>> m_Effects;

 private:
  bool isApplied_ = false;
};

// Follows a render object, or a bone of its model.
class CObjectFX final : public PlacedFX {
 public:
  static void describe(Class<CObjectFX>& c);

  std::string m_Slot;            // the bone
  bool m_TraceRotation = false;  // turns with it
  float m_Range = 0;
  Vec3 placePosition{0}, placeScale{1};  // below the render object, for one play

  void Init(IFX* fx, CRenderObject* ro, uint64_t start, float scale, float playspeed,
            const Callback<void()>& endPlayCb);
  CRenderObject* GetRenderObject() { return m_RO; }
  // Of an unimportant effect, only the important elements play while too many others do.
  void SetFxImportant(bool bimportant) { m_bImportantFx = bimportant; }

  static inline int32_t s_UnimportantEffectCount = 0;  // elements that are applied now

  void stop() override;

  void onLateUpdate() override;

 private:
  void play() override;
  void unloadElements(void (CEffect::*end)()) override;
  void followSlot();

  Ref<CRenderObject> m_RO;
  bool m_bImportantFx = true;
  int32_t unimportant_ = 0;  // of this play
};

// Stands somewhere in the world.
class CWorldPositionFX final : public PlacedFX {
 public:
  static void describe(Class<CWorldPositionFX>& c);

  bool m_UseDirection = false;
  float m_Direction = 0;
  bool m_AutoRemoveIfLoop = true;  // after ten seconds

  void Init(IFX* fx, Vec3 pos, uint64_t start, float playspeed, float flyHeight, float flyDist,
            float flyDuration, const Callback<void()>& endPlayCb);

  void onCreated() override;

 private:
  void play() override;

  Vec3 m_TransformPos{0};
  bool openTestAdjust = false;  // the place counts below the effects' root
};

// How long an effect lasts, for its authors.
class FxDuration final : public Component {
 public:
  static void describe(Class<FxDuration>& c);

  float duration = 0;
};

// Parts of an effect that are shown and hidden together.
class CFxActiveRef final : public Component {
 public:
  static void describe(Class<CFxActiveRef>& c);

  std::vector<Ref<SceneObject>> goLst;

  void SetActive(bool active);
};

}  // namespace kvrn
