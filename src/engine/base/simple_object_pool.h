// Reusable objects that several threads share.
#pragma once

#include <functional>
#include <mutex>
#include <stdexcept>
#include <vector>

namespace engine {

// `Pointer` is what owns a pooled object, such as a std::shared_ptr; the object has
// `ResetObject()`, which brings it back to its empty state. There is no upper limit.
template <class Pointer>
class SimpleObjectPool {
 public:
  explicit SimpleObjectPool(std::function<Pointer()> objectGenerator)
      : objectGenerator_(std::move(objectGenerator)) {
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
    object->ResetObject();
    put(std::move(object));
  }

 private:
  void put(Pointer object) {
    std::lock_guard lock(mutex_);
    objects_.push_back(std::move(object));
  }

  std::function<Pointer()> objectGenerator_;
  std::mutex mutex_;
  std::vector<Pointer> objects_;
};

}  // namespace engine
