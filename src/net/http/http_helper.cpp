/*
 * Runs web requests for scripts, mostly as routines that build a request, wait for it and hand the
 * outcome to a callback. The plain methods start such a routine and return at once; the routines
 * take their arguments by value, because they go on after the caller's strings are gone. The
 * server list alone keeps its routine's handle, so that a new call can stop the one before, and it
 * also reports through two static callbacks.
 */
#include "net/http/http_helper.h"

#include "app/game_main.h"
#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "engine/base/folders.h"
#include "engine/frame/routine.h"
#include "engine/render/textures/texture.h"
#include "engine/web/web_request.h"
#include "net/http/cacheable_download_handler.h"
#include "net/http/web_picture.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

RoutineHandle serverList;  // at most one runs

// Needs GameMain::Inst to be there already, since it is dereferenced here.
RoutineHandle start(const Routine& routine) { return startRoutine(*GameMain::Inst, routine); }

// The texts of a script's table that have a name.
NamedTexts namedTexts(const ScriptTable& table) {
  // From {name = "x", [1] = "y"} only "name" is taken. An absent table gives no texts, so a
  // request can do without one.
  NamedTexts texts;
  if (!table) return texts;
  for (auto& [key, value] : table.entries()) {
    if (key.kind() == ValueKind::Text) texts.emplace_back(key.text(), value.toText());
  }
  return texts;
}

}  // namespace

std::string HTTPHelper::CACHE_DIR() { return folders.temporaryCache + "/"; }

// --- The list of game servers ---

void HTTPHelper::GetServerlist(const std::string& serverListUrl) {
  // The handle is emptied before the old routine is stopped. This comes before the check of the
  // address, so an empty address ends a running download too.
  stopRoutine(std::exchange(serverList, {}));
  if (serverListUrl.empty()) {
    D::LogError("DownloadServerlist Error: serverListUrl is null");
    return;
  }
  serverList = start(DownloadServerList(serverListUrl, [](bool succeeded, const std::string& text) {
    serverList = {};
    // An empty list counts as a failure here too, as it does in DownloadServerList(), which then
    // calls m_ServerListDownloadFailed.
    if (!succeeded || text.empty()) {
      D::LogError("DownloadServerlist Error: Server List Download Failed!! ==========");
    }
  }));
}

Routine HTTPHelper::DownloadServerList(std::string serverListUrl, OnText onDownloadFinishCallback) {
  const auto request = WebRequest::getSecure(Extensions::MakeTimestampURL(serverListUrl));
  co_await request;
  co_await nextFrame();
  // Read before the outcome is known, because the body of a failed answer is handed on as well.
  const std::string text = request->text();
  if (request->succeeded()) {
    // Guarded, so that an exception in this callback doesn't keep the static ones below from being
    // called.
    D::guarded([&] { onDownloadFinishCallback(true, text); });
    // Nobody can play on a list without servers.
    (text.empty() ? m_ServerListDownloadFailed : m_ServerListDownloadOk)(text);
  } else {
    D::LogErrorFormat(
        "Error: Server List Request Failed!! ==========\r\nURL: {0}; Code: {1}; Error: {2}",
        serverListUrl, request->status(), request->errorText());
    m_ServerListDownloadFailed(text);
  }
}

// --- Texts ---

void HTTPHelper::SimpleHttpGet(const std::string& url, const OnText& f, int32_t timeout) {
  start(SimpleHttpGetImpl(url, timeout, f));
}

Routine HTTPHelper::SimpleHttpGetImpl(std::string url, int32_t timeout,
                                      OnText onDownloadFinishCallback) {
  const auto request = WebRequest::get(Extensions::MakeTimestampURL(url), timeout);
  co_await request;
  // The callback runs a frame after the request has ended, not in the step that ends it.
  co_await nextFrame();
  onDownloadFinishCallback(request->succeeded(), request->text());
}

void HTTPHelper::QASimpleHttpGet(const std::string& url, const OnText& f, int32_t timeout) {
  SimpleHttpGet(url, f, timeout);
}

Routine HTTPHelper::QASimpleHttpGetImpl(std::string url, int32_t timeout,
                                        OnText onDownloadFinishCallback) {
  // Not a coroutine itself: it passes on the other's routine, so starting or awaiting either is
  // the same.
  return SimpleHttpGetImpl(std::move(url), timeout, std::move(onDownloadFinishCallback));
}

void HTTPHelper::SimpleHttpPost(const std::string& url, const ScriptTable& postData,
                                const OnText& f) {
  start(SimpleHttpPostImpl(url, postData, f));
}

Routine HTTPHelper::SimpleHttpPostImpl(std::string url, ScriptTable postData,
                                       OnText onDownloadFinishCallback) {
  const auto request = make<WebRequest>("POST", url);
  // The form has to be complete before send(). Requests from WebRequest::get() are awaited without
  // a send() of their own.
  request->setForm(namedTexts(postData));
  request->send();
  co_await request;
  co_await nextFrame();
  const bool ok = request->succeeded();
  if (!ok) {
    D::LogErrorFormat("SimpleHttpPostImpl error, code: {0}, url: {1}", request->status(), url);
  }
  onDownloadFinishCallback(ok, request->text());
}

