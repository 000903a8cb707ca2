/*
 * Puts a handler in front of the engine's log while it lives, keeps the text of each line under a
 * mutex, and hands it on. A test takes or expects lines; a failure that is still kept at the end
 * fails the test.
 */
#include "support/captured_log.h"

#include <gtest/gtest.h>

CapturedLog::CapturedLog(EventLog* record)
    : record_(record), next_(engine::log::setHandler(this)) {}

CapturedLog::~CapturedLog() {
  // Each one puts back the handler that it found, so several must end in the reverse order of
  // their making.
  engine::log::setHandler(next_);
  for (auto& line : lines_) {
    bool failure = line.starts_with("Error: ") || line.starts_with("Assert: ") ||
                   line.starts_with("Exception: ");
    if (failure) ADD_FAILURE() << "nobody expected this line in the log:\n" << line;
  }
}

std::vector<std::string> CapturedLog::take() {
  std::lock_guard lock(mutex_);
  return std::exchange(lines_, {});
}

void CapturedLog::expect(const std::string& text) {
  std::lock_guard lock(mutex_);
  for (size_t i = 0; i < lines_.size(); ++i) {
    if (lines_[i].find(text) == std::string::npos) continue;
    lines_.erase(lines_.begin() + i);
    return;
  }
  ADD_FAILURE() << "not in the log: " << text;
}

void CapturedLog::line(const engine::LogLine& line) {
  std::string text = std::string(engine::nameOf(line.kind)) + ": " + line.text;
  if (record_) record_->add(text);
  {
    std::lock_guard lock(mutex_);
    lines_.push_back(std::move(text));
  }
  // Outside the lock, so that a slow handler further on doesn't hold up take() or expect().
  next_->line(line);
}
