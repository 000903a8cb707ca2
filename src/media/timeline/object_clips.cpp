/*
 * Lets the clips of a timeline move objects, flash images, switch sprites and skeleton actions,
 * send events, and start sounds, effects and further timelines. Each makeBehaviour resolves the
 * asset's references through the director once, so a behaviour works on objects that may be
 * missing from the start or end before it does, and checks them at each use. After that the
 * director's calls drive it: onStarts and onPauses at the edges of the clip, prepare or process in
 * between. A pause comes both at the end of a clip and when it is left early, and hasEnded tells
 * the two apart where that matters.
 */
#include "media/timeline/object_clips.h"

#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/script/lua_notify_handler.h"
#include "core/time/coroutine_starter.h"
#include "engine/animation/director.h"
#include "engine/base/text.h"
#include "engine/scene/rect_bounds.h"
#include "fx/effect_handle.h"
#include "fx/effect_mgr.h"
#include "fx/parts/material_parts.h"
#include "media/sound/new_sound_manager.h"
#include "media/timeline/skelan_manager.h"
#include "media/timeline/timeline_load_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// The share of the clip that has passed: 1.5 s of 6 s give 0.25. A clip without length counts as
// complete, which also avoids the division by zero. The result is not clamped.
float partOf(const TimelineStep& step) {
  return step.duration > 0 ? static_cast<float>(step.time / step.duration) : 1;
}

// In "pauses": whether the playhead has come to the end of the clip, or left it before.
bool hasEnded(const TimelineStep& step) {
  // The last step seen mostly lies a little before the end, so its length is added. With a
  // duration of 2, a time of 1.98 and a step of 0.033 the sum is 2.013 and the clip has ended; at
  // a time of 1 it was left early. The small tolerance takes up rounding errors.
  return step.time + step.seconds > step.duration - 1e-6 || step.director.isRootDone();
}

// The point is in that space. The window of both may have no size now: one that opens by growing,
// or closes by shrinking.
void putAt(Transform& moving, const Transform& space, Vec3 point) {
  if (const Transform* parent = moving.parent()) {
    // The point goes straight from one space into the other. A way through the world would have to
    // be undone by the window's scale, which is impossible when that is zero.
    moving.setLocalPosition(transformPoint(matrixBetween(space, *parent), point));
  } else {
    moving.setPosition(space.pointToWorld(point));
  }
}

}  // namespace

// --- BezierMove ---

Ref<TimelineBehaviour> BezierMoveAsset::makeBehaviour(Director& director) const {
  auto behaviour = make<BezierMoveBehaviour>();
  SceneObject* target = m_TargetObject.resolveObject(director);
  behaviour->m_TargetObject = target;
  std::vector<const Transform*> places;
  for (auto& point : points) {
    // A reference that leads to no object is left out: four points with one missing make a curve
    // of three.
    if (SceneObject* place = point.resolveObject(director)) places.push_back(&place->transform());
  }
  // Looks for the nearest ancestor of the target that has all places below it, beginning with the
  // parent. For a target in window/hand and a place in window/table it climbs from hand to window.
  // With no common ancestor space ends up null and the points are world positions. The loop needs
  // isBelow to be true for null, or it would go on from a null pointer.
  Transform* space = target && !places.empty() ? target->transform().parent() : nullptr;
  for (const Transform* place : places) {
    while (!place->isBelow(space)) space = space->parent();
  }
  behaviour->space = space;
  // The places are read once, here, so the curve does not follow places that move later. Column 3
  // of the matrix is its translation, which is where the place's origin lies in that space.
  for (const Transform* place : places) {
    behaviour->m_PosLst.push_back(space ? Vec3(matrixBetween(*place, *space)[3])
                                        : place->position());
  }
  return behaviour;
}

// The points hold only in the space they were taken in. A space that was never set has no id, and
// the points are then world positions. One that has ended still has its id, which keeps its points
// from being taken for world positions; the card then stays where it is.
void BezierMoveBehaviour::moveTo(Vec3 point) {
  Transform& card = m_TargetObject->transform();
  if (space) return putAt(card, *space, point);
  if (!space.id()) card.setPosition(point);  // else it was taken out of a window that has ended
}

