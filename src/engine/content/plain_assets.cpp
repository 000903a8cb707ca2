/*
 * Describes the plain assets to the class system and registers how text files and the bundle
 * manifest are read. The registrations are initializers of static constants, so they run without a
 * call from elsewhere. The last three classes get a name and a base here, but no reader.
 */
#include "engine/content/plain_assets.h"

#include "engine/base/files.h"
#include "engine/content/asset_kind.h"

namespace engine {

// `bytes` keep the mark; each call makes a new string without it.
std::string TextAsset::text() const { return std::string(withoutMark(ByteView(bytes).text())); }

void TextAsset::describe(Class<TextAsset>& c) {
  c.name("TextAsset").base<Asset>();
  c.property<&TextAsset::text>();
  c.field<&TextAsset::bytes>();
}

static const bool knownText =
    AssetKind::add({.kind = &classOf<TextAsset>,
                    .extensions = {"txt", "bytes", "json", "xml", "csv", "lua"},
                    .read = [](AssetFile file) -> AssetKind::Make {
                      // The content moves into the closure and from there into the asset, which is
                      // why the closure is mutable and good for one call.
                      return [content = std::move(file.content)]() mutable {
                        auto asset = make<TextAsset>();
                        asset->bytes = std::move(content);
                        return asset;
                      };
                    }});

std::vector<std::string> BundleManifest::allDependencies(const std::string& bundle) const {
  auto found = dependencies.find(bundle);
  return found == dependencies.end() ? std::vector<std::string>() : found->second;
}

static const bool knownManifest =
    AssetKind::add({.kind = &classOf<BundleManifest>, .read = &readList<BundleManifest>});

void BundleManifest::describe(Class<BundleManifest>& c) {
  c.name("BundleManifest").base<Asset>();
  c.fields<&BundleManifest::dependencies, &BundleManifest::digests>();
  c.method<&BundleManifest::allDependencies>();
}

void ComputeShader::describe(Class<ComputeShader>& c) { c.name("ComputeShader").base<Asset>(); }
void GuiSkin::describe(Class<GuiSkin>& c) { c.name("GuiSkin").base<Asset>(); }
void PhysicsMaterial::describe(Class<PhysicsMaterial>& c) {
  c.name("PhysicsMaterial").base<Asset>();
}

}  // namespace engine
