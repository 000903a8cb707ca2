// How much memory the program takes at this moment.
#pragma once

#include <cstdint>

namespace engine {

int64_t usedMemory();  // in bytes

}  // namespace engine
