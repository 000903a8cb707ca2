// The settings that a start needs before any script runs.
#include "app/app_client.h"
#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/logger.h"
#include "core/script/lua_library.h"
#include "core/service_keys.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"
#include "engine/frame/routine.h"
#include "engine/object/described_json.h"
#include "engine/web/web_request.h"
#include "launch/patch/patch_mgr.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

using Texts = PatchMgr::Texts;

Texts readTexts(const std::string& json) { return fromJson<Texts>(parseJson(json)); }

std::string addressesFile(const char* name) { return folders.persistentData + "/" + name; }

Ref<WebRequest> requestShipped(const std::string& name) {
  return WebRequest::get(folders.streamingAssets + "/" + name);
}

std::string plain(Bytes scrambled) {
  tolua_ddfile(scrambled, scrambled.size());
  return std::string(ByteView(scrambled).text());
}

int32_t versionOf(const Texts& config) {
  auto found = config.find("version");
  return found == config.end() ? 0 : parseInteger(found->second).value_or(0);
}

}  // namespace

// --- The build's configuration ---

static Routine loadBuildConfig(Ref<PatchMgr> self, Callback<void(bool)> action) {
  const Ref<WebRequest> request = requestShipped(self->BuildConfigPath);
  co_await request;
  bool loaded = false;
  try {
    self->m_BuildConfig = readTexts(request->text());
    loaded = true;
  } catch (const JsonError&) {
    D::LogError("~~~~LoadBuildConfig Fail!");
  }
  action(loaded);
}

Routine PatchMgr::LoadBuildConfig(const Callback<void(bool loaded)>& action) {
  if (auto& fix = hotfix<&PatchMgr::LoadBuildConfig>) return fix(this, action);
  return loadBuildConfig(this, action);
}

std::string PatchMgr::GetBuildConfig(const std::string& key) {
  if (auto& fix = hotfix<&PatchMgr::GetBuildConfig>) return fix(this, key);
  auto found = m_BuildConfig.find(key);
  if (found != m_BuildConfig.end()) return found->second;
  D::LogErrorFormat("buildConfig has no this key:{0}", key);
  return "";
}

std::string PatchMgr::GetBuildConfigWithDefaultValue(const std::string& key,
                                                     const std::string& value) {
  if (auto& fix = hotfix<&PatchMgr::GetBuildConfigWithDefaultValue>) return fix(this, key, value);
  std::string found = GetBuildConfig(key);
  return found.empty() ? value : found;
}

std::string PatchMgr::GetPublicNoticeURL(bool isBackup, const std::string& backupKey,
                                         const std::string& key) {
  if (auto& fix = hotfix<&PatchMgr::GetPublicNoticeURL>) return fix(this, isBackup, backupKey, key);
  const std::string address = GetBuildConfig(isBackup ? backupKey : key);
  if (!address.empty()) return address;
  return _GetPublicNoticeURL(serviceKey(isBackup ? "PatchMgr.BACKUP_PUBLIC_SERVER_SERVER_LIST"
                                                 : "PatchMgr.PUBLIC_SERVER_SERVER_LIST"));
}

std::string PatchMgr::_GetPublicNoticeURL(const std::string& baseURL) {
  if (auto& fix = hotfix<&PatchMgr::_GetPublicNoticeURL>) return fix(this, baseURL);
  return replaceAll(baseURL, "{0}", "");
}

// --- Ways of the start that only a share of the devices takes ---

bool PatchMgr::HasVersionFailSkipFlag() {
  if (auto& fix = hotfix<&PatchMgr::HasVersionFailSkipFlag>) return fix(this);
  std::string lastTwo;
  int32_t number = 0;
  float pivot = 0;
  const bool flag = HasVersionFailSkipFlagNewWay(1, lastTwo, number, pivot);
  if (!std::exchange(_versionFailSkipFlagPrinted, true)) {
    D::LogFormat("!!! HasVersionFailSkipFlag lastTwoUUID: {0}, num: {1} < pivot: {2} = flag: {3}",
                 lastTwo, number, pivot, flag);
  }
  return flag;
}

