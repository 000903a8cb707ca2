#include "engine/content/asset_kind.h"

namespace engine {

namespace {
std::vector<AssetKind>& kinds() {
  static std::vector<AssetKind> kinds;
  return kinds;
}
}  // namespace

bool AssetKind::add(AssetKind kind) {
  kinds().push_back(std::move(kind));
  return true;
}

const AssetKind* AssetKind::find(const ClassInfo& kind) {
  for (auto& known : kinds()) {
    if (&known.kind() == &kind) return &known;
  }
  return nullptr;
}

const std::vector<AssetKind>& AssetKind::all() { return kinds(); }

}  // namespace engine
