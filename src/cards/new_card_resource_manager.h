// The textures of all cards, in categories that are loaded as a whole.
//
// "Front_1/card_1" is a texture of the category "Front_1"; names without a category belong to
// "Default", or else to "Addtion". What a category lacks comes from "Default", if need be without
// the colour at its end ("_R").
#pragma once

#include "engine/frame/routine.h"
#include "engine/render/textures/texture.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// A category and the names of its textures.
struct CardData {
  static void describe(Class<CardData>& c);
  std::string resourcePath;
  std::vector<std::string> resourceNames;
};

class CardDataList final : public Asset {
 public:
  static void describe(Class<CardDataList>& c);
  std::vector<CardData> list;
};

enum class LoadStatus : int32_t { NotLoad, Loading, Loaded };

class NewCardResourceManager final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<NewCardResourceManager>& c);
  NewCardResourceManager();

  // The one in the scene; none when it has none.
  static NewCardResourceManager* Instance();

  Ref<CardDataList> _CardDataList;

  void RegisterAllTextures();
  void LoadRegisterTextures(const std::string& category);
  using Answer = Callback<void(const std::string& guid, const Ref<Texture>& texture)>;
  // Hands back the identifier with the texture, at once when that is there already.
  void GetTextureAsync(const std::string& textureName, const std::string& guid,
                       const Answer& action);
  void RemoveCategory(const std::string& category);

  // The effects that show cards.
  void RegisterExtraResource();
  void LoadExtraResource();

  LoadStatus GetLoadStatus(const std::string& category);
  float GetLoadingProcess();
  bool IsAllResourceLoadDone();
  Routine LoadAllResource();

 private:
  struct Category {
    std::vector<std::string> names;  // each once
    LoadStatus status = LoadStatus::NotLoad;
    uint32_t number;  // a category that is registered anew is another one
    std::map<std::string, Ref<Texture>> textures;
    std::map<std::string, std::vector<Callback<void(const Ref<Texture>&)>>> callbacks;

    bool has(const std::string& name) const {
      return std::find(names.begin(), names.end(), name) != names.end();
    }
  };
  friend Routine loadTextures(Ref<NewCardResourceManager> self, std::string category,
                              std::vector<std::string> names);
  friend Routine loadExtra(Ref<NewCardResourceManager> self);

  void RegisterTexturesLuaTableRuntime();
  void RegisterTextures(const std::string& category, const std::vector<std::string>& textures);
  Routine LoadTextureInternal(const std::string& category,
                              const std::vector<std::string>& textures);
  Routine LoadExtraResourceInternal();
  void TriggerCallback(const std::string& category, const std::string& textureName,
                       const Ref<Texture>& texture);
  std::string GetTexturePath(const std::string& textureName);
  std::string TryParseCategory(const std::string& textureName);
  std::string TryParseNewTextureName(const std::string& category, const std::string& textureName);
  bool IsDefaultCategory(const std::string& textureName);
  void AddToCallBack(const std::string& category, const std::string& textureName,
                     const std::string& guid, const Answer& action);
  Category* find(const std::string& category);

  static inline Ref<NewCardResourceManager> _instance;

  std::map<std::string, Category> categories_;
  uint32_t registered_ = 0;
  std::optional<LoadStatus> extraStatus_;  // none until it is registered
  int32_t _currentLoadCount = 0, _totalLoadCount = 0;
};

}  // namespace kvrn
