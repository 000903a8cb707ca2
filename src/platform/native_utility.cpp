/*
 * Gives the client and the scripts one place to ask the device for something. A public method
 * first looks for a hotfix and, if there is one, returns its answer; otherwise it passes the
 * request on through AndroidUtility, mostly under its own name. The functions that are static to
 * this file have no hotfix lookup and are reached only through the list in describe. The identity
 * has the longest path: shared storage first, then the local copy, then a newly made one.
 */
#include "platform/native_utility.h"

#include "app/custom_application.h"
#include "core/helpers/utilities.h"
#include "engine/device/device.h"
#include "engine/web/host_names.h"
#include "platform/android_utility.h"
#include "ui/layout/safe_area_manager.h"

namespace kvrn {

// --- Copying ---

void NativeUtility::StartCopyFileProcess(const std::vector<std::string>& srcs,
                                         const std::vector<std::string>& dests) {
  if (auto& fix = hotfix<&NativeUtility::StartCopyFileProcess>) return fix(srcs, dests);
  int32_t version = AndroidUtility::SafeGetVersionCode();
  // The name passed on is StartCopyProcess, not this method's own, and the same version code fills
  // the last two arguments.
  AndroidUtility::call("StartCopyProcess", {srcs, dests, false, version, version});
}

// Starts from -1 and lets only a call that succeeds overwrite it. A failure that answered 0 would
// look like a copy that has just begun, and whoever polls this would wait on.
float NativeUtility::GetCopyFilesProgress() {
  if (auto& fix = hotfix<&NativeUtility::GetCopyFilesProgress>) return fix();
  float progress = -1;
  D::guarded([&] {
    progress = JavaClass(AndroidUtility::SDK_PACKAGE).callStatic<float>("GetCopyFilesProgress");
  });
  return progress;
}

std::string NativeUtility::GetCopyFilesErrorInfo() {
  if (auto& fix = hotfix<&NativeUtility::GetCopyFilesErrorInfo>) return fix();
  return AndroidUtility::call<std::string>("GetCopyFilesErrorInfo");
}

// --- The device ---

static int32_t GetOSType() { return 2; }  // 2 is Android

int32_t NativeUtility::GetNetworkInfo() {
  if (auto& fix = hotfix<&NativeUtility::GetNetworkInfo>) return fix();
  return AndroidUtility::call<int32_t>("GetNetworkInfo");
}

// From API level 30 on, the answer is 0 without a call; level 29 still asks the device.
static int32_t GetDetailNetworkInfo() {
  // Newer devices don't tell.
  if (PlatformAndroidPlugins::Instance()->GetAndroidApiLevel() >= 30) return 0;
  return AndroidUtility::call<int32_t>("GetDetailNetworkInfo");
}

static float GetBatteryLevel() { return Device::battery; }  // 0..1

static std::string GetAdvertisingID() { return ""; }

static std::string GetCarrierName() { return AndroidUtility::call<std::string>("GetCarrierName"); }

static std::string GetPushToken() { return AndroidUtility::call<std::string>("GetPushToken"); }

// The phone's local time on a 24-hour clock, with leading zeros: five past nine in the morning is
// "09:05".
static std::string GetSystemTime() {  // "17:05"
  return DateTime::localNow().text("HH:mm");
}

// Folds the unknown answer into 0 for callers that want a plain number: -1 becomes 0, while 2048
// stays 2048. Use knownFreeDiskSpace where a full disk and an unknown one must be told apart.
int32_t NativeUtility::GetFreeDiskSpace() {
  if (auto& fix = hotfix<&NativeUtility::GetFreeDiskSpace>) return fix();
  return static_cast<int32_t>(std::max<int64_t>(knownFreeDiskSpace(), 0));
}

// Looks up the hotfix of GetFreeDiskSpace, so that both methods report the same number. It calls
// that hotfix directly: going through GetFreeDiskSpace would make the two call each other without
// end when there is none.
int64_t NativeUtility::knownFreeDiskSpace() {
  // Stays -1 when the hotfix or the reading throws inside the guard.
  int64_t megabytes = -1;
  D::guarded([&] {
    auto& fix = hotfix<&NativeUtility::GetFreeDiskSpace>;
    megabytes = fix ? fix() : AndroidUtility::readFreeDiskSpace();
  });
  return megabytes;
}

static bool DetectDeviceWithNotch() { return SafeAreaManager::Instance()->IsNotchDevice(); }

static int32_t GetGraphicsDeviceType() { return Device::graphicsType; }

static std::optional<std::string> GetCpuModel() { return AndroidUtility::GetCPUModel(); }

std::string NativeUtility::GetAbosolutePath() {
  if (auto& fix = hotfix<&NativeUtility::GetAbosolutePath>) return fix();
  return AndroidUtility::call<std::string>("GetAbosolutePath");
}

std::string NativeUtility::Convert2IPV6(Text ip) {
  if (auto& fix = hotfix<&NativeUtility::Convert2IPV6>) return fix(ip);
  return mappedAddress(ip);
}

// --- What the device keeps ---

// Each passes its text on under its own name, or asks for it.
#define SAVE(name)                                                  \
  void NativeUtility::name(Text text) {                             \
    if (auto& fix = hotfix<&NativeUtility::name>) return fix(text); \
    AndroidUtility::call(#name, {text});                            \
  }
// The hotfix is looked up by the address of the generated method, so each one can be replaced
// alone.
#define LOAD(name)                                              \
  std::string NativeUtility::name() {                           \
    if (auto& fix = hotfix<&NativeUtility::name>) return fix(); \
    return AndroidUtility::call<std::string>(#name);            \
  }
// Each line becomes a whole method: SAVE(SaveUUIDToLocal) defines NativeUtility::SaveUUIDToLocal,
// which calls the device with the text "SaveUUIDToLocal". Renaming one here therefore also changes
// what is asked of the device, and the other side has to follow.
SAVE(SaveUUIDToLocal)
LOAD(LoadUUIDFromLocal)
SAVE(SaveAppOpenRecord)
LOAD(LoadAppOpenRecord)
SAVE(SaveLastLoginChannelToLocal)
LOAD(LoadLastLoginChannelFromLocal)
SAVE(SaveLastOrvoAccountNameToLocal)
LOAD(LoadLastOrvoAccountNameFromLocal)
SAVE(SaveBirthdayToLocal)
LOAD(LoadBirthdayFromLocal)
SAVE(SaveOrvoTokenToLocal)
LOAD(LoadOrvoTokenFromLocal)
SAVE(SaveFBTokenToLocal)
LOAD(LoadFBTokenFromLocal)
SAVE(SaveLastOrvoAccountPwdToLocal)
LOAD(LoadLastOrvoAccountPwdFromLocal)
#undef SAVE
#undef LOAD

// --- The identity in the shared storage ---

void NativeUtility::LoadUUIDFromExternal(const Callback<void(bool found, Text uuid)>& callback) {
  if (auto& fix = hotfix<&NativeUtility::LoadUUIDFromExternal>) return fix(callback);
  // The callback is captured by value, because the answer may come after this method has returned.
  AndroidUtility::LoadUUIDExternal([callback](Text shared) {
    if (!shared.empty()) {
      // The shared identity wins over a different local one and replaces it, so that a later start
      // that can't read the shared storage still finds the same identity.
      SaveUUIDToLocal(shared);
      return callback(true, shared);
    }
    std::string uuid = LoadUUIDFromLocal();
    // Settled before a new identity is made: the caller then gets false together with a usable
    // uuid, and can tell a new device from a known one.
    bool found = !uuid.empty();
    if (!found) {
      uuid = Utilities::GetAppTimeUUID();
      // A new identity goes into the local store only. Putting it into the shared storage takes a
      // call of SaveUUIDToExternal.
      SaveUUIDToLocal(uuid);
    }
    callback(found, uuid);
  });
}

void NativeUtility::SaveUUIDToExternal(Text uuid, const Callback<void(bool ok)>& callback) {
  if (auto& fix = hotfix<&NativeUtility::SaveUUIDToExternal>) return fix(uuid, callback);
  // Both captures are copies. Text is a reference, and the caller's string may be gone by the time
  // the user has answered.
  AndroidUtility::withSharedStorage([uuid, callback](bool allowed) {
    // When access is refused, the second half isn't evaluated: no file is written and the callback
    // hears false.
    callback(allowed &&
             AndroidUtility::SaveExternalUUIDContent(AndroidUtility::GetExternalUUIDPath(), uuid));
  });
}

// --- Things to ask for ---

void NativeUtility::CopyTextToClipboard(Text text) {
  if (auto& fix = hotfix<&NativeUtility::CopyTextToClipboard>) return fix(text);
  AndroidUtility::call("CopyTextToClipboard", {text});
}

void NativeUtility::RefreshPicture(Text filePath) {
  if (auto& fix = hotfix<&NativeUtility::RefreshPicture>) return fix(filePath);
  AndroidUtility::call("RefreshPicture", {filePath});
}

void NativeUtility::TryJump2AppStore(Text url) {
  if (auto& fix = hotfix<&NativeUtility::TryJump2AppStore>) return fix(url);
  // Goes through the public method, so a hotfix of Jump2AppStoreCN takes effect here as well.
  Jump2AppStoreCN(url);
}

void NativeUtility::Jump2AppStoreCN(Text url) {
  if (auto& fix = hotfix<&NativeUtility::Jump2AppStoreCN>) return fix(url);
  CustomApplication::OpenURL(url);
}

static void Jump2AppStoreOverSea() {
  CustomApplication::OpenURL("market://details?id=com.vorlakjv.zolo");
}

bool NativeUtility::IsAppInstalled(Text schema, Text packageName) {
  if (auto& fix = hotfix<&NativeUtility::IsAppInstalled>) return fix(schema, packageName);
  // The device answers with a number, and only one above 0 means installed. The neutral 0 after a
  // failure therefore counts as not installed, and OpenAppSchemaUrl falls back to the web address.
  return AndroidUtility::IsAppInstalled(packageName) > 0;
}

// Opens the application when it is installed, else the web address.
static void OpenAppSchemaUrl(NativeUtility::Text webUrl, NativeUtility::Text,
                             NativeUtility::Text schemaUrlAOS, NativeUtility::Text packageName) {
  CustomApplication::OpenURL(NativeUtility::IsAppInstalled(schemaUrlAOS, packageName) ? schemaUrlAOS
                                                                                      : webUrl);
}

static bool IsSupportODR() { return AndroidUtility::IsGooglePlayAAB(); }

// Lists what can be called by name from outside C++. The file's static functions stand beside the
// members and appear as methods of the same class; a new one has to be added here, or nothing can
// reach it. knownFreeDiskSpace isn't listed and stays with the C++ callers.
void NativeUtility::describe(Class<NativeUtility>& c) {
  c.name("NativeUtility");
  c.methods<&NativeUtility::StartCopyFileProcess, &NativeUtility::GetCopyFilesProgress,
            &NativeUtility::GetCopyFilesErrorInfo, &GetOSType, &NativeUtility::GetNetworkInfo,
            &GetDetailNetworkInfo, &GetBatteryLevel, &GetAdvertisingID, &GetCarrierName,
            &GetPushToken, &GetSystemTime, &NativeUtility::GetFreeDiskSpace, &DetectDeviceWithNotch,
            &GetGraphicsDeviceType, &GetCpuModel, &NativeUtility::GetAbosolutePath,
            &NativeUtility::Convert2IPV6, &NativeUtility::SaveUUIDToLocal,
            &NativeUtility::LoadUUIDFromLocal, &NativeUtility::SaveAppOpenRecord,
            &NativeUtility::LoadAppOpenRecord, &NativeUtility::SaveLastLoginChannelToLocal,
            &NativeUtility::LoadLastLoginChannelFromLocal,
            &NativeUtility::SaveLastOrvoAccountNameToLocal,
            &NativeUtility::LoadLastOrvoAccountNameFromLocal, &NativeUtility::SaveBirthdayToLocal,
            &NativeUtility::LoadBirthdayFromLocal, &NativeUtility::SaveOrvoTokenToLocal,
            &NativeUtility::LoadOrvoTokenFromLocal, &NativeUtility::SaveFBTokenToLocal,
            &NativeUtility::LoadFBTokenFromLocal, &NativeUtility::SaveLastOrvoAccountPwdToLocal,
            &NativeUtility::LoadLastOrvoAccountPwdFromLocal, &NativeUtility::LoadUUIDFromExternal,
            &NativeUtility::SaveUUIDToExternal, &NativeUtility::CopyTextToClipboard,
            &NativeUtility::RefreshPicture, &NativeUtility::TryJump2AppStore,
            &NativeUtility::Jump2AppStoreCN, &Jump2AppStoreOverSea, &NativeUtility::IsAppInstalled,
            &OpenAppSchemaUrl, &IsSupportODR>();
}

}  // namespace kvrn
