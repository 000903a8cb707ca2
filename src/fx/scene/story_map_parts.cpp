/*
 * Parts of the story map that answer to a camera. AutoSwing works in ForceUpdate with its own
 * camera and key points, and shifts a cylinder until the path lies where the view meets the
 * terrain. BoxColliderDownY lowers a collider in each fixed step, from the camera and bend
 * settings of StoryCameraControl::Inst. AutoLoadFx loads, fades and removes effects in each
 * update, by the progress of its own camera control.
 */
#include "fx/scene/story_map_parts.h"

#include <filesystem>

#include "core/defines.h"
#include "engine/base/numbers.h"
#include "engine/base/scalars.h"
#include "engine/render/renderer.h"
#include "fx/effect_mgr.h"
#include "fx/render_object.h"
#include "fx/scene/story_camera_control.h"

namespace kvrn {

// --- AutoSwing ---

static Vec3 directionOf(const Transform& transform, EAxis axis) {
  switch (axis) {
    case EAxis::X:
      return transform.right();
    case EAxis::nX:
      return -transform.right();
    case EAxis::Y:
      return transform.up();
    case EAxis::nY:
      return -transform.up();
    case EAxis::Z:
      return transform.forward();
    case EAxis::nZ:
      return -transform.forward();
  }
  return Vec3(0);
}

// From the nearest key point to the next one on the other side of the place, or else the second
// nearest one; in the order of the path.
std::optional<Ray> AutoSwing::nearestSegment(Vec3 place) const {
  std::vector<std::pair<float, size_t>> byDistance;
  for (size_t i = 0; i < m_KeyPoints.size(); ++i) {
    if (!m_KeyPoints[i]) continue;
    // The index is kept beside the distance, for the order of the path is needed again at the end.
    byDistance.emplace_back(glm::distance(m_KeyPoints[i]->transform().position(), place), i);
  }
  if (byDistance.size() < 2) return {};
  std::ranges::sort(byDistance);
  auto point = [&](size_t i) { return m_KeyPoints[i]->transform().position(); };
  size_t a = byDistance[0].second, b = byDistance[1].second;
  for (auto& [distance, i] : std::span(byDistance).subspan(1)) {
    // A positive product means that both points lie on the same side. With key points at 0, 4 and
    // 12 and the place at 5, the nearest is 4; 0 is nearer than 12 but on the same side, so 12 is
    // taken.
    if (glm::dot(point(a) - place, point(i) - place) > 0) continue;
    b = i;
    break;
  }
  if (a > b) std::swap(a, b);
  return Ray{point(a), normalized(point(b) - point(a))};
}

void AutoSwing::ForceUpdate() {
  if (!m_MainCamera || !m_CylinderCenter) return;
  const Ray view = m_MainCamera->viewportRay(m_ViewCenter);
  // Only terrain within 1000 units counts; without a hit the cylinder stays where it is.
  const auto hit = castRay(view, 1000, 1u << LayerDefine::Terrain);
  if (!hit) return;
  const Vec3 axis = directionOf(m_CylinderCenter->transform(), m_CylinderHorizontalAxis);
  const auto segment = nearestSegment(hit->point);
  if (!segment) return;
  // The plane through the hit that holds the view and the cylinder's axis, so a shift along the
  // axis is enough to bring path and view together. A crossing beyond the ends of the segment is
  // accepted too.
  const auto distance = linePlane(*segment, hit->point, glm::cross(view.direction, axis));
  if (!distance) return;
  const Vec3 onPath = segment->at(*distance);
  const auto seen =
      StoryCameraControl::LineLineIntersection({onPath, axis}, {hit->point, view.direction});
  // The ground moves here, not the camera, so the difference is the reverse of the one in
  // StoryCameraControl::followPath.
  if (seen) m_CylinderCenter->transform().move(*seen - onPath, true);
}

// --- BoxColliderDownY ---

void BoxColliderDownY::onStarted() {
  boxCollider = object().get<BoxCollider>();
  // Each step starts from this centre; otherwise the collider would sink further every time.
  if (boxCollider) originCenter = boxCollider->center;
}

void BoxColliderDownY::onFixedStep() {
  const auto& story = StoryCameraControl::Inst;
  if (!boxCollider || !story || !story->m_MainCamera) return;
  const Vec3 way = story->m_MainCamera->transform().position() - transform().position();
  // Only a camera at greater x or z than the collider counts: 30 ahead in z with an offset of 20
  // leaves 10.
  const float x = std::max(0.f, way.x), z = std::max(0.f, way.z - story->StartDownOffset);
  const float alongZ = z * z * story->ZDownHeightPercent * factor;
  const float alongX = x * x * story->XDownHeightPercent * factor;
  // alongZ also eases the whole drop in: 0.5 with nothing along x gives 0.5 * 0.5 = 0.25. While
  // alongZ is 0, the distance along x has no effect either.
  boxCollider->center = originCenter - kUp * smoothStep(0, 1, alongZ) * (alongZ + alongX);
}

// --- AutoLoadFx ---

void AutoLoadFx::onStarted() {
  if (!m_NewCamraControl) m_NewCamraControl = object().get<StoryCameraControl>();
}

void AutoLoadFx::onUpdate() {
  // Without a camera control the progress stays 0, so effects whose range includes 0 are still
  // loaded.
  const float progress = m_NewCamraControl ? m_NewCamraControl->GetCurRollProgress() : 0;
  for (size_t i = 0; i < m_FxInfoLst.size(); ++i) {
    FxInfo& info = m_FxInfoLst[i];
    const bool isShown = info.ShowFrom <= progress && progress <= info.ShowEnd;
    // The new state is stored while the old one is compared, so loading happens once on entering
    // the range, both ends included. It is stored even if load gives up, and the next try comes
    // after leaving the range and entering it again.
    if (std::exchange(info.Loaded, isShown) != isShown) isShown ? load(info) : unload(info);
    // What an effect brings along may have changed the list.
    if (i < m_FxInfoLst.size()) fade(m_FxInfoLst[i], progress);
  }
}

// Where artists work, they place the effects by hand.
static bool isPlacedByHand() {
  std::error_code error;
  // With the error code a failed look-up doesn't throw, and counts as no such file.
  return std::filesystem::exists("Assets/artist.txt", error);
}

void AutoLoadFx::unload(FxInfo& info) {
  if (isPlacedByHand()) return;
  // The reference is cleared before the holder is destroyed, so the entry doesn't keep a dead one.
  if (const auto holder = std::exchange(info.FxRO, nullptr)) holder->Destroy();
}

void AutoLoadFx::load(FxInfo& info) {
  if (isPlacedByHand()) return;
  info.FxRO =
      CRenderObject::CreateRenderObject(EnumROType::eEffect3D, info.FxRoot, "RenderObject", 1);
  // A copy of its own, because adding the effect below may change the list that info belongs to.
  const Ref<CRenderObject> holder = info.FxRO;
  if (!holder) return;
  holder->transform().setLocalPosition(Vec3(0));
  holder->transform().setLocalScale(Vec3(1));
  holder->transform().setLocalEuler(Vec3(0));
  CEffectMgr::Inst()->AddObjectFXByPath(formatText("fx/ui/prefab/{0}.prefab", {info.FxPath}),
                                        holder, 0, 1, 1, -1, {}, {});
}

void AutoLoadFx::fade(const FxInfo& info, float progress) {
  if (!info.FxObj) return;
  float alpha = 1;
  // With a range of 0.2, 0.4, 0.8 and 1, a progress of 0.3 gives 0.5, 0.6 gives 1 and 0.95 gives
  // 0.25. Where both fades overlap, fading in wins.
  if (info.ShowFrom <= progress && progress <= info.ShowFadeIn) {
    alpha = inverseLerp(info.ShowFrom, info.ShowFadeIn, progress);
  } else if (info.ShowFadeOut <= progress && progress <= info.ShowEnd) {
    alpha = 1 - inverseLerp(info.ShowFadeOut, info.ShowEnd, progress);
  }
  static const ShaderProperty kAlpha("_CustomAlphaFactor");
  for (auto* renderer : info.FxObj->getAllBelow<Renderer>()) {
    for (auto& material : renderer->ownMaterials()) {
      // Materials without the property, and empty places, are passed over.
      if (material && material->has(kAlpha)) material->setNumber(kAlpha, alpha);
    }
  }
}

// --- Descriptions ---

static const Enumeration axes(
    "EAxis", constants<EAxis::X, EAxis::nX, EAxis::Y, EAxis::nY, EAxis::Z, EAxis::nZ>);

void AutoSwing::describe(Class<AutoSwing>& c) {
  c.name("AutoSwing").base<Component>();
  c.fields<&AutoSwing::m_KeyPoints, &AutoSwing::m_CylinderCenter, &AutoSwing::m_MainCamera,
           &AutoSwing::m_CylinderHorizontalAxis, &AutoSwing::m_ViewCenter>();
  c.method<&AutoSwing::ForceUpdate>();
}

void BoxColliderDownY::describe(Class<BoxColliderDownY>& c) {
  c.name("BoxColliderDownY").base<Component>();
  c.field<&BoxColliderDownY::factor>();
}

void FxInfo::describe(Class<FxInfo>& c) {
  c.name("FxInfo").constructor<>();
  // FxRO and Loaded are left out, since they only tell what load and unload have done.
  c.fields<&FxInfo::FxRoot, &FxInfo::FxPath, &FxInfo::ShowFrom, &FxInfo::ShowFadeIn,
           &FxInfo::ShowFadeOut, &FxInfo::ShowEnd, &FxInfo::FxObj>();
}

void AutoLoadFx::describe(Class<AutoLoadFx>& c) {
  c.name("AutoLoadFx").base<Component>();
  c.fields<&AutoLoadFx::m_NewCamraControl, &AutoLoadFx::m_FxInfoLst>();
}

}  // namespace kvrn
