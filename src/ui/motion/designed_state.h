// Objects that go back to how they were designed, or follow the state of another one.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Shows and hides other objects again as they were designed.
class DefaultPropertyReset final : public Component {
 public:
  static void describe(Class<DefaultPropertyReset>& c);

  enum class PropertyType { None, ActiveSelf };  // bits
  enum class PropertySaveType { Auto, Custom };
  struct PropertyResetItem {
    static void describe(Class<PropertyResetItem>& c);

    Ref<SceneObject> GameObject;
    bool ActiveSelf = false;
  };

  PropertyType PropertyTypes = PropertyType::None;  // what is reset
  std::vector<PropertyResetItem> PropertyItems;
  PropertySaveType SaveType = PropertySaveType::Auto;  // a note for authors

  void ResetToDefault();
};

// Shows other objects together with its own, or in its place.
class PropertyFollower final : public Component {
 public:
  static void describe(Class<PropertyFollower>& c);

  enum class EnumPropertyFollowerType { None, Active, Anti_Active };
  struct PropertyFollowerItem {
    static void describe(Class<PropertyFollowerItem>& c);

    EnumPropertyFollowerType PropertyFollowerType = EnumPropertyFollowerType::None;
    Ref<Transform> TargetTransform;
  };

  std::vector<PropertyFollowerItem> PropertyFollowerItems;

  void SetActiveProperty(bool active);

  void onEnabled() override { SetActiveProperty(true); }
  void onDisabled() override { SetActiveProperty(false); }
};

// Puts its own object back where it was created, whenever it is hidden.
class ResetOnDisable final : public Component {
 public:
  static void describe(Class<ResetOnDisable>& c);

  bool _resetPosition = true, _resetRotation = true, _resetScale = true;

  void onCreated() override;
  void onDisabled() override;

 private:
  struct {
    Vec3 position;
    Quat rotation;
    Vec3 scale{1};
  } first_;
};

}  // namespace kvrn
