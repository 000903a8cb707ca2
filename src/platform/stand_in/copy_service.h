// Copies shipped files out of the package, where nobody can open them by path.
#pragma once

#include <atomic>
#include <mutex>
#include <string>
#include <vector>

#include "engine/base/threads.h"

namespace kvrn {

class CopyService {
 public:
  // Copies one after the other on a thread of its own: from the streaming-assets folder, to full
  // paths. The progress is 0 when this returns.
  void start(std::vector<std::string> sources, std::vector<std::string> targets);

  // 0..1, and 1 only once the last file is closed; below 0 after a failure.
  float progress() const { return progress_; }
  std::string errorText() const;

  // Makes the next copy fail with this text.
  void failNext(std::string errorText);

 private:
  void copy(const std::vector<std::string>& sources, const std::vector<std::string>& targets);
  void fail(const std::string& text);

  mutable std::mutex mutex_;
  std::string errorText_, nextFailure_;
  std::atomic<float> progress_ = 0;
  engine::Thread thread_;
};

}  // namespace kvrn