void BezierMoveBehaviour::prepare(const TimelineStep& step) {
  if (!m_TargetObject) return;
  const float part = std::clamp(partOf(step), 0.f, 1.f);
  // A copy, because the rounds below use the points up and the next step needs them all again.
  std::vector<Vec3> points = m_PosLst;
  // Without points the target goes to the world's origin, and points[0] below is valid.
  if (points.empty()) points.emplace_back(0);
  // De Casteljau's way to a point on a Bezier curve: each round mixes neighbours and drops the
  // last, until one is left. At half time the values 0, 10, 20 become 5, 15 and then 10. Writing
  // in place works, since points[i + 1] still has its old value when points[i] is computed.
  while (points.size() > 1) {
    for (size_t i = 0; i + 1 < points.size(); ++i)
      points[i] = glm::mix(points[i], points[i + 1], part);
    points.pop_back();
  }
  moveTo(points[0]);
}

// Any pause, an early one too, puts the target on the last point, where the curve ends. Without
// points it is not moved here.
void BezierMoveBehaviour::onPauses(const TimelineStep&) {
  if (m_TargetObject && !m_PosLst.empty()) moveTo(m_PosLst.back());
}

// --- RelativeMove ---

Ref<TimelineBehaviour> RelativeMoveAsset::makeBehaviour(Director& director) const {
  auto behaviour = make<RelativeMoveBehaviour>();
  behaviour->m_BeginPos = m_BeginPos;
  behaviour->m_EndPos = m_EndPos;
  behaviour->m_MoveCurve = m_MoveCurve;
  behaviour->m_TargetObj = m_TargetObj.resolveObject(director);
  return behaviour;
}

// Works only on a target with a RectTransform, and z is dropped. From x = 100 to x = 300 a curve
// value of 0.25 gives 150. A curve that goes above 1 carries the target past the end position.
void RelativeMoveBehaviour::moveTo(float part) {
  RectTransform* rect = m_TargetObj ? m_TargetObj->transform().rect() : nullptr;
  const Vec3 place = m_BeginPos + (m_EndPos - m_BeginPos) * m_MoveCurve.evaluate(part);
  if (rect) rect->setAnchoredPosition(Vec2(place));
}

void RelativeMoveBehaviour::prepare(const TimelineStep& step) { moveTo(partOf(step)); }
void RelativeMoveBehaviour::onPauses(const TimelineStep& step) {
  // A pause at the very start puts the target back to the beginning. Any later one puts it at the
  // end, even from the middle of the clip.
  moveTo(step.time < 1e-6 ? 0.f : 1.f);
}

// --- TranMove ---

Ref<TimelineBehaviour> TranMoveAsset::makeBehaviour(Director& director) const {
  auto behaviour = make<TranMoveBehaviour>();
  behaviour->m_MySceneObject = m_MyObject.resolveObject(director);
  behaviour->m_FromObject = m_FromObject.resolveObject(director);
  behaviour->m_ToObject = m_ToObject.resolveObject(director);
  behaviour->m_HorizontalCurve = m_MoveCurve;
  return behaviour;
}

// The zero point is the origin of the place itself, so the object lands on it whatever their
// parents are.
void TranMoveBehaviour::placeAt(const Ref<SceneObject>& place) {
  if (place && m_MySceneObject) {
    putAt(m_MySceneObject->transform(), place->transform(), Vec3(0));
  }
}

void TranMoveBehaviour::process(const TimelineStep& step, Object*) {
  if (!m_MySceneObject || !m_FromObject || !m_ToObject) return;
  // Both ends are read anew in each step, so the way follows objects that move during the clip,
  // unlike that of BezierMove.
  const Vec3 from = m_FromObject->transform().position(), to = m_ToObject->transform().position();
  m_MySceneObject->transform().setPosition(from +
                                           (to - from) * m_HorizontalCurve.evaluate(partOf(step)));
}

void TranMoveBehaviour::onPauses(const TimelineStep& step) {
  // The last step mostly falls short of the end, so the object is put exactly on its goal. When
  // the clip is left early it stays where it was.
  if (hasEnded(step)) placeAt(m_ToObject);
}

// --- ImageSplash ---

Ref<TimelineBehaviour> ImageSplashAsset::makeBehaviour(Director& director) const {
  auto behaviour = make<ImageSplashBehaviour>();
  behaviour->m_FromObject = m_FromObject.resolveObject(director);
  return behaviour;
}

// Switches the white effect on at the start and off at the pause. A missing toggle is reported
// only when switching on, so one run of the clip logs it once.
static void flash(const Ref<SceneObject>& object, bool isOn) {
  auto* white = object ? object->get<ImageWhiteToggle>() : nullptr;
  if (!white) {
    if (isOn) D::LogError("a timeline has no ImageWhiteToggle to flash");
    return;
  }
  white->setEnabled(isOn);
  white->WhiteTrigger();
}

