// The launch window of the client's own content: what a player sees and can answer.
#include "app/launcher.h"
#include "core/local_data.h"
#include "core/service_keys.h"
#include "engine/canvas/label.h"
#include "engine/content/bundle.h"
#include "engine/device/input.h"
#include "engine/frame/frame.h"
#include "engine/object/described_json.h"
#include "engine/scene/scene.h"
#include "engine/widgets/slider.h"
#include "launch/launch_controls.h"
#include "launch/launch_fixture.h"
#include "launch/launch_patch_wnd.h"
#include "launch/launch_texts.h"
#include "support/screen.h"

namespace kvrn {
namespace {

using Module = CLaunchPatchWnd::EnumLaunchModule;

// Loads the launch scene from the sample content and holds its window still, so that a test can
// set off single steps. Methods of PatchMgr are replaced through hotfix where a test needs a
// certain outcome.
struct WindowTest : LaunchTest {
  Screen screen{960, 540};
  CLaunchPatchWnd* window;

  WindowTest() {
    folders.streamingAssets = buildFolder() + "/sample";
    // The window alone, without what starts it.
    Bundle::builtIn();
    // Reading the build configuration never ends here. The launch that the scene begins by itself
    // is held at this point and can't get in the way of a test.
    hotfix<& PatchMgr::LoadBuildConfig> = [](PatchMgr*, const Callback<void(bool)>&) {
      return [](int) -> Routine {
        while (true) co_await nextFrame();
      }(0);
    };
    Scene::load("Launch", true);
    EXPECT_TRUE(clock.stepUntil([] { return findObject("Launch") != nullptr; }));
    // The window may be inactive after the scene has loaded, and a plain search would pass it
    // over.
    window = findComponent<CLaunchPatchWnd>(Search::InactiveToo);
    clock.step(0.1, 5);
    window->object().setActive(true);
    window->m_ProgressBar->object().setActive(true);
    // The dialogs are compared word by word, so the language must not depend on the machine.
    setLanguage("EN");
    clock.step(0.1, 2);
    // Drops what was recorded during the setup.
    record.take();
  }
  // The window and the patch manager must share one object. With two, one of them would go on in
  // the old language.
  void setLanguage(const std::string& language) {
    window->m_LocalData = make<LocalData>();
    window->m_LocalData->m_Language = language;
    patches().m_LocalData = window->m_LocalData;
  }
  // The path has to exist, as the result is used without a check.
  Transform& part(const std::string& path) { return *window->transform().find(path); }
  std::string textAt(const std::string& path) {
    SceneObject& object = part(path).object();
    return object.isActive() ? object.get<Label>()->text() : "-";
  }
  // "title | message | ok | cancel", "-" for what isn't there.
  std::string dialog() {
    return textAt("Dialog/Panel/Title") + " | " + textAt("Dialog/Panel/Message") + " | " +
           textAt("Dialog/Panel/Buttons/Ok/Text") + " | " +
           textAt("Dialog/Panel/Buttons/Cancel/Text");
  }
  // Goes through the touch input and not straight to the button, so a button that is covered or in
  // the wrong place fails as well. Steps after each phase let the press be handled before the
  // release.
  void tap(const std::string& button) {
    const Vec2 place(part("Dialog/Panel/Buttons/" + button).position());
    Input::feedTouch(1, TouchPhase::Began, place);
    clock.step(0.1, 2);
    Input::feedTouch(1, TouchPhase::Ended, place);
    clock.step(0.1, 2);
  }
};

TEST_F(WindowTest, ADialogIsAnsweredOnceByEachTap) {
  int answers = 0;
  // The answer opens the next dialog while the first is still being answered. Closing the old one
  // afterwards must not close the new one too. The third answer opens none, so the dialog is gone
  // at the end.
  const CLaunchPatchWnd::Action again = [&] {
    ++answers;
    // Without an action to cancel there is no second button, which dialog() shows as "-".
    if (answers < 3) window->ShowMessageBox("Again?", again, nullptr);
  };
  window->ShowMessageBox("Really?", again, [] {});
  clock.step(0.1);
  EXPECT_EQ(dialog(), "DOWNLOAD | Really? | Download | Exit");
  tap("Ok");
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(dialog(), "DOWNLOAD | Again? | Download | -");
  tap("Ok");
  tap("Ok");
  EXPECT_EQ(answers, 3);
  EXPECT_EQ(dialog(), "- | - | - | -");
}

// Which dialog follows when an update has ended, and what its buttons do.
TEST_F(WindowTest, EveryFailureOfAnUpdateHasItsDialog) {
  struct Case {
    EnumPatchResult result;
    const char *dialog, *ok;
  };
  // Static, because the replacements below use them without a capture.
  static EnumPatchResult result;
  static int starts;
  Device::applicationVersion = "1.1.0";
  // Plays an update that checks the version for one frame and then ends with the result of the
  // case. The window follows Status and reads Result when that is Done, so Result has to be set
  // first.
  hotfix<& PatchMgr::StartUp> = [](PatchMgr* self, Component*) {
    // The inner function takes self as a parameter and not as a capture. A coroutine keeps its
    // parameters for as long as it runs, while captures are gone with the lambda that held them.
    return [](PatchMgr* self) -> Routine {
      ++starts;
      self->Status = EnumPatchStatus::CheckVersion;
      co_await nextFrame();
      self->Result = result;
      self->Status = EnumPatchStatus::Done;
    }(self);
  };
  // No store can be opened, so the window has to handle a needed reinstallation by itself.
  hotfix<& PatchMgr::TryJump2AppStore> = [](PatchMgr*) { return false; };
  // The first thing that the game's launch does.
  hotfix<& PatchMgr::RemoveGameCacheIfNeeded> = [](PatchMgr*) {
    // Ends the launch right where the game would take over. The message lands in the log, by which
    // the case knows that it got this far.
    throw std::runtime_error("the game would begin here");
  };
  const std::string failed =
      "DOWNLOAD | Failed to access the version data. Please check your "
      "network connection and retry. | Retry | Cancel";
  for (auto& test : {
           // A failure on the way to the version or the patch is tried again from the beginning.
           // If the list of patches fails, the player may go on with the content that is there.
           Case{EnumPatchResult::FailedDownloadRemoteVersion, failed.c_str(), "starts again"},
           Case{EnumPatchResult::FailedDownloadPatch,
                "DOWNLOAD | Download failed. Please check your network connection and retry. | "
                "Retry | Cancel",
                "starts again"},
           Case{EnumPatchResult::FailedNeedReinstall,
                "DOWNLOAD | New version available. Please download the latest version. | Download "
                "| Exit",
                "goes to the store"},
           Case{EnumPatchResult::FailedDownloadPatchList,
                "DOWNLOAD | Failed to get version data. Retry? | Continue | Exit",
                "begins the game"},
       }) {
    result = test.result;
    starts = 0;
    window->CheckPatch();
    clock.step(0.1, 4);
    EXPECT_EQ(dialog(), test.dialog);
    tap("Ok");
    // One start came from CheckPatch and the second from the tap on "Retry".
    if (std::string(test.ok) == "starts again")
      EXPECT_EQ(starts, 2);
    else if (std::string(test.ok) == "begins the game")
      log.expect("the game would begin here");
    else
      EXPECT_THAT(dialog(), HasSubstr("版本更新"));
    // The next case has to open its dialog itself and must not find the one of this case.
    window->CloseMessageBox();
  }
  record.take();
  // In the first case 2 are free for a download of 3 << 20 bytes. In the second nothing is free,
  // and the size isn't known either. Both have to blame the storage and not the network.
  for (const auto& [free, fetched] : {std::pair(2, 3 << 20), {0, 0}}) {
    answer("GetFreeDiskSpace", int64_t{free});
    patches().m_CurrentDownloadSize = fetched;
    window->ShowMessageBoxFailDownloadPatch();
    clock.step(0.1);
    EXPECT_THAT(dialog(), HasSubstr("Insufficient storage"));
  }
  tap("Cancel");
  EXPECT_THAT(record.take(), testing::Contains("quit"));
}

// It asks once, and waits for the answer.
TEST_F(WindowTest, AnUpdateOverTheMobileNetworkNeedsAWord) {
  Device::applicationVersion = "1.1.0";
  answer("GetNetworkInfo", 2);
  // The status stays at the question and isn't moved on, so the window meets it again in each
  // frame.
  hotfix<& PatchMgr::StartUp> = [](PatchMgr* self, Component*) -> Routine {
    self->Status = EnumPatchStatus::ConfirmDownloadPatch;
    co_return;
  };
  window->CheckPatch();
  clock.step(0.1, 4);
  // Nothing may count as confirmed before the player has answered.
  EXPECT_FALSE(patches().m_DownloadConfirmed);
  EXPECT_THAT(dialog(), testing::EndsWith(" | Download | Exit"));
  const Texts told = events();
  // Several frames have passed with the same status, yet the question is reported once.
  EXPECT_EQ(std::count(told.begin(), told.end(), "patch_none_wifi_dailog"), 1);
  tap("Ok");
  EXPECT_TRUE(patches().m_DownloadConfirmed);
}

// The same for an update of the engine. What failed is tried again by itself.
TEST_F(WindowTest, EveryEndOfAnEngineUpdateHasItsDialog) {
  using Result = EnumEnginePatchResult;
  // Static as well, so that the replacements can use them without a capture.
  static Result result;
  static std::string steps;
  // Makes the replacement for one step of the engine's update: it notes its name, is busy for a
  // frame and ends with the result of the case. The notes show in which order the window has
  // called the steps.
  static constexpr auto step = [](const char* name) {
    return [](PatchMgr* self, const char* name) -> Routine {
      steps += name;
      self->EngineStatus = EnumEnginePatchStatus::CheckEngineVersion;
      co_await nextFrame();
      self->EngineResult = result;
      self->EngineStatus = EnumEnginePatchStatus::Done;
    }(PatchMgr::Inst(), name);
  };
  hotfix<& PatchMgr::StartProccessEnginePatch> = [](PatchMgr*, Component*) {
    return step("start ");
  };
  hotfix<& PatchMgr::DownloadRemoteEngineVersionCoroutine> = [](PatchMgr*, Component*) {
    return step("version ");
  };
  hotfix<& PatchMgr::DownloadEnginePatch> = [](PatchMgr*, Component*) { return step("engine "); };
  hotfix<& PatchMgr::ConfirmEngineDownLoad> = [](PatchMgr*) { return step("confirmed "); };
  struct Case {
    Result result;
    const char *buttons, *steps;
  };
  // "Retry" repeats the step that failed and not the whole update: the version for a version, the
  // download for a download. A failed unpacking fetches the engine again as well. Where the first
  // button is "-" there is nothing to tap, so "start " is all that runs.
  for (auto& test : {Case{Result::FailedDownloadEngineVersion, "Retry | Cancel", "start version "},
                     Case{Result::FailedDownloadEngine, "Retry | Cancel", "start engine "},
                     Case{Result::FailedUnzipEngine, "Retry | Cancel", "start engine "},
                     Case{Result::ConfirmDownload, "Download | Exit", "start confirmed "},
                     Case{Result::NoMoreDiskSpace, "- | Exit", "start "},
                     Case{Result::SuccUnzipEngine, "- | OK", "start "}}) {
    SCOPED_TRACE(static_cast<int>(test.result));
    result = test.result;
    steps = "";
    // Each round begins the update anew, with the dialog of the round before either answered or
    // replaced.
    window->CheckEnginePatch();
    clock.step(0.1, 4);
    // The title and the message are left out of the comparison. The buttons decide what the player
    // can do.
    EXPECT_THAT(dialog(), testing::EndsWith(std::string(" | ") + test.buttons));
    if (test.buttons[0] != '-') tap("Ok");
    EXPECT_EQ(steps, test.steps);
  }
  record.take();
  tap("Cancel");  // the new engine is used from the next start on
  EXPECT_THAT(record.take(), testing::Contains("quit"));
}

TEST_F(WindowTest, TheBarAddsUpItsFourParts) {
  // Each of the four parts makes up a quarter of the bar.
  Slider* bar = window->m_ProgressBar->m_Slider;
  EXPECT_EQ(bar->value(), 0);
  window->SetProgress(Module::ExtractABB, 1);
  window->SetProgress(Module::CopyResource, 0.4f);
  // A later report replaces the earlier one of the same part. Two finished parts give 0.5, where
  // adding up 0.4 and 1 would give more.
  window->SetProgress(Module::CopyResource, 1);
  EXPECT_FLOAT_EQ(bar->value(), 0.5f);
  window->SetProgress(Module::PatchStartUp, 1);
  window->SetProgress(Module::LaunchGame, 0.15f);
  // Three full quarters and 0.15 of the last: 0.75 + 0.25 * 0.15 = 0.7875.
  EXPECT_FLOAT_EQ(bar->value(), 0.7875f);
}

TEST_F(WindowTest, SizesAreShownInTheUnitThatFits) {
  // The total picks the unit for both numbers. One byte less than 1 << 20 is still shown in KB,
  // and rounding makes it 1024.0.
  EXPECT_EQ(CLaunchPatchWnd::downloadText("EN", 512, (1 << 20) - 1),
            "Downloading (0.5KB / 1024.0KB)…");
  // From exactly 1 << 20 on the unit is MB. A language that isn't known gets the English text.
  EXPECT_EQ(CLaunchPatchWnd::downloadText("XX", 1 << 19, 1 << 20), "Downloading (0.5MB / 1.0MB)…");
}

// Such as on a full device.
TEST_F(WindowTest, WithoutItsContentTheGameDoesntStart) {
  using Result = EnumCopySyncLoadFileResult;
  static Result result;
  // Makes the launch copy its content, which the replacement below ends at once with the result of
  // the case.
  hotfix<& PatchMgr::NeedCopySyncLoadResource> = [](PatchMgr*) { return true; };
  hotfix<& PatchMgr::CopySyncLoadResource_New> = [](PatchMgr* self, Component*) -> Routine {
    self->CopySyncLoadFileStatus = EnumCopySyncLoadFileStatus::Done;
    self->CopySyncLoadFileResult = result;
    co_return;
  };
  // Removes the endless routine that the fixture has left, before StartLaunch is called.
  window->m_LoadBuildConfigCo = nullptr;
  // A full device leaves nothing to try, so there is only the way out. After another failure the
  // player may try again.
  for (auto [how, buttons] : {std::pair{Result::NoMoreDiskSpace, " | - | Exit"},
                              {Result::Failed, " | Download | Exit"}}) {
    result = how;
    window->StartLaunch();
    clock.step(0.1, 4);
    EXPECT_THAT(dialog(), testing::EndsWith(buttons));
    // The first quarter is done, and the copying has added nothing. More than 0.25 would mean that
    // the launch went on without its content.
    EXPECT_FLOAT_EQ(window->m_ProgressBar->m_Slider->value(), 0.25f) << "it goes on";
  }
  log.take();
}

// A version that the store's review has refused stops here.
TEST_F(WindowTest, TheReviewGateStopsOldVersionsAlone) {
  struct Case {
    const char* answer;
    bool stops;
  };
  // Static, so that the replacement of StartUp can set it without a capture.
  static bool isStarted;
  hotfix<& PatchMgr::StartUp> = [](PatchMgr*, Component*) {
    isStarted = true;
    return Routine();
  };
  hotfix<& PatchMgr::NeedCopySyncLoadResource> = [](PatchMgr*) { return false; };
  // The version that the server's answer is compared with is always "5" here.
  hotfix<& PatchMgr::LoadLocalIPConfig> = [](PatchMgr* self) {
    return [](PatchMgr* self) -> Routine {
      self->m_IPConfig = PatchMgr::Texts{{"version", "5"}};
      co_return;
    }(self);
  };
  Device::applicationVersion = "1.1.0";
  window->m_LoadBuildConfigCo = nullptr;
  // Only a refusal, status "2", for the version at hand stops the launch. A refusal of "4",
  // another status or an answer that can't be read lets it go on. The stopping case comes last
  // because its notice stays open, and the check for the others needs it closed.
  for (auto& test : {Case{R"({"audit_status": "2", "version": "4"})", false},
                     Case{R"({"audit_status": "1", "version": "5"})", false}, Case{"<html>", false},
                     Case{R"({"audit_status": "2", "version": "5"})", true}}) {
    patches().m_BuildConfig = {{"ipconfig_url", server.address("/servers")}};
    server.answerOnly("GET", "/servers", {200, test.answer, {}, false});
    isStarted = false;
    SceneObject& notice = *window->m_NoticeWnd;
    window->StartLaunch();
    // Waits for either end of the launch, and the check below then tells which one it was.
    ASSERT_TRUE(clock.stepUntil([&] { return isStarted || notice.isActive(); })) << test.answer;
    EXPECT_EQ(notice.isActive(), test.stops) << test.answer;
  }
  EXPECT_THAT(textAt("Notice/ContentText"), HasSubstr("维护"));
  log.take();
}

// Callers fill in the same numbers whatever the language.
TEST(LaunchTexts, AreWholeInEveryLanguage) {
  using Texts = std::map<std::string, std::string>;
  // Every language maps keys to texts. The English ones serve as the measure for the others.
  const auto languages = fromJson<std::map<std::string, Texts>>(parseJson(kLaunchTexts));
  EXPECT_EQ(languages.size(), 12u);
  // Finds marks such as {0}, with a single digit.
  const Pattern placeholder("\\{\\d\\}");
  for (auto& [language, texts] : languages) {
    for (auto& [key, english] : languages.at("EN")) {
      if (key == "NOT_PASSAUDIT") continue;
      // Ends the test when a key is missing, since at() below would throw.
      ASSERT_TRUE(texts.count(key)) << language << " " << key;
      std::vector<PatternMatch> own, wanted;
      placeholder.findAll(utf16(texts.at(key)), own);
      placeholder.findAll(utf16(english), wanted);
      // Compares how many marks a text has and not their order, which may differ between
      // languages.
      EXPECT_EQ(own.size(), wanted.size()) << language << " " << key;
      EXPECT_NE(texts.at(key), "") << language << " " << key;
    }
  }
}

TEST_F(WindowTest, OnlyAPageOfTheWebIsOpenedForANewPackage) {
  const std::string keys = temporaryFolder() + "/keys.json";
  const std::string name = "PUBLIC_NEW_VERSION_URL_TEMPLATE";
  // The first address gives the page of the new package, the second is asked when that is of no
  // use.
  replaceFile(keys, jsonText(Json{{"CLaunchPatchWnd." + name, server.address("/page")},
                                  {"CLaunchPatchWnd.BACKUP_" + name, server.address("/other")}}));
  readServiceKeys(keys);
  std::vector<std::string> opened;
  Device::openWith = [&](const std::string& address) { opened.push_back(address); };
  // An empty answer, a page and an address that isn't of the web all have to be refused. The last
  // one is good once the blank before it and the line end after it are cut off.
  for (const char* answer : {"", "<html>", "javascript:alert(1)", " https://game.example/new\n"}) {
    server.answerOnly("GET", "/page", {200, answer, {}, false});
    window->TryDownLoadNewVersion();
    bool asksElsewhere = false;
    EXPECT_TRUE(clock.stepUntil([&] {
      // take() hands out each request once, so the finding has to be remembered until the wait
      // looks at it.
      for (auto& request : server.take()) asksElsewhere |= request.path == "/other";
      // A refused answer shows itself by the request to the second address, a good one by the
      // program's wish to quit.
      return asksElsewhere || FrameLoop::quitting();
    }));
  }
  // One entry in the list proves that none of the refused answers has reached the device.
  EXPECT_THAT(opened, ElementsAre("https://game.example/new"));
  EXPECT_TRUE(FrameLoop::quitting());
}

}  // namespace
}  // namespace kvrn
