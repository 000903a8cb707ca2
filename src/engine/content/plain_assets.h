// Assets without behaviour.
#pragma once

#include "engine/base/bytes.h"
#include "engine/object/asset.h"

namespace engine {

// A file as it is.
class TextAsset final : public Asset {
 public:
  static void describe(Class<TextAsset>& c);

  Bytes bytes;
  // Without the UTF-8 mark.
  std::string text() const;
};

// Which bundle needs which others. It stands in the bundle "assetbundles" under the name
// "AssetBundleManifest".
class BundleManifest final : public Asset {
 public:
  static void describe(Class<BundleManifest>& c);

  // All that a bundle needs, directly or not, in the written order. Empty for an unknown name.
  std::vector<std::string> allDependencies(const std::string& bundle) const;

  std::map<std::string, std::vector<std::string>> dependencies;
  // The MD5 of each bundle: whatever changes in the content changes the manifest, too.
  std::map<std::string, std::string> digests;
};

// Kinds that content may name. Nothing draws or plays them.
class ComputeShader final : public Asset {
 public:
  static void describe(Class<ComputeShader>& c);
};
class GuiSkin final : public Asset {
 public:
  static void describe(Class<GuiSkin>& c);
};
class PhysicsMaterial final : public Asset {
 public:
  static void describe(Class<PhysicsMaterial>& c);
};

}  // namespace engine
