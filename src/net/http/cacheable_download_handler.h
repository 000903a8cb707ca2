// Downloads that are kept on the device, so that the server need only say "unchanged".
//
//   auto request = make<WebRequest>("GET", url);
//   auto handler = make<CacheableDownloadHandler>(request);
//   MotorWebRequestCachingExtensions::SetCacheable(request, handler);
#pragma once

#include "engine/web/web_request.h"

namespace engine {
class Routine;
}

namespace kvrn {

using namespace engine;

// The name of an address's files: letters, digits, "+", "_" and "=".
std::string cacheKey(const std::string& url);

class CacheableDownloadHandler : public DownloadHandler {
 public:
  static void describe(Class<CacheableDownloadHandler>& c);
  explicit CacheableDownloadHandler(const Ref<WebRequest>& www);

  // --- The files ---
  // What was downloaded, and the tag that the server knows it by. What fails is logged and reads as
  // none.
  static std::string GetCachePath(const std::string& url);  // without suffix
  static std::optional<std::string> GetCacheEtag(const std::string& url);
  static std::optional<Bytes> LoadCache(const std::string& url);
  static void SaveCache(const std::string& url, const std::string& etag, const Bytes& datas);
  static inline const std::string kDataSufix = "_d", kEtagSufix = "_e";

  bool isDownloadDone() const { return isDownloadDone_; }

  // The new body, or the kept one when it is unchanged. Throws before the end of the download.
  std::optional<Bytes> getData() override;
  bool receiveData(const Bytes& data, int dataLength) override;
  void completeContent() override { isDownloadDone_ = true; }
  void dispose() override { m_Stream = Bytes(); }

 protected:
  // What getData() gives. New bytes are kept on the device once somebody says so.
  const std::optional<Bytes>& load();
  void keep();

  const std::string url_;
  int64_t largestBody_ = Transfer::generousBody;

 private:
  bool isDownloadDone_ = false;
  Bytes m_Stream;  // as received
  std::optional<Bytes> m_Buffer;
  std::string newTag_;  // of bytes that aren't kept yet
};

class CacheableDownloadHandlerTexture final : public CacheableDownloadHandler {
 public:
  static void describe(Class<CacheableDownloadHandlerTexture>& c);
  explicit CacheableDownloadHandlerTexture(const Ref<WebRequest>& www);

  std::optional<Bytes> getData() override { return load(); }
  // Always the same one; 1 x 1 when there is no picture.
  Ref<Texture2D> texture();
  // Makes it ready beside the main thread.
  static Routine decode(Ref<CacheableDownloadHandlerTexture> self);

 private:
  void take(const Ref<Texture2D>& texture);

  Ref<Texture2D> m_Texture;
};

class MotorWebRequestCachingExtensions {
 public:
  static void describe(Class<MotorWebRequestCachingExtensions>& c);
  static void SetCacheable(const Ref<WebRequest>& www,
                           const Ref<CacheableDownloadHandler>& handler);
};

}  // namespace kvrn