void ImageSplashBehaviour::onStarts(const TimelineStep&) { flash(m_FromObject, true); }
void ImageSplashBehaviour::onPauses(const TimelineStep&) { flash(m_FromObject, false); }

// --- EventTrigger ---

Ref<TimelineBehaviour> EventTriggerAsset::makeBehaviour(Director& director) const {
  auto behaviour = make<EventTriggerBehaviour>();
  behaviour->m_EventName = EventName;
  // The target is the object of the director itself, so the listeners learn which timeline the
  // event came from.
  behaviour->m_TargetObject = &director.object();
  return behaviour;
}

void EventTriggerBehaviour::onStarts(const TimelineStep&) {
  notify<&LuaNotifyHandler::TimelinePlayableEvent_OnTriggerEvent>(m_EventName, true,
                                                                  m_TargetObject.get());
}

void EventTriggerBehaviour::onPauses(const TimelineStep& step) {
  // A clip that is left early sends no closing event, so listeners may get a true without a false
  // after it.
  if (!hasEnded(step)) return;
  notify<&LuaNotifyHandler::TimelinePlayableEvent_OnTriggerEvent>(m_EventName, false,
                                                                  m_TargetObject.get());
}

// --- SoundPlay ---

Ref<TimelineBehaviour> SoundPlayAsset::makeBehaviour(Director& director) const {
  auto behaviour = make<SoundPlayBehaviour>();
  behaviour->m_Path = m_Path;
  behaviour->m_TargetObject = m_TargetObject.resolveObject(director);
  return behaviour;
}

void SoundPlayBehaviour::onStarts(const TimelineStep&) {
  const auto& sounds = NewSoundManager::Inst;
  // No sound is started for a target that is missing or inactive at this moment. Activating it
  // later in the clip does not make up for that.
  if (sounds && m_TargetObject && m_TargetObject->isActive()) {
    m_SoundEvent = sounds->Motor_PlayerSound(m_Path);
  }
}

void SoundPlayBehaviour::onPauses(const TimelineStep&) {
  // The sound stops at any pause, whether the clip ran out or was left. The number is given up
  // with it, so it is not used for a second stop.
  if (auto& sounds = NewSoundManager::Inst) sounds->Motor_StopSound(std::exchange(m_SoundEvent, 0));
}

// --- SkelanActionSwitch ---

Ref<TimelineBehaviour> SkelanActionSwtichAsset::makeBehaviour(Director& director) const {
  auto behaviour = make<SkelanActionSwitchBehaviour>();
  behaviour->clip = this;
  behaviour->m_FromObject = m_FromObject.resolveObject(director);
  return behaviour;
}

// An empty action leaves the object as it is, and the idle action is not added either. With an
// empty idle action only the first call is made.
static void playThenIdle(const Ref<SceneObject>& object, const std::string& action,
                         const std::string& idle, float mix) {
  if (action.empty()) return;
  SkelanManager::SetAnimationName_Child(object, action, false, mix);
  if (!idle.empty()) SkelanManager::AddAnimationName_Child(object, idle, true, mix);
}

void SkelanActionSwitchBehaviour::onStarts(const TimelineStep&) {
  playThenIdle(m_FromObject, clip->m_EnterAction, clip->m_IdleAction, clip->m_EnterMix);
}

void SkelanActionSwitchBehaviour::onPauses(const TimelineStep& step) {
  // The leave action belongs to a clip that is left early. One that has run out goes on with what
  // onStarts set up.
  if (hasEnded(step)) return;
  playThenIdle(m_FromObject, clip->m_LeaveAction, clip->m_IdleAction, clip->m_LeaveMix);
}

// --- SpriteSwitch ---

Ref<TimelineBehaviour> SpriteSwitchAsset::makeBehaviour(Director& director) const {
  auto behaviour = make<SpriteSwitchBehaviour>();
  behaviour->m_FromObject = m_FromObject.resolveObject(director);
  behaviour->m_SpritePath = m_SpritePath;
  return behaviour;
}

void SpriteSwitchBehaviour::onStarts(const TimelineStep&) {
  if (!m_FromObject) return;
  UIManager::Motor_QGUIImageLoadSpriteNew(m_FromObject, m_SpritePath,
                                          UIManager::LOADSPRITE_OWNER_NAME, nullptr);
}

// --- ParticlePlay ---

Ref<TimelineBehaviour> ParticlePlayAsset::makeBehaviour(Director& director) const {
  auto behaviour = make<ParticlePlayBehaviour>();
  behaviour->clip = this;
  behaviour->m_FromObject = m_FromObject.resolveObject(director);
  return behaviour;
}

