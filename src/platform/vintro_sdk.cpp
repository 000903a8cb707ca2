#include "platform/vintro_sdk.h"

#include "core/script/lua_notify_handler.h"
#include "engine/base/json.h"
#include "engine/device/java.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

static void callTool(const char* method, const JavaArguments& arguments = {}) {
  JavaClass(AndroidVintroSdk::VINTRO_SDK_JAVA_CLASS).callStatic(method, arguments);
}

void AndroidVintroSdk::VintroStartAudioSvc() { callTool("__vintroStartAudioSvc"); }
void AndroidVintroSdk::VintroStopAudioSvc() { callTool("__vintroStopAudioSvc"); }
void AndroidVintroSdk::VintroGetJsonData() { callTool("__vintroGetJsonData"); }
void AndroidVintroSdk::VintroSetCallbackModule(const std::string& module) {
  callTool("__vintroSetCallbackModule", {module});
}
void AndroidVintroSdk::VintroControlAudioSvc(const std::string& json) {
  callTool("__vintroControlAudioSvc", {json});
}

void VintroSdkManager::onStarted() {
  Inst = this;
  object().surviveSceneChanges();
  AndroidVintroSdk::VintroSetCallbackModule("VintroSdkManager");
}

void VintroSdkManager::OnVintroCallback(const std::string& json) {
  const std::string type = jsonGet<std::string>(parseJson(json), "callType");
  if (type == VintroControlCallback) notify<&LuaNotifyHandler::onControlCallback>(json);
  if (type == VintroGetJsonDataCallback) notify<&LuaNotifyHandler::onGetJsonDataCallback>(json);
}

void AndroidVintroSdk::describe(Class<AndroidVintroSdk>& c) {
  c.name("AndroidVintroSdk");
  c.field<&AndroidVintroSdk::VINTRO_SDK_JAVA_CLASS>();
  c.methods<&AndroidVintroSdk::VintroStartAudioSvc, &AndroidVintroSdk::VintroStopAudioSvc,
            &AndroidVintroSdk::VintroSetCallbackModule, &AndroidVintroSdk::VintroGetJsonData,
            &AndroidVintroSdk::VintroControlAudioSvc>();
}

void IOSVintroSdk::describe(Class<IOSVintroSdk>& c) { c.name("IOSVintroSdk"); }

void VintroSdkManager::describe(Class<VintroSdkManager>& c) {
  c.name("VintroSdkManager").base<Component>();
  c.fields<&VintroSdkManager::Inst, &VintroSdkManager::VintroControlCallback,
           &VintroSdkManager::VintroGetJsonDataCallback>();
  c.methods<&VintroSdkManager::VintroStartAudioSvc, &VintroSdkManager::VintroStopAudioSvc,
            &VintroSdkManager::VintroGetJsonData, &VintroSdkManager::VintroControlAudioSvc,
            &VintroSdkManager::OnVintroCallback>();
}

}  // namespace kvrn
