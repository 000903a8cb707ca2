/*
 * Keeps one web view over the game and carries messages between its pages and the game's scripts.
 * The calls that show a page go through take, which makes the view and attaches its handlers, and
 * open, which sets the options before anything is loaded. What a page says arrives in receive,
 * which looks the path up in the table of rows, checks the page's address against the row's
 * access, gathers the arguments and runs the action. An action answers with script run in the
 * page, or passes the matter to the hub. m_WebPane is empty between pages, so methods check it
 * before they use the view.
 */
#include "platform/pages/web_pane_manager.h"

#include "app/custom_application.h"
#include "core/global_switch_manager.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/script/lua_notify_handler.h"
#include "core/service_keys.h"
#include "engine/base/hash.h"
#include "engine/base/json.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/canvas/canvas.h"
#include "engine/object/described_json.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"
#include "platform/native_utility.h"
#include "ui/layout/safe_area_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

using Hub = LuaNotifyHandler;

namespace {

constexpr float kTransition = 0.4f;  // seconds

// The game's web sites, and where their pages are in the package.
struct WebRoot {
  std::string address;
  const char* local;
};
// "{0}" stands for GetLocalRootPath() and is filled in last by UrlToLocalPage. isTrusted uses the
// addresses alone, to recognise pages of the game's sites.
std::vector<WebRoot> webRoots() {
  return {{serviceKey("WebPaneManager.TEST_WEB_ROOT"), "{0}"},
          {serviceKey("WebPaneManager.WEB_ROOT"), "{0}/online"}};
}

// Scheme, host and port; "" for what is no address.
std::string siteOf(const std::string& address) {
  const size_t mark = address.find("://");
  if (mark == address.npos) return "";
  const size_t host = mark + 3, end = std::min(address.find_first_of("/?#", host), address.size());
  return end == host ? "" : address.substr(0, end);  // files have no site
}

// x, y, z and w are top, left, bottom and right, the order in which CalculateInsets packs them.
// The clamp comes before the cast because converting a float beyond the range of int is undefined.
// Fractions are cut off, so 12.9 becomes 12.
ScreenInsets toInsets(Vec4 v) {
  auto pixels = [](float x) { return static_cast<int>(std::clamp(x, -1e6f, 1e6f)); };
  return {pixels(v.x), pixels(v.y), pixels(v.z), pixels(v.w)};
}

std::string token() { return NativeUtility::LoadOrvoTokenFromLocal(); }
std::string boxType() { return notify<&Hub::WebPaneManager_FuncGetConsenboxType>(); }

}  // namespace

void WebPaneManager::onCreated() {
  // The check is given the earlier Inst, so it has to run before this object takes its place.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
}

// --- The view ---

WebView& WebPaneManager::take(const std::optional<Color>& color) {
  // Schemes and handlers are attached once, when the view is made. A later page in the same view
  // keeps them, and the colour passed with it has no effect.
  if (m_WebPane) return *m_WebPane;
  const Ref<WebPaneManager> self = this;
  m_WebPane = object().add<WebView>();
  m_WebPane->backgroundColor = color.value_or(kWhite);
  m_WebPane->messageSchemes = {"plexasdk-jsbridge", "app-open"};
  m_WebPane->onLoaded = [](bool ok, const std::string& url) {
    // A failed load is reported as an empty address, not as a separate event.
    notify<&Hub::WebPaneManager_OnNotifyWebViewLoadComplete>(ok ? url : "");
  };
  m_WebPane->onMessage = [self](const WebMessage& message) {
    if (self) self->receive(message);
  };
  m_WebPane->onShouldClose = [self, view = m_WebPane] {
    const Ref<Hub> hub = Hub::m_notifyCallback;
    // Without a hub or without its function the view may close, since only an answer from the
    // scripts changes this.
    bool closes = true;
    D::guarded([&] {
      if (hub && hub->WebPaneManager_FuncShouldCloseWeb) {
        closes = hub->WebPaneManager_FuncShouldCloseWeb(view->currentUrl());
      }
    });
    // The comparison keeps an old view that closes late from wiping the state of the page opened
    // after it. Here the view is only let go of, while DestroyWebPane destroys it as well.
    if (closes && self && self->m_WebPane == view) self->forgetView();
    return closes;
  };
  return *m_WebPane;
}

