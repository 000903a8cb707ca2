#include "platform/stand_in/java_answers.h"

#include <sys/statvfs.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "engine/base/folders.h"
#include "engine/device/device.h"
#include "engine/device/java_stand_in.h"
#include "engine/scene/scene_object.h"
#include "platform/stand_in/copy_service.h"
#include "platform/stand_in/value_store.h"

using namespace engine;

namespace kvrn {
namespace {

using Arguments = const JavaArguments&;

const std::string utility = "com.halcyra.tools.Utility";
const std::string sdk = "com.halcyra.hxplexasdk.base.SdkM3d";
const std::string plugin = "com.halcyra.hxplexasdk.plexasdk4MotorPlugin.AndroidPlugin";
const std::string crashes = "com.vorlakhub.zolo.crashrelay.Utils";
const std::string permissions = "com.halcyra.tools.PermissionProvider";
const std::string review = "com.halcyra.tools.EnvSDKManager";
const std::string debugTools = "com.halcyra.kvrn.qa.DebugTools";
const std::string activity = "android.app.Activity";
const std::string packages = "android.content.pm.PackageManager";
const std::string package = "android.content.pm.PackageInfo";

std::string text(Arguments arguments, size_t i) { return arguments.at(i).as<std::string>(); }

int64_t freeMegabytes() {
  struct statvfs disk;
  std::string folder = folders.persistentData.empty() ? "/" : folders.persistentData;
  if (statvfs(folder.c_str(), &disk) != 0) throw JavaError(utility, "GetFreeDiskSpace", "unknown");
  return static_cast<int64_t>(disk.f_bavail) * disk.f_frsize / (1 << 20);
}

// "Save" + name + "ToLocal" and "Load" + name + "FromLocal".
void answerValueCalls(JavaStandIn& java, ValueStore& store) {
  for (std::string name : {"UUID", "LastLoginChannel", "LastOrvoAccountName", "Birthday"}) {
    java.answer(utility, "Save" + name + "ToLocal", [&store, name](Arguments a) {
      store.save(name, text(a, 0));
      return nullptr;
    });
    java.answer(utility, "Load" + name + "FromLocal",
                [&store, name](Arguments) { return store.load(name); });
  }
  for (std::string name : {"OrvoToken", "FBToken", "LastOrvoAccountPwd"}) {
    java.answer(utility, "Save" + name + "ToLocal", [&store, name](Arguments a) {
      store.saveSecret(name, text(a, 0));
      return nullptr;
    });
    java.answer(utility, "Load" + name + "FromLocal",
                [&store, name](Arguments) { return store.loadSecret(name); });
  }
  java.answer(utility, "SaveAppOpenRecord", [&store](Arguments a) {
    store.save("AppOpenRecord", text(a, 0));
    return nullptr;
  });
  java.answer(utility, "LoadAppOpenRecord",
              [&store](Arguments) { return store.load("AppOpenRecord"); });
}

void answerCopyCalls(JavaStandIn& java) {
  java.answer(utility, "StartCopyProcess", [](Arguments a) {
    using Texts = std::vector<std::string>;
    copyService().start(a.at(0).as<Texts>(), a.at(1).as<Texts>());
    return nullptr;
  });
  java.answer(utility, "GetCopyFilesProgress", [](Arguments) { return copyService().progress(); });
  java.answer(utility, "GetCopyFilesErrorInfo",
              [](Arguments) { return copyService().errorText(); });
}

void answerPermissionCalls(JavaStandIn& java) {
  java.answer(permissions, "HasPermission",
              [](Arguments a) { return openPermissions.count(a.at(0).as<int32_t>()) == 0; });
  java.answer(permissions, "RequestPermission", [](Arguments a) {
    int32_t code = a.at(0).as<int32_t>();
    auto open = openPermissions.find(code);
    bool granted = open == openPermissions.end() || open->second;
    if (granted) openPermissions.erase(code);
    message(text(a, 1), granted ? "OnGranted" : "OnDenied", std::to_string(code));
    return nullptr;
  });
}

// Everybody may log in. The SDK answers the scene object that has registered.
void answerLoginCalls(JavaStandIn& java) {
  static std::string module;
  java.answer(sdk, "setCallbackModule", [](Arguments a) {
    module = text(a, 0);
    return nullptr;
  });
  struct Row {
    const char *method, *answer;
    bool hasLogin;
  };
  for (auto& row : {Row{"hxLogin", "OnLoginDone", true}, Row{"hxLogout", "onLogoutDone", false}}) {
    java.answer(sdk, row.method, [&java, row](Arguments) {
      java.answer(sdk, "hasLogin", row.hasLogin);
      message(module, "OnSdkMsgCallback",
              "{\"callbackType\":\"" + std::string(row.answer) + R"(","code":0,"data":""})");
      return nullptr;
    });
  }
  java.answer(sdk, "getPropStr", [](Arguments a) -> JavaValue {
    if (text(a, 0) != "VAUTH_JSON") return nullptr;
    return R"({"uid":"sample-player","token":"sample-token"})";
  });
}

// The share of all processors that this program has used since the last answer, in percent. Asked
// again too soon, it stays.
int32_t usedProcessors() {
  using Clock = std::chrono::steady_clock;
  static std::mutex mutex;
  static Clock::time_point since = Clock::now();
  static std::clock_t used = 0;
  static int32_t load = 0;
  std::lock_guard lock(mutex);
  const double passed = std::chrono::duration<double>(Clock::now() - since).count();
  if (passed < 0.5) return load;
  const double worked = static_cast<double>(std::clock() - used) / CLOCKS_PER_SEC;
  load = static_cast<int32_t>(100 * worked / passed /
                              std::max(std::thread::hardware_concurrency(), 1u));
  since = Clock::now();
  used = std::clock();
  return load;
}

void answerDebugCalls(JavaStandIn& java) {
  java.answer(debugTools, "GetUsedMemory", [](Arguments) {
    int64_t all = 0, resident = 0;  // in pages
    std::ifstream("/proc/self/statm") >> all >> resident;
    return std::to_string(resident * sysconf(_SC_PAGESIZE) >> 20) + " MB";
  });
  java.answer(debugTools, "GetUsedCPU", [](Arguments) { return usedProcessors(); });
}

// Only the application itself is installed.
void answerPackageCalls(JavaStandIn& java) {
  java.answer(activity, "getPackageName", [](Arguments) { return Device::applicationIdentifier; });
  java.answer(activity, "getPackageManager",
              [](Arguments) { return JavaStandIn::object(packages); });
  java.answer(packages, "getPackageInfo", [](Arguments a) {
    if (text(a, 0) != Device::applicationIdentifier) {
      throw JavaError(packages, "getPackageInfo", "no such package");
    }
    return JavaStandIn::object(package);
  });
  java.answer(package, "versionCode", 1);
}

}  // namespace

