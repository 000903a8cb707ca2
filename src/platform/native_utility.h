// What the device can do for the client and the scripts.
//
//   bool onWifi = NativeUtility::GetNetworkInfo() == 1;
//
// Nothing here throws: what fails on the device is logged, and the answer is a neutral one: "", 0,
// or what is said below.
#pragma once

#include "engine/object/callback.h"
#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class NativeUtility {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<NativeUtility>& c);

  using Text = const std::string&;

  // --- Copying files out of the package, beside everything else ---
  static void StartCopyFileProcess(const std::vector<std::string>& srcs,
                                   const std::vector<std::string>& dests);
  static float GetCopyFilesProgress();  // 0..1; below 0 when it has failed
  static std::string GetCopyFilesErrorInfo();

  // --- The device ---
  static int32_t GetNetworkInfo();        // 1 is Wi-Fi
  static std::string GetAbosolutePath();  // the storage that all applications share
  static int32_t GetFreeDiskSpace();      // megabytes; 0 also when nobody knows
  static int64_t knownFreeDiskSpace();    // the same, but -1 when nobody knows
  // An address as one of IPv6; every other text, such as a host's name, as it is.
  static std::string Convert2IPV6(Text ip);

  // --- What the device keeps for the client ---
  // Answers "" for nothing.
  static void SaveUUIDToLocal(Text uuid);
  static std::string LoadUUIDFromLocal();
  static void SaveAppOpenRecord(Text state);
  static std::string LoadAppOpenRecord();
  static void SaveLastLoginChannelToLocal(Text channel);
  static std::string LoadLastLoginChannelFromLocal();
  static void SaveLastOrvoAccountNameToLocal(Text name);
  static std::string LoadLastOrvoAccountNameFromLocal();
  static void SaveBirthdayToLocal(Text birthday);
  static std::string LoadBirthdayFromLocal();
  // Encrypted there. Never log them.
  static void SaveOrvoTokenToLocal(Text token);
  static std::string LoadOrvoTokenFromLocal();
  static void SaveFBTokenToLocal(Text token);
  static std::string LoadFBTokenFromLocal();
  static void SaveLastOrvoAccountPwdToLocal(Text password);
  static std::string LoadLastOrvoAccountPwdFromLocal();

  // --- The device's identity in the shared storage, where it outlives the application ---
  // May have to ask the user first: the answer comes at once or later. A new identity is made when
  // none is found.
  static void LoadUUIDFromExternal(const Callback<void(bool found, Text uuid)>& callback);
  static void SaveUUIDToExternal(Text uuid, const Callback<void(bool ok)>& callback);

  // --- Things to ask for ---
  static void CopyTextToClipboard(Text text);
  static void RefreshPicture(Text filePath);  // so that the gallery shows it
  static void TryJump2AppStore(Text url);
  static void Jump2AppStoreCN(Text url);
  static bool IsAppInstalled(Text schema, Text packageName);
};

}  // namespace kvrn
