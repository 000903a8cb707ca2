/*
 * Moves widgets with the pointer and reports drags to callbacks and scripts. One component follows
 * the pointer itself and, on release, asks the UI manager what lies under it; another turns the
 * pointer's steps into moves along one axis and adds them up. Both get begin, drag and end in that
 * order and keep what begin has recorded for the later calls. Apart from them, a component
 * compares the pressed state of each frame with the one before to find the end of all touches.
 */
#include "ui/controls/drag_and_drop.h"

#include "core/script/lua_notify_handler.h"
#include "engine/device/input.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- QGUIDragable ---

void QGUIDragable::SetDragFollowPosition(PointerEvent* eventData) {
  if (!DragableActive || !eventData || !eventData->pressCamera) return;
  // Once the widget hangs below DragTopTransform, later steps leave the recorded place alone. The
  // local position is read before the parent changes, because it is relative to the old one.
  if (DragTopTransform && transform().parent() != DragTopTransform) {
    DragInitLocalPosition = transform().localPosition();
    DragInitParentTransform = transform().parent();
    transform().setParent(DragTopTransform);
  }
  transform().setPosition(eventData->pressCamera->screenToWorld(Vec3(eventData->position, 0)));
}

// The parent comes first, since the recorded position is local to it. Without a recorded parent
// there is no place to go back to, and the widget stays.
void QGUIDragable::ResetToBeforeDrag() {
  if (!DragTopTransform || !DragInitParentTransform) return;
  transform().setParent(DragInitParentTransform);
  transform().setLocalPosition(DragInitLocalPosition);
}

void QGUIDragable::onBeginDrag(PointerEvent* event) {
  SetDragFollowPosition(event);
  OnBeginDragCallback();
}

void QGUIDragable::onDrag(PointerEvent* event) {
  SetDragFollowPosition(event);
  OnDragCallback();
}

void QGUIDragable::onEndDrag(PointerEvent* event) {
  if (!DragableActive) return;
  SetDragFollowPosition(event);
  const Ref<SceneObject> target =
      UIManager::Motor_GetFirstDragReleasedDropObject(&object(), event, RaycastDropDepth);
  OnEndDragCallback(target);
}

// --- QGUIDragableControl ---

void QGUIDragableControl::onBeginDrag(PointerEvent*) {
  m_bIsDragging = true;
  m_DragDelta = Vec2(0);
  m_onBeginDrag();
}

void QGUIDragableControl::onDrag(PointerEvent* event) {
  // Steps that come without a begin before them, or after the end, are ignored.
  if (!m_bIsDragging || !event) return;
  const Vec2 delta = event->delta;
  // A step of (3, 5) moves a vertical widget by 5 and a horizontal one by 3. The sum and the
  // callback get both axes, even while Dragable is off.
  if (Dragable) {
    const Vec3 move = _dragtype == DragType::_vertical ? Vec3(0, delta.y, 0) : Vec3(delta.x, 0, 0);
    transform().setLocalPosition(transform().localPosition() + move);
  }
  m_DragDelta += delta;
  m_onDrag(delta.x, delta.y);
}

void QGUIDragableControl::onEndDrag(PointerEvent*) {
  m_bIsDragging = false;
  // The sum of the steps since the drag began: (3, 5) and (-1, 2) give (2, 7). It is kept
  // afterwards, so GetDragDelta answers with it until the next drag begins.
  m_onEndDrag(m_DragDelta.x, m_DragDelta.y);
}

void QGUIDragableControl::onDestroyed() {
  // Empties the callbacks so that whatever they have captured is let go together with the widget.
  m_onBeginDrag = nullptr;
  m_onDrag = m_onEndDrag = nullptr;
}

// --- DragEndDetectManager ---

DragEndDetectManager* DragEndDetectManager::Instance() {
  // The scene is searched only while the cached reference is empty; if nothing is found, the next
  // call searches again.
  if (!_instance) _instance = findComponent<DragEndDetectManager>();
  return _instance;
}

void DragEndDetectManager::onLateUpdate() {
  const bool isPressed = !Input::touches().empty() || Input::mouseHeld();
  // The exchange stores the new state and yields the old one, so only the change from pressed to
  // released notifies, and once. When one of two fingers is lifted, the other still counts as
  // pressed and nothing is sent.
  if (std::exchange(_pressed, isPressed) && !isPressed) {
    notify<&LuaNotifyHandler::OnDragEndDetect_Action>();
  }
}

// --- Descriptions ---

void QGUIDragable::describe(Class<QGUIDragable>& c) {
  using D = QGUIDragable;
  c.name("QGUIDragable").base<Component>().implements<PointerHandler>();
  c.fields<&D::RaycastDropDepth, &D::DragableActive, &D::DragTopTransform,
           &D::DragInitParentTransform, &D::DragInitLocalPosition, &D::OnBeginDragCallback,
           &D::OnDragCallback, &D::OnEndDragCallback>();
  c.methods<&D::SetDragFollowPosition, &D::ResetToBeforeDrag>();
}

void QGUIDropable::describe(Class<QGUIDropable>& c) {
  c.name("QGUIDropable").base<Component>().implements<PointerHandler>();
  c.field<&QGUIDropable::OnDropCallback>();
}

static const Enumeration dragTypes("QGUIDragableControl.DragType",
                                   constants<QGUIDragableControl::DragType::_vertical,
                                             QGUIDragableControl::DragType::_horizontal>);

void QGUIDragableControl::describe(Class<QGUIDragableControl>& c) {
  c.name("QGUIDragableControl").base<Component>().implements<PointerHandler>();
  c.fields<&QGUIDragableControl::Dragable, &QGUIDragableControl::_dragtype,
           &QGUIDragableControl::m_onBeginDrag, &QGUIDragableControl::m_onDrag,
           &QGUIDragableControl::m_onEndDrag>();
  c.method<&QGUIDragableControl::GetDragDelta>();
}

void DragEndDetectManager::describe(Class<DragEndDetectManager>& c) {
  c.name("DragEndDetectManager").base<Component>();
  c.property<&DragEndDetectManager::Instance>();
}

}  // namespace kvrn
