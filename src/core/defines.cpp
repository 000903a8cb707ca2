#include "core/defines.h"

namespace kvrn {

const ClassInfo* SomeClassDefine::GetClassType(const std::string& name) {
  auto found = types.find(name);
  return found == types.end() ? nullptr : found->second;
}

void LayerDefine::describe(Class<LayerDefine>& c) {
  c.name("LayerDefine");
  c.field<&LayerDefine::Default>("Default");
  c.field<&LayerDefine::TransparentFX>("TransparentFX");
  c.field<&LayerDefine::IgnoreRaycast>("IgnoreRaycast");
  c.field<&LayerDefine::UI>("UI");
  c.field<&LayerDefine::Effect_3D>("Effect_3D");
  c.field<&LayerDefine::Effect_OutlineLight>("Effect_OutlineLight");
  c.field<&LayerDefine::ModelForQGUI_3D>("ModelForQGUI_3D");
  c.field<&LayerDefine::Text_3D>("Text_3D");
  c.field<&LayerDefine::Terrain>("Terrain");
  c.field<&LayerDefine::MainPlayer>("MainPlayer");
  c.field<&LayerDefine::UIFX>("UIFX");
  c.field<&LayerDefine::CustomUI>("CustomUI");
  c.field<&LayerDefine::UIAlways>("UIAlways");
  c.field<&LayerDefine::AR>("AR");
  c.field<&LayerDefine::AppLayer3>("AppLayer3");
  c.field<&LayerDefine::AppLayer4>("AppLayer4");
  c.field<&LayerDefine::AppLayer5>("AppLayer5");
  c.field<&LayerDefine::AppLayer6>("AppLayer6");
  c.field<&LayerDefine::AppLayer7>("AppLayer7");
  c.field<&LayerDefine::AppLayer8>("AppLayer8");
  c.field<&LayerDefine::AppLayer10>("AppLayer10");
}

void SomeClassDefine::describe(Class<SomeClassDefine>& c) {
  c.name("SomeClassDefine");
  c.method<&SomeClassDefine::InitClassDefine>("InitClassDefine");
  c.method<&SomeClassDefine::AddClassType>("AddClassType");
  c.method<&SomeClassDefine::GetClassType>("GetClassType");
}

void Constants::describe(Class<Constants>& c) {
  c.name("Constants");
  c.field<&Constants::MaxVoiceRecordDuration>("MaxVoiceRecordDuration");
}

}  // namespace kvrn
