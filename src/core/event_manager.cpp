/*
 * Keeps the listeners of each notice and calls them in the order they were added. Each operation
 * gets the notice's Registry from find. While a notice is being broadcast its list stays
 * unchanged: requests collect in delay and needRelease, and BroadcastInternal carries them out
 * after the last listener.
 */
#include "core/event_manager.h"

#include "core/logger.h"

namespace kvrn {

// The underlying type makes this a complete type, enough for the signature; it has to match the
// full definition.
enum class EnumRecordContext : int32_t;  // of the voice messages

struct EventManager::Registry {
  Signature signature;
  std::vector<Listener> handlers{};

  bool isBroadcasting = false;
  // Asked for during the broadcast.
  struct DelayInfo {
    Listener handler;
    bool isAdd;
  };
  std::vector<DelayInfo> delay{};
  bool needRelease = false;

  void add(const Listener& listener) {
    if (std::find(handlers.begin(), handlers.end(), listener) == handlers.end()) {
      handlers.push_back(listener);
    }
  }
  // What goes with a listener may remove others: it goes last.
  void remove(const Listener& listener) {
    auto found = std::find(handlers.begin(), handlers.end(), listener);
    if (found == handlers.end()) return;
    // Keeps the listener alive until the list is whole again, since its destruction may call back
    // into this class.
    const Listener gone = std::move(*found);
    handlers.erase(found);
  }
  void clear() { const auto gone = std::exchange(handlers, {}); }
};

EventManager::Registry& EventManager::find(EnumEventType type, const char* operation) {
#define NOTICE(name, ...) {EnumEventType::name, {signatureOf<__VA_ARGS__>()}},
#define NOTHING(name)
  // Built at the first call. Unused numbers expand to nothing and so have no entry.
  static std::map<EnumEventType, Registry> registries{EVENT_TYPES(NOTICE, NOTHING)};
#undef NOTICE
#undef NOTHING
  auto found = registries.find(type);
  if (found == registries.end()) {
    throw std::invalid_argument(std::string("CEventManager.") + operation +
                                " got unknown event type");
  }
  return found->second;
}

void EventManager::AddListenerInternal(EnumEventType type, const Listener& listener,
                                       const Signature& signature) {
  Registry& registry = find(type, "AddListener");
  if (registry.signature != signature) {
    throw std::invalid_argument("CEventManager.AddListener got wrong delegate type");
  }
  // An added listener is first called in the next broadcast; one removed now may still be called
  // in this one.
  if (registry.isBroadcasting) return registry.delay.push_back({listener, true});
  registry.add(listener);
}

void EventManager::RemoveListenerInternal(EnumEventType type, const Listener& listener) {
  Registry& registry = find(type, "RemoveListener");
  if (registry.isBroadcasting) return registry.delay.push_back({listener, false});
  registry.remove(listener);
}

void EventManager::RemoveAllListener(EnumEventType type) {
  Registry& registry = find(type, "RemoveListener");
  if (registry.isBroadcasting)
    registry.needRelease = true;
  else
    registry.clear();
}

void EventManager::BroadcastInternal(EnumEventType type,
                                     const std::function<void(const Listener&)>& call) {
  Registry& registry = find(type, "Broadcast");
  // The flag belongs to one notice, so a listener may broadcast a different one.
  if (registry.isBroadcasting) {
    throw std::invalid_argument("CEventManager.Broadcast recursive broadcast is now allowed");
  }
  registry.isBroadcasting = true;
  for (const Listener& listener : registry.handlers) D::guarded([&] { call(listener); });
  registry.isBroadcasting = false;

  // The flag is already down and delay emptied, so requests made while this loop runs act at once.
  for (auto& [handler, isAdd] : std::exchange(registry.delay, {})) {
    if (isAdd)
      registry.add(handler);
    else
      registry.remove(handler);
  }
  // Comes last, so it also drops listeners added during the same broadcast.
  if (std::exchange(registry.needRelease, false)) registry.clear();
}

}  // namespace kvrn
