/*
 * Draws outlines around texts with a second set of triangles and a shader. OutlineOpt gives its
 * label a material, opens the canvas channels that carry the extra data, and in RunModifyMesh()
 * puts widened, coloured copies before the letters. The material is either shared by all texts,
 * with colour and width travelling in the vertices, or owned by one outline and filled by
 * _RefreshMaterialProperty(). The shadows mark their copies in uv3, and each effect can be turned
 * off by a global switch.
 */
#include "ui/looks/outlines.h"

#include "core/global_switch_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/device/device.h"
#include "engine/render/material.h"
#include "engine/scene/renewal.h"

namespace kvrn {

namespace {

using Switches = GlobalSwitchManager;

// Pixels of the screen for a unit of a text.
Vec4 screenSizeInfo() {
  // The smaller ratio counts: a screen 1.5 times as wide and twice as high as the reference gives
  // 1.5.
  const float ratio =
      std::min(static_cast<float>(Device::screenWidth) / OutlineOpt::SCREEN_WIDTH,
               static_cast<float>(Device::screenHeight) / OutlineOpt::SCREEN_HEIGHT);
  return {ratio, ratio, 0, 0};
}

// Of all texts; none as long as its shader isn't there.
Ref<Material>& sharedMaterial() {
  static Ref<Material> material;
  // The search is repeated on each call until the shader is found, so callers have to expect none.
  Shader* shader =
      material ? material->shader() : Shader::find(OutlineOpt::kBetterOutlineOptShaderName);
  if (!material && shader) {
    material = make<Material>(shader);
    material->setName("BetterOutlineOpt");
    material->setVector("_ScreenSizeInfo", screenSizeInfo());
  }
  return material;
}

}  // namespace

void OutlineOpt::OnCheckScreenSize() {
  // No screen has this size, so the first call writes it. The value is common to all outlines,
  // since one update of the shared material serves them all.
  static Vec2 seen{-1};
  const Vec2 now(Device::screenWidth, Device::screenHeight);
  // The flag is tested first, so an outline with a material of its own doesn't use up the change.
  if (!UseBetterOutlineOpt || std::exchange(seen, now) == now) return;
  if (auto& material = sharedMaterial()) material->setVector("_ScreenSizeInfo", screenSizeInfo());
}

void OutlineOpt::setEffectColor(Color color) {
  if (std::exchange(OutlineColor, color) == color) return;
  // The colour is needed twice, in an outline's own material and in the vertices, so both are
  // renewed.
  _RefreshMaterialProperty();
  markGraphicDirty();
}

void OutlineOpt::setEffectWidth(int32_t width) {
  if (std::exchange(OutlineWidth, width) == width) return;
  // With the shared material the width reaches the shader only through the mesh, which therefore
  // has to be rebuilt as well.
  _RefreshMaterialProperty();
  markGraphicDirty();
}

void OutlineOpt::AddMaterial() {
  auto* text = cast<Label>(graphic());
  // A material once given is kept, so onEnabled() can call this each time.
  if (!Switches::TURN_ON_UI_OUTLINEOPT_SWITCHER || !text || _material) return;
  if (UseBetterOutlineOpt) {
    _material = sharedMaterial();
  } else if (Shader* shader = Shader::find(SHADER_NAME)) {
    _material = make<Material>(shader);
    _RefreshMaterialProperty();
  }
  if (_material) text->setMaterial(_material);
}

const ListenerId OutlineOpt::renewing_ = onRenewed<OutlineOpt>([](OutlineOpt& outline) {
  outline._RefreshMaterialProperty();
  Graphic* graphic = outline.graphic();
  if (graphic && outline._material) graphic->setMaterial(outline._material);
});

void OutlineOpt::onEnabled() {
  OrderedMeshEffect::onEnabled();
  AddMaterial();  // its shader may have come since
  // Comes after AddMaterial(), because no channels are opened without a material.
  openShaderChannels();
}

// The new parent may belong to another canvas, whose channels aren't open yet.
void OutlineOpt::onParentChanged() { openShaderChannels(); }

void OutlineOpt::onDestroyed() {
  // The shared material is still in use by other texts.
  if (_material && _material != sharedMaterial()) destroy(_material);
}

void OutlineOpt::openShaderChannels() {
  Canvas* canvas = graphic() ? graphic()->canvas() : nullptr;
  constexpr int needed = Canvas::Uv1 | Canvas::Uv2 | Canvas::Uv3;
  // Added to the channels that are open already, which others may need.
  if (canvas && _material) canvas->setShaderChannels(canvas->shaderChannels() | needed);
}

void OutlineOpt::_RefreshMaterialProperty() {
  // The shared material must not take the colour or width of a single outline, for it would change
  // all texts.
  if (!_material || _material == sharedMaterial()) return;
  const Vec4 info = screenSizeInfo();
  _material->setVector("_FontTex_PixelSize", {0, 0, info.x, info.y});
  _material->setColor("_OutlineColor", OutlineColor);
  _material->setNumber("_OutlineWidth", static_cast<float>(OutlineWidth));
}

void OutlineOpt::RunModifyMesh(MeshBuilder& builder) {
  // Without the shader the copies would be letters beside the letters.
  if (!Switches::TURN_ON_UI_OUTLINEOPT_SWITCHER || !_material) return;
  PooledVertexList stream;
  builder.copyStream(*stream);
  const size_t count = stream->size();
  stream->resize(count * 2);
  // The second half stays as it was and is drawn later, so the letters lie over their outlines.
  std::copy_n(stream->begin(), count, stream->begin() + static_cast<ptrdiff_t>(count));
  const Color32 color = toColor32(OutlineColor);
  for (size_t i = 0; i < count; ++i) {
    UiVertex& vertex = (*stream)[i];
    // An outline fades with its letter: 128 in both gives 64.
    const auto alpha = static_cast<uint8_t>(color.a * vertex.color.a / 255);
    vertex.color = {color.r, color.g, color.b, alpha};
  }
  // Three vertices in a row make a triangle; an incomplete rest is left alone.
  for (size_t i = 0; i + 2 < count; i += 3) widen(&(*stream)[i]);
  builder.clear();
  builder.addStream(*stream);
}

// Moves the corners of half a letter outwards, and their places in the font's texture with them.
void OutlineOpt::widen(UiVertex* triangle) const {
  const auto width = static_cast<float>(OutlineWidth);
  UiVertex &a = triangle[0], &b = triangle[1], &c = triangle[2];
  struct Edge {
    Vec2 way, uv;
  };
  Edge x{Vec2(b.position - a.position), b.uv0 - a.uv0};
  Edge y{Vec2(c.position - b.position), c.uv0 - b.uv0};
  auto steepness = [](const Edge& edge) {  // without a length: as steep as can be
    const float length = glm::length(edge.way);
    return length > 0 ? std::abs(edge.way.x) / length : 0;
  };
  // From here on x is the flatter edge and y the steeper one, whichever way the triangle was
  // listed.
  if (steepness(x) <= steepness(y)) std::swap(x, y);
  auto perUnit = [](const Edge& edge, float along) {
    const float length = glm::length(edge.way);
    // Texture distance for one unit to the right or up. An edge of 20 units to the left with a uv
    // of -0.1 gives 0.005, since the sign turns with the direction.
    return length > 0 ? edge.uv / length * (along > 0 ? 1.f : -1.f) : Vec2(0);
  };
  const Vec2 uvAlongX = perUnit(x, x.way.x), uvAlongY = perUnit(y, y.way.y);
  const Vec2 min = Vec2(glm::min(glm::min(a.position, b.position), c.position));
  const Vec2 max = Vec2(glm::max(glm::max(a.position, b.position), c.position));
  // Both halves of an upright letter have the same bounds and so the same centre. The corners they
  // share move alike, and no gap opens between them.
  const Vec2 centre = (min + max) / 2.f;
  const Vec2 uvMin = glm::min(glm::min(a.uv0, b.uv0), c.uv0);
  const Vec2 uvMax = glm::max(glm::max(a.uv0, b.uv0), c.uv0);
  for (UiVertex* vertex : {&a, &b, &c}) {
    // With a width of 2, the corners (0, 0), (10, 0) and (10, 20) go to (-2, -2), (12, -2) and
    // (12, 22).
    const Vec2 move(vertex->position.x > centre.x ? width : -width,
                    vertex->position.y > centre.y ? width : -width);
    vertex->position += Vec3(move, 0);
    vertex->uv0 += uvAlongX * move.x + uvAlongY * move.y;
    // The bounds were taken before the loop, so they are those of the letter without the widening.
    vertex->uv1 = uvMin;
    // The shared material has no width of its own, so it is packed in here: a width of 2 and an
    // edge at 0.75 give 200.75.
    vertex->uv2 = {uvMax.x + (UseBetterOutlineOpt ? width * 100 : 0), uvMax.y};
    vertex->uv3 = {1, 0};
  }
}

// --- Shadows ---

// The copies lie before the letters.
static void markCopies(MeshBuilder& builder) {
  // Relies on Shadow::modifyMesh() having just doubled the vertices, so it must run directly after
  // it.
  for (int i = 0; i < builder.vertexCount() / 2; ++i) {
    UiVertex vertex = builder.vertex(i);
    // Only y is changed: the x that widen() has set to 1 for an outline must survive in its
    // shadow.
    vertex.uv3.y = 1;
    builder.setVertex(i, vertex);
  }
}

void OutlineOptShadow::modifyMesh(MeshBuilder& builder) {
  if (!Switches::TURN_ON_UI_OUTLINEOPTSHADOW_SWITCHER) return;
  Shadow::modifyMesh(builder);
  markCopies(builder);
}

void ThickOutlineOptShadow::modifyMesh(MeshBuilder& builder) {
  if (!Switches::TURN_ON_UI_THICKOUTLINEOPTSHADOW_SWITCHER) return;
  Shadow::modifyMesh(builder);
  markCopies(builder);
}

void OutlineOpt::describe(Class<OutlineOpt>& c) {
  c.name("OutlineOpt").base<OrderedMeshEffect>();
  c.field<&OutlineOpt::UseBetterOutlineOpt>();
  // Goes through the setters, so that a change made here also renews the material and the mesh.
  c.property<&OutlineOpt::effectColor, &OutlineOpt::setEffectColor>().stored();
  c.property<&OutlineOpt::effectWidth, &OutlineOpt::setEffectWidth>().stored();
}

}  // namespace kvrn
