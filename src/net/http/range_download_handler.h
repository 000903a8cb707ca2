// Downloads that go on where an earlier one broke off. What has come is kept in a chunk file until
// the caller removes it.
//
//   auto request = make<WebRequest>("GET", url);
//   auto handler = make<RangeDownloadHandler>(request, size);  // asks for what is missing
//   request->send();
//   co_await request;
//   if (handler->IsFileSizeFit(size)) use(request->bytes());
#pragma once

#include "engine/web/web_request.h"

namespace kvrn {

using namespace engine;

class RangeDownloadHandler final : public DownloadHandler {
 public:
  static void describe(Class<RangeDownloadHandler>& c);
  // Becomes the request's handler. A file that is as large as the whole is begun anew.
  RangeDownloadHandler(const Ref<WebRequest>& www, int32_t totalLength);

  static std::string GetCachePath(const std::string& url);  // without suffix
  static inline const std::string kDataSufix = "_d";

  // What fails is logged, and counts as no file.
  int64_t GetCacheFileLength(const std::string& url);
  bool IsFileSizeFit(int32_t size);
  void RemoveCacheFile(const std::string& url);

  // Tells that an earlier download goes on, once.
  void PostPartialDownloadEvent();

  // The whole file. Throws before the end of the download.
  std::optional<Bytes> getData() override;
  bool receiveData(const Bytes& data, int dataLength) override;
  // A whole answer without a byte replaces the file as well.
  void completeContent() override;
  float getProgress() override;
  int64_t GetProgressLength() const { return _progressLength; }
  void dispose() override;

 private:
  void SafeCheckCachedFile(const std::string& dataPath, int64_t totalLength);
  bool CheckSupportPartialDownload();
  void RemoveLocalFile();
  void PostPartialDownloadEventInternal();

  const std::string url_;
  File m_Stream;
  int64_t _cachedLength = 0;    // when the handler was made
  int64_t _progressLength = 0;  // 0 once the file is closed
  const int64_t _totalLength;   // of the whole, as the caller knows it
  bool _eventPosted = false;
  bool _checkSupportPartialDownload = false;  // the answer's beginning has been looked at
};

class MotorWebRueqestRangeExtension {
 public:
  static void describe(Class<MotorWebRueqestRangeExtension>& c);
  static void SetRangeHandler(const Ref<WebRequest>& www, const Ref<RangeDownloadHandler>& handler);
};

}  // namespace kvrn
