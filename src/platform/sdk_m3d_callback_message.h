// Hears the answers of the platform SDK and hands them to the scripts.
#pragma once

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// Java calls these methods by name, on the object that PlexaSdkManager has registered. A message
// that is not as it should be throws before anybody hears of it.
class SdkM3dCallbackMessage : public Component {
 public:
  static void describe(Class<SdkM3dCallbackMessage>& c);

  void OnPlexasdkCallback(const std::string& jsonstr);
  // {"callbackType": "OnLoginDone", "code": 0, "data": "..."}
  void OnSdkMsgCallback(const std::string& jsonstr);

  void HX_NOTIFICATION_LOGIN();
};

}  // namespace kvrn
