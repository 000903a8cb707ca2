/*
 * Turns a prepared request into a Transfer and follows it until it ends. The setters fill order_,
 * and send moves it into the transfer, which the web thread then works on. In the Device phase
 * lookAtAll lets the running requests look: that takes the news, feeds the handler or body_,
 * checks the time limits and finishes in complete or fail. Both go through end, which takes the
 * request off the running list. Local files skip the web thread and are finished when send
 * returns.
 */
#include "engine/web/web_request.h"

#include <cmath>
#include <filesystem>

#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/render/textures/texture.h"
#include "engine/web/web_thread.h"

namespace engine {
namespace {

constexpr double longestSilence = 60;
constexpr float longestWait = 3600;

// Those that wait for an answer, in the order in which they were sent.
std::vector<WebRequest*>& running() {
  // Holds plain pointers, so end and the destructor must take a request out. The list itself is
  // never freed and can still be used while static objects are destroyed.
  static auto& requests = *new std::vector<WebRequest*>;
  return requests;
}

// A word as HTTP allows it for methods and names.
bool isToken(const std::string& text) {
  // "GET" passes; "GET /" fails for its space and its slash, and an empty text fails too.
  return !text.empty() && std::all_of(text.begin(), text.end(), [](unsigned char c) {
    return c > ' ' && c < 127 && !std::strchr("()<>@,;:\\\"/[]?={}", c);
  });
}

}  // namespace

WebRequest::WebRequest(const std::string& method, std::string address)
    : address_(std::move(address)) {
  if (!isToken(method)) throw std::invalid_argument("a web request needs a method");
  order_.method = upperInvariant(method);
  order_.address = address_;
}

WebRequest::~WebRequest() {
  std::erase(running(), this);
  if (transfer_) transfer_->end("aborted");
  if (!handler_) return;
  handler_->request_ = nullptr;
  guarded({}, [this] { handler_->dispose(); });
}

void WebRequest::setBody(ByteView body) {
  order_.body = body.copy();
  order_.hasBody = true;
  if (!findHeader(order_.headers, "Content-Type")) {
    setHeader("Content-Type", "application/octet-stream");
  }
}

void WebRequest::setForm(const NamedTexts& fields) {
  std::vector<std::string> texts;
  for (auto& [name, value] : fields) texts.push_back(urlEscape(name) + "=" + urlEscape(value));
  // Must come before setBody, which would otherwise fill in its own default type.
  if (!findHeader(order_.headers, "Content-Type")) {
    setHeader("Content-Type", "application/x-www-form-urlencoded");
  }
  setBody(join(texts, "&"));
}

void WebRequest::setParts(std::vector<FormPart> parts) { order_.parts = std::move(parts); }

void WebRequest::setHeader(const std::string& name, const std::string& value) {
  // A line break in a value would begin another header, so control characters are refused, tabs
  // included.
  bool isClean =
      std::none_of(value.begin(), value.end(), [](unsigned char c) { return c < ' ' || c == 127; });
  if (!isToken(name) || !isClean) {
    throw std::invalid_argument("a header with characters that are not allowed");
  }
  std::erase_if(order_.headers, [&](auto& held) { return equalIgnoringCase(held.first, name); });
  order_.headers.emplace_back(name, value);
}

void WebRequest::setHandler(DownloadHandler* handler) {
  if (handler_) handler_->request_ = nullptr;
  handler_ = handler;
  if (handler) handler->request_ = this;
}

void WebRequest::saveTo(DownloadFile file) { order_.file = std::move(file); }

void WebRequest::send() {
  if (transfer_) throw std::logic_error("the request has been sent before");
  // These settings are copied now, so changing them after send has no effect on the transfer. The
  // timeout, in contrast, is read at each look.
  order_.inPieces = handler_ != nullptr;
  order_.secureOnly = secureOnly;
  order_.fromStranger = fromStranger;
  order_.largestBody = largestBody;
  order_.rootCertificates = rootCertificates;
  if (order_.method == "POST" || order_.method == "PUT") order_.hasBody = true;
  transfer_ = std::make_shared<Transfer>(std::move(order_));
  if (address_.starts_with("/") || address_.starts_with("file://")) {
    readFile();
  } else {
    running().push_back(this);
    runOnWebThread(transfer_);
    started_ = transfer_->started;
    startedAt_ = movedAt_ = clock().realTime();
  }
}

static Ref<WebRequest> sent(const std::string& address, int timeout, bool secureOnly) {
  auto request = make<WebRequest>("GET", address);
  request->timeout = timeout;
  request->secureOnly = secureOnly;
  request->send();
  return request;
}

Ref<WebRequest> WebRequest::get(const std::string& address, int timeout) {
  return sent(address, timeout, false);
}

Ref<WebRequest> WebRequest::getSecure(const std::string& address, int timeout) {
  return sent(address, timeout, true);
}

void WebRequest::readFile() {
  std::string path = address_.substr(address_.starts_with("/") ? 0 : strlen("file://"));
  try {
    const bool onlyHead = transfer_->order.method == "HEAD";
    if (!onlyHead && transfer_->order.method != "GET") throw FileError("a file can only be read");
    if (fromStranger) ownPath(path);
    // A device such as /dev/zero never ends.
    std::error_code none;
    const bool isThere = std::filesystem::is_regular_file(path, none);
    const bool isKept = transfer_->order.file.path.empty() && !handler_;
    // Only a body that stays in memory is limited, not one for a download file or a handler.
    const int64_t most = isKept ? largestBody : INT64_MAX;
    const Bytes bytes = isThere && !onlyHead ? readBytes(path, most) : Bytes();
    NamedTexts headers;
    if (isThere) headers = {{"Content-Length", std::to_string(fileSize(path))}};
    // A file that isn't there looks like a server's 404, so complete handles it as an HTTP error
    // and not as a network error.
    transfer_->begin(isThere ? 200 : 404, headers, static_cast<int64_t>(bytes.size()));
    transfer_->write(bytes);
    transfer_->end();
  } catch (const std::exception& error) {
    transfer_->end(error.what());
  }
  look();
}

void WebRequest::abort() {
  if (transfer_) fail("aborted");
}

// True says that the request is over, not that it went well; false that the limit ran out, which
// fails the request. An unsent request is sent first.
bool WebRequest::waitBlocking(float limit) {
  if (!transfer_) send();
  // Brings infinity, and NaN as well, to 3600 and a negative limit to 0, all before the conversion
  // to whole milliseconds.
  limit = std::max(0.f, std::min(longestWait, limit));
  auto until = std::chrono::steady_clock::now() +
               std::chrono::milliseconds(static_cast<int64_t>(limit * 1000));
  if (!isDone() && !transfer_->started) startAtOnce(transfer_);
  while (!isDone()) {
    if (!transfer_->wait(until)) {
      fail("no answer in time");
      return false;
    }
    look();
  }
  return true;
}

// Takes over what has come since the last look.
void WebRequest::look() {
  if (isDone()) return;
  Transfer::Answer news = transfer_->take();
  status_ = news.status;
  headers_ = std::move(news.headers);
  received_ = news.received;
  if (!handler_) {
    body_ = std::move(news.body);
  } else if (!news.body.empty() && !give(news.body)) {
    return fail("the body was refused");
  }
  if (isDone()) return;  // aborted by its handler

  if (news.done) return news.error.empty() ? complete() : fail(news.error);
  float share = handler_ ? handler_->getProgress() : -1;
  // 500 of 2000 bytes give 0.25. With neither a handler's figure nor a length, the share stays
  // negative.
  if (share < 0 && news.length > 0) share = static_cast<float>(received_) / news.length;
  setProgress(share);

  double now = clock().realTime();
  // Until the transfer has started, each look sets both times to now, so waiting for its turn
  // counts neither towards the timeout nor as silence.
  if (!std::exchange(started_, transfer_->started)) startedAt_ = movedAt_ = now;
  if (int64_t traffic = transfer_->traffic; std::exchange(traffic_, traffic) != traffic) {
    movedAt_ = now;
  }
  // A timeout of 0 or less sets no limit; the 60 seconds of silence apply regardless.
  if (timeout > 0 && now - startedAt_ >= timeout) return fail("the request timed out");
  if (now - movedAt_ >= longestSilence) return fail("the connection is silent");
}

bool WebRequest::give(const Bytes& bytes) {
  // Stays false when the handler throws, which thus counts as a refusal.
  bool goesOn = false;
  guarded(this, [&] { goesOn = handler_->receiveData(bytes, static_cast<int>(bytes.size())); });
  return goesOn;
}

void WebRequest::complete() {
  if (handler_) guarded(this, [this] { handler_->completeContent(); });
  if (isDone()) return;
  if (status_ >= 400) errorText_ = "HTTP status " + std::to_string(status_);
  end(status_ < 400);
}

void WebRequest::fail(const std::string& error) {
  if (isDone()) return;
  transfer_->end(error);
  networkError_ = true;
  errorText_ = error;
  end(false);
}

void WebRequest::end(bool success) {
  // self_ may be the last reference; the local keeps the request alive until finish has returned.
  const auto self = std::exchange(self_, nullptr);
  std::erase(running(), this);
  finish(success);
}

std::string WebRequest::header(std::string_view name) const {
  const std::string* value = findHeader(headers_, name);
  return value ? *value : "";
}

const Bytes& WebRequest::bytes() {
  // With a handler the body was never kept here, so its data is fetched at each call and replaces
  // body_, which earlier returned references see.
  if (handler_) body_ = handler_->getData().value_or(Bytes());
  return body_;
}

Ref<Texture2D> WebRequest::texture() {
  auto picture = decodePicture(bytes());
  return picture ? make<Texture2D>(std::move(*picture)) : nullptr;
}

std::optional<Picture> WebRequest::decodePicture(const Bytes& file) {
  constexpr int64_t mostPixels = 16'000'000, mostKept = 4 << 20;
  if (std::cmp_greater(file.size(), largestPicture)) return {};
  // Large ones one after another: four at once would take half a gigabyte.
  static std::mutex large;
  std::unique_lock turn(large, std::defer_lock);
  // The callback refuses more than 16,000,000 pixels. Above 4,194,304 it takes the lock, which is
  // then held until the function returns, shrinking included.
  auto picture = engine::decodePicture(file, [&](int64_t pixels) {
    if (pixels > mostPixels) return false;
    if (pixels > mostKept) turn.lock();
    return true;
  });
  if (!picture) return {};
  // Both sides shrink by the root: 4000 x 3000 is 12,000,000 pixels, the share sqrt(4,194,304 /
  // 12,000,000) = 0.591, the result 2364 x 1773.
  const double share = std::sqrt(double{mostKept} / picture->width / picture->height);
  if (share >= 1) return picture;
  return shrunk(*picture, static_cast<int>(picture->width * share),
                static_cast<int>(picture->height * share));
}

std::string WebRequest::text() { return std::string(withoutMark(ByteView(bytes()).text())); }

void WebRequest::lookAtAll() {
  // A copy, because a look that ends a request erases it from running(). The references also keep
  // each one alive until its turn, and one that has ended meanwhile returns from look at once.
  std::vector<Ref<WebRequest>> requests(running().begin(), running().end());
  for (auto& request : requests) {
    if (request) guarded(request.get(), [&] { request->look(); });
  }
}

namespace {
const FrameStep lookAtRequests(Phase::Device, &WebRequest::lookAtAll, device_order::Requests);
}

void WebRequest::describe(Class<WebRequest>& c) {
  c.name("WebRequest").base<Operation>();
  c.constructor<std::string, std::string>();
  c.method<[](WebRequest& self, const Bytes& body) { self.setBody(body); }>("setBody");
  c.method<[](WebRequest& self, const Dict& fields) {
    NamedTexts texts;
    for (auto& [name, value] : fields) texts.emplace_back(name, value.toText());
    self.setForm(texts);
  }>("setForm");
  c.methods<&WebRequest::setParts, &WebRequest::setHeader>();
  c.fields<&WebRequest::timeout, &WebRequest::secureOnly, &WebRequest::fromStranger,
           &WebRequest::largestBody, &WebRequest::largestPicture>();
  c.method<&WebRequest::setHandler>();
  c.method<[](WebRequest& self, const std::string& path, bool append, bool keepPartial) {
     if (fileExists(path)) ownPath(path);
     self.saveTo({path, append, keepPartial});
   }>("saveTo")
      .defaults({false, false});
  c.method<[](WebRequest& self) {
    self.send();
    // A sent request holds itself, so the caller may drop it while it runs; end lets go. One that
    // is already done must not, since end has run and nothing would release it.
    if (!self.isDone()) self.self_ = &self;
  }>("send");
  c.methods<&WebRequest::abort, &WebRequest::waitBlocking>();
  c.property<&WebRequest::address>();
  c.property<&WebRequest::networkError>();
  c.property<&WebRequest::httpError>();
  c.property<&WebRequest::status>();
  c.property<&WebRequest::errorText>();
  c.method<&WebRequest::header>();
  c.property<&WebRequest::received>();
  c.methods<&WebRequest::bytes, &WebRequest::text, &WebRequest::texture>();
}

void FormPart::describe(Class<FormPart>& c) {
  c.name("FormPart");
  c.fields<&FormPart::name, &FormPart::fileName, &FormPart::type, &FormPart::bytes>();
}

}  // namespace engine
