#include "engine/canvas/pointer_event.h"

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"

namespace engine {

namespace {

using Handler = void (PointerHandler::*)(PointerEvent*);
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
  if (static_cast<size_t>(kind) >= std::size(handlers)) return nullptr;  // from a script
  const uint32_t bit = 1u << static_cast<int>(kind);
  if (!component || !component->isActive() || !(component->classInfo().interfaceHooks() & bit)) {
    return nullptr;
  }
  auto* handler = cast<PointerHandler>(component);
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
    PointerHandler* handler = handlerOf(component, kind);
    if (!handler) continue;
    found = true;
    const Handler handle = handlers[static_cast<int>(kind)];
    guarded(*component, [&] { (handler->*handle)(event); });
  }
  return found;
}

SceneObject* handlerAbove(SceneObject* object, PointerKind kind) {
  for (Transform* t = object ? &object->transform() : nullptr; t; t = t->parent()) {
    if (hasHandler(t->object(), kind)) return &t->object();
  }
  return nullptr;
}

SceneObject* executeUp(SceneObject* object, PointerKind kind, PointerEvent* event) {
  SceneObject* found = handlerAbove(object, kind);
  execute(found, kind, event);
  return found;
}

Camera* PointerHit::camera() const {
  if (!caster) return nullptr;
  if (auto* camera = caster->object().get<Camera>()) return camera;
  const Canvas* canvas = Canvas::above(caster->transform());
  return canvas ? canvas->eventCamera() : nullptr;
}

std::string PointerEvent::toText() const {
  auto name = [](SceneObject* object) { return object ? object->name() : "none"; };
  return "finger " + std::to_string(pointerId) + " at " + engine::toText(position) + ", over " +
         name(hovered) + ", pressing " + name(pressTarget) + ", dragging " + name(dragTarget);
}

void PointerEvent::describe(Class<PointerEvent>& c) {
  c.name("PointerEvent").base<Object>().constructor<>();
  c.field<&PointerEvent::pointerId>("pointerId");
  c.field<&PointerEvent::button>("button");
  c.field<&PointerEvent::position>("position");
  c.field<&PointerEvent::delta>("delta");
  c.field<&PointerEvent::pressPosition>("pressPosition");
  c.field<&PointerEvent::scrollDelta>("scrollDelta");
  c.field<&PointerEvent::clickTime>("clickTime");
  c.field<&PointerEvent::clickCount>("clickCount");
  c.field<&PointerEvent::dragging>("dragging");
  c.field<&PointerEvent::hovered>("hovered");
  c.field<&PointerEvent::pressTarget>("pressTarget");
  c.field<&PointerEvent::dragTarget>("dragTarget");
  c.field<&PointerEvent::pressCamera>("pressCamera");
  c.field<&PointerEvent::pressHit>("pressHit");
  c.field<&PointerEvent::currentHit>("currentHit");
}

void PointerHit::describe(Class<PointerHit>& c) {
  c.name("PointerHit");
  c.field<&PointerHit::object>("object");
  c.field<&PointerHit::caster>("caster");
  c.field<&PointerHit::distance>("distance");
  c.field<&PointerHit::worldPosition>("worldPosition");
  c.field<&PointerHit::screenPosition>("screenPosition");
  c.property<&PointerHit::isValid>("isValid");
}

void PointerHandler::describe(Class<PointerHandler>& c) {
  c.name("PointerHandler");
  c.method<&PointerHandler::onPointerEnter>("onPointerEnter");
  c.method<&PointerHandler::onPointerExit>("onPointerExit");
  c.method<&PointerHandler::onPointerDown>("onPointerDown");
  c.method<&PointerHandler::onPointerUp>("onPointerUp");
  c.method<&PointerHandler::onPointerClick>("onPointerClick");
  c.method<&PointerHandler::onDrag>("onDrag");
  c.method<&PointerHandler::onDrop>("onDrop");
  c.method<&PointerHandler::onScroll>("onScroll");
  c.method<&PointerHandler::onUpdateSelected>("onUpdateSelected");
  c.method<&PointerHandler::onSelect>("onSelect");
  c.method<&PointerHandler::onDeselect>("onDeselect");
  c.method<&PointerHandler::onMove>("onMove");
  c.method<&PointerHandler::onPrepareDrag>("onPrepareDrag");
  c.method<&PointerHandler::onBeginDrag>("onBeginDrag");
  c.method<&PointerHandler::onEndDrag>("onEndDrag");
  c.method<&PointerHandler::onSubmit>("onSubmit");
  c.method<&PointerHandler::onCancel>("onCancel");
}

namespace {

Enumeration kinds("PointerKind", {{"Enter", PointerKind::Enter},
                                  {"Exit", PointerKind::Exit},
                                  {"Down", PointerKind::Down},
                                  {"Up", PointerKind::Up},
                                  {"Click", PointerKind::Click},
                                  {"Drag", PointerKind::Drag},
                                  {"Drop", PointerKind::Drop},
                                  {"Scroll", PointerKind::Scroll},
                                  {"UpdateSelected", PointerKind::UpdateSelected},
                                  {"Select", PointerKind::Select},
                                  {"Deselect", PointerKind::Deselect},
                                  {"Move", PointerKind::Move},
                                  {"PrepareDrag", PointerKind::PrepareDrag},
                                  {"BeginDrag", PointerKind::BeginDrag},
                                  {"EndDrag", PointerKind::EndDrag},
                                  {"Submit", PointerKind::Submit},
                                  {"Cancel", PointerKind::Cancel}});
Enumeration buttons("PointerButton", {{"Left", PointerButton::Left},
                                      {"Right", PointerButton::Right},
                                      {"Middle", PointerButton::Middle}});

}  // namespace

}  // namespace engine
