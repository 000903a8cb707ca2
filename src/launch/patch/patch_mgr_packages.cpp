// In which packages the files of the new content lie.
#include "launch/patch/patch_mgr.h"

namespace kvrn {

// Gives each of the newest versions packages of its own and puts all older ones together under
// "old". With recentPatchCount 2 and versions 9, 7, 4 and 3, versions 9 and 7 stand alone while 4
// and 3 share "old".
void PatchMgr::BuildPackageInfo(const ChecksumMap& list, const PackageMetaInfo& limits,
                                bool isPatch, InOut<std::map<std::string, int32_t>> packageSizes,
                                InOut<std::map<std::string, FilePackageInfo>> places) {
  if (auto& fix = hotfix<&PatchMgr::BuildPackageInfo>) {
    return fix(this, list, limits, isPatch, packageSizes, places);
  }
  // A negative size means that no package was closed, so nothing is recorded. A name that comes
  // twice throws, as the map would keep only the first size.
  auto note = [&](const std::string& package, int32_t size) {
    if (size >= 0 && !packageSizes.value.emplace(package, size).second) {
      throw std::logic_error("two packages are called " + package);
    }
  };
  auto end = [&](PackageBuilder& builder) {
    std::string name;
    const int32_t size = builder.Close(name);
    note(name, size);
  };

  // The newest versions first.
  std::map<int32_t, std::vector<CheckSumData>, std::greater<>> groups;
  for (auto& [name, file] : list) {
    if (name == CODE_BUNDLE_PATH || file.IsDeleted()) continue;
    groups[isPatch ? file.patchVersion : file.version].push_back(file);
  }
  const std::string stem = isPatch ? "patch-" : "release-";
  const int32_t recentCount = std::max(limits.recentPatchCount, 0);
  PackageBuilder builder;
  int32_t index = 0;
  for (auto& [version, files] : groups) {
    if (index < recentCount) {
      const std::string game = isPatch ? std::to_string(m_RemoteGameVersion) + "p" : "";
      builder = PackageBuilder(stem + game + std::to_string(version), limits.recentMaxFile,
                               limits.recentMaxSize);
    } else if (index == recentCount) {
      // Reached once, at the first version past the recent ones, so that the versions after it go
      // on filling the same builder.
      builder = PackageBuilder(stem + "old", limits.oldMaxFile, limits.oldMaxSize);
    }
    // Files that compare equal keep the order of the list, so the same list gives the same order
    // of files.
    std::stable_sort(files.begin(), files.end(),
                     [](auto& a, auto& b) { return a.CompareTo(b) < 0; });
    for (auto& file : files) {
      FilePackageInfo& place = places.value[file.filename];
      const int32_t closed = builder.Append(file.filesize, place);
      note(place.package, closed);
    }
    if (index++ < recentCount) end(builder);
  }
  // Closes "old". When every version was recent, the builder was already closed in the loop, or
  // never got a name because the list was empty.
  end(builder);
}

void PatchMgr::describePackages(Class<PatchMgr>& c) { c.method<&PatchMgr::BuildPackageInfo>(); }

}  // namespace kvrn
