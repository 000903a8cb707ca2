// The way to the device's own Java classes. Callers outside of this folder want NativeUtility.
#pragma once

#include "core/logger.h"
#include "core/singleton.h"
#include "engine/device/java.h"
#include "engine/object/callback.h"

namespace kvrn {

using namespace engine;

// What fails is logged and answered with a neutral value, unless said otherwise.
class AndroidUtility {
 public:
  static void describe(Class<AndroidUtility>& c);

  static inline const std::string SDK_PACKAGE = "com.halcyra.tools.Utility";

  // A static method of any Java class.
  static void CallStatic(const std::string& className, const std::string& method,
                         const JavaArguments& args = {}) {
    GetStatic<void>(className, method, args);
  }
  template <class T>
  static T GetStatic(const std::string& className, const std::string& method,
                     const JavaArguments& args = {}) {
    try {
      return JavaClass(className).callStatic<T>(method, args);
    } catch (...) {
      D::LogException(Failure::current());
      return T();
    }
  }
  // A static method of the device's own utility class.
  template <class T = void>
  static T call(const std::string& method, const JavaArguments& args = {}) {
    return GetStatic<T>(SDK_PACKAGE, method, args);
  }

  static int32_t SafeGetVersionCode();                            // of this application; -1
  static int32_t IsAppInstalled(const std::string& packageName);  // its version; 0, without a line
  // In megabytes. Throws when the device can't say.
  static int64_t readFreeDiskSpace();
  static int64_t GetFreeDiskSpace_Internal();
  static std::optional<std::string> GetCPUModel();
  static bool IsGooglePlayAAB() { return false; }
  // Copies of a picture for the gallery, under a name in a folder there.
  static void SaveToPicture(const std::string& imagePath, const std::string& name,
                            const std::string& dirName);
  static void SaveToPictureNew(const std::string& imagePath, const std::string& name,
                               const std::string& dirName);

  // --- The file in the shared storage that holds the device's identity ---
  static std::string GetExternalUUIDPath();
  static bool SaveExternalUUIDContent(const std::string& path, const std::string& content);
  // "" for a file that is missing or holds no identity: every application can write it.
  static std::string ReadExternalUUIDContent(const std::string& path);
  // "" when the user refuses. A failure to ask him throws.
  static void LoadUUIDExternal(const std::function<void(const std::string& uuid)>& callback);
  // Asks for the permission when it is needed.
  static void withSharedStorage(const std::function<void(bool allowed)>& callback);
};

// Calls whose failures are the caller's to handle, unless said otherwise.
class PlatformAndroidPlugins : public Object, public Singleton<PlatformAndroidPlugins> {
 public:
  static void describe(Class<PlatformAndroidPlugins>& c);

  static void CallStatic(const std::string& className, const std::string& method,
                         const JavaArguments& args = {}) {
    JavaClass(className).callStatic(method, args);
  }
  template <class T>
  static T CallStaticResult(const std::string& className, const std::string& method,
                            const JavaArguments& args = {}) {
    return JavaClass(className).callStatic<T>(method, args);
  }

  float GetAndroidApiLevel();  // 0 when it fails, which is logged
  std::string GetNativeCountryCode();
  // End the application, to test its crash reports.
  void MakeJavaException();
  void MakeNativeCrash();
};

}  // namespace kvrn
