// The loads that span frames.
#pragma once

#include <functional>
#include <future>

#include "engine/content/bundle.h"

namespace engine {

class Loads {
 public:
  // The work on the main thread; false or an exception when it fails.
  using Finish = std::function<bool()>;

  // `isReady` is asked in every frame. Once it answers true, the work is done and the operation
  // ends. `name` is what the load gate knows the load by.
  static void add(const std::string& name, Ref<Operation> operation, std::function<bool()> isReady,
                  Finish finish);
  // `prepare` may run on any thread. What it answers runs on the main thread, in a later frame;
  // then the operation ends.
  static void add(const std::string& name, Ref<Operation> operation,
                  std::function<Finish()> prepare);
  // The same for work that brings an object.
  using MakeObject = std::function<Ref<Object>()>;
  static Ref<Loading> add(const std::string& name, std::function<bool()> isReady, MakeObject make);
  static Ref<Loading> add(const std::string& name, std::function<MakeObject()> prepare);

  // Runs the work on another thread, or, without threads, when somebody takes its result.
  template <class F>
  static auto inBackground(F work) {
    using Result = std::invoke_result_t<F>;
    if (!usesThreads_) return std::async(std::launch::deferred, std::move(work)).share();
    auto task = std::make_shared<std::packaged_task<Result()>>(std::move(work));
    run([task] { (*task)(); });
    return task->get_future().share();
  }
  template <class T>
  static bool isReady(const std::shared_future<T>& result) {
    return result.wait_for(std::chrono::seconds(0)) != std::future_status::timeout;
  }

  // Whether a load may do one more piece of work that needs the main thread but can be spread over
  // frames. Each frame does at least one; all of them in one frame without threads.
  static bool hasTime();

  // From now on files are read and decoded on other threads. Otherwise every load is done in
  // the next frame, on the main thread, which makes tests repeatable.
  static void useThreads(bool use = true) { usesThreads_ = use; }

 private:
  static void run(std::function<void()> work);
  static inline bool usesThreads_ = false;
};

}  // namespace engine
