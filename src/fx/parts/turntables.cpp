/*
 * Turns a wheel about z along a curve until the chosen sector is reached. Play picks a curve by
 * chance or by ActiveName and passes it to start, which works out the angles; onUpdate then moves
 * the wheel each frame, sets the exact final angle and calls OnRotatingEnd. The two kinds differ
 * in where the full angle, sector size and overshoot come from.
 */
#include "fx/parts/turntables.h"

#include "engine/base/random.h"
#include "engine/frame/clock.h"
#include "engine/scene/scene.h"

namespace kvrn {

// --- Turntable ---

template <class Item>
const Item* Turntable::choose(const std::vector<Item>& items, bool isRandom) {
  if (isRandom && !items.empty()) {
    // The seed is the whole part of the scene's age, so picks that follow each other closely can
    // be equal.
    Random random(static_cast<uint64_t>(Scene::active().age()));
    const Item& item = items[random.rangeInt(0, static_cast<int>(items.size()))];
    // Remembered, so a later Play without chance repeats this curve.
    ActiveName = item.Name;
    return &item;
  }
  for (const Item& item : items) {
    if (item.Name == ActiveName) return &item;
  }
  return nullptr;
}

void Turntable::start(const Curve& curve, float fullAngle, float perFanAngle, float overshoot) {
  // Returning before any change lets a turn that is under way go on.
  if (curve.keys().size() < 2 || !Target) return;
  mAniCurve = curve;
  mAniTotalTime = curve.keys().back().time;
  mRotatingTime = 0;
  mStartAngle = Target->localEuler().z;
  // With 1080 full degrees, sectors of 22.5, no offset and StopIdx 3, this is 1080 - 45 = 1035,
  // and the wheel ends at -1035.
  mRotatingTotalAngle = fullAngle - (StopOffsetAngle + perFanAngle * (StopIdx - 1));
  overshoot_ = overshoot;
  mIsRotating = true;
}

void Turntable::SetInitAngle(float angle) {
  if (Target) Target->setLocalEuler({Vec2(Target->localEuler()), angle});
}

void Turntable::onUpdate() {
  // The flag is taken only while the wheel rests; set during a turn, it waits and starts the next
  // one.
  if (!mIsRotating && std::exchange(StartPlay, false)) playByFlag();
  if (!mIsRotating) return;
  mRotatingTime += engine::clock().frameTime();
  if (mRotatingTime < mAniTotalTime) {
    const float way = mAniCurve.evaluate(mRotatingTime);
    // From 90 degrees and with a total of 1035, half way gives 90 - 0.5 * 1125 = -472.5, and 1
    // gives -1035. Beyond 1 the scale changes to overshoot_: 1.02 with 10 adds another -0.2.
    SetInitAngle(way <= 1 ? mStartAngle - way * (mRotatingTotalAngle + mStartAngle)
                          : -mRotatingTotalAngle - (way - 1) * overshoot_);
    return;
  }
  // Cleared before the callback, so that a Play called from there isn't undone and IsRotating is
  // already false.
  mIsRotating = false;
  SetInitAngle(-mRotatingTotalAngle);
  OnRotatingEnd(&object());
}

// --- The kinds ---

void TurntableRotatingAni::Play(bool useRandomCurve) {
  if (auto* item = choose(AniCurveList, useRandomCurve)) {
    start(item->AniCurve, BasicRotationAngle, kPerFanAngle, FreezeBouncingScale);
  }
}

void TurntableRotatingAni_V2::Play(bool useRandomCurve) {
  if (auto* item = choose(AniCurveList, useRandomCurve)) {
    start(item->AniCurve, 360.f * item->BasicRotationLaps, PerFanAngle, item->FreezeBouncingScale);
  }
}

void TurntableRotatingAni_V2::Stop(bool resetLocalEulerAngles) {
  stop();
  if (resetLocalEulerAngles && Target) Target->setLocalEuler(Vec3(0));
}

// --- Descriptions ---

void Turntable::describe(Class<Turntable>& c) {
  c.name("Turntable").base<Component>();
  c.fields<&Turntable::Target, &Turntable::ActiveName, &Turntable::StopIdx,
           &Turntable::StopOffsetAngle, &Turntable::StartPlay>();
  c.field<&Turntable::OnRotatingEnd>().stored(false);
  c.method<&Turntable::Play>();
  c.property<&Turntable::IsRotating>();
  c.method<&Turntable::SetInitAngle>();
}

void TurntableRotatingAni::AnimationCurveItem::describe(Class<AnimationCurveItem>& c) {
  c.name("TurntableRotatingAni.AnimationCurveItem").constructor<>();
  c.fields<&AnimationCurveItem::Name, &AnimationCurveItem::AniCurve>();
}

void TurntableRotatingAni::describe(Class<TurntableRotatingAni>& c) {
  c.name("TurntableRotatingAni").base<Turntable>();
  c.fields<&TurntableRotatingAni::kPerFanAngle, &TurntableRotatingAni::AniCurveList,
           &TurntableRotatingAni::BasicRotationAngle, &TurntableRotatingAni::FreezeBouncingScale>();
}

void TurntableRotatingAni_V2::AnimationCurveItem::describe(Class<AnimationCurveItem>& c) {
  c.name("TurntableRotatingAni_V2.AnimationCurveItem").constructor<>();
  c.fields<&AnimationCurveItem::Name, &AnimationCurveItem::AniCurve,
           &AnimationCurveItem::BasicRotationLaps, &AnimationCurveItem::FreezeBouncingScale>();
}

void TurntableRotatingAni_V2::describe(Class<TurntableRotatingAni_V2>& c) {
  c.name("TurntableRotatingAni_V2").base<Turntable>();
  c.fields<&TurntableRotatingAni_V2::PerFanAngle, &TurntableRotatingAni_V2::AniCurveList,
           &TurntableRotatingAni_V2::UseRandomCurve>();
  c.method<&TurntableRotatingAni_V2::Stop>();
}

}  // namespace kvrn
