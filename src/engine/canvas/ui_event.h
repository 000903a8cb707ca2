// Events of widgets. C++, scripts and methods that the layout names listen to them.
#pragma once

#include "engine/base/event.h"
#include "engine/base/log.h"
#include "engine/object/description.h"

namespace engine {

// A listener that is stored with its widget.
struct SavedListener {
  static void describe(Class<SavedListener>& c);

  enum class Passes { Nothing, Stored, Arguments };

  Ref<Object> target;
  std::string method;
  Passes passes = Passes::Arguments;  // what the method is given
  Value argument;                     // the stored one
};

// What all events of widgets have in common.
class SavedEvent : public Object {
 public:
  static void describe(Class<SavedEvent>& c);

  // They hear first.
  std::vector<SavedListener> saved;

 protected:
  void tellSaved(const std::vector<Value>& arguments) const;
  // "UiEvent", "UiEventBool", ...
  static const char* nameFor(std::initializer_list<const TypeInfo*> parameters);
};

// Listeners hear in the order in which they were added; for changes in the middle of a call see
// Event (base/event.h). One that fails ends the call and is logged. Whoever holds the event can use
// it when its widget is gone.
template <class... Args>
class UiEvent final : public SavedEvent {
 public:
  static void describe(Class<UiEvent>& c);

  using Listener = Callback<void(Args...)>;

  // A function that is added twice hears twice.
  ListenerId add(Listener listener);
  bool remove(ListenerId id);
  // The first one that is this function.
  bool remove(const Listener& listener);
  // The saved ones stay.
  void removeAll();

  void raise(Args... arguments);

 private:
  struct Added {
    ListenerId id;
    Listener listener;
  };
  std::vector<Added> added_;
  Event<Args...> event_;
};

// Describes an event that a widget holds, and its saved listeners as a stored field.
template <auto Member, class T>
void describeEvent(Class<T>& c, const char* name, const char* savedName) {
  c.template property<[](const T& widget) { return (widget.*Member).get(); }>(name);
  c.template property<[](const T& widget) { return (widget.*Member)->saved; },
                      [](T& widget, std::vector<SavedListener> saved) {
                        (widget.*Member)->saved = std::move(saved);
                      }>(savedName)
      .stored();
}

// --- Bodies ---

namespace ui_events {
template <class T>
Value valueOf(const T& argument) {
  if constexpr (std::is_pointer_v<T>)
    return Value(static_cast<Object*>(argument));
  else
    return toValue(typeOf<T>(), &argument);
}
}  // namespace ui_events

template <class... Args>
ListenerId UiEvent<Args...>::add(Listener listener) {
  const ListenerId id = event_.add(listener);
  added_.push_back({id, std::move(listener)});
  return id;
}

template <class... Args>
bool UiEvent<Args...>::remove(ListenerId id) {
  std::erase_if(added_, [&](const Added& added) { return added.id == id; });
  return event_.remove(id);
}

template <class... Args>
bool UiEvent<Args...>::remove(const Listener& listener) {
  auto found = std::find_if(added_.begin(), added_.end(),
                            [&](const Added& added) { return added.listener == listener; });
  return found != added_.end() && remove(found->id);
}

template <class... Args>
void UiEvent<Args...>::removeAll() {
  added_.clear();
  event_.clear();
}

template <class... Args>
void UiEvent<Args...>::raise(Args... arguments) {
  const Ref<UiEvent> self = this;
  guarded(nullptr, [&] {
    if (!saved.empty()) tellSaved({ui_events::valueOf(arguments)...});
    event_(arguments...);
  });
}

template <class... Args>
void UiEvent<Args...>::describe(Class<UiEvent>& c) {
  c.name(nameFor({&signature::parameterType<Args>()...})).template base<SavedEvent>();
  c.template method<[](UiEvent& event, Listener listener) { event.add(std::move(listener)); }>(
      "add");
  c.template method<[](UiEvent& event, Listener listener) { return event.remove(listener); }>(
      "remove");
  c.template method<&UiEvent::removeAll>("removeAll");
  c.template method<&UiEvent::raise>("raise");
}

}  // namespace engine
