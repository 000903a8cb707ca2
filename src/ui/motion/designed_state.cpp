/*
 * Puts objects into a state that was fixed beforehand. One component sets a list of objects to
 * their noted visibility on request, one passes its own enabling and disabling on to a list of
 * targets, and one notes its own place, rotation and scale on creation and writes them back when
 * it is disabled. The two lists are copied before they are walked, because setActive can run code
 * that changes them.
 */
#include "ui/motion/designed_state.h"

#include "ui/motion/designed_place.h"

namespace kvrn {

// --- DefaultPropertyReset ---

void DefaultPropertyReset::ResetToDefault() {
  const auto bits = static_cast<int32_t>(PropertyTypes);
  // The types are tested as bits: None is 0 and ends here, ActiveSelf is 1 and goes on.
  if (!(bits & static_cast<int32_t>(PropertyType::ActiveSelf))) return;
  const auto items = PropertyItems;  // showing runs hooks
  for (auto& item : items) {
    // An item without an object is passed over, and the others are still set.
    if (item.GameObject) item.GameObject->setActive(item.ActiveSelf);
  }
}

// --- PropertyFollower ---

void PropertyFollower::SetActiveProperty(bool active) {
  using Type = EnumPropertyFollowerType;
  const auto items = PropertyFollowerItems;
  for (auto& item : items) {
    if (!item.TargetTransform || item.PropertyFollowerType == Type::None) continue;
    // Active takes the value as it is, Anti_Active the opposite. With active false and Anti_Active
    // the comparison is false == false, so the target is shown.
    item.TargetTransform->object().setActive(active == (item.PropertyFollowerType == Type::Active));
  }
}

// --- ResetOnDisable ---

void ResetOnDisable::onCreated() {
  const Transform& place = transform();
  // For a widget this is the anchored position, so onDisabled has to write it back through
  // setDesignedPlace: a local position would be counted from somewhere else.
  first_ = {designedPlace(place), place.localRotation(), place.localScale()};
}

void ResetOnDisable::onDisabled() {
  // Each part has its own switch; one that is off keeps whatever value it has when the object is
  // hidden.
  if (_resetPosition) setDesignedPlace(transform(), first_.position);
  if (_resetRotation) transform().setLocalRotation(first_.rotation);
  if (_resetScale) transform().setLocalScale(first_.scale);
}

// --- Descriptions ---

namespace {
using R = DefaultPropertyReset;
using F = PropertyFollower::EnumPropertyFollowerType;
static const Enumeration kinds("DefaultPropertyReset.PropertyType",
                               constants<R::PropertyType::None, R::PropertyType::ActiveSelf>);
static const Enumeration saves("DefaultPropertyReset.PropertySaveType",
                               constants<R::PropertySaveType::Auto, R::PropertySaveType::Custom>);
static const Enumeration follows("PropertyFollower.EnumPropertyFollowerType",
                                 constants<F::None, F::Active, F::Anti_Active>);
}  // namespace

void DefaultPropertyReset::PropertyResetItem::describe(Class<PropertyResetItem>& c) {
  c.name("DefaultPropertyReset.PropertyResetItem").constructor<>();
  c.fields<&PropertyResetItem::GameObject, &PropertyResetItem::ActiveSelf>();
}

void DefaultPropertyReset::describe(Class<DefaultPropertyReset>& c) {
  c.name("DefaultPropertyReset").base<Component>();
  c.fields<&DefaultPropertyReset::PropertyTypes, &DefaultPropertyReset::PropertyItems,
           &DefaultPropertyReset::SaveType>();
  c.method<&DefaultPropertyReset::ResetToDefault>();
}

void PropertyFollower::PropertyFollowerItem::describe(Class<PropertyFollowerItem>& c) {
  c.name("PropertyFollower.PropertyFollowerItem").constructor<>();
  c.fields<&PropertyFollowerItem::PropertyFollowerType, &PropertyFollowerItem::TargetTransform>();
}

void PropertyFollower::describe(Class<PropertyFollower>& c) {
  c.name("PropertyFollower").base<Component>();
  c.field<&PropertyFollower::PropertyFollowerItems>();
  c.method<&PropertyFollower::SetActiveProperty>();
}

void ResetOnDisable::describe(Class<ResetOnDisable>& c) {
  c.name("ResetOnDisable").base<Component>();
  // Only the switches are described. first_ is taken from the transform in onCreated.
  c.fields<&ResetOnDisable::_resetPosition, &ResetOnDisable::_resetRotation,
           &ResetOnDisable::_resetScale>();
}

}  // namespace kvrn
