/*
 * Turns an object by tweens that start one another: each idle turn begins the next when it
 * completes, and a whirl ends in idling. Idle and Rotate first kill the tweens of the transform,
 * since added turns would otherwise pile up.
 */
#include "ui/motion/random_rotate.h"

#include "engine/device/input.h"
#include "engine/frame/transform_tweens.h"

namespace kvrn {

void RandomRotate::Idle() {
  StopRotate();
  IdleRotate();
}

void RandomRotate::IdleRotate() {
  // One second long, so the angle is also the speed: at 30 a full circle takes 12 turns.
  const Ref<Tween> turn =
      tweenRotation(transform(), {0, IdleRotateSpeed, 0}, 1, RotateMode::AddAboutWorld);
  // An even speed hides the seam between two turns.
  turn->setEase(ease::Linear);
  turn->onComplete([self = Ref(this)] {
    if (self) self->IdleRotate();
  });
}

void RandomRotate::Rotate() {
  StopRotate();
  const Ref<Tween> turn =
      tweenRotation(transform(), rotateAngles, singleRotateTime, RotateMode::AddAboutWorld);
  turn->setEase(rotateEase);
  turn->onComplete([self = Ref(this)] {
    if (self) self->Idle();
  });
  transform().setLocalScale(Vec3(0.7f));
  tweenScale(transform(), scale, singleScaleTime)->setEase(scaleEase);
}

void RandomRotate::StopRotate() { killTweens(transform()); }

void RandomRotate::onUpdate() {
  if (Input::keyUp(Key::Space)) Rotate();
  if (Input::keyUp(Key::KeypadEnter)) Idle();
}

void RandomRotate::describe(Class<RandomRotate>& c) {
  c.name("RandomRotate").base<Component>();
  c.fields<&RandomRotate::singleRotateTime, &RandomRotate::rotateAngles,
           &RandomRotate::singleScaleTime, &RandomRotate::rotateEase, &RandomRotate::scale,
           &RandomRotate::scaleEase, &RandomRotate::IdleRotateSpeed>();
  c.methods<&RandomRotate::Idle, &RandomRotate::IdleRotate, &RandomRotate::Rotate,
            &RandomRotate::StopRotate>();
}

}  // namespace kvrn
