#include "qa/test_components.h"

#include "core/logger.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/input.h"
#include "engine/render/material_tweens.h"
#include "engine/render/renderer.h"
#include "engine/render/supplied_effects.h"
#include "fx/scene/main_camera.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- ClickEventTester ---

void ClickEventTester::PrintInfo(const std::string& handler, const PointerEvent* event) {
  D::Log(handler + " ------- Begin");
  std::vector<PointerHit> hits;
  if (const PointerEvents* events = PointerEvents::current()) {
    events->castAll(event ? event->position : Input::mousePosition(), hits);
  }
  for (const PointerHit& hit : hits) {
    if (hit.object) D::Log(TestUtilities::GetTotalPath(&hit.object->transform()));
  }
  D::Log(handler + " ------- End");
}

void ClickEventTester::onUpdate() {
  if (!Input::mouseDown()) return;
  const PointerEvents* events = PointerEvents::current();
  if (!events || !events->isOverUi(0)) return castIntoScene();
  if (SceneObject* selected = events->selected())
    D::LogFormat("Click UI:{0}, name:{1}", selected->toText(), selected->name());
  else
    D::Log("Click UI: Null");
}

void ClickEventTester::castIntoScene() {
  const Camera* camera = Camera::main();
  if (!camera) return;
  m_CustomRay = camera->screenRay(Input::mousePosition());
  if (m_ObjHit) debugLines.push_back({m_CustomRay.origin, m_ObjHit->point, {1, 0, 0, 1}});
  constexpr float kLength = 100;
  m_ObjHit = castRay(m_CustomRay, kLength);
  if (SceneObject* object = m_ObjHit ? m_ObjHit->object() : nullptr)
    D::LogFormat("Click Object:{0}, name:{1}", object->toText(), object->name());
  else
    log::info("Click Null");
}

// --- CommonCompTester ---

void CommonCompTester::onEnabled() {
  if (!sEnableTest) object().setActive(false);
}

void CommonCompTester::SetCommonTestEnable(bool enable) {
  sEnableTest = enable;
  SetComponentsActive(enable);
}

void CommonCompTester::SetComponentsActive(bool active) {
  // What becomes active may end others.
  std::vector<Ref<Component>> testers;
  for (Component* tester : findComponents(classOf<CommonCompTester>(), Search::InactiveToo)) {
    testers.emplace_back(tester);
  }
  for (const Ref<Component>& tester : testers) {
    if (tester) tester->object().setActive(active);
  }
}

// --- SwitchWnd ---

void SwitchWnd::onCreated() {
  for (size_t i = 0; i < WndArray.size(); ++i) {
    if (WndArray[i] && WndArray[i]->activeSelf()) StartIdx = static_cast<int32_t>(i);
  }
}

void SwitchWnd::onUpdate() {
  if (WndArray.empty() || !Input::keyDown(Key::Space)) return;
  const auto count = static_cast<int32_t>(WndArray.size());
  StartIdx = (StartIdx + 1) % count;
  const auto windows = WndArray;
  for (int32_t i = 0; i < count; ++i) {
    if (windows[i]) windows[i]->setActive(i == StartIdx);
  }
}

// --- TweenKitDemo ---

void TweenKitDemo::onStarted() {
  const Ref<Tween> flight = tweenLocalPath(
      *target, waypoints, 10, {.kind = pathType, .isClosed = true, .lookAhead = 0.001f});
  flight->setEase(ease::Linear);
  flight->setLoops(-1);

  constexpr float kSeconds = 5;
  auto* renderer = targetMat ? targetMat->get<MeshRenderer>() : nullptr;
  Material* own = renderer ? renderer->ownMaterial() : nullptr;
  if (!own) return D::LogError("targetMat shows no material", this);
  Material& material = *own;
  colorTween = tweenColor(material, toColorMat, kSeconds);
  colorTween->setLoops(-1, LoopKind::BackAndForth);
  emissionTween = tweenColor(material, Color(0, 0, 0, 0), kSeconds, "_EmissionColor");
  emissionTween->setLoops(-1, LoopKind::BackAndForth);
  offsetTween = tweenTextureOffset(material, Vec2(1), kSeconds);
  offsetTween->setEase(ease::Linear);
  offsetTween->setLoops(-1, LoopKind::AddUp);
}

// --- TestUtilities ---

static AntiAliasing* antiAliasing() {
  SceneObject* camera = CMainCamera::CamGo();
  return camera ? camera->get<AntiAliasing>() : nullptr;
}

void TestUtilities::SwitchTurnOnOffFXAA(bool bOn) {
  if (AntiAliasing* effect = antiAliasing()) effect->setEnabled(bOn);
}
void TestUtilities::SwitchStandardFXAA(bool bStandard) {
  if (AntiAliasing* effect = antiAliasing()) effect->standard = bStandard;
}
std::string TestUtilities::GetTotalPath(Transform* p) {
  return UIManager::GetGameObjectFullPath(p ? &p->object() : nullptr);
}

// --- Descriptions ---

void ClickEventTester::describe(Class<ClickEventTester>& c) {
  c.name("ClickEventTester").base<Component>().implements<PointerHandler>();
}

void CommonCompTester::describe(Class<CommonCompTester>& c) {
  c.name("CommonCompTester").base<Component>();
  c.field<&CommonCompTester::sEnableTest>();
  c.method<&CommonCompTester::SetCommonTestEnable>();
}

void SwitchWnd::describe(Class<SwitchWnd>& c) {
  c.name("SwitchWnd").base<Component>();
  c.fields<&SwitchWnd::WndArray, &SwitchWnd::StartIdx>();
}

void TweenKitDemo::describe(Class<TweenKitDemo>& c) {
  using T = TweenKitDemo;
  c.name("TweenKitDemo").base<Component>();
  c.fields<&T::target, &T::waypoints, &T::pathType, &T::targetMat, &T::toColorMat>();
}

void TestUtilities::describe(Class<TestUtilities>& c) {
  c.name("TestUtilities");
  c.methods<&TestUtilities::SwitchTurnOnOffFXAA, &TestUtilities::SwitchStandardFXAA,
            &TestUtilities::GetTotalPath>();
}

void TestLuaHostGenerate::describe(Class<TestLuaHostGenerate>& c) {
  c.name("Kvrn.UI.TestLuaHostGenerate").base<Object>();
  c.constructor<>();
  c.field<&TestLuaHostGenerate::test>();
}

}  // namespace kvrn
