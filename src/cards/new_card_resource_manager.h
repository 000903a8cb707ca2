// The textures of all cards.
#pragma once

#include "engine/render/texture.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class NewCardResourceManager final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<NewCardResourceManager>& c);
  NewCardResourceManager();

  // The one in the scene; none when it has none.
  static NewCardResourceManager* Instance();

  // Hands back the identifier with the texture, at once when that is there already.
  void GetTextureAsync(
      const std::string& textureName, const std::string& guid,
      const Callback<void(const std::string& guid, const Ref<Texture>& texture)>& action);

 private:
  static inline Ref<NewCardResourceManager> _instance;
};

}  // namespace kvrn
