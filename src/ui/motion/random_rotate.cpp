#include "ui/motion/random_rotate.h"

#include "engine/device/input.h"
#include "engine/frame/transform_tweens.h"

namespace kvrn {

void RandomRotate::Idle() {
  StopRotate();
  IdleRotate();
}

void RandomRotate::IdleRotate() {
  const Ref<Tween> turn =
      tweenRotation(transform(), {0, IdleRotateSpeed, 0}, 1, RotateMode::AddAboutWorld);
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
  c.field<&RandomRotate::singleRotateTime>();
  c.field<&RandomRotate::rotateAngles>();
  c.field<&RandomRotate::singleScaleTime>();
  c.field<&RandomRotate::rotateEase>();
  c.field<&RandomRotate::scale>();
  c.field<&RandomRotate::scaleEase>();
  c.field<&RandomRotate::IdleRotateSpeed>();
  c.method<&RandomRotate::Idle>();
  c.method<&RandomRotate::IdleRotate>();
  c.method<&RandomRotate::Rotate>();
  c.method<&RandomRotate::StopRotate>();
}

}  // namespace kvrn
