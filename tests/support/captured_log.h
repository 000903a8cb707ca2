// The lines logged during a test, in order, from any thread.
#pragma once

#include "engine/base/log.h"
#include "support/event_log.h"

// Takes part as a handler: it hears a line first and hands it on. Texts come with their kind, such
// as "Error: no such file". An error, a failed assertion or an exception that is still there at the
// end fails the test.
class CapturedLog : public engine::LogHandler {
 public:
  // With a record, every line is noted there too.
  explicit CapturedLog(EventLog* record = nullptr);
  ~CapturedLog() override;

  // The lines not yet taken or expected.
  std::vector<std::string> take();
  // Takes the first line that contains the text; the test fails when there is none.
  void expect(const std::string& text);

  void line(const engine::LogLine& line) override;

 private:
  EventLog* record_;
  std::mutex mutex_;
  std::vector<std::string> lines_;
  engine::LogHandler* next_;
};
