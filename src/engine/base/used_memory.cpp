/*
 * Multiplies the resident page count from /proc/self/statm by the page size; an unreadable file
 * gives 0.
 */
#include "engine/base/used_memory.h"

#include <unistd.h>

#include <fstream>

namespace engine {

int64_t usedMemory() {
  static const int64_t pageSize = sysconf(_SC_PAGESIZE);
  int64_t all = 0, resident = 0;  // in pages
  std::ifstream("/proc/self/statm") >> all >> resident;
  return resident * pageSize;
}

}  // namespace engine
