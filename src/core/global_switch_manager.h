// Switches for parts of the client. Scripts may turn them at run time.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// The values are static, so there is one set for the whole client and no object to make or pass
// around. Setting one notifies nobody: code sees the new value the next time it reads the switch,
// and what was built under the old value stays as it is. The fields are plain and not atomic, so a
// write must not run alongside a read on another thread.
struct GlobalSwitchManager {
  static void describe(Class<GlobalSwitchManager>& c);

  static inline bool TURN_ON_PROFILER_SWITCHER = false;
  static inline bool TURN_ON_PROFILER_SAMPLE = false;
  static inline bool TURN_ON_MODULE_BANKLOAD_SWITCHER = true;
  // This switch and the HEADCOMP ones below are separate values. Turning this one off leaves the
  // others on, so code that depends on both has to read both.
  static inline bool TURN_ON_MODULE_HEADCOMP_SWITCHER = true;
  static inline bool TURN_ON_MODULE_HEADCOMP_MEDAL_SWITCHER = true;
  static inline bool TURN_ON_MODULE_HEADCOMP_HEADIMAGE_SWITCHER = true;
  static inline bool TURN_ON_MODULE_HEADCOMP_VIP_SWITCHER = true;
  static inline bool TURN_ON_MODULE_HEADCOMP_HEADFRAME_SWITCHER = true;
  static inline bool TURN_ON_MODULE_HEADCOMP_HEADFRAMEEFFECT_SWITCHER = true;
  static inline bool TURN_ON_MODULE_HEADCOMP_TITLE_SWITCHER = true;
  static inline bool TURN_ON_MODULE_UILOAD_SWITCHER = true;
  static inline bool TURN_ON_MODULE_UIINITIALIZE_SWITCHER = true;
  static inline bool TURN_ON_MODULE_MATERIAL_LOAD_SWITCHER = true;
  static inline bool TURN_ON_MODULE_SPRITE_LOAD_SWITCHER = true;
  static inline bool TURN_ON_MODULE_FX_LOAD_SWITCHER = true;
  static inline bool TURN_ON_MODULE_STORY_RENDERSCENE_SWITCHER = true;
  static inline bool TURN_ON_MODULE_RENDERSCENE_SWITCHER = true;
  static inline bool TURN_ON_MODULE_FINGERGESTURE_SWITCHER = true;
  static inline bool TURN_ON_UI_MESHEFFECT_SWITCHER = true;
  static inline bool TURN_ON_UI_MIRROREFFECT_SWITCHER = true;
  static inline bool TURN_ON_UI_TEXTFONTSIZEFITTER_SWITCHER = true;
  static inline bool TURN_ON_UI_TEXTSPACEREPLACEMENT_SWITCHER = true;
  static inline bool TURN_ON_UI_CHARACTERSPACING_SWITCHER = true;
  // The four OUTLINEOPT switches do not follow one another either.
  static inline bool TURN_ON_UI_OUTLINEOPT_SWITCHER = true;
  static inline bool TURN_ON_UI_OUTLINEOPTSHADOW_SWITCHER = true;
  static inline bool TURN_ON_UI_THICKOUTLINEOPT_SWITCHER = true;
  static inline bool TURN_ON_UI_THICKOUTLINEOPTSHADOW_SWITCHER = true;
  static inline bool RICH_TEXT_FIX = true;
  static inline bool PARENT_FIND_OPT = true;
  static inline bool GUIDE_RAYCAST_CENTER_FIX = true;
  static inline bool TURN_ON_OnApplicationFocus = true;
  static inline bool TURN_ON_OnApplicationPause = true;
  static inline bool TURN_ON_OnApplicationQuit = true;
  static inline bool TURN_ON_SKELAN_UPGRADE = true;
  // Starts off, like the two profiler switches and unlike the other flags.
  static inline bool ENABLE_NEW_POOL_MANAGER = false;
  // No range is enforced: a negative number is stored as it is.
  static inline int32_t LoadResDelayFrameCount = 0;

  // Enables or disables every living component of the class with that name. Throws for an unknown
  // one.
  static void SetAllComponentsEnable(const std::string& compName, bool isEnabled);
};

}  // namespace kvrn
