// Lights and materials of a map that change with the player's progress on it, 0 to 1.
#pragma once

#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Colours materials on the way from one progress to another. They are shared: its end gives them
// their own colours back.
class DiffuseLightGroup final : public Component {
 public:
  static void describe(Class<DiffuseLightGroup>& c);

  std::vector<Ref<Material>> mats;
  Color c1{1, 0, 0, 1}, c2{0, 1, 0, 1};
  float triggerPointStart = 0.66f, triggerPointEnd = 0.8f;

  void LightTrigger(float proccess);

  void onStarted() override { keepColors(); }
  void onDestroyed() override;

 private:
  void keepColors();

  std::vector<Color> sourceCol;  // their own, once kept
  float m_Proccess = -1;         // the last one
};

class DiffuseLightMgr final : public Component {
 public:
  static void describe(Class<DiffuseLightMgr>& c);

  std::vector<Ref<DiffuseLightGroup>> lights;

  void UpdateDiffuseLight(float proccess);
};

// Marks the place of a light.
class PointLight final : public Component {
 public:
  static void describe(Class<PointLight>& c) { c.name("PointLight").base<Component>(); }
};

// Tells all shaders where the lights below it are, and their colour: black until the progress is
// above the trigger.
class PointLightMgr final : public Component {
 public:
  static void describe(Class<PointLightMgr>& c);

  static constexpr size_t kMostLights = 20;
  Color pointCol{0, 0, 0, 1};
  float pointTrigger = 0;

  void UpdatePointLight(float process);

  void onStarted() override;

 private:
  void findPlaces();

  std::vector<Ref<PointLight>> points;  // no more than are told
  std::vector<Vec4> pVectors{kMostLights};
  Color _LastPointCol = kBlack;
  float lastProcess = -1;
};

// Where a renderer lies in the scene's light map.
class LightMapRestore final : public Component {
 public:
  static void describe(Class<LightMapRestore>& c);

  int32_t LightMapIndex = 0;
  Vec4 LightMapoffsetAndScale{0};
  Ref<MeshRenderer> _meshRenderer;

  void SetRestoreMeshRender(MeshRenderer* meshRenderer) { _meshRenderer = meshRenderer; }
};

}  // namespace kvrn
