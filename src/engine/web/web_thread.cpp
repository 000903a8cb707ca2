/*
 * Runs web transfers with libcurl on one thread. A Transfer waits in one of two queues, moves to
 * `incoming_` when its queue has room, and becomes an Exchange once the thread picks it up. The
 * callbacks then pass headers and body on to the Transfer, and ended() either follows a redirect
 * with the same Exchange or gives the place in the queue back and ends the Transfer. The mutex
 * guards the queues and `incoming_`; the exchanges belong to the thread alone.
 */
#include "engine/web/web_thread.h"

#include <curl/curl.h>
#include <signal.h>

#include <deque>

#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "engine/base/threads.h"
#include "engine/frame/frame.h"
#include "engine/web/host_names.h"

namespace engine {
namespace {

// Ten are followed; the eleventh ends the transfer with an error.
constexpr int mostRedirects = 10;

// Transfers that wait for one another.
struct Queue {
  int mostAtOnce;                                   // each takes a file handle or several
  std::deque<std::shared_ptr<Transfer>> waiting{};  // for their turn
  int started = 0;                                  // and not yet ended
};

// Makes a deleter of a C function. The pointer's type is deduced at the call, so that curl_free,
// which takes void*, can own a char*.
template <auto Free>
struct Freer {
  template <class T>
  void operator()(T* t) const {
    Free(t);
  }
};
template <class T, auto Free>
using Held = std::unique_ptr<T, Freer<Free>>;

class WebThread {
 public:
  static WebThread& get() {
    static WebThread thread;
    return thread;
  }
  // Once there is work for it, until the program ends.
  static inline std::atomic<bool> running = false;

  void add(std::shared_ptr<Transfer> transfer) {
    {
      // stop() sets the flag under the same lock, so whatever gets into a queue here is there
      // before the thread goes through the queues for the last time.
      std::lock_guard lock(mutex_);
      if (!stopping_) {
        Queue& queue = queueOf(*transfer);
        queue.waiting.push_back(transfer);
        letIn(queue);
      }
    }
    if (stopping_) transfer->end("the program is ending");
    wake();
  }
  void startAtOnce(const std::shared_ptr<Transfer>& transfer) {
    {
      std::lock_guard lock(mutex_);
      // One that has already been let in is left alone, or it would be counted and run twice. The
      // limit isn't asked: a 65th can run.
      if (!stopping_ && std::erase(queueOf(*transfer).waiting, transfer) > 0) letIn(transfer);
    }
    wake();
  }
  // libcurl remembers a wakeup that comes while nobody polls, so one sent between the thread's
  // look at the lists and its poll isn't lost.
  void wake() { curl_multi_wakeup(multi_.get()); }

  void stop() {
    running = false;
    {
      std::lock_guard lock(mutex_);
      stopping_ = true;
    }
    wake();
    thread_.join();
  }

 private:
  // One transfer and what libcurl needs for it.
  struct Exchange {
    explicit Exchange(std::shared_ptr<Transfer> transfer) : transfer(std::move(transfer)) {}

    std::shared_ptr<Transfer> transfer;
    std::string method;
    // Redirects only turn these off: the body when the request becomes a GET, the secrets when it
    // goes to another host or port.
    bool sendsBody = false, sendsSecrets = true;
    int redirects = 0;

    NamedTexts headers;  // of the answer that is coming in
    bool begun = false;  // its body, and not that of a redirect
    bool paused = false;
    std::string failure;  // what went wrong on our side
    char error[CURL_ERROR_SIZE] = "";

    // This and the lists are declared before `easy` and so destroyed after it, because the handle
    // points to them without owning them.
    Held<CURLU, curl_url_cleanup> url{curl_url()};
    Held<curl_slist, curl_slist_free_all> sent, planted;
    Held<CURL, curl_easy_cleanup> easy{curl_easy_init()};
    Held<curl_mime, curl_mime_free> form;

    std::string part(CURLUPart which, unsigned flags = 0) const;  // of the address
    bool setAddress(const std::string& address);
    void prepare();
    bool begin();
    bool isRedirect() const;
  };