CopyService& copyService() {
  static CopyService service;
  return service;
}

void answerJavaCalls() {
  Device::applicationIdentifier = "com.vorlakjv.zolo";
  JavaStandIn& java = javaStandIn();
  const std::string& data = folders.persistentData;
  std::string home = data.empty() ? "" : data + "/phone";
  static std::unique_ptr<ValueStore> store;
  store = std::make_unique<ValueStore>(home);

  answerValueCalls(java, *store);
  answerCopyCalls(java);
  answerPermissionCalls(java);
  answerPackageCalls(java);
  answerLoginCalls(java);
  answerDebugCalls(java);
  for (std::string method : {"GetFreeDiskSpace", "GetFreeDiskSpace_Internal"}) {
    java.answer(utility, method, [](Arguments) { return freeMegabytes(); });
  }
  java.answer(utility, "CopyTextToClipboard", [](Arguments a) {
    Device::setClipboard(text(a, 0));
    return nullptr;
  });
  java.answer(sdk, "getInst", [](Arguments) { return JavaStandIn::object(sdk); });

  struct Row {
    std::string className;
    const char* method;
    JavaValue value;
  };
  for (auto& [className, method, value] : std::initializer_list<Row>{
           {utility, "GetNetworkInfo", 1},
           {utility, "GetInternalPath", home.empty() ? "" : home + "/internal"},
           {utility, "GetAbosolutePath", home.empty() ? "" : home + "/external"},
           {utility, "GetNativeCountryCode", "CN"},
           {sdk, "getAppChannel", "sample"},
           {sdk, "getUdid", "sample-device"},
           {sdk, "hasFeature", false},
           {sdk, "hasLogin", false},
           {plugin, "getMobileIMEI", "sample-imei"},
           {plugin, "EVTQ", nullptr},
           {crashes, "Init", nullptr},
           {crashes, "SetRuntimeData", nullptr},
           {crashes, "StartHuntingCrash", nullptr},
           {crashes, "LogException", nullptr},
           {review, "reviewWordsInMotor", R"({"code":"200"})"},
           {"android.os.Build$VERSION", "SDK_INT", 30},
       }) {
    java.answer(className, method, value);
  }
}

}  // namespace kvrn
