#include "support/allocations.h"

#include <gtest/gtest.h>

#include <atomic>

extern "C" int __sanitizer_install_malloc_and_free_hooks(
    void (*allocated)(const volatile void* block, size_t size),
    void (*freed)(const volatile void* block));

namespace {
std::atomic<int> allocations{0};
}

int allocationsDuring(const std::function<void()>& body) {
  static const int hooked = __sanitizer_install_malloc_and_free_hooks(
      [](const volatile void*, size_t) { ++allocations; }, [](const volatile void*) {});
  EXPECT_TRUE(hooked);
  const int before = allocations;
  body();
  return allocations - before;
}
