// Each room of the house uses only those above it. In the client this holds for headers alone:
// sources may call anybody.
#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "support/test_data.h"

namespace {

// From the top down, each followed by a blank.
constexpr std::string_view kEngine =
    "base object scene frame script content sound device render text canvas widgets animation "
    "video web ";
constexpr std::string_view kClient =
    "core platform resources net dlc media fx cards ui screens launch qa app ";

struct Place {
  bool isEngine = false;
  size_t depth = std::string_view::npos;  // within its half; none for rooms that the lists lack
};

Place placeOf(std::string_view path) {
  const bool isEngine = path.starts_with("engine/");
  if (isEngine) path.remove_prefix(7);
  const std::string room(path.substr(0, path.find('/')));
  return {isEngine, (isEngine ? kEngine : kClient).find(room + " ")};
}

std::vector<std::string> includesOf(const std::string& text) {
  std::vector<std::string> names;
  constexpr std::string_view kMark = "#include \"";
  for (size_t at = text.find(kMark); at != text.npos; at = text.find(kMark, at + 1)) {
    const size_t begin = at + kMark.size();
    names.push_back(text.substr(begin, text.find('"', begin) - begin));
  }
  return names;
}

TEST(Rooms, UseOnlyThoseAboveThem) {
  const std::string source = testData("../src") + "/";
  int examined = 0;
  for (const std::string& path : engine::listFiles(source, true)) {
    const std::string file = path.substr(source.size());
    const Place own = placeOf(file);
    const bool isHeader = file.ends_with(".h");
    if (file.find('/') == file.npos || file == "engine/precompiled.h") continue;
    EXPECT_NE(own.depth, std::string_view::npos) << file << " stands in an unknown room";
    if (!own.isEngine && !isHeader) continue;
    ++examined;
    for (const std::string& name : includesOf(engine::readText(path))) {
      const Place used = placeOf(name);
      EXPECT_TRUE(own.isEngine ? used.isEngine && used.depth <= own.depth
                               : used.isEngine || used.depth <= own.depth)
          << file << " includes " << name;
    }
  }
  EXPECT_GT(examined, 100);
}

}  // namespace
