// Starts the client: kvrn [CONTENT FOLDER] [--frames N] [--step SECONDS] [--picture FILE]
//   [--size 2400x1080] [--tap x,y] [--version 1.1.0]
#include <SDL_error.h>
#include <SDL_filesystem.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "core/service_keys.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/log_event.h"
#include "engine/base/numbers.h"
#include "engine/content/loads.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/render/textures/capture.h"
#include "engine/render/window.h"
#include "engine/sound/sound_device.h"
#include "launch/launch_start.h"
#include "platform/stand_in/java_answers.h"

using namespace engine;

namespace {

// Each frame needs much of the memory that the last one has given back. Returned to the system, it
// would have to be fetched and emptied again.
void keepMemory() {
#ifdef __GLIBC__
  mallopt(M_TRIM_THRESHOLD, 256 << 20);
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  mallopt(M_TOP_PAD, 16 << 20);
#endif
}

struct Options {
  std::string content;         // the sample beside the program
  int64_t frames = 0;          // 0 goes on until the player quits
  std::optional<double> step;  // seconds from one frame to the next; otherwise what they take
  std::string picture;         // where the last frame is saved
  std::optional<Vec2> size;    // of the screen
  std::vector<Vec2> taps;      // one each second of the game, in pixels from the upper left corner
  std::string version;         // of a build for players; "" is one for development
} options;

std::atomic<bool> hasFailed = false;

Options readOptions(int count, char** arguments) {
  Options options;
  options.content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "sample";
  auto number = [](const std::string& text) {
    auto value = parseDouble(text);
    if (!value || *value <= 0) throw std::invalid_argument("\"" + text + "\" is no such number");
    return *value;
  };
  auto pair = [&](const std::string& text, char separator) {
    const size_t middle = std::min(text.find(separator), text.size());
    return Vec2(number(text.substr(0, middle)),
                number(text.substr(std::min(middle + 1, text.size()))));
  };
  for (int i = 1; i < count; ++i) {
    std::string name = arguments[i];
    if (!name.starts_with("--")) {
      options.content = name;
      continue;
    }
    if (++i == count) throw std::invalid_argument(name + " needs a value");
    if (name == "--frames")
      options.frames = static_cast<int64_t>(number(arguments[i]));
    else if (name == "--step")
      options.step = number(arguments[i]);
    else if (name == "--picture")
      options.picture = arguments[i];
    else if (name == "--size")
      options.size = pair(arguments[i], 'x');
    else if (name == "--tap")
      options.taps.push_back(pair(arguments[i], ','));
    else if (name == "--version")
      options.version = arguments[i];
    else
      throw std::invalid_argument("there is no option " + name);
  }
  return options;
}

void setFolders() {
  char* own = SDL_GetPrefPath(nullptr, "kvrn");  // ends with "/"
  if (!own) throw std::runtime_error(std::string("there is no folder for data: ") + SDL_GetError());
  folders.persistentData = std::string(own) + "data";
  folders.temporaryCache = std::string(own) + "cache";
  SDL_free(own);
  folders.streamingAssets = std::filesystem::absolute(options.content);
  makeFolder(folders.persistentData);
  makeFolder(folders.temporaryCache);
}

void openWindow() {
  bool hasDisplay = std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
  // A window has to fit on small monitors.
  const Vec2 size = options.size.value_or(hasDisplay ? Vec2(1280, 720) : Vec2(1920, 1080));
  if (!Window::open("Kvrn", static_cast<int>(size.x), static_cast<int>(size.y), !hasDisplay))
    throw std::runtime_error("there is no window");
}

void tap() {
  static size_t done = 0;
  static float begin = 0;  // of the game
  if (!kvrn::isLaunched()) begin = engine::clock().unscaledTime();
  if (done == options.taps.size() ||
      engine::clock().unscaledTime() < begin + static_cast<float>(done + 1)) {
    return;
  }
  const Vec2 place = options.taps[done++];
  const Vec2 fromBottom{place.x, static_cast<float>(Device::screenHeight) - place.y};
  Input::feedTouch(0, TouchPhase::Began, fromBottom);
  Input::feedTouch(0, TouchPhase::Ended, fromBottom);
}

const FrameStep lastFrame(
    Phase::EndOfFrame,
    [] {
      tap();
      if (options.frames && engine::clock().frame() >= options.frames) {
        if (!kvrn::isLaunched()) {
          log::error("The frames were over before the game had begun.");
          hasFailed = true;
        }
        FrameLoop::quit();
      }
      if (!FrameLoop::quitting() || options.picture.empty()) return;
      replaceFile(options.picture, encodePng(screenPicture()));
      std::printf("The last frame is in %s\n", std::filesystem::absolute(options.picture).c_str());
    },
    end_of_frame_order::LastFrame);

}  // namespace

int main(int count, char** arguments) {
  log::threadedLines().add([](const LogLine& line) {
    if (line.kind == LogKind::Exception) hasFailed = true;
  });
  guarded({}, [&] {
    keepMemory();
    options = readOptions(count, arguments);
    setFolders();
    kvrn::answerJavaCalls();
    openWindow();
    SoundDevice::open();
    Loads::useThreads(!options.step);  // frames of a given length are to repeat exactly
    kvrn::readServiceKeys(folders.streamingAssets + "/service_keys.json");
    kvrn::startLaunch(options.version);
    FrameLoop::run(options.step);
  });
  FrameLoop::shutDown();  // also after a start that failed
  if (options.frames && !hasFailed) std::printf("All frames went well.\n");
  return hasFailed ? 1 : 0;
}
