// Components that remember an asset for the object they are on.
#pragma once

#include "engine/render/material.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// One asset that somebody has taken for the object. Its end gives nothing back; who took it does.
class GameObjectAsset : public Component {
 public:
  static void describe(Class<GameObjectAsset>& c);

  // In place of an earlier one, which stays taken.
  void AddAsset(const std::string& path, const Value& owner);
  void RemoveAsset();

  std::string path;
  Value owner;
};

// The material that an image began with.
class MaterialAsset : public Component {
 public:
  static void describe(Class<MaterialAsset>& c);

  Ref<Material> Asset;
};

// An asset for one region.
struct VariantData {
  static void describe(Class<VariantData>& c);

  std::string channelName;  // the region's
  std::string path;
};

}  // namespace kvrn
