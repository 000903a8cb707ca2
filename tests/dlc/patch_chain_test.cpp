// Which files a download consists of, and how large they are together.
#include "dlc/packages_fixture.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/object/described_json.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

struct PatchChainTest : PackagesTest {
  // The versions of the chain; full packages are negative.
  std::vector<int> chain(const std::string& list) {
    std::vector<int> versions;
    for (auto& item : DLCCore::_GetNeedPatchList("pve", fromJson<DLCListConfig>(parseJson(list)))) {
      versions.push_back(item.ls[0] == "full" ? -item.v : item.v);
    }
    return versions;
  }
  static std::string item(int version, int size, const char* name = "part", int minimum = 0) {
    return formatText(R"({{"ls":["{0}"],"size":[{1}],"v":{2},"min_svn_ver":{3},"new key":1}})",
                      {name, size, version, minimum});
  }
  static std::string list(int version, const std::vector<std::string>& patches,
                          const std::vector<std::string>& full) {
    return formatText(R"({{"ver":{0},"patch_list":[{1}],"full_patch_list":[{2}]}})",
                      {version, join(patches, ","), join(full, ",")});
  }
};

TEST_F(PatchChainTest, TakesTheCheapestWay) {
  const auto two = item(2, 100), three = item(3, 50), four = item(4, 30);
  EXPECT_THAT(chain(list(4, {two, three, four}, {item(3, 120, "full"), item(4, 500, "full")})),
              ElementsAre(-3, 4));
  EXPECT_THAT(chain(list(4, {two, three, four}, {item(3, 151, "full")})), ElementsAre(2, 3, 4));
  EXPECT_THAT(chain(list(4, {two, three, four}, {item(3, 150, "full")})), ElementsAre(-3, 4));
  // What this resource version may not use, and what follows it, stays where it is.
  EXPECT_THAT(chain(list(4, {two, item(3, 50, "part", 999999), four}, {})), ElementsAre(2));
  // A version without a patch is left out, whatever the list says of its full package.
  EXPECT_THAT(chain(list(4, {two, four}, {item(3, 1, "full")})), ElementsAre(2, 4));
  EXPECT_THAT(chain(list(1, {two}, {})), ElementsAre());
  EXPECT_THAT(chain(R"({"ver":2147483647,"patch_list":[)" + two + "]}"), ElementsAre(2));
  for (auto& broken : {item(2, -1), std::string(R"({"v":2,"ls":["part"]})"),
                       std::string(R"({"v":2,"size":[1]})")}) {
    EXPECT_THROW(chain(list(2, {broken}, {})), std::runtime_error) << broken;
  }
}

TEST_F(PatchChainTest, ACallerOfTheSizeHearsItOnce) {
  publishPatch(offered, "pve", 2, {{"a", ByteView("a").copy()}});
  const std::string path = "android/dlc_packages/pve/dlc_patch.json";
  const auto size =
      static_cast<float>(fileSize(offered + "/android/dlc_packages/pve/patches/2.fpk"));
  std::vector<float> sizes;
  auto hear = [&](float bytes, DLC_GetSize_Result result) {
    EXPECT_EQ(result, DLC_GetSize_Result::Succeed);
    sizes.push_back(bytes);
    if (sizes.size() == 1) throw std::runtime_error("a window that is gone");
  };
  // The first one only wants the list. Who joins gets his answer all the same.
  int lists = 0;
  DLCCore::_GetDownloadSize_Internal(
      "pve", [&](float, DLC_GetSize_Result) { ++lists; }, true);
  DLCCore::GetDownloadSize("pve", hear);
  DLCCore::GetDownloadSize("pve", hear);
  ASSERT_TRUE(clock.stepUntil([&] { return sizes.size() == 2; }));
  log.expect("a window that is gone");
  clock.step(0.02, 3);
  EXPECT_THAT(sizes, ElementsAre(size, size));
  EXPECT_EQ(lists, 1);
  EXPECT_EQ(server.take().size(), 1);
}

TEST_F(PatchChainTest, AListThatCantBeHadHasNoSize) {
  using Result = DLC_GetSize_Result;
  struct Case {
    const char* list;
    Result result;
  };
  const std::string folder = offered + "/android/dlc_packages/pve";
  makeFolder(folder);
  for (auto& test : {Case{"", Result::DownloadFail}, Case{"{", Result::DownloadFail},
                     Case{R"({"ver":2})", Result::Error},
                     Case{R"({"ver":2,"patch_list":[{"v":2}]})", Result::Error},
                     Case{R"({"ver":1,"patch_list":[]})", Result::Succeed}}) {
    replaceFile(folder + "/dlc_patch.json", test.list);
    std::optional<Result> result;
    DLCCore::GetDownloadSize("pve", [&](float size, DLC_GetSize_Result answer) {
      EXPECT_EQ(size, 0);
      result = answer;
    });
    ASSERT_TRUE(clock.stepUntil([&] { return result.has_value(); }));
    EXPECT_EQ(*result, test.result) << test.list;
  }
  log.take();
  Device::reachability = Reachability::None;
  std::optional<Result> result;
  DLCCore::GetDownloadSize("pve", [&](float, DLC_GetSize_Result answer) { result = answer; });
  EXPECT_EQ(result, Result::NetworkNotReachable);
}

}  // namespace
}  // namespace kvrn
