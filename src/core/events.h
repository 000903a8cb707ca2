// Notices that are told apart by the class of what they bring.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

struct GameEvent {};

struct ResolutionChangeEvent : GameEvent {
  static void describe(Class<ResolutionChangeEvent>& c);

  int32_t oldWidth = 0, oldHeight = 0, newWidth = 0, newHeight = 0;  // pixels
};

// Equal listeners are copies of one Callback. Main thread only.
class Events {
 public:
  static Events& Instance() {
    static Events events;
    return events;
  }

  template <std::derived_from<GameEvent> T>
  void AddListener(const std::type_identity_t<Callback<void(const T&)>>& listener) {
    auto& all = listeners<T>;
    if (std::find(all.begin(), all.end(), listener) == all.end()) all.push_back(listener);
  }
  template <std::derived_from<GameEvent> T>
  void RemoveListener(const std::type_identity_t<Callback<void(const T&)>>& listener) {
    auto& all = listeners<T>;
    auto found = std::find(all.begin(), all.end(), listener);
    if (found == all.end()) return;
    const auto gone = std::move(*found);  // what goes with it may remove others: it goes last
    all.erase(found);
  }
  // What a listener throws reaches the caller, and the others are not called.
  template <std::derived_from<GameEvent> T>
  void Raise(const T& event) {
    auto now = listeners<T>;
    for (auto& listener : now) listener(event);
  }

 private:
  template <class T>
  static inline std::vector<Callback<void(const T&)>> listeners;
};

}  // namespace kvrn
