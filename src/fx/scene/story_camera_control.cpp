/*
 * Turns touches into movement of a camera along the story map. Place and target are expressed as
 * one number, the state, whose meaning depends on runMode. Touches are read in onUpdate, where
 * they set the state to head for or start a routine; ForceUpdate then carries out a drag, shifts
 * the camera sideways onto the path and tells the lights the progress. Tweening and rolling move
 * the same camera, so the running routines are stopped before another one starts.
 */
#include "fx/scene/story_camera_control.h"

#include "core/defines.h"
#include "core/global_switch_manager.h"
#include "engine/base/scalars.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"

namespace kvrn {

namespace {

std::vector<PointerHit> hitsAt(Vec2 position) {
  std::vector<PointerHit> hits;
  // Without a current event system the list stays empty, which both callers below take as nothing
  // touched.
  if (auto* events = PointerEvents::current()) events->castAll(position, hits);
  return hits;
}

bool isOverCanvas(const std::vector<PointerHit>& hits) {
  return std::ranges::any_of(hits, [](const PointerHit& hit) {
    if (!hit.object || !Canvas::above(hit.object->transform())) return false;
    const int layer = hit.object->layer();
    return layer == LayerDefine::UI || layer == LayerDefine::UIAlways ||
           layer == LayerDefine::CustomUI;
  });
}

// The story's own window lets touches through.
bool isOverOtherWindow(const std::vector<PointerHit>& hits) {
  // Only the first hit decides, and one without a caster blocks nothing. The name is searched, not
  // compared, so additions to it do no harm.
  return !hits.empty() && hits[0].caster &&
         hits[0].caster->name().find("StoryMainWnd") == std::string::npos;
}

}  // namespace

void StoryCameraControl::onCreated() {
  // Negated for the shaders; BoxColliderDownY reads the same fields as they are and subtracts the
  // result.
  globalShaderValues.setNumber("_TerrainXDownPercent", -XDownHeightPercent);
  globalShaderValues.setNumber("_TerrainZDownPercent", -ZDownHeightPercent);
  globalShaderValues.setNumber("_TerrainStartDownOffset", StartDownOffset);
  // Kept because onUpdate sets the mask to 0 to hide the scene, and needs this value to show it
  // again.
  if (m_MainCamera) m_OriCullingMask = m_MainCamera->cullingMask;
  Inst = this;
}

StoryCameraControl::StoryCamParam StoryCameraControl::StoryCamParam::CopyTo() {
  // The mark is set before copying, so this object and the returned copy both carry it.
  Init = true;
  return *this;
}

// --- States ---

bool StoryCameraControl::hasPath() const {
  // Only the ends matter for the length of the path; followPath skips gaps between them.
  return !m_KeyPoints.empty() && m_KeyPoints.front() && m_KeyPoints.back();
}

float StoryCameraControl::GetCurState() {
  if (!m_MainCamera) return 0;
  const Vec3 camera = m_MainCamera->transform().position();
  if (runMode == RunMode::eMove) {
    if (!hasPath()) return 0;
    const float first = m_KeyPoints.front()->transform().position().z;
    const float length = std::abs(m_KeyPoints.back()->transform().position().z - first);
    // On a path from z 10 to -30, a camera at z 0 has state 0.25, which approach turns back into
    // 10 - 40 * 0.25 = 0. A path without length gives 0 instead of a division by zero.
    return length > 0 ? (first - camera.z) / length : 0;
  }
  if (runMode != RunMode::eRotate) return -1;
  Vec3 arm = camera - transform().position();
  // Sideways shifts by followPath must not change the angle.
  arm.x = 0;
  // Straight above the centre is 0; leaning towards smaller z counts as positive.
  return angle(arm, kUp) * sign(glm::dot(glm::cross(arm, kUp), kRight));
}

float StoryCameraControl::GetCurRollProgress() {
  // With rest bounds of -50 and 38, a state of -6 is 44 of 88, so 0.5.
  return inverseLerp(CamLowBounceBound(), CamHighBounceBound(), GetCurState());
}

float StoryCameraControl::toBounceBounds(float state) {
  return clamp(state, CamLowBounceBound(), CamHighBounceBound());
}

void StoryCameraControl::approach(float state, float share) {
  if (!m_MainCamera) return;
  Transform& camera = m_MainCamera->transform();
  if (runMode == RunMode::eRotate) {
    const float now = GetCurState();
    // Only the difference is turned: from 10 towards 30 with a share of 0.25, lerp gives 15, and
    // the camera turns by 5 degrees.
    camera.rotateAround(transform().position(), -kRight, lerp(now, state, share) - now);
  } else if (runMode == RunMode::eMove && hasPath()) {
    const float first = m_KeyPoints.front()->transform().position().z;
    const float last = m_KeyPoints.back()->transform().position().z;
    Vec3 position = camera.position();
    // The state becomes a depth first. Only z changes, as x is left to followPath.
    position.z = lerp(position.z, first + (last - first) * state, share);
    camera.setPosition(position);
  }
}

// --- Moving by itself ---

void StoryCameraControl::TweenToTarget(float target, float tweenSpeedFactor,
                                       const Callback<void()>& endCb) {
  // A tween that is stopped here doesn't get to call its own endCb.
  stopRoutines(*this);
  startRoutine(*this, tween(this, GetCurState(), toBounceBounds(target), tweenSpeedFactor, endCb));
}

void StoryCameraControl::JumpToTarget(float target, const Callback<void()>& endCb) {
  approach(toBounceBounds(target), 1);
  endCb();
}

Routine StoryCameraControl::tween(Ref<StoryCameraControl> self, float state, float target,
                                  float speedFactor, Callback<void()> endCb) {
  // Each frame covers a share of what is left, so it slows down on the way: 0.02 seconds at factor
  // 3 cover 6 percent. It ends near the target, not on it. In eMove the whole path is 1 long, so
  // m_RollDiffValue has to be a small fraction there.
  while (std::abs(target - state) > self->m_RollDiffValue) {
    self->approach(target, engine::clock().frameTime() * speedFactor);
    co_await nextFrame();
    state = self->GetCurState();
  }
  endCb();
}

Routine StoryCameraControl::roll(Ref<StoryCameraControl> self) {
  const float direction = sign(self->m_CurrendSpeed);
  // A reference to the field, so a finger that sets the speed to 0 ends the rolling as well.
  float& speed = self->m_CurrendSpeed;
  while (speed != 0) {
    const float state = self->GetCurState();
    const float target = self->toBounceBounds(state + speed * engine::clock().frameTime() *
                                                          self->m_RollSpeedInitiaFactor);
    self->approach(target, self->runMode == RunMode::eMove ? 0.7f : 1);
    self->m_LastState = state;
    // The loss is per frame, not per second, and never turns the direction: with a loss of 1, a
    // speed of -2.5 becomes -1.5, -0.5 and then 0.
    speed = std::max(std::abs(speed) - self->m_Param.m_RollLerpInitiaFactor, 0.f) * direction;
    // Comparing exactly works, because the clamp returns the bound itself when the target would
    // pass it.
    if (target == self->CamLowBounceBound() || target == self->CamHighBounceBound()) speed = 0;
    co_await nextFrame();
  }
}

// --- Fingers ---

void StoryCameraControl::onUpdate() {
  if (m_MainCamera) {
    const bool isShown = GlobalSwitchManager::TURN_ON_MODULE_STORY_RENDERSCENE_SWITCHER;
    m_MainCamera->cullingMask = isShown ? m_OriCullingMask : 0;
  }
  for (const Touch& touch : Input::touches()) {
    if (touch.phase == TouchPhase::Began) onFingerDown(touch.position);
    if (touch.phase == TouchPhase::Moved && glm::length(touch.delta) >= fMoveDeltaMagValue) {
      onFingerMove(touch);
    }
    if (touch.phase == TouchPhase::Ended) onFingerUp(touch.position);
  }
}

void StoryCameraControl::onFingerDown(Vec2 position) {
  // Dragging starts from where the camera is, so it doesn't jump, and steer measures its first
  // speed from here.
  m_TouchEndState = m_LastState = GetCurState();
  const auto hits = hitsAt(position);
  m_TouchUI = isOverCanvas(hits);
  if (!m_TouchUI) {
    stopRoutines(*this);
    m_CurrendSpeed = 0;  // or it would roll on when the finger leaves
  }
  // The story's own window may count as canvas and leave a rolling camera alone, yet a drag can
  // start on it.
  if (!isOverOtherWindow(hits)) m_Touched = true;
}

void StoryCameraControl::onFingerMove(const Touch& touch) {
  if (!m_Touched) return;
  m_IsDraging = true;
  // A touch tells of its own time, which may be another than the frame's.
  float factor = touch.time == 0 ? 1 : engine::clock().frameTime() / touch.time;
  // With a frame of 0.02 seconds and a touch time of 0.01, 20 pixels count double and are then
  // halved: 20 again.
  const float way = touch.delta.y * factor * 0.5f;
  if (runMode == RunMode::eMove && std::abs(way) <= 0.1f) return;
  // Moving the finger up lowers the state. These bounds are those of dragging, so the state may go
  // past the bounds of rest until the finger leaves.
  m_TouchEndState = clamp(m_TouchEndState - way * m_RollSpeedFactor, CamLowBound(), CamHighBound());
}

void StoryCameraControl::onFingerUp(Vec2 position) {
  m_IsDraging = m_Touched = false;
  if (!m_TouchUI && !isOverCanvas(hitsAt(position))) stopRoutines(*this);
  const float state = GetCurState();
  // Within the bounds the clamp returns the state unchanged, so a difference means it was dragged
  // too far: 42 with a bound of 38 springs back to 38. This comes before rolling, which a fast
  // finger would otherwise start from outside.
  if (const float rest = toBounceBounds(state); rest != state) {
    stopRoutines(*this);
    startRoutine(*this, tween(this, state, rest, m_BounceSpeedFactor, {}));
  } else if (std::abs(m_CurrendSpeed) > m_RollLerpSpeedMagValue) {
    stopRoutines(*this);
    startRoutine(*this, roll(this));
  }
}

// --- After every frame's updates ---

void StoryCameraControl::ForceUpdate() {
  // The order matters: the path is sought from where the drag has brought the camera, and the
  // lights hear of the new state.
  if (m_IsDraging) steer();
  followPath();
  tellLights();
}

void StoryCameraControl::steer() {
  const float state = GetCurState(), time = engine::clock().frameTime();
  approach(m_TouchEndState, time * m_Param.m_CamFllowFactor);
  // The state was read before approach, so this is the movement since the last reading, in states
  // per second: 0.4 in 0.02 seconds is 20. onFingerUp decides by it whether to roll.
  m_CurrendSpeed = time > 0 ? (state - m_LastState) / time : 0;
  m_LastState = state;
}

std::optional<Vec3> StoryCameraControl::LineLineIntersection(const Ray& line1, const Ray& line2) {
  const Vec3 between = line2.origin - line1.origin;
  const Vec3 square = glm::cross(line1.direction, line2.direction);
  const float size = glm::dot(square, square);
  // The first test finds lines that pass each other without meeting, the second those that are
  // parallel, where the division below would fail.
  if (std::abs(glm::dot(between, square)) >= 0.0001f || size <= 0.0001f) return {};
  // For a line from the origin along x and one from (3, -2, 0) along y, this is 3 / 1, so the
  // point (3, 0, 0).
  return line1.at(glm::dot(glm::cross(between, line2.direction), square) / size);
}

void StoryCameraControl::followPath() {
  if (!m_MainCamera) return;
  const Ray view = m_MainCamera->viewportRay(m_ViewCenter);
  // The normal of the plane that holds both the view ray and the sideways direction. Where the
  // path crosses it, a shift along x alone can bring the path into the view's centre.
  const Vec3 normal = glm::cross(view.direction, kRight);
  for (size_t i = 0; i + 1 < m_KeyPoints.size(); ++i) {
    if (!m_KeyPoints[i] || !m_KeyPoints[i + 1]) continue;
    const Vec3 a = m_KeyPoints[i]->transform().position();
    const Vec3 b = m_KeyPoints[i + 1]->transform().position();
    const Ray segment{a, normalized(b - a)};
    const auto distance = linePlane(segment, view.origin, normal);
    if (!distance) continue;
    const Vec3 onPath = segment.at(*distance);
    // Between the ends, the ways to them point in opposite directions. With ends at 0 and 10, a
    // crossing at 4 gives -4 * 6 and is taken; one at 12 gives -12 * -2 and is passed over.
    if (glm::dot(a - onPath, b - onPath) >= 0) continue;
    if (glm::distance(onPath, view.origin) >= bianchang) continue;
    if (auto seen = LineLineIntersection({onPath, kRight}, view)) {
      // If the path is at x 5 and the view meets that line at x 3, the camera moves by 2.
      m_MainCamera->transform().move({onPath.x - seen->x, 0, 0}, true);
    }
    return;
  }
}

void StoryCameraControl::tellLights() {
  const float progress = GetCurRollProgress();
  if (PointLightMgr) {
    pointLightMgr = PointLightMgr;
    pointLightMgr->UpdatePointLight(progress);
  }
  // The diffuse lights hear of the progress only when pointLightMgr is set, be it from the start
  // or just above.
  if (pointLightMgr && diffuseLightMgr) diffuseLightMgr->UpdateDiffuseLight(progress);
}

// --- Descriptions ---

static const Enumeration runModes("RunMode", constants<RunMode::eRotate, RunMode::eMove>);

void StoryCameraControl::StoryCamParam::describe(Class<StoryCamParam>& c) {
  c.name("StoryCameraControl.StoryCamParam").constructor<>();
  c.fields<&StoryCamParam::m_CamLowBound, &StoryCamParam::m_CamHighBound,
           &StoryCamParam::m_CamLowBounceBound, &StoryCamParam::m_CamHighBounceBound,
           &StoryCamParam::m_CamFllowFactor, &StoryCamParam::m_RollLerpInitiaFactor,
           &StoryCamParam::Init>();
  c.method<&StoryCamParam::CopyTo>();
}

void StoryCameraControl::describe(Class<StoryCameraControl>& c) {
  c.name("StoryCameraControl").base<Component>();
  c.field<&StoryCameraControl::Inst>();
  c.property<&StoryCameraControl::getCamera>("Camera");
  c.fields<&StoryCameraControl::m_Param, &StoryCameraControl::runMode,
           &StoryCameraControl::m_MainCamera, &StoryCameraControl::m_KeyPoints,
           &StoryCameraControl::m_ViewCenter, &StoryCameraControl::bianchang,
           &StoryCameraControl::fMoveDeltaMagValue, &StoryCameraControl::m_RollSpeedFactor,
           &StoryCameraControl::m_RollLerpSpeedMagValue,
           &StoryCameraControl::m_RollSpeedInitiaFactor, &StoryCameraControl::m_RollDiffValue,
           &StoryCameraControl::m_BounceSpeedFactor, &StoryCameraControl::XDownHeightPercent,
           &StoryCameraControl::ZDownHeightPercent, &StoryCameraControl::StartDownOffset,
           &StoryCameraControl::PointLightMgr, &StoryCameraControl::pointLightMgr,
           &StoryCameraControl::diffuseLightMgr>();
  // Offered through the getters, since the bounds depend on runMode: a stored 38 reads as 0.38 in
  // eMove.
  c.property<&StoryCameraControl::CamLowBound>();
  c.property<&StoryCameraControl::CamHighBound>();
  c.property<&StoryCameraControl::CamLowBounceBound>();
  c.property<&StoryCameraControl::CamHighBounceBound>();
  c.methods<&StoryCameraControl::GetCurState, &StoryCameraControl::GetCurRollProgress,
            &StoryCameraControl::TweenToTarget, &StoryCameraControl::JumpToTarget,
            &StoryCameraControl::ForceUpdate>();
}

}  // namespace kvrn
