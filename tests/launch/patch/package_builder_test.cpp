/*
 * Feeds small file lists through PatchMgr::BuildPackageInfo and pins the package name, offset and
 * size that come out. Layout runs the builder and keeps its results, so a second add() works on
 * the same two maps. Content begins after 1024 bytes of header, so the first file of a package
 * lies at offset 1024 and the sizes include that header.
 */
#include "launch/patch/package_builder.h"

#include <gmock/gmock.h>

#include "launch/patch/patch_mgr.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::Pair;

using Sizes = std::map<std::string, int32_t>;

struct File {
  const char* name;
  int32_t size, version;
};

struct Layout {
  Sizes sizes;
  std::map<std::string, FilePackageInfo> places;

  void add(const std::vector<File>& files, const PackageMetaInfo& limits, bool isPatch) {
    ChecksumMap list;
    for (auto& file : files) {
      list[file.name] = {file.name, file.size, 1, 1, file.version, file.version};
    }
    // Every list also carries a deletion and the code file; the count of six places below proves
    // that neither gets into a package.
    list["gone"] = CheckSumData::deleted("gone");
    list["assets/res/code.bytes.assetbundle"] = {"assets/res/code.bytes.assetbundle", 7, 1, 1, 9};
    auto manager = make<PatchMgr>();
    manager->m_RemoteGameVersion = 2001;
    manager->BuildPackageInfo(list, limits, isPatch, sizes, places);
  }
  std::string place(const char* name) {
    return places.at(name).package + " " + std::to_string(places.at(name).offset);
  }
};

const std::vector<File> kFiles{{"b", 300, 2001},  {"A", 200, 2001},  {"c", 100, 2001},
                               {"x", 4000, 2000}, {"y", 1500, 2000}, {"z", 10, 2000}};

TEST(PackageBuilder, PlacesFilesAsTheServerDoes) {
  Layout layout;
  // Version 2001 gets packages of its own with two files each: 1024 + 200 puts b at 1224, and c
  // starts package1. Of the older files, x and y together pass 5000 bytes, so y starts a new
  // package.
  layout.add(kFiles, {1, 2, 1000000, 3, 5000}, false);
  EXPECT_EQ(layout.place("A"), "release-2001.package0 1024");
  EXPECT_EQ(layout.place("b"), "release-2001.package0 1224");
  EXPECT_EQ(layout.place("c"), "release-2001.package1 1024");
  EXPECT_EQ(layout.place("x"), "release-old.package0 1024");
  EXPECT_EQ(layout.place("y"), "release-old.package1 1024");
  EXPECT_EQ(layout.place("z"), "release-old.package1 2524");
  EXPECT_EQ(layout.places.size(), 6u);
  EXPECT_EQ(layout.sizes, (Sizes{{"release-2001.package0", 1524},
                                 {"release-2001.package1", 1124},
                                 {"release-old.package0", 5024},
                                 {"release-old.package1", 2534}}));

  // A file of both lists lies in its patch.
  layout.add({{"A", 50, 7}, {"ui-b", 1, 7}, {"uia", 1, 7}, {"ui_x", 1, 7}}, {1, 9, 9999, 0, 0},
             true);
  EXPECT_EQ(layout.place("A"), "patch-2001p7.package0 1024");
  EXPECT_EQ(layout.place("ui-b"), "patch-2001p7.package0 1074");
  // Letters compare as capitals: 'A' (65) precedes '_' (95), so uia lies before ui_x, unlike in
  // plain byte order.
  EXPECT_EQ(layout.place("uia"), "patch-2001p7.package0 1075");
  EXPECT_EQ(layout.place("ui_x"), "patch-2001p7.package0 1076");
}

TEST(PackageBuilder, TakesAnyLimits) {
  Layout none;
  none.add({}, {}, false);
  EXPECT_TRUE(none.sizes.empty());

  Layout old;  // the newest first, in one run
  old.add(kFiles, {0, 0, 0, 4, 1000000}, false);
  EXPECT_THAT(old.sizes, ElementsAre(Pair("release-old.package0", 1024 + 600 + 4000),
                                     Pair("release-old.package1", 1024 + 1510)));
  Layout single;
  single.add(kFiles, {}, true);
  // With limits of zero a package still takes one file, so six files make six packages.
  EXPECT_EQ(single.sizes.size(), 6u);

  // The header on top of INT32_MAX bytes does not fit into an int32_t.
  EXPECT_THROW(Layout().add({{"a", INT32_MAX, 1}}, {}, false), std::out_of_range);
}

}  // namespace
}  // namespace kvrn
