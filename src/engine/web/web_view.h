// A web page drawn over the game. On this machine a page is only its address: nothing is loaded or
// drawn, and tests play the page.
#pragma once

#include <string>
#include <vector>

#include "engine/object/callback.h"
#include "engine/scene/component.h"

namespace engine {

class Camera;
class RectTransform;

// "scheme://path?name=value&...": what a page says by going to an address of a message scheme.
struct WebMessage {
  static void describe(Class<WebMessage>& c);
  // None of an address that has no scheme, or hundreds of arguments.
  static std::optional<WebMessage> parse(const std::string& address);

  std::string scheme;
  std::string path;  // as it is written
  Dict arguments;    // decoded texts, in their order
};

// Pixels of the screen that stay free around the page.
struct ScreenInsets {
  static void describe(Class<ScreenInsets>& c);
  // So that the page covers a rectangle, as a canvas with this camera shows it; overlays have none.
  static ScreenInsets around(const RectTransform& rectangle, const Camera* camera);

  int top = 0, left = 0, bottom = 0, right = 0;
  bool operator==(const ScreenInsets&) const = default;
};

class WebView final : public Component {
 public:
  static void describe(Class<WebView>& c);
  ~WebView();

  std::string url;  // what to load
  Color backgroundColor{1, 1, 1, 1};
  std::vector<std::string> messageSchemes;
  ScreenInsets insets;
  bool loadOnStart = false;  // unless something has been loaded by then
  bool autoShow = false;     // when loaded
  bool toolbar = false;

  void load();
  void loadHtml(const std::string& html, const std::string& baseUrl);
  // Fade or not, in so many seconds.
  void show(bool fade, float seconds);
  void hide(bool fade, float seconds);
  bool isShown() const { return isShown_; }
  void runScript(const std::string& text);
  static void clearCache();
  // Where the user is by now.
  const std::string& currentUrl() const { return currentUrl_; }

  // They come at the start of a frame. A view that has been destroyed raises none, and may be
  // destroyed in each of them.
  Callback<void(bool ok, const std::string& url)> onLoaded;
  Callback<void(const WebMessage&)> onMessage;
  Callback<void(const std::string& result)> onScriptFinished;
  // The user wants to leave. The view is destroyed when the answer is true or nobody answers.
  Callback<bool()> onShouldClose;

  void onStarted() override;

  // --- The page's side ---
  void goTo(const std::string& address);
  void pressClose();
  static inline bool pagesLoad = true;
  static inline int cachesCleared = 0;
  std::vector<std::string> scripts;  // that it was given to run

  // Once in each frame.
  static void deliverAll();

 private:
  void startLoading(const std::string& address);
  void tell(std::function<void()> news);

  std::string currentUrl_;
  bool hasLoaded_ = false, isShown_ = false;
  std::vector<std::function<void()>> news_;
};

}  // namespace engine
