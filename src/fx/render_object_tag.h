// Parts of 3-D models that the player can touch.
#pragma once

#include "engine/canvas/pointer_event.h"
#include "engine/render/supplied_effects.h"

namespace kvrn {

using namespace engine;

enum class RenderObjectTag : int32_t { ColourAndDraw, ColourChoice };

// The scripts hear of a touch by the name of the model, two levels above the part.
class CRenderObjectTag final : public Component, public PointerHandler {
 public:
  static void describe(Class<CRenderObjectTag>& c);

  RenderObjectTag tag = RenderObjectTag::ColourAndDraw;
  Ref<OutlineLight> comOutlineLight;  // of the main camera
  int32_t oldLayer = 0, newLayer = 0;

  void onCreated() override;
  void onPointerClick(PointerEvent*) override;
  void onPointerDown(PointerEvent*) override;

  SceneObject* model() const;  // none for a tag of another kind
};

// Names of collider types for the scripts.
struct ColliderTypes {
  static void describe(Class<ColliderTypes>& c);

  static inline std::string Ground = "Ground";
};

}  // namespace kvrn
