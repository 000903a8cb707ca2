// Videos that come in bundles.
#pragma once

#include <memory>

#include "engine/base/bytes.h"
#include "engine/object/asset.h"

namespace engine {

class VideoClip final : public Asset {
 public:
  static void describe(Class<VideoClip>& c);

  std::shared_ptr<const Bytes> file;
};

}  // namespace engine