void WebPaneManager::open(WebView& view, ScreenInsets insets, bool loads, bool shows,
                          bool toolbar) {
  view.insets = insets;
  view.loadOnStart = loads;
  view.autoShow = shows;
  view.toolbar = toolbar;
  // The mark may be left from the page before. If it stayed set, the next resume would show the
  // view on that page's account.
  wasHiddenByPause_ = false;
  IsWebviewShowing = true;
}

void WebPaneManager::ShowWebPane(const std::string& url, Vec4 insets, bool bLoadOnStart,
                                 bool bAutoShowWhenLoad, bool bShowToolbar,
                                 const std::optional<Color>& webviewBgColor) {
  WebView& view = take(webviewBgColor);
  // opened_ takes the address after it has been turned into a local one, because isAllowed
  // compares it with the address the view reports, not with the one the caller passed.
  opened_ = view.url = UseLocalWeb ? UrlToLocalPage(url) : url;
  open(view, toInsets(insets), bLoadOnStart, bAutoShowWhenLoad, bShowToolbar);
  view.load();
}

void WebPaneManager::ShowWebPaneFullScreen(const std::string& url, bool bLoadOnStart,
                                           bool bAutoShowWhenLoad, bool bShowToolbar,
                                           const std::optional<Color>& webviewBgColor) {
  const Ref<UIManager> ui = UIManager::instance;
  Transform* root = ui ? ui->CommonUIRoot.get() : nullptr;
  Canvas* canvas = root ? Canvas::above(*root) : nullptr;
  // Without a UI root or a canvas above it the insets are zero on every side.
  const Vec4 insets = canvas ? CalculateInsets(canvas, root->rect()) : Vec4(0);
  ShowWebPane(url, insets, bLoadOnStart, bAutoShowWhenLoad, bShowToolbar, webviewBgColor);
}

void WebPaneManager::ShowWebPaneHtmlString(const std::string& htmlString,
                                           const std::string& baseUrl, Vec4 insets,
                                           bool bLoadOnStart, bool bAutoShowWhenLoad,
                                           bool bShowToolbar,
                                           const std::optional<Color>& webviewBgColor) {
  WebView& view = take(webviewBgColor);
  // The view may have shown another address before, which must not remain beside the HTML text.
  // UseLocalWeb plays no part here, and the site of baseUrl becomes the one that Access::Opened is
  // measured by.
  view.url.clear();
  opened_ = baseUrl;
  open(view, toInsets(insets), bLoadOnStart, bAutoShowWhenLoad, bShowToolbar);
  view.loadHtml(htmlString, baseUrl);
}

void WebPaneManager::ShowWebPane(bool fade) {
  if (!m_WebPane) return;
  m_WebPane->show(fade, kTransition);
  IsWebviewShowing = true;
}

void WebPaneManager::HideWebPane() {
  if (!m_WebPane) return;
  m_WebPane->hide(true, kTransition);
  IsWebviewShowing = false;
}

void WebPaneManager::forgetView() {
  IsWebviewShowing = wasHiddenByPause_ = false;
  _isRequestExternalPer = false;  // the answer would come to another page
  if (!m_WebPane) return;
  // The handlers are emptied before the view is let go, so that its late events no longer reach
  // this manager.
  m_WebPane->onLoaded = {};
  m_WebPane->onMessage = {};
  m_WebPane->onShouldClose = {};
  m_WebPane = nullptr;
}

// The view is still found on the object until the frame ends. Whoever opens the next page gets a
// new one.
void WebPaneManager::DestroyWebPane() {
  // Held here because forgetView empties m_WebPane, while destroy still needs the view.
  // HideWebPane has to come before forgetView, since it does nothing once the member is empty.
  const Ref<WebView> view = m_WebPane;
  HideWebPane();
  forgetView();
  if (view) destroy(view);
}

void WebPaneManager::onPause(bool paused) {
  if (!GlobalSwitchManager::TURN_ON_OnApplicationPause || !m_WebPane) return;
  if (paused) {
    // A page that was hidden before the pause gets no mark and so stays hidden on resume. The
    // exchange below clears the mark, so a second resume in a row does nothing.
    if (!m_WebPane->isShown()) return;
    HideWebPane();
    wasHiddenByPause_ = true;
  } else if (std::exchange(wasHiddenByPause_, false)) {
    ShowWebPane(false);
  }
}

// --- Services ---

void WebPaneManager::NotifyWebViewRunJsCode(const std::string& jsCodeStr) {
  if (m_WebPane) m_WebPane->runScript(jsCodeStr);
}

