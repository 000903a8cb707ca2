// Prize wheels that turn along a curve and stop on a sector.
#pragma once

#include "engine/base/curve.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// What both kinds have in common. The sectors count from 1. A curve leads from 0 to 1 over its
// time; what goes beyond 1 swings past the stop.
class Turntable : public Component {
 public:
  static void describe(Class<Turntable>& c);

  Ref<Transform> Target;   // the wheel
  std::string ActiveName;  // of the curve
  int32_t StopIdx = 1;
  float StopOffsetAngle = 0;
  bool StartPlay = false;  // in the next frame
  Callback<void(SceneObject*)> OnRotatingEnd;

  // Nothing happens without a proper curve. One that turns begins anew from where it is.
  virtual void Play(bool useRandomCurve) = 0;
  bool IsRotating() { return mIsRotating; }
  void SetInitAngle(float angle);

  void onUpdate() override;

 protected:
  virtual void playByFlag() = 0;
  template <class Item>
  const Item* choose(const std::vector<Item>& items, bool isRandom);
  // `fullAngle` leads to the beginning of the first sector.
  void start(const Curve& curve, float fullAngle, float perFanAngle, float overshoot);
  void stop() { mIsRotating = false; }

 private:
  Curve mAniCurve;
  bool mIsRotating = false;
  float mRotatingTime = 0, mAniTotalTime = 0;
  float mStartAngle = 0, mRotatingTotalAngle = 0, overshoot_ = 0;
};

class TurntableRotatingAni final : public Turntable {
 public:
  static void describe(Class<TurntableRotatingAni>& c);

  struct AnimationCurveItem {
    static void describe(Class<AnimationCurveItem>& c);
    std::string Name;
    Curve AniCurve;
  };
  std::vector<AnimationCurveItem> AniCurveList;
  float kPerFanAngle = 22.5f;  // degrees of a sector
  float BasicRotationAngle = 1080;
  float FreezeBouncingScale = 10;  // degrees for 1 beyond the end of the curve

  void Play(bool useRandomCurve) override;

 private:
  void playByFlag() override { Play(true); }
};

// Each curve has its own number of rounds.
class TurntableRotatingAni_V2 final : public Turntable {
 public:
  static void describe(Class<TurntableRotatingAni_V2>& c);

  struct AnimationCurveItem {
    static void describe(Class<AnimationCurveItem>& c);
    std::string Name;
    Curve AniCurve;
    int32_t BasicRotationLaps = 3;
    float FreezeBouncingScale = 100;
  };
  std::vector<AnimationCurveItem> AniCurveList;
  float PerFanAngle = 22.5f;
  bool UseRandomCurve = false;  // for StartPlay

  void Play(bool useRandomCurve) override;
  void Stop(bool resetLocalEulerAngles);  // nobody is told

 private:
  void playByFlag() override { Play(UseRandomCurve); }
};

}  // namespace kvrn
