/*
 * Registers a reader for mp4 assets that keeps the file's bytes undecoded in a VideoClip, shared
 * by pointer so that players can stream from them without a copy.
 */
#include "engine/video/video_clip.h"

#include "engine/content/asset_kind.h"

namespace engine {

namespace {

AssetKind::Make read(AssetFile file) {
  auto bytes = std::make_shared<const Bytes>(std::move(file.content));
  return [bytes] {
    auto clip = make<VideoClip>();
    clip->file = bytes;
    return clip;
  };
}

const bool known =
    AssetKind::add({.kind = &classOf<VideoClip>, .extensions = {"mp4"}, .read = &read});

}  // namespace

void VideoClip::describe(Class<VideoClip>& c) { c.name("VideoClip").base<Asset>(); }

}  // namespace engine
