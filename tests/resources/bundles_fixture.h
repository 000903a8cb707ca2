// Content for the tests of the loaders, packed on the spot.
#pragma once

#include <gtest/gtest.h>

#include "engine/base/folders.h"
#include "engine/base/json.h"
#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "engine/content/plain_assets.h"
#include "resources/resource_manager_asset_bundle.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {

struct Bundles : testing::Test {
  CapturedLog log;
  TestClock clock;
  ResourceManagerAssetBundle& loader = ResourceManagerAssetBundle::Instance();

  Bundles() { folders.streamingAssets = temporaryFolder(); }

  // See packer.h. An asset "assets/a.txt" that the routes lack is looked for in the bundle
  // "assets/a.txt.assetbundle".
  void pack(const Json& list, const std::vector<AssetBundleRef>& routes = {}) {
    packBundles(list, "", folders.streamingAssets + "/assetbundles");
    Bundle* bundle = Bundle::open(folders.streamingAssets + "/assetbundles/assetbundles");
    auto data = make<AssetBundleRouteData>();
    data->list = routes;
    loader.Initialize(*bundle->load<BundleManifest>("AssetBundleManifest"),
                      std::make_shared<AssetBundleRoute>(*data));
    bundle->close(true);
  }

  // One text in a bundle of its own for each letter; what follows it are those that it needs.
  void packTexts(const std::vector<std::string>& texts) {
    Json list = Json::object();
    for (auto& text : texts) {
      Json& content = list[bundle(text[0])];
      content["assets"][0] = {{"name", asset(text[0])}, {"content", text}};
      content["dependencies"] = Json::array();
      for (char other : text.substr(1)) content["dependencies"].push_back(bundle(other));
    }
    pack(list);
  }
  static std::string asset(char text) { return std::string("assets/") + text + ".txt"; }
  static std::string bundle(char text) { return asset(text) + ".assetbundle"; }
  static bool isOpen(char text) { return findAsset<TextAsset>(asset(text)); }

  Ref<PromiseOf<TextAsset>> get(char text, const Value& owner) {
    return loader.GetAssetBundleAsset(classOf<TextAsset>(), asset(text), asset(text), owner)
        .as<PromiseOf<TextAsset>>();
  }
  void release(char text, const Value& owner) { loader.DestroyAssetBundle(asset(text), owner); }
  // All that is held, by whoever.
  void releaseAll() {
    for (auto& [name, references] : loader.GetReferenceDict()) {
      for (auto& reference : references) {
        loader.DestroyAssetBundle(name.substr(0, name.rfind('.')), reference.owner, true);
      }
    }
  }
  void step(int frames = 5) { clock.step(0.01, frames); }
};

}  // namespace kvrn
