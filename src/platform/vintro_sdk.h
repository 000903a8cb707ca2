// The developer's tool for live streams.
#pragma once

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// Its Java side. Failures reach the caller.
struct AndroidVintroSdk {
  static void describe(Class<AndroidVintroSdk>& c);
  static constexpr const char* VINTRO_SDK_JAVA_CLASS =
      "com.halcyra.toolsdk.vintrosdk.VintroSdkWrapper";

  static void VintroStartAudioSvc();
  static void VintroStopAudioSvc();
  static void VintroSetCallbackModule(const std::string& module);
  static void VintroGetJsonData();
  static void VintroControlAudioSvc(const std::string& json);
};

struct IOSVintroSdk {
  static void describe(Class<IOSVintroSdk>& c);
};

// The tool answers the object with this name.
class VintroSdkManager final : public Component {
 public:
  static void describe(Class<VintroSdkManager>& c);

  static inline Ref<VintroSdkManager> Inst;
  static constexpr const char* VintroControlCallback = "ControlCallback";
  static constexpr const char* VintroGetJsonDataCallback = "GetJsonDataCallback";

  void VintroStartAudioSvc() { AndroidVintroSdk::VintroStartAudioSvc(); }
  void VintroStopAudioSvc() { AndroidVintroSdk::VintroStopAudioSvc(); }
  void VintroGetJsonData() { AndroidVintroSdk::VintroGetJsonData(); }
  void VintroControlAudioSvc(const std::string& json) {
    AndroidVintroSdk::VintroControlAudioSvc(json);
  }
  void OnVintroCallback(const std::string& json);

  void onStarted() override;
};

}  // namespace kvrn
