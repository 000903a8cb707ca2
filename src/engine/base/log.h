// The log: any thread writes lines, one replaceable handler takes them, listeners follow them.
#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <exception>
#include <string>
#include <string_view>

namespace engine {

template <class... Args>
class LogEvent;  // log_event.h

enum class LogKind { Error, Assert, Warning, Log, Exception };

// "Error", "Assert", "Warning", "Log" or "Exception".
std::string_view nameOf(LogKind kind);

struct LogLine {
  LogKind kind = LogKind::Log;
  std::string text;
  std::string stack;    // may be empty
  uint64_t source = 0;  // identity number of the object the line speaks of, 0 for none
};

// The object a line speaks of: a pointer or a reference to it, or nothing.
struct LogSource {
  LogSource() = default;
  LogSource(std::nullptr_t) {}
  template <class T>
  LogSource(const T* object) : id(object ? object->id() : 0) {}
  template <class T>
  requires requires(const T& t) {
    { t.id() } -> std::convertible_to<uint64_t>;
  }
  LogSource(const T& object) : id(object.id()) {}

  uint64_t id = 0;
};

// Takes every line first, on the thread that logs it. Only what reaches the default handler is
// printed and raises the events.
class LogHandler {
 public:
  virtual ~LogHandler() = default;
  virtual void line(const LogLine& line) = 0;
};

// An exception that is also one of these brings the stack text for its line in the log.
struct StackText {
  virtual ~StackText() = default;
  std::string stack;
};

namespace log {

void write(LogKind kind, std::string_view text, LogSource source = {});
void info(std::string_view text, LogSource source = {});
void warning(std::string_view text, LogSource source = {});
void error(std::string_view text, LogSource source = {});
// The type's name and the message: "MissingObject: there is no object".
std::string textOf(const std::exception& error);
// An exception that ended at a boundary: its type's name, its message and its stack text.
void exception(const std::exception& error, LogSource source = {});
// The exception being handled, of whatever type; for `catch (...)` at a boundary.
void currentException(LogSource source = {});

// The handler in force. Setting one answers the previous, which the new one may call; none brings
// the default handler back.
LogHandler* handler();
LogHandler* setHandler(LogHandler* handler);

// Every line, on the thread that logs it.
LogEvent<const LogLine&>& threadedLines();
// Every line, on the main thread: at once when logged there, else in the next dispatcher pass.
LogEvent<const LogLine&>& mainThreadLines();
// Gives the lines that other threads have logged to the listeners of the main thread. The
// dispatcher calls it in each pass.
void deliverWaiting();

// An exception that nobody caught has ended the work of a thread. Heard on that thread.
LogEvent<const std::exception&>& escapedExceptions();
// Logs the exception being handled and raises the event above.
void escapedException();

}  // namespace log

// Runs `body` at a callback boundary: what it throws is logged, and the caller goes on.
template <class Body>
void guarded(LogSource source, Body&& body) {
  try {
    body();
  } catch (...) {
    log::currentException(source);
  }
}

}  // namespace engine
