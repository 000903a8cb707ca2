/*
 * Keeps downloaded bodies on disk with the server's Etag, so that an unchanged one need not be
 * sent again. SetCacheable puts the stored tag into the request, so it has to come before sending.
 * receiveData gathers the answer; once the download is done, load takes the body from the disk for
 * status 304 or from the gathered bytes for 200, and keep has a new one written by a worker. The
 * picture handler decodes first: take calls keep for a good picture and otherwise removes the
 * stored files.
 */
#include "net/http/cacheable_download_handler.h"

#include "core/logger.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/hash.h"
#include "engine/base/text.h"
#include "engine/frame/routine.h"
#include "engine/frame/workers.h"
#include "engine/render/textures/texture.h"
#include "net/http/web_picture.h"

namespace kvrn {

std::string cacheKey(const std::string& url) {
  // The digest gives long addresses a short name of fixed length. Base64 may contain "/", which
  // would start a subfolder; "_" is not in its standard alphabet, so different digests stay
  // different.
  return replaceAll(base64(digest(DigestKind::Sha1, url)), "/", "_");
}

CacheableDownloadHandler::CacheableDownloadHandler(const Ref<WebRequest>& www)
    : url_(www->address()) {}

// --- The files ---

std::string CacheableDownloadHandler::GetCachePath(const std::string& url) {
  const std::string folder = folders.temporaryCache + "/WebCache/";
  makeFolder(folder);
  return folder + cacheKey(url);
}

std::optional<std::string> CacheableDownloadHandler::GetCacheEtag(const std::string& url) {
  std::optional<std::string> tag;
  D::guarded([&] {
    const std::string path = GetCachePath(url);
    // Both must be there: a tag alone could bring a 304, which has no body, and leave nothing to
    // show.
    if (fileExists(path + kEtagSufix) && fileExists(path + kDataSufix)) {
      tag = readText(path + kEtagSufix);
    }
  });
  return tag;
}

std::optional<Bytes> CacheableDownloadHandler::LoadCache(const std::string& url) {
  std::optional<Bytes> data;
  D::guarded([&] { data = readBytes(GetCachePath(url) + kDataSufix); });
  return data;
}

void CacheableDownloadHandler::SaveCache(const std::string& url, const std::string& etag,
                                         const Bytes& datas) {
  // Without a tag, the server could not be asked whether the body is still current.
  if (url.empty() || etag.empty() || datas.empty()) return;
  static std::mutex one;  // the two files belong together
  std::lock_guard lock(one);
  D::guarded([&] {
    const std::string path = GetCachePath(url);
    // In this order: a tag never stands for an older body.
    replaceFile(path + kDataSufix, datas);
    cacheFile(path + kEtagSufix, etag);
  });
}

// --- While the request runs ---

bool CacheableDownloadHandler::receiveData(const Bytes& data, int dataLength) {
  // Tested before adding, and the limit itself is allowed: with 90 bytes held and a limit of 100,
  // 10 more pass and 11 are refused.
  if (std::cmp_greater(m_Stream.size() + dataLength, largestBody_)) return false;
  m_Stream.insert(m_Stream.end(), data.begin(), data.begin() + dataLength);
  return true;
}

std::optional<Bytes> CacheableDownloadHandler::getData() {
  load();
  keep();
  return m_Buffer;
}

const std::optional<Bytes>& CacheableDownloadHandler::load() {
  if (!isDownloadDone_) throw std::logic_error("Downloading is not completed. " + url_);
  // Once filled, m_Buffer serves the later calls. A status other than 304 and 200 leaves it empty.
  if (!m_Buffer && request()) {
    if (request()->status() == 304) m_Buffer = LoadCache(url_);
    if (request()->status() == 200) {
      m_Buffer = std::move(m_Stream);
      newTag_ = request()->header("Etag");
    }
    m_Stream = Bytes();
  }
  return m_Buffer;
}

// The storage takes its time, and many pictures may come in one frame.
void CacheableDownloadHandler::keep() {
  // load sets newTag_ together with m_Buffer, so there is a body to copy below. The exchange
  // empties the tag, and a second call writes nothing.
  if (newTag_.empty()) return;
  // The worker gets copies, as the handler may be gone by the time it runs.
  slowWorkers().run([url = url_, tag = std::exchange(newTag_, ""), data = *m_Buffer] {
    SaveCache(url, tag, data);
  });
}

void CacheableDownloadHandler::describe(Class<CacheableDownloadHandler>& c) {
  c.name("CacheableDownloadHandler").base<DownloadHandler>();
  c.constructor<Ref<WebRequest>>();
  c.methods<&CacheableDownloadHandler::GetCachePath, &CacheableDownloadHandler::GetCacheEtag,
            &CacheableDownloadHandler::LoadCache, &CacheableDownloadHandler::SaveCache>();
  c.property<&CacheableDownloadHandler::isDownloadDone>();
  c.method<&CacheableDownloadHandler::getData>("GetData");
  c.method<&CacheableDownloadHandler::receiveData>("ReceiveData");
  c.method<&CacheableDownloadHandler::completeContent>("CompleteContent");
  c.method<&CacheableDownloadHandler::dispose>("Dispose");
}

// --- Pictures ---

CacheableDownloadHandlerTexture::CacheableDownloadHandlerTexture(const Ref<WebRequest>& www)
    : CacheableDownloadHandler(www) {
  largestBody_ = WebRequest::largestPicture;
}

Ref<Texture2D> CacheableDownloadHandlerTexture::texture() {
  if (!m_Texture) {
    const Bytes file = load().value_or(Bytes());
    auto picture = WebRequest::decodePicture(file);
    take(picture ? shownTexture(std::move(*picture), file) : nullptr);
  }
  return m_Texture;
}

Routine CacheableDownloadHandlerTexture::decode(Ref<CacheableDownloadHandlerTexture> self) {
  // `self` is held by value, which keeps the handler alive across the co_await.
  const auto texture = textureFrom([file = self->load().value_or(Bytes())] { return file; });
  self->take(co_await texture);
}

void CacheableDownloadHandlerTexture::take(const Ref<Texture2D>& texture) {
  m_Texture = texture;
  if (m_Texture) return keep();
  // An empty texture takes the place of the picture, so texture() gives no null and does not
  // decode again.
  m_Texture = make<Texture2D>();
  D::LogException(std::runtime_error("no picture: " + url_));
  // Kept, it would be shown for as long as the server calls it unchanged.
  D::guarded([&] {
    // The tag goes first: if removing the body then fails, GetCacheEtag still finds no pair to
    // offer.
    for (auto& suffix : {kEtagSufix, kDataSufix}) deleteFile(GetCachePath(url_) + suffix);
  });
}

void CacheableDownloadHandlerTexture::describe(Class<CacheableDownloadHandlerTexture>& c) {
  c.name("CacheableDownloadHandlerTexture").base<CacheableDownloadHandler>();
  c.constructor<Ref<WebRequest>>();
  c.property<&CacheableDownloadHandlerTexture::texture>();
}

void MotorWebRequestCachingExtensions::SetCacheable(const Ref<WebRequest>& www,
                                                    const Ref<CacheableDownloadHandler>& handler) {
  const auto tag = CacheableDownloadHandler::GetCacheEtag(www->address());
  // Without the header, the server sends everything again.
  if (tag) D::guarded([&] { www->setHeader("If-None-Match", *tag); });
  // Set with or without a tag, so that a first download is stored too.
  www->setHandler(handler);
}

void MotorWebRequestCachingExtensions::describe(Class<MotorWebRequestCachingExtensions>& c) {
  c.name("MotorWebRequestCachingExtensions");
  c.method<&MotorWebRequestCachingExtensions::SetCacheable>();
}

}  // namespace kvrn
