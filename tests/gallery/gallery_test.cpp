// Every page of the gallery is opened once.
#include "gallery/gallery.h"

#include <signal.h>
#include <sys/wait.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/content/bundle.h"
#include "engine/device/device.h"
#include "engine/render/camera.h"
#include "engine/widgets/text_input.h"
#include "qa/gt_skelan_view_mgr.h"
#include "ui/lists/better_lists.h"

namespace kvrn {
namespace {

// Opens the gallery's pages in a running client and checks what a player would notice. The
// parameterised test goes through the pages one by one, presses their buttons and turns the
// screen. The tests after it follow a download, a game between two players and a preview of
// skeletons. For the game, a real server and the second player run as processes of their own, so
// those tests also steer them by signals and wait for real time to pass.
struct GalleryTest : testing::TestWithParam<std::string>, Gallery {};

// Each is the first one that is opened, and answers a touch of whatever can be touched.
TEST_P(GalleryTest, ShowsItsPageWithoutAnErrorLine) {
  // Compared at the end, when another page has taken this one's place: a page that leaves
  // something in m_dicFuns is noticed.
  const size_t registered = UIManager::instance->m_dicFuns.size();
  open(GetParam());
  expectNoErrors("opening");
  ASSERT_EQ(place().transform().childCount(), 1);
  expectPartsInPlace("lies");
  // A press may destroy buttons that are still to come, so the list holds references, and those
  // that have become empty are skipped.
  std::vector<Ref<Button>> buttons;
  for (Button* button : place().getAllBelow<Button>()) buttons.push_back(button);
  for (auto& button : buttons) {
    if (!button || GetParam() == "Downloads") continue;  // which take as long as they take
    // Taken before the press, after which the button may be gone.
    const std::string name = button->object().name();
    button->press();
    clock.step(0.05, 2);
    expectNoErrors("pressing " + name);
  }
  if (GetParam() == "Leaderboard") {
    EXPECT_NE(place().transform().child(0)->find("Told")->object().get<Label>()->text(), "");
  }
  Device::screenChanged(270, 480);
  clock.step(0.05, 4);
  expectNoErrors("turning");
  expectPartsInPlace("stands");
  // Opening another page closes this one, so Links itself needs a different successor.
  open(GetParam() == "Links" ? "Layouts" : "Links");
  expectNoErrors("closing");
  EXPECT_EQ(UIManager::instance->m_dicFuns.size(), registered);
}

INSTANTIATE_TEST_SUITE_P(Pages, GalleryTest, testing::ValuesIn(pages()),
                         [](auto& info) { return info.param; });

// --- The page Downloads ---

TEST(GalleryDownloads, APictureComesWithItsPackage) {
  Gallery gallery;
  gallery.open("Downloads");
  auto isShown = [] {
    SceneObject& picture = Gallery::part("Frame/Picture");
    return picture.isActive() && picture.get<Image>()->sprite();
  };
  EXPECT_FALSE(isShown());
  Gallery::press("Actions/Download");
  EXPECT_TRUE(gallery.await("Here it is"));
  gallery.clock.step(0.05, 10);
  EXPECT_TRUE(isShown());
  Gallery::press("Actions/Clear");
  EXPECT_FALSE(isShown());
  Gallery::press("Actions/Download");
  EXPECT_TRUE(gallery.await("Here it is"));
  gallery.expectNoErrors("downloading");
}

// --- The page Online, with its server and two players ---

struct GameServer {
  // Handed to the server and then read back from what it prints. It is 0 only for the first start,
  // so a later one asks for the port that clients already know.
  int port = 0;
  pid_t id = 0;

  GameServer() { start(); }
  ~GameServer() { stop(); }
  // Again at the same port.
  void start() {
    int answer[2];
    EXPECT_EQ(pipe(answer), 0);
    id = fork();
    if (id == 0) {
      // What the script prints goes into the pipe, from which the parent reads the port.
      dup2(answer[1], STDOUT_FILENO);
      execlp("python3", "python3", testData("gallery/server.py").c_str(),
             std::to_string(port).c_str(), nullptr);
      // Reached only if python3 can't be run. The child must not go on with the parent's tests.
      _exit(1);
    }
    // While the parent held this end too, a server that died before printing would never bring the
    // end of the file, and the read below would wait forever.
    close(answer[1]);
    FILE* lines = fdopen(answer[0], "r");
    // Waits until the server has printed its port, so nobody tries to connect before that.
    EXPECT_EQ(fscanf(lines, "%d", &port), 1);
    fclose(lines);
  }
  void stop() const {
    // Unlike gentler signals, this one also ends a server that SIGSTOP has halted.
    kill(id, SIGKILL);
    waitpid(id, nullptr, 0);
  }
};

struct Player : Gallery {
  explicit Player(const std::string& name) {
    open("Online");
    part("Name").get<TextInput>()->setText(name);
    press("LogIn");
  }

