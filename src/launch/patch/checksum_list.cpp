/*
 * Makes the records that stand for content files, tells the object system about the types of the
 * list, and packs a whole list as a bundle. A record comes either from a file's bytes, by way of
 * its MD5, or as a marker for a file that is gone.
 */
#include "launch/patch/checksum_list.h"

#include "engine/base/hash.h"
#include "engine/base/text.h"
#include "engine/content/packer.h"
#include "engine/object/described_json.h"

namespace kvrn {

CheckSumData CheckSumData::of(const std::string& filename, ByteView content) {
  // The checksums start at zero, which the shifting below relies on; the versions stay 0 for the
  // caller to fill in.
  CheckSumData file{filename, static_cast<int32_t>(content.size())};
  const Bytes md5 = digest(DigestKind::Md5, content);
  // Each half takes eight of the sixteen bytes, the first one highest: a digest that starts with
  // 01 02 gives a checksum1 that starts with 0x0102.
  for (int i = 0; i < 8; ++i) {
    file.checksum1 = file.checksum1 << 8 | md5[i];
    file.checksum2 = file.checksum2 << 8 | md5[i + 8];
  }
  return file;
}

CheckSumData CheckSumData::deleted(const std::string& filename) {
  return {filename, -1, 0, 0, -1, -1};
}

bool CheckSumData::IsDeleted() const {
  // Must match what deleted() sets, value for value. An empty file has size 0 and is no deleted
  // one.
  return filesize == -1 && checksum1 == 0 && checksum2 == 0 && version == -1 && patchVersion == -1;
}

int32_t CheckSumData::CompareTo(const CheckSumData& other) const {
  return compareIgnoringCase(filename, other.filename);
}

void CheckSumData::describe(Class<CheckSumData>& c) {
  c.name("Kvrn.Engine.CheckSumData");
  c.fields<&CheckSumData::filename, &CheckSumData::filesize, &CheckSumData::checksum1,
           &CheckSumData::checksum2, &CheckSumData::version, &CheckSumData::patchVersion>();
  c.property<&CheckSumData::IsDeleted>();
  c.method<&CheckSumData::CompareTo>();
}

void PackageMetaInfo::describe(Class<PackageMetaInfo>& c) {
  c.name("Kvrn.Engine.PackageMetaInfo");
  c.fields<&PackageMetaInfo::recentPatchCount, &PackageMetaInfo::recentMaxFile,
           &PackageMetaInfo::recentMaxSize, &PackageMetaInfo::oldMaxFile,
           &PackageMetaInfo::oldMaxSize>();
}

void CResourceCheckSumData::describe(Class<CResourceCheckSumData>& c) {
  c.name("CResourceCheckSumData").base<Asset>();
  c.fields<&CResourceCheckSumData::GlobalData, &CResourceCheckSumData::packageMetaInfo,
           &CResourceCheckSumData::packageDLCInfo, &CResourceCheckSumData::codeVersionInfo>();
}

Bytes packChecksumList(const CResourceCheckSumData& list) {
  const std::string bundle = "checksum.asset.assetbundle";
  Json content = fieldsToJson(classOf<CResourceCheckSumData>(), &list);
  content["type"] = classOf<CResourceCheckSumData>().fullName();
  Json asset{{"name", "Assets/checksum.asset"}, {"content", content}};
  // Only one bundle goes in, and its bytes are fetched under the same name.
  return packBundles({{bundle, {{"assets", Json::array({asset})}}}}).at(bundle);
}

}  // namespace kvrn