bool PatchMgr::HasVersionFailSkipFlagNewWay(float ratio, std::string& lastTwoUUID, int32_t& num,
                                            float& pivot) {
  if (auto& fix = hotfix<&PatchMgr::HasVersionFailSkipFlagNewWay>) {
    return fix(this, ratio, lastTwoUUID, num, pivot);
  }
  try {
    std::string uuid = CAppClient::LoadUUIDFromLocal();
    if (uuid.empty()) uuid = "00";
    lastTwoUUID = uuid.substr(uuid.size() - std::min<size_t>(uuid.size(), 2));
    auto number = lastTwoUUID.size() == 2 ? parseHex(lastTwoUUID) : std::nullopt;
    if (!number) throw std::invalid_argument("the device's identity ends with " + lastTwoUUID);
    num = static_cast<int32_t>(*number);
    pivot = ratio * 256;
    return Utilities::NumberLess(static_cast<float>(num), pivot);
  } catch (...) {
    D::LogException(Failure::current());
    lastTwoUUID = "00";
    num = 0;
    pivot = 0;
    return false;
  }
}

bool PatchMgr::HasStartupBoostFlag() {
  if (auto& fix = hotfix<&PatchMgr::HasStartupBoostFlag>) return fix(this);
  return false;
}

bool PatchMgr::HasNetworkFlag() {
  if (auto& fix = hotfix<&PatchMgr::HasNetworkFlag>) return fix(this);
  return false;
}

// --- The launch texts ---

void PatchMgr::SetLanguageDictionary(const std::map<std::string, Texts>& dictionary) {
  if (auto& fix = hotfix<&PatchMgr::SetLanguageDictionary>) return fix(this, dictionary);
  m_LanguageDictionary = dictionary;
}

std::string PatchMgr::GetLanguage_String(const std::string& language, const std::string& key) {
  if (auto& fix = hotfix<&PatchMgr::GetLanguage_String>) return fix(this, language, key);
  if (!m_LanguageDictionary) return "";
  auto texts = m_LanguageDictionary->find(language);
  if (texts == m_LanguageDictionary->end()) texts = m_LanguageDictionary->find("EN");
  if (texts == m_LanguageDictionary->end()) return "";
  auto found = texts->second.find(key);
  return found == texts->second.end() ? "" : found->second;
}

// --- The player's record ---

static Routine asyncLocalConfig(Callback<void(const Ref<LocalData>&)> action) {
  action(make<LocalData>());
  co_await nextFrame();
}

static Routine loadLocalData(Ref<PatchMgr> self, Callback<void()> action) {
  if (settings().has("UserLocalData")) {
    self->m_LocalData = LocalData::load();
    co_return action();
  }
  const Callback<void(const Ref<LocalData>&)> keep = [self, action](const Ref<LocalData>& data) {
    self->m_LocalData = data;
    action();
  };
  co_await self->AsyncLocalConfig(keep);
}

Routine PatchMgr::LoadLocalData(const Callback<void()>& action) {
  if (auto& fix = hotfix<&PatchMgr::LoadLocalData>) return fix(this, action);
  return loadLocalData(this, action);
}

Routine PatchMgr::AsyncLocalConfig(const Callback<void(const Ref<LocalData>&)>& action) {
  if (auto& fix = hotfix<&PatchMgr::AsyncLocalConfig>) return fix(this, action);
  return asyncLocalConfig(action);
}

Ref<LocalData> PatchMgr::GetLocalData() {
  if (auto& fix = hotfix<&PatchMgr::GetLocalData>) return fix(this);
  return m_LocalData;
}

// --- The game servers' addresses ---
// The shipped ones, or newer ones that a server has told.

static Routine loadLocalIPConfig(Ref<PatchMgr> self) {
  self->m_IPConfig.emplace();
  const std::string cache =
      self->HasVersionFailSkipFlag() ? self->LoadIPConfigNew() : self->LoadIPConfigOld();
  const Ref<WebRequest> request = requestShipped("IPConfig.txt");
  co_await request;

  D::guarded([&] {
    const Texts shipped = readTexts(plain(request->bytes()));
    const char* reason = "nocache_streaming";
    Texts chosen = shipped;
    if (!cache.empty()) {
      auto cached = self->SafeDeserialize(cache);
      const bool isOld = cached && versionOf(*cached) < versionOf(shipped);
      reason = !cached ? "cacheerror_streaming" : isOld ? "streaming" : "cache";
      if (cached && !isOld) chosen = std::move(*cached);
    }
    self->m_IPConfig = std::move(chosen);
    EventPostManager::post("client_app_load_ipconfig_from_local", {{"type", reason}});
  });
}

