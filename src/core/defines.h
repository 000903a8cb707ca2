// Names for what scripts and code speak of: layers, types, limits.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// The layers; those from the fifth on are the game's own.
struct LayerDefine {
  static void describe(Class<LayerDefine>& c);

  // The first four pass only a name, while the layers from Effect_3D on pass their number too. All
  // are set by calls at run time, so they can't serve as case labels.
  static inline int32_t Default = layerNumber("Default");
  static inline int32_t TransparentFX = layerNumber("TransparentFX");
  // The layer's name has a space that the member's name lacks; searches by name need the text
  // given here.
  static inline int32_t IgnoreRaycast = layerNumber("Ignore Raycast");
  static inline int32_t UI = layerNumber("UI");
  // The numbers run from 4 to 20, and each may be given only once, or two members would mean the
  // same layer.
  static inline int32_t Effect_3D = nameLayer(4, "3D Effect");
  static inline int32_t Effect_OutlineLight = nameLayer(5, "OutlineLight");
  static inline int32_t ModelForQGUI_3D = nameLayer(6, "3D Model For QGUI");
  static inline int32_t Text_3D = nameLayer(7, "3D Text");
  static inline int32_t Terrain = nameLayer(8, "Terrain");
  static inline int32_t MainPlayer = nameLayer(9, "MainPlayer");
  static inline int32_t UIFX = nameLayer(10, "UIFX");
  static inline int32_t CustomUI = nameLayer(11, "CustomUI");
  static inline int32_t UIAlways = nameLayer(12, "UIAlways");
  static inline int32_t AR = nameLayer(13, "AR");
  static inline int32_t AppLayer3 = nameLayer(14, "AppLayer3");
  static inline int32_t AppLayer4 = nameLayer(15, "AppLayer4");
  static inline int32_t AppLayer5 = nameLayer(16, "AppLayer5");
  static inline int32_t AppLayer6 = nameLayer(17, "AppLayer6");
  static inline int32_t AppLayer7 = nameLayer(18, "AppLayer7");
  static inline int32_t AppLayer8 = nameLayer(19, "AppLayer8");
  // Follows AppLayer8 directly, so the number in the name says nothing about the layer's number.
  static inline int32_t AppLayer10 = nameLayer(20, "AppLayer10");
};

// Types by names of the scripts' choice.
class SomeClassDefine {
 public:
  static void describe(Class<SomeClassDefine>& c);

  static void InitClassDefine() {}
  // A name given again gets the new type. Only the pointer is kept, so the ClassInfo has to live
  // as long as it can be looked up.
  static void AddClassType(const std::string& name, const ClassInfo* type) { types[name] = type; }
  // None when unknown.
  static const ClassInfo* GetClassType(const std::string& name);

 private:
  // One map for the whole program, without a lock. Entries can be replaced but not removed.
  static inline std::map<std::string, const ClassInfo*> types;
};

// These are plain character pointers: compare them by their text, since == between two of them
// compares addresses.
struct SceneTag {
  static void describe(Class<SceneTag>& c);

  static constexpr const char* UnTag = "Untagged";
  static constexpr const char* IgnoreObj = "IgnoreObj";
  static constexpr const char* More_Important = "More_Important";
  static constexpr const char* Most_Important = "Most_Important";
  static constexpr const char* KeyScene = "KeyScene";
};

struct Setting {
  static void describe(Class<Setting>& c);

  // The two belong together as 16:9; changing one alone changes the shape.
  static constexpr int32_t eScreenStdWidth = 1920, eScreenStdHeight = 1080;  // what it is made for
  static constexpr const char* TopAnchor = "TopAnchor";
  static constexpr const char* ChildBoxCollider = "ChildBoxCollider";
  // The gaps leave room for values in between: RenderQueue_Geometry + 1 is 2001, still below
  // RenderQueue_AlphaTest.
  static constexpr int32_t RenderQueue_Background = 1000;
  static constexpr int32_t RenderQueue_Geometry = 2000;
  static constexpr int32_t RenderQueue_AlphaTest = 2450;
  static constexpr int32_t RenderQueue_Transparent = 3000;
  static constexpr int32_t RenderQueue_Overlay = 4000;
};

// Megabytes that have to be free before files are copied out of the package.
struct GameConst {
  static void describe(Class<GameConst>& c);

  // Turned into bytes, 200 is 209715200 and fits 32 bits, but from 2048 on the product needs 64.
  static constexpr int32_t ANDROID_ABB_COPY_FILES_SIZE = 200;
  static constexpr int32_t ANDROID_FIRST_LAUNCH_COPY_FILES_SIZE = 100;
  static constexpr int32_t MINIMUM_SPACE_REQUIRED = 200;
};

struct Constants {
  static void describe(Class<Constants>& c);

  static constexpr int32_t MaxVoiceRecordDuration = 30;  // seconds
};

}  // namespace kvrn
