/*
 * Loads textures from web addresses for the asset manager, with or without files on the device.
 * BrandNewLoadAsset starts the virtual LoadTexture, so both loaders share the way in and differ
 * only in that routine. Each routine ends in report, which gives the caller either a texture or a
 * reason. The loader with files tries its folder first, asks the server when that yields no
 * picture, and keeps what could be unpacked. A picture and its address lie in two files, which
 * isKept, keep and TryCleanWebTexturesCache have to treat as a pair.
 */
#include "net/http/web_texture_loader.h"

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/text.h"
#include "engine/frame/promise.h"
#include "engine/frame/routine.h"
#include "engine/render/textures/texture.h"
#include "engine/web/web_request.h"
#include "net/http/web_picture.h"
#include "platform/event_post_manager.h"
#include "resources/resource_exceptions.h"

namespace kvrn {

namespace {

std::string cacheFolder() { return folders.temporaryCache + "/cache_other_texture"; }

std::string fileIn(const std::string& folder, const std::string& url) {
  return folder + "/" + std::to_string(textHash(url, 5381, true));
}

// Without a texture, `missing` says why when the request doesn't.
void report(IResourceLoadFinish* caller, const std::string& url, const WebPicture& picture,
            const std::string& missing) {
  // The request's own error comes first; `missing` is for a download that went well but gave no
  // picture.
  const Failure failure = picture.texture
                              ? Failure()
                              : WWWAssetException(picture.error.empty() ? missing : picture.error);
  caller->OnResourceLoadFinish(url, picture.texture, failure);
}

}  // namespace

void WebTextureLoader::BrandNewLoadAsset(const ClassInfo&, const std::string& path,
                                         const Value& param, IResourceLoadFinish& caller) {
  // The routine holds a bare pointer to the caller, which has to live until OnResourceLoadFinish.
  runRoutine(LoadTexture(path, param, &caller));
}

Ref<Object> WebTextureLoader::BrandNewLoadAssetSync(const ClassInfo&, const std::string& path,
                                                    const Value&) {
  throw std::logic_error("not implemented: pictures from the web take time: " + path);
}

void WebTextureLoader::DestroyAsset(const Ref<Object>& asset) {
  if (asset) destroy(asset);
}

void WebTextureLoader::WritePlayfabEvent(const Value& playfabKeyObj, const std::string& url,
                                         bool success, const std::string& reason) {
  // No event name, no event. The reason is left out of the body when it is empty.
  if (playfabKeyObj.text().empty()) return;
  Dict body{{"url", url}, {"success", success}};
  if (!reason.empty()) body.set("reason", reason);
  EventPostManager::post(playfabKeyObj.text(), std::move(body));
}

Routine WebTextureLoader::LoadTexture(std::string url, Value param, IResourceLoadFinish* caller) {
  WebPicture picture;
  co_await loadPicture(url, &picture);
  // The event tells of the request alone: a page that is no picture is a success here, while the
  // caller hears a failure.
  WritePlayfabEvent(param, url, picture.error.empty(), picture.error);
  report(caller, url, picture, "texture2D == null");
}

void WebTextureLoader::describe(Class<WebTextureLoader>& c) {
  c.name("WebTextureLoader");
  c.property<&Singleton<WebTextureLoader>::Instance>("Instance");
}

// --- With files on the device ---

namespace {

constexpr const char* kAddress = "_url";

// Scripts put pictures there, too, and say no address.
bool isKept(const std::string& path, const std::string& url) {
  // Starts out equal, so that a picture without an address file counts as kept.
  std::string address = url;
  D::guarded([&] {
    if (fileExists(path + kAddress)) address = readText(path + kAddress);
  });
  return fileExists(path) && address == url;
}

void keep(const std::string& path, const std::string& url, const Bytes& file) {
  D::guarded([&] {
    makeFolder(cacheFolder());
    if (fileExists(path) && !isKept(path, url)) {
      // Another's, and copies that were made of it.
      for (const std::string& old : listFiles(cacheFolder())) {
        // The dot keeps neighbours apart: for "123", "123.small" goes and "1234" stays. "123_url"
        // stays too and is overwritten below.
        if (old == path || old.starts_with(path + ".")) deleteFile(old);
      }
    }
    // The address goes first. If writing ends between the two, there is no picture and isKept says
    // no; the other way round, a picture without its address would pass for any address with this
    // hash.
    cacheFile(path + kAddress, url);
    cacheFile(path, file);
  });
}

}  // namespace

Routine AssetWebRequestDiskCacheTextureLoader::LoadTexture(std::string url, Value param,
                                                           IResourceLoadFinish* caller) {
  const std::string path = GetLocalFilePath(url);
  WebPicture picture;
  Ref<PromiseOf<Texture2D>> texture;
  // A kept file sends no request, and so no event either.
  if (isKept(path, url)) {
    texture = textureFrom([path] { return readBytes(path); });
    picture.texture = co_await texture;
  }
  // Also reached when the kept file could not be unpacked; a good download then replaces it.
  if (!picture.texture) {
    const auto request = requestPicture(url);
    co_await request;
    const std::string error = request->errorText();
    WritePlayfabEvent(param, url, error.empty(), error);
    if (error.empty()) {
      // What is no picture is such as the login page of a hotel.
      texture = textureFrom([file = request->takeBytes()] { return file; },
                            [path, url](const Bytes& file) { keep(path, url, file); });
      picture.texture = co_await texture;
    } else {
      picture.error = "fail to locate disk cache: " + url + " error: " + error;
    }
  }
  report(caller, url, picture, "local texture == null: " + url);
}

std::string AssetWebRequestDiskCacheTextureLoader::GetLocalFilePath(const std::string& url) {
  return fileIn(cacheFolder(), url);
}

// The same hash as GetLocalFilePath in another folder, which neither isKept nor the cleaning looks
// into.
std::string AssetWebRequestDiskCacheTextureLoader::GetBitmojiLocalFilePath(const std::string& url) {
  return fileIn(folders.temporaryCache + "/cache_web_texture", url);
}

void AssetWebRequestDiskCacheTextureLoader::SaveSafeByteToDisk(const std::string& path,
                                                               const Bytes& bytes) {
  D::guarded([&] {
    makeFolder(path.substr(0, path.rfind('/')));
    // Empty bytes leave a file that is already there as it was.
    if (!bytes.empty()) replaceFile(ownPath(path), bytes);
  });
}

// Once a file goes over the limit, it and all pictures after it are deleted, even those that would
// still fit. With a limit of 100 and sizes 60, 50 and 10, the sum is 60, then 110, and stays
// there: only the first is kept.
void AssetWebRequestDiskCacheTextureLoader::TryCleanWebTexturesCache(int32_t fileSize) {
  try {
    if (!folderExists(cacheFolder())) return;
    int64_t kept = 0;
    for (const std::string& path : listFiles(cacheFolder())) {
      // Address files aren't counted; each goes together with its picture.
      if (path.ends_with(kAddress)) continue;
      // The parameter hides the function of the same name, hence the namespace.
      if (kept <= fileSize) kept += static_cast<int64_t>(engine::fileSize(path));
      if (kept <= fileSize) continue;
      deleteFile(path);
      deleteFile(path + kAddress);
    }
  } catch (const std::exception& error) {
    D::LogWarning(error.what());
  }
}

void AssetWebRequestDiskCacheTextureLoader::describe(
    Class<AssetWebRequestDiskCacheTextureLoader>& c) {
  c.name("AssetWebRequestDiskCacheTextureLoader").base<WebTextureLoader>();
  c.property<&Singleton<AssetWebRequestDiskCacheTextureLoader>::Instance>("Instance");
  c.methods<&AssetWebRequestDiskCacheTextureLoader::GetLocalFilePath,
            &AssetWebRequestDiskCacheTextureLoader::GetBitmojiLocalFilePath,
            &AssetWebRequestDiskCacheTextureLoader::SaveSafeByteToDisk,
            &AssetWebRequestDiskCacheTextureLoader::TryCleanWebTexturesCache>();
}

}  // namespace kvrn
