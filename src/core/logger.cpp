/*
 * Puts log lines together for native code and scripts, and sets the threshold that decides which
 * get through. `D::Init` looks for the marker folder and derives the level; the script entry
 * points test that level before they turn values into text, then hand over to the same functions
 * that native code calls. `Debugger` goes its own way: it tests no level and keeps its last lines
 * in a ring.
 */
#include "core/logger.h"

#include "core/helpers/utilities.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"

namespace kvrn {

void D::print(LogKind kind, std::string_view message, LogSource context) {
  // Errors go out as they came, without the time in front.
  if (kind == LogKind::Error) return log::error(message, context);
  log::write(kind, DateTime::localNow().text("yyyy-MM-dd HH:mm:ss ").append(message), context);
}

void D::LogException(const std::exception& exception, LogSource context) {
  // EXCEPTION ranks above ERROR, so exceptions still appear when the level is ERROR; only
  // EXCEPTION's upper neighbour OFF silences them.
  if (IsPrintLevel(EXCEPTION)) log::exception(exception, context);
}

void D::LogException(const Failure& failure, LogSource context) {
  if (IsPrintLevel(EXCEPTION)) failure.log(context);
}

void D::Init() {
  if (isInit) return;
  // Has to come before the refresh, which reads this flag. Later refreshes don't look for the
  // folder again.
  LogTagEnabled = folderExists(folders.persistentData + "/LOG_ENABLE");
  AutoRefreshLogLevel();
  isInit = true;
}

// Replaces whatever level `SetLogLevel` has set before.
void D::AutoRefreshLogLevel() {
  bool quiet = (IsEVTQ() || Utilities::IsDevelopment()) && !LogTagEnabled;
  SetLogLevel(quiet ? ERROR : INFO);
}

bool D::IsEVTQ() { return Utilities::IsEvtq(); }

void Debugger::LogOutput(std::string_view message, LogSource context) {
  std::string& line = logs[tail];
  tail = (tail + 1) % MAX_LOG_NUM;
  // Equal ends mean an empty ring, so one slot stays unused and 99 lines are held: after the write
  // to slot 99, `tail` becomes 0, meets `head` at 0 and pushes it to 1, which gives up the oldest
  // line.
  if (tail == head) head = (head + 1) % MAX_LOG_NUM;
  line = DateTime::localNow().text("yyyy-MM-dd hh:mm:ss ").append(message);
  log::info(line, context);
}

namespace {

// Scripts log values of any kind, and name the object that a line speaks of as they like.

Value valueAt(Call& call, int i) {
  Value value;
  call.read(i, typeOf<Value>(), &value);
  return value;
}

template <D::LOG_LEVEL level, void (*log)(std::string_view, LogSource)>
void logValue(Call& call) {
  // Tested before the conversion, so that a line left out costs no text.
  if (D::IsPrintLevel(level)) {
    log(valueAt(call, 0).toText(), call.object(1, classOf<Object>()));
  }
}

// The scripts don't tell 2 from 2.0. Whole numbers keep all their digits.
FormatArgument argumentOf(const Value& number) {
  if (auto* large = number.as<uint64_t>()) return *large;
  const bool isReal = number.kind() == ValueKind::Float || number.kind() == ValueKind::Double;
  const double real = isReal ? number.number() : 0;
  // 2.0 goes on as the integer 2, while 2.5 and 1e16 stay real. NaN differs from itself and
  // infinity exceeds the bound, so neither reaches the integer conversion.
  if (real != std::trunc(real) || std::abs(real) > 1e15) return real;
  return number.integer();
}

// (format, arguments...) or (context, format, arguments...)
template <D::LOG_LEVEL level, void (*log)(std::string_view, LogSource)>
void logFormat(Call& call) {
  if (!D::IsPrintLevel(level)) return;
  int next = 0;
  Value first = valueAt(call, next++);
  Object* context = first.object();
  // An explicit none counts as a context too, so (nil, format, ...) works; any other value that is
  // no object is the format itself.
  bool hasContext = first.isNone() || context;
  std::string format = (hasContext ? valueAt(call, next++) : first).toText();

  // A deque doesn't move its elements when it grows at the end, so arguments may refer to these
  // texts until the line is formatted.
  std::deque<std::string> texts;
  std::vector<FormatArgument> arguments;
  for (; next < call.count(); ++next) {
    Value value = valueAt(call, next);
    if (value.isNumber()) {
      arguments.push_back(argumentOf(value));
    } else {
      arguments.emplace_back(texts.emplace_back(value.toText()));
    }
  }
  log(formatLine(format, arguments), context);
}

static const Enumeration levels("D.LOG_LEVEL",
                                constants<D::INFO, D::WARN, D::ERROR, D::EXCEPTION, D::OFF>);

}  // namespace

void D::describe(Class<D>& c) {
  c.name("D");
  c.method<&logValue<INFO, &D::Log>>("Log");
  c.method<&logValue<WARN, &D::LogWarning>>("LogWarning");
  c.method<&logValue<ERROR, &D::LogError>>("LogError");
  c.method<&logFormat<INFO, &D::Log>>("LogFormat");
  c.method<&logFormat<WARN, &D::LogWarning>>("LogWarningFormat");
  c.method<&logFormat<ERROR, &D::LogError>>("LogErrorFormat");
  // Two overloads share this name: one for a failure object, one for plain text.
  c.function<[](const Failure& exception, Object* context) { LogException(exception, context); }>(
       "LogException")
      .defaults({nullptr});
  c.function<[](const std::string& caught, Object* context) {  // what `pcall` gives
     if (IsPrintLevel(EXCEPTION)) log::write(LogKind::Exception, caught, context);
   }>("LogException")
      .defaults({nullptr});
  c.methods<&D::Init, &D::AutoRefreshLogLevel, &D::SetLogLevel, &D::IsPrintLevel, &D::IsEVTQ>();
  c.property<&D::curLevel, &D::SetLogLevel>();
  c.field<&D::LogTagEnabled>();
}

void Debugger::describe(Class<Debugger>& c) {
  c.name("Debugger");
  c.function<[](const Value& message, Object* context) { LogOutput(message.toText(), context); }>(
       "LogOutput")
      .defaults({nullptr});
  c.field<&Debugger::EnableLog>();
}

}  // namespace kvrn
