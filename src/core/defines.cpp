/*
 * Publishes the layers, tags, settings and limits by name, and looks up types that were registered
 * under a name. Each describe lists its members one by one, so a constant added to the header
 * stays unknown by name until it's added here as well. The type lookup reads the map that
 * AddClassType fills, so a type has to be registered before it's asked for.
 */
#include "core/defines.h"

namespace kvrn {

const ClassInfo* SomeClassDefine::GetClassType(const std::string& name) {
  // find leaves the map as it is, whereas operator[] would add an empty entry for each unknown
  // name.
  auto found = types.find(name);
  return found == types.end() ? nullptr : found->second;
}

void LayerDefine::describe(Class<LayerDefine>& c) {
  c.name("LayerDefine");
  c.fields<&LayerDefine::Default, &LayerDefine::TransparentFX, &LayerDefine::IgnoreRaycast,
           &LayerDefine::UI, &LayerDefine::Effect_3D, &LayerDefine::Effect_OutlineLight,
           &LayerDefine::ModelForQGUI_3D, &LayerDefine::Text_3D, &LayerDefine::Terrain,
           &LayerDefine::MainPlayer, &LayerDefine::UIFX, &LayerDefine::CustomUI,
           &LayerDefine::UIAlways, &LayerDefine::AR, &LayerDefine::AppLayer3,
           &LayerDefine::AppLayer4, &LayerDefine::AppLayer5, &LayerDefine::AppLayer6,
           &LayerDefine::AppLayer7, &LayerDefine::AppLayer8, &LayerDefine::AppLayer10>();
}

void SomeClassDefine::describe(Class<SomeClassDefine>& c) {
  c.name("SomeClassDefine");
  // The map isn't listed, so these methods are the only way to it by name.
  c.methods<&SomeClassDefine::InitClassDefine, &SomeClassDefine::AddClassType,
            &SomeClassDefine::GetClassType>();
}

void SceneTag::describe(Class<SceneTag>& c) {
  c.name("SceneTag");
  c.fields<&SceneTag::UnTag, &SceneTag::IgnoreObj, &SceneTag::More_Important,
           &SceneTag::Most_Important, &SceneTag::KeyScene>();
}

void Setting::describe(Class<Setting>& c) {
  c.name("Setting");
  c.fields<&Setting::eScreenStdWidth, &Setting::eScreenStdHeight, &Setting::TopAnchor,
           &Setting::ChildBoxCollider, &Setting::RenderQueue_Background,
           &Setting::RenderQueue_Geometry, &Setting::RenderQueue_AlphaTest,
           &Setting::RenderQueue_Transparent, &Setting::RenderQueue_Overlay>();
}

void GameConst::describe(Class<GameConst>& c) {
  c.name("GameConst");
  c.fields<&GameConst::ANDROID_ABB_COPY_FILES_SIZE,
           &GameConst::ANDROID_FIRST_LAUNCH_COPY_FILES_SIZE, &GameConst::MINIMUM_SPACE_REQUIRED>();
}

void Constants::describe(Class<Constants>& c) {
  c.name("Constants");
  c.field<&Constants::MaxVoiceRecordDuration>();
}

}  // namespace kvrn
