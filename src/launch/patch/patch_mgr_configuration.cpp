// The settings that a start needs before any script runs.
#include "core/app/app_client.h"
#include "core/logger.h"
#include "core/util/utilities.h"
#include "launch/patch/patch_mgr.h"

namespace kvrn {

// --- The build's configuration ---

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
    lastTwoUUID = uuid.substr(uuid.size() - 2);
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

void PatchMgr::describeConfiguration(Class<PatchMgr>& c) {
  c.method<&PatchMgr::GetBuildConfig>();
  c.method<&PatchMgr::GetBuildConfigWithDefaultValue>();
  c.method<&PatchMgr::HasVersionFailSkipFlag>();
  c.method<&PatchMgr::HasVersionFailSkipFlagNewWay>();
}

}  // namespace kvrn
