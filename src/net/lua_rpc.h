// A call from a game server, as read from the wire.
#pragma once

#include "engine/object/value.h"

namespace kvrn {

using namespace engine;

struct LuaRPC {
  std::vector<Value> datas;
  int len = 0;  // of the whole frame; 0 without arguments
  uint16_t id = 0;
};

}  // namespace kvrn
