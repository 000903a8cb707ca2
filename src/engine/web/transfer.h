// One exchange with a web server. WebRequest and ObjectStore ask, the web thread brings the answer.
#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <istream>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/base/files.h"

namespace engine {

template <class T>
class Class;

// Headers, or the fields of a form, in their order.
using NamedTexts = std::vector<std::pair<std::string, std::string>>;

// By its name in any letter case; null when there is none.
const std::string* findHeader(const NamedTexts& headers, std::string_view name);

// A body goes into the file instead of memory, and only a good one: 200 replaces the file, 206
// continues it when the part begins where the file ends. Error pages leave the file alone.
struct DownloadFile {
  std::string path;
  bool append = false;       // else 206 replaces the file too
  bool keepPartial = false;  // when the transfer breaks off
};

// One part of a multipart form.
struct FormPart {
  static void describe(Class<FormPart>& c);
  FormPart() = default;
  FormPart(std::string name, ByteView text) : name(std::move(name)), bytes(text.copy()) {}
  FormPart(std::string name, std::string fileName, std::string type, ByteView bytes)
      : name(std::move(name)),
        fileName(std::move(fileName)),
        type(std::move(type)),
        bytes(bytes.copy()) {}

  std::string name;
  std::string fileName;  // of a file
  std::string type;
  Bytes bytes;
};

class Transfer {
 public:
  static constexpr int64_t generousBody = 256 << 20;
  // Until a server is found, and has shown who it is. On a poor mobile network that takes its time.
  static inline long connectSeconds = 30;

  // What is asked.
  struct Order {
    std::string method, address;
    NamedTexts headers;
    bool hasBody = false;  // of bytes, maybe none
    Bytes body;
    std::vector<FormPart> parts;            // else a form
    std::shared_ptr<std::istream> content;  // else something that is read while it is sent
    bool secureOnly = false;                // https, or this machine
    bool fromStranger = false;              // its server may hold up only others of the kind
    std::string rootCertificates;
    DownloadFile file;
    // Somebody takes the body while it comes; the transfer pauses when he doesn't.
    bool inPieces = false;
    // A minute of silence ends it; for transfers that nobody watches.
    bool endsInSilence = false;
    // Told once, on the thread that ended the transfer.
    std::function<void(Transfer&)> whenEnded;
    // A longer body in memory ends it with an error; files and pieces have no limit.
    int64_t largestBody = generousBody;

    bool sendsBody() const { return hasBody || content || !parts.empty(); }
  };

  // What has come so far.
  struct Answer {
    int64_t status = 0;  // 0 before the headers, which are those of the last answer
    NamedTexts headers;
    int64_t length = -1;  // of the body, when the server says it
    int64_t received = 0;
    bool done = false;
    std::string error;  // when it broke off
    Bytes body;         // moved out; of a whole answer, or the next pieces
  };

  explicit Transfer(Order order) : order(std::move(order)) {}
  ~Transfer();

  Answer take();
  // Waits for something to take; false when the time is over.
  bool wait(std::chrono::steady_clock::time_point until);
  // Breaks it off, or ends it well. Closes the file. Only the first call counts.
  void end(const std::string& error = "");
  bool ended() const;

  // --- For the side that brings the answer ---
  // False once the transfer has ended.
  bool begin(int64_t status, NamedTexts headers, int64_t length);
  bool write(ByteView bytes);
  bool isFull() const;  // too many pieces wait to be taken

  Order order;                        // not changed while it runs
  std::atomic<bool> started = false;  // else it waits for its turn
  std::atomic<int64_t> traffic = 0;   // bytes sent and received

 private:
  // The device's storage may be slow. Whoever only looks at the answer doesn't wait for it: the
  // second lock is taken within the first, and never held while a file is written.
  std::mutex fileMutex_;
  File file_;
  mutable std::mutex mutex_;
  std::condition_variable changed_;
  Answer answer_;
  int64_t ofStranger_ = 0;  // bytes that count as such
};

}  // namespace engine
