// Names for what scripts and code speak of: layers, types, limits.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// The numbers of the layers.
struct LayerDefine {
  static void describe(Class<LayerDefine>& c);

  static inline int32_t Default = layerNumber("Default");
  static inline int32_t TransparentFX = layerNumber("TransparentFX");
  static inline int32_t IgnoreRaycast = layerNumber("Ignore Raycast");
  static inline int32_t UI = layerNumber("UI");
  static inline int32_t Effect_3D = layerNumber("3D Effect");
  static inline int32_t Effect_OutlineLight = layerNumber("OutlineLight");
  static inline int32_t ModelForQGUI_3D = layerNumber("3D Model For QGUI");
  static inline int32_t Text_3D = layerNumber("3D Text");
  static inline int32_t Terrain = layerNumber("Terrain");
  static inline int32_t MainPlayer = layerNumber("MainPlayer");
  static inline int32_t UIFX = layerNumber("UIFX");
  static inline int32_t CustomUI = layerNumber("CustomUI");
  static inline int32_t UIAlways = layerNumber("UIAlways");
  static inline int32_t AR = layerNumber("AR");
  static inline int32_t AppLayer3 = layerNumber("AppLayer3");
  static inline int32_t AppLayer4 = layerNumber("AppLayer4");
  static inline int32_t AppLayer5 = layerNumber("AppLayer5");
  static inline int32_t AppLayer6 = layerNumber("AppLayer6");
  static inline int32_t AppLayer7 = layerNumber("AppLayer7");
  static inline int32_t AppLayer8 = layerNumber("AppLayer8");
  static inline int32_t AppLayer10 = layerNumber("AppLayer10");
};

// Types by names of the scripts' choice.
class SomeClassDefine {
 public:
  static void describe(Class<SomeClassDefine>& c);

  static void InitClassDefine() {}
  static void AddClassType(const std::string& name, const ClassInfo* type) { types[name] = type; }
  // None when unknown.
  static const ClassInfo* GetClassType(const std::string& name);

 private:
  static inline std::map<std::string, const ClassInfo*> types;
};

struct Constants {
  static void describe(Class<Constants>& c);

  static constexpr int32_t MaxVoiceRecordDuration = 30;  // seconds
};

}  // namespace kvrn
