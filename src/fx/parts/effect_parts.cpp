/*
 * Plays an effect that is put together from parts. FXComponentLaunch collects the parts on and
 * below its object and starts a routine for each, in which the part waits, moves, hides or sounds
 * by itself. Enabling the launch starts a play, disabling it cleans the parts up and stops their
 * routines. Since parts switch objects on and off too, they use FXComponentLaunch::setActive where
 * the play has to go on. After every wait a routine checks that its component is still there.
 */
#include "fx/parts/effect_parts.h"

#include "app/game_main.h"
#include "core/logger.h"
#include "engine/animation/world_skeleton.h"
#include "engine/base/random.h"
#include "engine/canvas/fade_group.h"
#include "engine/frame/transform_tweens.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/particle_system.h"
#include "media/sound/new_sound_manager.h"
#include "ui/manager/elements.h"
#include "ui/motion/ui_particle_render_dynamic_binding.h"

namespace kvrn {

// --- FXComponentLaunch ---

void FXComponentLaunch::onEnabled() {
  // goesOn_ is set while a part switches this very object through setActive; the play is then
  // running already and must not begin anew.
  if (!goesOn_) PlayFX();
}

void FXComponentLaunch::onDisabled() {
  if (goesOn_) return;
  findComponents();
  // A copy, because ComponentDestroy may lead back into findComponents, which clears the list.
  for (const auto& component : std::vector(components)) {
    if (component) D::guarded([&] { cast<IBaseComponent>(component.get())->ComponentDestroy(); });
  }
  stop();
}

void FXComponentLaunch::PlayFX() {
  object().setActive(true);
  findComponents();
  for (const auto& component : std::vector(components)) {
    // Parts that hid themselves in the last play have to be visible before the new one starts.
    if (auto* part = cast<FXDurationComponent>(component.get())) part->showAgain();
  }
  stop();
  // The routines belong to the main object, so that parts can hide their own objects. A part may
  // also end this play or begin another one.
  const int play = plays_;
  for (const auto& component : std::vector(components)) {
    // A part started earlier in this loop may have destroyed this one, or marked it for
    // destruction.
    if (!component || isDoomed(component.get()) || !GameMain::Inst) continue;
    RoutineHandle routine =
        startRoutine(*GameMain::Inst, cast<IBaseComponent>(component.get())->Trigger());
    // This routine isn't in routines_ yet, so the stop() that raised plays_ couldn't reach it. It
    // has to be ended here, and the remaining parts belong to a play that is over.
    if (play != plays_) return stopRoutine(routine);
    routines_.push_back(std::move(routine));
  }
}

void FXComponentLaunch::setActive(SceneObject& object, bool active) {
  // Only a launch on the same object is shielded. It is held as a Ref, since switching the object
  // runs other code that may destroy it.
  const Ref<FXComponentLaunch> launch = object.get<FXComponentLaunch>();
  if (launch) launch->goesOn_ = true;
  object.setActive(active);
  if (launch) launch->goesOn_ = false;
}

void FXComponentLaunch::findComponents() {
  components.clear();
  // Inactive objects count too, because parts hide their own objects and would otherwise be
  // missing from the next play.
  for (Component* part : object().getAllBelow(classOf<IBaseComponent>(), Search::InactiveToo)) {
    components.emplace_back(part);
  }
}

void FXComponentLaunch::stop() {
  // Raising the number also makes a PlayFX that is still in its loop give up.
  ++plays_;
  // The list is emptied first, so that whatever stopping sets off finds no routine of the old play
  // in it.
  for (auto& routine : std::exchange(routines_, {})) stopRoutine(routine);
}

// --- FXAlphaComponent ---

Routine FXAlphaComponent::sync(Ref<FXAlphaComponent> self) {
  self->canvasGroup = GetComponentFromParent<FadeGroup>(&self->object());
  if (!self->canvasGroup) co_return;
  // The renderers are kept for later plays and looked up again only if none were found.
  if (self->lst.empty()) self->findRenderers();
  // Shown once outside the loop, so that the alpha also arrives with a syncFrameCount of 0.
  self->show(self->canvasGroup->alpha());
  for (int frame = 0; self && self->canvasGroup && frame < self->syncFrameCount; ++frame) {
    self->show(self->canvasGroup->alpha());
    co_await nextFrame();
  }
}

void FXAlphaComponent::findRenderers() {
  auto add = [&](const std::vector<Component*>& parts) {
    for (Component* part : parts) {
      if (auto* renderer = part->object().get<Renderer>()) lst.emplace_back(renderer);
    }
  };
  add(object().getAllBelow(classOf<ParticleSystem>(), Search::InactiveToo));
  add(object().getAllBelow(classOf<SkeletonRenderer>(), Search::InactiveToo));
}

void FXAlphaComponent::show(float alpha) {
  static const ShaderProperty factor = "_CustomAlphaFactor";
  al = alpha;
  for (const auto& renderer : lst) {
    if (!renderer) continue;
    for (const auto& material : renderer->ownMaterials()) {
      // Materials without this property keep their look.
      if (material && material->has(factor)) material->setNumber(factor, alpha);
    }
  }
}

// --- Sound and time ---

Routine FXAudioComponent::play(Ref<FXAudioComponent> self) {
  co_await seconds(self->delay);
  if (self && NewSoundManager::Inst) NewSoundManager::Inst->Motor_PlayerSound(self->soundType);
}

Routine FXDelayActiveComponent::show(Ref<FXDelayActiveComponent> self) {
  // If this object carries the launch itself, a plain setActive would run its onDisabled, which
  // stops all routines of the play, this one included, and the object would never come back.
  FXComponentLaunch::setActive(self->object(), false);
  co_await seconds(self->delay);
  if (self) FXComponentLaunch::setActive(self->object(), true);
}

Routine FXDurationComponent::hide(Ref<FXDurationComponent> self) {
  co_await seconds(self->duration);
  if (!self) co_return;
  // Remembered only if the object was still switched on. One that something else had hidden before
  // isn't brought back by showAgain.
  self->hasHidden_ = self->object().activeSelf();
  // Here the plain call is used: on the object of the launch it ends the whole play.
  self->object().setActive(false);
}

void FXDurationComponent::showAgain() {
  if (std::exchange(hasHidden_, false)) object().setActive(true);
}

// --- Places ---

Routine FXLookAtComponent::turn(Ref<FXLookAtComponent> self) {
  // Equal x counts as left. A target at 3 with a base at 5 gives -2, so the object is turned by
  // 180 degrees.
  const bool isRight = self->targetPos.x - self->basePos.x > 0;
  self->transform().setLocalEuler({0, isRight ? 0 : 180, 0});
  co_return;
}

Routine FXMoveComponent::move(Ref<FXMoveComponent> self) {
  if (!self->controlNode) self->controlNode = &self->transform();
  FXComponentLaunch::setActive(self->controlNode->object(), true);
  for (int i = 0; self && self->controlNode && i < self->repeatTimes; ++i) {
    // Each round ends the tween of the last one and starts over. With a duration of 2 and a
    // repeatInterval of 1, the movement is cut off after half its time.
    self->ComponentDestroy();
    self->controlNode->setLocalPosition(self->startPos);
    self->tweener = tweenLocalPosition(*self->controlNode, self->endPos, self->duration);
    self->tweener->setEase(self->ease);
    self->tweener->setCurve(self->curve);
    co_await seconds(self->repeatInterval);
  }
  // This comes one interval after the last start, whether or not the tween has arrived.
  if (self && self->controlNode) self->controlNode->object().setActive(false);
}

void FXMoveComponent::ComponentDestroy() {
  if (auto running = std::exchange(tweener, nullptr)) running->kill();
}

Routine FXRandomHitComponent::hit(Ref<FXRandomHitComponent> self) {
  // Copies left from an earlier play go first.
  self->ComponentDestroy();
  self->controlNode = self->sourceNode = &self->transform();
  FXComponentLaunch::setActive(self->object(), false);
  co_await seconds(self->delay);
  for (int i = 0; self && i < self->repeatTimes; ++i) {
    // With copy set, each round adds an object and the earlier ones stay where they are; otherwise
    // the same object is moved every time.
    if (self->copy) self->controlNode = self->addCopy();
    if (!self->controlNode) co_return;
    const Vec4 range = self->hitRect;
    Random& random = Random::shared();
    // hitRect holds two ranges, not a corner and a size: (-1, 1, -2, 2) gives an offset between -1
    // and 1 in x and between -2 and 2 in y.
    const Vec3 beside(random.range(range.x, range.y), random.range(range.z, range.w), 0);
    self->controlNode->setLocalPosition(self->targetPos + beside);
    FXComponentLaunch::setActive(self->controlNode->object(), true);
    co_await seconds(self->repeatInterval);
  }
  // This matters when no round has run: with repeatTimes at 0, the object hidden above is shown
  // where it stands.
  if (self && self->controlNode) {
    FXComponentLaunch::setActive(self->controlNode->object(), true);
  }
}

Transform* FXRandomHitComponent::addCopy() {
  // Put under the same parent, so that targetPos means the same place for the copy as for the
  // original.
  SceneObject* added = engine::copy(&object(), transform().parent());
  added->setName("temp");
  added->getOrAdd<UIParticleRenderDynamicBinding>();
  destroy(added->get<FXRandomHitComponent>());  // it never hits by itself
  newLst.emplace_back(&added->transform());
  return &added->transform();
}

void FXRandomHitComponent::ComponentDestroy() {
  for (auto& added : std::exchange(newLst, {})) {
    if (added) destroy(&added->object());
  }
}

Routine FXSelectTopOrLeftComponent::select(Ref<FXSelectTopOrLeftComponent> self) {
  auto* hits = self->object().get<FXRandomHitComponent>();
  if (!hits) co_return;
  // The direction decides, not the distance: a targetPos of (3, 4, 0) has a normalized y of 0.8,
  // which shows the top template for a percent of 0.9 and the left one for 0.5.
  const bool isTop = normalized(hits->targetPos).y <= self->percent;
  if (self->topTemplate) self->topTemplate->setActive(isTop);
  // Switching the first template runs other code, which may have destroyed this component.
  if (self && self->leftTemplate) self->leftTemplate->setActive(!isTop);
}

// --- Descriptions ---

void IBaseComponent::describe(Class<IBaseComponent>& c) {
  c.name("IBaseComponent");
  c.methods<&IBaseComponent::Trigger, &IBaseComponent::ComponentDestroy>();
}

void FXComponentLaunch::describe(Class<FXComponentLaunch>& c) {
  c.name("FXComponentLaunch").base<Component>();
  c.method<&FXComponentLaunch::PlayFX>();
}

void FXAlphaComponent::describe(Class<FXAlphaComponent>& c) {
  c.name("FXAlphaComponent").base<Component>().implements<IBaseComponent>();
  // The group and the renderers aren't listed, as sync finds them by itself.
  c.field<&FXAlphaComponent::syncFrameCount>();
}

void FXAudioComponent::describe(Class<FXAudioComponent>& c) {
  c.name("FXAudioComponent").base<Component>().implements<IBaseComponent>();
  c.fields<&FXAudioComponent::delay, &FXAudioComponent::soundType>();
}

void FXDelayActiveComponent::describe(Class<FXDelayActiveComponent>& c) {
  c.name("FXDelayActiveComponent").base<Component>().implements<IBaseComponent>();
  c.field<&FXDelayActiveComponent::delay>();
}

void FXDurationComponent::describe(Class<FXDurationComponent>& c) {
  c.name("FXDurationComponent").base<Component>().implements<IBaseComponent>();
  c.field<&FXDurationComponent::duration>();
  c.field<&FXDurationComponent::hasHidden_>("hasHidden");
}

void FXLookAtComponent::describe(Class<FXLookAtComponent>& c) {
  c.name("FXLookAtComponent").base<Component>().implements<IBaseComponent>();
  c.fields<&FXLookAtComponent::targetPos, &FXLookAtComponent::basePos>();
  c.methods<&FXLookAtComponent::SetBasePosition, &FXLookAtComponent::SetTargetPosition>();
}

void FXMoveComponent::describe(Class<FXMoveComponent>& c) {
  c.name("FXMoveComponent").base<Component>().implements<IBaseComponent>();
  c.fields<&FXMoveComponent::controlNode, &FXMoveComponent::startPos, &FXMoveComponent::endPos,
           &FXMoveComponent::duration, &FXMoveComponent::repeatInterval,
           &FXMoveComponent::repeatTimes, &FXMoveComponent::ease, &FXMoveComponent::curve>();
}

void FXRandomHitComponent::describe(Class<FXRandomHitComponent>& c) {
  c.name("FXRandomHitComponent").base<Component>().implements<IBaseComponent>();
  c.fields<&FXRandomHitComponent::targetPos, &FXRandomHitComponent::delay,
           &FXRandomHitComponent::repeatInterval, &FXRandomHitComponent::repeatTimes,
           &FXRandomHitComponent::hitRect, &FXRandomHitComponent::copy>();
}

void FXSelectTopOrLeftComponent::describe(Class<FXSelectTopOrLeftComponent>& c) {
  c.name("FXSelectTopOrLeftComponent").base<Component>().implements<IBaseComponent>();
  c.fields<&FXSelectTopOrLeftComponent::topTemplate, &FXSelectTopOrLeftComponent::leftTemplate,
           &FXSelectTopOrLeftComponent::percent>();
}

}  // namespace kvrn
