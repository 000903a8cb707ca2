/*
 * Carries effects of the 3-D scene from their start time to the end of their handle. init stores
 * the play and starts it or hides the object until a tick does; play places the object, measures
 * and applies its elements and sets the tick for the end; end calls back and destroys the handle,
 * which stops the effect. Start and end share one tick slot, so setting one cancels the other.
 * Activating objects and applying elements can run code that ends the play, which is why play
 * compares the handle again after such calls.
 */
#include "fx/effect_kinds.h"

#include "core/engine_setting.h"
#include "core/script/lua_host_manager.h"
#include "fx/client_objects.h"
#include "fx/effect_elements.h"
#include "fx/parts/effect_events.h"
#include "fx/render_object.h"

namespace kvrn {

// --- All kinds ---

void CBaseFX::Reset() {
  m_PlaySpeed = m_Scale = 1;
  m_KeyFrame.clear();
  m_SufferKeyFrame.clear();
}

void CBaseFX::OnEndPlay() {
  // Copied because the call may end the play, and stop clears the member while the function still
  // runs.
  const Callback<void()> ended = m_EndPlayCb;
  if (!destroyed()) D::guarded([&] { ended(); });
}

uint64_t CBaseFX::GetDurationMs() {
  // Already in milliseconds; 0 means that the template is asked instead.
  if (m_Duration != 0) return m_Duration;
  // Its own word counts before that of others beside it.
  EffectFxEvent* told = nullptr;
  for (const SceneObject* place : {effectObject(), &object()}) {
    if (place && !told) told = place->getBelow<EffectFxEvent>(Search::InactiveToo);
  }
  const double milliseconds = told ? told->duration * 1000.0 : 0;
  // A duration of 2.5 seconds gives 2500. Anything below one millisecond gives 0, and the upper
  // limit keeps the conversion to an integer within range.
  return milliseconds >= 1 ? static_cast<uint64_t>(std::min(milliseconds, 1e15)) : 0;
}

// --- What the kinds of the 3-D scene have in common ---

void PlacedFX::init(IFX* fx, uint64_t start, float playspeed, const Callback<void()>& endPlayCb) {
  // The object may still serve another handle. That play stops first, and the new handle goes in
  // afterwards because stop clears m_FX.
  if (m_FX && m_FX != fx) stop();
  m_FX = fx;
  m_PlaySpeed = playspeed;
  m_EndPlayCb = endPlayCb;
  isShown_ = false;
  const uint64_t now = CTickMgr::Now();
  // A start that has passed begins at once. The check also keeps the unsigned subtraction below
  // from wrapping: a start of 1500 at time 1000 waits 500.
  if (now >= start) return play();
  wait(static_cast<double>(start - now), &PlacedFX::play);
  object().setActive(false);
}

void PlacedFX::wait(double milliseconds, void (PlacedFX::*then)()) {
  m_UnregTickHandle();
  constexpr double longest = std::numeric_limits<uint32_t>::max();
  // The limits make the cast valid, and a wait of 0 becomes 1 millisecond, so `then` is left to a
  // tick.
  m_UnregTickHandle = CTickMgr::Register(
      [self = Ref(this), then] {
        if (self) (self->*then)();
      },
      static_cast<uint32_t>(std::clamp(milliseconds, 1.0, longest)), ETickType::Once);
}

// Rounded up so that the effect isn't cut short: 1.2345 seconds become 1235 milliseconds.
void PlacedFX::endAfter(double seconds) { wait(std::ceil(seconds * 1000), &PlacedFX::end); }

void PlacedFX::end() {
  // The callback may end this play and begin the next one.
  const Ref<IFX> fx = m_FX;
  OnEndPlay();
  if (fx) fx->Destroy();
}

void PlacedFX::measure() {
  // Done once for each object. A pooled one keeps its list, so elements added after the first play
  // aren't found.
  if (std::exchange(m_Inited, true)) return;
  m_MaxDuration = GetDuration();
  for (CEffect* element : object().getAllBelow<CEffect>()) {
    m_Effects.emplace_back(element);
    const float duration = element->Duration();
    // One endless element makes the whole effect endless: durations of 2, -1 and 0.5 set m_IsLoop,
    // and the longest stays at least 2.
    if (duration < 0) m_IsLoop = true;
    m_MaxDuration = std::max<double>(m_MaxDuration, duration);
  }
}

int32_t PlacedFX::apply(bool onlyImportant) {
  const Ref<IFX> fx = m_FX;
  int32_t unimportant = 0;
  // Set before the loop, so a stop from within an Apply still ends the elements applied so far.
  isApplied_ = true;
  for (size_t i = 0; i < m_Effects.size() && isPlayOf(fx); ++i) {
    const Ref<CEffect> element = m_Effects[i];
    if (!element) continue;
    const bool isImportant = element->IsImportant();
    if (onlyImportant && !isImportant) continue;
    // Counts only what is really applied: two models and a trail give 1, or 0 when onlyImportant
    // leaves the trail out.
    unimportant += !isImportant;
    D::guarded([&] { element->Apply(this); });
  }
  return unimportant;
}

void PlacedFX::unloadElements(void (CEffect::*end)()) {
  // Only the first call after an apply gets through, so elements aren't ended twice.
  if (!std::exchange(isApplied_, false)) return;
  for (auto& element : std::vector(m_Effects)) {
    if (element) (element->*end)();
  }
}

void PlacedFX::stop() {
  std::exchange(m_UnregTickHandle, {})();
  // Cleared before the elements end, so code that they run no longer finds this play.
  m_FX = nullptr;
  m_EndPlayCb = {};
  unloadElements(&CEffect::end);
}

void PlacedFX::Unload() {
  std::exchange(m_UnregTickHandle, {})();
  object().setActive(true);
  // Cuts the elements off, where stop lets them finish: a sound that doesn't loop falls silent
  // here but plays out there. The handle and the callback stay.
  unloadElements(&CEffect::Unload);
}

void PlacedFX::onReleased() {
  const Ref<IFX> fx = m_FX;
  // CFX::Destroy stops the play before giving the object back, so m_FX is empty on that way. Only
  // a release from elsewhere during a play gets further.
  if (!fx) return;
  destroy(&object());  // so that no pool takes it back
  fx->Destroy();
}

// --- On a render object ---

void CObjectFX::Init(IFX* fx, CRenderObject* ro, uint64_t start, float scale, float playspeed,
                     const Callback<void()>& endPlayCb) {
  m_RO = ro;
  m_Scale = scale;
  m_bImportantFx = true;
  init(fx, start, playspeed, endPlayCb);
}

void CObjectFX::play() {
  const Ref<IFX> fx = m_FX;
  if (!fx) return;
  if (!m_RO) return fx->Destroy();
  object().setActive(true);
  // Activating the object may have run code that ended this play or removed the render object.
  if (!isPlayOf(fx) || !m_RO) return fx->Destroy();
  measure();
  CCoreObjectClient* owner = CEngineObjectMgr::Inst()->GetObject(m_RO->EngineObjectId);
  // Needs measure first, which settles m_IsLoop. A short effect on a culled owner is dropped for
  // good; an endless one still starts.
  if (!m_IsLoop && owner && owner->CullModel()) return fx->Destroy();

  transform().setParent(&m_RO->transform(), false);
  transform().setLocalScale(placeScale);
  transform().setLocalPosition(placePosition);
  transform().setLocalRotation(Quat());
  // With a slot this replaces the position just set, so placePosition counts only without one.
  followSlot();

  // At a limit of 20 with 20 counted, the unimportant elements are left out and the others still
  // play. At 19 all are applied, so the count can pass the limit.
  const bool areTooMany = !m_bImportantFx && EngineSetting::s_EnableFxEffectSkip &&
                          s_UnimportantEffectCount >= EngineSetting::s_MaxUnimportantEffectCount;
  const int32_t applied = apply(areTooMany);
  // If the play has ended, its elements were already unloaded, and counting them now would never
  // be undone.
  if (!isPlayOf(fx)) return;
  unimportant_ = applied;
  s_UnimportantEffectCount += applied;
  if (!m_IsLoop) endAfter(m_MaxDuration);
  isShown_ = true;
  // Applies a wish to hide that came before the effect was shown; from here on setVisible acts on
  // the object directly.
  object().setActive(fx->Visible());
}

void CObjectFX::followSlot() {
  if (m_Slot.empty() || !m_RO) return;
  const Transform* slot = m_RO->GetSlotTransform(m_Slot);
  transform().setPosition(slot->position());
  if (m_TraceRotation) transform().setRotation(slot->rotation());
}

void CObjectFX::onLateUpdate() {
  if (m_FX) followSlot();
}

void CObjectFX::stop() {
  PlacedFX::stop();
  m_RO = nullptr;
  // The placement goes back to neutral, so the next play of a pooled object doesn't inherit it.
  placePosition = Vec3(0);
  placeScale = Vec3(1);
}

void CObjectFX::unloadElements(void (CEffect::*end)()) {
  // Takes back exactly what this play added to the shared count, and only once, however often it
  // is called.
  s_UnimportantEffectCount -= std::exchange(unimportant_, 0);
  PlacedFX::unloadElements(end);
}

// --- In the world ---

void CWorldPositionFX::onCreated() {
  // Read once for each object, so a later change in the script reaches only objects created after
  // it.
  openTestAdjust = LuaHostManager::Find("g_InsideGameEffectMgr.openTestAdjust").boolean();
}

void CWorldPositionFX::Init(IFX* fx, Vec3 pos, uint64_t start, float playspeed, float, float, float,
                            const Callback<void()>& endPlayCb) {
  // Stored before init, which may play at once and needs the position.
  m_TransformPos = pos;
  init(fx, start, playspeed, endPlayCb);
}

void CWorldPositionFX::play() {
  const Ref<IFX> fx = m_FX;
  if (!fx) return;
  object().setActive(true);
  if (!isPlayOf(fx)) return;
  // The two differ below a parent that isn't at the origin: with a plain parent at x 10, an x of 1
  // ends up at 11 in the world, or at 1.
  if (openTestAdjust) {
    transform().setLocalPosition(m_TransformPos);
  } else {
    transform().setPosition(m_TransformPos);
  }
  measure();
  apply(false);
  if (!isPlayOf(fx)) return;
  constexpr double loopLasts = 10;
  const double duration = m_IsLoop && m_AutoRemoveIfLoop ? loopLasts : m_MaxDuration;
  // A loop that removes itself gets 10 seconds, or 5 at speed 2. Any other loop, or a speed of 0
  // or less, sets no end, and the effect stays until its handle is destroyed. The test also
  // prevents a division by zero.
  if ((!m_IsLoop || m_AutoRemoveIfLoop) && m_PlaySpeed > 0) endAfter(duration / m_PlaySpeed);
  isShown_ = true;
  object().setActive(fx->Visible());
}

// --- Small parts of templates ---

void CFxActiveRef::SetActive(bool active) {
  // Goes through a copy, since activating an object can run code that changes the list.
  for (const Ref<SceneObject>& go : std::vector(goLst)) {
    if (go) go->setActive(active);
  }
}

// --- Descriptions ---

void CBaseFX::describe(Class<CBaseFX>& c) {
  c.name("Kvrn.Engine.CBaseFX").base<Component>();
  c.field<&CBaseFX::m_PlaySpeed>().stored(false);
  c.field<&CBaseFX::m_Scale>().stored(false);
  c.fields<&CBaseFX::m_KeyFrame, &CBaseFX::m_SufferKeyFrame>();
  c.field<&CBaseFX::m_EndPlayCb>().stored(false);
  c.field<&CBaseFX::m_Duration>().stored(false);
  c.methods<&CBaseFX::Unload, &CBaseFX::GetEndFxId, &CBaseFX::Reset, &CBaseFX::OnEndPlay,
            &CBaseFX::GetDuration, &CBaseFX::GetDurationMs>();
}

void PlacedFX::describe(Class<PlacedFX>& c) { c.name("Kvrn.Engine.PlacedFX").base<CBaseFX>(); }

void CObjectFX::describe(Class<CObjectFX>& c) {
  c.name("Kvrn.Engine.CObjectFX").base<PlacedFX>();
  c.fields<&CObjectFX::m_Slot, &CObjectFX::m_TraceRotation, &CObjectFX::m_Range,
           &CObjectFX::s_UnimportantEffectCount>();
  c.methods<&CObjectFX::Init, &CObjectFX::GetRenderObject, &CObjectFX::SetFxImportant>();
}

void CWorldPositionFX::describe(Class<CWorldPositionFX>& c) {
  c.name("Kvrn.Engine.CWorldPositionFX").base<PlacedFX>();
  c.fields<&CWorldPositionFX::m_UseDirection, &CWorldPositionFX::m_Direction,
           &CWorldPositionFX::m_AutoRemoveIfLoop>();
  c.method<&CWorldPositionFX::Init>();
}

void FxDuration::describe(Class<FxDuration>& c) {
  c.name("Kvrn.Engine.FxDuration").base<Component>();
  c.field<&FxDuration::duration>();
}

void CFxActiveRef::describe(Class<CFxActiveRef>& c) {
  c.name("CFxActiveRef").base<Component>();
  c.field<&CFxActiveRef::goLst>();
  c.method<&CFxActiveRef::SetActive>();
}

}  // namespace kvrn
