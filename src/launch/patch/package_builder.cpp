/*
 * Reckons in which package and at which offset each file lies, without touching the files' bytes.
 * Append gives a file the next free place and calls Flush once a limit is reached; Flush starts
 * the count anew behind the header and moves on to the next package name.
 */
#include "launch/patch/package_builder.h"

namespace kvrn {

Bytes PackageHeader::content() {
  Bytes bytes{0x4E, 0x3F, 0x3E, 0x4D};
  bytes.resize(size);
  return bytes;
}

PackageBuilder::PackageBuilder(const std::string& stem, int32_t maxFile, int32_t maxSize)
    : maxfile(maxFile), maxsize(maxSize), basePath(stem) {
  UpdatePackageName();
}

int32_t PackageBuilder::Append(int32_t size, FilePackageInfo& place) {
  // Subtracting avoids an overflow in the check itself. It throws before anything is changed, so
  // the open package stays as it was.
  if (size < 0 || size > INT32_MAX - packagesize) {
    throw std::out_of_range("a file of " + std::to_string(size) + " bytes in " + packageName);
  }
  // Taken before the size is added: the first file lies at 1024, and after one of 500 bytes the
  // next lies at 1524.
  place = {packageName, packagesize};
  ++filecount;
  packagesize += size;
  // The limits are tested after adding, so the file that reaches maxsize still belongs to this
  // package, which may end up larger than maxsize.
  return filecount < maxfile && packagesize < maxsize ? -1 : Flush();
}

int32_t PackageBuilder::Flush() {
  const int32_t size = filecount > 0 ? packagesize : -1;
  filecount = 0;
  packagesize = PackageHeader::size;
  // Moves on even when the package was empty, so that number is left out.
  ++fileIndex;
  UpdatePackageName();
  return size;
}

int32_t PackageBuilder::Close(std::string& name) {
  // Copied first, since Flush already sets the name of the next package.
  name = packageName;
  return Flush();
}

void PackageBuilder::UpdatePackageName() {
  packageName = basePath + ".package" + std::to_string(fileIndex);
}

void PackageHeader::describe(Class<PackageHeader>& c) {
  c.name("Kvrn.Engine.PatchMgr.PackageHeader");
  c.field<&PackageHeader::m_HeaderContent>();
}

void FilePackageInfo::describe(Class<FilePackageInfo>& c) {
  c.name("Kvrn.Engine.PatchMgr.FilePackageInfo");
  c.fields<&FilePackageInfo::package, &FilePackageInfo::offset>();
}

void PackageBuilder::describe(Class<PackageBuilder>& c) {
  c.name("Kvrn.Engine.PatchMgr.PackageBuilder");
  c.constructor<std::string, int32_t, int32_t>();
  c.fields<&PackageBuilder::m_Header, &PackageBuilder::filecount, &PackageBuilder::packagesize,
           &PackageBuilder::maxfile, &PackageBuilder::maxsize, &PackageBuilder::basePath,
           &PackageBuilder::fileIndex, &PackageBuilder::packageName>();
  c.methods<&PackageBuilder::Append, &PackageBuilder::Flush, &PackageBuilder::Close,
            &PackageBuilder::UpdatePackageName>();
}

}  // namespace kvrn
