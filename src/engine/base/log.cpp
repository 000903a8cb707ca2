#include "engine/base/log.h"

#include <cxxabi.h>

#include <cstdio>
#include <typeinfo>

#include "engine/base/log_event.h"
#include "engine/base/main_thread.h"
#include "engine/base/secrets.h"

namespace engine {
namespace {

// Prints a line and raises the events.
class DefaultHandler : public LogHandler {
 public:
  void line(const LogLine& line) override {
    print(line);
    threadedLines(line);
    if (mainThreadLines.empty()) return;
    if (onMainThread()) {
      mainThreadLines(line);
    } else {
      std::lock_guard lock(mutex);
      waiting.push_back(line);
    }
  }

  LogEvent<const LogLine&> threadedLines, mainThreadLines;
  LogEvent<const std::exception&> escapedExceptions;
  std::mutex mutex;
  std::vector<LogLine> waiting;  // logged elsewhere, not yet heard on the main thread

 private:
  static void print(const LogLine& line) {
    std::string text = line.text;
    if (line.kind != LogKind::Log) text = std::string(nameOf(line.kind)) + ": " + text;
    if (!line.stack.empty()) text += "\n" + line.stack;
    text += '\n';
    FILE* stream = line.kind == LogKind::Log ? stdout : stderr;
    // One call for each line, so that lines of several threads don't mix.
    fwrite(text.data(), 1, text.size(), stream);
    fflush(stream);
  }
};

// Never destroyed: the last lines come while the program ends.
DefaultHandler& defaultHandler() {
  static DefaultHandler& handler = *new DefaultHandler;
  return handler;
}

std::atomic<LogHandler*>& current() {
  static std::atomic<LogHandler*> handler = &defaultHandler();
  return handler;
}

// A handler that fails must not break the caller, least of all one that is reporting a failure.
void send(LogLine line) {
  try {
    line.text = withSafeAddresses(std::move(line.text));
    current().load()->line(line);
  } catch (const std::exception& error) {
    defaultHandler().line({LogKind::Exception, std::string("the log's handler: ") + error.what()});
  }
}

// The name without its namespaces: "runtime_error".
std::string shortName(const std::type_info& type) {
  int status = 0;
  char* full = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
  std::string name = full ? full : type.name();
  free(full);
  name.resize(std::min(name.size(), name.find('<')));
  size_t colon = name.rfind(':');
  return colon == std::string::npos ? name : name.substr(colon + 1);
}

}  // namespace

std::string_view nameOf(LogKind kind) {
  static constexpr std::string_view names[] = {"Error", "Assert", "Warning", "Log", "Exception"};
  return names[static_cast<int>(kind)];
}

namespace log {

void write(LogKind kind, std::string_view text, LogSource source) {
  send({kind, std::string(text), "", source.id});
}

void info(std::string_view text, LogSource source) { write(LogKind::Log, text, source); }
void warning(std::string_view text, LogSource source) { write(LogKind::Warning, text, source); }
void error(std::string_view text, LogSource source) { write(LogKind::Error, text, source); }

std::string textOf(const std::exception& error) {
  return shortName(typeid(error)) + ": " + error.what();
}

void exception(const std::exception& error, LogSource source) {
  auto traced = dynamic_cast<const StackText*>(&error);
  send({LogKind::Exception, textOf(error), traced ? traced->stack : "", source.id});
}

void currentException(LogSource source) {
  try {
    throw;
  } catch (const std::exception& error) {
    exception(error, source);
  } catch (...) {
    write(LogKind::Exception, shortName(*abi::__cxa_current_exception_type()), source);
  }
}

LogHandler* handler() { return current(); }

LogHandler* setHandler(LogHandler* handler) {
  return current().exchange(handler ? handler : &defaultHandler());
}

LogEvent<const LogLine&>& threadedLines() { return defaultHandler().threadedLines; }
LogEvent<const LogLine&>& mainThreadLines() { return defaultHandler().mainThreadLines; }

void deliverWaiting() {
  auto& events = defaultHandler();
  std::vector<LogLine> lines;
  {
    std::lock_guard lock(events.mutex);
    lines.swap(events.waiting);
  }
  for (auto& line : lines) events.mainThreadLines(line);
}

LogEvent<const std::exception&>& escapedExceptions() { return defaultHandler().escapedExceptions; }

void escapedException() {
  currentException();
  try {
    throw;
  } catch (const std::exception& error) {
    escapedExceptions()(error);
  } catch (...) {
    escapedExceptions()(std::runtime_error("unknown exception"));
  }
}

}  // namespace log
}  // namespace engine
