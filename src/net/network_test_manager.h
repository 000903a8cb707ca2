// Finds out whether, and with which kind of address, the device reaches the outside.
#pragma once

#include "core/singleton.h"

namespace kvrn {

using namespace engine;

// The result is a client event. The addresses are the service keys "NetworkTestManager.IP_V4" and
// "NetworkTestManager.IP_V6".
class NetworkTestManager : public Object, public Singleton<NetworkTestManager> {
 public:
  static void describe(Class<NetworkTestManager>& c);

  static constexpr int32_t PORT_V4 = 8443, PORT_V6 = 8443;

  void StartTest(const std::string& identifier);
  void TestConnection(const std::string&) {}  // for the launch window
};

}  // namespace kvrn
