// The kinds of assets that are more than stored fields in JSON.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/object/description.h"

namespace engine {

// An asset as its bundle holds it.
struct AssetFile {
  std::string name;  // "Assets/Card/Front.png"
  Bytes content;
};

// Made known by a static object beside the class:
//   static const bool known = AssetKind::add({.kind = &classOf<TextAsset>, .extensions = {"txt"},
//                                             .read = &readText});
struct AssetKind {
  const ClassInfo& (*kind)();
  // Files with such names are packed as this kind when nothing else is said.
  std::vector<std::string> extensions;

  // Turns the file into what the object is made of; may run on any thread. The function that it
  // answers makes the object, on the main thread. Both throw when the file is damaged. Without
  // this, the file holds the stored fields in JSON.
  using Make = std::function<Ref<Object>()>;
  Make (*read)(AssetFile file) = nullptr;

  // A further name that the asset is found by, written in its file.
  std::string (*title)(const AssetFile& file) = nullptr;
  // What the engine brings along; none for an unknown name. Assets of open bundles go first.
  Object* (*builtIn)(std::string_view name) = nullptr;

  // What is packed in place of the file, which may refer to others in its folder.
  Bytes (*pack)(ByteView file, const std::string& folder) = nullptr;

  static bool add(AssetKind kind);
  // None for kinds that are only stored fields.
  static const AssetKind* find(const ClassInfo& kind);
  static const std::vector<AssetKind>& all();
};

// `AssetKind::read` for large lists: stored fields in JSON that refer to nothing. The object is
// made where the file is read, beside the frames.
AssetKind::Make readList(const ClassInfo& kind, const AssetFile& file);
template <class T>
AssetKind::Make readList(AssetFile file) {
  return readList(classOf<T>(), file);
}

}  // namespace engine
