/*
 * Loads an effect, hangs it below a UI widget, runs it for its time and gives it back to its
 * source. A Load call stores settings and asks isThere, which finds the effect present or starts a
 * load that ends in OnLoadFinishNew. Time runs apart from that: BeginPlay leads through play and
 * end to Unload, with one timer slot for all steps. m_loadGuid ties callbacks to the current load,
 * and requests made too early wait in members until applyRequests or begin uses them.
 */
#include "fx/ui_fx.h"

#include "core/defines.h"
#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "engine/animation/state_machine.h"
#include "engine/render/particle_system.h"
#include "engine/render/renderer.h"
#include "fx/effect_elements.h"
#include "fx/parts/effect_events.h"
#include "resources/resource_exceptions.h"
#include "resources/resource_manager.h"

namespace kvrn {

// Sits on the effect: its window may still be hidden as it arrives, and scripts show it themselves.
struct CUIFx::Watcher final : Component {
  static void describe(Class<Watcher>& c) { c.name("Kvrn.UI.CUIFx.Watcher").base<Component>(); }
  Ref<CUIFx> fx;
  void onEnabled() override {
    if (fx) fx->begin();
  }
};

// --- Its time ---

void CUIFx::onCreated() {
  if (m_layer == -1) m_layer = LayerDefine::UIFX;
}

void CUIFx::Init(IFX* fx, uint64_t start, uint64_t duration, float playspeed,
                 const Callback<void()>& endPlayCb) {
  m_FX = fx;
  m_StartTime = start;
  m_Duration = duration;
  m_PlaySpeed = playspeed;
  m_EndPlayCb = endPlayCb;
}

void CUIFx::at(uint64_t time, void (CUIFx::*then)()) {
  // One slot holds the timer, so a new step cancels the one that was still waiting.
  std::exchange(cancelTimer_, {})();
  const uint64_t now = CTickMgr::Now();
  if (now >= time) return (this->*then)();
  // The wait is passed on as 32 bits and would wrap without this limit: 4294967296 would become 0.
  // The subtraction below can't go under zero, as a time already reached has returned above.
  constexpr uint64_t longest = std::numeric_limits<uint32_t>::max();
  cancelTimer_ = CTickMgr::Register(
      [self = Ref(this), then] {
        if (self) (self->*then)();
      },
      static_cast<uint32_t>(std::min(time - now, longest)), ETickType::Once);
}

void CUIFx::BeginPlay() {
  if (isDoomed(this)) return;
  if (!m_bInactiveOnLoad) return at(m_StartTime, &CUIFx::play);
  // An effect that loads hidden skips play and end: with start 1000 and duration 500 it is
  // unloaded at 1500 without OnEndPlay. With duration 0 no timer is set.
  if (m_Duration != 0) at(m_StartTime + m_Duration, &CUIFx::Unload);
}

void CUIFx::play() {
  const uint64_t duration = GetDurationMs();
  // The end counts from m_StartTime, not from now: with start 1000 and a duration of 500, a play
  // at 1200 leaves 300. With 0 no timer is set, and the effect stays until something else unloads
  // it.
  if (duration != 0) at(m_StartTime + duration, &CUIFx::end);
}

void CUIFx::end() {
  std::exchange(cancelTimer_, {})();
  OnEndPlay();
  Unload();
}

// --- Loading ---

void CUIFx::set(int32_t layer, float scaleX, float scaleY, float scaleZ, bool bInactiveOnLoad) {
  m_layer = layer;
  m_fScale = {scaleX, scaleY, scaleZ};
  m_bInactiveOnLoad = bInactiveOnLoad;
}

void CUIFx::LoadFx(const std::string& path, int32_t layer, float scaleX, float scaleY, float scaleZ,
                   bool bInactiveOnLoad, bool setPos) {
  LoadFxNew(path, layer, scaleX, scaleY, scaleZ, bInactiveOnLoad, setPos, m_LoadCompleteCb);
}

void CUIFx::LoadFxNew(const std::string& path, int32_t layer, float scaleX, float scaleY,
                      float scaleZ, bool bInactiveOnLoad, bool setPos,
                      const LoadCallback& completeCb) {
  if (path.empty()) return;
  set(layer, scaleX, scaleY, scaleZ, bInactiveOnLoad);
  m_FXSetPos = setPos;
  m_LoadCompleteCb = completeCb;
  // If the effect is already there, completeCb is kept but not called; that happens only in
  // OnLoadFinishNew.
  if (isThere(path)) place(m_FXSetPos);
}

void CUIFx::LoadFxWithCallback(const std::string& path, int32_t layer, float scaleX, float scaleY,
                               float scaleZ, bool bInactiveOnLoad, const LoadCallback& completeCb) {
  if (path.empty()) return;
  set(layer, scaleX, scaleY, scaleZ, bInactiveOnLoad);
  m_LoadCompleteCb = completeCb;
  if (isThere(path)) place(true);
}

void CUIFx::LoadFxWithRotate(const std::string& path, Vec3 rotate, const LoadCallback& completeCb) {
  if (path.empty()) return;
  m_Rotate = rotate;
  m_LoadCompleteCb = completeCb;
  if (isThere(path)) m_FXPrefab->transform().setLocalEuler(m_Rotate);
}

// If not, begins to load it.
bool CUIFx::isThere(const std::string& path) {
  // While a load is under way m_FXPrefab is null, so asking for the same path again starts a new
  // load, and the older result is given back when it comes.
  if (m_FXPrefab && m_LastFx.m_Path == path) return true;
  if (m_FXPrefab) dropEffect();
  // Shared by all CUIFx and counted from 1, so that 0 can stand for no load.
  static int64_t loads = 0;
  const int64_t load = m_loadGuid = ++loads;
  m_LastFx = {path, this};
  auto isCurrent = [self = Ref(this), load] { return self && self->m_loadGuid == load; };
  m_LastFx.load(
      [this, isCurrent, source = m_LastFx](const Ref<SceneObject>& effect) {
        // The captured this is used only once isCurrent has found the component alive and the load
        // unchanged. A late effect goes back through the copied source, as m_LastFx may name
        // another one by then.
        isCurrent() ? OnLoadFinishNew(effect) : source.giveBack(effect);
      },
      [this, isCurrent](const Failure& failure) {
        const bool isCancelled = failure.as<ResourceCancelException>();
        if (isCancelled) {
          D::LogWarning(failure.message());
        } else {
          ResourceManager::Instance()->LogException()(failure);
        }
        if (!isCurrent()) return;
        m_LastFx = {};
        // A real failure ends the effect as if its time were over. A cancelled load, or one that
        // was to stay hidden, leaves the component in place.
        if (!isCancelled && !m_bInactiveOnLoad) end();
      });
  return false;
}

void CUIFx::OnLoadFinishNew(const Ref<SceneObject>& effect) {
  if (!effect) return;
  m_FXPrefab = effect;
  // What follows may end the effect, or load another one.
  auto isCurrent = [&, load = m_loadGuid] { return m_FXPrefab == effect && m_loadGuid == load; };
  const std::string path = m_LastFx.m_Path;
  try {
    effect->setActive(!m_bInactiveOnLoad);
    if (isCurrent()) effect->transform().setParent(&transform(), false);
    if (!isCurrent()) return;
    effect->transform().setLocalPosition(Vec3(0));
    effect->transform().setLocalEuler(m_Rotate);
    place(m_FXSetPos);
    // This comes after place so that a requested position wins: SetPositionParam(5, NaN, NaN)
    // changes x and leaves y and z as they were set above.
    applyRequests();
    auto* watcher = effect->add<Watcher>();
    watcher_ = watcher;
    watcher->fx = this;
    // Below a hidden window the effect isn't active, and begin waits for the watcher. Its fx is
    // set only after add, so an onEnabled during add does nothing and this call makes the start.
    if (effect->isActive()) begin();
    if (isCurrent()) m_LoadCompleteCb(effect);
  } catch (...) {
    D::LogError(path + "\n" + Failure::current().message());
  }
}

void CUIFx::begin() {
  if (const auto isPause = std::exchange(m_PauseAnimator, {})) PauseAnimator(*isPause);
  // The rest runs once per load, however often the effect is shown again; dropEffect clears the
  // flag.
  if (std::exchange(m_Inited, true)) return;
  for (CEffect* element : m_FXPrefab->getAllBelow<CEffect>()) m_Effects.emplace_back(element);
  // Each may end the effect, or load another one.
  const int64_t load = m_loadGuid;
  // The loop needs a copy, since Apply may lead to dropEffect, which empties m_Effects.
  for (auto& element : std::vector(m_Effects)) {
    if (element && m_loadGuid == load) D::guarded([&] { element->Apply(this); });
  }
}

void CUIFx::place(bool setPos) {
  m_FXPrefab->transform().setLocalScale(m_fScale);
  Extensions::SetLayerRecursively(m_FXPrefab, m_layer);
  if (setPos) Extensions::SetLocalPositionZ(&m_FXPrefab->transform(), 1);
}

void CUIFx::dropEffect() {
  // The members are emptied before the elements are told, so that a nested call finds nothing to
  // give back a second time.
  const EffectSource source = std::exchange(m_LastFx, {});
  const Ref<SceneObject> effect = std::exchange(m_FXPrefab, nullptr);
  // The watcher goes at once: the effect may be used again elsewhere, and being enabled there
  // would call begin here.
  destroyNow(std::exchange(watcher_, nullptr));
  m_Inited = false;
  for (auto& element : std::exchange(m_Effects, {})) {
    if (element) element->Unload();
  }
  if (!source.m_Path.empty()) source.giveBack(effect);
}

void CUIFx::Unload() {
  std::exchange(cancelTimer_, {})();
  // No load has the number 0, so one still under way stops being current and its effect is given
  // back on arrival.
  m_loadGuid = 0;
  dropEffect();
  destroy(this);
}

void CUIFx::onReleased() {
  destroy(m_FXPrefab);  // so that no pool takes it back
  Unload();
}

// --- Requests ---

void CUIFx::ShaderFloatParam::applyTo(SceneObject& effect) const {
  const int property = ShaderProperty(paramName).id;
  if (recursive) {
    Extensions::SetShaderFloatPropRecursive(&effect, property, paramValue, 0);
  } else {
    Extensions::SetShaderFloatProp(&effect, property, paramValue, 0);
  }
}

void CUIFx::PositionParam::applyTo(SceneObject& effect) const {
  Vec3 place = effect.transform().localPosition();
  for (int axis = 0; axis < 3; ++axis) {
    if (!std::isnan(position[axis])) place[axis] = position[axis];
  }
  effect.transform().setLocalPosition(place);
}

void CUIFx::RectPosParam::applyTo(SceneObject& effect) const {
  // A plain transform gets a rect with its anchors at 0 and 1; a rect that is there keeps its own
  // anchors.
  if (!effect.transform().rect()) {
    RectTransform& rect = effect.transform().makeRect();
    rect.setAnchorMin(Vec2(0));
    rect.setAnchorMax(Vec2(1));
  }
  effect.transform().rect()->setSizeDelta(sizeDelta);
  effect.transform().rect()->setAnchoredPosition(anchoredPos);
}

void CUIFx::applyRequests() {
  for (auto& request : std::exchange(m_ShaderFloatParams, {})) request.applyTo(*m_FXPrefab);
  if (auto request = std::exchange(m_PositionParam, {})) request->applyTo(*m_FXPrefab);
  if (auto request = std::exchange(m_RectPosParam, {})) request->applyTo(*m_FXPrefab);
}

void CUIFx::SetShaderFloatParam(const std::string& paramName, float paramValue, bool recursive) {
  const ShaderFloatParam request{paramName, paramValue, recursive};
  if (!m_FXPrefab) return m_ShaderFloatParams.push_back(request);
  request.applyTo(*m_FXPrefab);
}

void CUIFx::SetPositionParam(float x, float y, float z) {
  if (m_FXPrefab) return PositionParam{{x, y, z}}.applyTo(*m_FXPrefab);
  if (!m_PositionParam) m_PositionParam.emplace();
  for (int axis = 0; axis < 3; ++axis) {
    const float wanted = Vec3(x, y, z)[axis];
    // Early calls add up: (5, NaN, NaN) and then (NaN, 2, NaN) leave (5, 2, NaN), so z stays as
    // the effect has it.
    if (!std::isnan(wanted)) m_PositionParam->position[axis] = wanted;
  }
}

void CUIFx::SetRectPosParam(Vec2 sizeDelta, Vec2 anchoredPos) {
  const RectPosParam request{sizeDelta, anchoredPos};
  if (m_FXPrefab) return request.applyTo(*m_FXPrefab);
  m_RectPosParam = request;
}

void CUIFx::SetVisible(bool bVisible) {
  if (m_FXPrefab) {
    m_FXPrefab->setActive(bVisible);
  } else {
    // BeginPlay reads this flag too, so a call before it also decides between play and the plain
    // Unload.
    m_bInactiveOnLoad = !bVisible;
  }
}

bool CUIFx::IsVisible() { return m_FXPrefab ? m_FXPrefab->activeSelf() : !m_bInactiveOnLoad; }

void CUIFx::PauseAnimator(bool isPause) {
  if (!m_FXPrefab || !m_FXPrefab->isActive()) {
    m_PauseAnimator = isPause;
  } else if (auto* animator = m_FXPrefab->getBelow<StateMachine>()) {
    animator->setEnabled(!isPause);
  }
}

void CUIFx::PauseParticleSystem(bool isPause) {
  if (!m_FXPrefab || !m_FXPrefab->isActive()) return;
  auto* particles = m_FXPrefab->getBelow<ParticleSystem>();
  if (!particles || particles->isPaused() == isPause) return;
  isPause ? particles->pause() : particles->play();
}

void CUIFx::OnRenderQueueChanged(int32_t nStart, int32_t nCount) {
  if (!m_FXPrefab || !m_FXPrefab->isActive()) return;
  // The sum is made in 64 bits, so the addition itself can't overflow; 3000 and 10 give 3010.
  Extensions::SetRenderQueueRecursively(m_FXPrefab, static_cast<int32_t>(int64_t{nStart} + nCount));
}

// Unlike Unload, this keeps the component and makes it ready for another Init and load. The layer
// gets its usual value here because onCreated, which replaces -1, doesn't run again.
void CUIFx::Reset() {
  CBaseFX::Reset();
  std::exchange(cancelTimer_, {})();
  m_loadGuid = 0;
  dropEffect();
  m_layer = LayerDefine::UIFX;
  m_fScale = Vec3(1);
  m_Rotate = Vec3(0);
  m_FXSetPos = true;
  m_bInactiveOnLoad = false;
  m_PauseAnimator.reset();
  m_LoadCompleteCb = {};
  m_FX = nullptr;
  m_StartTime = m_Duration = 0;
  m_ShaderFloatParams.clear();
  m_PositionParam.reset();
  m_RectPosParam.reset();
}

void CUIFx::describe(Class<CUIFx>& c) {
  c.name("Kvrn.UI.CUIFx").base<CBaseFX>();
  c.methods<&CUIFx::Init, &CUIFx::BeginPlay, &CUIFx::LoadFx, &CUIFx::LoadFxNew,
            &CUIFx::LoadFxWithCallback, &CUIFx::LoadFxWithRotate, &CUIFx::SetShaderFloatParam,
            &CUIFx::SetPositionParam, &CUIFx::SetRectPosParam, &CUIFx::SetVisible,
            &CUIFx::IsVisible, &CUIFx::PauseAnimator, &CUIFx::PauseParticleSystem,
            &CUIFx::OnRenderQueueChanged, &CUIFx::Reset>();
}

}  // namespace kvrn
