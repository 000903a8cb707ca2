// Parts of effects that have a time or a place of their own, and what starts them together.
#pragma once

#include "engine/base/curve.h"
#include "engine/frame/ease.h"
#include "engine/frame/routine.h"
#include "engine/frame/tween.h"
#include "engine/scene/scene_object.h"

namespace engine {
class FadeGroup;
class Renderer;
}  // namespace engine

namespace kvrn {

using namespace engine;

// What components of an effect implement. All times are seconds of game time.
struct IBaseComponent {
  static void describe(Class<IBaseComponent>& c);

  // What the part does in one play.
  virtual Routine Trigger() = 0;
  // Takes back what it has made.
  virtual void ComponentDestroy() {}

 protected:
  ~IBaseComponent() = default;
};

// Plays all parts at and below its object whenever that is shown, and ends them when it is hidden.
class FXComponentLaunch final : public Component {
 public:
  static void describe(Class<FXComponentLaunch>& c);

  // From the beginning. Shows the object.
  void PlayFX();

  // For parts: hides or shows an object while the play of a launcher on it goes on.
  static void setActive(SceneObject& object, bool active);

  void onEnabled() override;
  void onDisabled() override;

 private:
  void findComponents();
  void stop();

  std::vector<Ref<Component>> components;
  std::vector<RoutineHandle> routines_;
  int plays_ = 0;  // counts their beginnings and ends
  bool goesOn_ = false;
};

// Lets particles and skeletons fade with the group above them for some frames.
class FXAlphaComponent final : public Component, public IBaseComponent {
 public:
  static void describe(Class<FXAlphaComponent>& c);

  float syncFrameCount = 30;

  Routine Trigger() override { return sync(this); }

 private:
  static Routine sync(Ref<FXAlphaComponent> self);
  void findRenderers();
  void show(float alpha);

  Ref<FadeGroup> canvasGroup;
  float al = 0;  // shown last
  std::vector<Ref<Renderer>> lst;
};

class FXAudioComponent final : public Component, public IBaseComponent {
 public:
  static void describe(Class<FXAudioComponent>& c);

  float delay = 0;
  std::string soundType;  // the name of a sound event

  Routine Trigger() override { return play(this); }

 private:
  static Routine play(Ref<FXAudioComponent> self);
};

// Shows its object later.
class FXDelayActiveComponent final : public Component, public IBaseComponent {
 public:
  static void describe(Class<FXDelayActiveComponent>& c);

  float delay = 0.5f;

  Routine Trigger() override { return show(this); }

 private:
  static Routine show(Ref<FXDelayActiveComponent> self);
};

// Hides its object at the end.
class FXDurationComponent final : public Component, public IBaseComponent {
 public:
  static void describe(Class<FXDurationComponent>& c);

  float duration = 0;

  Routine Trigger() override { return hide(this); }
  void showAgain();  // in the next play

 private:
  static Routine hide(Ref<FXDurationComponent> self);

  bool hasHidden_ = false;
};

// Faces right when its target lies there, else left.
class FXLookAtComponent final : public Component, public IBaseComponent {
 public:
  static void describe(Class<FXLookAtComponent>& c);

  Vec3 targetPos{0}, basePos{0};

  void SetBasePosition(Vec3 pos) { basePos = pos; }
  void SetTargetPosition(Vec3 pos) { targetPos = pos; }

  Routine Trigger() override { return turn(this); }

 private:
  static Routine turn(Ref<FXLookAtComponent> self);
};

// Moves an object from one place below its parent to another, some times over.
class FXMoveComponent final : public Component, public IBaseComponent {
 public:
  static void describe(Class<FXMoveComponent>& c);

  Ref<Transform> controlNode;  // its own unless set
  Vec3 startPos{0}, endPos{0};
  float duration = 0, repeatInterval = 0;
  int32_t repeatTimes = 0;
  int32_t ease = ease::Linear;
  Curve curve;  // in place of the ease, unless empty

  Routine Trigger() override { return move(this); }
  void ComponentDestroy() override;

 private:
  static Routine move(Ref<FXMoveComponent> self);

  Ref<Tween> tweener;
};

// Shows its object, or copies of it, at random places around a target.
class FXRandomHitComponent final : public Component, public IBaseComponent {
 public:
  static void describe(Class<FXRandomHitComponent>& c);

  Vec3 targetPos{0};
  float delay = 0, repeatInterval = 0;
  int32_t repeatTimes = 0;
  Vec4 hitRect{0};  // how far beside the target: the least and most to the right, then upwards
  bool copy = false;

  Routine Trigger() override { return hit(this); }
  void ComponentDestroy() override;

 private:
  static Routine hit(Ref<FXRandomHitComponent> self);
  Transform* addCopy();

  Ref<Transform> controlNode, sourceNode;
  std::vector<Ref<Transform>> newLst;
};

// Shows one of two looks, as the target of the hits beside it lies above or not.
class FXSelectTopOrLeftComponent final : public Component, public IBaseComponent {
 public:
  static void describe(Class<FXSelectTopOrLeftComponent>& c);

  Ref<SceneObject> topTemplate, leftTemplate;
  float percent = 0.2f;

  Routine Trigger() override { return select(this); }

 private:
  static Routine select(Ref<FXSelectTopOrLeftComponent> self);
};

}  // namespace kvrn
