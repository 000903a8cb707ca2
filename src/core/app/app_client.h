// The application client: what runs once a frame, and the values that everybody asks for.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class CAppClient : public Object {
 public:
  static void describe(Class<CAppClient>& c);

  // 0 not reachable, 1 carrier data, 2 local network.
  static int32_t GetNetworkState();
  // The last one, recorded by SetLastReachability, that reached anything.
  static int32_t GetLastNetworkState() { return m_LastAvailableNetworkType; }
  static void SetLastReachability();

 private:
  static inline int32_t m_LastAvailableNetworkType = 0;
};

}  // namespace kvrn
