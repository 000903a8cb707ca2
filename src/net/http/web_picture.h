// Pictures from web addresses and files, read beside the main thread.
#pragma once

#include <functional>

#include "engine/frame/promise.h"

namespace engine {
class Routine;
class Texture2D;
class WebRequest;
struct Picture;
}  // namespace engine

namespace kvrn {

using namespace engine;

// What a texture from outside is like: its edges don't repeat, and nobody reads its pixels.
Ref<Texture2D> shownTexture(Ref<Texture2D> texture);
// Of the picture that `read` answers, on a thread of its own; none when there is none.
Ref<PromiseOf<Texture2D>> textureFrom(std::function<std::optional<Picture>()> read);

// One that has been sent. The address may be any player's.
Ref<WebRequest> requestPicture(const std::string& address);

struct WebPicture {
  std::string error;  // of the request; "" when it went well
  Ref<Texture2D> texture;
};
// The result has to live as long as the routine.
Routine loadPicture(std::string address, WebPicture* result);

}  // namespace kvrn
