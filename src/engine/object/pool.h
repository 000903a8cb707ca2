// Plain objects of the main thread that are used again and again. For what is made many times a
// frame; where several threads share, take the client's SimpleObjectPool.
#pragma once

#include <functional>
#include <stdexcept>
#include <vector>

namespace engine {

// `Pointer` is what owns a pooled object: a Ref or a std::shared_ptr.
template <class Pointer>
class Pool {
 public:
  // `reset` brings an object back to its empty state when it is given back. Beyond `maximum` idle
  // ones, further objects are dropped.
  explicit Pool(std::function<Pointer()> create, std::function<void(const Pointer&)> reset = {},
                size_t capacity = 10, size_t maximum = 10000)
      : create_(std::move(create)), reset_(std::move(reset)), maximum_(maximum) {
    idle_.reserve(capacity);
  }

  Pointer take() {
    if (idle_.empty()) return create_();
    Pointer object = std::move(idle_.back());
    idle_.pop_back();
    return object;
  }

  void giveBack(Pointer object) {
    if (std::find(idle_.begin(), idle_.end(), object) != idle_.end()) {
      throw std::logic_error("the object is in the pool already");
    }
    if (reset_) reset_(object);
    if (idle_.size() < maximum_) idle_.push_back(std::move(object));
  }

 private:
  std::function<Pointer()> create_;
  std::function<void(const Pointer&)> reset_;
  size_t maximum_;
  std::vector<Pointer> idle_;
};

}  // namespace engine
