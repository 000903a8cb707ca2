#include "net/http/web_picture.h"

#include "engine/frame/routine.h"
#include "engine/frame/workers.h"
#include "engine/render/textures/texture.h"
#include "engine/web/web_request.h"
#include "net/http/http_helper.h"

namespace kvrn {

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

Ref<PromiseOf<Texture2D>> textureFrom(std::function<Bytes()> read,
                                      std::function<void(const Bytes&)> keep) {
  struct Result {
    Bytes file;
    std::optional<Picture> picture;
  };
  auto promise = make<PromiseOf<Texture2D>>();
  auto result = std::make_shared<Result>();
  slowWorkers().runThen(
      [read = std::move(read), keep = std::move(keep), result] {
        result->file = read();
        result->picture = WebRequest::decodePicture(result->file);
        if (result->picture && keep) keep(result->file);
        return result->picture.has_value();
      },
      [promise, result](bool isPicture) {
        promise->Resolve(isPicture
                             ? shownTexture(std::move(*result->picture), std::move(result->file))
                             : nullptr);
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
  const auto texture = textureFrom([file = request->bytes()] { return file; });
  result->texture = co_await texture;
}

}  // namespace kvrn
