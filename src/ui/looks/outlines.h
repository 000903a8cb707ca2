// Outlines and shadows of texts.
#pragma once

#include "core/defines.h"
#include "engine/base/event.h"
#include "engine/canvas/shadow.h"
#include "ui/looks/mesh_effects.h"

namespace engine {
class Label;
}

namespace kvrn {

using namespace engine;

// An outline that the text's shader draws, around a copy of each letter that lies behind it. All
// texts share one material, and each brings the width along in its mesh.
class OutlineOpt : public OrderedMeshEffect {
 public:
  static void describe(Class<OutlineOpt>& c);

  // False: each text has a material of its own, which holds width and colour.
  static inline bool UseBetterOutlineOpt = true;
  static constexpr const char* kBetterOutlineOptShaderName = "Zolo/UI/BetterOutlineOpt";
  static constexpr const char* SHADER_NAME = "Zolo/UI/OutlineOpt";
  // On which a unit is a pixel.
  static constexpr float SCREEN_WIDTH = Setting::eScreenStdWidth,
                         SCREEN_HEIGHT = Setting::eScreenStdHeight;

  Color effectColor() const { return OutlineColor; }
  void setEffectColor(Color color);
  int32_t effectWidth() const { return OutlineWidth; }  // pixels
  void setEffectWidth(int32_t width);

  // In every frame.
  static void OnCheckScreenSize();

  int32_t Priority() const override { return 1; }
  void RunModifyMesh(MeshBuilder& builder) override;

  void onCreated() override { AddMaterial(); }
  void onEnabled() override;
  void onParentChanged() override;
  void onDestroyed() override;

 private:
  void AddMaterial();
  void openShaderChannels();
  void _RefreshMaterialProperty();
  void widen(UiVertex* triangle) const;

  Color OutlineColor = kWhite;
  int32_t OutlineWidth = 0;
  Ref<Material> _material;  // what it has given to the text
  static const ListenerId renewing_;
};

class ThickOutlineOpt final : public OutlineOpt {
 public:
  static void describe(Class<ThickOutlineOpt>& c) { c.name("ThickOutlineOpt").base<OutlineOpt>(); }
};

// Shadows of texts that have such an outline: the shader knows them by their mesh.
class OutlineOptShadow final : public Shadow {
 public:
  static void describe(Class<OutlineOptShadow>& c) { c.name("OutlineOptShadow").base<Shadow>(); }
  void modifyMesh(MeshBuilder& builder) override;
};
class ThickOutlineOptShadow final : public Shadow {
 public:
  static void describe(Class<ThickOutlineOptShadow>& c) {
    c.name("ThickOutlineOptShadow").base<Shadow>();
  }
  void modifyMesh(MeshBuilder& builder) override;
};

}  // namespace kvrn
