/*
 * Passes errors and facts about the player to a Java class that reports them. The client and the
 * scripts call CrashRelayCrashReporter, which adds keys and versions and hands on to
 * CrashRelayAndroid, and that calls static Java methods. While the component is enabled it also
 * listens to the log and to escaped exceptions, which take the same way out. The iOS class offers
 * the same names to scripts and does nothing.
 */
#include "platform/crash_reports.h"

#include "app/game_main.h"
#include "core/helpers/utilities.h"
#include "core/service_keys.h"
#include "engine/base/log_event.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/script/script_error.h"
#include "platform/android_utility.h"

namespace kvrn {

// Doesn't catch, so a failing Java call throws out of whichever method made it.
static void callReporter(const std::string& method, const JavaArguments& arguments = {}) {
  PlatformAndroidPlugins::CallStatic("com.vorlakhub.zolo.crashrelay.Utils", method, arguments);
}

void CrashRelayAndroid::Initialize(Text projectCode, Text appKey, Text engineVer, Text resVer,
                                   Text branch) {
  callReporter("Init", {projectCode, appKey, engineVer, resVer, branch});
  // Fills the three values with "unknown" before the hunt for crashes starts, so that they are set
  // from its beginning. SetRuntimeData replaces them later.
  SetRuntimeData(UNKNOWN, UNKNOWN, UNKNOWN);
  callReporter("StartHuntingCrash");
}

void CrashRelayAndroid::SetInfo(Text info) { callReporter("SetInfo", {info}); }
void CrashRelayAndroid::SetRuntimeData(Text userName, Text serverName, Text uid) {
  callReporter("SetRuntimeData", {userName, serverName, uid});
}
// The uid comes first here but last in SetRuntimeData. All are strings, so the compiler won't
// notice a mix-up.
void CrashRelayAndroid::PostUserInfo(Text uid, Text urs, Text userName, Text serverName) {
  callReporter("PostUserInfo", {uid, urs, userName, serverName});
}
// Shares the Java method with ReportHostsideException; the type in the first argument alone tells
// script errors from those of the host.
void CrashRelayAndroid::ReportLuaException(Text stackTrace) {
  callReporter("LogException", {SCRIPT_TYPE, stackTrace});
}
void CrashRelayAndroid::ReportHostsideException(Text stackTrace) {
  callReporter("LogException", {M3D_TYPE, stackTrace});
}

// Both listeners hold a bare this. Their numbers are kept so that onDisabled can remove them
// before the object goes away.
void CrashRelayAndroid::onEnabled() {
  exceptionListener_ = log::escapedExceptions().add(
      [this](const std::exception& exception) { OnHandleUnresolvedException(exception); });
  logListener_ =
      log::mainThreadLines().add([this](const LogLine& line) { OnHandleLogCallback(line); });
}

void CrashRelayAndroid::onDisabled() {
  log::escapedExceptions().remove(exceptionListener_);
  log::mainThreadLines().remove(logListener_);
}

void CrashRelayAndroid::OnHandleLogCallback(const LogLine& line) {
  // Every other kind of line is reported, so a kind added to LogKind would be reported too unless
  // it is named here.
  if (line.kind == LogKind::Warning || line.kind == LogKind::Log) return;
  HandleException(line.text, line.stack);
}

// Of more special exceptions the log tells enough.
void CrashRelayAndroid::OnHandleUnresolvedException(const std::exception& exception) {
  // typeid compares the exact type: a std::runtime_error doesn't match, though it derives from
  // std::exception. The exception carries no stack, hence the empty text.
  if (typeid(exception) == typeid(std::exception)) HandleException(exception.what(), "");
}

void CrashRelayAndroid::HandleException(Text logString, Text stackTrace) {
  // Joins both parts, as the Java method takes a single text. Without a stack it ends after
  // "stackTrace: ".
  ReportHostsideException("logString: " + logString + "\nstackTrace: " + stackTrace);
}

// --- The facade ---

void CrashRelayCrashReporter::Initialize() {
  // The key and the versions are read at the moment of this call, so later changes to them don't
  // reach the Java side.
  CrashRelayAndroid::Instance()->Initialize(PROJECT_CODE,
                                            serviceKey("CrashRelayCrashReporter.APPKEY"),
                                            ENGINE_VERSION(), RES_VERSION(), BRANCH());
}

void CrashRelayCrashReporter::SetInfo(Text info) { CrashRelayAndroid::Instance()->SetInfo(info); }
void CrashRelayCrashReporter::SetRuntimeData(Text userName, Text serverName, Text uid) {
  CrashRelayAndroid::Instance()->SetRuntimeData(userName, serverName, uid);
}
void CrashRelayCrashReporter::PostUserInfo(Text uid, Text urs, Text userName, Text serverName) {
  CrashRelayAndroid::Instance()->PostUserInfo(uid, urs, userName, serverName);
}

void CrashRelayCrashReporter::ReportLuaError(Text stackTrace) {
  // The marker may stand anywhere in the text, since a C++ error can be wrapped in lines of the
  // script's own stack.
  if (contains(stackTrace, kHostException)) return;
  // A failure to report must not become a second error inside the script's error handling.
  D::guarded([&] { CrashRelayAndroid::Instance()->ReportLuaException(stackTrace); });
}

std::string CrashRelayCrashReporter::ENGINE_VERSION() {
  int32_t engine = GameMain::GetAppEngineVersion();
  if (engine < 0) return "DevelopmentBuild";
  return formatText("1.{0}.{1}.0", {engine / 10000, engine % 10000});
}

std::string CrashRelayCrashReporter::RES_VERSION() {
  int32_t game = GameMain::GetAppGameVersion(), patch = GameMain::GetAppPatchVersion();
  if (game < 0 || patch < 0) return "DevelopmentBuild";
  return formatText("1.{0}.{1}.{2}", {game / 10000, game % 10000, patch});
}

std::string CrashRelayCrashReporter::BRANCH() {
  return Utilities::IsEvtq() ? "production" : "testing";
}

void CrashRelayAndroid::describe(Class<CrashRelayAndroid>& c) {
  using Self = CrashRelayAndroid;
  c.name("CrashRelayAndroid").base<Component>();
  c.property<&Self::Instance>();
  c.methods<&Self::Initialize, &Self::SetInfo, &Self::SetRuntimeData, &Self::PostUserInfo,
            &Self::ReportLuaException, &Self::ReportHostsideException>();
  c.fields<&Self::OTHER_TYPE, &Self::SCRIPT_TYPE, &Self::M3D_TYPE, &Self::JAVA_TYPE,
           &Self::JNI_TYPE, &Self::ANR_TYPE, &Self::UNKNOWN>();
}

void CrashRelayIOS::describe(Class<CrashRelayIOS>& c) {
  c.name("CrashRelayIOS").base<Component>();
  c.property<&CrashRelayIOS::Instance>();
  // One empty body takes the raw Call, so it fits every listed name whatever its arguments, and
  // scripts needn't ask which phone they run on.
  for (auto name : {"Initialize", "SetInfo", "SetRuntimeData", "PostUserInfo", "ReportLuaException",
                    "ReportHostsideException"}) {
    c.method<[](CrashRelayIOS&, Call&) {}>(name);
  }
}

void CrashRelayCrashReporter::describe(Class<CrashRelayCrashReporter>& c) {
  using Self = CrashRelayCrashReporter;
  c.name("CrashRelayCrashReporter");
  c.property<&Self::Instance>();
  c.methods<&Self::Initialize, &Self::SetInfo, &Self::SetRuntimeData, &Self::PostUserInfo,
            &Self::ReportLuaError>();
  c.field<&Self::PROJECT_CODE>();
  // Described as properties though they are functions, so a script reads them like fields and each
  // read computes the text anew.
  c.property<&Self::ENGINE_VERSION>();
  c.property<&Self::RES_VERSION>();
  c.property<&Self::BRANCH>();
}

void PlexaCrashReporter::describe(Class<PlexaCrashReporter>& c) {
  c.name("PlexaCrashReporter");
  c.property<&PlexaCrashReporter::Instance>();
  // Forwards to the other reporter, so the same filter and guard apply.
  c.method<&PlexaCrashReporter::ReportLuaError>();
}

}  // namespace kvrn
