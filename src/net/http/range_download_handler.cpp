/*
 * Downloads a body into a chunk file, so that an interrupted download can go on where it stopped.
 * The constructor opens the file for appending and asks for the bytes after its end. receiveData()
 * checks at the first piece whether the answer continues the file, and empties the file if not;
 * getData() closes it and reads it whole. _cachedLength keeps the length found at the start, while
 * _progressLength grows with each piece.
 */
#include "net/http/range_download_handler.h"

#include "core/logger.h"
#include "engine/base/folders.h"
#include "launch/patch/patch_mgr.h"
#include "net/http/cacheable_download_handler.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

std::string chunkFile(const std::string& url) {
  return RangeDownloadHandler::GetCachePath(url) + RangeDownloadHandler::kDataSufix;
}

}  // namespace

RangeDownloadHandler::RangeDownloadHandler(const Ref<WebRequest>& www, int32_t totalLength)
    : url_(www->address()), _totalLength(totalLength) {
  const std::string path = chunkFile(url_);
  // The order matters: an unusable file has to go before the stream opens it, and the length is
  // read from what remains.
  SafeCheckCachedFile(path, totalLength);
  m_Stream = File(path, FileMode::Append);
  _cachedLength = _progressLength = GetCacheFileLength(url_);
  MotorWebRueqestRangeExtension::SetRangeHandler(www, this);
}

// --- The chunk file ---

std::string RangeDownloadHandler::GetCachePath(const std::string& url) {
  const std::string folder = folders.temporaryCache + "/WebChunk/";
  // Made on each call, so that whoever asks for a path can write there at once.
  makeFolder(folder);
  return folder + cacheKey(url);
}

void RangeDownloadHandler::SafeCheckCachedFile(const std::string& dataPath, int64_t totalLength) {
  D::guarded([&] {
    // With a total of 1000, a file of 400 bytes is continued, while one of 1000 or more is deleted
    // and loaded anew. A total of 0 or less deletes any file. The comparison is by value, though
    // one side is signed and the other isn't.
    if (fileExists(dataPath) && std::cmp_greater_equal(fileSize(dataPath), totalLength)) {
      deleteFile(dataPath);
    }
  });
}

int64_t RangeDownloadHandler::GetCacheFileLength(const std::string& url) {
  // Stays 0 when the file is missing or can't be read, which makes the request ask for everything.
  int64_t length = 0;
  D::guarded([&] {
    const std::string path = chunkFile(url);
    if (fileExists(path)) length = static_cast<int64_t>(fileSize(path));
  });
  return length;
}

bool RangeDownloadHandler::IsFileSizeFit(int32_t size) {
  bool fits = false;
  D::guarded([&] {
    const std::string path = chunkFile(url_);
    fits = fileExists(path) && std::cmp_equal(fileSize(path), size);
  });
  return fits;
}

void RangeDownloadHandler::RemoveCacheFile(const std::string& url) {
  D::guarded([&] { deleteFile(chunkFile(url)); });
}

void RangeDownloadHandler::RemoveLocalFile() {
  // Opening for writing empties the file, so the count has to return to 0 with it.
  m_Stream = File(chunkFile(url_), FileMode::Write);
  _progressLength = 0;
}

// --- While the request runs ---

// Whether the answer can be written where the file ends. A whole answer begins it anew.
bool RangeDownloadHandler::CheckSupportPartialDownload() {
  // Only the first piece is checked. By the second, _progressLength has grown and would no longer
  // match the answer's Content-Range.
  if (_checkSupportPartialDownload) return true;
  const bool isPart = request()->status() == 206;
  // For 400 bytes the range has to begin with "bytes 400-"; the dash keeps "bytes 4000-" from
  // matching.
  const std::string place = "bytes " + std::to_string(_progressLength) + "-";
  const bool goesOn = isPart && request()->header("Content-Range").starts_with(place);
  if (!goesOn) RemoveLocalFile();
  // A whole answer is accepted into the emptied file. A part from another place is refused, and
  // receiveData() returns false.
  _checkSupportPartialDownload = goesOn || !isPart;
  return _checkSupportPartialDownload;
}

