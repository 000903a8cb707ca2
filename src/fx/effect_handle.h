// What stands for an effect that plays, or will as soon as it is loaded.
#pragma once

#include "fx/effect_source.h"

namespace kvrn {

class CBaseFX;
class CRenderObject;

// What everybody but the effects themselves holds. Each operation may come before the effect's
// object is there, and after its end.
class IFX : public Object {
 public:
  static void describe(Class<IFX>& c);

  virtual uint32_t GetFxId() = 0;
  virtual uint32_t GetEndFxId() = 0;
  virtual bool Visible() = 0;
  virtual void setVisible(bool visible) = 0;
  virtual SceneObject* gameObject() = 0;
  // Shows or hides a child of the effect, once `ApplyChildActiveCmd` is called.
  virtual void SetChildActiveCmd(const std::string& childName, bool bActive) = 0;
  virtual void ApplyChildActiveCmd() = 0;
  virtual void Destroy() = 0;
};

class CFX final : public IFX {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<CFX>& c);
  CFX();

  uint32_t GetFxId() override;
  uint32_t GetEndFxId() override;
  bool Visible() override;
  void setVisible(bool visible) override;
  SceneObject* gameObject() override;  // of an effect of the UI: the widget that it belongs to
  void SetChildActiveCmd(const std::string& childName, bool bActive) override;
  void ApplyChildActiveCmd() override;
  void Destroy() override;
  // Of effects of the UI.
  void PauseAnimator(bool isPause);
  void PauseParticleSystem(bool isPause);

  uint32_t m_FxId = 0, m_EndFxId = 0;
  Ref<CBaseFX> m_FX;                         // none before the effect's object has arrived
  std::vector<Ref<CRenderObject>> m_ROList;  // those that list this handle
  EffectSource m_Source;                     // of the object; without a path for effects of the UI
  // Its object goes back as soon as it arrives.
  bool isDestroyed() const { return m_isDestroyed; }

 private:
  bool m_visible = true;
  bool m_isDestroyed = false;
  std::vector<std::pair<std::string, bool>> m_ChangeChildActiveCmds;
};

}  // namespace kvrn
