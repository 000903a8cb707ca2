// What the content consists of: one record for each of its files, and how the server packs them.
#pragma once

#include <map>

#include "engine/object/asset.h"

namespace kvrn {

using namespace engine;

struct CheckSumData {
  static void describe(Class<CheckSumData>& c);

  static CheckSumData of(const std::string& filename, ByteView content);
  // For a file that the newer content no longer has.
  static CheckSumData deleted(const std::string& filename);
  bool IsDeleted() const;
  // By name, whatever the letter case: the order of the files in a package.
  int32_t CompareTo(const CheckSumData& other) const;
  bool hasSameContent(const CheckSumData& other) const {
    return checksum1 == other.checksum1 && checksum2 == other.checksum2;
  }

  std::string filename;    // relative: "assets/res/core/main.prefab.assetbundle"
  int32_t filesize = 0;    // in bytes
  uint64_t checksum1 = 0;  // the first half of its MD5
  uint64_t checksum2 = 0;
  int32_t version = 0;       // of the game when the file was last released,
  int32_t patchVersion = 0;  // and of the patch
};

// By file name.
using ChecksumMap = std::map<std::string, CheckSumData>;

// When a package is full. The newest versions have packages of their own, all older ones share
// theirs.
struct PackageMetaInfo {
  static void describe(Class<PackageMetaInfo>& c);

  int32_t recentPatchCount = 0;  // how many versions are new
  int32_t recentMaxFile = 0;
  int32_t recentMaxSize = 0;  // in bytes, with the package's header
  int32_t oldMaxFile = 0;
  int32_t oldMaxSize = 0;
};

// The list as an asset: "Assets/checksum.asset" in a bundle of its own.
class CResourceCheckSumData final : public Asset {
 public:
  static void describe(Class<CResourceCheckSumData>& c);

  std::vector<CheckSumData> GlobalData;
  PackageMetaInfo packageMetaInfo;
  std::string packageDLCInfo;
  std::string codeVersionInfo;
};

// The bundle that the list is published as.
Bytes packChecksumList(const CResourceCheckSumData& list);

}  // namespace kvrn
