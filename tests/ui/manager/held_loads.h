// Loads of assets that a test lets go when it wants.
#pragma once

#include "resources/resource_manager.h"

namespace kvrn {

struct HeldLoads {
  struct Load {
    std::string path;
    Value owner;
    Ref<Promise> promise;
  };
  std::vector<Load> all;
  std::vector<std::string> released;

  HeldLoads() {
    // The replacements capture this, so the object must stay where it was built while loads can
    // still be asked for. Nothing finishes until a test settles the promise.
    hotfix<& ResourceManager::GetAssetOfKind> =
        [this](ResourceManager*, const ClassInfo*, const std::string& path, const Value& owner) {
          all.push_back({path, owner, make<Promise>()});
          return all.back().promise;
        };
    hotfix<& ResourceManager::DestroyOrCancelAsset> =
        [this](ResourceManager*, const std::string& path, const Value& owner) {
          released.push_back(path + " of " + owner.toText());
        };
  }
  Promise& of(const std::string& path) {
    // The oldest load of a path is found; a repeated one has to be taken from the list by its
    // index.
    for (auto& load : all) {
      if (load.path == path) return *load.promise;
    }
    throw std::runtime_error("nobody has asked for " + path);
  }
};

}  // namespace kvrn
