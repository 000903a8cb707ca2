// Dragging widgets with the finger.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace kvrn {

using namespace engine;

// Follows the finger.
class QGUIDragable final : public Component {
 public:
  static void describe(Class<QGUIDragable>& c) { c.name("QGUIDragable").base<Component>(); }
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

  // Everybody who listens hears. `dragged` gets each step, `ended` the whole way.
  Event<> m_onBeginDrag;
  Event<float, float> m_onDrag, m_onEndDrag;

  Vec2 GetDragDelta() { return m_DragDelta; }

  void onBeginDrag(PointerEvent* event) override;
  void onDrag(PointerEvent* event) override;
  void onEndDrag(PointerEvent* event) override;

 private:
  bool m_bIsDragging = false;
  Vec2 m_DragDelta{0};
};

}  // namespace kvrn
