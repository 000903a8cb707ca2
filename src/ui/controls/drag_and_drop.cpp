#include "ui/controls/drag_and_drop.h"

namespace kvrn {

void QGUIDragableControl::onBeginDrag(PointerEvent*) {
  m_bIsDragging = true;
  m_DragDelta = Vec2(0);
  m_onBeginDrag();
}

void QGUIDragableControl::onDrag(PointerEvent* event) {
  if (!m_bIsDragging || !event) return;
  const Vec2 delta = event->delta;
  if (Dragable) {
    const Vec3 move = _dragtype == DragType::_vertical ? Vec3(0, delta.y, 0) : Vec3(delta.x, 0, 0);
    transform().setLocalPosition(transform().localPosition() + move);
  }
  m_DragDelta += delta;
  m_onDrag(delta.x, delta.y);
}

void QGUIDragableControl::onEndDrag(PointerEvent*) {
  m_bIsDragging = false;
  m_onEndDrag(m_DragDelta.x, m_DragDelta.y);
}

void QGUIDropable::describe(Class<QGUIDropable>& c) {
  c.name("QGUIDropable").base<Component>().implements<PointerHandler>();
  c.field<&QGUIDropable::OnDropCallback>();
}

namespace {
Enumeration dragTypes("QGUIDragableControl.DragType",
                      constants<QGUIDragableControl::DragType::_vertical,
                                QGUIDragableControl::DragType::_horizontal>);
}

void QGUIDragableControl::describe(Class<QGUIDragableControl>& c) {
  c.name("QGUIDragableControl").base<Component>().implements<PointerHandler>();
  c.field<&QGUIDragableControl::Dragable>();
  c.field<&QGUIDragableControl::_dragtype>();
  c.method<&QGUIDragableControl::GetDragDelta>();
}

}  // namespace kvrn
