// The phone itself: what it is, what it shows, what it can be asked to do. Its state is plain data:
// the start of the program fills it in, tests change it.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/base/geometry.h"
#include "engine/object/description.h"

namespace engine {

enum class Reachability { None, Carrier, LocalNetwork };

enum class Orientation { Portrait = 1, PortraitUpsideDown, LandscapeLeft, LandscapeRight, Auto };

enum class Language {
  English,
  Arabic,
  Belarusian,
  Chinese,
  ChineseSimplified,
  ChineseTraditional,
  Dutch,
  French,
  German,
  Indonesian,
  Italian,
  Japanese,
  Korean,
  Polish,
  Portuguese,
  Russian,
  Spanish,
  Thai,
  Turkish,
  Ukrainian,
  Vietnamese,
};

// The name that content and reports use: "LandscapeLeft".
std::string nameOf(Orientation orientation);

class Device {
 public:
  static void describe(Class<Device>& c);

  // --- Screen ---
  // In pixels; the same during a whole frame.
  static inline int screenWidth = 1920;
  static inline int screenHeight = 1080;
  static inline float dotsPerInch = 160;
  // The part without cut-outs and round corners, from the bottom left. The whole screen unless the
  // device says otherwise.
  static Rect safeArea();
  static inline std::optional<Rect> ownSafeArea;

  // How the device is held. Setting asks for another one, which it may not follow.
  static Orientation orientation();
  static void setOrientation(Orientation orientation) { wantedOrientation = orientation; }
  static inline Orientation wantedOrientation = Orientation::LandscapeLeft;
  static inline std::optional<Orientation> heldOrientation;  // whatever is wanted

  // --- Facts ---
  static inline Reachability reachability = Reachability::LocalNetwork;
  static inline std::string platform = "android";  // or "ios", "win32": servers have a folder each
  static inline std::string applicationVersion = "1.0.0";
  static inline std::string applicationIdentifier;
  static inline std::string engineVersion = "1.0";
  static std::vector<std::string> commandLine;
  static std::string model;
  static std::string name;
  static std::string identifier;  // of this device alone
  static std::string processor;
  static inline std::string graphicsName;
  static inline std::string graphicsVersion;
  static inline int graphicsType = 3;    // OpenGL ES 3
  static int systemMemory;               // MB
  static inline int graphicsMemory = 0;  // MB
  static inline float battery = 1;       // 0..1
  static Language language;

  // --- Things to ask for ---
  // Hands an address to the application that is there for it. Refused with a log line: addresses
  // without a scheme, and schemes that reach into this device.
  static void openUrl(const std::string& address);
  static std::string clipboard();
  static void setClipboard(const std::string& text);
  static void vibrate() { vibrateWith(); }
  static void quit();                  // after this frame
  static inline int sleepTimeout = 0;  // -1 keeps the screen on

  // What does it. Tests put themselves in their place.
  static inline std::function<void()> vibrateWith = [] {};
  static std::function<void(const std::string& address)> openWith;

  // --- For the window ---
  // What happened since the last frame shows in the next.
  static void screenChanged(int width, int height);
  static void focusChanged(bool focused);
  static void pauseChanged(bool paused);
};

}  // namespace engine
