/*
 * Adds up what the fade groups at and above an object say, and tells listeners below when a group
 * comes, goes or changes its interactable flag. The sum is worked out anew at each question, so
 * there is no stored result to keep up to date.
 */
#include "engine/canvas/fade_group.h"

#include "engine/base/log.h"
#include "engine/base/scalars.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/scene_object.h"

namespace engine {

// Tells nobody: DrawList::findFades() compares the alphas whenever batches are asked for.
void FadeGroup::setAlpha(float alpha) { alpha_ = clamp01(alpha); }

void FadeGroup::setInteractable(bool interactable) {
  if (std::exchange(interactable_, interactable) != interactable && isActive()) tellBelow();
}

FadeGroup::Sum FadeGroup::at(const Transform& place) {
  Sum sum;
  for (const Transform* t = &place; t; t = t->parent()) {
    for (Component* component : t->object().components()) {
      if (!component || !component->enabled()) continue;
      if (&component->classInfo() != &classOf<FadeGroup>()) continue;
      auto& group = static_cast<FadeGroup&>(*component);
      sum.alpha *= group.alpha_;
      sum.interactable &= group.interactable_;
      sum.blocksRaycasts &= group.blocksRaycasts_;
    }
  }
  return sum;
}

void FadeGroup::onEnabled() {
  // A DrawList holds only active groups, so it has to collect again.
  Canvas::treeChanged(transform());
  tellBelow();
}

void FadeGroup::onDisabled() {
  Canvas::treeChanged(transform());
  tellBelow();
}

// Listeners get no values and have to ask at() themselves.
void FadeGroup::tellBelow() {
  for (Listener* listener : object().getAllBelow<Listener>()) {
    guarded(object(), [&] { listener->onGroupChanged(); });
  }
}

void FadeGroup::describe(Class<FadeGroup>& c) {
  c.name("FadeGroup").base<Component>();
  c.property<&FadeGroup::alpha, &FadeGroup::setAlpha>().stored();
  c.property<&FadeGroup::interactable, &FadeGroup::setInteractable>().stored();
  c.property<&FadeGroup::blocksRaycasts, &FadeGroup::setBlocksRaycasts>().stored();
}

void FadeGroup::Listener::describe(Class<Listener>& c) { c.name("FadeGroupListener"); }

}  // namespace engine
