// Which atlas holds a sprite.
#pragma once

#include <unordered_map>

#include "engine/frame/promise.h"
#include "engine/object/asset.h"

namespace kvrn {

using namespace engine;

// The content's own table.
class SpriteAtlasMapAsset final : public Asset {
 public:
  static void describe(Class<SpriteAtlasMapAsset>& c);

  struct PathName {
    static void describe(Class<PathName>& c);
    std::string name;  // of the sprite
    std::string path;  // of its atlas
  };
  std::vector<PathName> map;

  // Made of the list at the first use. The first entry of a name counts; others are logged.
  using Atlases = std::unordered_map<std::string, std::string>;
  const Atlases& Path2NameMap();
  void setPath2NameMap(const Atlases& atlases);  // writes the list

 private:
  std::optional<Atlases> m_path2NameMap;
};

class AtlasCacheManager final : public Object {
 public:
  static void describe(Class<AtlasCacheManager>& c);

  static AtlasCacheManager* Instance();

  // To be awaited before anybody asks. After a failure the table is the one from before.
  Ref<Promise> LoadSpritePathMapNew();
  // "" for an unknown name, which is logged when wanted.
  std::string GetSpritePath(const std::string& spriteName, bool isShowError) const;

 private:
  SpriteAtlasMapAsset::Atlases sprite2PathDict;
};

}  // namespace kvrn
