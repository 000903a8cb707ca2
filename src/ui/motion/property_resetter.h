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

    std::optional<Vec3> saved;  // an alpha is its x
  };

  std::string GroupName;
  std::vector<PropertyResetterItem> PropertyResetters;

  void SaveAllDefaultData(EnumPropertySaveTime time);
  void SaveAllCustomDefaultData() { SaveAllDefaultData(EnumPropertySaveTime::OnCustom); }
  // Of that type; below 0 all. False when one of them had nothing saved, or no place for it.
  bool ResetPropertyData(int32_t propertySaveType);

  void onCreated() override { SaveAllDefaultData(EnumPropertySaveTime::OnAwake); }
  void onStarted() override { SaveAllDefaultData(EnumPropertySaveTime::OnStart); }
  void onEnabled() override { SaveAllDefaultData(EnumPropertySaveTime::OnEnable); }
  void onDisabled() override { SaveAllDefaultData(EnumPropertySaveTime::OnDisable); }
};

}  // namespace kvrn
