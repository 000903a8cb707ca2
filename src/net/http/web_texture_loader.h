// Bring the textures of web addresses to the asset manager. The loader's parameter is the name of a
// client event that tells how the download went; "" for none.
#pragma once

#include "core/singleton.h"
#include "resources/resource_manager_asset.h"

namespace engine {
class Routine;
}

namespace kvrn {

// Asks the server every time.
class WebTextureLoader : public Object, public IResourceLoader, public Singleton<WebTextureLoader> {
 public:
  static void describe(Class<WebTextureLoader>& c);

  void BrandNewLoadAsset(const ClassInfo& kind, const std::string& path, const Value& param,
                         IResourceLoadFinish& caller) override;
  Ref<Object> BrandNewLoadAssetSync(const ClassInfo& kind, const std::string& path,
                                    const Value& param) override;
  void DestroyAsset(const Ref<Object>& asset) override;

 protected:
  virtual Routine LoadTexture(std::string url, Value param, IResourceLoadFinish* caller);
  static void WritePlayfabEvent(const Value& playfabKeyObj, const std::string& url, bool success,
                                const std::string& reason);
};

// Keeps the file on the device, and asks the server only once. The file's name is a short hash, and
// players can find a picture with the hash of another's: the address stands in a file beside it.
class AssetWebRequestDiskCacheTextureLoader final
    : public WebTextureLoader,
      public Singleton<AssetWebRequestDiskCacheTextureLoader> {
 public:
  static void describe(Class<AssetWebRequestDiskCacheTextureLoader>& c);
  using Singleton<AssetWebRequestDiskCacheTextureLoader>::Instance;

  std::string GetLocalFilePath(const std::string& url);
  std::string GetBitmojiLocalFilePath(const std::string& url);
  void SaveSafeByteToDisk(const std::string& path, const Bytes& bytes);
  // Keeps the first files of the folder, as many as fit into that many bytes.
  void TryCleanWebTexturesCache(int32_t fileSize);

 private:
  Routine LoadTexture(std::string url, Value param, IResourceLoadFinish* caller) override;
};

}  // namespace kvrn
