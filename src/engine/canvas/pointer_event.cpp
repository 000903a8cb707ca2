/*
 * Delivers pointer events to the components of an object and finds who takes them. Each call goes
 * through handlerOf, which asks whether the component is active, whether its class overrides the
 * operation and whether the component itself accepts the kind. execute calls all that pass on one
 * object; handlerAbove looks for the nearest object upwards that has one, and executeUp joins the
 * two. The rest finds the camera of a hit and describes the types to scripts.
 */
#include "engine/canvas/pointer_event.h"

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"

namespace engine {

namespace {

using Handler = void (PointerHandler::*)(PointerEvent*);
// Indexed by PointerKind, so the order must be that of the enumeration. InterfaceHooks::of hands
// out its bits in the same order: Drag is 5, so it is the sixth entry here and has the bit 1 << 5.
constexpr Handler handlers[] = {&PointerHandler::onPointerEnter,   &PointerHandler::onPointerExit,
                                &PointerHandler::onPointerDown,    &PointerHandler::onPointerUp,
                                &PointerHandler::onPointerClick,   &PointerHandler::onDrag,
                                &PointerHandler::onDrop,           &PointerHandler::onScroll,
                                &PointerHandler::onUpdateSelected, &PointerHandler::onSelect,
                                &PointerHandler::onDeselect,       &PointerHandler::onMove,
                                &PointerHandler::onPrepareDrag,    &PointerHandler::onBeginDrag,
                                &PointerHandler::onEndDrag,        &PointerHandler::onSubmit,
                                &PointerHandler::onCancel};

// None when the component doesn't take events of that kind now.
PointerHandler* handlerOf(Component* component, PointerKind kind) {
  // A negative number becomes a huge one in the cast and is turned away too. This has to come
  // before the shift and before execute indexes the table.
  if (static_cast<size_t>(kind) >= std::size(handlers)) return nullptr;  // from a script
  const uint32_t bit = 1u << static_cast<int>(kind);
  if (!component || !component->isActive() || !(component->classInfo().interfaceHooks() & bit)) {
    return nullptr;
  }
  // The result is used unchecked: a set bit is taken to mean that the class implements
  // PointerHandler.
  auto* handler = cast<PointerHandler>(component);
  // The bit speaks for the whole class; this asks the single component, whose answer may change
  // from call to call.
  return handler->handles(kind) ? handler : nullptr;
}

bool hasHandler(const SceneObject& object, PointerKind kind) {
  const auto& components = object.components();
  return std::any_of(components.begin(), components.end(),
                     [&](Component* component) { return handlerOf(component, kind); });
}

}  // namespace

bool execute(SceneObject* object, PointerKind kind, PointerEvent* event) {
  if (!object) return false;
  bool found = false;
  // A handler may add and remove components.
  const auto components = object->components();
  for (Component* component : components) {
    // Asked just before each call and not for all in advance, so a component that an earlier
    // handler has switched off is passed over.
    PointerHandler* handler = handlerOf(component, kind);
    if (!handler) continue;
    // Counts as found whatever comes of the call itself.
    found = true;
    const Handler handle = handlers[static_cast<int>(kind)];
    guarded(*component, [&] { (handler->*handle)(event); });
  }
  return found;
}

SceneObject* handlerAbove(SceneObject* object, PointerKind kind) {
  // Starts at the object itself, and with no object the loop doesn't run. An object whose
  // components all decline is passed over just like one without handlers.
  for (Transform* t = object ? &object->transform() : nullptr; t; t = t->parent()) {
    if (hasHandler(t->object(), kind)) return &t->object();
  }
  return nullptr;
}

SceneObject* executeUp(SceneObject* object, PointerKind kind, PointerEvent* event) {
  // Only the nearest object with a handler hears of the event; it doesn't travel further up from
  // there. When there is none, execute gets a null object and does nothing. The answer is the
  // object chosen before its handlers ran.
  SceneObject* found = handlerAbove(object, kind);
  execute(found, kind, event);
  return found;
}

Camera* PointerHit::camera() const {
  if (!caster) return nullptr;
  // A camera on the caster's own object comes first. Otherwise the canvas at or above the caster
  // decides, and without a canvas there is no camera.
  if (auto* camera = caster->object().get<Camera>()) return camera;
  const Canvas* canvas = Canvas::above(caster->transform());
  return canvas ? canvas->eventCamera() : nullptr;
}

std::string PointerEvent::toText() const {
  // Each of the three objects may be missing, so the text never depends on a target being there.
  auto name = [](SceneObject* object) { return object ? object->name() : "none"; };
  return "finger " + std::to_string(pointerId) + " at " + engine::toText(position) + ", over " +
         name(hovered) + ", pressing " + name(pressTarget) + ", dragging " + name(dragTarget);
}

void PointerEvent::describe(Class<PointerEvent>& c) {
  c.name("PointerEvent").base<Object>().constructor<>();
  c.fields<&PointerEvent::pointerId, &PointerEvent::button, &PointerEvent::position,
           &PointerEvent::delta, &PointerEvent::pressPosition, &PointerEvent::scrollDelta,
           &PointerEvent::clickTime, &PointerEvent::clickCount, &PointerEvent::dragging,
           &PointerEvent::hovered, &PointerEvent::pressTarget, &PointerEvent::dragTarget,
           &PointerEvent::pressCamera, &PointerEvent::pressHit, &PointerEvent::currentHit>();
}

void PointerHit::describe(Class<PointerHit>& c) {
  c.name("PointerHit");
  c.fields<&PointerHit::object, &PointerHit::caster, &PointerHit::distance,
           &PointerHit::worldPosition, &PointerHit::screenPosition>();
  // Worked out from object and caster at each reading and without a setter, unlike the fields
  // above.
  c.property<&PointerHit::isValid>();
}

void PointerHandler::describe(Class<PointerHandler>& c) {
  c.name("PointerHandler");
  c.methods<&PointerHandler::onPointerEnter, &PointerHandler::onPointerExit,
            &PointerHandler::onPointerDown, &PointerHandler::onPointerUp,
            &PointerHandler::onPointerClick, &PointerHandler::onDrag, &PointerHandler::onDrop,
            &PointerHandler::onScroll, &PointerHandler::onUpdateSelected, &PointerHandler::onSelect,
            &PointerHandler::onDeselect, &PointerHandler::onMove, &PointerHandler::onPrepareDrag,
            &PointerHandler::onBeginDrag, &PointerHandler::onEndDrag, &PointerHandler::onSubmit,
            &PointerHandler::onCancel>();
}

// A new kind needs an entry here, and one at its own position in both `handlers` and
// InterfaceHooks::of.
static const Enumeration kinds(
    "PointerKind",
    constants<PointerKind::Enter, PointerKind::Exit, PointerKind::Down, PointerKind::Up,
              PointerKind::Click, PointerKind::Drag, PointerKind::Drop, PointerKind::Scroll,
              PointerKind::UpdateSelected, PointerKind::Select, PointerKind::Deselect,
              PointerKind::Move, PointerKind::PrepareDrag, PointerKind::BeginDrag,
              PointerKind::EndDrag, PointerKind::Submit, PointerKind::Cancel>);
static const Enumeration buttons(
    "PointerButton", constants<PointerButton::Left, PointerButton::Right, PointerButton::Middle>);

}  // namespace engine