  WebThread() {
    // Before the destructor of this object is known, so that it runs first.
    curl_global_init(CURL_GLOBAL_DEFAULT);
    multi_.reset(curl_multi_init());
    thread_ = Thread([this] { run(); });
    running = true;
  }
  ~WebThread() { stop(); }

  void run();
  Queue& queueOf(const Transfer& transfer) { return queues_[transfer.order.fromStranger]; }
  // With the mutex held.
  void letIn(std::shared_ptr<Transfer> transfer) {
    transfer->started = true;
    ++queueOf(*transfer).started;
    incoming_.push_back(std::move(transfer));
  }
  void letIn(Queue& queue) {
    while (queue.started < queue.mostAtOnce && !queue.waiting.empty()) {
      auto next = std::move(queue.waiting.front());
      queue.waiting.pop_front();
      letIn(std::move(next));
    }
  }
  void start(std::shared_ptr<Transfer> transfer);
  void end(Transfer& transfer, const std::string& error);
  void ended(Exchange& exchange, CURLcode code);

  static size_t onHeader(char* text, size_t, size_t length, void* exchange);
  static size_t onBody(char* bytes, size_t, size_t length, void* exchange);
  static size_t onRead(char* to, size_t, size_t length, void* exchange);
  static int onProgress(void* exchange, curl_off_t, curl_off_t received, curl_off_t,
                        curl_off_t sent);

