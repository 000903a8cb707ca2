/*
 * Switches the components of one class on or off by the name of the class, and describes the
 * switches so that scripts can reach them by name. The switches themselves are static values in
 * the header; no function here reads them, so setting one does not enable or disable any component
 * by itself.
 */
#include "core/global_switch_manager.h"

#include "engine/scene/scene_object.h"

namespace kvrn {

void GlobalSwitchManager::SetAllComponentsEnable(const std::string& compName, bool isEnabled) {
  // The name is looked up before any component is touched, so an unknown one changes nothing.
  auto found = findComponents(ClassInfo::find(compName));
  // What one of them does meanwhile may destroy others.
  for (auto& component : std::vector<Ref<Component>>(found.begin(), found.end())) {
    // The copied list holds references. One whose component was destroyed by an earlier setEnabled
    // tests false here and is passed over, where a plain pointer would dangle.
    if (component) component->setEnabled(isEnabled);
  }
}

void GlobalSwitchManager::describe(Class<GlobalSwitchManager>& c) {
  c.name("GlobalSwitchManager");
  // This list is kept by hand. A switch added to the struct stays out of the description until its
  // address is added here as well, and one that is renamed or removed there has to be changed here
  // too, or this no longer compiles.
  c.fields<&GlobalSwitchManager::TURN_ON_PROFILER_SWITCHER,
           &GlobalSwitchManager::TURN_ON_PROFILER_SAMPLE,
           &GlobalSwitchManager::TURN_ON_MODULE_BANKLOAD_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_MEDAL_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_HEADIMAGE_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_VIP_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_HEADFRAME_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_HEADFRAMEEFFECT_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_HEADCOMP_TITLE_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_UILOAD_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_UIINITIALIZE_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_MATERIAL_LOAD_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_SPRITE_LOAD_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_FX_LOAD_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_STORY_RENDERSCENE_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_RENDERSCENE_SWITCHER,
           &GlobalSwitchManager::TURN_ON_MODULE_FINGERGESTURE_SWITCHER,
           &GlobalSwitchManager::TURN_ON_UI_MESHEFFECT_SWITCHER,
           &GlobalSwitchManager::TURN_ON_UI_MIRROREFFECT_SWITCHER,
           &GlobalSwitchManager::TURN_ON_UI_TEXTFONTSIZEFITTER_SWITCHER,
           &GlobalSwitchManager::TURN_ON_UI_TEXTSPACEREPLACEMENT_SWITCHER,
           &GlobalSwitchManager::TURN_ON_UI_CHARACTERSPACING_SWITCHER,
           &GlobalSwitchManager::TURN_ON_UI_OUTLINEOPT_SWITCHER,
           &GlobalSwitchManager::TURN_ON_UI_OUTLINEOPTSHADOW_SWITCHER,
           &GlobalSwitchManager::TURN_ON_UI_THICKOUTLINEOPT_SWITCHER,
           &GlobalSwitchManager::TURN_ON_UI_THICKOUTLINEOPTSHADOW_SWITCHER,
           &GlobalSwitchManager::RICH_TEXT_FIX, &GlobalSwitchManager::PARENT_FIND_OPT,
           &GlobalSwitchManager::GUIDE_RAYCAST_CENTER_FIX,
           &GlobalSwitchManager::TURN_ON_OnApplicationFocus,
           &GlobalSwitchManager::TURN_ON_OnApplicationPause,
           &GlobalSwitchManager::TURN_ON_OnApplicationQuit,
           &GlobalSwitchManager::TURN_ON_SKELAN_UPGRADE,
           &GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER,
           &GlobalSwitchManager::LoadResDelayFrameCount>();
  c.method<&GlobalSwitchManager::SetAllComponentsEnable>();
}

}  // namespace kvrn
