/*
 * Rewrites the triangles of texts and pictures before they are drawn. Ordered effects enter
 * themselves in MeshEffectRegistry under their graphic while enabled; each gets a modifyMesh()
 * call, but only the one at the head of the list passes the mesh through all of them.
 * QGUIMirrorEffect takes part in this and turns back what mirrored parents would show reversed.
 * QGUIImageMirror stays outside that order and builds a picture from a shrunken original and its
 * mirrored copies.
 */
#include "ui/looks/mesh_effects.h"

#include <limits>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/render/textures/sprite.h"

namespace kvrn {

// --- The order ---

void MeshEffectRegistry::RegisterModifyMesh(const Graphic* graphic,
                                            IMeshEffectController* controller) {
  if (!graphic || !controller) return;
  auto& effects = mMeshEffectsDic[graphic];
  // An effect entered twice would change the mesh twice.
  if (std::count(effects.begin(), effects.end(), controller) > 0) return;
  // Goes before the first effect of lower priority, so equal ones keep the order in which they
  // came: a new 10 in 10, 10, 5 becomes the third.
  auto behind = std::find_if(effects.begin(), effects.end(), [&](auto* other) {
    return other->Priority() < controller->Priority();
  });
  effects.insert(behind, controller);
}

void MeshEffectRegistry::UnRegisterModifyMesh(const Graphic* graphic,
                                              IMeshEffectController* controller) {
  auto entry = mMeshEffectsDic.find(graphic);
  if (entry == mMeshEffectsDic.end()) return;
  std::erase(entry->second, controller);
  // RunModifyMesh() reads the first element unasked, so an empty list must not stay.
  if (entry->second.empty()) mMeshEffectsDic.erase(entry);
}

void MeshEffectRegistry::RunModifyMesh(const Graphic* graphic, IMeshEffectController* controller,
                                       MeshBuilder& builder) {
  auto entry = mMeshEffectsDic.find(graphic);
  // With two effects on a graphic this is called twice; the call of the first runs both, that of
  // the second returns here.
  if (entry == mMeshEffectsDic.end() || entry->second[0] != controller) return;
  for (IMeshEffectController* effect : entry->second) effect->RunModifyMesh(builder);
}

void OrderedMeshEffect::onEnabled() {
  MeshModifier::onEnabled();
  // Remembered, so that onDisabled() removes the effect from the same list even if graphic()
  // answers differently by then. The registry holds bare pointers, so the removal must not be
  // missed.
  registeredFor_ = graphic();
  MeshEffectRegistry::Instance()->RegisterModifyMesh(registeredFor_, this);
}

void OrderedMeshEffect::onDisabled() {
  MeshModifier::onDisabled();
  MeshEffectRegistry::Instance()->UnRegisterModifyMesh(registeredFor_, this);
}

void OrderedMeshEffect::modifyMesh(MeshBuilder& builder) {
  MeshEffectRegistry::Instance()->RunModifyMesh(registeredFor_, this, builder);
}

// --- QGUIMirrorEffect ---

// By the signs alone: in a window that opens by growing, nothing has a size in the world yet.
static glm::bvec2 isTurned(const Transform& place) {
  glm::bvec2 turned(false);
  for (const Transform* t = &place; t; t = t->parent()) {
    const Vec3 scale = t->localScale();
    // Two mirrored ancestors cancel each other: a scale of -1 below another -1 leaves the axis
    // unturned. The widget's own scale counts as well.
    turned = {turned.x != (scale.x < 0), turned.y != (scale.y < 0)};
  }
  return turned;
}

void QGUIMirrorEffect::RunModifyMesh(MeshBuilder& builder) {
  Graphic* graphic = this->graphic();
  if ((!CanMirrorX && !CanMirrorY) || !graphic || builder.vertexCount() == 0) return;
  PooledVertexList stream;
  builder.copyStream(*stream);

  // Each line of a text is turned as a whole and keeps its place; so does a picture.
  const auto* label = cast<Label>(graphic);
  auto lineOf = [&](size_t vertex) -> size_t {
    if (!label || label->textLayout().units().empty()) return 0;
    const auto& units = label->textLayout().units();  // a shadow has doubled them
    // A letter has six vertices. With 10 units, vertex 63 belongs to quad 10, which is the first
    // letter again in the second copy.
    return label->textLayout().lineAt(units[vertex / 6 % units.size()]);
  };
  struct Span {
    // Starts inside out, so the first place added becomes both ends.
    float min = std::numeric_limits<float>::max(), max = -min;
    void add(float place) { min = std::min(min, place), max = std::max(max, place); }
    // Mirrors about the middle of the span: between 10 and 50, 15 becomes 45.
    float turned(float place) const { return min + max - place; }
  };
  std::vector<Span> widths(label ? std::max(label->textLayout().lineCount(), 1) : 1);
  Span height;
  // The spans must be complete before a vertex moves, since each is mirrored by the ends of its
  // whole line.
  for (size_t i = 0; i < stream->size(); ++i) {
    widths[lineOf(i)].add((*stream)[i].position.x);
    height.add((*stream)[i].position.y);
  }
  const RectTransform& rect = *transform().rect();
  const Vec2 move = (rect.pivot() - 0.5f) * 2.f * rect.rectangle().size();
  const glm::bvec2 turned = isTurned(transform());
  for (size_t i = 0; i < stream->size(); ++i) {
    Vec3& place = (*stream)[i].position;
    if (turned.x && CanMirrorX) place.x = widths[lineOf(i)].turned(place.x);
    if (turned.y && CanMirrorY) place.y = height.turned(place.y);
    place += Vec3(move, 0);
  }
  // The stream replaces the mesh; without this the unturned triangles would be drawn too.
  builder.clear();
  builder.addStream(*stream);
}

// --- QGUIImageMirror ---

void QGUIImageMirror::SetNativeSize() {
  auto* image = cast<Image>(graphic());
  if (!image || !image->overrideSprite()) return;
  Vec2 size = image->overrideSprite()->rectangle.size() / image->pixelsPerUnit();
  // Room for the copies: a sprite of 64 by 32 units becomes 128 by 32 when Horizontal and 128 by
  // 64 when Quater.
  if (_direction != MirrorDir::Vertical) size.x *= 2;
  if (_direction != MirrorDir::Horizontal) size.y *= 2;
  RectTransform& rect = *transform().rect();
  // With both anchors in one point the size delta is the size itself, whatever the parent's size.
  rect.setAnchorMax(rect.anchorMin());
  rect.setSizeDelta(size);
  image->markVerticesDirty();
}

void QGUIImageMirror::modifyMesh(MeshBuilder& builder) {
  const auto* image = cast<Image>(graphic());
  // Only a Simple picture is mirrored; the meshes of other types stay as they are.
  if (!image || image->type() != ImageType::Simple) return;
  const Rect rect = image->pixelAdjustedRect();
  const bool isWide = _direction != MirrorDir::Vertical,
             isHigh = _direction != MirrorDir::Horizontal;
  VertexList picture;
  builder.copyStream(picture);
  for (UiVertex& vertex : picture) {
    // Shrinks the picture towards the left edge: in a rect from -100 to 100, the right edge moves
    // to 0 and the left one stays.
    if (isWide) vertex.position.x = (vertex.position.x + rect.x) / 2;
    if (isHigh) vertex.position.y = (vertex.position.y + rect.y) / 2;
  }
  auto addMirrored = [&](bool alongX, bool alongY) {
    VertexList copy = picture;
    for (UiVertex& vertex : copy) {
      // Mirrors about the middle of the rect, so -100 becomes 100 and the inner edges meet at 0.
      if (alongX) vertex.position.x = rect.center().x * 2 - vertex.position.x;
      if (alongY) vertex.position.y = rect.center().y * 2 - vertex.position.y;
    }
    builder.addStream(copy);
  };
  builder.clear();
  builder.addStream(picture);
  if (isWide) addMirrored(true, false);
  if (isHigh) addMirrored(false, true);
  // The corner opposite the original needs a copy turned both ways; the two before fill only the
  // corners beside it.
  if (isWide && isHigh) addMirrored(true, true);
}

// --- Descriptions ---

void MeshEffectRegistry::describe(Class<MeshEffectRegistry>& c) {
  c.name("Kvrn.UI.MeshEffectRegistry").base<Object>();
  c.property<&MeshEffectRegistry::Instance>();
  c.method<&MeshEffectRegistry::Clear>();
}

void OrderedMeshEffect::describe(Class<OrderedMeshEffect>& c) {
  c.name("OrderedMeshEffect").base<MeshModifier>();
}

void QGUIMirrorEffect::describe(Class<QGUIMirrorEffect>& c) {
  c.name("Kvrn.UI.QGUIMirrorEffect").base<OrderedMeshEffect>();
  c.fields<&QGUIMirrorEffect::CanMirrorX, &QGUIMirrorEffect::CanMirrorY>();
}

void QGUIImageMirror::describe(Class<QGUIImageMirror>& c) {
  c.name("QGUIImageMirror").base<MeshModifier>();
  c.field<&QGUIImageMirror::_direction>();
  c.method<&QGUIImageMirror::SetNativeSize>();
}

static const Enumeration directions(
    "MirrorDir", constants<MirrorDir::Horizontal, MirrorDir::Vertical, MirrorDir::Quater>);

}  // namespace kvrn
