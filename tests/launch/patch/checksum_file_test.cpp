#include "launch/patch/checksum_file.h"

#include <gtest/gtest.h>

namespace kvrn {
namespace {

TEST(CheckSumData, SplitsTheMd5) {
  const CheckSumData file = CheckSumData::of("a", "abc");
  EXPECT_EQ(file.checksum1, 0x900150983CD24FB0u);
  EXPECT_EQ(file.checksum2, 0xD6963F7D28E17F72u);
  EXPECT_EQ(file.filesize, 3);
}

TEST(ChecksumFile, ReadsWhatItHasWrittenAndNothingElse) {
  EXPECT_TRUE(readChecksumFile(writeChecksumFile({})).empty());
  const std::vector<CheckSumData> records{{"assets/a", 5, UINT64_MAX, 1, 2001, 7},
                                          CheckSumData::deleted(std::string(300, 'n')),
                                          {"é", INT32_MAX, 0, 2, 0, 0}};
  const Bytes file = writeChecksumFile(records);
  auto read = readChecksumFile(file);
  ASSERT_EQ(read.size(), 3u);
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(read[i].filename, records[i].filename);
    EXPECT_EQ(read[i].filesize, records[i].filesize);
    EXPECT_TRUE(read[i].hasSameContent(records[i]));
    EXPECT_EQ(read[i].version, records[i].version);
    EXPECT_EQ(read[i].patchVersion, records[i].patchVersion);
  }
  EXPECT_TRUE(read[1].IsDeleted());

  for (size_t size = 0; size < file.size(); ++size) {
    EXPECT_THROW(readChecksumFile(ByteView(file).first(size)), std::runtime_error) << size;
  }
  // Any byte may be wrong: lengths and counts never reach beyond the file.
  for (size_t i = 0; i < file.size(); ++i) {
    for (uint8_t value : {0x7F, 0xFF}) {
      Bytes damaged = file;
      damaged[i] = value;
      try {
        EXPECT_EQ(readChecksumFile(damaged).size(), 3u);
      } catch (const std::runtime_error&) {
      }
    }
  }
}

}  // namespace
}  // namespace kvrn
