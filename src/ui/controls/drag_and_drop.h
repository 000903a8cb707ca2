// Dragging widgets with the finger.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace kvrn {

using namespace engine;

// Follows the finger on a canvas with a camera, above everything else where it is told so.
class QGUIDragable final : public Component, public PointerHandler {
 public:
  static void describe(Class<QGUIDragable>& c);

  int32_t RaycastDropDepth = 1;  // how many things under the finger may take it
  bool DragableActive = true;
  Ref<Transform> DragTopTransform;  // holds it while it is dragged, and afterwards
  Ref<Transform> DragInitParentTransform;
  Vec3 DragInitLocalPosition{0};

  Callback<void()> OnBeginDragCallback, OnDragCallback;
  Callback<void(SceneObject*)> OnEndDragCallback;  // with what has taken it, if anything

  void SetDragFollowPosition(PointerEvent* eventData);
  void ResetToBeforeDrag();

  void onBeginDrag(PointerEvent* event) override;
  void onDrag(PointerEvent* event) override;
  void onEndDrag(PointerEvent* event) override;
};

// Something can be dropped on it.
class QGUIDropable final : public Component, public PointerHandler {
 public:
  static void describe(Class<QGUIDropable>& c);

  Callback<void()> OnDropCallback;

  void onDrop(PointerEvent*) override { OnDropCallback(); }
};

// Turns a drag into a move along one axis, and tells of it.
class QGUIDragableControl final : public Component, public PointerHandler {
 public:
  static void describe(Class<QGUIDragableControl>& c);

  enum class DragType : int32_t { _vertical, _horizontal };

  bool Dragable = true;
  DragType _dragtype = DragType::_vertical;

  // The second one gets each step, the last one the whole way.
  Callback<void()> m_onBeginDrag;
  Callback<void(float, float)> m_onDrag, m_onEndDrag;

  Vec2 GetDragDelta() { return m_DragDelta; }

  void onBeginDrag(PointerEvent* event) override;
  void onDrag(PointerEvent* event) override;
  void onEndDrag(PointerEvent* event) override;
  void onDestroyed() override;

 private:
  bool m_bIsDragging = false;
  Vec2 m_DragDelta{0};
};

// Tells the scripts when the last finger has left the screen, which ends all drags of theirs.
class DragEndDetectManager final : public Component {
 public:
  static void describe(Class<DragEndDetectManager>& c);

  static DragEndDetectManager* Instance();

  void onLateUpdate() override;

 private:
  static inline Ref<DragEndDetectManager> _instance;
  bool _pressed = false;
};

}  // namespace kvrn
