// Reports of crashes and errors, which a service on the Java side collects.
#pragma once

#include "core/singleton.h"

namespace kvrn {

using namespace engine;

// While it is enabled, every error, failed assertion and exception of the log is reported.
class CrashRelayAndroid : public SingletonBehaviour<CrashRelayAndroid> {
 public:
  static void describe(Class<CrashRelayAndroid>& c);

  using Text = const std::string&;

  void Initialize(Text projectCode, Text appKey, Text engineVer, Text resVer, Text branch);
  void SetInfo(Text info);
  void SetRuntimeData(Text userName, Text serverName, Text uid);
  void PostUserInfo(Text uid, Text urs, Text userName, Text serverName);
  void ReportLuaException(Text stackTrace);
  void ReportHostsideException(Text stackTrace);

  void onEnabled() override;
  void onDisabled() override;

  static inline const std::string OTHER_TYPE = "OTHER", SCRIPT_TYPE = "SCRIPT_ERROR",
                                  M3D_TYPE = "M3D_ERROR", JAVA_TYPE = "ANDROID_JAVA_EXCEPTION",
                                  JNI_TYPE = "ANDROID_NATIVE_ERROR", ANR_TYPE = "ANDROID_ANR",
                                  UNKNOWN = "unknown";

 private:
  void OnHandleLogCallback(const LogLine& line);
  // On the thread that the exception has ended.
  void OnHandleUnresolvedException(const std::exception& exception);
  void HandleException(Text logString, Text stackTrace);

  uint64_t logListener_ = 0, exceptionListener_ = 0;
};

// What the client and the scripts call.
class CrashRelayCrashReporter : public Object, public Singleton<CrashRelayCrashReporter> {
 public:
  static void describe(Class<CrashRelayCrashReporter>& c);

  using Text = const std::string&;

  void Initialize();
  void SetInfo(Text info);
  void SetRuntimeData(Text userName, Text serverName, Text uid);
  void PostUserInfo(Text uid, Text urs, Text userName, Text serverName);
  // Not for errors that began in C++: the log has reported them. Never throws.
  void ReportLuaError(Text stackTrace);

  static inline const std::string PROJECT_CODE = "kt4";
  static std::string ENGINE_VERSION();  // "1.2.305.0"
  static std::string RES_VERSION();
  static std::string BRANCH();
};

// Another name for the same.
class PlexaCrashReporter : public Object, public Singleton<PlexaCrashReporter> {
 public:
  static void describe(Class<PlexaCrashReporter>& c);

  void ReportLuaError(const std::string& stackTrace) {
    CrashRelayCrashReporter::Instance()->ReportLuaError(stackTrace);
  }
};

// Of the other kind of phone, where nothing is reported.
class CrashRelayIOS : public SingletonBehaviour<CrashRelayIOS> {
 public:
  static void describe(Class<CrashRelayIOS>& c);
};

}  // namespace kvrn
