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

// Of a picture from outside: its edges don't repeat, and it keeps its file in place of its pixels.
Ref<Texture2D> shownTexture(Picture picture, Bytes file);
// Of the file that `read` answers, each time it is asked, on a thread of its own; none when it is
// no picture. One that is goes to `keep` before, on that thread.
Ref<PromiseOf<Texture2D>> textureFrom(std::function<Bytes()> read,
                                      std::function<void(const Bytes&)> keep = {});

// One that has been sent. The address may be any player's.
Ref<WebRequest> requestPicture(const std::string& address);

struct WebPicture {
  std::string error;  // of the request; "" when it went well
  Ref<Texture2D> texture;
};
// The result has to live as long as the routine.
Routine loadPicture(std::string address, WebPicture* result);

}  // namespace kvrn
