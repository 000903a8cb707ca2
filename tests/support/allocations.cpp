/*
 * Counts allocations and the bytes held while a piece of code runs, through hooks that the
 * sanitizer runtime calls for each malloc and free. The counters cover the whole process, so other
 * threads' allocations are included.
 */
#include "support/allocations.h"

#include <gtest/gtest.h>

#include <atomic>

extern "C" {
int __sanitizer_install_malloc_and_free_hooks(void (*allocated)(const volatile void* block,
                                                                size_t size),
                                              void (*freed)(const volatile void* block));
size_t __sanitizer_get_allocated_size(const volatile void* block);
}

namespace {

std::atomic<int> allocations{0};
std::atomic<int64_t> held{0}, mostHeld{0};

void watch() {
  // The static installs the hooks a single time, however often measurements start.
  static const int hooked = __sanitizer_install_malloc_and_free_hooks(
      [](const volatile void*, size_t size) {
        ++allocations;
        const int64_t now = held += static_cast<int64_t>(size);
        // Raises the peak only if it is exceeded; a failed exchange reloads `most` and the
        // comparison is repeated.
        for (int64_t most = mostHeld; now > most && !mostHeld.compare_exchange_weak(most, now);) {
        }
      },
      [](const volatile void* block) {
        if (block) held -= static_cast<int64_t>(__sanitizer_get_allocated_size(block));
      });
  EXPECT_TRUE(hooked);
}

}  // namespace

int allocationsDuring(const std::function<void()>& body) {
  watch();
  const int before = allocations;
  body();
  return allocations - before;
}

int64_t mostBytesDuring(const std::function<void()>& body) {
  watch();
  // The peak restarts at the current level, so earlier ones don't count.
  const int64_t before = mostHeld = held.load();
  body();
  return mostHeld - before;
}
