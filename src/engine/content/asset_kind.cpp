/*
 * Keeps one process-wide list of asset kinds, which static objects elsewhere fill at start-up and
 * lookups scan by the address of the class.
 */
#include "engine/content/asset_kind.h"

#include "engine/object/described_json.h"

namespace engine {

namespace {
// Created at first use, because a static object in another source file may call add before this
// file's statics exist.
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

AssetKind::Make readList(const ClassInfo& kind, const AssetFile& file) {
  const Ref<Object> list = kind.make();
  if (!file.content.empty()) {
    JsonReader().readFields(kind, list.get(), parseOwnJson(ByteView(file.content).text()));
  }
  return [list] { return list; };
}

}  // namespace engine
