// Servers, the network, files, the build and the device.
#include <filesystem>

#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/logger.h"
#include "core/records.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/device/java.h"
#include "engine/web/host_names.h"
#include "launch/patch/patch_mgr.h"
#include "net/http/web_texture_loader.h"
#include "platform/native_utility.h"

namespace kvrn {

namespace {

// What the work answers, or `otherwise` when it fails, which is logged.
template <class T, class Work>
T logged(T otherwise, const Work& work) {
  try {
    return work();
  } catch (...) {
    D::LogError(Failure::current().message());
    return otherwise;
  }
}

constexpr std::pair<Language, const char*> languageCodes[] = {
    {Language::Arabic, "AR"},
    {Language::Belarusian, "RU"},
    {Language::Russian, "RU"},
    {Language::Chinese, "CN"},
    {Language::ChineseSimplified, "CN"},
    {Language::French, "FR"},
    {Language::German, "DE"},
    {Language::Italian, "IT"},
    {Language::Japanese, "JP"},
    {Language::Korean, "KO"},
    {Language::Portuguese, "PT_BR"},
    {Language::Spanish, "ES"},
    {Language::ChineseTraditional, "ZH_T"},
    {Language::English, "EN"},
};

}  // namespace

const char* languageCode(Language language) {
  for (auto& [known, code] : languageCodes) {
    if (known == language) return code;
  }
  return nullptr;
}

// --- Game servers ---

std::string Utilities::ServerIP() {
  if (auto& fix = hotfix<&Utilities::ServerIP>) return fix();
  return serverIP_;
}

void Utilities::setServerIP(const std::string& ip) {
  if (auto& fix = hotfix<&Utilities::setServerIP>) return fix(ip);
  serverIP_ = ip;
}

int32_t Utilities::ServerPort() {
  if (auto& fix = hotfix<&Utilities::ServerPort>) return fix();
  return serverPort_;
}

void Utilities::setServerPort(int32_t port) {
  if (auto& fix = hotfix<&Utilities::setServerPort>) return fix(port);
  serverPort_ = port;
}

std::string Utilities::ServerGroupID() {
  if (auto& fix = hotfix<&Utilities::ServerGroupID>) return fix();
  return serverGroupID_;
}

void Utilities::setServerGroupID(const std::string& id) {
  if (auto& fix = hotfix<&Utilities::setServerGroupID>) return fix(id);
  serverGroupID_ = id;
}

bool Utilities::IsServerGroupIdValid(const std::optional<std::string>& id) {
  if (auto& fix = hotfix<&Utilities::IsServerGroupIdValid>) return fix(id);
  return id && !id->empty() && *id != "Development ServerGroupId";
}

int32_t Utilities::LoginListCount() {
  if (auto& fix = hotfix<&Utilities::LoginListCount>) return fix();
  return static_cast<int32_t>(ServerList.size());
}

static int32_t GetLoginListCount() { return Utilities::LoginListCount(); }

void Utilities::ClearLoginList() {
  if (auto& fix = hotfix<&Utilities::ClearLoginList>) return fix();
  ServerList.clear();
}

// Adds a new one. Throws for a port that is no number.
static void TryAddDefaultIPPort(const std::string& ip, const std::string& port) {
  const auto number = parseInteger<int32_t>(port);
  if (!number) throw std::invalid_argument("\"" + port + "\" is no port");
  if (Utilities::IsLoginListContains(ip, *number)) return;
  Utilities::ServerList.push_back(make<IPPort>(ip, *number));
}

static Ref<IPPort> GetIPPort(int32_t index) {  // none behind the last
  if (index < 0) D::LogErrorFormat("GetIPPort: there is no server {0}", index);
  return index >= 0 && index < Utilities::LoginListCount() ? Utilities::ServerList[index] : nullptr;
}

bool Utilities::IsLoginListContains(const std::string& ip, int32_t port) {
  if (auto& fix = hotfix<&Utilities::IsLoginListContains>) return fix(ip, port);
  return std::any_of(ServerList.begin(), ServerList.end(), [&](const Ref<IPPort>& known) {
    return known && known->ip == ip && known->port == port;
  });
}

// --- Network ---

bool Utilities::IsIPValid(const std::string& text) {
  if (auto& fix = hotfix<&Utilities::IsIPValid>) return fix(text);
  return isAddress(text);
}

// Every second connection uses the address's IPv6 form.
static std::string GetUsedIP(const std::string& ip, int32_t, int32_t connIndex) {
  if (connIndex % 2 == 0) return ip;
  return logged("ex:" + ip, [&] { return NativeUtility::Convert2IPV6(ip); });
}

static std::string GetHostAddressesV4(const std::string& host) {
  return logged("ex:" + host, [&] { return Utilities::GetHostAddressesInternal(host); });
}

static std::string GetHostAddressesV6(const std::string& host) {
  return logged("ex:" + host, [&] {
    return Utilities::GetHostAddressesInternal(NativeUtility::Convert2IPV6(host));
  });
}

std::string Utilities::GetHostAddressesInternal(const std::string& host) {
  if (auto& fix = hotfix<&Utilities::GetHostAddressesInternal>) return fix(host);
  return logged(std::string("None"), [&] {
    const std::vector<std::string> addresses = resolve(host);
    if (addresses.size() == 1) return addresses.front();
    std::string all;
    for (auto& address : addresses) all += address + ",";
    return all;
  });
}

static bool OSSupportsIPv4() {
  return logged(false, [] { return supports(AddressFamily::V4); });
}

static bool OSSupportsIPv6() {
  return logged(false, [] { return supports(AddressFamily::V6); });
}

// --- Files ---

void Utilities::CreateFilePathDirectoryIfNotExist(const std::string& path) {
  if (auto& fix = hotfix<&Utilities::CreateFilePathDirectoryIfNotExist>) return fix(path);
  D::guarded([&] { makeFolder(std::filesystem::path(path).parent_path()); });
}

void Utilities::SafeCreateDirectory(const std::string& path) {
  if (auto& fix = hotfix<&Utilities::SafeCreateDirectory>) return fix(path);
  logged(0, [&] { return makeFolder(std::filesystem::path(path).parent_path()), 0; });
}

static std::string GetStreamingAssetsPath() { return folders.streamingAssets; }

std::optional<std::string> Utilities::GetABBExtractPath() {
  if (auto& fix = hotfix<&Utilities::GetABBExtractPath>) return fix();
  using Path = std::optional<std::string>;
  return logged(Path(),
                [] { return GetStatic<Path>("com.halcyra.tools.Utility", "GetInternalPath", {}); });
}

std::string Utilities::GetRemovePathSuffix(const std::optional<std::string>& text) {
  if (auto& fix = hotfix<&Utilities::GetRemovePathSuffix>) return fix(text);
  const size_t dot = text ? text->rfind('.') : std::string::npos;
  return dot == std::string::npos ? "" : text->substr(dot + 1);
}

std::optional<std::string> Utilities::GetLocalIconPath(const std::optional<std::string>& url) {
  if (auto& fix = hotfix<&Utilities::GetLocalIconPath>) return fix(url);
  if (!url || url->empty()) return url;
  return AssetWebRequestDiskCacheTextureLoader::Instance()->GetLocalFilePath(*url);
}

std::string Utilities::GetPlayerHeadLocalIconPath(const std::string& url, bool copy) {
  if (auto& fix = hotfix<&Utilities::GetPlayerHeadLocalIconPath>) return fix(url, copy);
  const std::string kept = GetLocalIconPath(url).value_or("");
  const std::string path = kept + "." + GetRemovePathSuffix(url);
  try {
    if (copy && fileExists(kept) && !fileExists(path)) copyFile(kept, path);
  } catch (...) {
    D::LogError("copy failed!\n" + Failure::current().message());
  }
  return path;
}

// --- Build and device ---

std::string Utilities::GetPackageChannel() {
  if (auto& fix = hotfix<&Utilities::GetPackageChannel>) return fix();
  return "UseEvtq";
}

bool Utilities::IsEvtq() {
  if (auto& fix = hotfix<&Utilities::IsEvtq>) return fix();
  return GetPackageChannel() == "UseEvtq";
}

static bool IsPerformanceTest() { return false; }

bool Utilities::IsDevelopment() {
  if (auto& fix = hotfix<&Utilities::IsDevelopment>) return fix();
  return false;
}

bool Utilities::IsLowEndIOSDevice() {
  if (auto& fix = hotfix<&Utilities::IsLowEndIOSDevice>) return fix();
  return false;
}

static bool IsUseAssetBundleEditor() { return false; }

static bool IsOpenSkelanTimelineInEditor() { return false; }

static void SetUseAssetBundleEditor(bool) {}

static void SetOpenSkelanTimelineInEditor(bool) {}

std::string Utilities::GetSystemLanguage() {
  if (auto& fix = hotfix<&Utilities::GetSystemLanguage>) return fix();
  const char* code = languageCode(Device::language);
  return code ? code : "EN";
}

bool Utilities::IsSystemLanguageSupport() {
  if (auto& fix = hotfix<&Utilities::IsSystemLanguageSupport>) return fix();
  return languageCode(Device::language);
}

static void ShakePhone() { Device::vibrate(); }

void Utilities::CallStatic(const std::string& className, const std::string& method,
                           const std::vector<Value>& arguments) {
  if (auto& fix = hotfix<&Utilities::CallStatic>) return fix(className, method, arguments);
  JavaArguments given;
  for (auto& argument : arguments) given.push_back(JavaValue::from(argument));
  JavaClass(className).callStatic(method, given);
}

template <class T>
T Utilities::GetStatic(const std::string& className, const std::string& method,
                       const std::vector<Value>& arguments) {
  if (auto& fix = hotfix<&Utilities::GetStatic<T>>) return fix(className, method, arguments);
  JavaArguments given;
  for (auto& argument : arguments) given.push_back(JavaValue::from(argument));
  return JavaClass(className).callStatic<T>(method, given);
}

// --- Updates ---

static bool NeedReInstall(int32_t localEngineVersion, int32_t remoteEngineVersion) {
  return localEngineVersion < remoteEngineVersion;
}

static bool NeedHotfix(int32_t localGameVersion, int32_t localPatchVersion,
                       int32_t remoteGameVersion, int32_t remotePatchVersion) {
  return std::pair(localGameVersion, localPatchVersion) <
         std::pair(remoteGameVersion, remotePatchVersion);
}

std::string Utilities::GetDownloadMessage(int64_t size) {
  if (auto& fix = hotfix<&Utilities::GetDownloadMessage>) return fix(size);
  constexpr int64_t kilobyte = 1024, megabyte = 1024 * kilobyte;
  const bool isSmall = size <= megabyte;
  const char* key = isSmall                 ? "LAUNCH_PATCH_NEED_DOWNLOAD_KB"
                    : size <= 20 * megabyte ? "LAUNCH_PATCH_NEED_DOWNLOAD_MB"
                                            : "LAUNCH_NO_WIFI_DOWNLOAD_TIP";
  const float amount = static_cast<float>(size) / (isSmall ? kilobyte : megabyte);
  PatchMgr& patches = *PatchMgr::Inst();
  return replaceAll(patches.GetLanguage_String(patches.GetLocalData()->m_Language, key), "{0}",
                    formatText("{0:F1}", {amount}));
}

void Utilities::describeDevice(Class<Utilities>& c) {
  c.property<&Utilities::ServerIP, &Utilities::setServerIP>();
  c.property<&Utilities::ServerPort, &Utilities::setServerPort>();
  c.property<&Utilities::ServerGroupID, &Utilities::setServerGroupID>();
  c.method<&Utilities::IsServerGroupIdValid>();
  c.field<&Utilities::ServerList>();
  c.property<&Utilities::LoginListCount>();
  c.methods<&GetLoginListCount, &Utilities::ClearLoginList, &TryAddDefaultIPPort, &GetIPPort,
            &Utilities::IsLoginListContains>();

  c.methods<&Utilities::IsIPValid, &GetUsedIP, &GetHostAddressesV4, &GetHostAddressesV6,
            &Utilities::GetHostAddressesInternal, &OSSupportsIPv4, &OSSupportsIPv6>();

  c.methods<&Utilities::CreateFilePathDirectoryIfNotExist, &Utilities::SafeCreateDirectory,
            &GetStreamingAssetsPath, &Utilities::GetABBExtractPath, &Utilities::GetRemovePathSuffix,
            &Utilities::GetLocalIconPath, &Utilities::GetPlayerHeadLocalIconPath>();

  c.methods<&Utilities::GetPackageChannel, &Utilities::IsEvtq, &IsPerformanceTest,
            &Utilities::IsDevelopment, &Utilities::IsLowEndIOSDevice, &IsUseAssetBundleEditor,
            &SetUseAssetBundleEditor, &IsOpenSkelanTimelineInEditor, &SetOpenSkelanTimelineInEditor,
            &Utilities::GetSystemLanguage, &Utilities::IsSystemLanguageSupport, &ShakePhone,
            &Utilities::CallStatic>();
  c.method<&Utilities::GetStatic<std::optional<std::string>>>();

  c.methods<&NeedReInstall, &NeedHotfix, &Utilities::GetDownloadMessage>();
}

}  // namespace kvrn
