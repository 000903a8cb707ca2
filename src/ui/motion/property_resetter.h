// Brings reused widgets back to how they were designed.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Remembers values of its object at some moment and gives them back when asked.
class PropertyResetter final : public Component {
 public:
  static void describe(Class<PropertyResetter>& c);

  enum class EnumPropertySaveTime { None, OnAwake, OnStart, OnEnable, OnDisable, OnCustom };
  enum class EnumPropertySaveType {
    None,
    LocalPosition,
    LocalEularAngle,
    LocalScale,
    Position,
    EularAngle,
    GraphicAlpha,
    CanvasGroupAlpha,
  };
  struct PropertyResetterItem {
    static void describe(Class<PropertyResetterItem>& c);

    EnumPropertySaveTime PropertySaveTime = EnumPropertySaveTime::None;
    EnumPropertySaveType PropertySaveType = EnumPropertySaveType::None;

    auto operator<=>(const PropertyResetterItem&) const = default;
  };

  std::string GroupName;
  std::vector<PropertyResetterItem> PropertyResetters;

  void SaveAllDefaultData(EnumPropertySaveTime propertySaveTime);
  void SaveAllCustomDefaultData() { SaveAllDefaultData(EnumPropertySaveTime::OnCustom); }
  // Of that type; below 0 all. False when one of them had nothing saved, or no place for it.
  bool ResetPropertyData(int32_t propertySaveType);
  // Of one item. False when there is nothing to save it from, or nothing saved.
  bool SaveDefaultPropertyData(const PropertyResetterItem& item);
  bool SetBySavedValue(const PropertyResetterItem& item);

  void onCreated() override { SaveAllDefaultData(EnumPropertySaveTime::OnAwake); }
  void onStarted() override { SaveAllDefaultData(EnumPropertySaveTime::OnStart); }
  void onEnabled() override { SaveAllDefaultData(EnumPropertySaveTime::OnEnable); }
  void onDisabled() override { SaveAllDefaultData(EnumPropertySaveTime::OnDisable); }

 private:
  std::map<PropertyResetterItem, Vec3> saved_;  // an alpha is its x
};

}  // namespace kvrn
