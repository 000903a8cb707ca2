/*
 * Gathers what the machine says of itself, and passes on what is reported about screen, focus and
 * pause. The machine's values are read once, by the initializers of the static members. Reports
 * are only noted in `news`; two steps of the Device phase carry them out, so one that comes in the
 * middle of a frame takes effect when that phase next runs.
 */
#include "engine/device/device.h"

#include <SDL2/SDL.h>
#include <sys/utsname.h>
#include <unistd.h>

#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/frame/frame.h"
#include "engine/scene/life_cycle.h"
#include "engine/sound/sound_device.h"

namespace engine {
namespace {

// --- What this machine says of itself ---

std::string contentOf(const std::string& path) {
  // A file that can't be read counts as empty. The calls come from initializers of static members,
  // where an exception that escapes would end the program.
  try {
    return readText(path);
  } catch (const FileError&) {
    return "";
  }
}

std::vector<std::string> readCommandLine() {
  std::string texts = contentOf("/proc/self/cmdline");
  // pop_back needs at least one character.
  if (texts.empty()) return {};
  texts.pop_back();  // every argument ends with a NUL
  // The length is given because a view made from the literal alone would end at the NUL and be
  // empty.
  return split(texts, std::string_view("\0", 1));
}

std::string readProcessor() {
  // The first line that fits is enough, since the file repeats its entries for each core. x86 has
  // "model name", some ARM systems "Hardware".
  for (const std::string& line : split(contentOf("/proc/cpuinfo"), "\n")) {
    if (line.starts_with("model name") || line.starts_with("Hardware")) {
      return std::string(trim(line.substr(line.find(':') + 1)));
    }
  }
  return "";
}

// Takes a pointer to the member, so one function serves all fields of utsname, which are arrays of
// 65 characters on Linux. The structure starts zeroed, so a failed uname gives an empty string.
std::string readSystem(char (utsname::*part)[65]) {
  utsname system{};
  uname(&system);
  return system.*part;
}

// "pt_BR.UTF-8" is Portuguese.
Language readLanguage() {
  // The first prefix that fits wins, so "zh_TW" and "zh_HK" have to stand before "zh":
  // "zh_TW.UTF-8" is traditional, "zh_CN.UTF-8" falls through to simplified.
  static constexpr std::pair<std::string_view, Language> codes[] = {
      {"ar", Language::Arabic},
      {"be", Language::Belarusian},
      {"zh_TW", Language::ChineseTraditional},
      {"zh_HK", Language::ChineseTraditional},
      {"zh", Language::ChineseSimplified},
      {"nl", Language::Dutch},
      {"fr", Language::French},
      {"de", Language::German},
      {"id", Language::Indonesian},
      {"it", Language::Italian},
      {"ja", Language::Japanese},
      {"ko", Language::Korean},
      {"pl", Language::Polish},
      {"pt", Language::Portuguese},
      {"ru", Language::Russian},
      {"es", Language::Spanish},
      {"th", Language::Thai},
      {"tr", Language::Turkish},
      {"uk", Language::Ukrainian},
      {"vi", Language::Vietnamese},
  };
  const char* locale = getenv("LANG");
  for (auto& [code, language] : codes) {
    if (locale && std::string_view(locale).starts_with(code)) return language;
  }
  // English has no entry: "en_US.UTF-8", "C", an unlisted language and an unset LANG all end here.
  return Language::English;
}

// --- What has happened since the last frame ---

struct News {
  std::vector<std::function<void()>> changes;  // of focus and pause
  std::optional<std::pair<int, int>> screen;
} news;

const FrameStep tellFocus(
    Phase::Device,
    [] {
      // The list is emptied before the calls, so a change that one of them reports waits for the
      // next run and doesn't alter the list being walked.
      for (auto& change : std::exchange(news.changes, {})) guarded({}, change);
    },
    device_order::Focus);

const FrameStep changeScreen(
    Phase::Device,
    [] {
      if (!news.screen) return;
      std::tie(Device::screenWidth, Device::screenHeight) = *news.screen;
      news.screen.reset();
    },
    device_order::Screen);

std::string clipboardText;

static const Enumeration reachabilities(
    "Reachability",
    constants<Reachability::None, Reachability::Carrier, Reachability::LocalNetwork>);
static const Enumeration orientations(
    "Orientation",
    constants<Orientation::Portrait, Orientation::PortraitUpsideDown, Orientation::LandscapeLeft,
              Orientation::LandscapeRight, Orientation::Auto>);
static const Enumeration languages(
    "Language",
    constants<Language::English, Language::Arabic, Language::Belarusian, Language::Chinese,
              Language::ChineseSimplified, Language::ChineseTraditional, Language::Dutch,
              Language::French, Language::German, Language::Indonesian, Language::Italian,
              Language::Japanese, Language::Korean, Language::Polish, Language::Portuguese,
              Language::Russian, Language::Spanish, Language::Thai, Language::Turkish,
              Language::Ukrainian, Language::Vietnamese>);

}  // namespace

std::vector<std::string> Device::commandLine = readCommandLine();
std::string Device::model = readSystem(&utsname::sysname) + " " + readSystem(&utsname::machine);
std::string Device::name = readSystem(&utsname::nodename);
// Stays the same between runs as long as the file does, and shows a digest in place of the id
// itself.
std::string Device::identifier = md5Text("device " + contentOf("/etc/machine-id"));
std::string Device::processor = readProcessor();
// The product is in bytes and too large for an int, so it is divided before the cast: 4194304
// pages of 4096 bytes make 16384 MiB.
int Device::systemMemory =
    static_cast<int>(sysconf(_SC_PHYS_PAGES) * sysconf(_SC_PAGESIZE) / (1 << 20));
Language Device::language = readLanguage();
std::function<void(const std::string&)> Device::openWith = [](const std::string& address) {
  if (SDL_OpenURL(address.c_str()) != 0) log::error("openUrl: nothing opens this address");
};

// Looks the number up among the constants registered above; one that isn't listed there gives an
// empty string.
std::string nameOf(Orientation orientation) {
  for (auto& [name, number] : orientations.values()) {
    if (number == static_cast<int64_t>(orientation)) return std::string(name);
  }
  return "";
}

Rect Device::safeArea() {
  return ownSafeArea.value_or(
      Rect{0, 0, static_cast<float>(screenWidth), static_cast<float>(screenHeight)});
}

Orientation Device::orientation() {
  // A held orientation goes before the wanted one. Auto is a wish and no position, so it is
  // answered with LandscapeLeft.
  if (heldOrientation) return *heldOrientation;
  return wantedOrientation == Orientation::Auto ? Orientation::LandscapeLeft : wantedOrientation;
}

void Device::openUrl(const std::string& address) {
  // A scheme is a letter, then letters, digits, "+", "-" and ".".
  size_t end = address.find(':');
  // In lower case, so that "JavaScript:" meets its entry in the list below. Without a colon this
  // is the whole address, and isScheme turns false.
  std::string scheme = lowerInvariant(address.substr(0, end));
  bool isScheme = end != std::string::npos && !scheme.empty() && isalpha(scheme[0]) &&
                  std::all_of(scheme.begin(), scheme.end(), [](unsigned char c) {
                    return isalnum(c) || c == '+' || c == '-' || c == '.';
                  });
  static constexpr std::string_view refused[] = {"file", "content", "javascript", "data", "intent"};
  if (!isScheme || std::count(std::begin(refused), std::end(refused), scheme)) {
    // Names the scheme alone and not the address; it stays empty when there was none.
    log::error("openUrl: refused an address of scheme \"" + (isScheme ? scheme : "") + "\"");
    return;
  }
  openWith(address);
}

// The window system's clipboard, while there is a window.
std::string Device::clipboard() {
  // Without the video system SDL has no clipboard to ask, so the text that was set here last has
  // to do.
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return clipboardText;
  char* text = SDL_GetClipboardText();
  // A string can't be made from null, and SDL's text has to be given back with SDL_free, hence the
  // copy.
  std::string copy = text ? text : "";
  SDL_free(text);
  return copy;
}

void Device::setClipboard(const std::string& text) {
  // Kept in any case, so that the text can still be read when the video system isn't running.
  clipboardText = text;
  if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

void Device::quit() { FrameLoop::quit(); }

// Only the last size before the step counts: 800x600 and then 1024x768 sets just the second. Focus
// and pause are queued instead, so each change is told, in order.
void Device::screenChanged(int width, int height) { news.screen = {width, height}; }
void Device::focusChanged(bool focused) {
  news.changes.push_back([focused] { LifeCycle::focus(focused); });
}
void Device::pauseChanged(bool paused) {
  news.changes.push_back([paused] {
    // Sound goes first in both directions: when the objects hear of the pause or its end, it has
    // already been switched.
    SoundDevice::suspend(paused);
    LifeCycle::pause(paused);
  });
}

void Device::describe(Class<Device>& c) {
  c.name("Device");
  c.fields<&Device::screenWidth, &Device::screenHeight, &Device::dotsPerInch>();
  c.property<&Device::safeArea>();
  c.property<&Device::orientation, &Device::setOrientation>();
  c.fields<&Device::reachability, &Device::platform, &Device::applicationVersion,
           &Device::applicationIdentifier, &Device::engineVersion, &Device::commandLine,
           &Device::model, &Device::name, &Device::identifier, &Device::processor,
           &Device::graphicsName, &Device::graphicsVersion, &Device::graphicsType,
           &Device::systemMemory, &Device::graphicsMemory, &Device::battery, &Device::language>();
  c.method<&Device::openUrl>();
  c.property<&Device::clipboard, &Device::setClipboard>();
  c.methods<&Device::vibrate, &Device::quit>();
  c.field<&Device::sleepTimeout>();
}

}  // namespace engine
