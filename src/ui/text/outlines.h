// Outlines and shadows of texts.
#pragma once

#include "engine/canvas/shadow.h"

namespace kvrn {

using namespace engine;

// An outline that the text's shader draws.
class OutlineOpt : public MeshModifier {
 public:
  static void describe(Class<OutlineOpt>& c);

  Color effectColor() const { return OutlineColor; }
  void setEffectColor(Color color);
  int32_t effectWidth() const { return OutlineWidth; }  // pixels
  void setEffectWidth(int32_t width);

  void modifyMesh(MeshBuilder&) override {}

 private:
  Color OutlineColor = kWhite;
  int32_t OutlineWidth = 0;
};
class ThickOutlineOpt final : public OutlineOpt {
 public:
  static void describe(Class<ThickOutlineOpt>& c) { c.name("ThickOutlineOpt").base<OutlineOpt>(); }
};

// Shadows of texts that have such an outline.
class OutlineOptShadow final : public Shadow {
 public:
  static void describe(Class<OutlineOptShadow>& c) { c.name("OutlineOptShadow").base<Shadow>(); }
};
class ThickOutlineOptShadow final : public Shadow {
 public:
  static void describe(Class<ThickOutlineOptShadow>& c) {
    c.name("ThickOutlineOptShadow").base<Shadow>();
  }
};

}  // namespace kvrn
