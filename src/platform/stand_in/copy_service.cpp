#include "platform/stand_in/copy_service.h"

#include "engine/base/files.h"
#include "engine/base/folders.h"

using namespace engine;

namespace kvrn {

void CopyService::start(std::vector<std::string> sources, std::vector<std::string> targets) {
  thread_.join();  // a copy that is still running
  progress_ = 0;
  thread_ = Thread([this, sources = std::move(sources), targets = std::move(targets)] {
    try {
      copy(sources, targets);
      progress_ = 1;
    } catch (const std::exception& error) {
      fail(error.what());
    }
  });
}

void CopyService::copy(const std::vector<std::string>& sources,
                       const std::vector<std::string>& targets) {
  {
    std::lock_guard lock(mutex_);
    errorText_.clear();
    if (!nextFailure_.empty()) throw FileError(std::exchange(nextFailure_, {}));
  }
  if (sources.size() != targets.size()) throw FileError("as many targets as sources are needed");
  uint64_t total = 1, done = 0;  // one more, so that the last file doesn't end it
  for (auto& source : sources) total += fileSize(folders.streamingAssets + "/" + source);
  for (size_t i = 0; i < sources.size(); ++i) {
    std::string source = folders.streamingAssets + "/" + sources[i];
    copyFile(source, targets[i]);
    done += fileSize(source);
    progress_ = std::min(0.999f, static_cast<float>(done) / static_cast<float>(total));
  }
}

std::string CopyService::errorText() const {
  std::lock_guard lock(mutex_);
  return errorText_;
}

void CopyService::failNext(std::string errorText) {
  std::lock_guard lock(mutex_);
  nextFailure_ = std::move(errorText);
}

// The text first: whoever sees the progress may ask for it.
void CopyService::fail(const std::string& text) {
  std::lock_guard lock(mutex_);
  errorText_ = text;
  progress_ = -1;
}

}  // namespace kvrn
