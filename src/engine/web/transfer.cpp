/*
 * Hands one web answer from the side that fetches it to whoever asked. begin stores the status and
 * headers, write adds bytes to memory or to the download file, end seals the result, and take and
 * wait serve the reader. Once end has run, begin and write return false, which tells the bringing
 * side that nothing more is wanted. fileMutex_ comes before mutex_ wherever both are needed.
 */
#include "engine/web/transfer.h"

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/web/web_thread.h"

namespace engine {
namespace {

constexpr size_t fullAt = 4 << 20;

// What strangers have sent, until its request is gone: their pictures may wait long to be unpacked,
// and a hundred large ones would take all memory. A body may be as large as the room that it
// leaves: thus a few huge ones don't keep photos away. Small ones always find room.
constexpr int64_t roomForStrangers = 128 << 20, smallBody = 1 << 20;
std::atomic<int64_t> bytesOfStrangers = 0;

// The first byte of the part that a "206" brings, from "bytes 1000-1999/2000"; -1 when unknown.
int64_t rangeStart(const NamedTexts& headers) {
  const std::string* range = findHeader(headers, "Content-Range");
  if (!range || !range->starts_with("bytes ")) return -1;
  // The dash of "bytes 1000-1999/2000" is at index 10, so 10 - 6 = 4 characters, "1000", are read.
  return parseInteger<int64_t>(range->substr(6, range->find('-') - 6)).value_or(-1);
}

}  // namespace

const std::string* findHeader(const NamedTexts& headers, std::string_view name) {
  for (auto& [other, value] : headers) {
    if (equalIgnoringCase(other, name)) return &value;
  }
  return nullptr;
}

Transfer::~Transfer() { bytesOfStrangers -= ofStranger_; }

Transfer::Answer Transfer::take() {
  std::unique_lock lock(mutex_);
  Answer news{answer_.status,
              answer_.headers,
              answer_.length,
              answer_.received,
              answer_.done,
              answer_.error,
              {}};
  // A whole answer keeps its body until it is done; before that only the numbers and headers go
  // out.
  if (!order.inPieces && !answer_.done) return news;
  news.body.swap(answer_.body);
  lock.unlock();
  // isFull holds only from this size on, so smaller takes need not wake anybody.
  if (news.body.size() >= fullAt) wakeWebThread();
  return news;
}

bool Transfer::wait(std::chrono::steady_clock::time_point until) {
  std::unique_lock lock(mutex_);
  return changed_.wait_until(
      lock, until, [this] { return answer_.done || (order.inPieces && !answer_.body.empty()); });
}

void Transfer::end(const std::string& error) {
  if (ended()) return;
  {
    // Asked again under the lock, since another thread may have ended it meanwhile. The file is
    // closed before done is set, so whoever sees done finds it closed.
    std::lock_guard fileLock(fileMutex_);
    if (ended()) return;
    if (file_) {
      file_.close();
      bool removes = !error.empty() && !order.file.keepPartial;
      if (removes) guarded({}, [&] { deleteFile(order.file.path); });
    }
    std::lock_guard lock(mutex_);
    answer_.done = true;
    answer_.error = error;
    changed_.notify_all();
  }
  wakeWebThread();
  if (order.whenEnded) guarded({}, [&] { order.whenEnded(*this); });
}

bool Transfer::ended() const {
  std::lock_guard lock(mutex_);
  return answer_.done;
}

bool Transfer::begin(int64_t status, NamedTexts headers, int64_t length) {
  std::lock_guard fileLock(fileMutex_);
  if (ended()) return false;
  {
    std::lock_guard lock(mutex_);
    answer_.status = status;
    answer_.headers = headers;
    answer_.length = length;
  }

  const DownloadFile& file = order.file;
  if (file.path.empty() || (status != 200 && status != 206)) return true;
  bool continues = file.append && status == 206;
  if (continues) {
    int64_t held = fileExists(file.path) ? static_cast<int64_t>(fileSize(file.path)) : 0;
    // A missing file holds 0 bytes. With 1000 held, only a part that starts at 1000 fits; an
    // unknown start, -1, never does.
    if (rangeStart(headers) != held) {
      throw FileError("the answer does not begin where " + file.path + " ends");
    }
  }
  file_ = File(file.path, continues ? FileMode::Append : FileMode::Write);
  return true;
}

bool Transfer::write(ByteView bytes) {
  std::lock_guard fileLock(fileMutex_);
  if (ended()) return false;
  if (file_) file_.write(bytes);
  std::lock_guard lock(mutex_);
  if (!file_) {
    size_t length = answer_.body.size() + bytes.size();
    if (!order.inPieces && std::cmp_greater(length, order.largestBody)) {
      throw std::runtime_error("the body is larger than " + std::to_string(order.largestBody) +
                               " bytes");
    }
    if (order.fromStranger) {
      ofStranger_ += std::ssize(bytes);
      bytesOfStrangers += std::ssize(bytes);
      // bytesOfStrangers already includes this body, so it counts twice: alone it may reach 64
      // MiB, since 64 + 64 = 128, and beside 100 MiB of others 14, since 14 + 114 = 128.
      if (ofStranger_ > smallBody && ofStranger_ + bytesOfStrangers > roomForStrangers) {
        answer_.body = Bytes();
        // The room is given back at once, and the zero keeps the destructor from giving it back
        // again.
        bytesOfStrangers -= std::exchange(ofStranger_, 0);
        throw std::runtime_error("strangers have sent too much");
      }
    }
    answer_.body.insert(answer_.body.end(), bytes.begin(), bytes.end());
  }
  answer_.received += static_cast<int64_t>(bytes.size());
  changed_.notify_all();
  return true;
}

bool Transfer::isFull() const {
  std::lock_guard lock(mutex_);
  return order.inPieces && answer_.body.size() >= fullAt;
}

}  // namespace engine
