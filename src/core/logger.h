// The log of the client: lines of a level below the threshold are left out.
//
//   D::Log("the table is ready");
//   D::LogErrorFormat(this, "no card {0} in {1}", index, name);
//
// Any thread may log.
#pragma once

#include "engine/base/numbers.h"
#include "engine/frame/failure.h"

namespace kvrn {

using namespace engine;

class D {
 public:
  static void describe(Class<D>& c);

  enum LOG_LEVEL : int32_t { INFO, WARN, ERROR, EXCEPTION, OFF };

  // `context` is the object that the line speaks of. Information and warnings begin with the local
  // time. Formats are filled as by formatLine.
  static void Log(std::string_view message, LogSource context = {}) {
    if (IsPrintLevel(INFO)) print(LogKind::Log, message, context);
  }
  template <class... A>
  static void LogFormat(std::string_view format, const A&... args) {
    if (IsPrintLevel(INFO)) print(LogKind::Log, filled(format, args...), {});
  }
  template <class... A>
  static void LogFormat(LogSource context, std::string_view format, const A&... args) {
    if (IsPrintLevel(INFO)) print(LogKind::Log, filled(format, args...), context);
  }

  static void LogWarning(std::string_view message, LogSource context = {}) {
    if (IsPrintLevel(WARN)) print(LogKind::Warning, message, context);
  }
  template <class... A>
  static void LogWarningFormat(std::string_view format, const A&... args) {
    if (IsPrintLevel(WARN)) print(LogKind::Warning, filled(format, args...), {});
  }
  template <class... A>
  static void LogWarningFormat(LogSource context, std::string_view format, const A&... args) {
    if (IsPrintLevel(WARN)) print(LogKind::Warning, filled(format, args...), context);
  }

  static void LogError(std::string_view message, LogSource context = {}) {
    if (IsPrintLevel(ERROR)) print(LogKind::Error, message, context);
  }
  template <class... A>
  static void LogErrorFormat(std::string_view format, const A&... args) {
    if (IsPrintLevel(ERROR)) print(LogKind::Error, filled(format, args...), {});
  }
  template <class... A>
  static void LogErrorFormat(LogSource context, std::string_view format, const A&... args) {
    if (IsPrintLevel(ERROR)) print(LogKind::Error, filled(format, args...), context);
  }

  // In a `catch (...)`: D::LogException(Failure::current()).
  static void LogException(const std::exception& exception, LogSource context = {});
  static void LogException(const Failure& failure, LogSource context = {});
  // Runs `body` at a callback boundary: what it throws is logged, and the caller goes on.
  template <class Body>
  static void guarded(Body&& body, LogSource context = {}) {
    try {
      body();
    } catch (...) {
      LogException(Failure::current(), context);
    }
  }

  // Fixes the threshold, once: a build for players logs errors only, unless the persistent data
  // folder has a folder "LOG_ENABLE" by now.
  static void Init();
  static void AutoRefreshLogLevel();
  static LOG_LEVEL curLevel() { return curLevel_.load(std::memory_order_relaxed); }
  static void SetLogLevel(LOG_LEVEL level) { curLevel_ = level; }
  static bool IsPrintLevel(LOG_LEVEL level) { return level >= curLevel(); }
  static bool IsEVTQ();

  static inline bool LogTagEnabled = false;
  static inline bool isInit = false;

 private:
  static void print(LogKind kind, std::string_view message, LogSource context);
  template <class... A>
  static std::string filled(std::string_view format, const A&... args) {
    const std::array<FormatArgument, sizeof...(A)> arguments{FormatArgument(args)...};
    return formatLine(format, arguments);
  }

  static inline std::atomic<LOG_LEVEL> curLevel_ = INFO;
};

// The log of the platform SDK's wrapper: no threshold, and the last lines stay in memory.
class Debugger {
 public:
  static void describe(Class<Debugger>& c);

  static void LogOutput(std::string_view message, LogSource context = {});

  static constexpr int MAX_LOG_NUM = 100;
  static inline std::array<std::string, MAX_LOG_NUM> logs;  // a ring from `head` to `tail`
  static inline int head = 0, tail = 0;
  static inline bool EnableLog = true;
};

}  // namespace kvrn