bool RangeDownloadHandler::receiveData(const Bytes& data, int dataLength) {
  const int64_t status = request()->status();
  // Status 416 says that the range can't be served. Its body isn't part of the file, so it is
  // taken without being written.
  if (status == 416) return true;
  if (status != 200 && status != 206) {
    D::LogErrorFormat("!!! unknown respond code: {0}", status);
    return true;
  }
  if (!CheckSupportPartialDownload()) return false;
  if (status == 206) PostPartialDownloadEvent();
  if (m_Stream) {
    m_Stream.write(ByteView(data.data(), dataLength));
    _progressLength += dataLength;
  }
  return true;
}

void RangeDownloadHandler::completeContent() {
  // A whole answer with an empty body may bring no piece at all. The old chunk is emptied here, or
  // getData() would return it as the new body.
  if (request()->status() == 200) CheckSupportPartialDownload();
}

std::optional<Bytes> RangeDownloadHandler::getData() {
  if (request() && !request()->isDone()) {
    throw std::logic_error("Downloading is not completed. " + url_);
  }
  // Closes the stream first, so that all that was written is in the file when it is read. The file
  // stays on the device afterwards.
  dispose();
  const std::string path = chunkFile(url_);
  if (!fileExists(path)) return {};
  return readBytes(path);
}

float RangeDownloadHandler::getProgress() {
  // Counts the bytes of earlier attempts too: 400 kept and 100 new of 1000 give 0.5.
  return _totalLength <= 0 ? 0 : static_cast<float>(_progressLength) / _totalLength;
}

void RangeDownloadHandler::dispose() {
  m_Stream.close();
  _progressLength = 0;
}

// --- The event ---

void RangeDownloadHandler::PostPartialDownloadEvent() {
  // The flag is set before posting, so a failed post isn't repeated with the next piece.
  if (!std::exchange(_eventPosted, true)) PostPartialDownloadEventInternal();
}

void RangeDownloadHandler::PostPartialDownloadEventInternal() {
  D::guarded([&] {
    // The share that was already there at the start, not the current progress: 400 of 1000 is
    // posted as "0.40".
    const double share = _totalLength <= 0 ? 0 : static_cast<double>(_cachedLength) / _totalLength;
    Dict body = PatchMgr::Inst()->GetEventPostData();
    body.set("url", url_);
    body.set("local_len", std::to_string(_cachedLength));
    body.set("total_len", std::to_string(_totalLength));
    body.set("progress", formatText("{0:0.00}", {share}));
    EventPostManager::post("client_app_partial_download", std::move(body));
  });
}

void RangeDownloadHandler::describe(Class<RangeDownloadHandler>& c) {
  c.name("RangeDownloadHandler").base<DownloadHandler>();
  c.constructor<Ref<WebRequest>, int32_t>();
  c.methods<&RangeDownloadHandler::GetCachePath, &RangeDownloadHandler::GetCacheFileLength,
            &RangeDownloadHandler::IsFileSizeFit, &RangeDownloadHandler::RemoveCacheFile,
            &RangeDownloadHandler::PostPartialDownloadEvent>();
  // Scripts know these under names with a capital, so the names are given here.
  c.method<&RangeDownloadHandler::getData>("GetData");
  c.method<&RangeDownloadHandler::receiveData>("ReceiveData");
  c.method<&RangeDownloadHandler::getProgress>("GetProgress");
  c.method<&RangeDownloadHandler::GetProgressLength>();
  c.method<&RangeDownloadHandler::dispose>("Dispose");
}

void MotorWebRueqestRangeExtension::SetRangeHandler(const Ref<WebRequest>& www,
                                                    const Ref<RangeDownloadHandler>& handler) {
  const int64_t length = handler->GetCacheFileLength(www->address());
  // 400 kept bytes give "bytes=400-", everything from the 401st on. Without kept bytes no range is
  // sent and the whole body comes.
  if (length > 0) www->setHeader("Range", "bytes=" + std::to_string(length) + "-");
  www->setHandler(handler);
}

void MotorWebRueqestRangeExtension::describe(Class<MotorWebRueqestRangeExtension>& c) {
  c.name("MotorWebRueqestRangeExtension");
  c.method<&MotorWebRueqestRangeExtension::SetRangeHandler>();
}

}  // namespace kvrn
