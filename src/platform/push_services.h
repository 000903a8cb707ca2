// Reminders and videos by the platform SDK, and phones that insist on standing upright.
#pragma once

#include "engine/device/java.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// Failures reach the caller in all of these.
struct CAndriodPushServices {
  static void describe(Class<CAndriodPushServices>& c);
  static constexpr const char* SDK_PACKAGE = "com.halcyra.hxplexasdk.push.LocalPushServices";
  static constexpr const char* REMOTE_PUSH_SDK_PACKAGE =
      "com.halcyra.hxplexasdk.push.RemotePushClientReceiver";

  static std::string GetDevToken();
  static void StartPushServices();
  static void StartLocalPush_Android(const std::string& pushInfos);
  static void StopAllLocalPush_Android();
};

struct CRemotePushServices {
  static void describe(Class<CRemotePushServices>& c);
  static std::string GetDevToken() { return CAndriodPushServices::GetDevToken(); }
};

struct CLocalPushServices {
  static void describe(Class<CLocalPushServices>& c);
  static void StartPushServices() { CAndriodPushServices::StartPushServices(); }
  static void StartLocalPush(const std::string& pushInfos) {
    CAndriodPushServices::StartLocalPush_Android(pushInfos);
  }
  static void StopAllLocalPush() { CAndriodPushServices::StopAllLocalPush_Android(); }
};

struct CAndroidVideoPlayer {
  static void describe(Class<CAndroidVideoPlayer>& c);
  static void PlayVideo_Android(const std::string& path);
  static void StopVideo_Android();
};

struct CVideoPlayer {
  static void describe(Class<CVideoPlayer>& c);
  static void PlayVideo(const std::string& path) { CAndroidVideoPlayer::PlayVideo_Android(path); }
  static void StopVideo() { CAndroidVideoPlayer::StopVideo_Android(); }
};

// Of the other kind of phone, on which nothing answers.
struct CIphonePushServices {
  static void describe(Class<CIphonePushServices>& c);
  static std::string GetDevToken() { return ""; }
};
struct CIOSVideoPlayer {
  static void describe(Class<CIOSVideoPlayer>& c);
};
struct IOSProcessInfo {
  static void describe(Class<IOSProcessInfo>& c);
};

// Java calls it when a video view was closed; the action runs on the main thread.
std::shared_ptr<JavaCallback> OnClosedListener(std::function<void()> action);

// Turns the screen until it no longer stands upright.
class FixIOSScreenPortrait final : public Component {
 public:
  static void describe(Class<FixIOSScreenPortrait>& c);

  // Both have to be on.
  static inline bool Enable_Screen_Orientation_Fix = false;
  bool _canFixScreenOrientation = false;

  void ForceChangeOrientation();
  void onCreated() override { _canFixScreenOrientation = false; }
  void onUpdate() override;

 private:
  int32_t _indexOrientation = 0;
};

}  // namespace kvrn
