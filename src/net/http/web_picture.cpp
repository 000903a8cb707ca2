/*
 * Makes textures of picture files on worker threads. textureFrom reads a file and measures it: a
 * small one is unpacked at once, a large one gives its bytes back and joins a queue that runs one
 * at a time. The queue is touched only in the functions that runThen calls after the work, not in
 * the work itself. loadPicture puts a web request in front and hands its body over as the file.
 */
#include "net/http/web_picture.h"

#include <deque>

#include "engine/frame/routine.h"
#include "engine/frame/workers.h"
#include "engine/render/textures/texture.h"
#include "engine/web/web_request.h"
#include "net/http/http_helper.h"

namespace kvrn {

// The sizes are compared before the moves empty both. With pixels.size() at 4,000,000, a file of
// 300,000 bytes is kept as the source; one of 4,000,000 isn't.
Ref<Texture2D> shownTexture(Picture picture, Bytes file) {
  const bool isSmaller = file.size() < picture.pixels.size();
  auto texture = make<Texture2D>(std::move(picture));
  texture->wrap = TextureWrap::Clamp;
  texture->readable = false;
  if (isSmaller) {
    texture->setSource([file = std::make_shared<const Bytes>(std::move(file))] {
      return WebRequest::decodePicture(*file);
    });
  }
  return texture;
}

namespace {

// Large pictures are unpacked one after another: four at once would take half a gigabyte. The first
// one is under way. Small ones don't wait behind them.
std::deque<std::function<void()>>& largeOnes() {
  static auto& waiting = *new std::deque<std::function<void()>>;
  return waiting;
}

bool isLarge(const Bytes& file) {
  bool isLarge = false;
  decodePicture(file, [&](int64_t pixels) {
    // 2048 x 2048 is 4,194,304, exactly the limit, and still small; 2048 x 2049 is large.
    isLarge = pixels > 4 << 20;
    return false;
  });
  return isLarge;
}

}  // namespace

Ref<PromiseOf<Texture2D>> textureFrom(std::function<Bytes()> read,
                                      std::function<void(const Bytes&)> keep) {
  struct Result {
    std::function<Bytes()> read;
    Bytes file;
    bool isLarge = false;
    std::optional<Picture> picture;
  };
  auto promise = make<PromiseOf<Texture2D>>();
  auto result = std::make_shared<Result>();
  result->read = std::move(read);
  const auto unpack = [keep = std::move(keep), result] {
    result->picture = WebRequest::decodePicture(result->file);
    if (result->picture && keep) keep(result->file);
    return result->picture.has_value();
  };
  const auto resolve = [promise, result](bool isPicture) {
    promise->Resolve(isPicture ? shownTexture(std::move(*result->picture), std::move(result->file))
                               : nullptr);
  };
  const auto unpackNext = [unpack, resolve, result] {
    slowWorkers().runThen(
        [unpack, result] {
          result->file = result->read();
          return unpack();
        },
        [resolve](bool isPicture) {
          // The finished one leaves before the next starts, so that the front is again the one
          // under way.
          largeOnes().pop_front();
          if (!largeOnes().empty()) largeOnes().front()();
          resolve(isPicture);
        });
  };
  slowWorkers().runThen(
      [unpack, result] {
        result->file = result->read();
        result->isLarge = isLarge(result->file);
        if (!result->isLarge) return unpack();
        // Read again when its turn comes: thirty would take a gigabyte while they wait.
        result->file = Bytes();
        // Not a failure yet: the next function looks at isLarge before it looks at this answer.
        return false;
      },
      [unpackNext, resolve, result](bool isPicture) {
        if (!result->isLarge) return resolve(isPicture);
        largeOnes().push_back(unpackNext);
        // Alone in the queue, nothing is under way that would start it later.
        if (largeOnes().size() == 1) unpackNext();
      });
  return promise;
}

Ref<WebRequest> requestPicture(const std::string& address) {
  auto request = make<WebRequest>("GET", address);
  request->timeout = HTTPHelper::DOWNLOAD_FILE_TIMEOUT;
  request->largestBody = WebRequest::largestPicture;
  request->fromStranger = true;
  request->send();
  return request;
}

Routine loadPicture(std::string address, WebPicture* result) {
  const auto request = requestPicture(address);
  co_await request;
  result->error = request->errorText();
  if (!result->error.empty()) co_return;
  // A large picture is read twice, so each call answers a copy and the captured bytes stay.
  const auto texture = textureFrom([file = request->takeBytes()] { return file; });
  result->texture = co_await texture;
}

}  // namespace kvrn
