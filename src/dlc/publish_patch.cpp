/*
 * Publishes content as a zip archive and enters it in the package's list of patches. The archive
 * is written before the list, so that the list never names a new patch that isn't there yet.
 */
#include "dlc/publish_patch.h"

#include "dlc/dlc_core.h"
#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/zip.h"
#include "engine/object/described_json.h"

namespace kvrn {

void publishPatch(const std::string& folder, const std::string& dlcName, int32_t version,
                  const std::map<std::string, Bytes>& files) {
  const std::string package =
      folder + "/" + DLCCore::PlatformStr() + "/" + DLCCore::dlcPackagesDirName + "/" + dlcName;
  const std::string listFile = package + "/" + DLCCore::dlcPatchJsonName;
  DLCListConfig list{version, std::vector<DLCListItem>()};
  if (fileExists(listFile)) list = fromJson<DLCListConfig>(parseJson(readText(listFile)));

  ZipWriter archive;
  for (auto& [name, content] : files) archive.add(name, content, 0);
  const Bytes patch = archive.finish();
  const std::string name = std::to_string(version) + ".fpk";
  makeFolder(package + "/patches");
  replaceFile(package + "/patches/" + name, patch);

  list.ver = version;
  // Publishing a version again replaces its entry instead of adding a second one.
  std::erase_if(*list.patch_list, [&](const DLCListItem& item) { return item.v == version; });
  list.patch_list->push_back(
      {{name}, {static_cast<int32_t>(patch.size())}, version, md5Text(patch)});
  replaceFile(listFile, jsonText(toJson(list)));
}

int32_t versionByContent(const std::map<std::string, Bytes>& files) {
  Digest digest(DigestKind::Md5);
  for (auto& [name, content] : files) digest.add(name).add(content);
  const Bytes bytes = digest.finish();
  // The first three digest bytes make a number from 0 to 16777215: 1, 2, 3 give 66051. The sum
  // thus lies above startVer. The map is sorted by name, so equal files give equal versions.
  return DLCCore::startVer + 1 + (bytes[0] << 16 | bytes[1] << 8 | bytes[2]);
}

}  // namespace kvrn
