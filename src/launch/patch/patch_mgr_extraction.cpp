// What has to lie in folders of its own, copied out of the installed package.
#include "engine/base/folders.h"
#include "launch/patch/patch_mgr.h"

namespace kvrn {

std::string PatchMgr::SyncLoadPath() {
  if (auto& fix = hotfix<&PatchMgr::SyncLoadPath>) return fix();
  return folders.persistentData + "/GameData/SyncLoad/";
}

std::string PatchMgr::MediaPath() {
  if (auto& fix = hotfix<&PatchMgr::MediaPath>) return fix();
  return folders.persistentData + "/GameData/Media/";
}

std::string PatchMgr::GameCachePath() {
  if (auto& fix = hotfix<&PatchMgr::GameCachePath>) return fix();
  return folders.persistentData + "/GameCache/";
}

void PatchMgr::describeExtraction(Class<PatchMgr>& c) {
  c.property<&PatchMgr::SyncLoadPath>();
  c.property<&PatchMgr::MediaPath>();
  c.property<&PatchMgr::GameCachePath>();
}

}  // namespace kvrn
