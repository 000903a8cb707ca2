/*
 * Asks Java classes about the device and its applications, saves pictures, and keeps an identity
 * text in the shared storage. The two classes differ in how they fail: AndroidUtility mostly logs
 * and returns a neutral value, while PlatformAndroidPlugins mostly lets the exception reach its
 * caller. Loading the identity first obtains the storage permission, then reads the file and
 * checks its text before handing it on.
 */
#include "platform/android_utility.h"

#include "engine/base/files.h"
#include "platform/native_utility.h"
#include "platform/permissions.h"

namespace kvrn {

namespace {

const std::string kCrashRelay = "com.vorlakhub.zolo.crashrelay.Utils";

// Android throws for a package it doesn't know, so both callers have to catch.
JavaObject packageInfo(const std::string& name) {
  return currentActivity()
      .call<JavaObject>("getPackageManager")
      .call<JavaObject>("getPackageInfo", {name, 0});
}

// Other applications have written the file, too.
bool isIdentity(std::string_view text) {
  // Accepts 1 to 128 visible ASCII characters without quotes or backslashes. Bytes above 127 fail
  // whether char is signed or not: they are either negative or greater than '~'. A single space or
  // a trailing newline rejects the whole text.
  return !text.empty() && text.size() <= 128 && std::all_of(text.begin(), text.end(), [](char c) {
    return c > ' ' && c <= '~' && c != '"' && c != '\'' && c != '\\';
  });
}

}  // namespace

int32_t AndroidUtility::SafeGetVersionCode() {
  // Stays -1 when either Java call throws, since the assignment is then never reached.
  int32_t code = -1;
  D::guarded([&] {
    code = packageInfo(currentActivity().call<std::string>("getPackageName"))
               .field<int32_t>("versionCode");
  });
  return code;
}

int32_t AndroidUtility::IsAppInstalled(const std::string& packageName) {
  // Caught here and not by D::guarded, because an absent application is an ordinary answer and
  // needs no line in the log.
  try {
    JavaObject info = packageInfo(packageName);
    return info ? info.field<int32_t>("versionCode") : 0;
  } catch (const std::exception&) {
    return 0;  // it isn't there
  }
}

// Goes to JavaClass directly, past call(), which would turn the exception into a plain 0.
int64_t AndroidUtility::readFreeDiskSpace() {
  return JavaClass(SDK_PACKAGE).callStatic<int64_t>("GetFreeDiskSpace");
}

// A 0 from here can also mean that the Java call failed.
int64_t AndroidUtility::GetFreeDiskSpace_Internal() {
  return call<int64_t>("GetFreeDiskSpace_Internal");
}

std::optional<std::string> AndroidUtility::GetCPUModel() {
  return GetStatic<std::optional<std::string>>("DeviceInfoUtil", "getHardWare");
}

// Returns nothing, so a caller doesn't learn of a failure; it shows in the log alone.
void AndroidUtility::SaveToPicture(const std::string& imagePath, const std::string& name,
                                   const std::string& dirName) {
  call("SaveToPicture", {imagePath, name, dirName});
}

void AndroidUtility::SaveToPictureNew(const std::string& imagePath, const std::string& name,
                                      const std::string& dirName) {
  call("SaveToPictureNew", {imagePath, name, dirName});
}

std::string AndroidUtility::GetExternalUUIDPath() {
  std::string storage = NativeUtility::GetAbosolutePath();
  // Without this check an unknown storage would give "/Zolo/Zolo_Cache.txt", a path at the root of
  // the file system.
  return storage.empty() ? "" : storage + "/Zolo/Zolo_Cache.txt";
}

bool AndroidUtility::SaveExternalUUIDContent(const std::string& path, const std::string& content) {
  bool saved = false;
  D::guarded([&] {
    // The folder is what precedes the last slash, so "/a/Zolo/x.txt" gives "/a/Zolo". The path
    // must contain a slash.
    makeFolder(path.substr(0, path.rfind('/')));
    replaceFile(path, content);
    // Set last, so true means that neither step threw. The content isn't checked here, but only
    // text that isIdentity accepts can be read back.
    saved = true;
  });
  return saved;
}

std::string AndroidUtility::ReadExternalUUIDContent(const std::string& path) {
  std::string content;
  D::guarded([&] {
    // The size is checked before reading, so that a huge file left by another application isn't
    // loaded into memory.
    if (fileExists(path) && fileSize(path) <= 128) content = readText(path);
  });
  return isIdentity(content) ? content : "";
}

// The lambda copies the callback, since the user's answer may come after this method has returned.
// The callback's "" doesn't tell a refusal from a missing file.
void AndroidUtility::LoadUUIDExternal(const std::function<void(const std::string&)>& callback) {
  withSharedStorage([callback](bool allowed) {
    callback(allowed ? ReadExternalUUIDContent(GetExternalUUIDPath()) : "");
  });
}

// With the permission already granted the callback runs before this method returns, so callers
// must be ready for both orders.
void AndroidUtility::withSharedStorage(const std::function<void(bool allowed)>& callback) {
  constexpr auto permission = PermissionRequestCodeEnum::WriteExternalStorage;
  PermissionServiceMgr& permissions = *PermissionServiceMgr::Instance();
  if (permissions.HasPermission(permission))
    callback(true);
  else
    permissions.RequestPermission(permission, callback);
}

float PlatformAndroidPlugins::GetAndroidApiLevel() {
  int32_t level = 0;
  // The dollar sign is Java's binary name for a class nested in another, here VERSION in Build.
  D::guarded(
      [&] { level = JavaClass("android.os.Build$VERSION").staticField<int32_t>("SDK_INT"); });
  return static_cast<float>(level);
}

std::string PlatformAndroidPlugins::GetNativeCountryCode() {
  return CallStaticResult<std::string>(AndroidUtility::SDK_PACKAGE, "GetNativeCountryCode");
}

// These use this class's own CallStatic, which doesn't catch. The one in AndroidUtility would log
// the exception and end it there.
void PlatformAndroidPlugins::MakeJavaException() { CallStatic(kCrashRelay, "MakeJavaException"); }
void PlatformAndroidPlugins::MakeNativeCrash() { CallStatic(kCrashRelay, "MakeNativeCrash"); }

void AndroidUtility::describe(Class<AndroidUtility>& c) {
  c.name("AndroidUtility");
  c.field<&AndroidUtility::SDK_PACKAGE>();
  // The disk space reader that throws and the functions of the identity file aren't part of the
  // description.
  c.methods<&AndroidUtility::SafeGetVersionCode, &AndroidUtility::IsAppInstalled,
            &AndroidUtility::GetFreeDiskSpace_Internal, &AndroidUtility::GetCPUModel,
            &AndroidUtility::IsGooglePlayAAB, &AndroidUtility::SaveToPicture,
            &AndroidUtility::SaveToPictureNew>();
}

void PlatformAndroidPlugins::describe(Class<PlatformAndroidPlugins>& c) {
  c.name("PlatformAndroidPlugins");
  c.property<&PlatformAndroidPlugins::Instance>();
  c.methods<&PlatformAndroidPlugins::GetAndroidApiLevel,
            &PlatformAndroidPlugins::GetNativeCountryCode,
            &PlatformAndroidPlugins::MakeJavaException, &PlatformAndroidPlugins::MakeNativeCrash>();
}

}  // namespace kvrn
