// Materials that are loaded, switched or fitted to their place.
#pragma once

#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/render/supplied_effects.h"

namespace engine {
class ParticleRenderer;
}

namespace kvrn {

using namespace engine;

enum class EComponentType : int32_t { eParticleSystem = 1 };

// Loads the material of the particles beside it. They are hidden until it has come.
class AutoLoadMaterial final : public Component {
 public:
  static void describe(Class<AutoLoadMaterial>& c);

  EComponentType m_CompType = EComponentType::eParticleSystem;
  std::string m_MaterialPath;

  void onCreated() override;
  void onStarted() override;

 private:
  Ref<ParticleRenderer> m_Particle;
};

enum class WhiteMode : int32_t { Sprite, CustomMat };

// Flashes an image white while it is enabled.
class ImageWhiteToggle final : public Component {
 public:
  static void describe(Class<ImageWhiteToggle>& c);

  WhiteMode mode = WhiteMode::Sprite;  // with a custom material, that one can flash
  Ref<Image> img;                      // the one beside it, unless set

  // Shows what the component's state says now.
  void WhiteTrigger();
};

// Lays a texture of transparency over the place that its rectangle has in the world.
class SimpleMask final : public Component {
 public:
  static void describe(Class<SimpleMask>& c);

  std::vector<Ref<Material>> mats;

  void onStarted() override;
};

// Has the light around things shine as long as it is enabled.
class CObjectOutlineLight final : public Component {
 public:
  static void describe(Class<CObjectOutlineLight>& c);

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;

 private:
  bool isOpen() const { return comOutlineLight && OutlineLight::mIsOpen; }

  Ref<OutlineLight> comOutlineLight;  // of the camera that sees the object's layer
};

}  // namespace kvrn