void WebPaneManager::NotifyEnterModelState(bool bEnter) {
  notify<&Hub::WebPaneManager_OnNotifyShowWaitingState>(bEnter);
  // The page gets the text "1" or "0". With no view open the reply goes nowhere, but the scripts
  // have been notified all the same.
  reply("EnterModelState", {bEnter ? "1" : "0"});
}

Vec4 WebPaneManager::CalculateInsets(Canvas* canvas, RectTransform* rect) {
  const auto insets =
      ScreenInsets::around(*Ref<RectTransform>(rect), Ref<Canvas>(canvas)->eventCamera());
  return Vec4(insets.top, insets.left, insets.bottom, insets.right);
}

// An address that the scripts claim for the web comes back unchanged. Otherwise a site's address
// becomes its template and then the template becomes a path: the WEB_ROOT address followed by
// "/help.html" turns into "{0}/online/help.html", and then "{0}" is replaced by the local root.
std::string WebPaneManager::UrlToLocalPage(const std::string& url) {
  if (notify<&Hub::WebPaneManager_FuncIsUrlInWeb>(url)) return url;
  std::string page = url;
  for (auto& [address, local] : webRoots()) page = replaceAll(page, address, local);
  return replaceAll(page, "{0}", GetLocalRootPath());
}

bool WebPaneManager::IsEVTQ() { return Utilities::IsEvtq(); }

// --- What pages say ---

bool WebPaneManager::isTrusted(const std::string& page) const {
  // Files have no site, so they are judged by path. The added slash keeps out a folder whose name
  // merely begins like the root. Unescaping comes first, so that "/a/%2e%2e/b" is seen as
  // "/a/../b" and refused for leading upwards.
  if (page.starts_with(GetLocalRootPath() + "/")) {
    const std::string path = urlUnescape(page);
    return path.find("/../") == path.npos && !path.ends_with("/..");
  }
  const std::string site = siteOf(page);
  for (auto& root : webRoots()) {
    if (!site.empty() && site == siteOf(root.address)) return true;
  }
  return false;
}

// The page is judged by where the view is now, not by where it started. Opened accepts the game's
// own pages and those on the site of opened_, so a page that has moved on to another site loses
// that access. With no view the address is empty and only Anybody passes.
bool WebPaneManager::isAllowed(Access access) const {
  if (access == Access::Anybody) return true;
  const std::string page = m_WebPane ? m_WebPane->currentUrl() : "";
  if (isTrusted(page)) return true;
  const std::string site = siteOf(page);
  return access == Access::Opened && !site.empty() && site == siteOf(opened_);
}

void WebPaneManager::reply(const char* function, const std::vector<std::string>& values) {
  std::string list;
  // Each value becomes a quoted and escaped JSON string, so quotes in it cannot end the argument
  // early. reply("SendUUID", {"a", "b"}) runs _MotorInvoke_Platform_SendUUID("a", "b").
  for (auto& value : values) list += (list.empty() ? "" : ", ") + jsonText(Json(value));
  NotifyWebViewRunJsCode("_MotorInvoke_Platform_" + std::string(function) + "(" + list + ")");
}

void WebPaneManager::replyWithVisitorId() {
  // While one request is pending, further ones are dropped, and the page gets a single answer.
  if (std::exchange(_isRequestExternalPer, true)) return;
  NativeUtility::LoadUUIDFromExternal(
      [self = Ref<WebPaneManager>(this), view = m_WebPane](bool, const std::string& uuid) {
        // The page may have been closed or replaced in the meantime. The flag is then left alone,
        // because forgetView has already cleared it and it may now belong to a request of the new
        // page.
        if (!self || !view || self->m_WebPane != view) return;
        self->_isRequestExternalPer = false;
        self->reply("SendVistorUUID", {uuid});
      });
}

// The first row with the path acts, when the message has its arguments.
struct WebPaneManager::Row {
  using Values = const std::vector<std::string>&;
  // Values come in the order of arguments, so v[0] belongs to the first name. An action may index
  // them unchecked, because receive runs it only when every name was found. A row that reads v[n]
  // must therefore list at least n + 1 names.
  std::vector<std::string_view> paths;
  void (*act)(WebPaneManager& self, Values values) = nullptr;  // none: the message is ignored
  std::vector<const char*> arguments = {};
  Access access = Access::Anybody;
};

