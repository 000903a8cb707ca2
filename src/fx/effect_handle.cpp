/*
 * Keeps what callers want of an effect, even before its object exists, and takes the effect down
 * at the end. The operations of CFX first look for a replacement function and, if there is one,
 * hand the whole call to it, so nothing after that check runs. Visibility and changes to children
 * are stored in the handle until the effect can take them.
 */
#include "fx/effect_handle.h"

#include "fx/effect_mgr.h"
#include "fx/render_object.h"
#include "fx/ui_fx.h"

namespace kvrn {

CFX::CFX() {
  if (auto& fix = constructorHotfix<CFX>) fix(this);
}

uint32_t CFX::GetFxId() {
  if (auto& fix = hotfix<&CFX::GetFxId>) return fix(this);
  return m_FxId;
}

uint32_t CFX::GetEndFxId() {
  if (auto& fix = hotfix<&CFX::GetEndFxId>) return fix(this);
  return m_EndFxId;
}

bool CFX::Visible() {
  if (auto& fix = hotfix<&CFX::Visible>) return fix(this);
  return m_visible;
}

void CFX::setVisible(bool visible) {
  if (auto& fix = hotfix<&CFX::setVisible>) return fix(this, visible);
  // The wish is stored even when there is no object yet. An effect that isn't shown is left alone,
  // since activating it would reveal it before its start; its play method reads Visible() once it
  // is ready.
  if (std::exchange(m_visible, visible) == visible) return;
  if (m_FX && m_FX->isShown()) m_FX->object().setActive(visible);
}

SceneObject* CFX::gameObject() {
  if (auto& fix = hotfix<&CFX::gameObject>) return fix(this);
  return m_FX ? &m_FX->object() : nullptr;
}

void CFX::SetChildActiveCmd(const std::string& childName, bool bActive) {
  if (auto& fix = hotfix<&CFX::SetChildActiveCmd>) return fix(this, childName, bActive);
  // A child named again keeps one entry with the latest wish: true and then false leaves only
  // false.
  for (auto& [name, isActive] : m_ChangeChildActiveCmds) {
    if (name != childName) continue;
    isActive = bActive;
    return;
  }
  m_ChangeChildActiveCmds.emplace_back(childName, bActive);
}

void CFX::ApplyChildActiveCmd() {
  if (auto& fix = hotfix<&CFX::ApplyChildActiveCmd>) return fix(this);
  // The list is emptied first, so a command added meanwhile waits for the next call and doesn't
  // disturb this loop.
  for (auto& [name, isActive] : std::exchange(m_ChangeChildActiveCmds, {})) {
    CEffectMgr::Inst()->ChangeIFxChildActive(this, name, isActive, false);
  }
}

void CFX::PauseAnimator(bool isPause) {
  if (auto& fix = hotfix<&CFX::PauseAnimator>) return fix(this, isPause);
  // Reaches only an effect of the UI that is already there; the handle keeps no record of the
  // pause.
  if (auto* effect = cast<CUIFx>(m_FX.get())) effect->PauseAnimator(isPause);
}

void CFX::PauseParticleSystem(bool isPause) {
  if (auto& fix = hotfix<&CFX::PauseParticleSystem>) return fix(this, isPause);
  if (auto* effect = cast<CUIFx>(m_FX.get())) effect->PauseParticleSystem(isPause);
}

void CFX::Destroy() {
  if (auto& fix = hotfix<&CFX::Destroy>) return fix(this);
  const Ref<CFX> self = this;  // the render objects may be the last to hold it
  m_isDestroyed = true;
  m_ChangeChildActiveCmds.clear();
  // The list, the effect and the source are each moved out of the handle before use, so a Destroy
  // that comes in again finds nothing left to do.
  for (auto& holder : std::exchange(m_ROList, {})) {
    if (holder) holder->UnRefFX(this);
  }
  const Ref<CBaseFX> effect = std::exchange(m_FX, nullptr);
  const EffectSource source = std::exchange(m_Source, {});
  if (!effect) return;
  if (auto* placed = cast<PlacedFX>(effect.get())) {
    placed->stop();
    // Tested again because stop runs code of the elements, after which the object may be gone.
    source.giveBack(effect ? &effect->object() : nullptr);
  } else {
    // The object of any other effect isn't given back here; for the UI it is the widget that the
    // effect belongs to.
    effect->Unload();
  }
}

void IFX::describe(Class<IFX>& c) { c.name("Kvrn.Engine.IFX").base<Object>(); }

void CFX::describe(Class<CFX>& c) {
  c.name("Kvrn.Engine.CFX").base<IFX>();
  c.fields<&CFX::m_FxId, &CFX::m_FX>();
  c.methods<&CFX::GetFxId, &CFX::GetEndFxId>();
  c.property<&CFX::Visible, &CFX::setVisible>();
  c.property<&CFX::gameObject>();
  c.methods<&CFX::SetChildActiveCmd, &CFX::ApplyChildActiveCmd, &CFX::PauseAnimator,
            &CFX::PauseParticleSystem, &CFX::Destroy>();
  c.state<&CFX::m_EndFxId, &CFX::m_ROList, &CFX::m_visible, &CFX::m_isDestroyed>();
}

}  // namespace kvrn