Routine PatchMgr::LoadLocalIPConfig() {
  if (auto& fix = hotfix<&PatchMgr::LoadLocalIPConfig>) return fix(this);
  return loadLocalIPConfig(this);
}

std::string PatchMgr::LoadIPConfigNew() {
  if (auto& fix = hotfix<&PatchMgr::LoadIPConfigNew>) return fix(this);
  std::string text;
  D::guarded([&] {
    const std::string path = addressesFile("IPConfig_v3.txt");
    if (fileExists(path)) text = plain(readBytes(path));
  });
  return text;
}

std::string PatchMgr::LoadIPConfigOld() {
  if (auto& fix = hotfix<&PatchMgr::LoadIPConfigOld>) return fix(this);
  std::string text;
  D::guarded([&] {
    const std::string path = addressesFile("IPConfig.txt");
    if (fileExists(path)) text = readText(path);
  });
  return text;
}

std::optional<PatchMgr::Texts> PatchMgr::SafeDeserialize(const std::string& text) {
  if (auto& fix = hotfix<&PatchMgr::SafeDeserialize>) return fix(this, text);
  std::optional<Texts> texts;
  D::guarded([&] { texts = readTexts(text); });
  return texts;
}

std::string PatchMgr::GetLocalIPConfigData(const std::string& key) {
  if (auto& fix = hotfix<&PatchMgr::GetLocalIPConfigData>) return fix(this, key);
  if (!m_IPConfig) return "";
  auto found = m_IPConfig->find(key);
  return found == m_IPConfig->end() ? "" : found->second;
}

void PatchMgr::SaveIPConfig(const Texts& data) {
  if (auto& fix = hotfix<&PatchMgr::SaveIPConfig>) return fix(this, data);
  HasVersionFailSkipFlag() ? SaveIPConfigNew(data) : SaveIPConfigOld(data);
}

void PatchMgr::SaveIPConfigNew(const Texts& data) {
  if (auto& fix = hotfix<&PatchMgr::SaveIPConfigNew>) return fix(this, data);
  D::guarded([&] {
    Bytes bytes = ByteView(jsonText(toJson(data))).copy();
    Utilities::tolua_ddfile(bytes);
    replaceFile(addressesFile("IPConfig_v3.txt"), bytes);
  });
}

void PatchMgr::SaveIPConfigOld(const Texts& data) {
  if (auto& fix = hotfix<&PatchMgr::SaveIPConfigOld>) return fix(this, data);
  try {
    const std::string path = addressesFile("IPConfig.txt");
    if (fileExists(path)) replaceFile(path, jsonText(toJson(data)));
  } catch (...) {
    D::LogException(Failure::current());
    EventPostManager::post("client_app_checkipconfig_SaveIPConfig_fail");
  }
}

void PatchMgr::describeConfiguration(Class<PatchMgr>& c) {
  c.property<[](PatchMgr& patches) { return patches.BuildConfigPath; }>("BuildConfigPath");
  c.field<&PatchMgr::m_BuildConfig>();
  c.methods<&PatchMgr::LoadBuildConfig, &PatchMgr::GetBuildConfig,
            &PatchMgr::GetBuildConfigWithDefaultValue, &PatchMgr::GetPublicNoticeURL,
            &PatchMgr::_GetPublicNoticeURL, &PatchMgr::HasVersionFailSkipFlag,
            &PatchMgr::HasVersionFailSkipFlagNewWay, &PatchMgr::HasStartupBoostFlag,
            &PatchMgr::HasNetworkFlag>();
  c.field<&PatchMgr::m_Language>("Language");
  c.methods<&PatchMgr::SetLanguageDictionary, &PatchMgr::GetLanguage_String,
            &PatchMgr::LoadLocalData, &PatchMgr::AsyncLocalConfig, &PatchMgr::GetLocalData>();
  c.fields<&PatchMgr::m_LocalData, &PatchMgr::m_IPConfig>();
  c.methods<&PatchMgr::LoadLocalIPConfig, &PatchMgr::LoadIPConfigNew, &PatchMgr::LoadIPConfigOld,
            &PatchMgr::SafeDeserialize, &PatchMgr::GetLocalIPConfigData, &PatchMgr::SaveIPConfig,
            &PatchMgr::SaveIPConfigNew, &PatchMgr::SaveIPConfigOld>();
}

}  // namespace kvrn
