// The version of the installed content, and that of the newest.
#include "core/client_version.h"
#include "core/logger.h"
#include "launch/patch/patch_mgr.h"

namespace kvrn {

namespace {

const std::string kDevelopmentBuild = "Development Build";

}  // namespace

int32_t PatchMgr::EngineVersion() {
  if (auto& fix = hotfix<&PatchMgr::EngineVersion>) return fix(this);
  const std::string version = CClientVersion::VersionInfo();
  if (version == kDevelopmentBuild) return -1;
  auto number = parseInteger(version);
  if (!number) D::LogError("The engine version is no number: " + version);
  return number.value_or(-1);
}

std::string PatchMgr::GameVersion() {
  if (auto& fix = hotfix<&PatchMgr::GameVersion>) return fix(this);
  if (CClientVersion::VersionInfo() == kDevelopmentBuild) return kDevelopmentBuild;
  return std::to_string(m_LocalGameVersion) + "p" + std::to_string(m_LocalPatchVersion);
}

void PatchMgr::describeVersions(Class<PatchMgr>& c) {
  c.property<&PatchMgr::EngineVersion>();
  c.property<&PatchMgr::GameVersion>();
}

}  // namespace kvrn
