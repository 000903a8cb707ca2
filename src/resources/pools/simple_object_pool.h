// Reusable objects that several threads share. On the main thread alone, take engine/object/pool.h.
#pragma once

#include <functional>
#include <mutex>
#include <stdexcept>
#include <vector>

namespace kvrn {

// `Pointer` is what owns a pooled object: a Ref or a std::shared_ptr. There is no upper limit.
template <class Pointer>
class SimpleObjectPool {
 public:
  // `reset` brings an object that is given back to its empty state; one for which it throws stays
  // out of the pool.
  explicit SimpleObjectPool(
      std::function<Pointer()> objectGenerator,
      void (*reset)(Pointer&) = [](Pointer& object) { object->ResetObject(); })
      : objectGenerator_(std::move(objectGenerator)), reset_(reset) {
    if (!objectGenerator_) throw std::invalid_argument("objectGenerator");
  }

  void WarmUp(int size) {
    for (int i = 0; i < size; ++i) put(objectGenerator_());
  }

  // Any idle object, else a new one.
  Pointer Get() {
    {
      std::lock_guard lock(mutex_);
      if (!objects_.empty()) {
        Pointer object = std::move(objects_.back());
        objects_.pop_back();
        return object;
      }
    }
    return objectGenerator_();
  }

  void Return(Pointer object) {
    reset_(object);
    put(std::move(object));
  }

 private:
  void put(Pointer object) {
    std::lock_guard lock(mutex_);
    objects_.push_back(std::move(object));
  }

  std::function<Pointer()> objectGenerator_;
  void (*reset_)(Pointer&);
  std::mutex mutex_;
  std::vector<Pointer> objects_;
};

}  // namespace kvrn
