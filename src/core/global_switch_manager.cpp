#include "core/global_switch_manager.h"

#include "engine/scene/scene_object.h"

namespace kvrn {

void GlobalSwitchManager::SetAllComponentsEnable(const std::string& compName, bool isEnabled) {
  auto found = findComponents(ClassInfo::find(compName));
  // What one of them does meanwhile may destroy others.
  for (auto& component : std::vector<Ref<Component>>(found.begin(), found.end())) {
    if (component) component->setEnabled(isEnabled);
  }
}

void GlobalSwitchManager::describe(Class<GlobalSwitchManager>& c) {
  c.name("GlobalSwitchManager");
  c.field<&GlobalSwitchManager::TURN_ON_PROFILER_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_PROFILER_SAMPLE>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_BANKLOAD_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_MEDAL_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_HEADIMAGE_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_VIP_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_HEADFRAME_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_HEADFRAMEEFFECT_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_TITLE_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_UILOAD_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_UIINITIALIZE_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_MATERIAL_LOAD_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_SPRITE_LOAD_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_FX_LOAD_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_STORY_RENDERSCENE_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_RENDERSCENE_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_MODULE_FINGERGESTURE_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_UI_MESHEFFECT_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_UI_MIRROREFFECT_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_UI_TEXTFONTSIZEFITTER_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_UI_TEXTSPACEREPLACEMENT_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_UI_CHARACTERSPACING_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_UI_OUTLINEOPT_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_UI_OUTLINEOPTSHADOW_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_UI_THICKOUTLINEOPT_SWITCHER>();
  c.field<&GlobalSwitchManager::TURN_ON_UI_THICKOUTLINEOPTSHADOW_SWITCHER>();
  c.field<&GlobalSwitchManager::RICH_TEXT_FIX>();
  c.field<&GlobalSwitchManager::PARENT_FIND_OPT>();
  c.field<&GlobalSwitchManager::GUIDE_RAYCAST_CENTER_FIX>();
  c.field<&GlobalSwitchManager::TURN_ON_OnApplicationFocus>();
  c.field<&GlobalSwitchManager::TURN_ON_OnApplicationPause>();
  c.field<&GlobalSwitchManager::TURN_ON_OnApplicationQuit>();
  c.field<&GlobalSwitchManager::TURN_ON_SKELAN_UPGRADE>();
  c.field<&GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER>();
  c.field<&GlobalSwitchManager::LoadResDelayFrameCount>();
  c.method<&GlobalSwitchManager::SetAllComponentsEnable>();
}

}  // namespace kvrn
