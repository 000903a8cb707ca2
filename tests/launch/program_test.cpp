// The program itself, started with content of its own.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdlib>

#include "engine/base/files.h"
#include "engine/render/textures/picture.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

using namespace engine;

struct Case {
  const char* name;
  const char* script;
  // The exit code that the program has to end with.
  int status;
  bool hasDialog = false;  // which tells the player that the start has failed
};

// GoogleTest finds this by its name and shows the case with it, instead of the bytes of the
// struct.
void PrintTo(const Case& test, std::ostream* out) { *out << test.name; }

// The client waits for the two windows of the login.
const std::string kLogin = R"(
    function OpenLogin()
      local UI = Kvrn.UI.UIManager
      for id = 1, 2 do
        UI.LoadWidget(id, id, "", 0, false, false, false)
        UI.instance:OnViewLoadFinish(id, id, SceneObject.create("Login"), false, false)
      end
    end)";

class ProgramTest : public testing::TestWithParam<Case> {};

// Off-screen, and with a home of its own.
int run(const std::string& command, const std::string& home) {
  // The output goes into a file in the home folder, which the next run with the same home
  // overwrites. So after packing and playing it holds the words of the game alone.
  int status = std::system(("env -u DISPLAY -u WAYLAND_DISPLAY XDG_DATA_HOME=" + home + " " +
                            buildFolder() + "/" + command + " > " + home + "/output")
                               .c_str());
  // std::system returns a wait status, in which the exit code is just one part.
  return WEXITSTATUS(status);
}

TEST_P(ProgramTest, TellsHowItWent) {
  const std::string folder = temporaryFolder();
  replaceFile(folder + "/bundles.json", "{}");
  makeFolder(folder + "/scripts/MainFrame");
  replaceFile(folder + "/scripts/MainFrame/GacMain.lua", kLogin + GetParam().script);
  // The program plays packed content, so the scripts have to go through the packer first. A
  // failure here ends the test, as there would be nothing to start.
  ASSERT_EQ(run("tools/pack_content " + folder + " " + folder + "/packed", folder), 0);
  // 150 frames of 0.1 seconds are 15 seconds of play. A picture is expected from failed starts,
  // too, as it shows whether the dialog is there.
  EXPECT_EQ(run("kvrn " + folder + "/packed --frames 150 --step 0.1 --picture " + folder + "/a.png",
                folder),
            GetParam().status);
  auto picture = decodePicture(readBytes(folder + "/a.png"));
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->width, 1920);
  // Beside the dialog's text.
  const uint8_t* paper =
      &picture->pixels[Picture::bytesPerPixel(picture->format) * (540 * size_t{1920} + 520)];
  // The pixel in column 520 of row 540, number 540 * 1920 + 520 = 1037320. It is nearly white
  // where the dialog lies, and must not be so without one.
  EXPECT_EQ(paper[0] > 240 && paper[1] > 230 && paper[2] > 220, GetParam().hasDialog);
  if (GetParam().status) return;
  // The last frame's line shows that the game ran to its end. It has to be both in the output and
  // in the single log file.
  EXPECT_NE(readText(folder + "/output").find("LUA: frame 150\n"), std::string::npos);
  const std::vector<std::string> logs = listFiles(folder + "/kvrn/data/Log");
  ASSERT_EQ(logs.size(), 1u);
  EXPECT_NE(readText(logs[0]).find("LUA: frame 150\n"), std::string::npos);
}

// A start that fails shows the dialog. FailsLater starts well and breaks after 0.1 seconds, so it
// ends with 1 and no dialog.
const Case cases[] = {
    {"Runs", R"(
        function StartUp()
          OpenLogin()
          local wait = Tween.value(0, 1, 60, function() end)
          wait:onUpdate(function() print("frame " .. Clock.frame) end)
        end)",
     0},
    {"NoStartUp", "", 1, true},
    {"WrongText", "function", 1, true},
    {"FailsLater", R"(
        function StartUp()
          OpenLogin()
          Tween.value(0, 1, 0.1, function() error("no") end)
        end)",
     1},
};
INSTANTIATE_TEST_SUITE_P(Scripts, ProgramTest, testing::ValuesIn(cases),
                         [](auto& info) { return std::string(info.param.name); });

TEST(Program, ShowsAndTouchesTheScreenOfAnotherPhone) {
  const std::string folder = temporaryFolder();
  replaceFile(folder + "/bundles.json", "{}");
  makeFolder(folder + "/scripts/MainFrame");
  replaceFile(folder + "/scripts/MainFrame/GacMain.lua", kLogin + R"(
      function StartUp()
        OpenLogin()
        Tween.value(0, 1, 3, function() end):onUpdate(function()
          if Input.mouseDown then print("touched at " .. tostring(Input.mousePosition)) end
        end)
      end)");
  ASSERT_EQ(run("tools/pack_content " + folder + " " + folder + "/packed", folder), 0);
  ASSERT_EQ(run("kvrn " + folder + "/packed --frames 150 --step 0.1 --picture " + folder +
                    "/a.png --size 600x270 --tap 100,50 --tap 20,260",
                folder),
            0);
  const std::string output = readText(folder + "/output");
  // Taps count from the top, and the script's positions from the bottom: on a screen 270 high, 50
  // becomes 220 and 260 becomes 10.
  EXPECT_NE(output.find("touched at (100, 220)"), std::string::npos) << output;
  EXPECT_NE(output.find("touched at (20, 10)"), std::string::npos) << output;
  EXPECT_EQ(decodePicture(readBytes(folder + "/a.png"))->height, 270);
}

}  // namespace
}  // namespace kvrn