  Held<CURLM, curl_multi_cleanup> multi_;
  std::mutex mutex_;
  Queue queues_[2] = {{64}, {32}};                   // the game's own, and strangers'
  std::vector<std::shared_ptr<Transfer>> incoming_;  // started, not yet seen by the thread
  std::atomic<bool> stopping_ = false;
  // Held by pointer, since libcurl keeps the address of each one, which must not change when the
  // vector grows.
  std::vector<std::unique_ptr<Exchange>> exchanges_;  // of the thread itself
  Thread thread_;
};

const FrameStep joinWebThread(
    Phase::ShutDown,
    [] {
      if (WebThread::running) WebThread::get().stop();
    },
    shut_down_order::Web);

void WebThread::run() {
  // Writing to a server that has closed the connection must not end the process.
  sigset_t pipe;
  // Blocking it for this thread is enough, because the signal goes to the thread that writes.
  sigemptyset(&pipe);
  sigaddset(&pipe, SIGPIPE);
  pthread_sigmask(SIG_BLOCK, &pipe, nullptr);

  while (!stopping_) {
    std::vector<std::shared_ptr<Transfer>> incoming;
    {
      std::lock_guard lock(mutex_);
      for (Queue& queue : queues_) {
        std::erase_if(queue.waiting, [](auto& transfer) { return transfer->ended(); });
      }
      // Taken out under the lock and started without it: start() may call end(), which locks the
      // mutex again and may add to `incoming_`.
      incoming.swap(incoming_);
    }
    for (auto& transfer : incoming) start(transfer);

    for (size_t i = exchanges_.size(); i-- > 0;) {
      Exchange& exchange = *exchanges_[i];
      if (exchange.transfer->ended()) {
        // With a code other than CURLE_OK, ended() neither follows a redirect nor begins the body.
        ended(exchange, CURLE_ABORTED_BY_CALLBACK);
      } else if (exchange.paused && !exchange.transfer->isFull()) {
        // Cleared before the call, since libcurl may deliver the held piece from inside it, and
        // onBody() may pause again.
        exchange.paused = false;
        curl_easy_pause(exchange.easy.get(), CURLPAUSE_CONT);
      }
    }

    int count = 0;
    curl_multi_perform(multi_.get(), &count);
    while (CURLMsg* message = curl_multi_info_read(multi_.get(), &count)) {
      Exchange* exchange = nullptr;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &exchange);
      ended(*exchange, message->data.result);
    }
    curl_multi_poll(multi_.get(), nullptr, 0, 1000, nullptr);
  }
  // The exchanges go first, because ending them can still move waiting transfers into `incoming_`.
  while (!exchanges_.empty()) {
    exchanges_.back()->failure = "the program is ending";
    ended(*exchanges_.back(), CURLE_ABORTED_BY_CALLBACK);
  }
  // Not through end(), which could add to this list while it is walked. No lock is needed: add()
  // and startAtOnce() leave the lists alone once `stopping_` is set.
  for (auto& transfer : incoming_) transfer->end("the program is ending");
  for (Queue& queue : queues_) {
    for (auto& transfer : queue.waiting) transfer->end("the program is ending");
  }
}

// The next one may start.
void WebThread::end(Transfer& transfer, const std::string& error) {
  {
    // Released before transfer.end(), so that whatever this calls may take the mutex itself.
    std::lock_guard lock(mutex_);
    Queue& queue = queueOf(transfer);
    --queue.started;
    letIn(queue);
  }
  transfer.end(error);
}

void WebThread::start(std::shared_ptr<Transfer> transfer) {
  auto exchange = std::make_unique<Exchange>(transfer);
  if (exchange->setAddress(transfer->order.address)) {
    exchange->prepare();
    curl_multi_add_handle(multi_.get(), exchange->easy.get());
    exchanges_.push_back(std::move(exchange));
  } else {
    end(*transfer, exchange->failure);
  }
}

std::string WebThread::Exchange::part(CURLUPart which, unsigned flags) const {
  char* text = nullptr;
  curl_url_get(url.get(), which, &text, flags);
  Held<char, curl_free> held(text);
  return text ? text : "";
}

// Takes an address, or one relative to the last, and refuses what may not be asked. Every redirect
// passes here.
bool WebThread::Exchange::setAddress(const std::string& address) {
  // Both are read before curl_url_set() replaces the address. For the first address they are still
  // blank.
  bool wasSecure = part(CURLUPART_SCHEME) == "https";
  std::string lastHost = part(CURLUPART_HOST) + ":" + part(CURLUPART_PORT);
  // A relative address is resolved against the last one: "z" after "/x/y" gives "/x/z". Unknown
  // schemes pass here and get their own message below.
  CURLUcode bad = curl_url_set(url.get(), CURLUPART_URL, address.c_str(),
                               CURLU_URLENCODE | CURLU_NON_SUPPORT_SCHEME);
  std::string scheme = part(CURLUPART_SCHEME), host = part(CURLUPART_HOST);
  if (host.starts_with('[')) host = host.substr(1, host.size() - 2);
  if (bad) {
    failure = std::string("not an address: ") + curl_url_strerror(bad);
  } else if (scheme != "http" && scheme != "https") {
    failure = "only http and https are allowed";
  } else if (wasSecure && scheme != "https") {
    failure = "redirected from https to http";
  } else if (transfer->order.secureOnly && scheme != "https" && !isLoopback(host)) {
    failure = "only https is allowed";
  } else if (!isPlanted(host) && !mayReach(host)) {
    failure = host + " is not on this machine";
  }
  // Without the count the first address, which has no last host, would lose its secrets; ended()
  // raises it before it calls this. Secrets once dropped stay dropped, even when a later redirect
  // leads back to the first host.
  if (redirects > 0 && part(CURLUPART_HOST) + ":" + part(CURLUPART_PORT) != lastHost) {
    sendsSecrets = false;
  }
  return failure.empty();
}

// Sets up the handle for the address in `url`, at first and after each redirect. Method and body
// come from the order the first time; later they are what ended() has made of them.
void WebThread::Exchange::prepare() {
  const Transfer::Order& order = transfer->order;
  CURL* curl = easy.get();
  if (redirects == 0) {
    method = order.method;
    sendsBody = order.sendsBody();
  }
  headers.clear();
  begun = false;
  *error = 0;

  // Forgets the options of the last address, and so the pointers to the lists and the form that
  // are replaced below.
  curl_easy_reset(curl);
  auto set = [curl](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
  set(CURLOPT_CURLU, url.get());
  set(CURLOPT_PRIVATE, this);
  set(CURLOPT_ERRORBUFFER, error);
  set(CURLOPT_NOSIGNAL, 1L);
  // The first of several addresses has half of it.
  set(CURLOPT_CONNECTTIMEOUT, Transfer::connectSeconds);
  // An entry reads host:port:address,address. libcurl matches the port too, so a default one must
  // be written out, as 443 for https.
  if (const std::string host = part(CURLUPART_HOST); isPlanted(host)) {
    const std::string port = part(CURLUPART_PORT, CURLU_DEFAULT_PORT);
    const std::string entry = host + ":" + port + ":" + join(resolve(host), ",");
    planted.reset(curl_slist_append(nullptr, entry.c_str()));
    set(CURLOPT_RESOLVE, planted.get());
  }
  set(CURLOPT_QUICK_EXIT, 1L);  // a slow name lookup holds nobody back
  set(CURLOPT_HEADERFUNCTION, onHeader);
  set(CURLOPT_HEADERDATA, this);
  set(CURLOPT_WRITEFUNCTION, onBody);
  set(CURLOPT_WRITEDATA, this);
  set(CURLOPT_XFERINFOFUNCTION, onProgress);
  set(CURLOPT_XFERINFODATA, this);
  set(CURLOPT_NOPROGRESS, 0L);
  if (order.endsInSilence) {
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, 60L);
  }
  if (!order.rootCertificates.empty()) set(CURLOPT_CAINFO, order.rootCertificates.c_str());

  // Chooses how the body is sent; the method's name is set separately below. HEAD needs NOBODY
  // too, or libcurl would wait for a body that doesn't come.
  if (!sendsBody) {
    if (method == "HEAD") set(CURLOPT_NOBODY, 1L);
  } else if (!order.parts.empty()) {
    form.reset(curl_mime_init(curl));
    for (const FormPart& part : order.parts) {
      curl_mimepart* made = curl_mime_addpart(form.get());
      curl_mime_name(made, part.name.c_str());
      curl_mime_data(made, reinterpret_cast<const char*>(part.bytes.data()), part.bytes.size());
      if (!part.fileName.empty()) curl_mime_filename(made, part.fileName.c_str());
      if (!part.type.empty()) curl_mime_type(made, part.type.c_str());
    }
    set(CURLOPT_MIMEPOST, form.get());
  } else if (order.content) {
    // A stream already sent before a redirect has reached its end, and seeking could fail until
    // its flags are cleared.
    order.content->clear();
    order.content->seekg(0, std::ios::end);
    auto length = static_cast<curl_off_t>(order.content->tellg());
    order.content->seekg(0);
    set(CURLOPT_UPLOAD, 1L);
    set(CURLOPT_INFILESIZE_LARGE, length);
    set(CURLOPT_READFUNCTION, onRead);
    set(CURLOPT_READDATA, this);
  } else {
    set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(order.body.size()));
    set(CURLOPT_POSTFIELDS,
        order.body.empty() ? "" : reinterpret_cast<const char*>(order.body.data()));
  }
  set(CURLOPT_CUSTOMREQUEST, method.c_str());

