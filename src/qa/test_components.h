// Components that testers put on objects, and small helpers for them.
#pragma once

#include "engine/canvas/pointer_event.h"
#include "engine/frame/transform_tweens.h"
#include "engine/render/collider.h"

namespace kvrn {

using namespace engine;

// Logs what pointers do to its object, and what every click of the mouse meets.
class ClickEventTester final : public Component, public PointerHandler {
 public:
  static void describe(Class<ClickEventTester>& c);

  Ray m_CustomRay;
  std::optional<RayHit> m_ObjHit;  // of the last ray that was cast into the scene

  void onPointerEnter(PointerEvent* event) override { PrintInfo("OnPointerEnter", event); }
  void onPointerExit(PointerEvent* event) override { PrintInfo("OnPointerExit", event); }
  void onPointerDown(PointerEvent* event) override { PrintInfo("OnPointerDown", event); }
  void onPointerUp(PointerEvent* event) override { PrintInfo("OnPointerUp", event); }
  void onPointerClick(PointerEvent* event) override { PrintInfo("OnPointerClick", event); }
  void onUpdate() override;

 private:
  static void PrintInfo(const std::string& handler, const PointerEvent* event);
  void castIntoScene();
};

// Its object is only there while the tests are switched on.
class CommonCompTester final : public Component {
 public:
  static void describe(Class<CommonCompTester>& c);

  static inline bool sEnableTest = false;
  static void SetCommonTestEnable(bool enable);

  void onEnabled() override;

 private:
  static void SetComponentsActive(bool active);
};

// The space bar shows one window after another.
class SwitchWnd final : public Component {
 public:
  static void describe(Class<SwitchWnd>& c);

  std::vector<Ref<SceneObject>> WndArray;
  int32_t StartIdx = 0;

  void onCreated() override;
  void onUpdate() override;
};

// An object that flies round in circles, and a material that changes.
class TweenKitDemo final : public Component {
 public:
  static void describe(Class<TweenKitDemo>& c);

  Ref<Transform> target;
  std::vector<Vec3> waypoints{
      {-0.1600456f, 6.08342f, 4.091033f},  {-0.601099f, 3.62583f, 4.585644f},
      {-0.7716999f, 3.670125f, 5.471245f}, {-0.1890011f, 4.928549f, 5.897391f},
      {1.823636f, 6.629008f, 4.50497f},    {1.076195f, 5.754259f, 4.593299f},
      {0.417979f, 5.10138f, 4.898045f}};
  PathKind pathType = PathKind::CatmullRom;
  Ref<SceneObject> targetMat;  // whose first material it is
  Color toColorMat = kWhite;
  Ref<Tween> colorTween, emissionTween, offsetTween;

  void onStarted() override;
};

struct TestUtilities {
  static void describe(Class<TestUtilities>& c);

  // Of the main camera's picture.
  static void SwitchTurnOnOffFXAA(bool bOn);
  static void SwitchStandardFXAA(bool bStandard);
  static std::string GetTotalPath(Transform* p);  // "Root/Child/"
};

// For tests of how scripts make and use objects.
class TestLuaHostGenerate final : public Object {
 public:
  static void describe(Class<TestLuaHostGenerate>& c);

  int32_t test = 0;
};

}  // namespace kvrn