void HTTPHelper::SimpleHttpPostHeaderRawBody(const std::string& url, int32_t timeout,
                                             const std::string& rawBodyString,
                                             const ScriptTable& headerLuaTable,
                                             const OnText& action) {
  // Goes through runRoutine(), which is given no component, and not through start() as the others
  // do.
  runRoutine(
      SimpleHttpPostAuthRawBodyInternal(url, timeout, rawBodyString, headerLuaTable, action));
}

Routine HTTPHelper::SimpleHttpPostAuthRawBodyInternal(std::string url, int32_t timeout,
                                                      std::string rawBodyString,
                                                      ScriptTable headerLuaTable, OnText action) {
  const auto request = make<WebRequest>("POST", url);
  request->timeout = timeout;
  // Carries the reason out of the handler. A header that is refused ends the routine before
  // anything is sent, and the callback gets the reason as its text.
  std::string wrongHeader;
  try {
    for (auto& [name, value] : namedTexts(headerLuaTable)) request->setHeader(name, value);
  } catch (const std::invalid_argument& error) {
    wrongHeader = error.what();
  }
  if (!wrongHeader.empty()) co_return action(false, wrongHeader);
  request->setBody(rawBodyString);
  request->send();
  co_await request;
  // Decided by the error text, so that the callback gets either the answer or a reason that isn't
  // empty.
  const bool ok = request->errorText().empty();
  action(ok, ok ? request->text() : request->errorText());
}

// --- Files and pictures ---

void HTTPHelper::DownloadFileFromURL(
    const std::string& url,
    const Callback<void(bool, const std::optional<Bytes>&, int64_t, const std::string&)>& f) {
  // The two callbacks take the same values in a different order: the inner one has the data first,
  // the caller's has the flag first.
  start(DownloadFileFromURLImpl(url, [f](const std::optional<Bytes>& data, bool ok, int64_t code,
                                         const std::string& error) { f(ok, data, code, error); }));
}

Routine HTTPHelper::DownloadFileFromURLImpl(std::string url, OnFile action) {
  // The limit is read anew for each download, so a changed DOWNLOAD_FILE_TIMEOUT holds from the
  // next one on.
  const auto request = WebRequest::get(Extensions::MakeTimestampURL(url), DOWNLOAD_FILE_TIMEOUT);
  co_await request;
  if (request->succeeded()) co_return action(request->bytes(), true, request->status(), "");
  const std::string error = request->errorText();
  // Guarded, so that the event below is posted even when the callback throws.
  D::guarded([&] { action({}, false, request->status(), error); });
  EventPostManager::post("client_app_download_url_failed", {{"url", url}, {"error", error}});
}

Routine HTTPHelper::LoadTextureFromURL(std::string url, OnTexture action) {
  // Lives in the routine's frame, so the pointer given to loadPicture() stays valid while it
  // waits.
  WebPicture picture;
  co_await loadPicture(Extensions::MakeTimestampURL(url), &picture);
  action(picture.texture);
}

Routine HTTPHelper::LoadTextureFromURLCache(std::string url, OnTexture action) {
  // The address is used as it is, without MakeTimestampURL(): the kept files are named after it,
  // and another address on each call would never find them again.
  const auto request = make<WebRequest>("GET", url);
  const auto handler = make<CacheableDownloadHandlerTexture>(request);
  // The handler has to be in place before send().
  MotorWebRequestCachingExtensions::SetCacheable(request, handler);
  request->fromStranger = true;
  request->send();
  co_await request;
  if (request->errorText().empty()) {
    // Does the decoding beside the main thread first, so that texture() needn't do it in this
    // frame.
    co_await CacheableDownloadHandlerTexture::decode(handler);
    action(handler->texture());
  } else {
    D::LogError(request->errorText());
    action(nullptr);
  }
}

void HTTPHelper::onDestroyed() {
  // Both are static and would outlive the component, along with all that their functions hold. A
  // list that arrives later finds them empty, which is fine.
  m_ServerListDownloadOk = {};
  m_ServerListDownloadFailed = {};
}

void HTTPHelper::describe(Class<HTTPHelper>& c) {
  c.name("Kvrn.Engine.Network.HTTPHelper").base<Component>();
  c.field<&HTTPHelper::DOWNLOAD_FILE_TIMEOUT>();
  c.property<&HTTPHelper::CACHE_DIR>();
  c.fields<&HTTPHelper::m_ServerListDownloadOk, &HTTPHelper::m_ServerListDownloadFailed>();
  c.methods<&HTTPHelper::GetServerlist, &HTTPHelper::DownloadServerList, &HTTPHelper::SimpleHttpGet,
            &HTTPHelper::SimpleHttpGetImpl, &HTTPHelper::QASimpleHttpGet,
            &HTTPHelper::QASimpleHttpGetImpl, &HTTPHelper::SimpleHttpPost,
            &HTTPHelper::SimpleHttpPostImpl, &HTTPHelper::SimpleHttpPostHeaderRawBody,
            &HTTPHelper::DownloadFileFromURL, &HTTPHelper::LoadTextureFromURL,
            &HTTPHelper::LoadTextureFromURLCache>();
  // The methods of the other two topics are entered by their own source files; a new method
  // belongs in the list of its topic.
  describeNotices(c);
  describeUploads(c);
}

}  // namespace kvrn
