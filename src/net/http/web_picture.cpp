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

Ref<PromiseOf<Texture2D>> decodeTexture(Bytes file) {
  auto promise = make<PromiseOf<Texture2D>>();
  auto picture = std::make_shared<std::optional<Picture>>();
  workers().runThen(
      [file = std::move(file), picture] {
        if (std::cmp_less_equal(file.size(), WebRequest::largestPicture)) {
          *picture = decodePicture(file);
        }
        return picture->has_value();
      },
      [promise, picture](bool isPicture) {
        promise->Resolve(isPicture ? shownTexture(make<Texture2D>(std::move(**picture))) : nullptr);
      });
  return promise;
}

Routine loadPicture(std::string address, WebPicture* result) {
  const auto request = make<WebRequest>("GET", address);
  request->timeout = HTTPHelper::DOWNLOAD_FILE_TIMEOUT;
  request->largestBody = WebRequest::largestPicture;
  request->send();
  co_await request;
  result->error = request->errorText();
  if (result->error.empty()) result->texture = co_await decodeTexture(request->bytes());
}

}  // namespace kvrn
