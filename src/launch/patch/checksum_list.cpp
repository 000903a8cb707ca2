#include "launch/patch/checksum_list.h"

#include "engine/base/text.h"

namespace kvrn {

CheckSumData CheckSumData::deleted(const std::string& filename) {
  return {filename, -1, 0, 0, -1, -1};
}

bool CheckSumData::IsDeleted() const {
  return filesize == -1 && checksum1 == 0 && checksum2 == 0 && version == -1 && patchVersion == -1;
}

int32_t CheckSumData::CompareTo(const CheckSumData& other) const {
  return compareIgnoringCase(filename, other.filename);
}

void CheckSumData::describe(Class<CheckSumData>& c) {
  c.name("Kvrn.Engine.CheckSumData");
  c.field<&CheckSumData::filename>();
  c.field<&CheckSumData::filesize>();
  c.field<&CheckSumData::checksum1>();
  c.field<&CheckSumData::checksum2>();
  c.field<&CheckSumData::version>();
  c.field<&CheckSumData::patchVersion>();
  c.property<&CheckSumData::IsDeleted>();
  c.method<&CheckSumData::CompareTo>();
}

void PackageMetaInfo::describe(Class<PackageMetaInfo>& c) {
  c.name("Kvrn.Engine.PackageMetaInfo");
  c.field<&PackageMetaInfo::recentPatchCount>();
  c.field<&PackageMetaInfo::recentMaxFile>();
  c.field<&PackageMetaInfo::recentMaxSize>();
  c.field<&PackageMetaInfo::oldMaxFile>();
  c.field<&PackageMetaInfo::oldMaxSize>();
}

void CResourceCheckSumData::describe(Class<CResourceCheckSumData>& c) {
  c.name("CResourceCheckSumData").base<Asset>();
  c.field<&CResourceCheckSumData::GlobalData>();
  c.field<&CResourceCheckSumData::packageMetaInfo>();
  c.field<&CResourceCheckSumData::packageDLCInfo>();
  c.field<&CResourceCheckSumData::codeVersionInfo>();
}

}  // namespace kvrn
