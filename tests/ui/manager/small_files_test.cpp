/*
 * Checks the writing of many small files, which UIManager spreads over frames, and the byte writer
 * below it. The files hold one continuous row of bytes, so the content of a file follows from its
 * number and size.
 */
#include "engine/base/files.h"
#include "platform/phone_fixture.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

using testing::Contains;
using testing::EndsWith;

struct SmallFilesTest : PhoneTest {
  SmallFilesTest() { SceneObject::create("UIManager")->add<UIManager>(); }

  // The lines without their dates.
  Texts write(const std::string& arguments, int frames) {
    // Empties the log first, so that only lines from this run are returned.
    log.take();
    run("Kvrn.UI.UIManager.StartWriteSmallFilesTest(" + arguments + ")");
    clock.step(0.1, frames);
    return log.take();
  }
  static std::string content(int file) {
    return readText(folder() + std::to_string(file) + ".data");
  }
  static std::string folder() { return folders.persistentData + "/phone/external/TestSmallFiles/"; }
};

TEST_F(SmallFilesTest, HoldBytesInARow) {
  EXPECT_THAT(write("4, 3", 5),
              Contains(EndsWith("Write Small File Done:True / " + folder() + "2.data")));
  // The length is given because the first byte is 0 and would end a plain literal.
  EXPECT_EQ(content(0), std::string("\0\1\2\3", 4));
  EXPECT_EQ(content(2), "\x8\x9\xa\xb");
  EXPECT_THAT(write("300, 2", 5), Contains(EndsWith("Delete exists file: " + folder() + "0.data")));
  // The row goes on across files: file 1 starts with byte 300, which is 300 % 256 = 44.
  for (int i = 0; i < 600; ++i) ASSERT_EQ(uint8_t(content(i / 300)[i % 300]), i % 256) << i;
  write("100000, 2600", 4);
  EXPECT_EQ(content(7)[0], char(700'000 % 256));
  // Four frames are too few for 2600 files, so later ones are still missing.
  EXPECT_FALSE(fileExists(folder() + "41.data"));
  EXPECT_THAT(write("-1, 5", 1), Contains(EndsWith("there are no 5 files of -1 bytes")));
  // 10001 files are one too many; 2700 times 100000 is 270,000,000, above 268,435,456; the last
  // product does not fit into 32 bits.
  for (const char* tooMany : {"0, 10001", "100000, 2700", "2147483647, 2147483647"}) {
    EXPECT_THAT(write(tooMany, 1), Contains(EndsWith("10000 files, and 256 MB together")));
  }
}

TEST_F(SmallFilesTest, HoldNothingButTheirData) {
  write("4, 1", 2);
  // Offset and count must stay within the four bytes of 'abcd': 1 + 4 goes beyond them, and the
  // last sum would overflow 32 bits.
  for (const char* range : {"1, 4", "-1, 2", "0, -1", "2147483647, 2147483647"}) {
    run("isDone = Kvrn.UI.UIManager.WriteAllBytes('" + folder() + "0.data', 'abcd', " + range +
        ")");
    log.expect("WriteAllBytes: ");
    run("assert(isDone == false)");
    EXPECT_EQ(content(0), std::string("\0\1\2\3", 4)) << range;
  }
}

TEST_F(SmallFilesTest, WhatCannotBeOpenedIsTriedFourTimes) {
  // The replacement counts its calls and returns no file. Thirty steps of 0.1 seconds outlast four
  // waits of 0.5.
  run("hotfix(Kvrn.UI.UIManager, 'CreateOrOpenFile', function(path) note = (note or 0) + 1 end)");
  const Texts lines = write("4, 1", 30);
  EXPECT_EQ(run("return note"), "4");
  EXPECT_EQ(std::count_if(lines.begin(), lines.end(),
                          [](const std::string& line) {
                            return contains(line, "write file fail, wait 0.5 second: ");
                          }),
            4);
  EXPECT_THAT(lines, Contains(EndsWith("Write Small File Done:False / " + folder() + "0.data")));
}

}  // namespace
}  // namespace kvrn
