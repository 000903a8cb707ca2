// Widgets that move by themselves.
//
//   UIAnimation* move = UIAnimation::PositionX(rect, 0, 300, 0.5f);
//   move->style = UIAnimation::Style::EaseOut;
//   move->Play();
#pragma once

#include "engine/base/curve.h"
#include "engine/canvas/ui_event.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"

namespace engine {
class FadeGroup;
class Graphic;
class Label;
}  // namespace engine

namespace kvrn {

using namespace engine;

// Moves one property of its object. There may be one for each property, and an id may group them.
class UIAnimation final : public Component {
 public:
  static void describe(Class<UIAnimation>& c);

  enum class Type {
    PositionX,
    PositionY,
    PositionZ,
    ScaleX,
    ScaleY,
    RotationZ,
    Width,
    Height,
    Color,
    Alpha,
    Bezier,
  };
  enum class LoopType { None, Repeat, Reverse };
  enum class Style { Linear, EaseIn, EaseOut, Custom };

  std::string id;
  Type type = Type::PositionX;
  LoopType loopType = LoopType::None;
  Style style = Style::Linear;
  float duration = 0, startDelay = 0;  // seconds of game time
  bool startOnFirstFrame = false;      // shows the start value during the delay
  bool useCurrentFrom = false;         // starts from what it finds when it is played
  bool playOnStart = false;
  Curve animationCurve;  // of the custom style
  float fromValue = 0, toValue = 0;
  engine::Color fromColor = kWhite, toColor = kWhite;
  Vec3 bezierFromPos{0}, bezierToPos{0}, bezierCenterPos{0};
  bool destroyOnFinish = false;
  // Hears of the end of a run that doesn't loop.
  const Ref<UiEvent<SceneObject*>> OnAnimationFinished = make<UiEvent<SceneObject*>>();

  void Play();  // from the beginning, also while it plays
  void Stop();  // where it is
  bool IsPlaying() const { return isPlaying; }

  // --- Making them ---
  // None of these plays yet. They go when they have ended.

  // The one that there is for the property, or a new one, which stays.
  static UIAnimation* GetUIAnimation(const Ref<SceneObject>& object, Type type);
  static UIAnimation* CreateUIAnimation(const Ref<SceneObject>& object, Type type, float duration,
                                        bool useCurrentFrom);
  static UIAnimation* CreateAnimation(Type type, const Ref<SceneObject>& object,
                                      bool useCurrentFrom, float from, float to, float duration);
  static UIAnimation* CreateColorAnimation(const Ref<SceneObject>& object, bool useCurrentFrom,
                                           engine::Color from, engine::Color to, float duration);
  // Hangs down by 480.
  static UIAnimation* CreateBezierAnimation(const Ref<SceneObject>& object, bool useCurrentFrom,
                                            Vec3 from, Vec3 to, float duration);

  // Short forms, named after the property: from a value to another one, or from where it is.
  template <Type type, class Target, class Value>
  struct Short {
    UIAnimation* operator()(const Ref<Target>& target, Value from, Value to, float duration) const {
      return create(&target->object(), false, from, to, duration);
    }
    UIAnimation* operator()(const Ref<Target>& target, Value to, float duration) const {
      return create(&target->object(), true, Value{}, to, duration);
    }

   private:
    template <class... A>
    static UIAnimation* create(const Ref<SceneObject>& object, A... arguments) {
      if constexpr (type == Type::Color)
        return CreateColorAnimation(object, arguments...);
      else if constexpr (type == Type::Bezier)
        return CreateBezierAnimation(object, arguments...);
      else
        return CreateAnimation(type, object, arguments...);
    }
  };
  static constexpr Short<Type::PositionX, RectTransform, float> PositionX{};
  static constexpr Short<Type::PositionY, RectTransform, float> PositionY{};
  static constexpr Short<Type::PositionZ, RectTransform, float> PositionZ{};
  static constexpr Short<Type::ScaleX, RectTransform, float> ScaleX{};
  static constexpr Short<Type::ScaleY, RectTransform, float> ScaleY{};
  static constexpr Short<Type::RotationZ, RectTransform, float> RotationZ{};
  static constexpr Short<Type::Width, RectTransform, float> Width{};
  static constexpr Short<Type::Height, RectTransform, float> Height{};
  static constexpr Short<Type::Color, Graphic, engine::Color> Color{};
  static constexpr Short<Type::Alpha, FadeGroup, float> Alpha{};
  static constexpr Short<Type::Bezier, RectTransform, Vec3> Bezier{};

  // Fades the text out, and another one in.
  static void SwapText(const Ref<Label>& uiText, const std::string& text, float duration);

  // --- All of an object ---
  static void PlayAllById(const Ref<SceneObject>& target, const std::string& animationId);
  static void StopAllById(const Ref<SceneObject>& target, const std::string& animationId);
  static UIAnimation* GetAnimation(const Ref<SceneObject>& target, Type animType);
  static std::vector<Ref<UIAnimation>> GetAnimationsById(const Ref<SceneObject>& target,
                                                         const std::string& id);
  static void DestroyAllAnimations(const Ref<SceneObject>& target);

  // On the curve from p0 to p2 that p1 draws to itself.
  static Vec3 CalculateCubicBezierPoint(Vec3 p0, Vec3 p1, Vec3 p2, float t);

  void onStarted() override;
  void onUpdate() override;

 private:
  static Routine wait(Ref<UIAnimation> self, float delay);
  bool findTarget();
  void takeCurrent();
  void begin();
  void show(float time);
  void finish();

  Ref<RectTransform> rectT;
  Ref<Graphic> graphic;
  Ref<FadeGroup> canvasGroup;
  RoutineHandle waiting_;
  float elapsedTime = 0;
  bool isPlaying = false;
};

}  // namespace kvrn
