// Puts packages where DLCCore looks for them:
//   FOLDER/android/dlc_packages/hats/dlc_patch.json   the list of patches
//                                   /patches/2.fpk    bundles, a plain zip archive
// FOLDER is what "dlc_url" of the build configuration names.
#pragma once

#include <map>

#include "engine/base/bytes.h"

namespace kvrn {

using namespace engine;

// Adds the patch that leads to that version, and makes it the newest. The files are called as they
// are to lie below the package's folder: "assets/hats.assetbundle".
void publishPatch(const std::string& folder, const std::string& dlcName, int32_t version,
                  const std::map<std::string, Bytes>& files);

// For content in the making, which is published again and again: other files give another version,
// whatever was published before. A device that has a higher one clears its package and fetches
// this.
int32_t versionByContent(const std::map<std::string, Bytes>& files);

}  // namespace kvrn