  void say(const std::string& text) {
    part("Words").get<TextInput>()->setText(text);
    press("Say");
  }
};

TEST(GalleryOnline, GivesUpAServerThatNeverAnswers) {
  GameServer server;
  setenv("ONLINE", std::to_string(server.port).c_str(), 1);
  Gallery anna;
  anna.open("Online");
  // A halted process keeps its sockets open, so the client meets silence and not a refusal.
  kill(server.id, SIGSTOP);
  Gallery::press("LogIn");
  EXPECT_TRUE(anna.await("Connection lost"));
  kill(server.id, SIGCONT);
  // Nobody presses LogIn again: the page has to try anew by itself.
  EXPECT_TRUE(anna.await("You are there"));
}

// Each is a whole client of its own, with everything that it takes for itself alone.
TEST(GalleryOnline, PlayersMeetAndComeBack) {
  GameServer server;
  // Set before the fork, so that both players have the same port in their environment.
  setenv("ONLINE", std::to_string(server.port).c_str(), 1);
  const pid_t other = fork();
  if (other == 0) {
    Player ben("Ben");
    // The first wait that fails ends the chain. say() returns nothing, so the comma puts true in
    // its place to go on to the next wait.
    const bool isHeard = ben.await("Anna") && ben.await("Anna: Hello") && (ben.say("Hi"), true) &&
                         ben.await("Anna: Still here");
    // Leaves without destructors, as this process has a copy of the GameServer, which would kill
    // the server while Anna still plays. The exit code is all that Anna's side learns, so failed
    // expectations count in it too.
    _exit(isHeard && !testing::Test::HasFailure() ? 0 : 1);
  }
  Player anna("Anna");
  EXPECT_TRUE(anna.await("Ben"));
  anna.say("Hello");
  EXPECT_TRUE(anna.await("Ben: Hi"));

  anna.press("Cut");
  EXPECT_TRUE(anna.await("Connection lost"));
  EXPECT_TRUE(anna.await("You are there"));
  // Nothing ends the connection to a server that only falls silent.
  kill(server.id, SIGSTOP);
  EXPECT_TRUE(anna.await("Connection lost"));
  kill(server.id, SIGCONT);
  EXPECT_TRUE(anna.await("You are there"));
  server.stop();
  EXPECT_TRUE(anna.await("There is no server"));
  server.start();
  EXPECT_TRUE(anna.await("You are there"));
  // Ben has lost the server as well, and may be back later.
  int result = 1;
  // With WNOHANG the answer is 0 as long as Ben runs. Anna repeats herself until he ends, since
  // words said before he is back may not reach him.
  while (waitpid(other, &result, WNOHANG) == 0) {
    anna.say("Still here");
    anna.clock.step(0.05);
    usleep(100'000);
  }
  // The raw status is 0 only after a normal exit with code 0. An exit with 1 gives 256 on Linux,
  // and an end by a signal isn't 0 either.
  EXPECT_EQ(result, 0);
  EXPECT_TRUE(anna.await("Anna: Still here"));
  anna.expectNoErrors("playing");
}

// Authors open this one in a scene of its own.
TEST(GallerySkeletons, ShowsSkeletonsWithoutTheLauncher) {
  CapturedLog log;
  TestClock clock;
  Screen screen{1500, 1000};
  folders.streamingAssets = buildFolder() + "/gallery";
  auto* camera = SceneObject::create("Camera")->add<Camera>();
  camera->orthographic = true;
  camera->clearKind = ClearKind::Color;
  auto* canvas = SceneObject::create("Canvas")->add<Canvas>();
  canvas->setMode(CanvasMode::Camera);
  canvas->setCamera(camera);
  Bundle* bundle =
      Bundle::open(folders.streamingAssets + "/assetbundles/assets/gallery.assetbundle");
  auto* view =
      copy(bundle->load<SceneObject>("Assets/Gallery/SkeletonPreview.prefab"), &canvas->transform())
          ->get<GTSkelanViewMgr>();
  clock.step(0.05, 4);

  // The colour of emptiness is taken once, when the lambda is made, so this has to come before the
  // first skeleton is chosen.
  auto isStageEmpty = [&, empty = screen.pixel(750, 500)] {
    // Looks at 70 points of one row, from 400 to 1090. A single one of another colour means that
    // something is drawn.
    for (int x = 400; x < 1100; x += 10) {
      if (screen.pixel(x, 500) != empty) return false;
    }
    return true;
  };
  EXPECT_TRUE(isStageEmpty());
  const auto& paths = view->skelanFilesData->skelanPaths;
  // Without any paths the loop below would pass and show nothing.
  ASSERT_FALSE(paths.empty());
  for (size_t i = 0; i < paths.size(); ++i) {
    Transform* rows = view->loopSkelanList->parameters.content;
    // Counts on a row for each path, in the same order.
    rows->child(static_cast<int>(i))->object().get<Button>()->press();
    clock.step(0.05, 10);
    EXPECT_FALSE(view->stopTick) << paths[i];
    EXPECT_GT(view->totalAniLen, 0) << paths[i];
    EXPECT_FALSE(isStageEmpty()) << paths[i];
  }
}

}  // namespace
}  // namespace kvrn
