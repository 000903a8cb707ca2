#include "core/defines.h"

namespace kvrn {

const ClassInfo* SomeClassDefine::GetClassType(const std::string& name) {
  auto found = types.find(name);
  return found == types.end() ? nullptr : found->second;
}

void LayerDefine::describe(Class<LayerDefine>& c) {
  c.name("LayerDefine");
  c.field<&LayerDefine::Default>();
  c.field<&LayerDefine::TransparentFX>();
  c.field<&LayerDefine::IgnoreRaycast>();
  c.field<&LayerDefine::UI>();
  c.field<&LayerDefine::Effect_3D>();
  c.field<&LayerDefine::Effect_OutlineLight>();
  c.field<&LayerDefine::ModelForQGUI_3D>();
  c.field<&LayerDefine::Text_3D>();
  c.field<&LayerDefine::Terrain>();
  c.field<&LayerDefine::MainPlayer>();
  c.field<&LayerDefine::UIFX>();
  c.field<&LayerDefine::CustomUI>();
  c.field<&LayerDefine::UIAlways>();
  c.field<&LayerDefine::AR>();
  c.field<&LayerDefine::AppLayer3>();
  c.field<&LayerDefine::AppLayer4>();
  c.field<&LayerDefine::AppLayer5>();
  c.field<&LayerDefine::AppLayer6>();
  c.field<&LayerDefine::AppLayer7>();
  c.field<&LayerDefine::AppLayer8>();
  c.field<&LayerDefine::AppLayer10>();
}

void SomeClassDefine::describe(Class<SomeClassDefine>& c) {
  c.name("SomeClassDefine");
  c.method<&SomeClassDefine::InitClassDefine>();
  c.method<&SomeClassDefine::AddClassType>();
  c.method<&SomeClassDefine::GetClassType>();
}

void SceneTag::describe(Class<SceneTag>& c) {
  c.name("SceneTag");
  c.field<&SceneTag::UnTag>();
  c.field<&SceneTag::IgnoreObj>();
  c.field<&SceneTag::More_Important>();
  c.field<&SceneTag::Most_Important>();
  c.field<&SceneTag::KeyScene>();
}

void Setting::describe(Class<Setting>& c) {
  c.name("Setting");
  c.field<&Setting::eScreenStdWidth>();
  c.field<&Setting::eScreenStdHeight>();
  c.field<&Setting::TopAnchor>();
  c.field<&Setting::ChildBoxCollider>();
  c.field<&Setting::RenderQueue_Background>();
  c.field<&Setting::RenderQueue_Geometry>();
  c.field<&Setting::RenderQueue_AlphaTest>();
  c.field<&Setting::RenderQueue_Transparent>();
  c.field<&Setting::RenderQueue_Overlay>();
}

void GameConst::describe(Class<GameConst>& c) {
  c.name("GameConst");
  c.field<&GameConst::ANDROID_ABB_COPY_FILES_SIZE>();
  c.field<&GameConst::ANDROID_FIRST_LAUNCH_COPY_FILES_SIZE>();
  c.field<&GameConst::MINIMUM_SPACE_REQUIRED>();
}

void Constants::describe(Class<Constants>& c) {
  c.name("Constants");
  c.field<&Constants::MaxVoiceRecordDuration>();
}

}  // namespace kvrn
