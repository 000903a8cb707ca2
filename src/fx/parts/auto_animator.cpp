/*
 * Calls a stored function when a named animation clip ends. AddEndEvent stores the function and
 * puts an event at the end of the clip; the event names OnAnimationEnd, which looks the function
 * up by the clip's name, at once or in a posted task. Clips are shared, so a notice may also reach
 * objects that stored no function for it.
 */
#include "fx/parts/auto_animator.h"

#include "core/logger.h"
#include "engine/animation/state_machine.h"
#include "engine/base/scalars.h"
#include "engine/frame/dispatcher.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

void AutoAnimator::AddEndEvent(const std::string& clipName, const Callback<void()>& endCb) {
  // Stored before the search, so the function stays even if the clip isn't found.
  OnEndCbDic[clipName] = endCb;
  Clip* clip = findClip(clipName);
  if (!clip) return;
  const ClipEvent notice{clip->length(), "OnAnimationEnd", clipName};
  // An earlier call, or another object with the same clip, may have added the notice already. A
  // second one would call the function twice at each end.
  const bool isThere = std::ranges::any_of(clip->events(), [&](const ClipEvent& event) {
    return nearlyEqual(event.time, notice.time) && event.method == notice.method &&
           event.text == notice.text;
  });
  if (!isThere) clip->addEvent(notice);
}

Clip* AutoAnimator::findClip(const std::string& clipName) const {
  auto* animator = object().get<StateMachine>();
  const std::string& name = object().name();
  if (!animator) {
    D::LogErrorFormat("GameObject:{0} has no Animator!", name);
    return nullptr;
  }
  if (!animator->graph()) {
    D::LogErrorFormat("Animator:{0} has not runtimeAnimatorController", name);
    return nullptr;
  }
  // If several clips have the name, the last one is taken.
  Clip* found = nullptr;
  for (const auto& clip : animator->graph()->clips()) {
    if (clip && clip->name() == clipName) found = clip;
  }
  if (!found) {
    D::LogErrorFormat("runtimeAnimatorController:{0} has no AnimationClip:{1}", name, clipName);
  }
  return found;
}

void AutoAnimator::OnAnimationEnd(const std::string& clipName) {
  if (!DELAY_OnAnimationEnd_ONE_FRAME) return callEnd(clipName);
  // The task may run after the component is gone, so it holds a reference it can test and its own
  // copy of the name.
  post([self = Ref<AutoAnimator>(this), clipName] {
    if (self) self->callEnd(clipName);
  });
}

void AutoAnimator::callEnd(const std::string& clipName) {
  auto found = OnEndCbDic.find(clipName);
  // Normal for a shared clip, or after ClearEvents.
  if (found == OnEndCbDic.end()) return;
  const Callback<void()> callback = found->second;  // it may clear the others
  callback();
}

void AutoAnimator::describe(Class<AutoAnimator>& c) {
  c.name("AutoAnimator").base<Component>();
  c.field<&AutoAnimator::DELAY_OnAnimationEnd_ONE_FRAME>();
  c.methods<&AutoAnimator::AddEndEvent, &AutoAnimator::ClearEvents,
            &AutoAnimator::OnAnimationEnd>();
}

}  // namespace kvrn