void ParticlePlayBehaviour::onStarts(const TimelineStep&) {
  if (!m_FromObject || !CoroutineStarter::IsExist()) return;
  // Ends the effect of an earlier start first, or its handle would be overwritten below and nobody
  // could end it.
  end();
  // The callback holds the asset and not the behaviour, so it can still read its settings when the
  // behaviour is gone by the time the effect is loaded.
  auto prepare = [clip = clip](SceneObject* effect) {
    if (!effect) return;
    const Ref<SceneObject> loaded = effect;
    // Effects with one of these names anywhere in their path get the layer offset 0 even when the
    // clip does not ask for it.
    static constexpr const char* drawnInOrder[] = {"shengji_jiemian_cibang", "pws_duanwei_chuxian",
                                                   "ganen_choujiang_chuxian", "pws_aixin_fei",
                                                   "dashi_chuxian"};
    const bool isListed = std::ranges::any_of(
        drawnInOrder, [&](const char* name) { return contains(clip->m_path, name); });
    if (isListed || clip->m_bRelativeLayer) {
      UIManager::Motor_SetParticleLayerOffsetFromOrigin(loaded, 0);
    }
    if (clip->m_NeedClip) UIManager::Motor_SetRectCliping(loaded);
    // Told last, so the scripts get an effect whose layer and clipping are already set.
    notify<&LuaNotifyHandler::TimelineParticlePlay_OnLoadFinish>(loaded.get(), clip->m_path);
  };
  m_UIFx = CEffectMgr::Inst()->AddUIFXByPathWithCallBack(clip->m_path, m_FromObject, true, 0, 0, 1,
                                                         -1, 1, 1, 1, false, prepare);
}

void ParticlePlayBehaviour::end() {
  if (!CoroutineStarter::IsExist()) return;
  // The member is emptied before Destroy runs, so a repeated call does not end the same effect
  // twice. The object is cleared even when no effect was held.
  if (const Ref<IFX> effect = std::exchange(m_UIFx, nullptr)) effect->Destroy();
  if (m_FromObject) CEffectMgr::Inst()->ClearUIFX(m_FromObject);
}

// --- PlayTimeline ---

Ref<TimelineBehaviour> PlayTimelineAsset::makeBehaviour(Director& director) const {
  auto behaviour = make<PlayTimelineBehaviour>();
  behaviour->m_Target = m_Target.resolveObject(director);
  behaviour->m_Path = m_Path;
  return behaviour;
}

void PlayTimelineBehaviour::onStarts(const TimelineStep&) {
  // Made at the first start and kept for later ones, so that all loads of this behaviour go under
  // one name and onGraphDestroyed can release them together.
  if (_guid.empty()) _guid = "PlayTimelineBehaviour_" + Utilities::GetNewGUID();
  if (!m_Target || m_Path.empty() || !CoroutineStarter::IsExist()) return;
  // Hidden before the load begins, since a load that calls back at once would otherwise have its
  // result undone. The callback has its own reference to the target and asks whether it still
  // exists.
  m_Target->setActive(false);
  TimelineLoadManager::Inst()->load(_guid, m_Target, m_Path, [target = m_Target] {
    if (target) target->setActive(true);
  });
}

void PlayTimelineBehaviour::onGraphDestroyed() {
  // A behaviour that was never started has no name and nothing to release. The name is emptied
  // with the call, so a second one does nothing.
  if (!_guid.empty()) TimelineLoadManager::CleanResource(std::exchange(_guid, ""));
}

// --- Descriptions ---

template <int i, class T>
static void describePoint(Class<T>& c, const char* field, int count) {
  // The index is fixed when compiling but count is not, so each class goes through all five calls
  // and those beyond its count end here. For BezierMoveAsset3 the indices 0 to 2 describe m_Pos1
  // to m_Pos3. Getter and setter are needed because an element of points has no member pointer of
  // its own.
  if (i >= count) return;
  c.template property<[](const T& asset) { return asset.points[i]; },
                      [](T& asset, const ExposedReference& value) { asset.points[i] = value; }>(
       field)
      .stored();
}

template <class T>
void BezierMoveAsset::describePoints(Class<T>& c, const char* name, int count) {
  // The target object is described once, by the base class; the derived classes add only their
  // points.
  c.name(name).template base<BezierMoveAsset>();
  describePoint<0>(c, "m_Pos1", count);
  describePoint<1>(c, "m_Pos2", count);
  describePoint<2>(c, "m_Pos3", count);
  describePoint<3>(c, "m_Pos4", count);
  describePoint<4>(c, "m_Pos5", count);
}

