#include "net/http/web_picture.h"

#include "engine/frame/routine.h"
#include "engine/frame/workers.h"
#include "engine/render/textures/texture.h"
#include "engine/web/web_request.h"
#include "net/http/http_helper.h"

namespace kvrn {

Ref<Texture2D> shownTexture(Ref<Texture2D> texture) {
  texture->wrap = TextureWrap::Clamp;
  texture->readable = false;
  return texture;
}

Ref<PromiseOf<Texture2D>> textureFrom(std::function<std::optional<Picture>()> read) {
  auto promise = make<PromiseOf<Texture2D>>();
  auto picture = std::make_shared<std::optional<Picture>>();
  slowWorkers().runThen(
      [read = std::move(read), picture] {
        *picture = read();
        return picture->has_value();
      },
      [promise, picture](bool isPicture) {
        promise->Resolve(isPicture ? shownTexture(make<Texture2D>(std::move(**picture))) : nullptr);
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
  const auto texture =
      textureFrom([file = request->bytes()] { return WebRequest::decodePicture(file); });
  result->texture = co_await texture;
}

}  // namespace kvrn
