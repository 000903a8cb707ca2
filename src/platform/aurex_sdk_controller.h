// The SDK of the overseas stores.
#pragma once

#include <string>

#include "core/service_keys.h"

namespace kvrn {

class AUREXSDKController {
 public:
  // What requests to the SDK's own services are signed with; "" when it isn't set.
  static void GetGameIdKey(std::string& gameId, std::string& gameKey) {
    gameId = serviceKey("AUREXSDKController.GameId");
    gameKey = serviceKey("AUREXSDKController.GameKey");
  }
};

}  // namespace kvrn
