// Where each file lies in the packages that the server offers. A package is a header and the files
// one after the other; nothing in it tells what it holds, so client and server reckon alike.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

struct PackageHeader {
  static void describe(Class<PackageHeader>& c);
  static constexpr int32_t size = 1024;

  Bytes m_HeaderContent = content();

 private:
  static Bytes content();
};

struct FilePackageInfo {
  static void describe(Class<FilePackageInfo>& c);

  std::string package;
  int32_t offset = 0;  // from the start of the package
};

// Fills one package after the other.
class PackageBuilder {
 public:
  static void describe(Class<PackageBuilder>& c);
  PackageBuilder() = default;
  PackageBuilder(const std::string& stem, int32_t maxFile, int32_t maxSize);

  // Places the next file. Answers the size of the package that it has filled, -1 while there is
  // room. Throws when a package would be larger than 2 GB.
  int32_t Append(int32_t size, FilePackageInfo& place);
  // Ends the package that is open. Answers its size, -1 for an empty one.
  int32_t Flush();
  int32_t Close(std::string& name);  // the same, with its name
  void UpdatePackageName();

  PackageHeader m_Header;
  int32_t filecount = 0;
  int32_t packagesize = PackageHeader::size;
  int32_t maxfile = 0;
  int32_t maxsize = 0;
  std::string basePath;
  int32_t fileIndex = 0;
  std::string packageName;
};

}  // namespace kvrn
