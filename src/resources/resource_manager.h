// The one entrance through which assets are asked for and given back, by path and owner.
#pragma once

#include "engine/object/value.h"

namespace kvrn {

using namespace engine;

class ResourceManager {
 public:
  static ResourceManager& Instance() {
    static ResourceManager instance;
    return instance;
  }

  // None as long as no content is connected.
  template <class T>
  Ref<T> GetAssetSync(const std::string&, const Value&) {
    return {};
  }
  void DestroyOrCancelAsset(const std::string&, const Value&) {}
};

}  // namespace kvrn
