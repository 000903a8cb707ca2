/*
 * Imitates a page and reports what happens to it a little later. Loading, scripts, messages and
 * the close button don't call the listeners themselves: tell() queues a function in the view and
 * puts the view on a shared list, and deliverAll() runs the queues in its frame step. Showing and
 * hiding take effect at once and raise nothing.
 */
#include "engine/web/web_view.h"

#include "engine/base/hash.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/frame/frame.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

// Pages of the game send a handful; each one is compared with all before it.
constexpr size_t kMostArguments = 300;

// Plain pointers to views with waiting news, each listed once. The destructor takes its view out,
// so none dangles.
std::vector<WebView*> views;

const FrameStep deliverStep(Phase::Device, &WebView::deliverAll, device_order::WebViews);

}  // namespace

std::optional<WebMessage> WebMessage::parse(const std::string& address) {
  size_t colon = address.find("://");
  if (colon == std::string::npos) return {};
  WebMessage message;
  message.scheme = address.substr(0, colon);
  size_t query = address.find('?', colon);
  // Without a query the length wraps round to a huge number, and substr() takes all that is left.
  message.path = address.substr(colon + 3, query - colon - 3);
  if (query == std::string::npos) return message;
  const auto parts = split(address.substr(query + 1), "&");
  if (parts.size() > kMostArguments) {
    log::error("a page's message with " + std::to_string(parts.size()) + " arguments is ignored");
    return {};
  }
  // Names and values are decoded after the split, so an encoded & or = stays part of its text.
  // Only the first = divides; a value may hold more.
  for (const std::string& part : parts) {
    size_t equals = part.find('=');
    if (part.empty()) continue;
    std::string value = equals == std::string::npos ? "" : part.substr(equals + 1);
    message.arguments.set(urlUnescape(part.substr(0, equals)), urlUnescape(value));
  }
  return message;
}

ScreenInsets ScreenInsets::around(const RectTransform& rectangle, const Camera* camera) {
  Vec3 corners[4];
  rectangle.worldCorners(corners);
  if (camera) {
    for (Vec3& corner : corners) corner = camera->worldToScreen(corner);
  }
  // Screen y grows upwards, so the top inset counts from the largest y: 900 on a screen of 1000
  // leaves 100. Edges beyond the screen give 0.
  Bounds bounds = Bounds::around(corners);
  auto pixels = [](float length) { return std::max(0, static_cast<int>(std::lround(length))); };
  return {pixels(Device::screenHeight - bounds.max.y), pixels(bounds.min.x), pixels(bounds.min.y),
          pixels(Device::screenWidth - bounds.max.x)};
}

WebView::~WebView() { std::erase(views, this); }

void WebView::onStarted() {
  if (loadOnStart && !hasLoaded_) load();
}

void WebView::load() { startLoading(url); }

void WebView::loadHtml(const std::string&, const std::string& baseUrl) { startLoading(baseUrl); }

void WebView::startLoading(const std::string& address) {
  // Set even if the page then fails to load, so that onStarted() doesn't load `url` over it.
  hasLoaded_ = true;
  goTo(address);
}

// Only views that have something to tell are looked at.
void WebView::tell(std::function<void()> news) {
  if (std::find(views.begin(), views.end(), this) == views.end()) views.push_back(this);
  news_.push_back(std::move(news));
}

void WebView::goTo(const std::string& address) {
  // An address without "://" is compared whole. A message leaves the current page as it is, and
  // one that can't be parsed is dropped.
  const std::string scheme = address.substr(0, address.find("://"));
  if (std::ranges::count(messageSchemes, scheme) > 0) {
    if (auto message = WebMessage::parse(address)) tell([this, message] { onMessage(*message); });
    return;
  }
  // Success is decided now, the address changes on delivery. onLoaded comes last, so that its
  // listener sees the new state and may destroy the view.
  tell([this, address, ok = pagesLoad] {
    if (ok) currentUrl_ = address;
    if (ok && autoShow) show(false, 0);
    onLoaded(ok, address);
  });
}

void WebView::show(bool, float) { isShown_ = true; }
void WebView::hide(bool, float) { isShown_ = false; }

void WebView::runScript(const std::string& text) {
  scripts.push_back(text);
  tell([this] { onScriptFinished(""); });
}

void WebView::clearCache() { ++cachesCleared; }

void WebView::pressClose() {
  tell([this] {
    if (!onShouldClose || onShouldClose()) destroy(this);
  });
}

void WebView::deliverAll() {
  std::vector<Ref<WebView>> now(views.begin(), views.end());
  // Emptied before any listener runs: news told meanwhile puts its view on the list again, for the
  // next call. The references in `now` hold the views until then.
  views.clear();
  for (auto& view : now) {
    if (!view) continue;
    for (auto& news : std::exchange(view->news_, {})) {
      if (view && !isDoomed(view)) guarded(view.get(), news);
    }
  }
}

void ScreenInsets::describe(Class<ScreenInsets>& c) {
  c.name("ScreenInsets");
  c.fields<&ScreenInsets::top, &ScreenInsets::left, &ScreenInsets::bottom, &ScreenInsets::right>();
}

void WebMessage::describe(Class<WebMessage>& c) {
  c.name("WebMessage");
  c.fields<&WebMessage::scheme, &WebMessage::path, &WebMessage::arguments>();
}

void WebView::describe(Class<WebView>& c) {
  c.name("WebView").base<Component>();
  c.fields<&WebView::url, &WebView::backgroundColor, &WebView::messageSchemes, &WebView::insets,
           &WebView::loadOnStart, &WebView::autoShow, &WebView::toolbar>();
  c.methods<&WebView::load, &WebView::loadHtml, &WebView::show, &WebView::hide>();
  c.property<&WebView::isShown>();
  c.methods<&WebView::runScript, &WebView::clearCache>();
  c.property<&WebView::currentUrl>();
  c.methods<&WebView::goTo, &WebView::pressClose>();
  c.field<&WebView::scripts>().stored(false);
  c.field<&WebView::onLoaded>().stored(false);
  c.field<&WebView::onMessage>().stored(false);
  c.field<&WebView::onScriptFinished>().stored(false);
  c.field<&WebView::onShouldClose>().stored(false);
}

}  // namespace engine