void BezierMoveAsset::describe(Class<BezierMoveAsset>& c) {
  c.name("BezierMoveAsset").base<TimelineClipAsset>();
  c.field<&BezierMoveAsset::m_TargetObject>();
}
void BezierMoveAsset3::describe(Class<BezierMoveAsset3>& c) {
  describePoints(c, "BezierMoveAsset3", 3);
}
void BezierMoveAsset4::describe(Class<BezierMoveAsset4>& c) {
  describePoints(c, "BezierMoveAsset4", 4);
}
void BezierMoveAsset5::describe(Class<BezierMoveAsset5>& c) {
  describePoints(c, "BezierMoveAsset5", 5);
}

void RelativeMoveAsset::describe(Class<RelativeMoveAsset>& c) {
  c.name("RelativeMoveAsset").base<TimelineClipAsset>();
  c.fields<&RelativeMoveAsset::m_BeginPos, &RelativeMoveAsset::m_EndPos,
           &RelativeMoveAsset::m_MoveCurve, &RelativeMoveAsset::m_TargetObj>();
}

void TranMoveAsset::describe(Class<TranMoveAsset>& c) {
  c.name("TranMoveAsset").base<TimelineClipAsset>();
  c.fields<&TranMoveAsset::m_FromObject, &TranMoveAsset::m_ToObject, &TranMoveAsset::m_MyObject,
           &TranMoveAsset::m_MoveCurve>();
}

void ImageSplashAsset::describe(Class<ImageSplashAsset>& c) {
  c.name("ImageSplashAsset").base<TimelineClipAsset>();
  c.field<&ImageSplashAsset::m_FromObject>();
}

void EventTriggerAsset::describe(Class<EventTriggerAsset>& c) {
  c.name("EventTriggerAsset").base<TimelineClipAsset>();
  c.field<&EventTriggerAsset::EventName>();
}

void SoundPlayAsset::describe(Class<SoundPlayAsset>& c) {
  c.name("SoundPlayAsset").base<TimelineClipAsset>();
  c.fields<&SoundPlayAsset::m_Path, &SoundPlayAsset::m_TargetObject>();
}

void SkelanActionSwtichAsset::describe(Class<SkelanActionSwtichAsset>& c) {
  using S = SkelanActionSwtichAsset;
  c.name("SkelanActionSwtichAsset").base<TimelineClipAsset>();
  c.fields<&S::m_FromObject, &S::m_EnterAction, &S::m_LeaveAction, &S::m_IdleAction, &S::m_EnterMix,
           &S::m_LeaveMix>();
}

void SpriteSwitchAsset::describe(Class<SpriteSwitchAsset>& c) {
  c.name("SpriteSwitchAsset").base<TimelineClipAsset>();
  c.fields<&SpriteSwitchAsset::m_FromObject, &SpriteSwitchAsset::m_SpritePath>();
}

void ParticlePlayAsset::describe(Class<ParticlePlayAsset>& c) {
  c.name("ParticlePlayAsset").base<TimelineClipAsset>();
  c.fields<&ParticlePlayAsset::m_FromObject, &ParticlePlayAsset::m_NeedClip,
           &ParticlePlayAsset::m_bRelativeLayer, &ParticlePlayAsset::m_path>();
}

void PlayTimelineAsset::describe(Class<PlayTimelineAsset>& c) {
  c.name("PlayTimelineAsset").base<TimelineClipAsset>();
  c.fields<&PlayTimelineAsset::m_Target, &PlayTimelineAsset::m_Path>();
}

// The class name itself becomes the described name, so renaming one of these classes changes the
// name under which it is found.
#define BEHAVIOUR(type) \
  void type::describe(Class<type>& c) { c.name(#type).base<TimelineBehaviour>(); }
BEHAVIOUR(BezierMoveBehaviour)
BEHAVIOUR(RelativeMoveBehaviour)
BEHAVIOUR(TranMoveBehaviour)
BEHAVIOUR(ImageSplashBehaviour)
BEHAVIOUR(EventTriggerBehaviour)
BEHAVIOUR(SoundPlayBehaviour)
BEHAVIOUR(SkelanActionSwitchBehaviour)
BEHAVIOUR(SpriteSwitchBehaviour)
BEHAVIOUR(ParticlePlayBehaviour)
BEHAVIOUR(PlayTimelineBehaviour)
#undef BEHAVIOUR

}  // namespace kvrn
