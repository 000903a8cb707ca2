/*
 * Saves single values of an object, such as its scale or the alpha of its graphic, and writes them
 * back on request. The hooks in the header call SaveAllDefaultData with their own moment, and the
 * items that name that moment are read. Each item picks a pair of functions from one table by its
 * type, and what was read is kept in saved_ under the item itself. ResetPropertyData and
 * SetBySavedValue use the same table to write, so a value must have been saved before it can come
 * back.
 */
#include "ui/motion/property_resetter.h"

#include "engine/canvas/fade_group.h"
#include "engine/canvas/graphic.h"
#include "ui/motion/designed_place.h"

namespace kvrn {

namespace {

// How each type is read, by its number, and written. What is missing reads as none.
struct Property {
  std::optional<Vec3> (*get)(SceneObject&);
  void (*set)(SceneObject&, Vec3);
};

// Made from two member functions of Transform. Every object here has a transform, so these never
// read as none.
template <auto Get, auto Set>
constexpr Property placement{
    [](SceneObject& object) -> std::optional<Vec3> { return (object.transform().*Get)(); },
    [](SceneObject& object, Vec3 value) { (object.transform().*Set)(value); }};

// The number of EnumPropertySaveType is the index, so the order must follow that enum. The first
// entry has no setter; its getter reads none, and SetBySavedValue stops there before it would call
// one.
constexpr Property properties[] = {
    {[](SceneObject&) -> std::optional<Vec3> { return std::nullopt; }, nullptr},
    {[](SceneObject& object) { return std::optional(designedPlace(object.transform())); },
     [](SceneObject& object, Vec3 value) { setDesignedPlace(object.transform(), value); }},
    placement<&Transform::localEuler, &Transform::setLocalEuler>,
    placement<&Transform::localScale, &Transform::setLocalScale>,
    placement<&Transform::position, &Transform::setPosition>,
    placement<&Transform::euler, &Transform::setEuler>,
    {[](SceneObject& object) -> std::optional<Vec3> {
       auto* graphic = object.get<Graphic>();
       return graphic ? std::optional(Vec3(graphic->color().a)) : std::nullopt;
     },
     [](SceneObject& object, Vec3 value) {
       // Not checked for null here: SetBySavedValue calls the getter first and goes on only if it
       // found the component.
       auto* graphic = object.get<Graphic>();
       Color color = graphic->color();
       color.a = value.x;
       graphic->setColor(color);
     }},
    {[](SceneObject& object) -> std::optional<Vec3> {
       auto* group = object.get<FadeGroup>();
       return group ? std::optional(Vec3(group->alpha())) : std::nullopt;
     },
     [](SceneObject& object, Vec3 value) { object.get<FadeGroup>()->setAlpha(value.x); }},
};

// A number outside the table counts as None. A negative one turns into a huge size_t, so -1 ends
// up at entry 0 as well.
const Property& propertyOf(const PropertyResetter::PropertyResetterItem& item) {
  const auto type = static_cast<size_t>(item.PropertySaveType);
  return properties[type < std::size(properties) ? type : 0];
}

}  // namespace

void PropertyResetter::SaveAllDefaultData(EnumPropertySaveTime propertySaveTime) {
  for (auto& item : PropertyResetters) {
    if (item.PropertySaveTime == propertySaveTime) SaveDefaultPropertyData(item);
  }
}

bool PropertyResetter::SaveDefaultPropertyData(const PropertyResetterItem& item) {
  const auto value = propertyOf(item).get(object());
  // The key holds both the moment and the type. LocalScale saved at OnAwake and at OnEnable are
  // thus two values, while saving the same item again replaces its value.
  if (value) saved_[item] = *value;
  return value.has_value();
}

bool PropertyResetter::ResetPropertyData(int32_t propertySaveType) {
  bool all = true;
  // What hears of the changes may change the list.
  const std::vector<PropertyResetterItem> items = PropertyResetters;
  for (auto& item : items) {
    if (propertySaveType < 0 || static_cast<int32_t>(item.PropertySaveType) == propertySaveType) {
      // No short circuit: after one failure the remaining items are still reset. If two items have
      // the same type, the later one in the list has the last word. With no matching item the
      // result stays true.
      all &= SetBySavedValue(item);
    }
  }
  return all;
}

bool PropertyResetter::SetBySavedValue(const PropertyResetterItem& item) {
  const auto saved = saved_.find(item);
  const Property& property = propertyOf(item);
  // The getter runs again because the component may have gone since the value was saved.
  if (saved == saved_.end() || !property.get(object())) return false;
  property.set(object(), saved->second);
  return true;
}

namespace {
using R = PropertyResetter;
static const Enumeration times(
    "PropertyResetter.EnumPropertySaveTime",
    constants<R::EnumPropertySaveTime::None, R::EnumPropertySaveTime::OnAwake,
              R::EnumPropertySaveTime::OnStart, R::EnumPropertySaveTime::OnEnable,
              R::EnumPropertySaveTime::OnDisable, R::EnumPropertySaveTime::OnCustom>);
static const Enumeration types(
    "PropertyResetter.EnumPropertySaveType",
    constants<R::EnumPropertySaveType::None, R::EnumPropertySaveType::LocalPosition,
              R::EnumPropertySaveType::LocalEularAngle, R::EnumPropertySaveType::LocalScale,
              R::EnumPropertySaveType::Position, R::EnumPropertySaveType::EularAngle,
              R::EnumPropertySaveType::GraphicAlpha, R::EnumPropertySaveType::CanvasGroupAlpha>);
}  // namespace

void PropertyResetter::PropertyResetterItem::describe(Class<PropertyResetterItem>& c) {
  c.name("PropertyResetter.PropertyResetterItem");
  c.fields<&PropertyResetterItem::PropertySaveTime, &PropertyResetterItem::PropertySaveType>();
}

void PropertyResetter::describe(Class<PropertyResetter>& c) {
  c.name("PropertyResetter").base<Component>();
  c.fields<&PropertyResetter::GroupName, &PropertyResetter::PropertyResetters>();
  c.methods<&PropertyResetter::SaveAllDefaultData, &PropertyResetter::SaveAllCustomDefaultData,
            &PropertyResetter::ResetPropertyData, &PropertyResetter::SaveDefaultPropertyData,
            &PropertyResetter::SetBySavedValue>();
}

}  // namespace kvrn
