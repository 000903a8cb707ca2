/*
 * Small components that start, restart or fade the skeleton beside them. Two replay its own
 * animation when enabled, one directly on its tracks and one through SkelanManager. The clip
 * control writes events into the clips of a state machine, and the start events come back to it as
 * calls that set an animation on track 0. The alpha fitter looks up its skeleton on creation, then
 * works out its alpha in each late update and after mesh rebuilds.
 */
#include "media/timeline/skeleton_parts.h"

#include "core/global_switch_manager.h"
#include "engine/animation/canvas_skeleton.h"
#include "engine/animation/state_machine.h"
#include "engine/animation/world_skeleton.h"
#include "engine/base/text.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/fade_group.h"
#include "media/timeline/skelan_manager.h"
#include "ui/controls/head_reel.h"

namespace kvrn {

void SkeletonAnimationRestart::onEnabled() {
  const AnySkeleton part(object(), AnySkeleton::Place::On);
  // Looping is switched off before the check for data, so a skeleton that has none yet still gets
  // the setting.
  if (part.world) part.world->setLoops(false);
  if (part.canvas) part.canvas->setStartingLoops(false);
  if (!part) return;
  const std::string name = part.world ? part.world->animation() : part.canvas->startingAnimation();
  if (name.empty()) return;
  // Without a default mix the animation starts at once instead of blending out of what track 0
  // played before.
  part.tracks()->defaultMix = 0;
  part.tracks()->set(0, name, false);
}

void SkelanVisiblePlay::onEnabled() {
  if (!skeletonAnimation) skeletonAnimation = object().get<WorldSkeleton>();
  // The skeleton in the scene goes first and ends the method; the one on a canvas is tried only
  // when there is none.
  if (skeletonAnimation) {
    const std::string name = skeletonAnimation->animation();
    return SkelanManager::SetAnimationName_Child(&skeletonAnimation->object(), name, false, 0);
  }
  if (auto* part = object().get<CanvasSkeleton>()) {
    const std::string name = part->startingAnimation();
    SkelanManager::SetAnimationName_Child(&object(), name, false, 0);
  }
}

// --- SkeletonGraphicAnimatorControl ---

// The clips are shared: each gets its events once.
void SkeletonGraphicAnimatorControl::onStarted() {
  const auto* machine = object().get<StateMachine>();
  if (!machine || !machine->graph()) return;
  const std::string start = "OnAnimationStart", end = "OnAnimationEnd";
  for (auto& clip : machine->graph()->clips()) {
    const auto& events = clip->events();
    // The start event marks a clip as done, so another control on the same graph adds nothing to
    // it.
    if (std::ranges::any_of(events, [&](auto& event) { return event.method == start; })) continue;
    const bool loops = clip->wrapMode == WrapMode::Loop;
    // A looping clip called walk carries "walk,1", any other wrap mode gives "walk,0";
    // OnAnimationStart splits this into the name and the loop flag.
    clip->addEvent({.time = 0, .method = start, .text = clip->name() + (loops ? ",1" : ",0")});
    clip->addEvent({.time = clip->length(), .method = end, .text = clip->name()});
  }
}

void SkeletonGraphicAnimatorControl::OnAnimationStart(const std::string& param) {
  const auto parts = split(param, ",");
  auto* skeleton = object().get<CanvasSkeleton>();
  if (!skeleton || !skeleton->tracks()) return;
  skeleton->tracks()->set(0, parts[0], parts.size() > 1 && parts[1] == "1");
}

// --- SkeletonInheritedAlphaFitter ---

void SkeletonInheritedAlphaFitter::onCreated() {
  const AnySkeleton part(object(), AnySkeleton::Place::On);
  mSkeletonAnimation = part.world;
  mSkeletonGraphic = part.canvas;
}

void SkeletonInheritedAlphaFitter::onEnabled() {
  // The fitter puts the inherited alpha into the colour itself, so the fading of the draw slot is
  // off while it is enabled and comes back in onDisabled.
  if (mSkeletonGraphic) mSkeletonGraphic->drawSlot().setFades(false);
  if (!mSkeletonAnimation) return;
  // The listener holds a Ref and checks it, since the skeleton may signal after this component is
  // gone.
  listener_ = mSkeletonAnimation->meshRebuilt.add([self = Ref(this)] {
    if (self) self->MultipleInheritedAlpha();
  });
}

void SkeletonInheritedAlphaFitter::onDisabled() {
  if (mSkeletonGraphic) mSkeletonGraphic->drawSlot().setFades(true);
  if (mSkeletonAnimation) mSkeletonAnimation->meshRebuilt.remove(listener_);
}

void SkeletonInheritedAlphaFitter::MultipleInheritedAlpha() {
  if (!GlobalSwitchManager::TURN_ON_SKELAN_UPGRADE || !Canvas::above(transform())) return;
  const float inherited = FadeGroup::at(transform()).alpha;
  // Full alpha stays 1, anything lower is multiplied: with a factor of 0.5, an inherited 0.8
  // becomes 0.4.
  const float alpha = inherited < 1 ? inherited * AlphaMultipleFactor : 1;
  if (mSkeletonGraphic) mSkeletonGraphic->setColor(Color(alpha, alpha, alpha, alpha));
  auto* renderer = mSkeletonAnimation ? object().get<Renderer>() : nullptr;
  if (renderer) renderer->overrides.setNumber("_InheritedAlpha", alpha);
}

void SkeletonInheritedAlphaFitter::TryAddSkeletonInheritedAlphaFitterComp(SceneObject* go) {
  if (!GlobalSwitchManager::TURN_ON_SKELAN_UPGRADE || !go || isDoomed(go)) return;
  // The former follower goes first, so that two components don't both drive the alpha; getOrAdd
  // makes repeated calls harmless.
  if (auto* former = go->get<AutoChangeDynamicHeadAlpha>()) destroy(former);
  go->getOrAdd<SkeletonInheritedAlphaFitter>();
}

// --- Descriptions ---

void SkeletonAnimationRestart::describe(Class<SkeletonAnimationRestart>& c) {
  c.name("SkeletonAnimationRestart").base<Component>();
}

void SkelanVisiblePlay::describe(Class<SkelanVisiblePlay>& c) {
  c.name("SkelanVisiblePlay").base<Component>();
  c.field<&SkelanVisiblePlay::skeletonAnimation>();
}

void SkeletonGraphicAnimatorControl::describe(Class<SkeletonGraphicAnimatorControl>& c) {
  c.name("SkeletonGraphicAnimatorControl").base<Component>();
  c.methods<&SkeletonGraphicAnimatorControl::OnAnimationStart,
            &SkeletonGraphicAnimatorControl::OnAnimationEnd>();
}

void SkeletonInheritedAlphaFitter::describe(Class<SkeletonInheritedAlphaFitter>& c) {
  using F = SkeletonInheritedAlphaFitter;
  c.name("SkeletonInheritedAlphaFitter").base<Component>();
  c.field<&F::AlphaMultipleFactor>();
  c.methods<&F::MultipleInheritedAlpha, &F::TryAddSkeletonInheritedAlphaFitterComp>();
}

}  // namespace kvrn
