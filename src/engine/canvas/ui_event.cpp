/*
 * Calls listeners that are stored as a target and the name of a method, and builds the class names
 * of event types from their parameters. UiEvent::raise comes here first and then calls the
 * listeners added in code. A name that nobody knows is logged, and the remaining listeners still
 * hear.
 */
#include "engine/canvas/ui_event.h"

#include "engine/scene/scene_object.h"

namespace engine {

namespace {
// A scene object stands for its components, too.
bool callAnyOf(Object& target, const std::string& method, const std::vector<Value>& arguments) {
  if (callMethod(target, method, arguments)) return true;
  auto* object = cast<SceneObject>(&target);
  if (!object) return false;
  const auto components = object->components();
  // Stops at the first component that has the method; later ones with the same method are not
  // called.
  return std::any_of(components.begin(), components.end(), [&](Component* component) {
    return component && callMethod(*component, method, arguments);
  });
}
}  // namespace

void SavedEvent::tellSaved(const std::vector<Value>& arguments) const {
  // Listeners may change the list.
  const auto now = saved;
  for (const SavedListener& listener : now) {
    // An empty target is passed over without an error.
    if (!listener.target) continue;
    using Passes = SavedListener::Passes;
    const bool known =
        callAnyOf(*listener.target, listener.method,
                  listener.passes == Passes::Nothing  ? std::vector<Value>()
                  : listener.passes == Passes::Stored ? std::vector{listener.argument}
                                                      : arguments);
    if (!known) {
      log::error(listener.target->toText() + " has no method \"" + listener.method + "\"",
                 listener.target);
    }
  }
}

const char* SavedEvent::nameFor(std::initializer_list<const TypeInfo*> parameters) {
  // Parameters are appended in order, so a Bool and a Float give "UiEventBoolNumber". Types with
  // the same words share a name.
  std::string name = "UiEvent";
  for (const TypeInfo* type : parameters) {
    switch (type->kind) {
      case TypeKind::Bool:
        name += "Bool";
        break;
      case TypeKind::Text:
        name += "Text";
        break;
      case TypeKind::Object:
      case TypeKind::Struct:
        name += type->described().name();
        break;
      case TypeKind::Float:
        name += "Number";
        break;
      case TypeKind::Double:
        name += "Double";
        break;
      // Kinds not listed above all become "Integer".
      default:
        name += "Integer";
    }
  }
  // The string is local, so the kept copy is what the returned pointer refers to.
  return classes::keep(std::move(name)).data();
}

void SavedEvent::describe(Class<SavedEvent>& c) {
  c.name("SavedEvent").base<Object>();
  c.field<&SavedEvent::saved>();
}

void SavedListener::describe(Class<SavedListener>& c) {
  c.name("SavedListener");
  c.fields<&SavedListener::target, &SavedListener::method, &SavedListener::passes,
           &SavedListener::argument>();
}

static const Enumeration passes(
    "SavedListener.Passes", constants<SavedListener::Passes::Nothing, SavedListener::Passes::Stored,
                                      SavedListener::Passes::Arguments>);

}  // namespace engine
