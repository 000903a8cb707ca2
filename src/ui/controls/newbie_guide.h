// Holes in the darkened screen, through which the player touches what the guide speaks of.
#pragma once

#include "engine/canvas/graphic.h"
#include "engine/canvas/pointer_event.h"

namespace kvrn {

using namespace engine;

// Lies over the screen without being seen. A hole is |x / a|^p + |y / b|^q < 1 in the world: powers
// of 2 make an ellipse, larger ones a rectangle with round corners.
//
// Either touches fall through the holes and are blocked elsewhere; or it takes those in the holes,
// hands them on to what lies under it, and lets the others fall through.
class NewbieGuideEmptyRaycast final : public Graphic, public PointerHandler {
 public:
  static void describe(Class<NewbieGuideEmptyRaycast>& c);

  static constexpr int HollowedGroupItemsCount = 4;
  // One entry for each hole. Powers below 1 switch it off.
  std::vector<Vec2> HollowedCurvePowerVecArr{HollowedGroupItemsCount};
  std::vector<Vec4> HallowedPosInfoArr{HollowedGroupItemsCount};  // middle and size

  bool SwallowClickEvent = false;  // takes every touch
  bool PassThroughToNextUI = false;
  Ref<SceneObject> mNextUIGo;  // has heard a press that was handed on, and will hear the release

  void SetHollowedInfoAtIndex(int32_t index, Vec2 powers, Vec4 posInfo);
  bool PreCheckPreEventValid(PointerEvent* eventData);
  bool PreCheckEventValid(PointerEvent* eventData);

  bool hitTest(Vec2 screenPoint, Camera* camera) const override;
  void onPointerDown(PointerEvent* event) override;
  void onPointerUp(PointerEvent* event) override;
  void onPointerClick(PointerEvent* event) override { forward(event, PointerKind::Click); }
  void onBeginDrag(PointerEvent* event) override { forward(event, PointerKind::BeginDrag); }
  void onDrag(PointerEvent* event) override { forward(event, PointerKind::Drag); }
  void onEndDrag(PointerEvent* event) override { forward(event, PointerKind::EndDrag); }
  void onPointerEnter(PointerEvent* event) override { forward(event, PointerKind::Enter); }
  void onPointerExit(PointerEvent* event) override { forward(event, PointerKind::Exit); }

 protected:
  void populate(MeshBuilder&) override {}

 private:
  bool isOpen(int slot) const;
  bool isInHole(int slot, Vec2 worldPoint) const;
  void moveToMiddle(PointerEvent& event) const;
  SceneObject* forward(PointerEvent* event, PointerKind kind);
  SceneObject* findCard(const PointerEvent& event) const;

  bool isHandingOn_ = false;
};

// Places a hole in the picture that darkens the screen, while the guide is being designed.
class NewbieGuideDesignHelper final : public Component {
 public:
  static void describe(Class<NewbieGuideDesignHelper>& c);

  enum class HallowedType : int32_t { None, Oval, Rect };

  bool OpenRealTimeRefresh = false;
  HallowedType NewbieGuideHallowedType = HallowedType::Oval;
  float PosX = 0, PosY = 0, Width = 100, Height = 100;  // in its own space
  Ref<Material> mat;

  void onCreated() override;
  void onLateUpdate() override;

 private:
  void write(float power, float scale, Vec4 place) const;

  bool mReset = false;
};

}  // namespace kvrn
