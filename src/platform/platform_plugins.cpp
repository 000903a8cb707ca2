/*
 * Passes a picked date from Java on to the callback that waits for it, and describes the helper
 * classes to the scripts. OnRecieveDateTime uses that callback up. PlatformIOSPlugins makes its
 * own scene object when it is first asked for and keeps it across scenes. IphoneUtility has no C++
 * methods behind its names: its description registers small lambdas that do nothing or answer at
 * once.
 */
#include "platform/platform_plugins.h"

#include "core/helpers/utilities.h"

namespace kvrn {

void PlatformPluginsManager::OnRecieveDateTime(const std::string& args) {
  // An empty text leaves the callback waiting, so a later call with a date can still answer it.
  if (args.empty() || !m_DatePickerCallback) return;
  // The callback is taken out before it runs. It therefore answers once, and a new callback that
  // it sets while running isn't wiped afterwards.
  std::exchange(m_DatePickerCallback, nullptr)(args);
}

PlatformIOSPlugins* PlatformIOSPlugins::Instance() {
  static Ref<PlatformIOSPlugins> instance;
  if (!instance) {
    SceneObject* host = SceneObject::create(Utilities::GetNewGUID());
    // The static reference outlives a scene, so its host has to as well.
    host->surviveSceneChanges();
    instance = host->add<PlatformIOSPlugins>();
  }
  return instance;
}

void PlatformPluginsManager::describe(Class<PlatformPluginsManager>& c) {
  c.name("PlatformPluginsManager").base<Component>();
  c.property<&PlatformPluginsManager::Instance>();
  c.methods<&PlatformPluginsManager::PickDate, &PlatformPluginsManager::OnRecieveDateTime,
            &PlatformPluginsManager::GetElapsedTimeFromStartup>();
  c.field<&PlatformPluginsManager::m_DatePickerCallback>().stored(false);
}

void PluginCommonInfo::describe(Class<PluginCommonInfo>& c) {
  c.name("PluginCommonInfo");
  c.fields<&PluginCommonInfo::WWW_PREFIX, &PluginCommonInfo::WWW_LOCAL_PREFIX>();
}

void PlatformIOSPlugins::describe(Class<PlatformIOSPlugins>& c) {
  c.name("PlatformIOSPlugins").base<Component>();
  c.property<&PlatformIOSPlugins::Instance>();
  c.fields<&PlatformIOSPlugins::KEY_EVENT, &PlatformIOSPlugins::KEY_EXTRA>();
}

// The operations of NativeUtility, by what they answer.
void IphoneUtility::describe(Class<IphoneUtility>& c) {
  c.name("IphoneUtility");
  // One lambda serves the whole loop and can't tell which name was called. A name that needs
  // behaviour of its own has to leave the list.
  for (auto name :
       {"StartCopyFileProcess", "SaveUUIDToLocal", "SaveAppOpenRecord", "SaveOrvoTokenToLocal",
        "SaveFBTokenToLocal", "CopyTextToClipboard", "RefreshPicture",
        "SaveLastLoginChannelToLocal", "SaveLastOrvoAccountNameToLocal",
        "SaveLastOrvoAccountPwdToLocal", "SaveBirthdayToLocal"}) {
    c.function<[](Call&) {}>(name);
  }
  // The answer is the number 0 for each name, so a script that reads 0 from GetFreeDiskSpace has
  // learnt nothing about the disk.
  for (auto name : {"GetCopyFilesProgress", "GetNetworkInfo", "GetDetailNetworkInfo",
                    "GetFreeDiskSpace", "GetGraphicsDeviceType"}) {
    c.function<[](Call&) { return 0; }>(name);
  }
  // The Load names give an empty text whatever was handed to their Save counterparts above, since
  // those keep nothing.
  for (auto name :
       {"GetCopyFilesErrorInfo", "GetCarrierName", "GetPushToken", "LoadUUIDFromLocal",
        "LoadAppOpenRecord", "LoadOrvoTokenFromLocal", "LoadFBTokenFromLocal", "GetAbosolutePath",
        "LoadLastLoginChannelFromLocal", "LoadLastOrvoAccountNameFromLocal",
        "LoadLastOrvoAccountPwdFromLocal", "LoadBirthdayFromLocal"}) {
    c.function<[](Call&) { return std::string(); }>(name);
  }
  // The address comes back unchanged.
  c.function<[](const std::string& ip) { return ip; }>("Convert2IPV6");
  // The callback runs before the function returns. Its false comes with a UUID from Utilities, so
  // the caller still gets an id.
  c.function<[](const Callback<void(bool, const std::string&)>& callback) {
    callback(false, Utilities::GetAppTimeUUID());
  }>("LoadUUIDFromExternal");
  c.function<[](const std::string&, const Callback<void(bool)>& callback) { callback(true); }>(
      "SaveUUIDToExternal");
}

}  // namespace kvrn