// The table is built on the first call and shared from then on. The first row has no action: its
// paths are swallowed here, and without it they would reach ToLuaHostCallback at the end of
// receive.
const std::vector<WebPaneManager::Row>& WebPaneManager::rows() {
  using M = WebPaneManager;
  using V = Row::Values;
  using enum Access;
  static const std::vector<Row> rows = {
      {{"iOSAuthRequest", "GPGSAuthRequest", "FBAuthRequest", "NotifyCancelLike",
        "RequestFormalAccount", "RequestBindiOSGameCenter", "RequestBindiOSApple",
        "RequestBindGPGS", "RequestBindFB", "RequestChangeBindFB",
        "RequestBindiOSGameCenterConfirm", "RequestBindAppleConfirm", "RequestBindGPGSConfirm",
        "RequestBindFBConfirm", "OpenPlatformAuthWeb", "RequstIsSignWithApple",
        "AppleAuthRequest"}},
      {{"NotifySendAppOrvoToken", "NotifySendAppQuickStartOrvoToken"},
       [](M&, V v) { NativeUtility::SaveOrvoTokenToLocal(v[0]); },
       {"orvotoken"},
       Trusted},
      {{"NotifyCloseWebPane", "closeUI", "NotifyAgreeGDPR"}, [](M& m, V) { m.DestroyWebPane(); }},
      {{"RequestLoginFB"},
       [](M& m, V) {
         D::Log("点赞页面打开");
         m.reply("LoginFB", {token()});
       },
       {},
       Trusted},
      {{"NotifyGetLike"},
       [](M&, V) {
         D::Log("获取到点赞信息");
         notify<&Hub::WebPaneManager_OnNotifyRequestGetLike>();
       }},
      {{"RequestGetConsentBoxType"}, [](M& m, V) { m.reply("SendConsentBoxType", {boxType()}); }},
      {{"RequestGetUUID"},
       [](M& m, V) {
         m.reply("SendUUID", {Utilities::GetAppTimeUUID(), boxType()});
       }},
      {{"RequestGetCenterToken"},
       [](M& m, V) { m.reply("GetCenterToken", {token()}); },
       {},
       Trusted},
      {{"RequestVistorUUID"}, [](M& m, V) { m.replyWithVisitorId(); }},
      {{"RequestGetUUIDAndCenterToken"},
       [](M& m, V) {
         m.reply("GetUUIDAndCenterToken", {Utilities::GetAppTimeUUID(), token(), boxType()});
       },
       {},
       Trusted},
      {{"openURL"}, [](M&, V v) { CustomApplication::OpenURL("https://" + v[0]); }, {"url"}},
      {{"RequestSwitchAccount"},
       [](M&, V) { notify<&Hub::WebPaneManager_OnNotifyRequestSwitchAccount>(); }},
      {{"closeTgWebPage"},
       [](M& m, V) {
         m.DestroyWebPane();
         notify<&Hub::WebPaneManager_OnCloseTgWebPage>();
       }},
      {{"submitSucc"},
       [](M& m, V) {
         // The page is closed before the scripts hear of it. If they open another page in
         // response, it gets a view of its own, which the other order would close again.
         m.DestroyWebPane();
         notify<&Hub::WebPaneManager_OnNotifySurverySubmitSucc>();
       }},
      {{"submitSuccmarketversion"},
       [](M& m, V) {
         D::Log("submitSuccmarketversion succ");
         m.DestroyWebPane();
         notify<&Hub::WebPaneManager_OnNotify1005SurverySubmitSucc>();
       }},
      {{"RequestGetOpTgActivitesData"},
       [](M&, V) { notify<&Hub::WebPaneManager_OnRequestGetOpTgActivitesData>(); }},
      {{"RequestShowWebView"}, [](M&, V) { notify<&Hub::WebPaneManager_ShowWebView>(); }},
      {{"RequestTgActivitesPageFinish"},
       [](M&, V) { notify<&Hub::WebPaneManager_OnRequestTgActivitesPageFinish>(); }},
      {{"NotifyGetTgReward"},
       [](M&, V v) { notify<&Hub::WebPaneManager_OnGetOpActivitesTgReward>(v[2], v[0], v[1]); },
       {"Type", "Index", "GroupId"}},
      {{"RequstTgForwardToMatch"},
       [](M&, V v) { notify<&Hub::WebPaneManager_OnRequstTgForwardToMatch>(v[0]); },
       {"mode"}},
      {{"OnFestivalH5ShareUpdated"},
       [](M&, V v) {
         // " True " counts as true after trimming and lowering. Anything else, "1" included, is
         // false.
         const bool isMission = lowerInvariant(trim(v[1])) == "true";
         notify<&Hub::WebPaneManager_OnFestivalH5ShareUpdated>(v[0], isMission);
       },
       {"url", "isMission"}},
      {{"RequstIsNotchDevice"},
       [](M& m, V) {
         // The page receives the text "true" or "false", not a boolean, since reply quotes every
         // value.
         m.reply("SetNotchDevice",
                 {SafeAreaManager::Instance()->IsNotchDevice() ? "true" : "false"});
       }},
      {{"RequestLanguageData"},
       [](M&, V v) { notify<&Hub::WebPaneManager_GetLanguageData>(v[0], v[1]); },
       {"tableName", "countryCode"}},
      {{"RequestTableData"},
       [](M&, V v) { notify<&Hub::WebPaneManager_OnRequestTableData>(v[0], v[1]); },
       {"tableName", "tableKey"}},
      {{"RequestCallRPC"},
       [](M&, V v) { notify<&Hub::WebPaneManager_OnRequestCallRPC>(v[0], v[1]); },
       {"rpcName", "rpcArgs"},
       Opened},
      {{"RequestPlayData"},
       [](M&, V v) { notify<&Hub::WebPaneManager_OnRequestPlayData>(v[0], v[1]); },
       {"dataKey", "fieldId"}},
      {{"RequestMoneyData"},
       [](M&, V v) { notify<&Hub::WebPaneManager_OnRequestMoneyData>(v[0]); },
       {"costId"}},
      {{"BatchProcessCommand"},
       [](M&, V v) { notify<&Hub::WebPaneManager_OnBatchProcessCommand>(v[0]); },
       {"command"},
       Opened},
  };
  return rows;
}

