// Clips of timelines that act on objects which their director knows by name.
#pragma once

#include "engine/animation/timeline.h"
#include "engine/base/curve.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

class IFX;

using namespace engine;

// --- Moves ---

// Along the curve that the points draw; those that nothing stands for are left out.
class BezierMoveAsset : public TimelineClipAsset {
 public:
  static void describe(Class<BezierMoveAsset>& c);

  std::array<ExposedReference, 5> points;
  ExposedReference m_TargetObject;

  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;

 protected:
  template <class T>
  static void describePoints(Class<T>& c, const char* name, int count);
};
class BezierMoveAsset3 final : public BezierMoveAsset {
 public:
  static void describe(Class<BezierMoveAsset3>& c);
};
class BezierMoveAsset4 final : public BezierMoveAsset {
 public:
  static void describe(Class<BezierMoveAsset4>& c);
};
class BezierMoveAsset5 final : public BezierMoveAsset {
 public:
  static void describe(Class<BezierMoveAsset5>& c);
};

class BezierMoveBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<BezierMoveBehaviour>& c);

  // In the space of the nearest object above the target and all points, in the world without one: a
  // window may open by growing meanwhile, and what the target belongs to may move.
  std::vector<Vec3> m_PosLst;
  Ref<Transform> space;
  Ref<SceneObject> m_TargetObject;

  void prepare(const TimelineStep& step) override;
  void onPauses(const TimelineStep&) override;

 private:
  void moveTo(Vec3 point);
};

// Between two anchored positions.
class RelativeMoveAsset final : public TimelineClipAsset {
 public:
  static void describe(Class<RelativeMoveAsset>& c);

  Vec3 m_BeginPos{0}, m_EndPos{0};
  Curve m_MoveCurve = Curve::straight();
  ExposedReference m_TargetObj;

  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;
};

class RelativeMoveBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<RelativeMoveBehaviour>& c);

  Vec3 m_BeginPos{0}, m_EndPos{0};
  Curve m_MoveCurve;
  Ref<SceneObject> m_TargetObj;

  void prepare(const TimelineStep& step) override;
  void onPauses(const TimelineStep& step) override;

 private:
  void moveTo(float part);
};

// From one object to another, wherever they go meanwhile.
class TranMoveAsset final : public TimelineClipAsset {
 public:
  static void describe(Class<TranMoveAsset>& c);

  ExposedReference m_FromObject, m_ToObject, m_MyObject;
  Curve m_MoveCurve = Curve::straight();

  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;
};

class TranMoveBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<TranMoveBehaviour>& c);

  Ref<SceneObject> m_MySceneObject, m_FromObject, m_ToObject;
  Curve m_HorizontalCurve;

  void onCreated(const TimelineStep&) override { placeAt(m_FromObject); }
  void process(const TimelineStep& step, Object*) override;
  void onPauses(const TimelineStep& step) override;
  void onGraphDestroyed() override { placeAt(m_ToObject); }

 private:
  void placeAt(const Ref<SceneObject>& place);
};

// --- What is seen and heard ---

class ImageSplashAsset final : public TimelineClipAsset {
 public:
  static void describe(Class<ImageSplashAsset>& c);
  ExposedReference m_FromObject;
  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;
};

class ImageSplashBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<ImageSplashBehaviour>& c);
  Ref<SceneObject> m_FromObject;
  void onStarts(const TimelineStep&) override;
  void onPauses(const TimelineStep&) override;
};

// The scripts hear of its start and, unless the playhead leaves before, of its end.
class EventTriggerAsset final : public TimelineClipAsset {
 public:
  static void describe(Class<EventTriggerAsset>& c);
  std::string EventName;
  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;
};

class EventTriggerBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<EventTriggerBehaviour>& c);
  std::string m_EventName;
  Ref<SceneObject> m_TargetObject;
  void onStarts(const TimelineStep&) override;
  void onPauses(const TimelineStep& step) override;
};

class SoundPlayAsset final : public TimelineClipAsset {
 public:
  static void describe(Class<SoundPlayAsset>& c);
  std::string m_Path;  // the name of a sound event
  ExposedReference m_TargetObject;
  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;
};

// Silent while its object is inactive.
class SoundPlayBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<SoundPlayBehaviour>& c);
  std::string m_Path;
  Ref<SceneObject> m_TargetObject;
  void onStarts(const TimelineStep&) override;
  void onPauses(const TimelineStep&) override;

 private:
  int32_t m_SoundEvent = 0;
};

// One animation when it begins, another one when the playhead leaves before its end.
class SkelanActionSwtichAsset final : public TimelineClipAsset {
 public:
  static void describe(Class<SkelanActionSwtichAsset>& c);
  ExposedReference m_FromObject;
  std::string m_EnterAction, m_LeaveAction, m_IdleAction;
  float m_EnterMix = 0, m_LeaveMix = 0;  // seconds
  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;
};

class SkelanActionSwitchBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<SkelanActionSwitchBehaviour>& c);
  Ref<const SkelanActionSwtichAsset> clip;
  Ref<SceneObject> m_FromObject;
  void onStarts(const TimelineStep&) override;
  void onPauses(const TimelineStep& step) override;
};

class SpriteSwitchAsset final : public TimelineClipAsset {
 public:
  static void describe(Class<SpriteSwitchAsset>& c);
  ExposedReference m_FromObject;
  std::string m_SpritePath;  // the sprite's name
  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;
};

class SpriteSwitchBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<SpriteSwitchBehaviour>& c);
  Ref<SceneObject> m_FromObject;
  std::string m_SpritePath;
  void onStarts(const TimelineStep&) override;
};

class ParticlePlayAsset final : public TimelineClipAsset {
 public:
  static void describe(Class<ParticlePlayAsset>& c);
  ExposedReference m_FromObject;
  bool m_NeedClip = false;        // by the nearest parent that clips
  bool m_bRelativeLayer = false;  // drawn in the order of the canvas that it is on
  std::string m_path;
  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;
};

class ParticlePlayBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<ParticlePlayBehaviour>& c);
  Ref<const ParticlePlayAsset> clip;
  Ref<SceneObject> m_FromObject;
  void onStarts(const TimelineStep&) override;
  void onPauses(const TimelineStep&) override { end(); }
  void onGraphDestroyed() override { end(); }

 private:
  void end();
  Ref<IFX> m_UIFx;
};

// --- A timeline in a timeline ---

class PlayTimelineAsset final : public TimelineClipAsset {
 public:
  static void describe(Class<PlayTimelineAsset>& c);
  ExposedReference m_Target;
  std::string m_Path;  // of a TimelineScriptObject
  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;
};

// Its target is hidden until the timeline is there, or can't come.
class PlayTimelineBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<PlayTimelineBehaviour>& c);
  Ref<SceneObject> m_Target;
  std::string m_Path;
  void onStarts(const TimelineStep&) override;
  void onGraphDestroyed() override;

 private:
  std::string _guid;  // the owner of what it loads
};

}  // namespace kvrn