  // Nothing that libcurl would add by itself.
  curl_slist* list = curl_slist_append(nullptr, "Expect:");
  // A header without a value removes the type that libcurl would add to a posted body. A multipart
  // form keeps libcurl's, which names the boundary between its parts.
  if (order.parts.empty() && !findHeader(order.headers, "Content-Type")) {
    list = curl_slist_append(list, "Content-Type:");
  }
  for (auto& [name, value] : order.headers) {
    // These are meant for the host that was asked, so they are left out once a redirect has led
    // elsewhere.
    const bool isForHost = equalIgnoringCase(name, "Authorization") ||
                           equalIgnoringCase(name, "Cookie") || isSecret(name);
    if (isForHost && !sendsSecrets) continue;
    // They spoke of a body that a redirect has dropped.
    bool isOrphan = order.sendsBody() && !sendsBody && lowerInvariant(name).starts_with("content-");
    if (isOrphan) continue;
    // This is how libcurl is told to send a header without a value.
    list = curl_slist_append(list, (value.empty() ? name + ";" : name + ": " + value).c_str());
  }
  sent.reset(list);
  set(CURLOPT_HTTPHEADER, list);
}

// A 302 without a Location leads nowhere and counts as an ordinary answer, body included.
bool WebThread::Exchange::isRedirect() const {
  int64_t status = 0;
  curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
  bool redirects =
      status == 301 || status == 302 || status == 303 || status == 307 || status == 308;
  return redirects && findHeader(headers, "Location");
}