void WebPaneManager::receive(const WebMessage& message) {
  const std::string& path = message.path;
  D::Log("a message of the page has arrived");
  // This scheme bypasses the table: the whole path is an escaped address to be opened outside the
  // view.
  if (message.scheme == "app-open") {
    if (!path.empty()) CustomApplication::OpenURL(urlUnescape(path));
    return;
  }
  if (path.empty()) return;
  D::LogFormat("[OnReceivedMessage] {0}", path);

  for (auto& row : rows()) {
    if (std::find(row.paths.begin(), row.paths.end(), path) == row.paths.end()) continue;
    if (!row.act) return;
    if (!isAllowed(row.access)) {
      return D::LogError("a page that may not do so has sent \"" + path + "\"");
    }
    std::vector<std::string> values;
    for (const char* name : row.arguments) {
      const Value* value = message.arguments.find(name);
      // A message that lacks an argument is dropped here and is not handed on to the scripts
      // either.
      if (!value) return;
      values.push_back(value->text());
    }
    return row.act(*this, values);
  }
  // The marker may stand anywhere in the path. The scripts get the whole path, with whatever
  // surrounds the marker.
  if (path.find("MarketSurveySucc_") != path.npos) {
    D::Log(path + " succ");
    DestroyWebPane();
    return notify<&Hub::WebPaneManager_OnNotifyMarketSurveySucc>(path);
  }
  // Paths that no row knows go to the scripts with their arguments as JSON, so a new message can
  // be handled there without a new row.
  notify<&Hub::WebPaneManager_ToLuaHostCallback>(path, jsonText(toJson(message.arguments)));
}

void WebPaneManager::describe(Class<WebPaneManager>& c) {
  using M = WebPaneManager;
  using Ground = const std::optional<Color>&;
  c.name("WebPaneManager").base<Component>();
  c.fields<&M::Inst, &M::UseLocalWeb>();
  c.field<&M::IsWebviewShowing>().stored(false);
  // ShowWebPane has two forms, so each has to be picked by its signature; the bare name would be
  // ambiguous.
  c.method<overload<void(const std::string&, Vec4, bool, bool, bool, Ground)>(&M::ShowWebPane)>()
      .defaults({Value()});
  c.method<overload<void(bool)>(&M::ShowWebPane)>();
  c.method<&M::ShowWebPaneFullScreen>().defaults({Value()});
  c.method<&M::ShowWebPaneHtmlString>().defaults({Value()});
  c.methods<&M::HideWebPane, &M::DestroyWebPane, &M::CleanCache, &M::NotifyWebViewRunJsCode,
            &M::NotifyEnterModelState, &M::CalculateInsets, &M::UrlToLocalPage,
            &M::GetLocalRootPath, &M::IsEVTQ>();
}

}  // namespace kvrn
