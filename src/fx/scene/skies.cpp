/*
 * Moves a sky with the story camera's progress, and makes three star colours flash in turn. In
 * each frame the sky sends its drift to the gathered renderers, and blend turns the progress
 * through four curves into weights for sky, light and fog. Light and fog are global, so two such
 * skies at once would overwrite each other. The stars run in a routine, started on enabling, with
 * the material fetched in onCreated.
 */
#include "fx/scene/skies.h"

#include "engine/base/scalars.h"
#include "engine/frame/clock.h"
#include "engine/scene/scene_object.h"
#include "fx/scene/story_camera_control.h"

namespace kvrn {

// --- RollSceneSkyBox ---

void RollSceneSkyBox::onStarted() {
  for (auto* renderer : object().getAllBelow<MeshRenderer>()) m_Renders.push_back(renderer);
}

void RollSceneSkyBox::onUpdate() {
  m_ElapsedTime += engine::clock().frameTime();
  const float progress = m_SceneCamControl ? m_SceneCamControl->GetCurRollProgress() : 0;
  // The progress pushes the same way as the drift: speed -1 after 2 seconds, with progress 0.5 and
  // factor 10, gives -2 - 5 = -7.
  const float way = m_MoveSpeed * m_ElapsedTime + sign(m_MoveSpeed) * progress * m_OffsetFactor;
  // Wrapped into the range from -1 to 1: a way of 2.5 becomes 3.5, then 1.5, and so 0.5.
  tellRenderers("_DeltaV", repeat(way + 1, 2) - 1);
  blend(progress);
}

void RollSceneSkyBox::tellRenderers(ShaderProperty property, float value) {
  for (auto& renderer : m_Renders) {
    Material* material = renderer ? renderer->ownMaterial() : nullptr;
    if (material) material->setNumber(property, value);
  }
}

// How far it is from the first stage to the second, and then to the third.
static Vec2 stages(const Curve& curve, float progress) {
  // The lower half of the curve's values fills the first weight, the upper half the second: 0.7
  // splits into 0.5 and 0.2 and gives (1, 0.4).
  const float way = curve.evaluate(progress);
  const float first = clamp(way, 0, 0.5f);
  return 2.f * Vec2(first, clamp(way - first, 0, 0.5f));
}

template <class T>
static T blended(const T& first, const T& second, const T& third, float x, float y) {
  return lerp(lerp(first, second, x), third, y);
}

void RollSceneSkyBox::blend(float progress) {
  const Vec2 sky = stages(skyboxCurve, progress);
  tellRenderers("_Lerp1", sky.x);
  tellRenderers("_Lerp2", sky.y);

  const Vec2 day = stages(globalEnvCurve, progress);
  globalShaderValues.setVector("_GlobalEnv",
                               toVec4(blended(day1, day2, day3, day.x, day.y)) - Vec4(1));

  const Vec2 fog = stages(fogColorCurve, progress);
  Fog::color = blended(fog1, fog2, fog3, fog.x, fog.y);

  // The start takes the first way for both steps: maps are made for that.
  const Vec2 far = stages(fogDistanceCurve, progress);
  // So the start is at fogSettings3.x once the curve reaches 0.5, where the end is only at
  // fogSettings2.y.
  Fog::start = blended(fogSettings1.x, fogSettings2.x, fogSettings3.x, far.x, far.x);
  Fog::end = blended(fogSettings1.y, fogSettings2.y, fogSettings3.y, far.y, far.y);
}

// --- StarSky ---

void StarSky::onCreated() {
  auto* renderer = object().get<MeshRenderer>();
  skyMat = renderer ? renderer->sharedMaterial() : nullptr;
}

void StarSky::onEnabled() {
  // Enabled again, it must not have two loops switching the same material.
  stopRoutine(twinkling_);
  twinkling_ = startRoutine(*this, twinkle(this));
}

Routine StarSky::twinkle(Ref<StarSky> self) {
  if (!self->skyMat) co_return;
  static const ShaderProperty kSwitches[] = {"_RSplashSwitch", "_GSplashSwitch", "_BSplashSwitch"};
  // A run that was stopped in the middle of a flash leaves its colour switched on.
  for (ShaderProperty color : kSwitches) self->skyMat->setNumber(color, 0);
  for (int turn = 0;; turn = (turn + 1) % 3) {
    // With pauses of 1, 2 and 3 seconds a round takes about 6.3, as each flash adds 0.1.
    co_await seconds(turn == 0 ? self->RTickTime : turn == 1 ? self->GTickTime : self->BTickTime);
    self->skyMat->setNumber(kSwitches[turn], 1);
    co_await seconds(0.1f);
    self->skyMat->setNumber(kSwitches[turn], 0);
  }
}

// --- Descriptions ---

void RollSceneSkyBox::describe(Class<RollSceneSkyBox>& c) {
  c.name("RollSceneSkyBox").base<Component>();
  c.fields<&RollSceneSkyBox::m_SceneCamControl, &RollSceneSkyBox::skyboxCurve,
           &RollSceneSkyBox::globalEnvCurve, &RollSceneSkyBox::fogColorCurve,
           &RollSceneSkyBox::fogDistanceCurve, &RollSceneSkyBox::day1, &RollSceneSkyBox::day2,
           &RollSceneSkyBox::day3, &RollSceneSkyBox::fog1, &RollSceneSkyBox::fog2,
           &RollSceneSkyBox::fog3, &RollSceneSkyBox::fogSettings1, &RollSceneSkyBox::fogSettings2,
           &RollSceneSkyBox::fogSettings3, &RollSceneSkyBox::m_MoveSpeed,
           &RollSceneSkyBox::m_OffsetFactor>();
}

void StarSky::describe(Class<StarSky>& c) {
  c.name("StarSky").base<Component>();
  c.fields<&StarSky::RTickTime, &StarSky::GTickTime, &StarSky::BTickTime>();
}

}  // namespace kvrn
