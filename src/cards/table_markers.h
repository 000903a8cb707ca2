// Small components of things on the table.
#pragma once

#include "engine/scene/component.h"

namespace engine {
class Material;
class MeshRenderer;
class SceneObject;
}  // namespace engine

namespace kvrn {

using namespace engine;

// Gives its mesh a material of its own when somebody asks for it, and tells when it is moved below
// another parent.
class CCardSpecialFlag final : public Component {
 public:
  static void describe(Class<CCardSpecialFlag>& c);

  Ref<Material> MatTempl;
  Callback<void()> OnTransformParentChangedAction;

  Material* MaterialIns();  // none without a mesh or a template
  void CreateMaterialIns();
  void DestroyMaterialIns();

  void onParentChanged() override { OnTransformParentChangedAction(); }
  void onDestroyed() override { DestroyMaterialIns(); }

 private:
  Ref<MeshRenderer> mMeshRenderer;
  Ref<Material> mMaterialIns;
};

// The lowest coin of a stack ("Bets") has a shadow as long as it lies in its place.
class CCardTableBetCoin final : public Component {
 public:
  static void describe(Class<CCardTableBetCoin>& c);

  Ref<SceneObject> ShadowGameObject;
  float ShowShadowThresholdSq = 0.05f;  // of the squared distance, in sizes of the coin

  void onUpdate() override;
};

}  // namespace kvrn
