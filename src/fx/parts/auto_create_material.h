// Gives a graphic a material of its own.
#pragma once

#include "engine/canvas/graphic.h"
#include "engine/render/material.h"

namespace kvrn {

using namespace engine;

class AutoCreateMaterial final : public Component {
 public:
  static void describe(Class<AutoCreateMaterial>& c);

  Ref<Graphic> BindingGraphic;  // the one beside it, unless set
  Ref<Material> MatTempl;
  Ref<Material> mMaterialIns;  // the copy
  bool AutoCreate = true;      // when it is created

  void CreateMaterialIns();  // once
  void DestroyMaterialIns();

  void onCreated() override;
  void onDestroyed() override { DestroyMaterialIns(); }
};

}  // namespace kvrn
