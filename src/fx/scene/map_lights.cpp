/*
 * Tints map materials and tells shaders about point lights as the player's progress changes.
 * DiffuseLightMgr passes a progress on to its groups, which blend between two colours;
 * PointLightMgr writes places and a colour to global shader values. Both remember the last
 * progress and skip work when it repeats.
 */
#include "fx/scene/map_lights.h"

#include "engine/base/scalars.h"

namespace kvrn {

// --- Diffuse lights ---

void DiffuseLightGroup::keepColors() {
  // Runs from onStarted or from the first LightTrigger, whichever comes first, and has to precede
  // the first tint, or the tint would be kept as the original. An empty material gets white so
  // that both lists stay in step.
  if (!sourceCol.empty()) return;
  for (auto& material : mats) sourceCol.push_back(material ? material->mainColor() : kWhite);
}

void DiffuseLightGroup::LightTrigger(float proccess) {
  // The last progress starts at -1, so the first one from 0 to 1 gets through.
  if (std::exchange(m_Proccess, proccess) == proccess) return;
  keepColors();
  // Without a way between the two it is a step.
  const float way =
      triggerPointEnd == triggerPointStart
          ? proccess > triggerPointStart
          : clamp01((proccess - triggerPointStart) / (triggerPointEnd - triggerPointStart));
  // With the default points 0.66 and 0.8, a progress of 0.73 gives 0.07 / 0.14 = 0.5, half of each
  // colour.
  for (auto& material : mats) {
    if (material) material->setMainColor(lerp(c1, c2, way));
  }
}

void DiffuseLightGroup::onDestroyed() {
  // Materials added after the colours were kept have no original here and are passed over.
  for (size_t i = 0; i < std::min(mats.size(), sourceCol.size()); ++i) {
    if (mats[i]) mats[i]->setMainColor(sourceCol[i]);
  }
}

void DiffuseLightMgr::UpdateDiffuseLight(float proccess) {
  for (auto& light : lights) {
    if (light) light->LightTrigger(proccess);
  }
}

// --- Point lights ---

void PointLightMgr::onStarted() {
  points.clear();
  for (PointLight* point : object().getAllBelow<PointLight>()) points.push_back(point);
  // pVectors has kMostLights places, and findPlaces uses the same index for both lists.
  if (points.size() > kMostLights) points.resize(kMostLights);
  findPlaces();
  globalShaderValues.setColor("_PointColor", kBlack);
}

void PointLightMgr::findPlaces() {
  for (size_t i = 0; i < points.size(); ++i) {
    if (points[i]) pVectors[i] = Vec4(points[i]->transform().position(), 0);
  }
}

void PointLightMgr::UpdatePointLight(float process) {
  const Color color = process > pointTrigger ? pointCol : kBlack;
  // Compared apart from the progress, so a changed pointCol or pointTrigger takes effect even when
  // the progress repeats.
  if (std::exchange(_LastPointCol, color) != color) {
    globalShaderValues.setColor("_PointColor", color);
  }
  if (std::exchange(lastProcess, process) == process) return;
  findPlaces();
  // The whole list is sent, so the number tells how many places belong to lights.
  globalShaderValues.setNumber("_Points_Num", static_cast<float>(points.size()));
  globalShaderValues.setVectors("_Points", pVectors);
}

// --- Descriptions ---

void DiffuseLightGroup::describe(Class<DiffuseLightGroup>& c) {
  c.name("DiffuseLightGroup").base<Component>();
  c.fields<&DiffuseLightGroup::mats, &DiffuseLightGroup::c1, &DiffuseLightGroup::c2,
           &DiffuseLightGroup::triggerPointStart, &DiffuseLightGroup::triggerPointEnd>();
  c.method<&DiffuseLightGroup::LightTrigger>();
}

void DiffuseLightMgr::describe(Class<DiffuseLightMgr>& c) {
  c.name("DiffuseLightMgr").base<Component>();
  c.field<&DiffuseLightMgr::lights>();
  c.method<&DiffuseLightMgr::UpdateDiffuseLight>();
}

void PointLightMgr::describe(Class<PointLightMgr>& c) {
  c.name("PointLightMgr").base<Component>();
  c.fields<&PointLightMgr::pointCol, &PointLightMgr::pointTrigger>();
  c.method<&PointLightMgr::UpdatePointLight>();
}

void LightMapRestore::describe(Class<LightMapRestore>& c) {
  c.name("LightMapRestore").base<Component>();
  c.fields<&LightMapRestore::LightMapIndex, &LightMapRestore::LightMapoffsetAndScale,
           &LightMapRestore::_meshRenderer>();
  c.method<&LightMapRestore::SetRestoreMeshRender>();
}

}  // namespace kvrn
