// What objects hold beside themselves, such as the pixels of textures. The scripts' collector sees
// only a few bytes of each object.
#pragma once

#include <atomic>
#include <cstdint>
#include <utility>

namespace engine {

class HeldMemory {
 public:
  HeldMemory() = default;
  HeldMemory(const HeldMemory&) = delete;
  ~HeldMemory() { set(0); }
  void set(int64_t bytes) { all_ += bytes - std::exchange(bytes_, bytes); }

  static int64_t all() { return all_; }  // of all objects together

 private:
  int64_t bytes_ = 0;
  static inline std::atomic<int64_t> all_ = 0;
};

}  // namespace engine
