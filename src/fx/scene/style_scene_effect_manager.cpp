/*
 * Recolours the mesh materials below the manager's object from two fixed tables. onCreated fills
 * the tables; SetSceneStyleA picks one by number, walks the renderers and writes the four values
 * of a matching entry into the material's shader properties. The describe functions register the
 * types of the header with the engine, two of which only hold data.
 */
#include "fx/scene/style_scene_effect_manager.h"

#include "engine/render/renderer.h"

namespace kvrn {

void StyleSceneEffectManager::onCreated() {
  // The first manager created keeps Inst; a later one leaves it alone.
  if (!Inst) Inst = this;
  StyleAConfig = {{"Classic01_d_2685", {{0.21f, 0.08f, 0}, 1, {1, 0, 0}, 1}},
                  {"Classic03_d_2685", {{1, 0.13f, 0}, 1, {0.96f, 0.76f, 0.2f}, 1}},
                  {"Classic04_d_2685", {{0.71f, 0.12f, 0}, 1, {1, 0.81f, 0.27f}, 1}}};
  StyleBConfig = {{"Classic01_d_2685", {{0, 0, 0}, 1, {0.6f, 0, 1}, 1}},
                  {"Classic03_d_2685", {{0.46f, 0, 1}, 1, {0.92f, 0.41f, 0.7f}, 1}},
                  {"Classic04_d_2685", {{0.38f, 0.01f, 0.58f}, 1, {0.93f, 0.45f, 0.74f}, 1}}};
}

void StyleSceneEffectManager::SetSceneStyleA(int32_t styleId) {
  // 1 takes StyleAConfig, 2 takes StyleBConfig. With 2, a material whose name contains
  // Classic03_d_2685 gets _ColorA (0.46, 0, 1, 1) and both factors 1.
  if (styleId != 1 && styleId != 2) return;
  const auto& styles = styleId == 1 ? StyleAConfig : StyleBConfig;
  for (auto* renderer : object().getAllBelow<MeshRenderer>()) {
    for (auto& material : renderer->ownMaterials()) {
      if (!material) continue;
      for (auto& [part, style] : styles) {
        // The key may be any part of the name, so a name with something added still matches. The
        // first match in the map's key order is the one used.
        if (material->name().find(part) == std::string::npos) continue;
        material->setVector("_ColorA", Vec4(style.m_ColorA_Color, 1));
        material->setNumber("_ColorAFactor", style.m_ColorA_Factor);
        material->setVector("_ColorB", Vec4(style.m_ColorB_Color, 1));
        material->setNumber("_ColorBFactor", style.m_ColorB_Factor);
        break;
      }
    }
  }
}

// --- Descriptions ---

void StyleSceneConfigData::describe(Class<StyleSceneConfigData>& c) {
  c.name("StyleSceneConfigData").constructor<>();
  c.fields<&StyleSceneConfigData::m_ColorA_Color, &StyleSceneConfigData::m_ColorA_Factor,
           &StyleSceneConfigData::m_ColorB_Color, &StyleSceneConfigData::m_ColorB_Factor>();
}

void StyleSceneEffectManager::describe(Class<StyleSceneEffectManager>& c) {
  c.name("StyleSceneEffectManager").base<Component>();
  c.field<&StyleSceneEffectManager::Inst>();
  // Neither table is stored, since onCreated fills both anew.
  c.field<&StyleSceneEffectManager::StyleAConfig>().stored(false);
  c.field<&StyleSceneEffectManager::StyleBConfig>().stored(false);
  c.method<&StyleSceneEffectManager::SetSceneStyleA>();
}

void CSlotInfo::describe(Class<CSlotInfo>& c) {
  c.name("CSlotInfo").base<Component>();
  c.fields<&CSlotInfo::m_SlotName, &CSlotInfo::m_TransformName>();
}

void CRenderSceneMergedMaterialInfo::describe(Class<CRenderSceneMergedMaterialInfo>& c) {
  c.name("CRenderSceneMergedMaterialInfo").base<Component>();
  c.fields<&CRenderSceneMergedMaterialInfo::m_RectIndex, &CRenderSceneMergedMaterialInfo::m_Color,
           &CRenderSceneMergedMaterialInfo::m_CloneMesh>();
}

}  // namespace kvrn
