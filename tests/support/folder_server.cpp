/*
 * Answers the requests of a ScriptedServer with files of a folder, and spoils an answer when a
 * fault waits for its method and path. answer() takes the fault out of its queue, builds status,
 * headers and body, applies the faults that concern the sending, and notes the outcome for take().
 * The mutex guards the queues and the notes, but isn't held while a file is read.
 */
#include "support/folder_server.h"

#include "engine/base/files.h"
#include "engine/base/numbers.h"

FolderServer::FolderServer(std::string folder) : folder_(std::move(folder)) {
  server_.answerOthers([this](auto& request) { return answer(request); });
}

std::string FolderServer::address(const std::string& path) const {
  return server_.address("/" + path);
}

void FolderServer::fail(const std::string& method, const std::string& path, Fault fault,
                        size_t place) {
  std::lock_guard lock(mutex_);
  faults_[{method, path}].emplace_back(fault, place);
}

std::vector<FolderServer::Served> FolderServer::take() {
  std::lock_guard lock(mutex_);
  return std::exchange(served_, {});
}

ScriptedServer::Answer FolderServer::answer(const ScriptedServer::Request& request) {
  // The slash in front goes, so that the path is the same key that fail() was given: "/a.txt" is
  // looked up as "a.txt".
  const std::string path = request.path.substr(1), file = folder_ + request.path;
  std::optional<Fault> fault;
  size_t place = 0;
  {
    std::lock_guard lock(mutex_);
    auto& faults = faults_[{request.method, path}];
    if (!faults.empty()) {
      std::tie(fault, place) = faults.front();
      faults.erase(faults.begin());
    }
  }

  ScriptedServer::Answer answer;
  size_t from = 0;
  if (fault == Fault::ErrorPage) {
    answer = {500, "<html>out of order</html>"};
  } else if (fault == Fault::LoginPage) {
    answer.body = "<html>Welcome, guest</html>";
  } else if (!engine::fileExists(file)) {
    answer = {404, "<html>no such file</html>"};
  } else {
    answer.body = engine::ByteView(engine::readBytes(file)).text();
    const size_t size = answer.body.size();
    auto range = request.headers.find("range");
    if (range != request.headers.end() && fault != Fault::Whole) {
      // In "bytes=100-" the number begins at 6 and the dash is at 9, so three characters are read:
      // 100. An end after the dash is ignored; the answer runs to the end of the file.
      from = engine::parseInteger<size_t>(range->second.substr(6, range->second.find('-') - 6))
                 .value();
      if (from >= size) {
        answer = {416, ""};
      } else {
        answer.status = 206;
        answer.body.erase(0, from);
        const size_t said = fault == Fault::Elsewhere ? from - 1 : from;
        answer.headers = {{"Content-Range", "bytes " + std::to_string(said) + "-" +
                                                std::to_string(size - 1) + "/" +
                                                std::to_string(size)}};
      }
    }
  }

  // For HEAD the note says 0 bytes, though the body stays in the answer.
  size_t sent = request.method == "HEAD" ? 0 : answer.body.size();
  place = std::min(place, answer.body.size());
  if (fault == Fault::Stall) {
    answer.held = true;
    answer.heldAt = sent = place;
  } else if (fault == Fault::Cut || fault == Fault::Short) {
    // The length is that of the body before it is shortened: with 10 bytes and place 4, 10 are
    // promised and 4 come. Short adds no such header.
    if (fault == Fault::Cut)
      answer.headers.emplace_back("Content-Length", std::to_string(answer.body.size()));
    answer.body.resize(sent = place);
  } else if (fault == Fault::WrongByte) {
    answer.body.at(place) ^= 1;
  }
  std::lock_guard lock(mutex_);
  served_.push_back({request.method, path, from, sent, answer.status});
  return answer;
}
