// Web pages over the game, whose scripts talk to those of the game.
//
// A page says something by going to an address of its own scheme ("plexasdk-jsbridge://closeUI").
// Some of it is answered here, by a call into the page's scripts; the rest goes to the game's.
#pragma once

#include "engine/scene/component.h"
#include "engine/web/web_view.h"

namespace engine {
class Canvas;
class RectTransform;
}  // namespace engine

namespace kvrn {

using namespace engine;

class WebPaneManager final : public Component {
 public:
  static void describe(Class<WebPaneManager>& c);

  static inline Ref<WebPaneManager> Inst;
  static inline bool UseLocalWeb = false;  // pages of the game's web sites come from the package
  bool IsWebviewShowing = false;

  // The insets are top, left, bottom, right, in pixels. A view that is there keeps its colour.
  void ShowWebPane(const std::string& url, Vec4 insets, bool bLoadOnStart, bool bAutoShowWhenLoad,
                   bool bShowToolbar, const std::optional<Color>& webviewBgColor);
  void ShowWebPaneFullScreen(const std::string& url, bool bLoadOnStart, bool bAutoShowWhenLoad,
                             bool bShowToolbar, const std::optional<Color>& webviewBgColor);
  void ShowWebPaneHtmlString(const std::string& htmlString, const std::string& baseUrl, Vec4 insets,
                             bool bLoadOnStart, bool bAutoShowWhenLoad, bool bShowToolbar,
                             const std::optional<Color>& webviewBgColor);
  void ShowWebPane(bool fade);  // the one that is there
  void HideWebPane();
  void DestroyWebPane();
  void CleanCache() { WebView::clearCache(); }

  void NotifyWebViewRunJsCode(const std::string& jsCodeStr);
  void NotifyEnterModelState(bool bEnter);
  static Vec4 CalculateInsets(Canvas* canvas, RectTransform* rect);
  static std::string UrlToLocalPage(const std::string& url);
  static std::string GetLocalRootPath() { return "file:///android_asset"; }
  static bool IsEVTQ();

  void onCreated() override;
  void onPause(bool paused) override;

 private:
  // Who may send a message: the token belongs to the game's own pages, and the server is called in
  // the player's name.
  enum class Access { Anybody, Opened, Trusted };
  struct Row;
  static const std::vector<Row>& rows();

  WebView& take(const std::optional<Color>& color);
  void open(WebView& view, ScreenInsets insets, bool loads, bool shows, bool toolbar);
  void forgetView();
  void receive(const WebMessage& message);
  bool isTrusted(const std::string& page) const;
  bool isAllowed(Access access) const;
  // Calls a function of the page with texts.
  void reply(const char* function, const std::vector<std::string>& values);
  void replyWithVisitorId();

  Ref<WebView> m_WebPane;
  std::string opened_;                 // the address that the scripts asked for
  bool _isRequestExternalPer = false;  // the player is asked whether his identity may be read
  bool wasHiddenByPause_ = false;
};

}  // namespace kvrn