// The answer is no redirect: its headers show, its body counts.
bool WebThread::Exchange::begin() {
  // onBody() comes here with the first piece, ended() when no body came, so that an empty answer
  // shows its status and headers too. The Transfer is told once.
  if (begun) return true;
  begun = true;
  int64_t status = 0;
  curl_off_t length = -1;
  curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
  curl_easy_getinfo(easy.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
  // An exception must not pass through libcurl's C code, so its text is kept for ended().
  try {
    return transfer->begin(status, headers, length);
  } catch (const std::exception& error) {
    failure = error.what();
    return false;
  }
}

size_t WebThread::onHeader(char* text, size_t, size_t length, void* data) {
  auto& headers = static_cast<Exchange*>(data)->headers;
  std::string_view line(text, length);
  size_t colon = line.find(':');
  if (line.starts_with("HTTP/")) {
    headers.clear();  // another answer begins
  } else if (colon != std::string_view::npos) {
    headers.emplace_back(line.substr(0, colon), trim(line.substr(colon + 1)));
  }
  return length;
}

size_t WebThread::onBody(char* bytes, size_t, size_t length, void* data) {
  auto& exchange = *static_cast<Exchange*>(data);
  // The body of a redirect is dropped, but reported as taken: any less would fail the transfer
  // before ended() could follow it.
  if (!exchange.begun && exchange.isRedirect()) return length;
  if (!exchange.begin()) return 0;
  // Asked before a byte is taken, because libcurl brings the whole piece again after a pause.
  if (exchange.transfer->isFull()) {
    exchange.paused = true;
    return CURL_WRITEFUNC_PAUSE;
  }
  try {
    return exchange.transfer->write({bytes, length}) ? length : 0;
  } catch (const std::exception& error) {
    exchange.failure = error.what();
    return 0;
  }
}

size_t WebThread::onRead(char* to, size_t, size_t length, void* data) {
  std::istream& content = *static_cast<Exchange*>(data)->transfer->order.content;
  // Reading up to the end sets the fail flag too, so only bad() tells of an error. A count of 0
  // ends the upload.
  content.read(to, static_cast<std::streamsize>(length));
  return content.bad() ? CURL_READFUNC_ABORT : static_cast<size_t>(content.gcount());
}

int WebThread::onProgress(void* data, curl_off_t, curl_off_t received, curl_off_t,
                          curl_off_t sent) {
  static_cast<Exchange*>(data)->transfer->traffic = received + sent;
  return 0;
}

void WebThread::ended(Exchange& exchange, CURLcode code) {
  curl_multi_remove_handle(multi_.get(), exchange.easy.get());
  if (code == CURLE_OK && exchange.isRedirect()) {
    int64_t status = 0;
    curl_easy_getinfo(exchange.easy.get(), CURLINFO_RESPONSE_CODE, &status);
    std::string target = *findHeader(exchange.headers, "Location");
    if (++exchange.redirects > mostRedirects) {
      exchange.failure = "too many redirects";
    } else if (exchange.setAddress(target)) {
      // 303 turns everything but HEAD into GET, 301 and 302 only POST. A PUT that meets a 302
      // stays a PUT; 307 and 308 keep method and body.
      bool becomesGet =
          status == 303 ? exchange.method != "HEAD" : status < 303 && exchange.method == "POST";
      if (becomesGet) {
        exchange.method = "GET";
        exchange.sendsBody = false;
      }
      exchange.prepare();
      curl_multi_add_handle(multi_.get(), exchange.easy.get());
      return;
    }
  } else if (code == CURLE_OK) {
    exchange.begin();
  }
  // Our own reason goes first, since libcurl reports a callback's refusal only as a failed write.
  std::string error = exchange.failure;
  if (error.empty() && code != CURLE_OK) {
    error = *exchange.error ? exchange.error : curl_easy_strerror(code);
  }
  // A reference of its own, because the next line destroys the exchange.
  auto transfer = exchange.transfer;
  std::erase_if(exchanges_, [&](auto& other) { return other.get() == &exchange; });
  end(*transfer, error);
}

}  // namespace

void runOnWebThread(std::shared_ptr<Transfer> transfer) {
  WebThread::get().add(std::move(transfer));
}

void startAtOnce(const std::shared_ptr<Transfer>& transfer) {
  WebThread::get().startAtOnce(transfer);
}

void wakeWebThread() {
  if (WebThread::running) WebThread::get().wake();
}

}  // namespace engine
