// The loads that span frames.
#pragma once

#include <functional>

#include "engine/content/bundle.h"

namespace engine {

class Loads {
 public:
  // The work on the main thread; false or an exception when it fails.
  using Finish = std::function<bool()>;

  // `prepare` may run on any thread. What it answers runs on the main thread, in a later frame;
  // then the operation ends. `name` is what the load gate knows the load by.
  static void add(const std::string& name, Ref<Operation> operation,
                  std::function<Finish()> prepare);
  // The same for work that brings an object.
  using MakeObject = std::function<Ref<Object>()>;
  static Ref<Loading> add(const std::string& name, std::function<MakeObject()> prepare);

  // From now on files are read and decoded on other threads. Otherwise every load is done in
  // the next frame, on the main thread, which makes tests repeatable.
  static void useThreads(bool use = true);
};

}  // namespace engine
