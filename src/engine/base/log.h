// The log: any thread writes lines, one replaceable handler takes them, listeners follow them.
#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/base/event.h"

namespace engine {

class Object;

enum class LogKind { Error, Assert, Warning, Log, Exception };

struct LogLine {
  LogKind kind = LogKind::Log;
  std::string text;
  std::string stack;    // may be empty
  uint64_t source = 0;  // identity number of the object the line speaks of, 0 for none
};

// Takes every line first. Only what reaches the default handler is printed and raises the events.
class LogHandler {
 public:
  virtual ~LogHandler() = default;
  virtual void line(const LogLine& line) = 0;
};

namespace log {

void write(LogKind kind, std::string_view text, const Object* source = nullptr);
void info(std::string_view text, const Object* source = nullptr);
void warning(std::string_view text, const Object* source = nullptr);
void error(std::string_view text, const Object* source = nullptr);
// An exception that ended at a boundary: its type's name, its message and, where it has one, its
// stack text.
void exception(const std::exception& error, const Object* source = nullptr);
// The exception being handled, of whatever type; for `catch (...)` at a boundary.
void currentException(const Object* source = nullptr);

// The handler in force; setting one answers the previous, which the new one may call.
LogHandler* handler();
LogHandler* setHandler(LogHandler* handler);

// Every line, on the thread that logs it.
Event<const LogLine&>& onAnyThread();
// Every line, on the main thread: at once when logged there, else in the next dispatcher pass.
Event<const LogLine&>& onMainThread();

}  // namespace log

// Runs `body` at a callback boundary: what it throws is logged, and the caller goes on.
template <class Body>
void guarded(const Object* source, Body&& body) {
  try {
    body();
  } catch (...) {
    log::currentException(source);
  }
}

}  // namespace engine
