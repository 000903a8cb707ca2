// Recolours the materials of a scene in one of two ways.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

struct StyleSceneConfigData {
  static void describe(Class<StyleSceneConfigData>& c);

  Vec3 m_ColorA_Color{0};
  float m_ColorA_Factor = 1;
  Vec3 m_ColorB_Color{0};
  float m_ColorB_Factor = 1;
};

class StyleSceneEffectManager final : public Component {
 public:
  static void describe(Class<StyleSceneEffectManager>& c);

  static inline Ref<StyleSceneEffectManager> Inst;  // the first one

  // By a part of the material's name.
  std::map<std::string, StyleSceneConfigData> StyleAConfig, StyleBConfig;

  void SetSceneStyleA(int32_t styleId);  // 1 or 2; others change nothing

  void onCreated() override;
};

// Data that content keeps on its objects.
class CSlotInfo final : public Component {
 public:
  static void describe(Class<CSlotInfo>& c);
  std::vector<std::string> m_SlotName, m_TransformName;
};

class CRenderSceneMergedMaterialInfo final : public Component {
 public:
  static void describe(Class<CRenderSceneMergedMaterialInfo>& c);
  std::vector<int32_t> m_RectIndex;
  std::vector<Color> m_Color;
  bool m_CloneMesh = false;
};

}  // namespace kvrn
