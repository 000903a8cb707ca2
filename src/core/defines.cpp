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

void Constants::describe(Class<Constants>& c) {
  c.name("Constants");
  c.field<&Constants::MaxVoiceRecordDuration>();
}

}  // namespace kvrn
