#include "fx/render_object.h"

namespace kvrn {

CRenderObject* CRenderObject::CreateRenderObject(EnumROType, SceneObject* parent,
                                                 const std::string& name, int32_t) {
  SceneObject* object = SceneObject::create(name, parent ? &parent->transform() : nullptr);
  auto* result = object->add<CRenderObject>();
  result->m_LocalTransform = SceneObject::create("LocalTransform", &object->transform());
  return result;
}

void CRenderObject::setLayer(int32_t layer) {
  if (std::exchange(m_Layer, layer) == layer) return;
  for (auto* part : object().getAllBelow<Transform>(Search::InactiveToo)) {
    part->object().setLayer(layer);
  }
}

void CRenderObject::Destroy() { destroy(&object()); }

namespace {
Enumeration types(
    "Kvrn.Engine.EnumROType",
    constants<EnumROType::eCard, EnumROType::eCardAction, EnumROType::eChangeColorModel,
              EnumROType::eGameHallMode, EnumROType::ePlayerModel, EnumROType::eLuckWheel,
              EnumROType::eTreasureBox, EnumROType::eCalcScore, EnumROType::eEarthFx,
              EnumROType::eEffect3D, EnumROType::eTrapModel, EnumROType::eColourReboundModel,
              EnumROType::eCustomModel, EnumROType::eTornado, EnumROType::eBlackHole>);
}

void CRenderObject::describe(Class<CRenderObject>& c) {
  c.name("Kvrn.Engine.CRenderObject").base<Component>();
  c.field<&CRenderObject::m_LocalTransform>();
  c.field<&CRenderObject::m_MainObject>();
  c.property<&CRenderObject::Layer, &CRenderObject::setLayer>();
  c.method<&CRenderObject::CreateRenderObject>();
  c.method<&CRenderObject::Destroy>();
}

}  // namespace kvrn
