/*
 * Calls methods by name on the components of an object, at once or through a queue. The free
 * message function may be called from any thread and only stores the texts; beginFrame takes them
 * out and delivers them in the order in which they came.
 */
#include <mutex>

#include "engine/base/log.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"

namespace engine {

int SceneObject::message(std::string_view method, const std::string* text) {
  std::vector<Value> arguments;
  if (text) arguments.emplace_back(*text);
  int heard = 0;
  for (Component* component : getAll(classOf<Component>())) {
    // An earlier component's method may have destroyed this one, as the list was made before the
    // first call.
    if (component->destroyed() || !component->classInfo().method(method)) continue;
    ++heard;  // one that fails has heard, too
    guarded(component, [&] { callMethod(*component, method, arguments); });
  }
  return heard;
}

namespace {

struct Message {
  std::string objectName, method, text;
};

struct Post {
  std::mutex lock;
  std::vector<Message> messages;
};
Post& post() {
  static auto* const post = new Post;  // threads may still write while the program ends
  return *post;
}

void deliver(const Message& message) {
  SceneObject* object = findObject(message.objectName);
  if (!object) {
    log::error("no object \"" + message.objectName + "\" to hear \"" + message.method + "\"");
  } else if (object->message(message.method, &message.text) == 0) {
    log::error("nobody on \"" + message.objectName + "\" has a method \"" + message.method + "\"",
               object);
  }
}

}  // namespace

void message(std::string objectName, std::string method, std::string text) {
  std::lock_guard guard(post().lock);
  post().messages.push_back({std::move(objectName), std::move(method), std::move(text)});
}

void LifeCycle::beginFrame(double time) {
  time_ = time;
  std::vector<Message> messages;
  {
    // Swapped out under the lock but delivered without it: a method that posts a message would
    // otherwise block on its own lock. Its message waits for the next frame.
    std::lock_guard guard(post().lock);
    messages.swap(post().messages);
  }
  for (const Message& message : messages) deliver(message);
}

}  // namespace engine
