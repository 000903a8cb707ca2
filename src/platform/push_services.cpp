/*
 * Forwards push and video requests to static Java methods, makes the listener for closed video
 * views, and turns a screen that stands upright. The push and video methods keep no state: each
 * looks up its Java class by name and makes one call. FixIOSScreenPortrait is the exception, as it
 * remembers which orientation to try next from frame to frame. The descriptions at the end
 * register the platform-neutral classes, whose inline methods lead to the Android ones.
 */
#include "platform/push_services.h"

#include "core/logger.h"
#include "engine/device/device.h"
#include "platform/event_post_manager.h"

namespace kvrn {

std::string CAndriodPushServices::GetDevToken() {
  // The Java method has another name than this one, and it belongs to the remote push class, not
  // to SDK_PACKAGE.
  return JavaClass(REMOTE_PUSH_SDK_PACKAGE).callStatic<std::string>("GetDevId");
}
void CAndriodPushServices::StartPushServices() {
  JavaClass(SDK_PACKAGE).callStatic("StartPushServices");
}
void CAndriodPushServices::StartLocalPush_Android(const std::string& pushInfos) {
  JavaClass(SDK_PACKAGE).callStatic("StartLocalPush", {pushInfos});
}
void CAndriodPushServices::StopAllLocalPush_Android() {
  JavaClass(SDK_PACKAGE).callStatic("StopAllLocalPush");
}

// Java classes are found by this text at run time, so a wrong name shows up only when a video is
// played or stopped, not in the build.
constexpr const char* kVideoPlayer = "com.halcyra.tools.VideoPlayer";

void CAndroidVideoPlayer::PlayVideo_Android(const std::string& path) {
  JavaClass(kVideoPlayer).callStatic("PlayVideo", {path});
}
void CAndroidVideoPlayer::StopVideo_Android() { JavaClass(kVideoPlayer).callStatic("StopVideo"); }

std::shared_ptr<JavaCallback> OnClosedListener(std::function<void()> action) {
  // The map ties the interface's method name to the code that answers it; the key must match the
  // Java spelling. The listener owns the action, so whatever the action captures has to stay valid
  // as long as Java may call. An empty action would throw std::bad_function_call when the view
  // closes.
  return std::make_shared<JavaCallback>(
      "com.vorlak.common.youtube.OnClosedListener",
      std::map<std::string, JavaCallback::Function>{
          {"onClosed", [action = std::move(action)](const JavaArguments&) { action(); }}});
}

// --- Upright screens ---

void FixIOSScreenPortrait::onUpdate() {
  // The static switch holds for all instances, the other for this one. onCreated turns the second
  // off, so it has to be set after creation.
  if (Enable_Screen_Orientation_Fix && _canFixScreenOrientation) ForceChangeOrientation();
}

// Makes one attempt per call and leaves it to the next frame to see whether it helped. Scripts can
// call it directly, and then neither switch is asked.
void FixIOSScreenPortrait::ForceChangeOrientation() {
  D::guarded([&] {
    using enum Orientation;
    // Tried in this order, one per call. If the screen stays upright for five calls, they set
    // LandscapeLeft, LandscapeRight, LandscapeLeft, Auto and then LandscapeLeft again.
    static constexpr Orientation _screenOrientations[] = {LandscapeLeft, LandscapeRight,
                                                          LandscapeLeft, Auto};
    const Orientation now = Device::orientation();
    // A screen that isn't upright is left alone and the index stays, so the next time it stands
    // upright the series goes on where it stopped.
    if (now != Portrait && now != PortraitUpsideDown) return;
    Device::setOrientation(_screenOrientations[_indexOrientation]);
    // The 4 is the length of the table above; both have to change together, or the index runs past
    // the end or skips entries.
    _indexOrientation = (_indexOrientation + 1) % 4;
    // Posted for each attempt, not for each success, so a stubborn screen brings one event per
    // frame.
    EventPostManager::post("client_app_ios_portrait_fix");
  });
}

// --- Descriptions ---

void CAndriodPushServices::describe(Class<CAndriodPushServices>& c) {
  c.name("CAndriodPushServices");
  c.fields<&CAndriodPushServices::SDK_PACKAGE, &CAndriodPushServices::REMOTE_PUSH_SDK_PACKAGE>();
  c.methods<&CAndriodPushServices::GetDevToken, &CAndriodPushServices::StartPushServices,
            &CAndriodPushServices::StartLocalPush_Android,
            &CAndriodPushServices::StopAllLocalPush_Android>();
}

void CRemotePushServices::describe(Class<CRemotePushServices>& c) {
  c.name("CRemotePushServices");
  c.method<&CRemotePushServices::GetDevToken>();
}

void CLocalPushServices::describe(Class<CLocalPushServices>& c) {
  c.name("CLocalPushServices");
  c.methods<&CLocalPushServices::StartPushServices, &CLocalPushServices::StartLocalPush,
            &CLocalPushServices::StopAllLocalPush>();
}

void CAndroidVideoPlayer::describe(Class<CAndroidVideoPlayer>& c) {
  c.name("CAndroidVideoPlayer");
  c.methods<&CAndroidVideoPlayer::PlayVideo_Android, &CAndroidVideoPlayer::StopVideo_Android>();
}

void CVideoPlayer::describe(Class<CVideoPlayer>& c) {
  c.name("CVideoPlayer");
  c.methods<&CVideoPlayer::PlayVideo, &CVideoPlayer::StopVideo>();
}

void CIphonePushServices::describe(Class<CIphonePushServices>& c) {
  c.name("CIphonePushServices");
  c.method<&CIphonePushServices::GetDevToken>();
}
void CIOSVideoPlayer::describe(Class<CIOSVideoPlayer>& c) { c.name("CIOSVideoPlayer"); }
void IOSProcessInfo::describe(Class<IOSProcessInfo>& c) { c.name("IOSProcessInfo"); }

void FixIOSScreenPortrait::describe(Class<FixIOSScreenPortrait>& c) {
  c.name("FixIOSScreenPortrait").base<Component>();
  c.field<&FixIOSScreenPortrait::Enable_Screen_Orientation_Fix>();
  // onCreated resets this switch anyway, so a stored value would have no effect.
  c.field<&FixIOSScreenPortrait::_canFixScreenOrientation>().stored(false);
  c.method<&FixIOSScreenPortrait::ForceChangeOrientation>();
}

}  // namespace kvrn
