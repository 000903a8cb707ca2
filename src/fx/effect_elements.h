// What an effect is made of: components that content puts on the parts of its template. Each play
// applies them. Particles: particle_effect.h.
#pragma once

#include "core/time/tick_mgr.h"
#include "engine/scene/scene_object.h"

namespace engine {
class StateMachine;
class TrailRenderer;
}  // namespace engine

namespace kvrn {

class CBaseFX;

class CEffect : public Component {
 public:
  static void describe(Class<CEffect>& c);

  virtual void Apply(CBaseFX* fx);  // none is fine
  virtual void Unload() {}
  virtual float Duration() { return -1; }  // seconds; below 0 it goes on without end
  virtual bool IsImportant() { return true; }
  // The effect is over, but what ends by itself may do so.
  virtual void end() { Unload(); }

  float m_PlaySpeed = 1;
};

// Plays the state machine beside it from its beginning.
class CModelEffect final : public CEffect {
 public:
  static void describe(Class<CModelEffect>& c);

  void Apply(CBaseFX* fx) override;
  void Unload() override;
  float Duration() override;

  void onCreated() override;

 private:
  Ref<StateMachine> m_Animator;
  float m_OriginalSpeed = 1;
};

class CSoundEffect final : public CEffect {
 public:
  static void describe(Class<CSoundEffect>& c);

  std::string m_Sound;  // name of the event
  bool m_Loop = false;
  float m_Duration = 0;

  void Apply(CBaseFX* fx) override;  // unless it is too far away
  void Unload() override;
  float Duration() override { return m_Loop ? -1 : m_Duration / m_PlaySpeed; }
  void end() override;

 private:
  int32_t m_Instance = 0;  // the sound that plays
};

// Starts the trail beside it anew.
class CTrailEffect final : public CEffect {
 public:
  static void describe(Class<CTrailEffect>& c);

  void Apply(CBaseFX* fx) override;
  void Unload() override;
  float Duration() override { return 0; }
  bool IsImportant() override { return false; }

  void onCreated() override;

 private:
  void cancelTick();

  Ref<TrailRenderer> m_Trail;
  float m_Scale = 1;
  float m_OriginalStartWidth = 0, m_OriginalEndWidth = 0, m_Time = 0;
  CTickMgr::Action m_TrailTick;
};

}  // namespace kvrn
