// One request to a web server, or for a file of the device.
//
//   auto request = WebRequest::get(address, 10);
//   co_await request;
//   if (request->succeeded()) use(request->text());
//
// Keep a reference: with the last one the request is aborted. One that a script has sent lives
// until it is done. Results show at the start of a frame.
#pragma once

#include "engine/object/operation.h"
#include "engine/web/download_handler.h"
#include "engine/web/transfer.h"

namespace engine {

class Texture2D;
struct Picture;

class WebRequest final : public Operation {
 public:
  static void describe(Class<WebRequest>& c);

  // Any method; GET, HEAD, POST and PUT are the usual ones. Throws for an empty one. Addresses that
  // begin with "file://" or "/" name a file as it is written, and are done when send() returns.
  WebRequest(const std::string& method, std::string address);
  ~WebRequest() override;

  // --- Before it is sent ---
  // Raw bytes. Their type is application/octet-stream unless a header says otherwise.
  void setBody(ByteView body);
  void setForm(const NamedTexts& fields);      // URL-encoded
  void setParts(std::vector<FormPart> parts);  // a multipart form
  // Takes the place of one with that name. Throws for characters that could forge a request.
  void setHeader(const std::string& name, const std::string& value);
  // For the whole request, in seconds of the engine's clock; 0 for none. A minute in which nothing
  // at all moves ends every request. While 64 others run, a request waits for its turn, and its
  // time begins then.
  int timeout = 0;
  // Refuses everything but https and this machine: for scripts, content, reports and lists of
  // servers.
  bool secureOnly = false;
  // For addresses that other players give. Refuses files outside the application's own folders, and
  // has a queue of its own, of 32 at once: silent servers don't hold up the game's own requests.
  // A body of more than a megabyte fails while others of the kind leave it too little memory.
  bool fromStranger = false;
  // In bytes; more is a network error. Who wants a picture sets `largestPicture`. Bodies that go to
  // a file or a handler have no limit.
  int64_t largestBody = Transfer::generousBody;
  static constexpr int64_t largestPicture = 32 << 20;
  void setHandler(DownloadHandler* handler);
  void saveTo(DownloadFile file);

  void send();
  // One that fetches the address, and is under way.
  static Ref<WebRequest> get(const std::string& address, int timeout = 0);
  static Ref<WebRequest> getSecure(const std::string& address, int timeout = 0);  // secureOnly
  // Done at once, with a network error. Harmless when it is done already.
  void abort();
  // Finishes it without any frame, and without waiting for its turn; false when that took too many
  // seconds, which aborts it.
  bool waitBlocking(float limit);

  // --- What came of it ---
  const std::string& address() const { return address_; }  // as given
  bool networkError() const { return networkError_; }      // there is no whole answer
  bool httpError() const { return isDone() && !networkError_ && status_ >= 400; }
  int64_t status() const { return status_; }  // 0 without an answer
  bool succeeded() const { return isDone() && !networkError_ && status_ == 200; }
  const std::string& errorText() const { return errorText_; }  // "" when there is neither error
  std::string header(std::string_view name) const;  // in any letter case; "" when there is none
  int64_t received() const { return received_; }    // bytes of the body so far
  // The whole body, error pages too.
  const Bytes& bytes();
  // The same without a copy, and only once. Not for requests with a handler.
  Bytes takeBytes() { return std::move(body_); }
  std::string text();
  // A new texture from a PNG or JPEG file; none when the body is no picture, or is too large.
  Ref<Texture2D> texture();
  // The same for any thread. A few bytes of one colour can be a picture of any size, so that one
  // from the web has a limit of its own: 16 million pixels. One of more than 4 million, which no
  // screen shows, is shrunk to that.
  static std::optional<Picture> decodePicture(const Bytes& file);

  // Once in each frame.
  static void lookAtAll();

  // The root certificates to trust, a file; "" for the system's.
  static inline std::string rootCertificates;

 private:
  void onDestroy() override { abort(); }
  void readFile();
  void look();
  bool give(const Bytes& bytes);
  void fail(const std::string& error);
  void complete();
  void end(bool success);

  std::string address_;
  Transfer::Order order_;               // until it is sent
  std::shared_ptr<Transfer> transfer_;  // once sent
  Ref<DownloadHandler> handler_;
  Ref<WebRequest> self_;  // while it runs for a script
  bool started_ = false;  // it is no longer waiting for its turn
  double startedAt_ = 0, movedAt_ = 0;
  int64_t traffic_ = 0;

  int64_t status_ = 0, received_ = 0;
  NamedTexts headers_;
  Bytes body_;
  bool networkError_ = false;
  std::string errorText_;
};

}  // namespace engine
