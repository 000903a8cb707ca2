// Pictures from web addresses and files, decoded beside the main thread.
#pragma once

#include "engine/base/bytes.h"
#include "engine/frame/promise.h"

namespace engine {
class Routine;
class Texture2D;
}  // namespace engine

namespace kvrn {

using namespace engine;

// What a texture from outside is like: its edges don't repeat, and nobody reads its pixels.
Ref<Texture2D> shownTexture(Ref<Texture2D> texture);

// None for bytes that are no PNG or JPEG file, or too many.
Ref<PromiseOf<Texture2D>> decodeTexture(Bytes file);

struct WebPicture {
  std::string error;  // of the request; "" when it went well
  Ref<Texture2D> texture;
};
// The result has to live as long as the routine.
Routine loadPicture(std::string address, WebPicture* result);

}  // namespace kvrn
